#include "platform/gridview/gridarea.h"

#include "platform/gridview/celleditor.h"
#include "platform/gridview/celllist.h"
#include "platform/gridview/splithandle.h"
#include "platform/ui/application.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/lifecycle.h"
#include "platform/value/units.h"

#include <QApplication>
#include <QStyleOptionFrame>

GridArea::GridArea(Grid &grid) : grid_(grid), sheet_(grid)
{
    editor_ = new CellEditor(grid, *this);
    setAttribute(Qt::WA_InputMethodEnabled, false);
    verticalScrollBar()->setSingleStep(1);
    horizontalScrollBar()->setSingleStep(30);
}

GridArea::~GridArea()
{
    disconnect(qApp, nullptr, this, nullptr); // the editor is deleted last, and gives up the focus then
    begun_ = false;
    enddrag();
}

void GridArea::begin()
{
    begun_ = true;
    sheet_.fitto(roomacross());
    sheet_.setheight(viewport()->height()); // the resize event may have come before this
    grid_.watchmouse(editor_);
    // If the focus goes elsewhere while a dialog or a list is in front, this grid gets no event.
    connect(qApp, &QApplication::focusChanged, this, [this] {
        if (hasfocus())
            return;
        if (!keepsfocus())
            aimatcell(); // for when the focus comes back
        if (isVisible())
            changed();
        // Not in the middle of a change of focus, because handlers may show boxes.
        if (grid_.ispending() && !grid_.iscommitting())
            post(&grid_, [this] { leave(); });
    });
    layoutchanged();
}

// --- what the grid reports --------------------------------------------------------

void GridArea::changed()
{
    settled_ = false;
    if (std::exchange(asked_, true))
        return;
    QCoreApplication::postEvent(this, new QEvent(QEvent::LayoutRequest));
}

void GridArea::layoutchanged()
{
    sheet_.reset();
    changed();
}

void GridArea::textschanged()
{
    stale_ = true; // not dropped until the next painting, since calculating a text may call this function
    changed();
}

void GridArea::setnumbered(bool on)
{
    sheet_.setnumbered(on);
    changed();
}

void GridArea::setsplit(bool on, const QStringList &columns)
{
    sheet_.setsplit(on ? columns : QStringList());
    changed();
    delete std::exchange(handle_, nullptr);
    if (!on)
        return;
    handle_ = new SplitHandle([this](QPoint global) {
        if (sheet_.movesplit(viewport()->mapFromGlobal(global).x()))
            changed();
    });
    addScrollBarWidget(handle_, Qt::AlignLeft);
}

void GridArea::currentchanged()
{
    clicked_ = false;
    aimatcell();
    changed();
    if (!begun_)
        return;
    setranges();
    // The row under the pressed button must not move, or a second click hits the next one.
    if (!iskeydown(LeftButtonKey) || pressedrecord_ != grid_.getrowidfromrow(grid_.getrow()))
        showcurrent();
    settle();
}

void GridArea::editorchanged()
{
    if (begun_) {
        editor_->refresh();
        editor_->stored();
    }
    changed();
}

// Takes the focus back from another control of the window.
void GridArea::textrefused()
{
    showcurrent();
    if (!keepsfocus() && isVisible() && Lifecycle::windowof(window()->focusWidget()) == grid_.parentwindow())
        grid_.setfocus();
    selectpending();
}

void GridArea::finishtyping()
{
    editor_->finishcomposing();
    if (calendar_)
        calendar_->leave();
}

void GridArea::settle()
{
    if (!begun_ || std::exchange(settled_, true))
        return;
    setranges();
    placeeditor();
    showpopups();
}

// --- geometry ---------------------------------------------------------------------

int GridArea::bodytop() const { return sheet_.height(GridSheet::Header); }

int GridArea::bodybottom() const
{
    return viewport()->height() - sheet_.height(GridSheet::Summary) - sheet_.height(GridSheet::Footer);
}

