/*
 * Fills a list view with the items of one menu group and turns clicks and keys into running an
 * item or popping up its submenu. The list is emptied before it is filled in menu order, so an
 * entry's number is also its number in im_menu. Clicks and keys meet in choose().
 */
#include "uibase/menu/u_panel_menu_lv.h"

#include "platform/ui/application.h"
#include "platform/ui/picture.h"
#include "platform/ui/window.h"

u_panel_menu_lv::u_panel_menu_lv(ControlOwner *owner, const Design &design) :
    ListView(owner, design.orelse(1920, 1248, 20))
{
    setvisible(false);
    setborder(0);
    setunderlinehot(true);
}

int u_panel_menu_lv::of_setmenu(MenuItem *group)
{
    if (!group)
        return -1;
    im_menu = {*group, n_menuitems::WithSeparators};
    deleteitems();
    // Every item adds a picture below, so old ones would pile up with each new menu.
    deletelargepictures();
    for (int index = 1; index <= im_menu.of_count(); ++index) {
        MenuItem *item = im_menu.of_item(index);
        const Entry entry = of_getentry(*item, im_menu.of_text(index));
        additem(entry.label, addlargepicture(resolvepicture(entry.picture).isEmpty() ? is_defpic : entry.picture),
                entry.note);
        const auto follow = [this, index] { setitemenabled(index, im_menu.of_isenabled(index)); };
        connect(item, &MenuItem::changed, this, follow);
        // The signal reports only later changes; this sets the state at the start.
        follow();
    }
    return 1;
}

u_panel_menu_lv::Entry u_panel_menu_lv::of_getentry(const MenuItem &item, const QString &text) const
{
    return {text, item.toolbaritemname()};
}

int u_panel_menu_lv::of_setsupportescapekey(bool on)
{
    ib_supportescapekey = on;
    return 1;
}

void u_panel_menu_lv::choose(int index, std::optional<QPoint> place)
{
    if (!im_menu.of_isgroup(index))
        im_menu.of_run(index);
    else if (im_menu.of_isenabled(index))
        im_menu.of_item(index)->popmenu(place);
}

int u_panel_menu_lv::clicked(int index)
{
    choose(index, {});
    return 0;
}

int u_panel_menu_lv::key(int key, int)
{
    const int index = selectedindex();
    if (key == EnterKey || key == SpaceKey) {
        // Posted so that the key event is over before a command or menu starts. A popup opened by
        // key appears at the middle of its entry, not wherever the mouse happens to be.
        post(this, [this, index] { choose(index, widget()->mapToGlobal(itemrect(index).center())); });
        return 1;
    }
    if (key == EscapeKey && ib_supportescapekey) {
        raiseevent(parentwindow(), "pfc_exit");
        return 1;
    }
    // An entry begins its row if it lies no further right than the first entry. With nothing
    // selected, Left leaves the list as well.
    if (key == LeftKey && (index <= 1 || itemrect(index).left() <= itemrect(1).left())) {
        emit leftedge();
        return 1;
    }
    return 0;
}
