#pragma once

#include "templates/w_frame.h"
#include "uibase/grid/u_dw_detail.h"
#include "uibase/tree/u_tv_db_ex.h"

// The tree of such a window. Windows derive theirs from it.
class code_tree : public u_tv_db_ex
{
public:
    using u_tv_db_ex::u_tv_db_ex;
    int pfc_null_node() override;
};

// Its rows, which tell the grid below them which one is current.
class code_rows : public u_dw_detail
{
public:
    using u_dw_detail::u_dw_detail;
    int rowfocuschanged(int row) override;
};

struct tree_controls {
    maker<code_tree> tree = make<code_tree>;
    maker<code_rows> detail = make<code_rows>;
    maker<u_dw> inf = nullptr; // none
};

// A tree of codes, and beside it the rows that belong to the chosen one.
class w_frame_main_tree_and_detail_dw_1 : public w_frame
{
    Q_OBJECT
public:
    explicit w_frame_main_tree_and_detail_dw_1(const tree_controls &controls = {}, const WindowDesign &design = {});

    // --- settings, made in constructors -------------------------------------------

    QString i_s_inf_col = "spcode";      // of the current row, by which dw_inf is read
    QString i_s_nullmsg;                 // shown when the tree is empty,
    bool i_b_dont_open_when_null = true; // whereupon the window closes

    int open() override;
    bool of_need_save() override { return tv_main.of_all_need_update(); }
    int pfc_rollback() override;
    int pfc_btn_add_click() override;
    int pfc_btn_query_click() override; // reads again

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
    u_dw *const dw_inf; // null without
};

using w_frame_main_tree_and_detail_dw_1_inf = w_frame_main_tree_and_detail_dw_1;
