// The mouse on a grid: clicks, column widths and drags.

#include "platform/grid/gridtrace.h"
#include "platform/gridview/celleditor.h"
#include "platform/gridview/gridarea.h"
#include "platform/ui/application.h"
#include "platform/ui/clicks.h"
#include "platform/ui/input.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/picture.h"
#include "platform/value/units.h"

#include <QApplication>

using namespace Qt::StringLiterals;

// --- what is where ----------------------------------------------------------------

GridArea::Spot GridArea::spotat(QPoint at) const
{
    Spot spot;
    int top = 0;
    if (at.y() < bodytop()) {
        spot.band = GridSheet::Header;
    } else if (at.y() >= bodybottom()) {
        const int summary = bodybottom() + sheet_.height(GridSheet::Summary);
        spot.band = at.y() < summary ? GridSheet::Summary : GridSheet::Footer;
        top = at.y() < summary ? bodybottom() : summary;
    } else {
        int row = (at.y() - rowtop(1)) / rowheight() + 1;
        if (row > grid_.rowcount())
            return spot;
        if (at.y() >= rowsbottom()) // the room left below the last whole row belongs to it
            row = lastrow();
        spot.row = row;
        top = rowtop(row);
    }
    spot.place = sheet_.placeat(spot.band, spot.row, at - QPoint(-scrolledat(at.x()), top));
    return spot;
}

const GridSheet::Place *GridArea::edgeat(QPoint at) const
{
    if (at.y() >= bodytop())
        return nullptr;
    for (const GridSheet::Place &place : sheet_.places(GridSheet::Header))
        if (const QRect shown = shownrect(1, place);
            place.sized && !shown.isEmpty() && std::abs(shown.right() + 1 - at.x()) <= 3)
            return &place;
    return nullptr;
}

// --- events -----------------------------------------------------------------------

bool GridArea::viewportEvent(QEvent *event)
{
    if (begun_ && event->type() >= QEvent::MouseButtonPress && event->type() <= QEvent::MouseMove) {
        auto *mouse = static_cast<QMouseEvent *>(event);
        const QPoint at = mouse->position().toPoint();
        if (event->type() == QEvent::MouseMove)
            mousemoved(at);
        else if (event->type() == QEvent::MouseButtonRelease)
            mousereleased(mouse, at);
        else
            mousepressed(mouse, at);
        return true;
    }
    return QAbstractScrollArea::viewportEvent(event);
}

int GridArea::raisemouse(const char *name, int (Grid::*event)(int, int, int, const Item &), QPoint at, const Spot &spot)
{
    const int x = xpixtounit(at.x()), y = ypixtounit(at.y());
    const Item dwo = grid_.itemof(spot.place ? spot.place->object : nullptr);
    return grid_.raise(
        name, [&] { return (grid_.*event)(x, y, spot.row, dwo); }, x, y, spot.row, dwo);
}

