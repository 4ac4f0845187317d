/*
 * Runs a window that shows headers above the lines of the current one, with an optional tree whose
 * selection decides which headers are read. Opening connects both grids to the database and
 * registers the lines with the header grid; the first headers are then read by pfc_open or by the
 * tree's selection. A new selection and the query button both ask about unsaved changes before
 * they read again. of_pick hands the products of the lines to a dialog through dw_sel, then brings
 * the lines into agreement with what comes back.
 */
#include "templates/w_frame_twodw_md_3.h"

#include <QSet>

// --- tree -------------------------------------------------------------------------------

int header_tree::selectionchanging(int oldhandle, int newhandle)
{
    // A result of 1 keeps the old selection. If the base class already refuses, the user is not
    // asked.
    return u_tv_db::selectionchanging(oldhandle, newhandle) == 1 || !owner<w_frame>().of_ask_save();
}

int header_tree::selectionchanged(int oldhandle, int newhandle)
{
    u_tv_db::selectionchanged(oldhandle, newhandle);
    return owner<w_frame_twodw_md_3>().dw_main.pfc_retrieve();
}

// --- window -----------------------------------------------------------------------------

w_frame_twodw_md_3::w_frame_twodw_md_3(const md_controls &controls) :
    tv_main(controls.tree ? &controls.tree(this, {.width = 900, .taborder = 10}) : nullptr),
    dw_main(controls.main(this, {.name = "dw_main", .height = 460, .taborder = 20})),
    dw_detail(controls.detail(this, {.name = "dw_detail", .taborder = 30}))
{
    dw_main.i_b_neededit = dw_main.i_b_needupdate = true;
    dw_sel.setdataobject("d_spxx_main_sel");
    splitbar_v.setvisible(tv_main);
}

int w_frame_twodw_md_3::open()
{
    dw_main.settransobject(sqlca);
    dw_detail.settransobject(sqlca);
    dw_detail.of_register(&dw_main);
    splitbar.of_register(&dw_main, u_st_splitbar::above);
    splitbar.of_register(&dw_detail, u_st_splitbar::below);
    if (tv_main) {
        splitbar_v.of_register(tv_main, u_st_splitbar::left);
        splitbar_v.of_register(&dw_main, u_st_splitbar::right);
    }
    // Read here and not in the constructor, because constructors of derived windows may still
    // replace the button's text.
    if (uo_delete_detail.visible())
        dw_main.i_s_line_button = uo_delete_detail.is_text;
    uo_print_manager.of_setinputdw(&dw_detail);
    return w_frame::open();
}

// With a tree, its first selection reads the headers.
int w_frame_twodw_md_3::pfc_open() { return tv_main ? 0 : dw_main.pfc_retrieve(); }

// Stacks the controls downwards and gives the lines the height that is left. With a toolbar 100
// high and heights of 460 and 20, the lines begin at 580, or at 660 if st_main_inf has a text.
int w_frame_twodw_md_3::of_arrange()
{
    const int left = tv_main ? of_arrangetree(*tv_main, splitbar_v) : 0;
    int top = uo_toolbar.height();
    for (Control *each : {static_cast<Control *>(&dw_main), static_cast<Control *>(&splitbar)}) {
        each->setpos(left, top);
        each->setwidth(width() - left);
        top += each->height();
    }
    if (!st_main_inf.text().isEmpty()) {
        st_main_inf.setpos(left + 46, top + 4); // aligned with the labels above
        st_main_inf.setsize(width() - left - 46, 72);
        top += 80;
    }
    dw_detail.setpos(left, top);
    dw_detail.setsize(width() - left, height() - top);
    return 0;
}

// --- buttons ----------------------------------------------------------------------------

int w_frame_twodw_md_3::pfc_rollback()
{
    dw_detail.of_reread([this] { dw_main.of_reread([this] { dw_main.of_rollback(); }); });
    w_frame::of_activated(); // the save may have been refused because a record is gone
    return 0;
}

int w_frame_twodw_md_3::pfc_btn_new_click()
{
    const int row = dw_main.insertrow(0); // asks about unsaved lines
    return row < 1 ? -1 : of_enter(dw_main, row);
}

int w_frame_twodw_md_3::pfc_btn_add_click() { return of_enter(dw_detail, dw_detail.insertrow(0)); }

int w_frame_twodw_md_3::pfc_btn_query_click() { return of_ask_save() ? dw_main.pfc_retrieve() : 0; }

// --- choosing products --------------------------------------------------------------------

bool w_frame_twodw_md_3::of_pick(const pick_options &options)
{
    const auto productof = [&](int row) { return dw_detail.getitem(row, options.key).whole64(); };
    QSet<qint64> lines;
    dw_sel.GridCore::reset();
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        if (const qint64 product = productof(row); product && !lines.contains(product)) {
            lines.insert(product);
            dw_sel.setcell(dw_sel.GridCore::insertrow(0), "spcode", product);
        }
    // The dialog changes dw_sel itself, and no line has been touched yet, so cancelling needs no
    // undo.
    openwindow(options.picker, &dw_sel);
    if (message.stringparm != "1")
        return false;

    QSet<qint64> chosen;
    for (int row = 1; row <= dw_sel.rowcount(); row++)
        chosen.insert(dw_sel.getitem(row, "spcode").whole64());
    dw_detail.setredraw(false);
    lines.clear();
    QList<qint64> going; // deleted at the end: new lines take over the warehouse of the last line
    // Upwards, so that deleting a row does not shift those still to be visited. Without keep_twice
    // the lowest line of a product stays: of the lines A, B, A with only A chosen, row 3 remains.
    for (int row = dw_detail.rowcount(); row > 0; row--) {
        const qint64 product = productof(row);
        const bool stays = !product ? !options.drop_empty
                                    : chosen.contains(product) && (options.keep_twice || !lines.contains(product));
        lines.insert(product);
        if (!stays && row > 1 && dw_detail.getitemstatus(row, 0, Primary) == New)
            dw_detail.deleterow(row); // at once, since the user has not chosen its warehouse
        else if (!stays)
            going.append(dw_detail.getrowidfromrow(row));
    }

    qint64 first = 0;
    for (int picked = 1; picked <= dw_sel.rowcount(); picked++) {
        if (lines.contains(dw_sel.getitem(picked, "spcode").whole64()))
            continue;
        const int row = dw_detail.insertrow(0);
        for (const auto &[from, to] : options.columns)
            dw_detail.setitem(row, to, dw_sel.getitem(picked, from));
        // The lines in going still exist here, so this row number may change once they are
        // deleted.
        if (options.after)
            options.after(row);
        if (!first)
            first = dw_detail.getrowidfromrow(row);
    }
    for (const qint64 line : std::as_const(going))
        dw_detail.deleterow(dw_detail.getrowfromrowid(line));
    // Only if a line was added: one empty line and two new products end as rows 1 and 2, with the
    // cursor on row 1.
    if (first && !productof(1) && dw_detail.getitemstatus(1, 0, Primary) == New)
        dw_detail.deleterow(1); // still untouched
    dw_detail.setredraw(true);
    of_enter(dw_detail, first ? dw_detail.getrowfromrowid(first) : dw_detail.getrow());
    return true;
}
