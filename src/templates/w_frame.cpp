/*
 * Gives work windows their toolbar, their saving and printing sequence and the refresh of their
 * lists. The steps walk through controls() and pick out the grids, trees and lists by type, so a
 * control that a template adds takes part by itself. Saving accepts typed text, validates,
 * rechecks inside a transaction and leaves the writing to of_write. Two values carry state between
 * calls: i_l_version tells whether anything has been stored since the last refresh, and i_declined
 * tells whether anything has been edited since the user answered 否.
 */
#include "templates/w_frame.h"

#include "platform/ui/messagebox.h"
#include "platform/value/units.h"
#include "services/messages.h"
#include "uibase/data/n_custom_message.h"
#include "uibase/tree/u_tv_db.h"

#include <QScopedValueRollback>

static WindowDesign sheet(WindowDesign design)
{
    if (design.backcolor == Design::OfClass)
        design.backcolor = 15793151;
    return design;
}

w_frame::w_frame(const WindowDesign &design) : w_master(sheet(design)) { }

int w_frame::open()
{
    // Read before the window opens, so that anything stored meanwhile counts as new at the next
    // activation.
    i_l_version = sqlca.version();
    return w_master::open();
}

bool w_frame::of_readlists()
{
    // Stops at the first grid that fails, so the grids after it are not tried in this call.
    return std::ranges::all_of(controls(), [](Control *control) {
        auto *grid = qobject_cast<Grid *>(control);
        return !grid || grid->readlists();
    });
}

void w_frame::of_activated()
{
    if (!of_readlists())
        return;
    const quint32 version = sqlca.version();
    if (i_l_version == version)
        return;
    // Set before the refresh, so a call that arrives meanwhile returns at the comparison above. If
    // a step fails, the former value comes back: with 7 before and 8 now, i_l_version is 7 again
    // and the next activation repeats the refresh.
    const quint32 former = std::exchange(i_l_version, version);
    for (Control *control : controls()) {
        if (auto *grid = qobject_cast<u_dw_custom *>(control); grid && !grid->of_refreshdddw()) {
            i_l_version = former; // so that the next call tries again
            return;
        }
        // Unlike a failed grid, a failed tree or list does not end the loop; the remaining
        // controls are still refreshed.
        if (auto *tree = qobject_cast<u_tv_db *>(control); tree && !tree->of_refresh(haspending()))
            i_l_version = former;
        if (auto *list = qobject_cast<u_ddlb_sql *>(control); list && !list->of_refresh())
            i_l_version = former;
    }
    if (of_rereadrows() < 0)
        i_l_version = former;
}

bool w_frame::haspending()
{
    return of_mustask() || std::ranges::any_of(controls(), [](const Control *control) {
               const auto *grid = qobject_cast<const Grid *>(control);
               return grid && grid->ispending();
           });
}

// --- toolbar ----------------------------------------------------------------------------

static Design picture(const QString &caption, const QString &name)
{
    return {.text = caption, .picturename = "pic\\32\\" + name + ".bmp"};
}

w_frame::button::button(w_frame *window, group place, const QString &caption, const QString &name,
                        std::function<void()> action, const QString &keys) :
    u_tbbr(window, picture(caption, name)),
    i_action(std::move(action))
{
    is_keys = keys;
    window->uo_toolbar.of_register(*this, place);
}

w_frame::button::button(w_frame *window, const u_tbb &before, const Design &design, std::function<void()> action) :
    u_tbbr(window, design), i_action(std::move(action))
{
    window->uo_toolbar.of_registerbefore(*this, before);
}

int w_frame::button::clicked()
{
    // 否 is for this click only: the changes may still be there afterwards.
    const QScopedValueRollback declined(owner<w_frame>().i_declined);
    i_action();
    return 0;
}

u_tbbr &w_frame::of_addbutton(const u_tbb &before, const QString &name, const QString &caption,
                              const QString &picturename, std::function<void()> action)
{
    Design design = picture(caption, picturename);
    design.name = name;
    return *new button(this, before, design, std::move(action));
}

int w_frame::information::other(int width, int)
{
    if (message.number != wm_parentresize)
        return 0;
    // of_arrange returns where the buttons end; the text starts 8 pixels further on and takes the
    // rest of the width.
    setx(owner<w_frame>().uo_toolbar.of_arrange() + xpixtounit(8));
    setwidth(width - x());
    return 0;
}

int w_frame::pfc_setinformation(const QString &text)
{
    st_inf.settext(text);
    return 0;
}

// --- saving -----------------------------------------------------------------------------

bool w_frame::of_accept()
{
    for (Control *control : controls())
        if (auto *grid = qobject_cast<Grid *>(control); grid && grid->accepttext() == -1)
            return false;
    return true;
}

QList<quint64> w_frame::revisions() const
{
    // One number for each grid, in the order of controls(), so two results are equal only if no
    // grid's revision has changed.
    QList<quint64> revisions;
    for (const Control *control : controls())
        if (const auto *grid = qobject_cast<const Grid *>(control))
            revisions.append(grid->revision());
    return revisions;
}

