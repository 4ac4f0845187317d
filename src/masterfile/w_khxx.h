#pragma once

#include "masterfile/product_lines.h"
#include "masterfile/record_mistakes.h"
#include "templates/w_frame_twodw_md_3.h"

// 客户信息: the customers, and below them what the current one buys, with the customer's own codes and prices. A
// customer whom documents name cannot be deleted.
class w_khxx : public w_frame_twodw_md_3_inf
{
    Q_OBJECT
public:
    w_khxx();

    void of_activated() override;
    int pfc_btn_add_click() override; // 商品清单
    bool wf_agreed() override { return i_mistakes.agreed(dw_main) && i_prices.agreed(dw_detail); }
    int pfc_validate() override;
    QString pfc_recheck() override;
    int pfc_before_print() override;

private:
    struct customers : u_dw_main {
        using u_dw_main::u_dw_main;
        int pfc_retrieve() override { return retrieve({gci_client}); }
        int pfc_afterinsertrow(int row) override;
        int pfc_itemchanged(int row, const QString &column, const QString &data) override;
        int pfc_beforedeleterow(int row) override;
        int pfc_deleting(int row) override;
        int rowfocuschanged(int row) override;
    };
    struct items : product_lines {
        using product_lines::product_lines;
        int pfc_itemchanged(int row, const QString &column, const QString &data) override;
        int scanned(const QString &code) override; // in the price column: moves to the price of that product
    };

    void showname(const QString &name);

    record_mistakes i_mistakes{"khdm", "khmc", f_wrongcells("khdm", "khmc")};
    record_mistakes i_prices{
        "p_spxxb_spdm", "p_spxxb_spmc", {f_toohigh("p_khspxx_dj", "p_spxxb_lsj", "客户价 %1 高于零售价 %2")}};
};
