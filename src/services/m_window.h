#pragma once

#include "platform/ui/menu.h"

// One of the two menus whose items are granted to users.
class m_jxc : public Menu
{
    Q_OBJECT
public:
    m_jxc(const QString &name, const QString &root) : Menu({.name = name, .text = name}), i_s_jxcroot(root) { }

    const QString i_s_jxcroot; // under which p_privilege lists its items: mainroot or reportroot
};

// What a menu item opens, and for whom.
struct Opens {
    QString window;    // its class
    bool sheet = true; // in the frame; otherwise a dialog or a window of its own
    QString root = {}; // the user needs the item's privilege under this root; "" lets everybody in
};

// A menu item that opens a window, or brings it forward if it is already open.
class m_window : public MenuItem
{
    Q_OBJECT
public:
    m_window(const MenuDesign &design, const Opens &opens) : MenuItem(design), i_opens(opens) { }

    const Opens &opens() const { return i_opens; }
    int clicked() override;

private:
    Opens i_opens;
};
