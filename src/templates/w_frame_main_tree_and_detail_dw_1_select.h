#pragma once

#include "templates/w_frame_main_tree_and_detail_dw_1.h"

// The products to choose from. Windows derive their own from it.
class choice_rows : public code_rows
{
public:
    explicit choice_rows(ControlOwner *owner, const Design &design = {});
    int retrieveend(int rowcount) override;
    int pfc_after_itemchanged(const QString &column, int row) override;
    int doubleclicked(int x, int y, int row, const Item &dwo) override;
    int keydown(int key, int flags) override; // Enter is 确定, as everywhere in the dialog
};

struct choice_controls {
    maker<code_tree> tree = make<code_tree>;
    maker<code_rows> detail = make<choice_rows>;
};

// 选择数据: a dialog in which the user chooses products from a tree of categories. The chosen ones are listed at the
// bottom. A scanned product is chosen too, whichever category is shown.
//
// The dialog's parameter is a grid of the caller with the products chosen so far. After 确定 that grid has one row for
// each chosen product, with all columns that both grids know, and message.stringparm is "1". Closed in any other way,
// the dialog leaves the grid alone, and message.stringparm is "".
class w_frame_main_tree_and_detail_dw_1_select : public w_frame_main_tree_and_detail_dw_1
{
    Q_OBJECT
public:
    explicit w_frame_main_tree_and_detail_dw_1_select(const choice_controls &controls = {});

    QString i_s_uniquecolname = "spcode";     // the key of a row
    QString i_s_select_flag_col_name = "sel"; // its tick

    int open() override;
    int scanned(const QString &scan) override;

protected:
    int of_arrange() override;

private:
    friend class choice_rows;
    bool readproducts(n_ds &products); // of all categories; false after an error box
    void choose(int row, bool chosen);
    void drop(int row); // of dw_selected_tmp
    void showticks();
    int confirm();

    GridCore *i_caller = nullptr;

    struct choose_current : u_cb {
        using u_cb::u_cb;
        int clicked() override;
    };
    struct drop_current : u_cb {
        using u_cb::u_cb;
        int clicked() override;
    };

public:
    button uo_new{this, making, "确定", "ok", [this] { confirm(); }};
    choose_current uo_r_arrow{this, {.width = 320, .taborder = 0, .text = "选入 ↓"}};
    drop_current uo_l_arrow{this, {.width = 320, .taborder = 0, .text = "移出 ↑"}};
    u_dw dw_selected_tmp{this, {.name = "dw_selected_tmp", .height = 800, .taborder = 0}};
};
