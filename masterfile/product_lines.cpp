#include "masterfile/product_lines.h"

#include <QScopedValueRollback>

int product_lines::constructor()
{
    of_linktodddw("p_spxxb_spdm", "spcode", i_s_product_col);
    for (const QString column : {"spmc", "spgg", "spdw", "spbz", "spbzs"})
        of_linktodddw("p_spxxb_spdm", column, "p_spxxb_" + column);
    return u_dw_detail::constructor();
}

QString product_lines::of_check(bool once)
{
    for (int row = 1; row <= rowcount(); row++) {
        if (getitemstatus(row, 0, Primary) == New)
            continue;
        const Value product = getitem(row, i_s_product_col);
        QString refusal;
        if (product.isnull())
            refusal = " 第 " + QString::number(row) + " 行没有指定商品!";
        else if (once && row > 1 && findvalue(i_s_product_col, product, 1, row - 1) > 0)
            refusal = "商品 " + getitem(row, "p_spxxb_spdm").text() + " 重复，请检查!";
        if (refusal.isEmpty())
            continue;
        scrolltorow(row);
        setcolumn("p_spxxb_spdm");
        return refusal;
    }
    return {};
}

int product_lines::pfc_paste(GridCore &rows)
{
    for (int row = rows.rowcount(); row > 0; row--)
        if (findvalue(i_s_product_col, rows.getitem(row, i_s_product_col), 1, rowcount()) > 0)
            rows.deleterow(row);
    const QScopedValueRollback pasting(i_b_pasting, true);
    return u_dw_detail::pfc_paste(rows);
}
