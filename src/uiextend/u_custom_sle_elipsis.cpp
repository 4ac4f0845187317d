/*
 * Puts a button inside the right end of an edit and keeps it there. The constructor event opens
 * the button on the parent window and points it back at the edit; of_set_elipsis then places it,
 * and does so again after a resize. A click arrives as the message wm_elipsis_click, which other()
 * passes to pfc_elipsis_click for descendants to override.
 */
#include "uiextend/u_custom_sle_elipsis.h"

#include "platform/ui/opencontrol.h"
#include "platform/value/units.h"

u_custom_sle_elipsis::u_custom_sle_elipsis(ControlOwner *owner, const Design &design) : u_custom_sle(owner, design)
{
    if (design.text.isNull())
        settext("省略号编辑框");
}

int u_custom_sle_elipsis::constructor()
{
    u_custom_sle::constructor();
    uo_elipsis_btn = opencontrol<u_custom_elipsis_btn>(*parentwindow());
    uo_elipsis_btn->i_edit = this;
    gnv_ext_fun.of_setparent(uo_elipsis_btn, this);
    of_set_elipsis();
    return 0;
}

int u_custom_sle_elipsis::destructor()
{
    parentwindow()->closeuserobject(uo_elipsis_btn);
    return 0;
}

void u_custom_sle_elipsis::of_set_elipsis()
{
    if (!uo_elipsis_btn)
        return;
    constexpr int inset = 2; // pixels, the edit's frame
    const int width = gnv_ext_fun.of_getsystemmetrics(21);
    const QSize shown = widget()->size();
    setrightmargin(width);
    // An edit of 200 by 24 pixels with a button 17 wide puts it at x 181, y 2, with height 20.
    uo_elipsis_btn->setpos(xpixtounit(shown.width() - width - inset), ypixtounit(inset));
    uo_elipsis_btn->setsize(xpixtounit(width), ypixtounit(shown.height() - 2 * inset));
}

void u_custom_sle_elipsis::setenabled(bool enable)
{
    // Compared before the base call, which may change what enabled() returns.
    const bool changes = enable != enabled();
    u_custom_sle::setenabled(enable);
    if (changes)
        pfc_enable(enable);
}

int u_custom_sle_elipsis::pfc_size(int sizetype, int width, int height)
{
    u_custom_sle::pfc_size(sizetype, width, height);
    of_set_elipsis();
    return 0;
}

int u_custom_sle_elipsis::other(int wparam, int lparam)
{
    return message.number == wm_elipsis_click ? pfc_elipsis_click() : u_custom_sle::other(wparam, lparam);
}
