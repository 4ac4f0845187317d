// The keyboard in a grid, with the list or calendar of the current cell.

#include "platform/gridview/celleditor.h"
#include "platform/gridview/celllist.h"
#include "platform/gridview/gridarea.h"
#include "platform/ui/application.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/keyqueue.h"
#include "platform/ui/lifecycle.h"

GridCore::Key GridArea::popupkey(int code)
{
    if (code == DownKey && QApplication::keyboardModifiers() & Qt::AltModifier) // keypressed() opens or closes the list
        return GridCore::Key::ForText;
    if (calendar_ && calendar_->isVisible())
        return calendar_->keypressed(code);
    return grid_.islistopen() ? grid_.listkey(code) : GridCore::Key::ForGrid;
}

bool GridArea::keypressed(QKeyEvent *event)
{
    const int code = keycode(event->key());
    const bool shift = event->modifiers() & Qt::ShiftModifier;
    const Qt::KeyboardModifiers held = event->modifiers() & ~(Qt::KeypadModifier | Qt::ShiftModifier);
    if (!code && event->text().isEmpty()) // such as Num Lock, before the digits
        return false;
    const bool printed = !event->text().isEmpty() && event->text().front().isPrint();
    if (printed && !held && code != SpaceKey && beginrow(event))
        return true;
    const bool letter = !held && (printed || code == BackspaceKey || code == DeleteKey);
    if (letter && grid_.closed()) // handled like a scan, which shows why nothing can be entered
        return callevent([&] { return grid_.scanned(event->text()); }), true;
    if (typedaside(code, letter))
        return true;
    if ((code == F4Key && !held) || (code == DownKey && held == Qt::AltModifier)) {
        grid_.islistopen() || (calendar_ && calendar_->isVisible()) ? closepopup() : openpopup();
        return true;
    }
    if (code == F6Key && !held) { // past all cells to the next control
        if (callevent([&] { return grid_.accepttext(); }) == 1)
            Lifecycle::movefocus(*grid_.parentwindow(), !shift);
        return true;
    }
    if (held == Qt::ControlModifier && (code == HomeKey || code == EndKey))
        return gotorow(code == HomeKey ? 1 : grid_.rowcount());
    if (event->matches(QKeySequence::Paste) && callevent([&] { return grid_.pasting(); }))
        return true;
    if (held || code == ShiftKey) // Shift may be meant for the wheel or a click
        return false;

    aimatcell();
    showcurrent();
    if (letter)
        grid_.returntotyped();
    GridCore::Key left = popupkey(code); // ForText if an open list leaves the key to the text
    if (left == GridCore::Key::ForGrid && (code == PageUpKey || code == PageDownKey))
        return gotorow(grid_.getrow() + std::max(1, lastrow() - firstrow()) * (code == PageUpKey ? -1 : 1));
    if (left == GridCore::Key::ForGrid)
        left = grid_.gridkey(code, shift ? WithShift : 0);
    if (left == GridCore::Key::Used || isinvalid(&grid_))
        return selectpending();
    if (code == TabKey)
        return Lifecycle::movefocus(*grid_.parentwindow(), !shift), true;
    if (left == GridCore::Key::ForWindow)
        return event->ignore(), true; // Qt passes it on to the parent widgets
    if (QApplication::focusWidget() != this)
        return false;
    return code == LeftKey || code == RightKey || !event->text().isEmpty();
}

// Text typed into an empty grid goes into the first cell of a new row. Returns true if the key is used up.
bool GridArea::beginrow(QKeyEvent *event)
{
    if (grid_.rowcount() || callevent([&] { return grid_.beginrow(); }) != 1)
        return false;
    if (isinvalid(&grid_) || !grid_.rowcount()) // refused with a message
        return true;
    CellEditor *line = editor();
    if (line && !iscomposed(*event))
        QCoreApplication::sendEvent(line, event);
    return line;
}

// After a click on something that takes no text, drops letters and the Enter or Tab after them; other keys still work.
bool GridArea::typedaside(int code, bool letter)
{
    if (aim_ == Aim::Cell || code == ShiftKey)
        return false;
    const bool ended = aim_ == Aim::Lost && (code == EnterKey || code == TabKey);
    aim_ = letter ? Aim::Lost : Aim::Nothing;
    return letter || ended;
}

// Lets the next letter replace pending text.
bool GridArea::selectpending()
{
    if (!isinvalid(&grid_) && grid_.ispending())
        editor_->selectAll();
    return true;
}

bool GridArea::gotorow(int row)
{
    row = std::clamp(row, std::min(1, grid_.rowcount()), grid_.rowcount());
    callevent([&] { return grid_.gotorow(row); });
    return selectpending();
}

// --- list and calendar ------------------------------------------------------------

void GridArea::openpopup()
{
    aimatcell();
    showcurrent();
    const int row = grid_.getrow(), column = grid_.getcolumn();
    const GridSheet::Place *place = sheet_.placeof(column);
    if (!place || !place->opens || !grid_.iseditable(row, column))
        return;
    if (callevent([&] { return grid_.openlist(); }) == 1)
        return changed();
    if (!place->object->coltype.ismoment())
        return;
    qApp->installEventFilter(this);
    if (!calendar_)
        calendar_ = new CellCalendar(grid_, this);
    const QRect cell = cellrect(row, *place);
    calendar_->open({viewport()->mapToGlobal(cell.topLeft()), cell.size()});
}

// A click elsewhere closes an open list or calendar, and so does moving the window. But a click on another cell has no
// effect while the user still has to choose from the list.
bool GridArea::eventFilter(QObject *object, QEvent *event)
{
    const bool pressed = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
    if (pressed && object->isWindowType() && grid_.isunclear()) {
        QWidget *at = QApplication::widgetAt(static_cast<QMouseEvent *>(event)->globalPosition().toPoint());
        if (at && at != editor_ && at->window() == window() && dynamic_cast<Grid *>(Lifecycle::controlof(at)))
            return true;
    }
    const bool elsewhere =
        event->type() == QEvent::MouseButtonPress && object->isWidgetType() && Lifecycle::controlof(object) != &grid_;
    if (elsewhere || (event->type() == QEvent::Move && object == window()))
        closepopup();
    return false;
}

void GridArea::closepopup()
{
    qApp->removeEventFilter(this);
    if (calendar_ && begun_)
        calendar_->leave();
    if (begun_)
        grid_.closelist();
    if (list_)
        list_->hide();
}

void GridArea::showpopups()
{
    const bool open = grid_.islistopen() && hasfocus() && isVisible();
    const GridSheet::Place *place = open ? sheet_.placeof(grid_.getcolumn()) : nullptr;
    if (!place) {
        if (list_)
            list_->hide();
        return;
    }
    qApp->installEventFilter(this);
    if (!list_)
        list_ = new CellList(grid_, this);
    const QRect cell = cellrect(grid_.getrow(), *place);
    list_->open({viewport()->mapToGlobal(cell.topLeft()), cell.size()});
}
