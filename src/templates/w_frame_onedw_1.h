#pragma once

#include "templates/w_frame.h"

struct onedw_controls {
    maker<u_dw_custom> main = make<u_dw_custom>;
};

// One grid that fills the window: the rows of a small table.
class w_frame_onedw_1 : public w_frame
{
    Q_OBJECT
public:
    explicit w_frame_onedw_1(const onedw_controls &controls = {});

    // --- settings, made in constructors -------------------------------------------

    bool i_b_onlysave = false; // rows are neither added nor deleted
    // Shows one month, which the user chooses. Until then year and month are 0, unless the window sets them.
    bool i_b_month = false;
    int i_i_year = 0, i_i_month = 0;

    virtual int pfc_dw_main_retrieve() { return dw_main.retrieve(); }

    int open() override;
    int pfc_open() override { return pfc_dw_main_retrieve(); }
    bool of_need_save() override { return dw_main.modifiedcount() + dw_main.deletedcount() > 0; }
    int pfc_rollback() override;
    int pfc_btn_new_click() override;
    int pfc_btn_query_click() override; // 过滤 or 月份

protected:
    int of_write() override;
    int of_arrange() override;

private:
    int choosemonth();
    void showfilter(bool on);
    int filterby(const QString &text); // shows only rows that contain the text; "" shows all

    struct search : u_sle {
        using u_sle::u_sle;
        int editchanged() override { return owner<w_frame_onedw_1>().filterby(text()); }
        int keydown(int key, int flags) override;
    };

public:
    button uo_new{this, making, "新增", "new", [this] { pfc_btn_new_click(); }, "Ctrl+N"};
    button uo_delete{this, making, "删除", "delete", [this] { of_deletecurrent(dw_main); }};
    button uo_filter{this, finding, "过滤", "query", [this] { pfc_btn_query_click(); }, "Ctrl+F"};
    search sle_filter{this, {.y = 46, .width = 700, .visible = false}};
    u_dw_custom &dw_main;
};

using w_frame_onedw_1_month = w_frame_onedw_1;
using w_frame_onedw_onlysave = w_frame_onedw_1;