// Leaves room for the scroll bar, or all cells move when it appears.
int GridArea::roomacross() const
{
    return maximumViewportSize().width() - (grid_.vscrollbar() ? verticalScrollBar()->sizeHint().width() : 0);
}

// In grid style no row is cut off: typing into one would scroll the rows.
int GridArea::rowsbottom() const
{
    return sheet_.isgridstyle() ? std::min(bodybottom(), rowtop(lastrow() + 1)) : bodybottom();
}

int GridArea::fullheight() const { return height() - (bodybottom() - bodytop()) + grid_.rowcount() * rowheight(); }

int GridArea::rowheight() const { return std::max(1, sheet_.height(GridSheet::Detail)); }

// In grid style the scroll bar counts rows, so that a whole row always follows the headings; a form scrolls by pixels.
int GridArea::rowtop(int row) const
{
    const int scrolled = verticalScrollBar()->value() * (sheet_.isgridstyle() ? rowheight() : 1);
    return bodytop() + (row - 1) * rowheight() - scrolled;
}

int GridArea::firstrow() const
{
    const int scrolled = verticalScrollBar()->value() / (sheet_.isgridstyle() ? 1 : rowheight());
    return std::min(scrolled + 1, grid_.rowcount());
}

int GridArea::lastrow() const
{
    const int whole = (bodybottom() - rowtop(firstrow())) / rowheight();
    return std::min(firstrow() + std::max(1, whole) - 1, grid_.rowcount());
}

int GridArea::scrolledx() const { return horizontalScrollBar()->value(); }

void GridArea::scrolltox(int pixels)
{
    setranges();
    horizontalScrollBar()->setValue(pixels);
}

int GridArea::scrolledat(int x) const { return sheet_.split() && x < sheet_.split() ? 0 : scrolledx(); }

QRect GridArea::cellrect(int row, const GridSheet::Place &place) const
{
    return place.rect.translated(-scrolledat(place.rect.x()), rowtop(row));
}

QRect GridArea::shownrect(int row, const GridSheet::Place &place) const
{
    QRect cell = cellrect(row, place);
    if (const int split = sheet_.split(); split && place.rect.x() >= split)
        cell.setCoords(std::max(cell.left(), split), cell.top(), std::max(cell.right(), split - 1), cell.bottom());
    return cell;
}

qint64 GridArea::topmost() const { return grid_.getrowidfromrow(verticalScrollBar()->value() + 1); }

void GridArea::showagain(int first, int across)
{
    newestrecord_ = std::max(newestrecord_, grid_.getrowidfromrow(1));
    if (!sheet_.isgridstyle() || !grid_.rowcount())
        return;
    const int value = std::clamp(first, 1, grid_.rowcount()) - 1;
    verticalScrollBar()->setMaximum(std::max(value, verticalScrollBar()->maximum()));
    verticalScrollBar()->setValue(value);
    topmostrecord_ = topmost();
    scrolltox(across);
}

