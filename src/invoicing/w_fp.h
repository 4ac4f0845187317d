#pragma once

#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"

struct invoice_kind {
    QString window, code, title; // the code is the kind of the documents that are invoiced
};
extern const invoice_kind invoice_kinds[4];

// 发票-销售, 发票-客户退货, 发票-进货, 发票-退货给供应商: one row of invoice_kinds each.
//
// Each line invoices a line of one of the partner's completed documents, which can then no
// longer be reopened; nothing is posted. The lines are chosen in w_fp_sel and stay hidden:
// the window shows and prints their sum for each product and price.
class w_fp : public w_frame_twodw_md_3_inf_dj_with_check
{
    Q_OBJECT
public:
    explicit w_fp(const invoice_kind &kind);

    const QString i_s_lb;

    void wf_show_fp_data();                 // fills the summary again
    void wf_calc_slv(const Value &adecslv); // sets the tax rate in all its rows

    int open() override;
    int pfc_btn_add_click() override;
    int pfc_validate() override;
    QString wf_recheck(bool completing) override; // refuses lines that have changed since the dialog showed them
    void wf_lock(bool locked) override { dw_show.setclosed(locked); }

protected:
    int of_arrange() override;

private:
    struct header : document_header {
        using document_header::document_header;
        int pfc_afterinsertrow(int row) override;
        int itemchanged(int row, const Item &dwo, const QString &data) override;
        int rowfocuschanged(int row) override;
    };

    Value of_header(const QString &column) const { return dw_main.getitem(dw_main.getrow(), column); }
    // The number under which the invoice is stored. A new one has none: another invoice may have taken its number.
    QString of_storednumber() const { return isstored() ? of_header("fplsh").text() : QString(""); }
    bool of_issale() const { return i_s_lb.startsWith('X'); }

public:
    u_dw dw_show{this, {.name = "dw_show", .taborder = 30}};
};
