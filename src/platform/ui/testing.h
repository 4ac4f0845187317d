#pragma once

#include "platform/ui/filedialog.h"
#include "platform/ui/messagebox.h"
#include "platform/ui/window.h"

class QWindow;

// Call before the QApplication of a program that nobody watches: it then needs no screen, and ignores the Qt settings
// that a desktop exports, such as style, scale and input method.
void withoutdesktop();

// For tests, which act as the user does. Between two keys the program is idle: posted calls run, and closed windows are
// deleted.
void idle();
void type(Control &control, const QString &text); // \b, \t, \r and \x1b are Backspace, Tab, Enter and Esc
void type(const QString &text);                   // where the focus is, such as in a message box
void typeahead(Control &control, const QString &text, int pace = 0); // faster than the program reacts
void typeahead(const QString &text, int pace = 0);                   // in milliseconds a key; a scanner takes 5 to 40
int lasttyped();                                                     // when the last key or click came
void pressin(QWindow *window, QChar character, int held = 0);        // no release; held: ms since lasttyped()
void press(Control &control, int code, int flags = 0);               // Shift 1, Ctrl 2
void click(Control &control, int x = -1, int y = -1, Qt::MouseButton button = Qt::LeftButton); // units; -1 = middle
void doubleclick(Control &control, int x, int y);    // the second click hits what is there by then
void clickagain(int pause = 100);                    // on the same spot, whatever is there by then; milliseconds
void drag(Control &control, QPoint from, QPoint to); // units, with the left button
