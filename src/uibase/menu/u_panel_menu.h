#pragma once

#include "uibase/chrome/u_base.h"
#include "uibase/menu/u_panel_menu_lv.h"

#include <memory>

// A menu as a panel: its top items are a column of titles, with the list of the open group beside it. A title without
// items of its own is a command. It runs when the title is opened, so a second click in a row does nothing.
//
// Up and Down move through the titles, Enter and Right into the list, Left back. Esc raises the window's pfc_exit.
class u_panel_menu : public u_base
{
    Q_OBJECT
public:
    explicit u_panel_menu(ControlOwner *owner, const Design &design = {});

    QString is_menu; // the class of the menu; shown automatically if the window's constructor sets it

    // Return 1, or -1 if there is no such menu. The first group is opened if it has a list.
    int of_setmenu(const QString &classname);
    int of_setmenu(MenuItem *menu);
    int of_setinit(bool inited);
    bool of_inited() const { return ib_inited; } // a menu is shown

    int of_opengroup(int group);               // like a click on its title; -1 if there is none or it is grey
    int of_getgroup() const { return ii_cpg; } // the open one, counted among the visible; 0 for none
    u_panel_menu_lv *of_getlist() const;       // the list of the open group; null for none
    QRect of_gethotarea(int group) const;      // in pixels

    virtual int pfc_main_menu_clicked(int /*group*/) { return 0; } // before another group opens

    int constructor() override;
    int destructor() override;
    int mousedown(int flags, int x, int y) override;
    int mousemove(int flags, int x, int y) override;
    int keydown(int key, int flags) override;
    int paint(QPainter &painter) override;

protected:
    // The look, for the constructors of descendants. Pixels; titles get wider for a longer text.
    int ii_m_x = 60, ii_m_y = 50, ii_m_iw = 70, ii_m_ih = 18, ii_m_ili = 16; // first title, size, gap
    int ii_font_size = 10;
    int il_m_color = 8421440, il_focus_color = 255, il_mouseover_color = 16711680;
    int ii_i_x = 200, ii_i_y = 80; // place of the lists
    bool ib_displaymouseover = true, ib_supportescapekey = true;
    int ii_fontbackpic_width = 80, ii_fontbackpic_height = 20;
    QString istr_mainpicnormal, istr_mainpicfocus; // behind the titles
    QString is_listclass = "u_panel_menu_lv";

    virtual void of_paintground(QPainter &painter);
    virtual void of_painttitle(QPainter &painter, int group);
    virtual void of_placelist(u_panel_menu_lv &list); // each time before it shows

    n_menuitems im_menu;
    int ii_mouseover = 0; // the title that the mouse was over last
    int ii_keyed = 0;     // the title that the arrow keys have reached

private:
    int groupat(int x, int y) const;
    void showgroup(int group);
    void step(int by);
    void closelists();

    std::unique_ptr<MenuItem> im_own;          // made from its class name
    QList<QPointer<u_panel_menu_lv>> iuo_pmlv; // by group; made when it first opens
    int ii_cpg = 0, ii_extra = 0;              // the open group; what the longest title needs beyond ii_m_iw
    bool ib_inited = false;
};
