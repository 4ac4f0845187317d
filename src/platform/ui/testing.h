#pragma once

#include "platform/ui/filedialog.h"
#include "platform/ui/messagebox.h"
#include "platform/ui/window.h"

class QWindow;

// Before the QApplication of a program that nobody watches: it needs no screen, and goes by none of
// the Qt settings that a desktop exports, such as style, scale and input method.
void withoutdesktop();

// For tests, which act as the user does. Between two strokes the program is idle:
// what is posted runs, and closed windows end.
void idle();
void type(Control &control, const QString &text);      // \b, \t, \r and \x1b are Backspace, Tab, Enter and Esc
void type(const QString &text);                        // where the focus is, such as in a message box
void typeahead(Control &control, const QString &text, int pace = 0); // faster than the program answers
void typeahead(const QString &text, int pace = 0);                   // in milliseconds a key; a scanner takes 5 to 40
int lasttyped(); // by the clock of keys and clicks, from which those held down are counted
void pressin(QWindow *window, QChar character, int held = 0); // milliseconds; whatever has the focus; no release
void press(Control &control, int code, int flags = 0);        // Shift 1, Ctrl 2
void click(Control &control, int x = -1, int y = -1, Qt::MouseButton button = Qt::LeftButton); // units; -1 = middle
void doubleclick(Control &control, int x, int y);    // the second click goes to what stands there by then
void clickagain(int pause = 100);                    // at the same spot, on what stands there by then; milliseconds
void drag(Control &control, QPoint from, QPoint to); // units, with the left button
