#pragma once

#include "platform/system/keycodes.h"

#include <QString>

#include <functional>

class Control;

bool iskeydown(int code); // now

// A stroke (1), a press (0) or a release (2) for the control that has the focus in
// the same window after the current event. Dropped when that window has closed or
// a message box has come up meanwhile.
void sendkey(int code, int action = 1);

// Runs it, by post, for these keys wherever the focus is in the control's window.
void bindkeys(Control &control, const QString &keys, std::function<void()> pressed);

QString clipboardtext(); // CR LF between lines, whatever the source
QString clipboardhtml(); // the same with its layout, if its source gives it
void setclipboardtext(const QString &text);

// What Qt has for the number of a key, and back; 0 for a key without one.
struct KeyStroke {
    int key;
    Qt::KeyboardModifiers modifiers;
    QString text;
};
KeyStroke keystroke(int code, int flags);
int keycode(int key);
