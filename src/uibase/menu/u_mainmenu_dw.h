#pragma once

#include "uibase/menu/u_popupmenu_dw.h"

// A menu as a bar on a picture, for a window that has no menu bar. A click on an entry shows its popup or runs it;
// while an entry is current, moving the mouse over another makes that the current one. A second click, or one beside
// the entries, closes the popup.
class u_mainmenu_dw : public u_menulevel
{
    Q_OBJECT
public:
    explicit u_mainmenu_dw(ControlOwner *owner, const Design &design = {});

    // `window` is the one that the bar is on. The bar gets wider if its entries need it.
    int of_setmenu(Window *window, MenuItem *menu);
    int of_popupitem(int index, int x, int y) { return of_show(index, x, y); }
    QRect of_getitemrect(int index) const override;

    int ue_closemenu() override;
    int mousemove(int flags, int x, int y) override;
    int mouseup(int flags, int x, int y) override;
    int paint(QPainter &painter) override;

protected:
    int ii_left = 10;                                      // of the first entry, in pixels
    int il_nomal_color = 16777215, il_focus_color = 65535; // of an entry, and of the current one

private:
    void enter(int index);
};
