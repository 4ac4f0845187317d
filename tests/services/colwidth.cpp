/*
 * Saves the column widths of one DataStore under a key and loads them into a second one made from
 * the same definition, then checks which widths and fixed flags come back. The later tests write
 * dwCol.ini themselves, with the key as section and one entry per column name, to see how stored
 * text acts on a grid and on a form.
 */
#include "services/colwidth.h"

#include "tests/company.h"

#include "platform/system/profile.h"

class ColumnWidths : public CompanyTest
{
};

TEST_F(ColumnWidths, AreRestoredForVisibleColumns)
{
    const QString definition = "grid(processing=1) table() column(name=ckmc width=600) column(name=lxr width=300)"
                               " column(name=ckcode visible=0 width=350) compute(name=je expression=\"1\" width=400)";
    DataStore first, second;
    QString error;
    first.create(definition, error);
    first.modify("ckmc.width=900 lxr.width=0 ckcode.width=10 je.width=450.5 je.fixed=yes");
    f_savecolwidth("w_ckxx_dw_main", first);

    second.create(definition, error);
    f_loadcolwidth("w_other_dw_main", second);
    // Nothing was saved under this key, so the width of the definition stands.
    EXPECT_EQ(second.describe("ckmc.width"), "600");
    f_loadcolwidth("w_ckxx_dw_main", second);
    QStringList widths;
    for (const QString name : {"ckmc.width", "ckmc.fixed", "lxr.width", "ckcode.width", "je.width", "je.fixed"})
        widths.append(second.describe(name));
    // The saved width 0 and the invisible column are passed over, leaving 300 and 350, while je
    // comes back as 450 from 450.5.
    EXPECT_EQ(widths.join(' '), "900 no 300 350 450 yes");
}

TEST_F(ColumnWidths, StayAsNarrowAsAnOlderVersionStoredThem)
{
    setprofilestrings("dwCol.ini", "w_ckxx_dw_main", {{"ckmc", "600"}, {"lxr", "90"}});
    DataStore grid;
    QString error;
    grid.create("grid(processing=1) table() column(name=ckmc width=600) column(name=lxr width=300)", error);
    f_loadcolwidth("w_ckxx_dw_main", grid);
    EXPECT_EQ(grid.describe("ckmc.fixed") + grid.describe("lxr.width") + grid.describe("lxr.fixed"), "no90yes");
}

TEST_F(ColumnWidths, AreNotRestoredForFieldsOfAForm)
{
    setprofilestring("dwCol.ini", "w_kh_wl_xsd_dw_main", "khcode", "650"); // by a version with a narrower field
    DataStore form;
    QString error;
    form.create("grid(processing=0) table() column(name=khcode width=1240)", error);
    f_loadcolwidth("w_kh_wl_xsd_dw_main", form);
    EXPECT_EQ(form.describe("khcode.width"), "1240");
}
