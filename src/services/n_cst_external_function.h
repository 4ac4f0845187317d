#pragma once

#include "platform/system/process.h"
#include "platform/ui/colour.h"
#include "platform/ui/keyboard.h"
#include "platform/ui/window.h"

// What windows ask of the desktop.
class n_cst_external_function
{
public:
    bool of_alreadyrun() const { return alreadyrunning(QStringLiteral("program")); } // by the same user

    // Sends a keystroke to the control with the focus once the current event is over; or
    // only the press (0) or the release (2) of the key.
    void of_sendkey(int key) const { sendkey(key); }
    void of_sendkey(int key, int part) const { sendkey(key, part); }

    int of_setparent(Control *child, Control *parent) const { return child->parentwindow()->setparent(child, parent); }
    int of_getsyscolor(int index) const { return getsyscolor(index); }
    int of_getsystemmetrics(int index) const { return index == 21 ? 16 : 0; } // 21: a scroll bar's arrow, in pixels
};
