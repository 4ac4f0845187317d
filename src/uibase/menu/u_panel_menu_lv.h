#pragma once

#include "platform/controls/listview.h"
#include "uibase/menu/n_menuitems.h"

// The items of one group of a menu as large pictures. A click, Enter or the space bar runs an item, or pops up the
// items below it. The list starts hidden.
class u_panel_menu_lv : public ListView
{
    Q_OBJECT
public:
    explicit u_panel_menu_lv(ControlOwner *owner, const Design &design = {});

    QString is_defpic = "图形资源\\32\\电脑1.bmp"; // for an item whose picture is missing

    int of_setmenu(MenuItem *group);     // replaces what it showed; -1 for null
    int of_setsupportescapekey(bool on); // Esc raises the window's pfc_exit; on by default

    int clicked(int index) override;
    int key(int key, int flags) override;

signals:
    void leftedge(); // the user has pressed Left on an entry that begins its row

protected:
    struct Entry {
        QString label, picture, note = {};
    };
    virtual Entry of_getentry(const MenuItem &item, const QString &text) const; // how the item is shown

private:
    void choose(int index, std::optional<QPoint> place);

    n_menuitems im_menu;
    bool ib_supportescapekey = true;
};
