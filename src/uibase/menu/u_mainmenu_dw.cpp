/*
 * Draws the top level of a menu as a row of texts on a picture strip and turns mouse events into
 * opening, switching and closing their popups. The base class builds the popups and hides them
 * again. of_getitemrect() is the single source of geometry: painting, hit testing, popup placement
 * and the bar's width use it. ii_currentitem is nonzero while the bar is active, and only then
 * does moving the mouse switch entries.
 */
#include "uibase/menu/u_mainmenu_dw.h"

#include "platform/ui/colour.h"
#include "platform/ui/picture.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"

namespace
{
constexpr int striptop = 12, stripheight = 34, spacing = 26, overhang = 5; // pixels; overhang beside a text
}

u_mainmenu_dw::u_mainmenu_dw(ControlOwner *owner, const Design &design) :
    u_menulevel(owner, design.orelse(2619, 1616, 0))
{
    settextsize(-10);
}

int u_mainmenu_dw::of_setmenu(Window *window, MenuItem *menu)
{
    if (of_build(window, menu) < 0)
        return -1;
    setwidth(qMax(width(), xpixtounit(of_getitemrect(im_menu.of_count()).right() + ii_left)));
    return 1;
}

QRect u_mainmenu_dw::of_getitemrect(int index) const
{
    const auto width = [this](int entry) { return widget()->fontMetrics().horizontalAdvance(im_menu.of_text(entry)); };
    // With texts 40 and 30 pixels wide, the second text begins at 10 + 40 + 26 = 76 and its
    // rectangle at 71, 40 wide. The 16 pixels between the two rectangles belong to no entry.
    int left = ii_left;
    for (int before = 1; before < index; ++before)
        left += width(before) + spacing;
    return {left - overhang, striptop, width(index) + 2 * overhang, stripheight};
}

// A command becomes current too, so that moving the mouse can open the next entry.
void u_mainmenu_dw::enter(int index)
{
    of_closecurrentitem();
    const QRect entry = of_getitemrect(index);
    of_popupitem(index, x() + xpixtounit(entry.left()), y() + ypixtounit(entry.bottom()));
    // of_show() sets this only when it shows a popup, so a command needs it set here.
    ii_currentitem = index;
    widget()->update();
}

int u_mainmenu_dw::ue_closemenu()
{
    of_closecurrentitem();
    return 0;
}

int u_mainmenu_dw::mousemove(int, int x, int y)
{
    const int index = of_itemat(x, y);
    if (ii_currentitem != 0 && index != ii_currentitem && im_menu.of_isenabled(index))
        enter(index);
    return 0;
}

int u_mainmenu_dw::mouseup(int, int x, int y)
{
    // Remembered before closing resets it to 0; a second click on the open entry then only closes
    // it.
    const int index = of_itemat(x, y), before = ii_currentitem;
    of_closecurrentitem();
    if (!im_menu.of_isgroup(index))
        im_menu.of_run(index);
    else if (index != before && im_menu.of_isenabled(index))
        enter(index);
    return 0;
}

int u_mainmenu_dw::paint(QPainter &painter)
{
    painter.drawPixmap(0, 0, loadpicture("backface.bmp", widget()->size()));
    painter.drawPixmap(0, striptop, widget()->width(), stripheight, loadpicture("mbar.bmp"));
    for (int index = 1; index <= im_menu.of_count(); ++index) {
        const int colour = index == ii_currentitem ? il_focus_color : il_nomal_color;
        painter.setPen(im_menu.of_isenabled(index) ? textcolour(colour) : theme::frame.darker(115));
        painter.drawText(of_getitemrect(index), Qt::AlignCenter, im_menu.of_text(index));
    }
    return 0;
}
