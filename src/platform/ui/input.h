#pragma once

#include <QPoint>

// Begins to raise keydown, getfocus and losefocus on controls, and to keep what the
// user does in one order with posted calls, boxes and dialogs.
void watchinput();

bool isclick(QPoint pressed, QPoint released); // in a text, else it was drawn over; no hand holds quite still
