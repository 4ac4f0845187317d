#pragma once

#include "platform/sql/longwait.h"

#include <QString>

// A text in the middle of the window that the user works in, while the program is busy. It is on the screen when the
// call returns; a second text replaces it, and message boxes open above it.
void showwait(const QString &text);
void closewait();

// Turns the mouse pointer into "wait" while it exists: for work that is mostly too short for a text.
struct WaitingPointer {
    WaitingPointer();
    WaitingPointer(const WaitingPointer &) = delete;
    ~WaitingPointer();
};

// For LongWait::hook: shows the waiting pointer, and later the text, unless there is one already.
void showlongwait(LongWait::Length length, const QString &text);
