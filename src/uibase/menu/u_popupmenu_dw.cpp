/*
 * Builds a tree of popups from a menu and opens, places and closes them level by level. of_build()
 * and of_setmenu() call each other down the menu, so the whole tree exists, hidden, before
 * anything is shown. A level has at most one current item. Closing travels down through
 * of_closecurrentitem(), while a chosen command travels up through ue_closemenu() along
 * idw_lastlevel.
 */
#include "uibase/menu/u_popupmenu_dw.h"

#include "platform/ui/application.h"
#include "platform/ui/opencontrol.h"
#include "platform/ui/picture.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"

namespace
{
constexpr int rowheight = 24, leastwidth = 183, textleft = 16, textright = 24; // pixels

// Where a popup begins along one axis: at `wished`, or `turned` if it does not fit there, or at the far edge.
int fitted(int wished, int turned, int size, int room)
{
    // With room 1000 and size 300, a wish of 600 stands. A wish of 800 gives `turned` if that is
    // 400, but 700 if it is -50.
    if (wished + size <= room)
        return wished;
    return turned >= 0 ? turned : qMax(0, room - size);
}
}

// --- a level --------------------------------------------------------------------------

int u_menulevel::of_build(Window *window, MenuItem *menu)
{
    // Checked before anything is torn down, so a refused menu leaves the old one in place.
    if (isinvalid(window) || isinvalid(menu) || menu->item().isEmpty())
        return -1;
    // Named with its class so that no override runs: only the old popups and the current item are
    // to go.
    u_menulevel::destructor();
    im_menu = {*menu, n_menuitems::WithoutSeparators};
    for (int index = 1; index <= im_menu.of_count(); ++index) {
        // Commands get a null entry, which keeps positions here equal to those in im_menu.
        idw_popup.append(im_menu.of_isgroup(index) ? opencontrol<u_popupmenu_dw>(*window) : nullptr);
        if (idw_popup.last())
            idw_popup.last()->of_setmenu(window, this, im_menu.of_item(index));
        connect(im_menu.of_item(index), &MenuItem::changed, widget(), qOverload<>(&QWidget::update));
    }
    widget()->update();
    return 1;
}

int u_menulevel::destructor()
{
    ii_currentitem = 0;
    // The list is emptied before the first popup closes, so code that runs meanwhile finds no
    // popup that is about to go.
    for (u_popupmenu_dw *popup : std::exchange(idw_popup, {}))
        if (popup)
            popup->parentwindow()->closeuserobject(popup);
    return 0;
}

u_popupmenu_dw *u_menulevel::of_getpopup(int index) const { return idw_popup.value(index - 1); }

int u_menulevel::of_itemat(int x, int y) const
{
    for (int index = 1; index <= im_menu.of_count(); ++index)
        if (of_getitemrect(index).contains(unittoxpix(x), unittoypix(y)))
            return index;
    return 0;
}

int u_menulevel::of_show(int index, int x, int y)
{
    if (index < 1 || index > im_menu.of_count())
        return -1;
    u_popupmenu_dw *popup = of_getpopup(index);
    // Returns before closing anything, so a popup already open stays. Callers that want it gone
    // close it themselves.
    if (!popup || !im_menu.of_isenabled(index))
        return 0;
    of_closecurrentitem();
    popup->setpos(x, y);
    popup->setvisible(true);
    popup->bringtotop();
    ii_currentitem = index;
    widget()->update();
    return 1;
}

int u_menulevel::of_closecurrentitem()
{
    if (ii_currentitem == 0)
        return 0;
    // The number is cleared first, then the popup closes its own descendants before it hides. On
    // the bar the current item may be a command, which has no popup.
    if (u_popupmenu_dw *popup = of_getpopup(std::exchange(ii_currentitem, 0))) {
        popup->of_closecurrentitem();
        popup->setvisible(false);
    }
    widget()->update();
    return 1;
}

// --- a popup --------------------------------------------------------------------------

u_popupmenu_dw::u_popupmenu_dw(ControlOwner *owner, const Design &design) :
    u_menulevel(owner, design.orelse(837, 788, 0))
{
    setvisible(false);
    settextsize(-10);
}

int u_popupmenu_dw::of_setmenu(Window *window, u_menulevel *lastlevel, MenuItem *menu)
{
    if (of_build(window, menu) < 0)
        return -1;
    idw_lastlevel = lastlevel;
    ii_row = 0;
    // A longest text of 150 pixels needs 16 + 150 + 24 = 190; one of 100 needs 140 and gets the
    // least width, 183. The 2 extra pixels of height are the margins above the first row and below
    // the last.
    const int needed = textleft + im_menu.of_widest(widget()->fontMetrics()) + textright;
    setsize(xpixtounit(qMax(leastwidth, needed)), ypixtounit(im_menu.of_count() * rowheight + 2));
    return 1;
}

QRect u_popupmenu_dw::of_getitemrect(int index) const
{
    return {0, 1 + (index - 1) * rowheight, widget()->width(), rowheight};
}

int u_popupmenu_dw::of_popupitem(int index)
{
    const u_popupmenu_dw *child = of_getpopup(index);
    if (!child)
        return of_show(index, 0, 0);
    const Window &window = *parentwindow();
    // The child opens to the right with its top at the row's top. Without room it goes to the
    // left, or upwards with its bottom at the row's bottom.
    const int top = y() + ypixtounit((index - 1) * rowheight), bottom = top + ypixtounit(rowheight);
    return of_show(index,
                   fitted(x() + width() + xpixtounit(2), x() - child->width(), child->width(), window.workspacewidth()),
                   fitted(top, bottom - child->height(), child->height(), window.workspaceheight()));
}

int u_popupmenu_dw::ue_closemenu()
{
    of_closecurrentitem();
    setvisible(false);
    if (idw_lastlevel)
        idw_lastlevel->ue_closemenu();
    return 1;
}

int u_popupmenu_dw::mousemove(int, int x, int y)
{
    const int row = of_itemat(x, y);
    // The row whose popup is open is left alone, or the popup would close and reopen at each
    // movement.
    if (row == 0 || row == ii_currentitem)
        return 0;
    ii_row = row;
    widget()->update();
    // Needed although of_show() closes too: for a command or a grey row that returns early, and
    // the popup of the row before would stay.
    of_closecurrentitem();
    of_popupitem(row);
    return 0;
}

int u_popupmenu_dw::mouseup(int, int x, int y)
{
    const int row = of_itemat(x, y);
    if (im_menu.of_isenabled(row) && !im_menu.of_isgroup(row)) {
        // Popups are only hidden here, not destroyed, so im_menu can still be used on the next
        // line.
        ue_closemenu();
        im_menu.of_run(row);
    }
    return 0;
}

int u_popupmenu_dw::paint(QPainter &painter)
{
    painter.fillRect(widget()->rect(), theme::chosen);
    for (int row = 1; row <= im_menu.of_count(); ++row) {
        const QRect place = of_getitemrect(row);
        painter.drawPixmap(place.adjusted(2, 1, -2, -1), loadpicture("mitem.bmp"));
        // ii_row keeps its value when the mouse goes on into a child popup, so the path to it
        // stays blue.
        painter.setPen(!im_menu.of_isenabled(row) ? theme::frame : row == ii_row ? QColor(Qt::blue) : theme::base);
        painter.drawText(place.adjusted(textleft, 0, 0, 0), Qt::AlignVCenter, im_menu.of_text(row));
        if (im_menu.of_isgroup(row))
            painter.drawPixmap(place.right() - 19, place.top() + 8, loadpicture("marrow.bmp"));
    }
    return 0;
}
