#include "masterfile/product_lines.h"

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
    for (int row = rows.rowcount(); row > 0; row--)
        if (findvalue(i_s_product_col, rows.getitem(row, i_s_product_col), 1, rowcount()) > 0)
            rows.deleterow(row);
    const int before = rowcount();
    u_dw_detail::pfc_paste(rows);
    return rowcount() > before ? scrolltorow(before + 1) : 0; // where they can be seen
}
