/*
 * Plays the user for tests: it turns text, key codes and places in a control into Qt's
 * window-system events, so that the program meets them on the path of real input. Times come from
 * a clock of its own, `last`, which moves on as keys and clicks are made, so no test has to sit
 * through a pause. Keys go through stroke() and arrive() to the window with the focus, clicks
 * through mouse() to the control's window or an open popup. Most functions let the program settle
 * with idle() around these, except where input must outrun it.
 */
#include "platform/ui/testing.h"

#include "platform/ui/application.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/lifecycle.h"
#include "platform/value/units.h"

#include <QApplication>
#include <QProcessEnvironment>
#include <QWindow>

#include <qpa/qwindowsysteminterface.h>

// Qt's own entry point for tests: its events take the same path as real ones.
Q_GUI_EXPORT void qt_handleMouseEvent(QWindow *window, const QPointF &local, const QPointF &global,
                                      Qt::MouseButtons held, Qt::MouseButton button, QEvent::Type type,
                                      Qt::KeyboardModifiers modifiers, int timestamp);

namespace
{
// False when the control is gone before the user gets there.
bool enter(Control &control)
{
    const QPointer<Control> guarded = &control;
    // Runs what is still waiting, which may close the control; hence the guarded pointer and the
    // test after it.
    idle();
    if (isinvalid(guarded))
        return false;
    if (Lifecycle::controlof(QApplication::focusWidget()) != &control)
        control.setfocus();
    return true;
}

constexpr int byhand = 200; // between two keys, in milliseconds like all times here
int last = 0;               // the time of the last key or click

void arrive(QWindow *window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers, const QString &text,
            int held = 0)
{
    // The event is queued with its time, and the flush below delivers it before this returns. A
    // held time above 0 also marks the key as auto-repeat. It is added to this event alone, so
    // `last` stays.
    QWindowSystemInterface::handleKeyEvent<QWindowSystemInterface::AsynchronousDelivery>(window, last + held, type, key,
                                                                                         modifiers, text, held > 0);
    QWindowSystemInterface::flushWindowSystemEvents();
}

int keyof(QChar character)
{
    const int code = character.unicode(); // Backspace, Tab, Enter and Esc have the codes of their keys
    // Qt numbers the key of a letter by its capital: 'a' (97) gives 65, Qt::Key_A.
    return code < SpaceKey ? keystroke(code, 0).key : character.toUpper().unicode();
}

void stroke(int key, Qt::KeyboardModifiers modifiers, const QString &text, int pace = byhand)
{
    for (QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        // Press and release take half the pace each: by hand they come 100 and 200 ms after the
        // last key. At a pace of 0 all keys share one time, and 5 comes to 4, as the halves are
        // whole numbers.
        last += pace / 2;
        // Looked up for each event, since the press may close the window or open another.
        if (QWindow *window = QGuiApplication::focusWindow())
            arrive(window, type, key, type == QEvent::KeyPress ? modifiers : Qt::NoModifier, text);
    }
}

void stroke(QChar character, int pace = byhand) { stroke(keyof(character), {}, character, pace); }

constexpr int quickly = 100, unhurried = 2000; // before a click
QPoint clickedplace;                           // on the screen

void mouse(QWidget &below, QPoint at, QEvent::Type type, Qt::MouseButton button, Qt::MouseButtons held, int pause)
{
    QWidget *popup = QApplication::activePopupWidget(); // holds the mouse while it is open
    const QWidget &window = popup ? *popup : below;
    // Only a press moves the clock and marks the place. A release or a move carries the time of
    // the last press or key, whatever pause is passed.
    if (type == QEvent::MouseButtonPress) {
        last += pause;
        clickedplace = at;
    }
    qt_handleMouseEvent(window.windowHandle(), window.mapFromGlobal(at), at, held, button, type, {}, last);
}

// At a place in the control, in pixels. Does nothing once the control has closed.
void mouse(const QPointer<Control> &control, QPoint at, QEvent::Type type, Qt::MouseButton button,
           Qt::MouseButtons held, int pause = unhurried)
{
    QWidget *widget = isinvalid(control) ? nullptr : control->widget(), *window = widget ? widget->window() : nullptr;
    if (window && window->isVisible())
        mouse(*window, widget->mapToGlobal(at), type, button, held, pause);
}
}

