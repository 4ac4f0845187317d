#pragma once

#include "business/w_wl.h"

extern const wl_kind supplier_kinds[4];

// 进货开单, 赠品进货, 退货给供应商, 供应商其他往来: one row of supplier_kinds each.
//
// Completing a purchase also works its prices into the cost of the products.
class w_gys_wl : public w_wl
{
    Q_OBJECT
public:
    explicit w_gys_wl(const wl_kind &kind);

    int pfc_btn_add_click() override { return of_choose("w_spxx_tree"); }
    int pfc_btn_query_click() override;
    QString wf_oper() override;
    // In purchases: that the supplier's number has been entered before, and which discounts do not lower the cost.
    QStringList of_remarks() const override;

protected:
    Reading<QList<Value>> of_usualprices() const override;    // 单价 of the products
    n_cst_spec::movement of_movement(int row) const override; // adds the price of a purchase, which changes the cost

private:
    struct header : wl_header {
        using wl_header::wl_header;
        int pfc_afterinsertrow(int row) override;
        int pfc_itemchanged(int row, const QString &column, const QString &data) override;
        int pfc_after_itemchanged(const QString &column, int row) override;
        int rowfocuschanged(int row) override;
    };
    struct lines : wl_lines {
        using wl_lines::wl_lines;
        Value of_stockchange(int row, const QString &column) const override;
        int itemchanged(int row, const Item &dwo, const QString &data) override;

        Value i_former; // the line's quantity, calculated with the package size of its previous product
    };

    void of_findsame();
    QString i_s_same; // that another purchase has the same supplier and the same number, or ""
};
