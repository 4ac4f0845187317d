/*
 * Adds to a list of products its checks before a save, the filter for pasted lines and the way
 * Enter moves down a column. For the last, keydown notes in i_tabbed where Tab has led within a
 * line.
 */
#include "masterfile/product_lines.h"

#include "platform/ui/keyboard.h"

void product_lines::of_linkproducts()
{
    for (const auto &[from, to] : std::as_const(i_product_cols))
        if (from != "spdm")
            of_linktodddw("p_spxxb_spdm", from, to);
}

int product_lines::of_findwrong(bool once) const
{
    for (int row = 1; row <= rowcount(); row++) {
        if (getitemstatus(row, 0, Primary) == New)
            continue;
        const Value product = getitem(row, i_s_product_col);
        if (product.isnull() || (once && row > 1 && findvalue(i_s_product_col, product, 1, row - 1) > 0))
            return row;
    }
    return 0;
}

int product_lines::of_pasterow() const
{
    const int last = rowcount();
    return last && getitem(last, i_s_product_col).isnull() ? last : 0;
}

int product_lines::pfc_paste(GridCore &rows)
{
    // Backwards, because a deletion moves the rows after it up.
    for (int row = rows.rowcount(); row > 0; row--)
        if (findvalue(i_s_product_col, rows.getitem(row, i_s_product_col), 1, rowcount()) > 0)
            rows.deleterow(row);
    const int before = rowcount();
    u_dw_detail::pfc_paste(rows);
    return rowcount() > before ? scrolltorow(before + 1) : 0; // where they can be seen
}

// Enter arrives here as a Tab, too.
int product_lines::keydown(int key, int flags)
{
    if (key != TabKey || flags)
        return u_dw_detail::keydown(key, flags);
    const Cell here{getrow(), getcolumn()}, next = nextcell(here, true);
    const qint64 record = getrowidfromrow(here.row);
    const bool begun = i_tabbed != std::pair(record, here.column); // Tab has not moved here within the line
    // Leaving the line stores record 0, which matches no line. So after a step down the column the
    // next Enter counts as begun there and steps down again.
    i_tabbed = {next.row == here.row ? record : 0, next.column};
    if (!begun || next.row <= here.row)
        return u_dw_detail::keydown(key, flags);
    moveto(next.row, here.column);
    return 1;
}