bool GridArea::mousepressed(QMouseEvent *event, QPoint at)
{
    if (const GridSheet::Place *heading = event->button() == Qt::LeftButton ? edgeat(at) : nullptr) {
        sized_ = heading->object->name.chopped(2);
        sizedleft_ = cellrect(1, *heading).left();
        return true;
    }
    editor_->finishcomposing();
    const Spot spot = spotat(at);
    const int column = spot.place ? spot.place->object->id : 0;
    const qint64 record = grid_.getrowidfromrow(spot.row);
    if (event->button() == Qt::RightButton) {
        raisemouse("rbuttondown", &Grid::rbuttondown, at, spot);
        if (!isinvalid(&grid_))
            aimat(grid_.getrowfromrowid(record), column);
    }
    if (event->button() != Qt::LeftButton)
        return true;

    const bool doubled = event->type() == QEvent::MouseButtonDblClick;
    // A check box or a button acted on the first of these quick clicks.
    const bool answered =
        isclickedagain() && spot.place && (spot.place->ticked || spot.place->object->type == GridObject::Button);
    const QString name = spot.place && !answered ? spot.place->object->name : QString();
    const bool washere = spot.row && spot.row == grid_.getrow() && column == grid_.getcolumn();
    // Storing the typed text may move the cells, so find out now whether the user has hit the arrow.
    const bool onarrow = spot.row && spot.place && spot.place->hasarrow &&
        at.x() >= cellrect(spot.row, *spot.place).right() - GridSheet::arrowwidth;
    if (!washere)
        closepopup();
    enddrag();
    pressedat_ = at;
    pressedrecord_ = record;
    if (!doubled)
        chosen_ = raisemouse("clicked", &Grid::clicked, at, spot) == 1;
    if (chosen_) { // the second of two quick clicks may hit a cell that the first has put there
        aimatcell();
        return true;
    }
    const bool belowrows = spot.row && at.y() >= rowsbottom(); // where nothing is drawn that could be opened
    if (doubled && !belowrows)
        raisemouse("doubleclicked", &Grid::doubleclicked, at, spot);

    // The event may have sorted or deleted rows or closed the window: find the clicked record again.
    const int row = isinvalid(&grid_) ? 0 : grid_.getrowfromrowid(record);
    if (record && !row)
        return true;
    aimed_ = false;
    if (record && callevent([&] { return grid_.moveto(row, column); }) == -1) {
        // Leave the cell, unless a refused text or save needs correcting there.
        if (!isinvalid(&grid_) && !grid_.ispending() && !aimed_)
            leavecell();
        return true;
    }
    if (isinvalid(&grid_) || !aimat(row, column))
        return true;
    prepare(); // storing the typed text may have moved the cells or shown a notice
    const Spot now = spotat(at);
    chosen_ = row && (now.row != row || (now.place ? now.place->object->id : 0) != column);
    clicked_ = row && row == grid_.getrow() && column == grid_.getcolumn();
    pressedname_ = name;
    viewport()->update();
    return row && column == grid_.getcolumn() && openedat(onarrow, washere, doubled);
}

// A click outside the current cell ends the edit, except in a form. Typing then changes nothing, but the keys still
// tick rows if the current cell takes no text, and still fill in a new row, which has no figures to overwrite.
bool GridArea::aimat(int row, int column)
{
    if (row && row == grid_.getrow() && column == grid_.getcolumn())
        return aimatcell(), true;
    if (!sheet_.isgridstyle())
        return true;
    if (callevent([&] { return grid_.accepttext(); }) == -1 || isinvalid(&grid_))
        return false;
    const GridSheet::Place *place = sheet_.placeof(grid_.getcolumn());
    if (place && !place->ticked && grid_.iseditable(grid_.getrow(), grid_.getcolumn()) &&
        grid_.getitemstatus(grid_.getrow(), 0, Primary) != New)
        leavecell();
    return true;
}

// A click on the arrow opens the list of the cell, and so does a click anywhere in the current cell if nothing can be
// typed there. If a date leaves no room for the arrow, a double click opens the calendar.
bool GridArea::openedat(bool onarrow, bool washere, bool doubled)
{
    const int row = grid_.getrow(), column = grid_.getcolumn();
    const GridSheet::Place *place = sheet_.placeof(column);
    if (!place || !place->opens)
        return false;
    if (!(place->hasarrow ? onarrow : doubled) && !(washere && !grid_.istypable(row, column)))
        return false;
    const bool open = grid_.islistopen();
    if (open && isclickedagain()) // the first click has opened it
        return true;
    closepopup();
    if (!open)
        openpopup();
    return true;
}

