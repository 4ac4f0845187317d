#include "platform/ui/testing.h"

#include "platform/ui/application.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/lifecycle.h"
#include "platform/value/units.h"

#include <QApplication>
#include <QWindow>

// Qt's own ways in for tests: events take the whole road of real ones.
Q_GUI_EXPORT void qt_handleKeyEvent(QWindow *window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers,
                                    const QString &text, bool repeated, ushort count);
Q_GUI_EXPORT void qt_handleMouseEvent(QWindow *window, const QPointF &local, const QPointF &global,
                                      Qt::MouseButtons held, Qt::MouseButton button, QEvent::Type type,
                                      Qt::KeyboardModifiers modifiers, int timestamp);

namespace
{
// False when the control is gone before the user gets there.
bool enter(Control &control)
{
    const QPointer<Control> guarded = &control;
    idle();
    if (isinvalid(guarded))
        return false;
    if (Lifecycle::controlof(QApplication::focusWidget()) != &control)
        control.setfocus();
    return true;
}

void stroke(int key, Qt::KeyboardModifiers modifiers, const QString &text)
{
    for (QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
        if (QWindow *window = QGuiApplication::focusWindow())
            qt_handleKeyEvent(window, type, key, type == QEvent::KeyPress ? modifiers : Qt::NoModifier, text, false, 1);
}

void stroke(QChar character)
{
    const int code = character.unicode(); // Tab, Enter and Esc have those of their keys
    const bool named = code == 9 || code == 13 || code == 27;
    stroke(named ? keystroke(code, 0).key : character.toUpper().unicode(), {}, character);
}
}

void idle()
{
    // The focus that comes back from a dialog and the keys that wait for it are rounds of their own.
    for (int round = 0; round < 4; ++round) {
        QCoreApplication::processEvents();
        runposted();
    }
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

void typeahead(Control &control, const QString &text)
{
    if (enter(control))
        for (const QChar character : text)
            stroke(character);
    idle();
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
    QWidget *widget = control.widget();
    const QPoint place(x < 0 ? widget->width() / 2 : unittoxpix(x), y < 0 ? widget->height() / 2 : unittoypix(y));
    const QPointer<QWidget> window = widget->window();
    const QPointF local = widget->mapTo(window, place), global = widget->mapToGlobal(place);
    qt_handleMouseEvent(window->windowHandle(), local, global, button, button, QEvent::MouseButtonPress, {}, 0);
    if (window && window->isVisible())
        qt_handleMouseEvent(window->windowHandle(), local, global, {}, button, QEvent::MouseButtonRelease, {}, 0);
    idle();
}
