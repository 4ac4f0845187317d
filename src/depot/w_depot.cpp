/*
 * Holds what the warehouse documents share. A depot_kind supplies the tables, columns and texts,
 * and the constructor turns them into settings of the base window, so the other methods ask for
 * columns through the kind instead of naming them. New headers and lines get their defaults here,
 * a change in a line recalculates its quantity, and pfc_validate refuses a document without lines
 * or with a product named twice.
 */
#include "depot/w_depot.h"

#include "platform/value/convert.h"
#include "platform/value/format.h"
#include "uibase/data/n_custom_message.h"
#include "vantor/n_cst_spec.h"

// --- header -----------------------------------------------------------------------------

int depot_header::pfc_afterinsertrow(int row)
{
    document_header::pfc_afterinsertrow(row);
    setitem(row, "opname", gnv_logininf.of_getusername());
    setitem(row, "optime", gnv_logininf.of_getworkdate());
    of_setitemmustindddw(row, "ckcode", gnv_spec.of_getdepot()); // transfers have no such column
    return setitem(row, owner<w_depot>().i_kind.date, gnv_logininf.of_getworkdate());
}

// --- lines ------------------------------------------------------------------------------

GridCore::Cell depot_lines::of_firstcell(int row) const
{
    const Cell product = document_lines::of_firstcell(row);
    return hasproduct(row) ? nextcell(product, true) : product;
}

QString depot_lines::of_howtocorrect() const { return "\r\n\r\n" + owner<w_depot>().i_kind.correction; }

int depot_lines::pfc_afterinsertrow(int row)
{
    document_lines::pfc_afterinsertrow(row);
    const auto &window = owner<w_depot>();
    for (const QString &column : window.i_s_zero_cols)
        setitem(row, window.of_linecol(column), 0);
    return 0;
}

int depot_lines::pfc_after_itemchanged(const QString &column, int row)
{
    document_lines::pfc_after_itemchanged(column, row);
    const auto &window = owner<w_depot>();
    const QString packages = window.of_linecol("zjsl"), loose = window.of_linecol("sjsl"),
                  total = window.of_linecol(window.i_kind.total);
    const bool product = column == "p_spxxb_spdm";
    // A new product recalculates only a line that already has a quantity, as its package size may
    // differ. Otherwise only the packages and the loose units matter.
    if (product ? getitem(row, total).isnull() : column != packages && column != loose)
        return 0;
    const Value zjsl = getitem(row, packages), sjsl = getitem(row, loose);
    // Two empty cells then leave the quantity null, which is different from 0: a 0 typed in either
    // cell goes through the calculation.
    const bool uncounted = window.i_b_uncounted && zjsl.isnull() && sjsl.isnull();
    const Value quantity = uncounted ? Value() : of_calc_total(zjsl, getitem(row, "p_spxxb_spbzs"), sjsl);
    // Must come before the new total is stored, because of_calc_delivered needs the old one to
    // compare with. Kinds whose lines lack shtotal skip this.
    if (const int moved = columnnumber(window.of_linecol("shtotal")); moved > 0)
        setitem(row, moved,
                of_calc_delivered(getitem(row, moved), getitem(row, total), quantity,
                                  getitemstatus(row, moved, Primary) == NotModified));
    return setitem(row, total, quantity);
}

// --- window -----------------------------------------------------------------------------

w_depot::w_depot(const depot_kind &kind, const document_controls &controls) :
    w_frame_twodw_md_3_inf_dj_with_check(controls), i_kind(kind)
{
    settitle(kind.title);
    st_main_inf.settext(kind.caption);
    i_s_no_tablename = kind.table;
    i_s_kind = kind.code;
    // For the table p_spdb this gives p_spdbdetail_, the beginning of line columns such as
    // p_spdbdetail_shtotal.
    i_s_line_table = kind.table + "detail_";
    i_s_main_date_fieldname = kind.date;
    i_s_line_key = of_linecol("spcode");
    i_s_line_qty = of_linecol(kind.total);
    i_s_undone = "库存还没有更新\n核对好了";

    dw_main.setdataobject(kind.header);
    dw_main.setheight(372); // three lines

    dw_detail.setdataobject(kind.lines);
    dw_detail.i_s_main_link_col_name = "fplsh";
    dw_detail.i_s_detail_link_col_name = of_linecol("fplsh");
    dw_detail.i_s_fillrownumcol = of_linecol("detailid");
    dw_detail.i_b_dddw_defaultvalue = false;

    i_product_cols += {{"spcode", i_s_line_key}, {"cbj", of_linecol(kind.cost)}};
}

int w_depot::pfc_validate()
{
    // The text doubles as the result: empty means accepted, and otherwise it stays in
    // usemessage.stringparm while -1 is returned.
    usemessage.stringparm = dw_detail.rowcount() ? of_twice(i_s_line_key) : of_refuselines({}, i_kind.nolines);
    return usemessage.stringparm.isEmpty() ? 0 : -1;
}

QString w_depot::of_numbercol(const QString &name) const
{
    // Callers can ask for sltotal whatever the kind calls its quantity; other names go on
    // unchanged.
    return w_frame_twodw_md_3_inf_dj_with_check::of_numbercol(name == "sltotal" ? i_kind.total : name);
}

Reading<QList<Value>> w_depot::of_usualprices() const
{
    // One entry for each line in row order, empty costs included, so entry 0 belongs to row 1.
    QList<Value> costs;
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        costs.append(dw_detail.getitem(row, of_linecol(i_kind.cost)));
    return costs;
}

QString w_depot::of_title(const QString &caption, const QString &column) const
{
    const Value value = of_header(column);
    return quoted(
        caption +
        (value.ismoment() ? string(value, "yyyy年mm月dd日").text() : dw_main.of_getdisplay(dw_main.getrow(), column)));
}

QString w_depot::of_refuseheader(const QString &column, const QString &text)
{
    return of_refuse(dw_main, dw_main.getrow(), column, text);
}

QString w_depot::of_refuselines(const QString &column, const QString &text)
{
    // With lines present the cursor goes to the first one, whichever line caused the refusal.
    // Without lines there is no cell to go to, so the grid just gets the focus.
    if (dw_detail.rowcount())
        return of_refuse(dw_detail, 1, of_linecol(column), text);
    dw_detail.setfocus();
    return text;
}
