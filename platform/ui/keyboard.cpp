#include "platform/ui/keyboard.h"

#include "platform/grid/messageboxes.h"
#include "platform/ui/application.h"
#include "platform/ui/lifecycle.h"

#include <QApplication>
#include <QClipboard>
#include <QInputMethodEvent>
#include <QKeyEvent>

namespace
{
// Numbers of keys that stand for no character; digits and capital letters are
// their own.
const struct {
    int code;
    Qt::Key key;
} keys[] = {
    {8, Qt::Key_Backspace}, {9, Qt::Key_Tab},     {13, Qt::Key_Return}, {16, Qt::Key_Shift},  {17, Qt::Key_Control},
    {18, Qt::Key_Alt},      {27, Qt::Key_Escape}, {32, Qt::Key_Space},  {33, Qt::Key_PageUp}, {34, Qt::Key_PageDown},
    {35, Qt::Key_End},      {36, Qt::Key_Home},   {37, Qt::Key_Left},   {38, Qt::Key_Up},     {39, Qt::Key_Right},
    {40, Qt::Key_Down},     {45, Qt::Key_Insert}, {46, Qt::Key_Delete}, {9, Qt::Key_Backtab}, {13, Qt::Key_Enter},
};
const QSet<int> told = {9, 13, 16, 17, 27, 32, 37, 38, 39, 40}; // by keydown

Qt::Key keyof(int code)
{
    for (const auto &each : keys)
        if (each.code == code)
            return each.key;
    return Qt::Key(code >= 112 && code <= 123 ? Qt::Key_F1 + code - 112 : code);
}

// Sees every stroke and click before the window that it is for.
class Watch : public QObject
{
public:
    using QObject::QObject;

    QSet<int> held;

    void focuschanged(QWidget *from, QWidget *to)
    {
        composing_ = false;
        Control *left = Lifecycle::controlof(from), *entered = Lifecycle::controlof(to);
        if (left == entered)
            return;
        const QPointer<Control> next = entered;
        if (!isinvalid(left))
            callevent([&] { return left->losefocus(); });
        if (!isinvalid(next))
            callevent([&] { return next->getfocus(); });
    }

private:
    bool eventFilter(QObject *object, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::ShortcutOverride:
        case QEvent::KeyPress:
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            // Posted calls go first. Qt hands typed-ahead keys on without a look at
            // them, and the digits behind an Enter would land in the cell left.
            if (object->isWindowType() && event->spontaneous()) {
                const QPointer<QObject> receiver = object;
                runposted();
                if (!receiver)
                    return true;
            }
            break;
        case QEvent::InputMethod:
            composing_ = !static_cast<QInputMethodEvent *>(event)->preeditString().isEmpty();
            break;
        case QEvent::ApplicationStateChange:
            held.clear(); // releases may go to other programs from now on
            break;
        default:
            break;
        }
        note(event);
        return event->type() == QEvent::KeyPress && object->isWidgetType() &&
            keydown(static_cast<QWidget *>(object), static_cast<QKeyEvent *>(event));
    }

    void note(const QEvent *event)
    {
        const bool press = event->type() == QEvent::KeyPress;
        if (press || event->type() == QEvent::KeyRelease) {
            const auto *key = static_cast<const QKeyEvent *>(event);
            hold(16, key->modifiers() & Qt::ShiftModifier);
            hold(17, key->modifiers() & Qt::ControlModifier);
            if (!key->isAutoRepeat())
                hold(keycode(key->key()), press);
        } else if (event->type() >= QEvent::MouseButtonPress && event->type() <= QEvent::MouseMove) {
            hold(1, static_cast<const QMouseEvent *>(event)->buttons() & Qt::LeftButton);
        }
    }

    void hold(int code, bool on)
    {
        if (on)
            held.insert(code);
        else
            held.remove(code);
    }

    // True when an event has swallowed the key. Qt offers an unused key to the
    // widgets around as well; the events have had it then.
    bool keydown(QWidget *widget, const QKeyEvent *event)
    {
        const int code = keycode(event->key());
        QWidget *focus = QApplication::focusWidget();
        if (composing_ || !told.contains(code) || (focus ? widget != focus : !widget->isWindow()))
            return false;
        const int flags =
            (event->modifiers() & Qt::ShiftModifier ? 1 : 0) | (event->modifiers() & Qt::ControlModifier ? 2 : 0);
        const QPointer<QWidget> receiver = widget;
        const QPointer<Control> control = Lifecycle::controlof(widget);
        const QPointer<Window> window = Lifecycle::windowof(widget);
        if (!isinvalid(control) && control->askkeydown(code, flags) == 1)
            return true;
        if (!isinvalid(window) && callevent([&] { return window->keydown(code, flags); }) == 1)
            return true;
        return !receiver || (window && isinvalid(window));
    }

    bool composing_ = false;
};

Watch *watch = nullptr;

}

int keycode(int key)
{
    for (const auto &each : keys)
        if (each.key == key)
            return each.code;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F12)
        return 112 + key - Qt::Key_F1;
    // Signs have Qt numbers that mean arrows and others here.
    return (key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z') ? key : 0;
}

KeyStroke keystroke(int code, int flags)
{
    const bool shift = flags & 1, ctrl = flags & 2;
    const int key = code == 9 && shift ? Qt::Key_Backtab : keyof(code);
    Qt::KeyboardModifiers modifiers;
    modifiers.setFlag(Qt::ShiftModifier, shift).setFlag(Qt::ControlModifier, ctrl);
    return {key, modifiers, code == 13 ? "\r" : key < 128 && !ctrl ? QString(QChar(key)) : QString()};
}

void watchkeyboard()
{
    if (watch)
        return;
    watch = new Watch(qApp);
    qApp->installEventFilter(watch);
    QObject::connect(qApp, &QApplication::focusChanged, watch, &Watch::focuschanged);
}

bool iskeydown(int code) { return watch && watch->held.contains(code); }

void sendkey(int code, int action)
{
    Window *window = Lifecycle::windowof(QApplication::focusWidget());
    if (!window)
        return;
    post(window, [=, boxes = messageboxes] {
        const QPointer<QWidget> receiver = QApplication::focusWidget();
        if (boxes != messageboxes || Lifecycle::windowof(receiver) != window)
            return;
        const KeyStroke stroke = keystroke(code, (iskeydown(16) ? 1 : 0) | (iskeydown(17) ? 2 : 0));
        for (QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
            if (receiver && action != (type == QEvent::KeyPress ? 2 : 0)) {
                QKeyEvent event(type, stroke.key, stroke.modifiers, stroke.text);
                QApplication::sendEvent(receiver, &event);
            }
    });
}

QString clipboardtext()
{
    QString text = QApplication::clipboard()->text();
    text.replace("\r\n", "\n").replace('\r', '\n');
    return text.replace('\n', "\r\n");
}

void setclipboardtext(const QString &text) { QApplication::clipboard()->setText(text); }
