/*
 * Ties menu commands to buttons by name. Registration stores the pair and gives the button its
 * menu and name. After that, enabling from either side goes through u_m_custom::of_setenabled, and
 * a button's click comes back through pfc_eventbylinkcmd to run the command.
 */
#include "uiextend/u_m_custom.h"

bool u_m_custom::of_registercmd(u_custom_cb_link_menu *button, const QString &name)
{
    if (isinvalid(button))
        return false;
    // Stored in capitals because of_setenabled looks it up with an exact comparison.
    i_cmd_link.append({button, name.toUpper()});
    return button->of_link_menu(this, name.toUpper());
}

MenuItem *u_m_custom::of_localmenubystrname(const MenuItem &group, const QString &name)
{
    if (name.isEmpty()) // separators have no name
        return nullptr;
    for (MenuItem *item : group.item()) {
        // An item with items below it is a group: its own name never matches, but its items are
        // searched before its next sibling.
        if (item->item().isEmpty() && item->name().compare(name, Qt::CaseInsensitive) == 0)
            return item;
        if (MenuItem *below = of_localmenubystrname(*item, name))
            return below;
    }
    return nullptr;
}

bool u_m_custom::of_setenabled(const QString &name, bool enabled)
{
    MenuItem *command = of_getmenubystrname(name);
    if (!command)
        return false;
    command->setenabled(enabled);
    const auto link = std::ranges::find(i_cmd_link, name.toUpper(), &Link::name);
    if (link == i_cmd_link.end())
        return true;
    if (isinvalid(link->button))
        return false;
    // This must not be the button's of_setenabled, which would call this function again without
    // end.
    link->button->setenabled(enabled);
    return true;
}

int u_m_custom::pfc_eventbylinkcmd(u_custom_cb_link_menu *button)
{
    const auto link = std::ranges::find_if(
        i_cmd_link, [button](const Link &each) { return each.button == button && !each.name.isEmpty(); });
    MenuItem *command = link == i_cmd_link.end() ? nullptr : of_getmenubystrname(link->name);
    return command && command->enabled() ? command->clicked() : 0;
}

bool u_custom_cb_link_menu::of_link_menu(u_m_custom *menu, const QString &name)
{
    if (!menu)
        return false;
    im_linkmenu = menu;
    i_s_menu_item_name = name;
    return true;
}

void u_custom_cb_link_menu::of_setenabled(bool enabled)
{
    if (im_linkmenu)
        im_linkmenu->of_setenabled(i_s_menu_item_name, enabled);
    else
        setenabled(enabled);
}