void withoutdesktop()
{
    // Comes before QT_QPA_PLATFORM is set, which this loop would remove again.
    for (const QString &name : QProcessEnvironment::systemEnvironment().keys())
        if (name.startsWith("QT_"))
            qunsetenv(name.toLocal8Bit());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:");
}

void idle()
{
    // The focus that returns from a dialog and the keys that wait for it take a round each.
    for (int round = 0; round < 4; ++round) {
        QCoreApplication::processEvents();
        runposted();
    }
    // processEvents() may leave deferred deletions waiting when no event loop runs around it, so
    // they are sent by hand.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

void type(Control &control, const QString &text)
{
    if (enter(control))
        type(text);
}

void type(const QString &text)
{
    for (const QChar character : text) {
        stroke(character);
        idle();
    }
}

void typeahead(Control &control, const QString &text, int pace)
{
    if (enter(control))
        typeahead(text, pace);
    idle();
}

void typeahead(const QString &text, int pace)
{
    QCoreApplication::processEvents(); // a box that has just come up gets the focus
    // A pause as by hand sets the text apart from the keys before it. After that there is no
    // idle() between the characters, unlike in type().
    last += byhand;
    for (const QChar character : text)
        stroke(character, pace);
}

int lasttyped() { return last; }

void pressin(QWindow *window, QChar character, int held)
{
    arrive(window, QEvent::KeyPress, keyof(character), {}, character, held);
}

void press(Control &control, int code, int flags)
{
    if (!enter(control))
        return;
    const KeyStroke key = keystroke(code, flags);
    stroke(key.key, key.modifiers, key.text);
    idle();
}

void click(Control &control, int x, int y, Qt::MouseButton button)
{
    idle();
    const QSize size = control.widget()->size();
    const QPoint at(x < 0 ? size.width() / 2 : unittoxpix(x), y < 0 ? size.height() / 2 : unittoypix(y));
    const QPointer<Control> guarded = &control;
    mouse(guarded, at, QEvent::MouseButtonPress, button, button);
    mouse(guarded, at, QEvent::MouseButtonRelease, button, {});
    idle();
}

void doubleclick(Control &control, int x, int y)
{
    const QPoint at(unittoxpix(x), unittoypix(y));
    const QPointer<Control> guarded = &control;
    // The second press comes 100 ms after the first, near enough to count as a double click. The
    // 2000 ms before the first keep it apart from an earlier click.
    for (const int pause : {unhurried, quickly}) {
        idle();
        mouse(guarded, at, QEvent::MouseButtonPress, Qt::LeftButton, Qt::LeftButton, pause);
        mouse(guarded, at, QEvent::MouseButtonRelease, Qt::LeftButton, {});
    }
    idle();
}

void clickagain(int pause)
{
    if (QWidget *widget = QApplication::widgetAt(clickedplace)) {
        mouse(*widget->window(), clickedplace, QEvent::MouseButtonPress, Qt::LeftButton, Qt::LeftButton, pause);
        mouse(*widget->window(), clickedplace, QEvent::MouseButtonRelease, Qt::LeftButton, {}, pause);
    }
    idle();
}

void drag(Control &control, QPoint from, QPoint to)
{
    idle();
    const QPoint begin(unittoxpix(from.x()), unittoypix(from.y())), end(unittoxpix(to.x()), unittoypix(to.y()));
    const QPointer<Control> guarded = &control;
    mouse(guarded, begin, QEvent::MouseButtonPress, Qt::LeftButton, Qt::LeftButton);
    runposted();
    // Two moves, so that the control sees the mouse on its way and not just at the end. No button
    // changes, but the left one is held.
    for (const QPoint at : {(begin + end) / 2, end})
        mouse(guarded, at, QEvent::MouseMove, Qt::NoButton, Qt::LeftButton);
    mouse(guarded, end, QEvent::MouseButtonRelease, Qt::LeftButton, {});
    idle();
}
