/*
 * Drops from the rows to be pasted those whose product already stands in these lines, then leaves
 * the pasting to the base class.
 */
#include "masterfile/product_lines.h"

int product_lines::pfc_paste(GridCore &rows)
{
    // Runs from the last row to the first: deleting row 3 moves row 4 up to 3, and a loop going
    // forward would skip it.
    for (int row = rows.rowcount(); row > 0; row--)
        if (findvalue(i_s_product_col, rows.getitem(row, i_s_product_col), 1, rowcount()) > 0)
            rows.deleterow(row);
    return u_dw_detail::pfc_paste(rows);
}
