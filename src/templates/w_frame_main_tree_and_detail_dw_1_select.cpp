/*
 * Lets the user collect products from several categories and hands them back in the caller's grid.
 * dw_selected_tmp holds the choice, while the tick column of dw_detail only mirrors it for the
 * category on show; rows are matched by the key column. Ticks, double clicks and the arrow buttons
 * go through choose and drop, which change both grids together. A scan adds to the choice directly
 * and then calls showticks, as does each retrieval. The caller's grid is touched only by confirm.
 */
#include "templates/w_frame_main_tree_and_detail_dw_1_select.h"

#include "platform/ui/clicks.h"
#include "services/messages.h"
#include "vantor/n_cst_spec.h"

using selection = w_frame_main_tree_and_detail_dw_1_select;

// --- rows ---------------------------------------------------------------------------------

choice_rows::choice_rows(ControlOwner *owner, const Design &design) : code_rows(owner, design)
{
    i_b_needupdate = false; // ticks are not saved
    i_b_auto_addrow_when_downarrow = false;
    i_b_auto_set_dict = false;
}

int choice_rows::retrieveend(int rowcount)
{
    // Newly read rows know nothing of earlier choices, so their ticks are set again from
    // dw_selected_tmp once the base class is done.
    const int answer = code_rows::retrieveend(rowcount);
    owner<selection>().showticks();
    return answer;
}

int choice_rows::pfc_after_itemchanged(const QString &column, int row)
{
    code_rows::pfc_after_itemchanged(column, row);
    auto &window = owner<selection>();
    // The cell already holds its new value here, so 1 means that the box has just been ticked.
    // Changes in other columns do not affect the choice.
    if (column == window.i_s_select_flag_col_name)
        window.choose(row, getitem(row, column) == 1);
    return 0;
}

int choice_rows::doubleclicked(int x, int y, int row, const Item &dwo)
{
    if (row > 0 && dwo.name != owner<selection>().i_s_select_flag_col_name) // there the first click has ticked the box
        owner<selection>().choose(row, true);
    return code_rows::doubleclicked(x, y, row, dwo);
}

int choice_rows::keydown(int key, int flags)
{
    if (key != EnterKey)
        return code_rows::keydown(key, flags);
    owner<selection>().confirm();
    return 1;
}

// --- window -------------------------------------------------------------------------------

selection::w_frame_main_tree_and_detail_dw_1_select(const choice_controls &controls) :
    w_frame_main_tree_and_detail_dw_1(
        {.tree = controls.tree, .detail = controls.detail},
        {.title = "选择数据", .width = 4480, .height = 2600, .windowtype = WindowType::Response})
{
    for (button *each : {&uo_save, &uo_rollback, &uo_add, &uo_delete_detail, &uo_query, &uo_print, &uo_preview})
        each->setvisible(false);
    setdefaultbutton(&uo_new);
    setcancelbutton(&uo_exit);
    settakesscans(true);
    dw_selected_tmp.i_l_modified_data_color = -1;
    dw_selected_tmp.setdataobject("d_spxx_main_sel");
    // A row in this list is chosen by being there, so the tick column that came with the copied
    // row is hidden.
    dw_selected_tmp.modify("grid.readonly=yes " + i_s_select_flag_col_name + ".visible=0");
}

int selection::open()
{
    w_frame_main_tree_and_detail_dw_1::open();
    i_caller = dynamic_cast<GridCore *>(message.powerobjectparm);
    Q_ASSERT(i_caller);
    // With nothing chosen so far there is nothing to look up, and the products need not be read.
    if (i_caller->rowcount() == 0)
        return 0;

    n_ds products;
    // Going on without the products would leave the list incomplete, and confirm would then
    // replace the caller's rows with it.
    if (!readproducts(products))
        return closewindow(this);
    // The caller's grid may lack columns that the list shows, so whole rows are taken from
    // products by key. If the caller has A and B but products only has A, A is copied with its
    // columns and B gets a row with just its key.
    for (int row = 1; row <= i_caller->rowcount(); row++) {
        const Value key = i_caller->getitem(row, i_s_uniquecolname);
        const int product = products.findvalue(i_s_uniquecolname, key, 1, products.rowcount());
        if (product > 0)
            products.rowscopy(product, product, Primary, dw_selected_tmp, 0, Primary);
        else // a product that is no longer in use stays chosen
            dw_selected_tmp.setcell(dw_selected_tmp.GridCore::insertrow(0), i_s_uniquecolname, key);
    }
    return 0;
}

