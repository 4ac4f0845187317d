#pragma once

#include "templates/w_response.h"
#include "uibase/grid/u_dw.h"
#include "uipublic/controls.h"

// 清单: the lines of a partner's completed documents, where the user ticks those to invoice.
//
// usemessage has the partner in longparm, the kind of documents in stringparm, the number of
// a stored invoice in stringparmex and the grid of its lines in powerobjectparm. Ticks and typed
// quantities change that grid at once; unless stringaction is "OK", the opener restores it.
class w_fp_sel : public w_response
{
    Q_OBJECT
public:
    w_fp_sel();

    void wf_show_sel(); // ticks what is on the invoice

    int pfc_open() override { return of_query(); }

private:
    int of_query();
    int of_confirm() { return of_taketyped() ? answer("OK") : 0; }
    bool of_taketyped();            // ticks rows that have a quantity; false if the typed text is invalid
    int of_findline(int row) const; // the invoice's line for a row of the list; 0 for none
    void of_tick(int row);
    void of_setquantity(int row, int line);

    struct documents : u_dw {
        using u_dw::u_dw;
        int pfc_after_itemchanged(const QString &column, int row) override;
        int keydown(int key, int flags) override; // Enter on a check box is 确定
    };
    struct query : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_fp_sel>().of_query(); }
    };
    struct confirm : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_fp_sel>().of_confirm(); }
    };
    struct cancel : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_fp_sel>().answer("CANCEL"); }
    };

    u_dw *const i_dw_sel;
    const qint64 i_l_khcode;
    const QString i_s_lb, i_s_fpfplsh;
    QStringList i_s_fplshs; // the documents on the invoice when the dialog opened; all their lines stay listed

public:
    u_st st_1{this, {.x = 50, .y = 52, .width = 288, .text = "时间范围："}};
    u_ddlb_date_range_large ddlb_1{this, {.x = 343, .y = 36, .width = 660, .height = 600, .taborder = 40}};
    query cb_query{this, {.x = 1038, .y = 40, .width = 274, .taborder = 50, .text = "查询"}};
    confirm cb_ok{this, {.x = 2958, .y = 40, .width = 274, .taborder = 20, .text = "确定"}};
    cancel cb_cancel{this, {.x = 3261, .y = 40, .width = 274, .taborder = 30, .text = "取消"}};
    documents dw_list{this, {.name = "dw_list", .x = 14, .y = 160, .width = 3548, .height = 1500, .taborder = 10}};
};
