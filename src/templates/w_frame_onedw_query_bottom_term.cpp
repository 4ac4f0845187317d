/*
 * Shows a read-only report whose rows can open to show rows of a lower level, above a panel of
 * search fields and legends. A click on a mark or a double click on a row leads to of_toggle,
 * which reads the lower rows with the query from pfc_get_child_data or removes them again. The
 * flag column holds the state of a row and the level column tells which rows belong below it. The
 * panel is the list i_panel: its order of filling decides the order from left to right and the tab
 * order, and of_arrange places it.
 */
#include "templates/w_frame_onedw_query_bottom_term.h"

#include "platform/ui/font.h"
#include "platform/ui/waittext.h"
#include "platform/value/units.h"
#include "services/messages.h"

#include <QFontMetrics>

// Measures the text in the font of makefont and converts the pixels to the units in which controls
// are sized.
static int widthof(const QString &text) { return xpixtounit(QFontMetrics(makefont()).horizontalAdvance(text)); }

// --- rows -------------------------------------------------------------------------------

report_rows::report_rows(ControlOwner *owner, const Design &design) : u_dw_custom(owner, design)
{
    i_b_auto_addrow_when_downarrow = false;
    i_l_modified_data_color = -1;
    i_b_twocolor_gridrow = i_b_doubleclicksort = i_b_autodecimalformat = true;
}

int report_rows::flagof(int row) const
{
    // Row 0 and a report without a flag column give 0, so callers need no checks of their own.
    return row > 0 && !i_s_flag_col.isEmpty() ? getitem(row, i_s_flag_col).whole() : 0;
}

void report_rows::of_toggle(int row)
{
    if (flagof(row) == closed)
        openrow(row);
    else if (flagof(row) == opened)
        closerow(row);
    resetupdate();
}

void report_rows::openrow(int row)
{
    const tree_query query = pfc_get_child_data(row);
    n_ds below;
    QString error;
    // The waiting pointer lives as long as this if statement, so it is gone before the error box
    // below appears. After an error the flag is unchanged and the row can be opened again.
    if (const WaitingPointer waiting; below.of_getdatafromsql(query.sql, error, query.args)) {
        below.rowscopy(1, below.rowcount(), Primary, *this, row + 1, Primary);
        setcell(row, i_s_flag_col, int(opened));
        return;
    }
    f_msgerr(error);
}

void report_rows::closerow(int row)
{
    // The lower rows are those directly below with a level above 1. If row 3 is open, rows 4 and 5
    // have level 2 and row 6 has level 1, last ends at 5 and rows 4 to 5 are moved out.
    int last = row;
    while (last < rowcount() && getitem(last + 1, i_s_level_col).whole() > 1)
        last++;
    rowsmove(row + 1, last, Primary, 1, Delete);
    setcell(row, i_s_flag_col, int(closed));
}

int report_rows::clicked(int x, int y, int row, const Item &dwo)
{
    if (dwo.name.startsWith("b_tree_")) {
        scrolltorow(row); // otherwise the view follows the current row, which new rows may push down
        of_toggle(row);
    }
    return u_dw_custom::clicked(x, y, row, dwo);
}

int report_rows::doubleclicked(int x, int y, int row, const Item &dwo)
{
    if (flagof(row) && !dwo.name.startsWith("b_tree_")) // on the mark, the first click has already toggled it
        of_toggle(row);
    return u_dw_custom::doubleclicked(x, y, row, dwo);
}

int report_rows::pfc_beforte_doubleclickedsort(const QString &)
{
    // Sorting would part the lower rows from the row they belong to, and closerow needs them
    // directly below it. Going from the last row upwards keeps the numbers of the rows still to be
    // visited, as closing a row shifts only those after it.
    for (int row = rowcount(); row > 0; row--)
        if (flagof(row) == opened)
            closerow(row);
    resetupdate();
    return 0;
}

// --- window -----------------------------------------------------------------------------

w_frame_onedw_query_bottom_term::w_frame_onedw_query_bottom_term(const maker<report_rows> &main) :
    w_frame({.width = 5900, .height = 2400}), dw_main(main(this, {.name = "dw_main", .taborder = 10}))
{
    uo_save.setvisible(false);
    uo_rollback.setvisible(false);
}

int w_frame_onedw_query_bottom_term::open()
{
    dw_main.settransobject(sqlca);
    dw_main.modify("grid.readonly=yes");
    uo_print_manager.of_setinputdw(&dw_main);
    return w_frame::open();
}

int w_frame_onedw_query_bottom_term::pfc_open()
{
    // The query is posted, so it runs after this call has returned. Without it, the first panel
    // control with a tab order other than 0 gets the focus.
    if (i_b_autoquery)
        post(this, [this] { pfc_dw_main_retrieve(); });
    else if (const auto term = std::ranges::find_if(i_panel, &Control::taborder); term != i_panel.end())
        (*term)->setfocus();
    return 0;
}

void w_frame_onedw_query_bottom_term::addlabel(const QString &text)
{
    if (!text.isEmpty())
        i_panel.append(new u_st(this, {.width = widthof(text) + 10, .text = text}));
}

void w_frame_onedw_query_bottom_term::addtopanel(Control &control)
{
    i_panel.append(&control);
    // The size already counts this control: the first in the panel gets 11, and one that follows a
    // single label gets 12. Labels leave gaps, but the numbers keep rising and stay above the 10
    // of dw_main.
    control.settaborder(10 + int(i_panel.size()));
}

void w_frame_onedw_query_bottom_term::of_addlegend(int colour, const QString &meaning)
{
    i_panel.append(new u_st(this, {.width = 73, .backcolor = colour}));
    addlabel(meaning);
}

int w_frame_onedw_query_bottom_term::of_arrange()
{
    constexpr int panelheight = 156, gap = 32;
    // An empty panel takes no room, and the grid reaches the bottom of the window.
    const int top = uo_toolbar.height(), bottom = height() - (i_panel.isEmpty() ? 0 : panelheight);
    dw_main.setpos(0, top);
    dw_main.setsize(width(), bottom - top);
    int x = gap;
    for (Control *control : std::as_const(i_panel)) {
        // The height of a drop-down list includes the part that drops down.
        const int line = qobject_cast<DropDownListBox *>(control) ? 84 : control->height();
        // Centres the control in the panel: one with a line of 84 starts (156 - 84) / 2 = 36 below
        // the grid.
        control->setpos(x, bottom + (panelheight - line) / 2);
        // A label that ends in a colon stands right against its field. If it is 200 wide and
        // starts at 32, the field starts at 232; a field 400 wide is followed by a gap, so the
        // next control starts at 664.
        x += control->width() + (control->text().endsWith("：") ? 0 : gap);
    }
    return 0;
}