int selection::of_arrange()
{
    w_frame_main_tree_and_detail_dw_1::of_arrange();
    // With a height of 2600, a list of 800 and arrows 80 high, bottom is 1800 and between is 112.
    // The upper grid ends at 1688 and the arrows reach from 1704 to 1784, which leaves 16 above
    // and below them.
    const int left = dw_detail.x(), bottom = height() - dw_selected_tmp.height(), between = uo_r_arrow.height() + 32;
    dw_selected_tmp.setpos(left, bottom);
    dw_selected_tmp.setwidth(width() - left);
    dw_detail.setheight(bottom - between - dw_detail.y());
    uo_r_arrow.setpos(left + 32, bottom - between + 16);
    uo_l_arrow.setpos(uo_r_arrow.x() + uo_r_arrow.width() + 32, uo_r_arrow.y());
    return 0;
}

// --- choosing -----------------------------------------------------------------------------

bool selection::readproducts(n_ds &products)
{
    products.setdataobject("d_spxx_main_sel");
    products.settransobject(sqlca);
    const SqlError failed = products.of_read({"%"});
    // Relies on f_msgerr giving a nonzero answer, which turns the result into false after the box.
    return !failed || !f_msgerr(failed.text);
}

int selection::scanned(const QString &scan)
{
    const Reading<QString> code = gnv_spec.of_findproduct(scan);
    if (code.failed())
        return f_msgerr(code.error().text);
    n_ds products;
    if (!readproducts(products))
        return 1;
    const int product = products.findvalue("spdm", *code, 1, products.rowcount()); // only products in use are there
    if (product < 1)
        return UnknownCode;
    const Value key = products.getitem(product, i_s_uniquecolname);
    // A product scanned twice is not added twice; the list only scrolls to the row it already has.
    int chosen = dw_selected_tmp.findvalue(i_s_uniquecolname, key, 1, dw_selected_tmp.rowcount());
    if (chosen < 1) {
        products.rowscopy(product, product, Primary, dw_selected_tmp, 0, Primary);
        // Target row 0 appends the copy, so the new row is the last one.
        chosen = dw_selected_tmp.rowcount();
    }
    dw_selected_tmp.scrolltorow(chosen);
    showticks();
    return 1;
}

void selection::choose(int row, bool chosen)
{
    const Value key = dw_detail.getitem(row, i_s_uniquecolname);
    const int present = dw_selected_tmp.findvalue(i_s_uniquecolname, key, 1, dw_selected_tmp.rowcount());
    // drop removes the chosen row and also clears the tick above, so nothing is left to do here.
    if (!chosen && present > 0)
        return drop(present);
    // The double click and the arrow button come here without a ticked box, so the tick is set
    // even though a click on the box has already set it.
    dw_detail.setcell(row, i_s_select_flag_col_name, chosen);
    if (chosen && present < 1)
        dw_detail.rowscopy(row, row, Primary, dw_selected_tmp, 0, Primary);
}

void selection::drop(int row)
{
    if (row < 1)
        return;
    // The key must be read before the row is deleted, because afterwards the number stands for
    // another row or for none.
    const Value key = dw_selected_tmp.getitem(row, i_s_uniquecolname);
    dw_selected_tmp.GridCore::deleterow(row);
    // The product may belong to a category that is not on show; then there is no tick to clear.
    if (const int shown = dw_detail.findvalue(i_s_uniquecolname, key, 1, dw_detail.rowcount()); shown > 0)
        dw_detail.setcell(shown, i_s_select_flag_col_name, 0);
}

void selection::showticks()
{
    // Ticks are only set here, not cleared. Clearing them is left to drop and to reading the rows
    // again.
    for (int row = 1; row <= dw_selected_tmp.rowcount(); row++) {
        const Value key = dw_selected_tmp.getitem(row, i_s_uniquecolname);
        if (const int shown = dw_detail.findvalue(i_s_uniquecolname, key, 1, dw_detail.rowcount()); shown > 0)
            dw_detail.setcell(shown, i_s_select_flag_col_name, 1);
    }
    // Setting a tick marks the row as changed. The marks are taken away, as ticks are not data to
    // be saved.
    dw_detail.resetupdate();
}

int selection::choose_current::clicked()
{
    auto &window = owner<selection>();
    if (window.dw_detail.getrow())
        window.choose(window.dw_detail.getrow(), true);
    return 0;
}

int selection::drop_current::clicked()
{
    auto &window = owner<selection>();
    if (!isdoubleclicked()) // otherwise a double click would remove two products
        window.drop(window.dw_selected_tmp.getrow());
    return 0;
}

int selection::confirm()
{
    i_caller->reset();
    for (int row = 1; row <= dw_selected_tmp.rowcount(); row++) {
        // Naming GridCore calls its own insertrow, even if the caller's grid overrides it.
        const int copy = i_caller->GridCore::insertrow(0);
        for (int column = 1; column <= dw_selected_tmp.definition().columncount(); column++)
            if (const int same = i_caller->columnnumber(dw_selected_tmp.definition().column(column).name))
                i_caller->setcell(copy, same, dw_selected_tmp.getitem(row, column));
    }
    return closewithreturn(this, "1");
}
