#pragma once

#include "templates/w_frame.h"
#include "uibase/grid/u_dw_detail.h"
#include "uibase/grid/u_dw_main.h"
#include "uibase/tree/u_tv_db.h"

// A tree beside header and lines: the chosen item decides which headers are read. Windows derive their own from it.
class header_tree : public u_tv_db
{
public:
    using u_tv_db::u_tv_db;
    int selectionchanging(int oldhandle, int newhandle) override;
    int selectionchanged(int oldhandle, int newhandle) override;
};

struct md_controls {
    maker<u_dw_main> main = make<u_dw_main>;
    maker<u_dw_detail> detail = make<u_dw_detail>;
    maker<header_tree> tree = nullptr; // none by default
};

// How of_pick turns chosen products into lines.
struct pick_options {
    QString picker;                             // class of the dialog
    QString key;                                // column of the lines that names the product
    QList<std::pair<QString, QString>> columns; // copied from the dialog's rows to the lines, in this order
    bool keep_twice = true;                     // keeps several lines of one product
    bool drop_empty = false;                    // deletes lines without a product
    std::function<void(int row)> after = {};    // completes a new line
};

// Headers, and below them the lines of the current one.
class w_frame_twodw_md_3 : public w_frame
{
    Q_OBJECT
public:
    explicit w_frame_twodw_md_3(const md_controls &controls = {});

    // Opens a dialog in which the products of the lines are already chosen. Then adds a line for each newly chosen one
    // and deletes the lines of those no longer chosen. Returns false if the user has cancelled.
    bool of_pick(const pick_options &options);

    int open() override;
    int pfc_open() override;
    bool of_need_save() override { return dw_main.of_all_need_update(); }
    int pfc_rollback() override;
    int pfc_btn_new_click() override;
    int pfc_btn_add_click() override;
    int pfc_btn_query_click() override; // reads the headers again

protected:
    int of_write() override { return dw_main.of_all_update(); }
    int of_arrange() override;
    virtual int of_delete_main() { return dw_main.deleterow(dw_main.getrow()); }
    virtual void of_delete_detail() { of_deletecurrent(dw_detail); }

public:
    button uo_new{this, making, "新建", "new", [this] { pfc_btn_new_click(); }, "Ctrl+N"};
    button uo_delete_main{this, making, "删除", "delete", [this] { of_delete_main(); }};
    button uo_add{this, lines, "新增", "add", [this] { of_accept() && pfc_btn_add_click(); }, "Insert"};
    button uo_delete_detail{this, lines, "删除分录", "remove", [this] { of_delete_detail(); }};
    button uo_query{this, finding, "查询", "query", [this] { pfc_btn_query_click(); }, "Ctrl+F"};

    header_tree *const tv_main; // null if the window has none
    splitter splitbar_v{this, {.width = 23, .height = 1000}};
    u_dw_main &dw_main;
    splitter splitbar{this, {.width = 1000, .height = 20}};
    u_st st_main_inf{this}; // says what the lines are; takes up no space while empty
    u_dw_detail &dw_detail;
    u_dw dw_sel{this, {.name = "dw_sel", .visible = false}}; // products chosen in a dialog
};

using w_frame_twodw_md_3_inf = w_frame_twodw_md_3;
using w_frame_main_tree_and_mddw = w_frame_twodw_md_3;