bool w_frame::of_ask_save(const QString &title, const QString &text)
{
    // Comes first, so that text still being typed counts in of_mustask and in the revisions.
    if (!of_accept())
        return false;
    if (!of_mustask() || i_declined == revisions())
        return true;
    switch (messagebox(title, of_leavequestion(text), Question, YesNoCancel, of_prefersyes() ? 1 : 2)) {
    case 1:
        return of_confirmed();
    case 2:
        of_declined();
        // Taken after of_declined, so that changes made there do not count as new edits.
        i_declined = revisions();
        return true;
    default:
        return false;
    }
}

int w_frame::closequestion()
{
    // Returns 0 if the window may close and 1 if it must stay.
    const QScopedValueRollback declined(i_declined); // 否 is for this time only: another window may refuse to close
    if (haspending())
        bringtotop();
    return !of_ask_save();
}

bool w_frame::of_mayrestore()
{
    constexpr int few = 3; // they may be just the mistake: a new name also changes its initials
    int rows = 0, cells = 0;
    for (const Control *control : controls()) {
        const auto *grid = qobject_cast<const u_dw_custom *>(control);
        // Counts modified cells, and the rows that have at least one. Two rows with two such cells
        // each give cells = 4 and rows = 2; 4 is more than few, so with unsaved changes the user
        // is asked about 2 rows.
        for (int row = 1; grid && row <= grid->rowcount(); row++) {
            const int before = cells;
            for (int column = 1; column <= grid->definition().columncount(); column++)
                cells += grid->getitemstatus(row, column, Primary) == DataModified;
            rows += cells > before;
        }
    }
    return cells <= few || !of_need_save() ||
        f_msgokcancel(QString("有 %1 行修改还没有保存，恢复以后就没有了！\r\n\r\n确定要恢复吗？").arg(rows)) == 1;
}

int w_frame::pfc_full_update()
{
    // wf_agreed and pfc_validate run before "begin", so their questions and messages do not hold
    // the write lock.
    if (!of_accept() || !wf_agreed())
        return -1;
    if (pfc_validate() == -1) {
        f_msginfo(usemessage.stringparm);
        return -1;
    }
    if (!of_need_save())
        return of_write();
    const SqlError failed = sqlca.exec("begin");
    // A failed "begin" and a refusal by pfc_recheck take the same way out: of_undo runs first,
    // then the message is shown.
    if (const QString refusal = failed ? failed.text : pfc_recheck(); !refusal.isEmpty()) {
        f_msginfo(sqlca.of_undo(refusal));
        return -1;
    }
    return of_write();
}

int w_frame::of_arrangetree(Control &tree, Control &bar)
{
    const int top = uo_toolbar.height();
    tree.setpos(0, top);
    tree.setsize(tree.width(), height() - top);
    bar.setpos(tree.width(), top);
    bar.setheight(height() - top);
    return bar.x() + bar.width();
}

// --- what the buttons do ----------------------------------------------------------------

int w_frame::of_enter(u_dw &grid, int row)
{
    // The search starts before the first column. If it ends in another row, this row has no
    // editable cell and the cursor keeps its column.
    const GridCore::Cell first = grid.nextcell({row, 0}, true);
    if (grid.moveto(row, first.row == row ? first.column : grid.getcolumn()) == -1)
        return -1;
    return grid.setfocus();
}

QString w_frame::of_refuse(u_dw &grid, int row, const QString &column, const QString &text)
{
    grid.of_showagain(column);
    if (grid.moveto(row, grid.columnnumber(column)) == 1)
        grid.setfocus();
    return text;
}

void w_frame::of_deletecurrent(u_dw &grid)
{
    // deleterow raises rowfocuschanged only if it deletes the last row.
    if (grid.getrow() && grid.deleterow(grid.getrow()) == 1)
        grid.rowfocuschanged(grid.getrow());
}

int w_frame::splitter::mouseup(int flags, int x, int y)
{
    u_st_splitbar::mouseup(flags, x, y);
    return owner<w_frame>().of_arrange();
}

int w_frame::splitter::other(int width, int height)
{
    // The base class may move the bar. Only then is the window arranged again, so a resize that
    // leaves the bar in place costs nothing more.
    const QPoint before(x(), y());
    u_st_splitbar::other(width, height);
    return before == QPoint(x(), y()) ? 0 : owner<w_frame>().of_arrange();
}

int w_frame::of_print(bool preview)
{
    if (!of_accept() || !of_readlists() || !wf_catchup())
        return 0;
    QString reason;
    const bool done = preview ? uo_print_manager.of_preview(reason) : uo_print_manager.of_print(reason);
    // The preview has only reported 打印. The second call prints and goes through the checks above
    // again, or through a derived window's of_print, which can store something first. With preview
    // false it cannot repeat itself.
    if (done && preview && usemessage.stringaction == "OK")
        return of_print(false);
    return done ? 0 : f_msgerr(reason);
}
