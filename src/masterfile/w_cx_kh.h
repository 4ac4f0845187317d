/*
 * Joins a customer tree, a promotion grid and a grid of price lines in one window. The nested
 * types reach each other through owner<w_cx_kh>(): the tree locks or unlocks both grids, the
 * promotions take their customer from the tree, and the lines ask whether a promotion is current.
 */
#pragma once

#include "masterfile/product_lines.h"
#include "masterfile/record_mistakes.h"
#include "templates/w_frame_twodw_md_3.h"

// 促销-客户: periods in which a customer gets products at special prices. The tree holds the customers.
class w_cx_kh : public w_frame_main_tree_and_mddw
{
    Q_OBJECT
public:
    w_cx_kh();

    // Opens the root 所有客户 so that the customers below it are visible at once.
    int pfc_open() override { return tv_main->expanditem(tv_main->finditem(RootItem, 0)); }
    int scanned(const QString &code) override; // moves to the price of that product
    int pfc_btn_new_click() override;
    int pfc_btn_add_click() override;
    bool wf_agreed() override { return i_prices.agreed(dw_detail); }
    int pfc_validate() override;
    QString pfc_recheck() override;
    int pfc_before_print() override;

private:
    struct customers : header_tree {
        using header_tree::header_tree;
        tree_query pfc_need_data(int parenthandle, int parentlevel, const QString &parentdata) override;
        int selectionchanged(int oldhandle, int newhandle) override;
    };

    struct promotions : u_dw_main {
        using u_dw_main::u_dw_main;
        int pfc_retrieve() override { return retrieve({owner<w_cx_kh>().customer()}); }
        int pfc_afterinsertrow(int row) override;
        int pfc_deleting(int row) override;
        int pfc_paste_item(const QString &column, int clipboardrow) override;
        int rbuttonup(int x, int y, int row, const Item &dwo) override;
    };

    struct prices : product_lines {
        using product_lines::product_lines;
        int insertrow(int before) override; // needs a promotion
        int pfc_itemchanged(int row, const QString &column, const QString &data) override;
        int pfc_paste_item(const QString &column, int clipboardrow) override;
        int rbuttonup(int x, int y, int row, const Item &dwo) override;
    };

    // Questions a promotional price above the wholesale price: 12 against 10 gives "促销价 12 高于批发价
    // 10", while 10 against 10 passes.
    record_mistakes i_prices{
        "p_spxxb_spdm", "p_spxxb_spmc", {f_toohigh("p_cx_kh_detail_cxj", "p_spxxb_pfj", "促销价 %1 高于批发价 %2")}};

    Value customer() const; // 0 for 所有客户
    bool hascustomer();     // otherwise shows a notice that one is needed
};
