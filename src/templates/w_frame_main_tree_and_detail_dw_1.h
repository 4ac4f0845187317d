#pragma once

#include "templates/w_frame.h"
#include "uibase/grid/u_dw_detail.h"
#include "uibase/tree/u_tv_db_ex.h"

// The tree of the window below. Windows derive their own from it.
class code_tree : public u_tv_db_ex
{
public:
    using u_tv_db_ex::u_tv_db_ex;
    int pfc_null_node() override;
};

// The rows beside the tree. The grid below them, if there is one, belongs to the current row.
class code_rows : public u_dw_detail
{
public:
    using u_dw_detail::u_dw_detail;
    int rowfocuschanged(int row) override;
};

struct tree_controls {
    maker<code_tree> tree = make<code_tree>;
    maker<code_rows> detail = make<code_rows>;
    maker<u_dw> inf = nullptr; // none by default
};

// A tree of codes, and beside it the rows that belong to the chosen code.
class w_frame_main_tree_and_detail_dw_1 : public w_frame
{
    Q_OBJECT
public:
    explicit w_frame_main_tree_and_detail_dw_1(const tree_controls &controls = {}, const WindowDesign &design = {});

    // --- settings, made in constructors -------------------------------------------

    QString i_s_inf_col = "spcode";      // column of dw_detail; its value in the current row selects what dw_inf shows
    QString i_s_nullmsg;                 // shown when the tree is empty
    bool i_b_dont_open_when_null = true; // closes the window when the tree is empty

    int open() override;
    bool of_need_save() override { return tv_main.of_all_need_update(); }
    int pfc_rollback() override;
    int pfc_btn_add_click() override;
    int pfc_btn_query_click() override; // reads the rows again

protected:
    int of_write() override { return tv_main.of_all_update(); }
    int of_arrange() override;

private:
    friend class code_tree;
    int refuseempty();

public:
    button uo_add{this, lines, "新增", "add", [this] { of_accept() && pfc_btn_add_click(); }, "Insert"};
    button uo_delete_detail{this, lines, "删除", "remove", [this] { of_deletecurrent(dw_detail); }};
    button uo_query{this, finding, "查询", "query", [this] { pfc_btn_query_click(); }, "Ctrl+F"};

    code_tree &tv_main;
    splitter splitbar{this, {.width = 23, .height = 1000}};
    code_rows &dw_detail;
    u_dw *const dw_inf; // null if the window has none
};

using w_frame_main_tree_and_detail_dw_1_inf = w_frame_main_tree_and_detail_dw_1;
