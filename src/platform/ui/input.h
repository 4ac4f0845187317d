#pragma once

#include <QPoint>

// Begins to raise keydown, getfocus and losefocus on controls, and to keep the user's keys and clicks in order with
// posted calls, boxes and dialogs.
void watchinput();

bool isclick(QPoint pressed, QPoint released); // not a drag across the text; a click may move a little
