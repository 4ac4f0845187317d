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

QPointer<QWindow> undecided; // the window of the last click, while the next key has to tell whether it was meant
}

bool isstray(QWindow &window, const QMouseEvent &press)
{
    constexpr int spot = 11; // in pixels; for a double click Qt allows less, and who picks from a list goes further
    QWidget *target = QApplication::widgetAt(press.globalPosition().toPoint());
    while (target && !target->isWindow() && !target->property("window").isValid()) // a sheet is one within the frame
        target = target->parentWidget();
    if (press.type() == QEvent::MouseButtonDblClick) // its press came just before, and has reached no widget
        return last.target != target;
    const ulong pause = press.timestamp() - last.time;
    const bool again = press.button() == last.button && pause < ulong(QApplication::doubleClickInterval()) &&
        (press.globalPosition() - last.at).manhattanLength() < spot;
    last = {again ? last.target.data() : target, press.globalPosition(), press.timestamp(), press.button(), again};
    constexpr ulong doubleclick = 250; // in milliseconds; most are quicker
    const bool strays = last.target != target, picked = last.target && last.target->windowType() == Qt::ToolTip;
    undecided = strays && picked && pause > doubleclick ? &window : nullptr;
    return strays;
}

bool isclickedagain() { return last.again; }

bool decideclick(ulong typedat)
{
    constexpr ulong soon = 2000;
    const QPointer<QWindow> window = std::exchange(undecided, nullptr);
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
