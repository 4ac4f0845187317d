#pragma once

#include "uibase/chrome/u_base.h"
#include "uibase/menu/n_menuitems.h"

class u_popupmenu_dw;

// The base of the menu bar and its popups: the items of one level, and a popup for each that has items of its own,
// hidden until it is needed.
class u_menulevel : public u_base
{
    Q_OBJECT
public:
    using u_base::u_base;

    int of_closecurrentitem(); // hides the popups below this level; 0 when no item was current
    int of_getcurrentitem() const { return ii_currentitem; }
    u_popupmenu_dw *of_getpopup(int index) const;      // null for none
    virtual QRect of_getitemrect(int index) const = 0; // in pixels

    virtual int ue_closemenu() = 0; // a command has been chosen here or below

    int destructor() override;

protected:
    int of_build(Window *window, MenuItem *menu); // replaces what it had; -1 for a menu without items
    int of_show(int index, int x, int y);         // 1; 0 for a command or a grey item, -1 for no item
    int of_itemat(int x, int y) const;            // 0 for none

    n_menuitems im_menu;
    int ii_currentitem = 0;

private:
    QList<QPointer<u_popupmenu_dw>> idw_popup;
};

// One level of a menu as a list of rows. Moving the mouse over a row shows the level below it; a click on a command
// closes all levels and then runs it. It starts hidden.
class u_popupmenu_dw : public u_menulevel
{
    Q_OBJECT
public:
    explicit u_popupmenu_dw(ControlOwner *owner, const Design &design = {});

    // `lastlevel` is the level above, or null. The popup takes the size that its rows need.
    int of_setmenu(Window *window, u_menulevel *lastlevel, MenuItem *menu);
    int of_popupitem(int index); // beside its row, and inside the window
    QRect of_getitemrect(int index) const override;

    int ue_closemenu() override;
    int mousemove(int flags, int x, int y) override;
    int mouseup(int flags, int x, int y) override;
    int paint(QPainter &painter) override;

private:
    QPointer<u_menulevel> idw_lastlevel;
    int ii_row = 0; // the row that the mouse was over last
};
