#include "platform/ui/clicks.h"

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QMouseEvent>
#include <QPointer>
#include <QWidget>
#include <QWindow>

#include <utility>

namespace
{
struct Click {
    QPointer<QWidget> target; // the window, box or list that the first of several quick clicks has hit
    QPointF at;
    ulong time = 0; // in milliseconds
    Qt::MouseButton button = Qt::NoButton;
    ulong pause = 0;     // since the previous click
    bool again = false;  // it came quickly, on the same spot
    bool unseen = false; // the user cannot have seen the target yet
} last;

struct Opening {
    QPointer<const QWindow> dialog; // the latest
    ulong time = 0;                 // of the click or key before it
} opening;

constexpr ulong doubleclick = 250, atonce = 500; // in milliseconds; most double clicks are quicker

ulong typedat = 0; // when the last letter or digit was typed

QPointer<QWidget> undecided; // the window below the last click, until the next key decides whether it was meant
QPointF place;               // of that click in the window, which the desktop may move meanwhile

QWidget *windowaround(QWidget *widget)
{
    while (widget && !widget->isWindow() && !widget->property("window").isValid()) // a sheet is a window in the frame
        widget = widget->parentWidget();
    return widget;
}

// Whether the first of the quick clicks has picked an entry from a list of that window. False for a box that the choice
// has opened.
bool haspickedin(const QWidget *window)
{
    const QWidget *list = last.target;
    return list && (list->windowType() == Qt::ToolTip || qobject_cast<QComboBox *>(list->parentWidget())) &&
        windowaround(list->parentWidget()) == window;
}
}

bool isstray(const QMouseEvent &press)
{
    constexpr int spot = 11; // in pixels: more than Qt allows a double click, less than the distance to a list entry
    QWidget *hit = QApplication::widgetAt(press.globalPosition().toPoint()), *target = windowaround(hit);
    if (press.type() == QEvent::MouseButtonDblClick) // its press was judged already, but widgets get only this event
        return last.target != target;
    const ulong pause = press.timestamp() - last.time, stands = press.timestamp() - opening.time;
    const bool opened = target && target->windowHandle() && target->windowHandle() == opening.dialog;
    // A user cannot see a box and hit its button at once. One who goes on clicking has seen it, even if it replaced
    // another box.
    const bool seen = opened && !last.target && stands >= atonce + doubleclick;
    const bool again = !last.unseen && !seen && press.button() == last.button &&
        pause < ulong(QApplication::doubleClickInterval()) &&
        (press.globalPosition() - last.at).manhattanLength() < spot;
    const bool unseen = opened && !again && !seen && qobject_cast<QAbstractButton *>(hit) &&
        (stands < atonce || (last.unseen && pause < doubleclick));
    QWidget *meant = again ? last.target.data() : unseen ? nullptr : target;
    last = {meant, press.globalPosition(), press.timestamp(), press.button(), pause, again, unseen};
    // A further quick click decides nothing: the user may be double-clicking the cell below.
    undecided = haspickedin(target) && (undecided || pause > doubleclick) ? target : nullptr;
    if (undecided)
        place = target->window()->mapFromGlobal(last.at);
    return last.target != target;
}

void dialogopens(const QWindow &dialog, ulong lastkey) { opening = {&dialog, std::max(last.time, lastkey)}; }

bool isclickedagain() { return last.again; }

bool isdoubleclicked() { return last.again && last.pause < doubleclick; }

void doubtclick(QWidget &below)
{
    if (last.time - typedat >= atonce)
        return;
    undecided = &below;
    place = below.window()->mapFromGlobal(last.at);
}

bool decideclick(ulong typed)
{
    if (typed)
        typedat = typed;
    const QPointer<QWidget> clicked = std::exchange(undecided, nullptr);
    // The desktop may have given the click to the list, which a busy program still showed.
    const QPointer<QWindow> window = clicked ? clicked->window()->windowHandle() : nullptr;
    if (!window || !typed || !window->isActive()) // a box in front takes the key
        return false;
    const QPointF at = window->mapToGlobal(place);
    QMouseEvent press(QEvent::MouseButtonPress, place, at, last.button, last.button, {}),
        release(QEvent::MouseButtonRelease, place, at, last.button, Qt::NoButton, {});
    QCoreApplication::sendEvent(window, &press);
    if (window)
        QCoreApplication::sendEvent(window, &release);
    return true;
}
