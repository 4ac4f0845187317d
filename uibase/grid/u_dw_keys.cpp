// The keyboard in a grid: from cell to cell, and behind the last one into a new row.

#include "uibase/grid/u_dw.h"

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

// Begins a row behind the last one where the keys may do that. False leaves the key
// to others; a typed text that is refused uses it up.
bool u_dw::beginrow()
{
    if (!i_b_auto_addrow_when_downarrow || getrow() != rowcount() || isreadonly())
        return false;
    if (accepttext() == -1)
        return true;
    if (getrow() != rowcount()) // a handler has added one
        return false;
    const int row = insertrow(0);
    moveto(row, nextcell({row, 0}, true).column);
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
            if (!lastcell || !beginrow())
                sendkey(Tab);
            return 1;
        }
        if (key == Enter)
            return 0;
        if (key == Down && beginrow())
            return 1;
    }
    tell("keyup", &u_dw::keyup, key, flags);
    return 0;
}
