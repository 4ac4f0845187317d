#include "uiextend/u_custom_st_mouseinout.h"

#include "platform/value/units.h"

int u_custom_st_mouseinout::constructor()
{
    i_l_textcolor = textcolor();
    return u_custom_st::constructor();
}

int u_custom_st_mouseinout::hover(bool over)
{
    if (std::exchange(i_b_mousein, over) == over)
        return 0;
    return over ? mousein() : mouseout();
}

// While a mouse button is held, the mouse raises no enter and leave events. The widget is measured, as a long text is
// wider than its design.
int u_custom_st_mouseinout::mousemove(int, int x, int y)
{
    return hover(enabled() && widget()->rect().adjusted(0, 0, 1, 1).contains(unittoxpix(x), unittoypix(y)));
}

void u_custom_st_mouseinout::setenabled(bool enabled)
{
    u_custom_st::setenabled(enabled);
    hover(enabled && i_b_mousein);
}
