#pragma once

#include "platform/system/keycodes.h"

#include <QString>

#include <functional>

class Control;

bool iskeydown(int code); // at the time of the event being handled

// Sends a press and release (1), a press (0) or a release (2) to the control that has the focus after the current
// event. Dropped if another window has it by then, or a message box has come up meanwhile.
void sendkey(int code, int action = 1);

// Posts `pressed` when these keys are pressed, wherever the focus is in the control's window.
void bindkeys(Control &control, const QString &keys, std::function<void()> pressed);

QString clipboardtext(); // CR LF between lines, whatever the source
QString clipboardhtml(); // with its formatting, if the source provides it
void setclipboardtext(const QString &text);

// Converts the number of a key to what Qt has for it, and back; 0 for a key without one.
struct KeyStroke {
    int key;
    Qt::KeyboardModifiers modifiers;
    QString text;
};
KeyStroke keystroke(int code, int flags);
int keycode(int key);