void GridArea::setranges()
{
    const int body = std::max(0, bodybottom() - bodytop()), rows = grid_.rowcount();
    const int page = sheet_.isgridstyle() ? std::max(1, body / rowheight()) : body;
    const int whole = sheet_.isgridstyle() ? rows : rows * rowheight();
    setVerticalScrollBarPolicy(grid_.vscrollbar() ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
    setHorizontalScrollBarPolicy(grid_.hscrollbar() ? Qt::ScrollBarAsNeeded : Qt::ScrollBarAlwaysOff);
    QScrollBar &down = *verticalScrollBar();
    const int most = std::max(0, whole - page);
    // If rows below the topmost one are deleted, it stays in place while the rest fill at least half of the view.
    const bool stands = sheet_.isgridstyle() && down.pageStep() == page && topmost() == topmostrecord_ &&
        down.value() <= rows - page / 2;
    down.setPageStep(page);
    down.setRange(0, stands ? std::max(down.value(), most) : most);
    topmostrecord_ = topmost();
    horizontalScrollBar()->setPageStep(viewport()->width() - sheet_.split());
    horizontalScrollBar()->setRange(0, std::max(0, sheet_.width() - viewport()->width()));
    if (handle_)
        handle_->follow(sheet_.split());
}

// Scrolls just far enough to show the current cell.
void GridArea::showcurrent()
{
    const int row = grid_.getrow();
    if (!row)
        return;
    const int top = rowtop(row), bottom = top + rowheight(), step = sheet_.isgridstyle() ? rowheight() : 1;
    QScrollBar &down = *verticalScrollBar();
    if (top < bodytop())
        down.setValue(down.value() - (bodytop() - top + step - 1) / step);
    else if (bottom > bodybottom())
        down.setValue(down.value() + std::min((bottom - bodybottom() + step - 1) / step, (top - bodytop()) / step));

    const GridSheet::Place *place = sheet_.placeof(grid_.getcolumn());
    const int split = sheet_.split();
    if (!place || (split && place->rect.x() < split))
        return;
    QScrollBar &across = *horizontalScrollBar();
    if (place->rect.right() + 2 > across.value() + viewport()->width())
        across.setValue(place->rect.right() + 2 - viewport()->width());
    if (place->rect.left() - 1 < across.value() + split) // with the columns before it, if they fit
        across.setValue(place->rect.right() + 2 <= viewport()->width() ? 0 : place->rect.left() - 1 - split);
}

bool GridArea::hasfocus() const
{
    const QWidget *focus = QApplication::focusWidget();
    return focus && (focus == this || isAncestorOf(focus));
}

// Also true while another window is in front, such as a box about the current cell.
bool GridArea::keepsfocus() const
{
    const QWidget *focus = window()->focusWidget();
    return focus && (focus == this || isAncestorOf(focus));
}

const GridSheet::Place *GridArea::focusedplace() const
{
    return keepsfocus() && aim_ == Aim::Cell ? sheet_.placeof(grid_.getcolumn()) : nullptr;
}

// --- the current cell ---------------------------------------------------------------

void GridArea::aimatcell()
{
    aimed_ = true;
    if (std::exchange(aim_, Aim::Cell) != Aim::Cell)
        changed();
}

void GridArea::leavecell()
{
    aim_ = Aim::Nothing;
    changed();
}

CellEditor *GridArea::editor() const
{
    const_cast<GridArea *>(this)->settle();
    return editor_->isshown() ? editor_ : nullptr;
}

QRect GridArea::listplace()
{
    settle();
    return list_ && list_->isVisible() ? list_->frameGeometry() : QRect();
}

void GridArea::placeeditor()
{
    const int row = grid_.getrow(), column = grid_.getcolumn();
    const GridSheet::Place *place = row && column ? sheet_.placeof(column) : nullptr;
    const bool wanted = place && !place->ticked && (focusedplace() || grid_.ispending());
    if (!wanted || !grid_.canenter(row, column)) {
        if (window()->focusWidget() == editor_) // also while another window is in front
            setFocus();                         // an editor without a cell must not get keys
        editor_->leave();
        return;
    }
    const QRect cell = cellrect(row, *place);
    editor_->show(*place, sheet_, cell);
    // The editor must not cover the headings, the totals or the columns before the split.
    const bool cut = cell.top() < bodytop() || (cell.top() > bodytop() && cell.bottom() > rowsbottom());
    if (sheet_.isgridstyle() && (cut || shownrect(row, *place) != cell))
        editor_->hideaway();
    if (QApplication::focusWidget() == this)
        editor_->setFocus();
}

void GridArea::focuscame()
{
    changed();
    settle();
}

void GridArea::focusleft(Qt::FocusReason reason)
{
    if (reason == Qt::ActiveWindowFocusReason) // a box opened by the press gets the release
        pressedrecord_ = 0;
    if (!begun_ || reason == Qt::PopupFocusReason || reason == Qt::MenuBarFocusReason)
        return;
    if (hasfocus())
        return changed();
    closepopup();
    changed();
}

// Ends the edit, but not if a box, a menu, an open list or another program has the focus only for a while. The button
// that discards all that was typed does not end it either, nor does another window if the text was already refused.
void GridArea::leave()
{
    const QWidget *focus = QApplication::focusWidget();
    const Control *control = Lifecycle::controlof(focus);
    if (hasfocus() || !control || focus->window() != control->parentwindow()->widget()->window())
        return;
    const Window *window = control->parentwindow();
    if (window == grid_.parentwindow() ? control != window->cancelbutton() : !grid_.isrefused())
        grid_.leaveeditor();
}

void GridArea::focusInEvent(QFocusEvent *event)
{
    QAbstractScrollArea::focusInEvent(event);
    focuscame();
}

void GridArea::focusOutEvent(QFocusEvent *event)
{
    QAbstractScrollArea::focusOutEvent(event);
    focusleft(event->reason());
}

// The frame looks the same with and without the focus, which the current cell shows.
void GridArea::initStyleOption(QStyleOptionFrame *option) const
{
    QAbstractScrollArea::initStyleOption(option);
    option->state.setFlag(QStyle::State_HasFocus, false);
}

// --- events of Qt -------------------------------------------------------------------

QVariant GridArea::inputMethodQuery(Qt::InputMethodQuery query) const
{
    if (query != Qt::ImCursorRectangle || !begun_)
        return QAbstractScrollArea::inputMethodQuery(query);
    const int row = std::max(1, grid_.getrow());
    const GridSheet::Place *place = sheet_.placeof(grid_.getcolumn());
    return (place ? cellrect(row, *place) : QRect(0, rowtop(row), 1, rowheight())).translated(viewport()->pos());
}

bool GridArea::event(QEvent *event)
{
    if (event->type() == QEvent::LayoutRequest) {
        asked_ = false;
        settle();
        if (begun_ && isVisible() && updatesEnabled())
            prepare();        // only now, since a load changes the current row before it is finished
        viewport()->update(); // not before, or the frame remains where the editor was
        return true;
    }
    if (event->type() == QEvent::KeyPress) {
        auto *key = static_cast<QKeyEvent *>(event);
        // A key that the cell editor has not used is for the window.
        if (begun_ && QApplication::focusWidget() == this && keypressed(key))
            return true;
        key->ignore();
        return true;
    }
    return QAbstractScrollArea::event(event);
}

void GridArea::resizeEvent(QResizeEvent *event)
{
    changed();
    if (!begun_)
        return;
    sheet_.fitto(roomacross());
    sheet_.setheight(viewport()->height());
    setranges();
    // A notice below may have taken the place of the current row, which then scrolls back into view. It does not if the
    // user has scrolled away from it or is leaving it with a click.
    const int height = event->oldSize().height(), top = rowtop(grid_.getrow());
    const bool leaves = pressedrecord_ && pressedrecord_ != grid_.getrowidfromrow(grid_.getrow());
    if (sheet_.isgridstyle() && hasfocus() && !leaves && event->size().height() < height && top >= bodytop() &&
        top < height)
        showcurrent();
}

void GridArea::hideEvent(QHideEvent *event)
{
    QAbstractScrollArea::hideEvent(event);
    closepopup();
    enddrag();
}

void GridArea::scrollContentsBy(int dx, int dy)
{
    changed();
    viewport()->update();
    if (!begun_)
        return;
    if (dx)
        grid_.raise("scrollhorizontal", [this] { return grid_.scrollhorizontal(xpixtounit(scrolledx()), 1); });
    if (dy)
        grid_.raise("scrollvertical", [this] { return grid_.scrollvertical(ypixtounit(bodytop() - rowtop(1))); });
}
