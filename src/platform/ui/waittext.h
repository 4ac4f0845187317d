#pragma once

#include "platform/sql/longwait.h"

#include <QString>

// A text in the middle of the window that the user works in, while the program is
// busy. It stands when the call returns, a second text replaces it, message boxes
// lie above it.
void showwait(const QString &text);
void closewait();

// The pointer says "wait" as long as it lives: for work that is mostly too short for a text.
struct WaitingPointer {
    WaitingPointer();
    WaitingPointer(const WaitingPointer &) = delete;
    ~WaitingPointer();
};

// While somebody waits: the pointer, and later a text, unless one stands already.
void showlongwait(LongWait::Length length, const QString &text);
