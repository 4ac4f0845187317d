/*
 * Joins a tree of codes to the grid with the rows of the chosen code and, if the window has one,
 * to a second grid that follows the current row of the first. Opening connects the grids to the
 * database and links them with the tree and the splitter before the base class goes on. Saving,
 * undoing and querying go through the tree, which reads the rows again while dw_detail.of_reread
 * wraps the call.
 */
#include "templates/w_frame_main_tree_and_detail_dw_1.h"

#include "services/messages.h"

// --- tree and rows ------------------------------------------------------------------------

int code_tree::pfc_null_node() { return owner<w_frame_main_tree_and_detail_dw_1>().refuseempty(); }

int code_rows::rowfocuschanged(int row)
{
    const int answer = u_dw_detail::rowfocuschanged(row);
    auto &window = owner<w_frame_main_tree_and_detail_dw_1>();
    // Row 0 means that there is no current row. dw_inf is then retrieved with an empty Value, so
    // that it does not go on showing what belonged to the row before.
    if (window.dw_inf)
        window.dw_inf->retrieve({row ? getitem(row, window.i_s_inf_col) : Value()});
    return answer;
}

// --- window -------------------------------------------------------------------------------

w_frame_main_tree_and_detail_dw_1::w_frame_main_tree_and_detail_dw_1(const tree_controls &controls,
                                                                     const WindowDesign &design) :
    w_frame(design),
    tv_main(controls.tree(this, {.width = 900, .taborder = 10})),
    dw_detail(controls.detail(this, {.name = "dw_detail", .taborder = 20})),
    dw_inf(controls.inf ? &controls.inf(this, {.name = "dw_inf", .height = 400, .taborder = 30}) : nullptr)
{
}

int w_frame_main_tree_and_detail_dw_1::open()
{
    dw_detail.settransobject(sqlca);
    dw_detail.of_register(tv_main.of_get_dw_main());
    if (dw_inf) {
        dw_inf->settransobject(sqlca);
        dw_inf->modify("grid.readonly=yes");
    }
    splitbar.of_register(&tv_main, u_st_splitbar::left);
    splitbar.of_register(&dw_detail, u_st_splitbar::right);
    uo_print_manager.of_setinputdw(&dw_detail);
    return w_frame::open();
}

int w_frame_main_tree_and_detail_dw_1::of_arrange()
{
    // With a height of 2000, a toolbar of 150 and a dw_inf of 400, dw_detail gets 2000 - 150 - 400
    // = 1450 and ends at 1600, where dw_inf begins. Without dw_inf, below is 0 and dw_detail
    // reaches the bottom.
    const int top = uo_toolbar.height(), below = dw_inf ? dw_inf->height() : 0;
    const int left = of_arrangetree(tv_main, splitbar);
    dw_detail.setpos(left, top);
    dw_detail.setsize(width() - left, height() - top - below);
    if (dw_inf) {
        dw_inf->setpos(left, height() - below);
        dw_inf->setwidth(width() - left);
    }
    return 0;
}

int w_frame_main_tree_and_detail_dw_1::refuseempty()
{
    // The two settings are independent: an empty message leaves out only the box, and the window
    // can still close.
    if (!i_s_nullmsg.isEmpty())
        f_msginfo(i_s_nullmsg);
    return i_b_dont_open_when_null ? closewindow(this) : 0;
}

// --- buttons ------------------------------------------------------------------------------

int w_frame_main_tree_and_detail_dw_1::pfc_rollback()
{
    dw_detail.of_reread([this] { tv_main.of_rollback(); });
    w_frame::of_activated(); // the save may have been refused because an item is gone
    return 0;
}

int w_frame_main_tree_and_detail_dw_1::pfc_btn_add_click() { return of_enter(dw_detail, dw_detail.insertrow(0)); }

int w_frame_main_tree_and_detail_dw_1::pfc_btn_query_click()
{
    // Asks first, because reading again replaces rows that may hold unsaved input. If the answer
    // is false, the rows stay as they are.
    if (of_ask_save())
        dw_detail.of_reread([this] { tv_main.of_retrieve_dw_detail(); });
    return 0;
}
