#pragma once

// Begins to raise keydown, getfocus and losefocus on controls, and to keep what the
// user does in one order with posted calls.
void watchinput();

// Keeps what has been typed until now for the dialog that is about to open.
void takeuptyped();
