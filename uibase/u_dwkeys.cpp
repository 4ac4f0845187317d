// The keyboard in a grid: from cell to cell, and behind the last one into a new row.

#include "uibase/u_dw.h"

#include "platform/ui/keyboard.h"

namespace
{
enum KeyCode { Tab = 9, Enter = 13, Shift = 16, Left = 37, Right = 39, Down = 40 };

void previouscell()
{
    sendkey(Shift, 0);
    sendkey(Tab, 0);
    sendkey(Tab, 2);
    sendkey(Shift, 2);
}
}

int u_dw::of_setentertotab(bool on)
{
    ib_entertotab = on;
    return 1;
}

// Appends a row where the keys may do that. False when the typed text is refused.
bool u_dw::appendrow()
{
    if (!i_b_auto_addrow_when_downarrow || getrow() != rowcount() || describe("grid.readonly") == "yes")
        return true;
    if (accepttext() == -1)
        return false;
    if (getrow() == rowcount()) // still the last one
        insertrow(0);
    return true;
}

int u_dw::keydown(int key, int flags)
{
    if (!flags) {
        const int length = int(gettext().size());
        const bool whole = selectedlength() == length; // as on entering the cell
        const bool lastcell = nextcell({getrow(), getcolumn()}, true).row == 0;
        if (key == Left && (whole || position() == 1)) {
            previouscell();
            return 1;
        }
        if ((key == Right && (whole || position() > length)) || (key == Enter && ib_entertotab)) {
            if (!lastcell || appendrow())
                sendkey(Tab);
            return 1;
        }
        if (key == Enter)
            return 0;
        if (key == Down && getrow() == rowcount() && i_b_auto_addrow_when_downarrow) {
            if (appendrow() && getrow() < rowcount())
                moveto(rowcount(), nextcell({rowcount(), 0}, true).column);
            return 1;
        }
    }
    tell("keyup", &u_dw::keyup, key, flags);
    return 0;
}
