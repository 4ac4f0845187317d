// The keyboard in a grid: from cell to cell, and after the last one into a new row.

#include "uibase/grid/u_dw.h"

#include "platform/ui/keyboard.h"

// Begins a row after the last one if keys may do that here. False if not: the key then has its usual effect. True also
// if the typed text was refused.
bool u_dw::beginrow()
{
    if (!i_b_auto_addrow_when_downarrow || getrow() != rowcount() || isreadonly())
        return false;
    if (accepttext() == -1)
        return true;
    if (getrow() != rowcount()) // a handler has added one
        return false;
    const int row = insertrow(0);
    setitemstatus(row, 0, Primary, New); // not saved until edited: one key press too many may have begun it
    moveto(row, nextcell({row, 0}, true).column);
    return true;
}

int u_dw::keydown(int key, int flags)
{
    if (!flags) {
        const int length = int(gettext().size());
        const bool whole = selectedlength() == length; // as on entering the cell
        const bool lastcell = nextcell({getrow(), getcolumn()}, true).row == 0;
        if (key == LeftKey && (whole || position() == 1)) {
            previouscell();
            return 1;
        }
        if ((key == RightKey && (whole || position() > length)) || (key == EnterKey && ib_entertotab)) {
            if (lastcell && beginrow())
                return 1;
            if (lastcell && key == EnterKey && i_b_enter_stays)
                accepttext();
            else
                sendkey(TabKey);
            return 1;
        }
        if (key == EnterKey)
            return 0;
        if (key == DownKey && beginrow())
            return 1;
    }
    tell("keyup", &u_dw::keyup, key, flags);
    return 0;
}
