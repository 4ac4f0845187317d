#include "platform/ui/keyboard.h"

#include "platform/grid/messageboxes.h"
#include "platform/ui/application.h"
#include "platform/ui/lifecycle.h"

#include <QApplication>
#include <QClipboard>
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

Qt::Key keyof(int code)
{
    for (const auto &each : keys)
        if (each.code == code)
            return each.key;
    return Qt::Key(code >= 112 && code <= 123 ? Qt::Key_F1 + code - 112 : code);
}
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
