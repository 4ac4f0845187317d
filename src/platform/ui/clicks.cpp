#include "platform/ui/clicks.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QWidget>

namespace
{
struct Click {
    QPointer<QWidget> target; // the window, box or list that the first of several quick ones has hit
    QPointF at;
    ulong time = 0; // in milliseconds
    Qt::MouseButton button = Qt::NoButton;
    bool again = false; // quickly, on the same spot
} last;
}

bool isstray(const QMouseEvent &press)
{
    constexpr int spot = 11; // in pixels; for a double click Qt allows less, and who picks from a list goes further
    QWidget *target = QApplication::widgetAt(press.globalPosition().toPoint());
    while (target && !target->isWindow() && !target->property("window").isValid()) // a sheet is one within the frame
        target = target->parentWidget();
    const bool again = press.button() == last.button &&
        press.timestamp() - last.time < ulong(QApplication::doubleClickInterval()) &&
        (press.globalPosition() - last.at).manhattanLength() < spot;
    last = {again ? last.target.data() : target, press.globalPosition(), press.timestamp(), press.button(), again};
    return last.target != target;
}

bool isclickedagain() { return last.again; }
