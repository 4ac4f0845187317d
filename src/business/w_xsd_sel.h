#pragma once

#include "templates/w_response.h"
#include "uibase/grid/u_dw.h"
#include "uipublic/controls.h"

// 未完成清单: lists documents of one kind, from which the user chooses one.
//
// The caller puts the kind into usemessage.stringparm and finds the number there if stringaction is "OK". The list has
// the open documents, or all documents of a period, for all partners or for one. The user may also type a number, while
// Up and Down move in the list.
class w_xsd_sel : public w_response
{
    Q_OBJECT
public:
    explicit w_xsd_sel(const QString &documents); // the grid definition of the list

    int open() override;
    void wf_refresh();

private:
    struct number : u_sle {
        using u_sle::u_sle;
        int keydown(int key, int flags) override;
    };
    struct confirm : u_cb {
        using u_cb::u_cb;
        int clicked() override;
    };
    struct cancel : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_xsd_sel>().answer("CANCEL"); }
    };
    struct documents : u_dw {
        using u_dw::u_dw;
        int of_take(int row);
        int clicked(int x, int y, int row, const Item &dwo) override;
        int rowfocuschanged(int row) override;
        int doubleclicked(int x, int y, int row, const Item &dwo) override;
        int keydown(int key, int flags) override;
    };
    struct mode : u_rb {
        using u_rb::u_rb;
        int clicked() override;
    };
    struct period : u_ddlb_date_range_large {
        using u_ddlb_date_range_large::u_ddlb_date_range_large;
        int pfc_date_range_changed(QDate adbegindate, QDate adenddate) override;
    };
    struct party : u_ddlb_sql {
        using u_ddlb_sql::u_ddlb_sql;
        int selectionchanged(int index) override;
    };

    QString i_s_type;
    QDate i_d_bdate, i_d_edate;

public:
    u_st st_1{this, {.x = 37, .y = 44, .width = 860, .text = "请输入或者选择一个单号："}};
    number sle_dh{this, {.x = 900, .y = 32, .width = 700, .taborder = 10}};
    confirm cb_1{this, {.x = 1700, .y = 32, .width = 330, .taborder = 60, .text = "确定"}};
    cancel cb_2{this, {.x = 2090, .y = 32, .width = 330, .taborder = 70, .text = "取消"}};
    documents dw_1{this, {.name = "dw_1", .x = 37, .y = 140, .width = 2400, .height = 1300, .taborder = 20}};
    u_gb gb_1{this, {.x = 37, .y = 1450, .width = 2400, .height = 200, .text = ""}};
    mode rb_nocheck{this, {.x = 90, .y = 1520, .width = 520, .taborder = 30, .text = "显示未完成单据"}};
    mode rb_daterange{this, {.x = 630, .y = 1520, .width = 340, .taborder = 30, .text = "指定时间"}};
    period ddlb_1{this, {.x = 980, .y = 1516, .width = 620, .height = 600, .taborder = 40, .enabled = false}};
    party ddlb_kh{this, {.x = 1660, .y = 1516, .width = 740, .height = 600, .taborder = 50}};
};
