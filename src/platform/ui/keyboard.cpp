/*
 * Translates between the program's key codes and Qt's keys, sends keys of its own, binds shortcuts
 * and exchanges text with the clipboard. One table serves both directions of the translation. Sent
 * keys and shortcuts go through post(), so what they cause runs after the current event. sendkey()
 * therefore looks at the focus twice, when called and when its turn comes.
 */
#include "platform/ui/keyboard.h"

#include "platform/grid/messageboxes.h"
#include "platform/ui/application.h"
#include "platform/ui/lifecycle.h"
#include "platform/value/plaintext.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QMimeData>
#include <QShortcut>

namespace
{
// The order counts, as both searches stop at the first match: TabKey gives Key_Tab and EnterKey
// gives Key_Return. The last two rows serve only the way back from Qt.
const struct {
    int code;
    Qt::Key key;
} keys[] = {
    {BackspaceKey, Qt::Key_Backspace}, {TabKey, Qt::Key_Tab},       {EnterKey, Qt::Key_Return},
    {ShiftKey, Qt::Key_Shift},         {CtrlKey, Qt::Key_Control},  {AltKey, Qt::Key_Alt},
    {EscapeKey, Qt::Key_Escape},       {SpaceKey, Qt::Key_Space},   {PageUpKey, Qt::Key_PageUp},
    {PageDownKey, Qt::Key_PageDown},   {EndKey, Qt::Key_End},       {HomeKey, Qt::Key_Home},
    {LeftKey, Qt::Key_Left},           {UpKey, Qt::Key_Up},         {RightKey, Qt::Key_Right},
    {DownKey, Qt::Key_Down},           {InsertKey, Qt::Key_Insert}, {DeleteKey, Qt::Key_Delete},
    {TabKey, Qt::Key_Backtab},         {EnterKey, Qt::Key_Enter},
};

Qt::Key keyof(int code)
{
    for (const auto &each : keys)
        if (each.code == code)
            return each.key;
    // F1Key + 2 becomes Qt::Key_F3; digits and capital letters have the same number on both sides.
    return Qt::Key(code >= F1Key && code <= F12Key ? Qt::Key_F1 + code - F1Key : code);
}
}

int keycode(int key)
{
    for (const auto &each : keys)
        if (each.key == key)
            return each.code;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F12)
        return F1Key + key - Qt::Key_F1;
    // Qt's numbers for punctuation mean arrows and other keys here.
    return (key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z') ? key : 0;
}

KeyStroke keystroke(int code, int flags)
{
    const bool shift = flags & WithShift, ctrl = flags & WithCtrl;
    const int key = code == TabKey && shift ? Qt::Key_Backtab : keyof(code);
    Qt::KeyboardModifiers modifiers;
    modifiers.setFlag(Qt::ShiftModifier, shift).setFlag(Qt::ControlModifier, ctrl);
    // Qt numbers keys such as the arrows far above 127, so they carry no text; Enter needs its
    // own.
    return {key, modifiers, code == EnterKey ? "\r" : key < 128 && !ctrl ? QString(QChar(key)) : QString()};
}

void bindkeys(Control &control, const QString &keys, std::function<void()> pressed)
{
    // The window's widget owns the shortcut, but the control is the context of the call, which
    // ends with it.
    auto *shortcut = new QShortcut(
        QKeySequence(keys), control.parentwindow()->widget(), &control,
        [&control, pressed = std::move(pressed)] { post(&control, pressed); }, Qt::WidgetWithChildrenShortcut);
    // setKeys() replaces the list, so the first sequence is given again.
    if (keys.contains("Return")) // the keypad has an Enter of its own
        shortcut->setKeys({QKeySequence(keys), QKeySequence(QString(keys).replace("Return", "Enter"))});
    shortcut->setAutoRepeat(false);
}

void sendkey(int code, int action)
{
    Window *window = Lifecycle::windowof(QApplication::focusWidget());
    if (!window)
        return;
    post(window, [=, boxes = messageboxes] {
        const QPointer<QWidget> receiver = QApplication::focusWidget();
        if (boxes != messageboxes || Lifecycle::windowof(receiver) != window)
            return;
        const KeyStroke stroke =
            keystroke(code, (iskeydown(ShiftKey) ? WithShift : 0) | (iskeydown(CtrlKey) ? WithCtrl : 0));
        // Action 0 skips the release, 2 the press, and 1 neither. The press may destroy the
        // receiver, hence the second look at it.
        for (QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
            if (receiver && action != (type == QEvent::KeyPress ? 2 : 0)) {
                QKeyEvent event(type, stroke.key, stroke.modifiers, stroke.text);
                QApplication::sendEvent(receiver, &event);
            }
    });
}

QString clipboardtext()
{
    QString text = withoutunseen(QApplication::clipboard()->text());
    // Pairs go first, or "a\r\nb" would get two line breaks.
    text.replace("\r\n", "\n").replace('\r', '\n');
    return text.replace('\n', "\r\n");
}

QString clipboardhtml()
{
    const QMimeData *data = QApplication::clipboard()->mimeData();
    return data ? data->html() : QString();
}

void setclipboardtext(const QString &text) { QApplication::clipboard()->setText(text); }
