/*
 * Shows the grants of the chosen user as ticks in a second tree, while the hidden dw_detail holds
 * them as rows. When rows are reset or retrieved, showgrants draws the boxes from them; when a box
 * changes, grant adds or deletes the matching row. The rows are thus the data and the boxes a view
 * of them, linked by the column that i_s_tv_detail_data_col_name names.
 */
#include "templates/w_frame_main_tree_and_detail_dw_1_d_tree.h"

using grants = w_frame_main_tree_and_detail_dw_1_d_tree;

// --- tree and rows ------------------------------------------------------------------------

static Design withboxes(Design design)
{
    // Changes a copy of the design before the base constructor receives it; the body of
    // grant_tree's constructor would run too late for that.
    design.checkboxes = true;
    return design;
}

grant_tree::grant_tree(ControlOwner *owner, const Design &design) : u_tv_db(owner, withboxes(design))
{
    i_b_init_fill_all = true;
}

// An answer of 1 refuses the change, 0 lets it happen.
int grant_tree::pfc_checkchanging(int, int, int) { return !owner<grants>().cangrant(); }

int grant_tree::pfc_checkchanged(int handle, int oldstate, int newstate)
{
    u_tv_db::pfc_checkchanged(handle, oldstate, newstate); // sets the boxes above and below, too
    owner<grants>().grant(of_getdata(handle), newstate == 2);
    return 0;
}

int grant_rows::reset()
{
    // The base class goes first, so that showgrants finds the rows already gone and leaves the
    // boxes empty.
    const int answer = code_rows::reset();
    owner<grants>().showgrants();
    return answer;
}

int grant_rows::retrieveend(int rowcount)
{
    const int answer = code_rows::retrieveend(rowcount);
    owner<grants>().showgrants();
    return answer;
}

// --- window -------------------------------------------------------------------------------

grants::w_frame_main_tree_and_detail_dw_1_d_tree(const grant_controls &controls) :
    w_frame_main_tree_and_detail_dw_1({.tree = controls.tree, .detail = controls.detail}),
    tv_detail(controls.grants(this, {.taborder = 20}))
{
    tv_main.i_i_begin_retrieve_level = 2;
    dw_detail.setvisible(false);
    for (button *each : {&uo_add, &uo_delete_detail, &uo_query, &uo_print, &uo_preview}) // no table to print
        each->setvisible(false);
}

int grants::of_arrange()
{
    // Although dw_detail is invisible, the base class still gives it a place, which tv_detail then
    // takes over.
    w_frame_main_tree_and_detail_dw_1::of_arrange();
    tv_detail.setpos(dw_detail.x(), dw_detail.y());
    tv_detail.setsize(dw_detail.width(), dw_detail.height());
    return 0;
}

bool grants::cangrant() const
{
    // With a begin level of 2, an item on level 1 refuses ticks and one on level 2 or deeper
    // accepts them.
    return tv_main.of_getlevel(tv_main.of_currentitemhandle()) >= tv_main.i_i_begin_retrieve_level;
}

void grants::grant(const Value &item, bool granted)
{
    if (!cangrant()) // the space bar skips pfc_checkchanging
        return showgrants();
    // A result below 1 means that the item has no row yet. Testing it keeps one row for each item:
    // a second tick adds nothing, and a second untick deletes nothing.
    const int row = dw_detail.findvalue(i_s_tv_detail_data_col_name, item, 1, dw_detail.rowcount());
    if (granted && row < 1)
        dw_detail.setitem(dw_detail.insertrow(0), i_s_tv_detail_data_col_name, item);
    else if (!granted && row > 0)
        dw_detail.deleterow(row);
}

void grants::showgrants()
{
    // Rows exist only for granted items, so old ticks must be cleared before the present ones are
    // set.
    tv_detail.of_unchecked_all();
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        const int handle = tv_detail.of_getitem_by_data(dw_detail.getitem(row, i_s_tv_detail_data_col_name).text());
        TreeViewItem item;
        // A granted item that the tree does not contain gets no box, but its row stays in
        // dw_detail.
        if (tv_detail.getitem(handle, item) < 0)
            continue;
        item.statepictureindex = 2;
        tv_detail.setitem(handle, item);
    }
}
