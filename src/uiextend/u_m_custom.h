#pragma once

#include "platform/ui/menu.h"
#include "uicustom/u_custom_cb.h"

class u_custom_cb_link_menu;

// A menu whose commands have buttons on a window too. Commands are found by name, in any letter case. Neither side owns
// the other, and either may be deleted first.
//
//     menu.of_registercmd(&cb_save, "m_save");
//     menu.of_setenabled("m_save", false); // the command and its button
class u_m_custom : public Menu
{
    Q_OBJECT
public:
    using Menu::Menu;

    bool of_registercmd(u_custom_cb_link_menu *button, const QString &name); // false for a button that is gone
    // Also sets the first button registered for the command. False if there is no such command, or that button is gone.
    bool of_setenabled(const QString &name, bool enabled);

    // Null for none; a group is not a command.
    MenuItem *of_getmenubystrname(const QString &name) const { return of_localmenubystrname(*this, name); }
    static MenuItem *of_localmenubystrname(const MenuItem &group, const QString &name);

    // Runs the first command that the button is registered for, unless that is disabled.
    virtual int pfc_eventbylinkcmd(u_custom_cb_link_menu *button);

private:
    struct Link {
        QPointer<u_custom_cb_link_menu> button;
        QString name; // in capitals
    };
    QList<Link> i_cmd_link;
};

// The button for such a command. Without a menu it is a plain button.
class u_custom_cb_link_menu : public u_custom_cb
{
    Q_OBJECT
public:
    using u_custom_cb::u_custom_cb;

    bool of_link_menu(u_m_custom *menu, const QString &name); // called by of_registercmd; false for null
    void of_setenabled(bool enabled);                         // through the menu

    int clicked() override { return im_linkmenu ? im_linkmenu->pfc_eventbylinkcmd(this) : 0; }

private:
    QPointer<u_m_custom> im_linkmenu;
    QString i_s_menu_item_name;
};