bool GridArea::mousemoved(QPoint at)
{
    if (!sized_.isEmpty()) {
        resizecolumn(at.x() - sizedleft_);
        return true;
    }
    if (drag_ == Drag::Asked && iskeydown(LeftButtonKey) &&
        (at - pressedat_).manhattanLength() >= QApplication::startDragDistance()) {
        drag_ = Drag::Moving;
        const QPixmap picture = loadpicture(grid_.dragicon());
        QApplication::setOverrideCursor(picture.isNull() ? QCursor(Qt::DragMoveCursor) : QCursor(picture));
    }
    if (drag_ != Drag::None)
        return true;
    viewport()->setCursor(edgeat(at) ? Qt::SplitHCursor : Qt::ArrowCursor);
    const Spot spot = spotat(at);
    const Item dwo = grid_.itemof(spot.place ? spot.place->object : nullptr);
    callevent([&] { return grid_.wm_dwnmousemove(xpixtounit(at.x()), ypixtounit(at.y()), spot.row, dwo); });
    return false;
}

bool GridArea::mousereleased(QMouseEvent *event, QPoint at)
{
    const Spot spot = spotat(at);
    if (event->button() == Qt::RightButton) {
        const int column = spot.place ? spot.place->object->id : 0;
        const qint64 record = grid_.getrowidfromrow(spot.row);
        raisemouse("rbuttonup", &Grid::rbuttonup, at, spot);
        // The context menu has made its row current. Text typed after it must not go into another cell of that row.
        if (!isinvalid(&grid_) && record && record == grid_.getrowidfromrow(grid_.getrow()))
            aimat(grid_.getrow(), column);
        return true;
    }
    if (event->button() != Qt::LeftButton)
        return true;
    const QString pressed = std::exchange(pressedname_, {});
    const qint64 record = std::exchange(pressedrecord_, 0);
    viewport()->update();
    if (!std::exchange(sized_, {}).isEmpty())
        return true;
    const bool dragged = drag_ == Drag::Moving;
    enddrag();
    if (dragged) {
        drop(event->globalPosition().toPoint());
        return true;
    }
    const bool oncell = record && record == grid_.getrowidfromrow(grid_.getrow()) && pressed == grid_.getcolumnname();
    if (CellEditor *line = oncell && isclick(pressedat_, at) ? editor() : nullptr)
        line->clicked();
    if (!spot.place || spot.place->object->name != pressed || record != grid_.getrowidfromrow(spot.row))
        return false;
    const GridObject &object = *spot.place->object;
    const Item dwo = grid_.itemof(&object);
    if (object.type == GridObject::Button)
        grid_.raise(
            "buttonclicked", [&] { return grid_.buttonclicked(spot.row, 0, dwo); }, spot.row, 0, dwo);
    else if (spot.row == grid_.getrow() && object.id && object.id == grid_.getcolumn())
        callevent([&] { return grid_.tick(); });
    return false;
}

// --- widths and drags ----------------------------------------------------------------

void GridArea::resizecolumn(int width)
{
    const int units = std::max(GridObject::shutwidth, xpixtounit(width)); // a narrower one has no edge to drag
    sheet_.holdfit(sized_);
    grid_.GridCore::modify(QString("%1.width=%2 %1.fixed=yes").arg(sized_).arg(units));
}

void GridArea::enddrag()
{
    if (std::exchange(drag_, Drag::None) == Drag::Moving)
        QApplication::restoreOverrideCursor();
}

void GridArea::drop(QPoint global)
{
    Control *below = Lifecycle::controlof(QApplication::widgetAt(global));
    auto *target = dynamic_cast<Grid *>(below);
    if (!target || isinvalid(target) || !target->area())
        return;
    const Spot spot = target->area()->spotat(target->area()->viewport()->mapFromGlobal(global));
    const Item dwo = target->itemof(spot.place ? spot.place->object : nullptr);
    target->raise(
        "dragdrop", [&] { return target->dragdrop(&grid_, spot.row, dwo); }, grid_.classname(), spot.row, dwo);
}

void GridArea::wheelEvent(QWheelEvent *event)
{
    const bool across = event->modifiers() & Qt::ShiftModifier || event->angleDelta().x();
    QScrollBar &bar = across ? *horizontalScrollBar() : *verticalScrollBar();
    QCoreApplication::sendEvent(&bar, event);
}
