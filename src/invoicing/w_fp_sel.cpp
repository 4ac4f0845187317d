/*
 * Lets the user choose lines of documents and carries each choice straight into the invoice's
 * grid. The constructor takes that grid and the search terms from usemessage; of_query then fills
 * the list and wf_show_sel marks what the invoice already holds. After an edit, a changed tick
 * adds or deletes the invoice's line, while a change in another column updates the line if there
 * is one. A row and its line are matched by document and detail number, because their positions in
 * the two grids are unrelated.
 */
#include "invoicing/w_fp_sel.h"

#include "platform/value/format.h"
#include "uibase/data/n_custom_message.h"

// --- list -------------------------------------------------------------------------------

int w_fp_sel::documents::pfc_after_itemchanged(const QString &column, int row)
{
    u_dw::pfc_after_itemchanged(column, row);
    auto &window = owner<w_fp_sel>();
    if (column == "sel")
        window.of_tick(row);
    else if (const int line = window.of_findline(row))
        window.of_setquantity(row, line);
    return 0;
}

int w_fp_sel::documents::keydown(int key, int flags)
{
    // In bckp, Enter is left to the grid, so it does not close the dialog while quantities are
    // being typed.
    if (key != EnterKey || getcolumnname() == "bckp")
        return u_dw::keydown(key, flags);
    owner<w_fp_sel>().of_confirm();
    return 1;
}

// --- window -----------------------------------------------------------------------------

w_fp_sel::w_fp_sel() :
    w_response({.title = "清单", .width = 3589, .height = 1704}),
    i_dw_sel(qobject_cast<u_dw *>(usemessage.powerobjectparm)), i_l_khcode(usemessage.longparm),
    i_s_lb(usemessage.stringparm), i_s_fpfplsh(usemessage.stringparmex)
{
    Q_ASSERT(i_dw_sel);
    // Several lines can come from one document, so its number is kept once. They are collected
    // here and not in of_query, because by then unticking may have deleted lines.
    for (int line = 1; line <= i_dw_sel->rowcount(); line++)
        i_s_fplshs.append(i_dw_sel->getitem(line, "djfplsh").text());
    i_s_fplshs.removeDuplicates();

    setcancelbutton(&cb_cancel);
    dw_list.setdataobject(i_s_lb.startsWith('J') ? "d_fp_spjh_list" : "d_fp_spxs_list");
    dw_list.settransobject(sqlca);
    dw_list.i_b_doubleclicksort = dw_list.i_b_autodecimalformat = true;
    dw_list.i_b_auto_addrow_when_downarrow = false;
}

int w_fp_sel::of_query()
{
    // Must come before retrieve, which replaces the rows: a quantity typed on an unticked row
    // reaches the invoice's grid only here, and wf_show_sel brings it back from there.
    if (!of_taketyped())
        return 0;
    const auto day = [](QDate date) { return string(date, "yyyy年mm月dd日"); };
    dw_list.retrieve(
        {i_l_khcode, i_s_lb, day(ddlb_1.i_d_begin_date), day(ddlb_1.i_d_end_date), i_s_fplshs, i_s_fpfplsh});
    wf_show_sel();
    return dw_list.setfocus();
}

void w_fp_sel::wf_show_sel()
{
    for (int row = 1; row <= dw_list.rowcount(); row++)
        if (const int line = of_findline(row)) {
            dw_list.setitem(row, "sel", "1");
            dw_list.setitem(row, "bckp", i_dw_sel->getitem(line, "sltotal"));
        }
}

// Ticks the rows only now: if a row were ticked while the user types, a click meant to tick it would clear it.
bool w_fp_sel::of_taketyped()
{
    if (dw_list.accepttext() != 1)
        return false;
    // Such a row has no line yet, so pfc_after_itemchanged stored nothing for it. of_tick adds the
    // line and keeps the typed quantity, since bckp is not 0.
    for (int row = 1; row <= dw_list.rowcount(); row++)
        if (dw_list.getitem(row, "sel").text() != "1" && dw_list.getitem(row, "bckp").number() != 0) {
            dw_list.setitem(row, "sel", "1");
            of_tick(row);
        }
    return true;
}

// --- the lines of the invoice -------------------------------------------------------------

int w_fp_sel::of_findline(int row) const
{
    const Value document = dw_list.getitem(row, "fplsh"), id = dw_list.getitem(row, "detailid");
    const int lines = i_dw_sel->rowcount();
    for (int line = 0; line < lines && (line = i_dw_sel->findvalue("djfplsh", document, line + 1, lines)) > 0;)
        if (i_dw_sel->getitem(line, "djdetailid") == id)
            return line;
    return 0;
}

void w_fp_sel::of_tick(int row)
{
    if (dw_list.getitem(row, "sel").text() != "1") {
        // With a quantity left here, of_taketyped would tick the row again.
        dw_list.setitem(row, "bckp", 0);
        if (const int line = of_findline(row))
            i_dw_sel->deleterow(line);
        return;
    }
    // A tick alone proposes what is left: shtotal 10 less kpsl 4 gives 6.
    if (dw_list.getitem(row, "bckp").number() == 0) // otherwise it was typed before the tick
        dw_list.setitem(row, "bckp", dw_list.getitem(row, "shtotal") - dw_list.getitem(row, "kpsl"));
    const int line = i_dw_sel->insertrow(0);
    i_dw_sel->setitem(line, "djfplsh", dw_list.getitem(row, "fplsh"));
    i_dw_sel->setitem(line, "djdetailid", dw_list.getitem(row, "detailid"));
    i_dw_sel->setitem(line, "spcode", dw_list.getitem(row, "spcode"));
    i_dw_sel->setitem(line, "dj", dw_list.getitem(row, "dj"));
    of_setquantity(row, line);
}

// Also stores the figures that the user saw, which the save compares with the tables.
void w_fp_sel::of_setquantity(int row, int line)
{
    i_dw_sel->setitem(line, "sltotal", dw_list.getitem(row, "bckp"));
    for (const char *column : {"shtotal", "kpsl"})
        i_dw_sel->setitem(line, column, dw_list.getitem(row, column));
}
