#pragma once

#include "platform/ui/window.h"

// Begins to raise keydown, getfocus and losefocus on controls, and to keep what the
// user does in one order with posted calls.
void watchinput();

// Keeps what has been typed until now for the dialog that is about to open.
void takeuptyped();

// Lives as long as a message box. Nobody who types on has read the box: until the
// first pause the strokes wait for the window behind it, and go on there once the box
// has closed. They end with that window.
class TypingBehind
{
public:
    TypingBehind();
    TypingBehind(const TypingBehind &) = delete;
    ~TypingBehind();

private:
    QPointer<Window> behind_;
    int outer_; // the event loop of the box around this one
};

// The user has paused, whatever the clock says; for tests.
void pausetyping();
