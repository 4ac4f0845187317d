/*
 * Turns the arrow keys on a button into steps of the Tab key, backwards for Left and Up.
 */
#include "uicustom/u_custom_cb.h"

int u_custom_cb::keydown(int key, int)
{
    constexpr int Tab = 9, Shift = 16, Left = 37, Up = 38, Right = 39, Down = 40;
    const bool held = iskeydown(Shift);
    switch (key) {
    case Left:
    case Up:
        gnv_ext_fun.of_sendkey(Shift, 0);
        gnv_ext_fun.of_sendkey(Tab);
        gnv_ext_fun.of_sendkey(Shift, 2);
        return 1;
    case Right:
    case Down:
        // A Shift still held would turn this Tab backwards, so it is let go and then pressed
        // again.
        if (held)
            gnv_ext_fun.of_sendkey(Shift, 2);
        gnv_ext_fun.of_sendkey(Tab);
        if (held)
            gnv_ext_fun.of_sendkey(Shift, 0);
        return 1;
    default:
        return 0;
    }
}
