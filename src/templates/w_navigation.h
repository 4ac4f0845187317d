#pragma once

#include "templates/w_master.h"
#include "uibase/menu/u_panel_menu.h"

// The functions of one group as cards. An entry has the picture in pic\nav that is named after its window, a group of
// entries the picture of its first entry.
class u_navigation_lv : public u_panel_menu_lv
{
    Q_OBJECT
public:
    explicit u_navigation_lv(ControlOwner *owner, const Design &design = {});

protected:
    Entry of_getentry(const MenuItem &item, const QString &text) const override;
};

// The panel in the program's look: the titles on a coloured bar, the cards beside it.
class u_navigation : public u_panel_menu
{
    Q_OBJECT
public:
    explicit u_navigation(ControlOwner *owner, const Design &design = {});

    int resize(int sizetype, int width, int height) override;
    int mousemove(int flags, int x, int y) override;
    int mouseleave() override;

protected:
    void of_paintground(QPainter &painter) override;
    void of_painttitle(QPainter &painter, int group) override;
    void of_placelist(u_panel_menu_lv &list) override;

private:
    QPixmap i_scene; // in the lower right corner; loaded again for each new height
};

// 业务菜单: shown after the login. Its entries are the menu bar's own items, so they need the same privileges.
class w_navigation : public w_master
{
    Q_OBJECT
public:
    w_navigation() : w_master({.title = "业务菜单", .width = 4600, .height = 2700}) { }

    u_navigation uo_panel{this};

    int pfc_open() override;
    int resize(int sizetype, int width, int height) override;

private:
    Menu m_panel{{.name = "m_panel"}};
};
