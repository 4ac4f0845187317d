#include "platform/ui/clicks.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QWidget>
#include <QWindow>

#include <utility>

namespace
{
struct Click {
    QPointer<QWidget> target; // the window, box or list that the first of several quick ones has hit
    QPointF at;
    ulong time = 0; // in milliseconds
    Qt::MouseButton button = Qt::NoButton;
    bool again = false; // quickly, on the same spot
} last;

QPointer<QWidget> undecided; // the window below the last click, while the next key has to tell whether it was meant

QWidget *windowaround(QWidget *widget)
{
    while (widget && !widget->isWindow() && !widget->property("window").isValid()) // a sheet is one within the frame
        widget = widget->parentWidget();
    return widget;
}

// The first of the clicks has picked an entry from the list of a cell in that window. A choice may also lead to a box.
bool haspickedin(const QWidget *window)
{
    return last.target && last.target->windowType() == Qt::ToolTip &&
        windowaround(last.target->parentWidget()) == window;
}
}

bool isstray(const QMouseEvent &press)
{
    constexpr int spot = 11; // in pixels; for a double click Qt allows less, and who picks from a list goes further
    QWidget *target = windowaround(QApplication::widgetAt(press.globalPosition().toPoint()));
    if (press.type() == QEvent::MouseButtonDblClick) // its press came just before, and has reached no widget
        return last.target != target;
    const ulong pause = press.timestamp() - last.time;
    const bool again = press.button() == last.button && pause < ulong(QApplication::doubleClickInterval()) &&
        (press.globalPosition() - last.at).manhattanLength() < spot;
    last = {again ? last.target.data() : target, press.globalPosition(), press.timestamp(), press.button(), again};
    constexpr ulong doubleclick = 250; // in milliseconds; most are quicker
    // The cell below may be double-clicked as well.
    undecided = haspickedin(target) && (undecided || pause > doubleclick) ? target : nullptr;
    return last.target != target;
}

bool isclickedagain() { return last.again; }

bool decideclick(ulong typedat)
{
    constexpr ulong soon = 2000;
    const QPointer<QWidget> clicked = std::exchange(undecided, nullptr);
    // The desktop may have given the click to the list, which a busy program still showed.
    const QPointer<QWindow> window = clicked ? clicked->window()->windowHandle() : nullptr;
    if (!window || !typedat || typedat - last.time > soon)
        return false;
    const QPointF place = window->mapFromGlobal(last.at);
    QMouseEvent press(QEvent::MouseButtonPress, place, last.at, last.button, last.button, {}),
        release(QEvent::MouseButtonRelease, place, last.at, last.button, Qt::NoButton, {});
    QCoreApplication::sendEvent(window, &press);
    if (window)
        QCoreApplication::sendEvent(window, &release);
    return true;
}
