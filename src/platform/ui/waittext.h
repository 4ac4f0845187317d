#pragma once

#include "platform/sql/serverwait.h"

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

// While the server keeps somebody waiting: the pointer, and later a text, unless one stands already.
void showserverwait(ServerWait::Length length);
