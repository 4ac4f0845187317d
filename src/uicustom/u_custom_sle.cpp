/*
 * Selects the text in a posted call once the focus has arrived, and replaces Enter by a Tab
 * keystroke that moves on.
 */
#include "uicustom/u_custom_sle.h"

u_custom_sle::u_custom_sle(ControlOwner *owner, const Design &design) : anchored(owner, design.orelse(480, 72, 10))
{
    setautohscroll(false);
}

int u_custom_sle::getfocus()
{
    post(this, [this] { selecttext(1, int(text().size())); }); // a click sets the caret first
    return 0;
}

int u_custom_sle::keydown(int key, int)
{
    if (key != EnterKey)
        return 0;
    gnv_ext_fun.of_sendkey(TabKey);
    return 1;
}
