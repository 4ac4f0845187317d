#include "services/colwidth.h"

#include "tests/company.h"

class ColumnWidths : public CompanyTest
{
};

TEST_F(ColumnWidths, ComeBackForColumnsThatShow)
{
    const QString definition = "grid(processing=1) table() column(name=ckmc width=600) column(name=lxr width=300)"
                               " column(name=ckcode visible=0 width=350) compute(name=je expression=\"1\" width=400)";
    DataStore first, second;
    QString error;
    first.create(definition, error);
    first.modify("ckmc.width=900 lxr.width=0 ckcode.width=10 je.width=450.5");
    f_savecolwidth("w_ckxx_dw_main", first);

    second.create(definition, error);
    f_loadcolwidth("w_other_dw_main", second);
    EXPECT_EQ(second.describe("ckmc.width"), "600");
    f_loadcolwidth("w_ckxx_dw_main", second);
    QStringList widths;
    for (const QString name : {"ckmc", "lxr", "ckcode", "je"})
        widths.append(second.describe(name + ".width"));
    EXPECT_EQ(widths.join(' '), "900 300 350 450");
}
