// The main menu as a bar with popups, and the report menu as a panel with its default look.
#include "gallery/pages.h"

#include "templates/w_master.h"
#include "uibase/menu/u_mainmenu_dw.h"
#include "uibase/menu/u_panel_menu.h"
#include "vantor_menu/menus.h"

namespace
{
class Sheet : public w_master
{
public:
    Sheet() : w_master({.title = "菜单条和菜单面板", .width = 4600, .height = 2700})
    {
        uo_panel.is_menu = "m_jxc_report";
    }

    int pfc_open() override { return uo_bar.of_setmenu(this, m_main.get()); }

private:
    const std::unique_ptr<Menu> m_main = makemainmenu();
    u_mainmenu_dw uo_bar{this, {.x = 40, .width = 3675, .height = 200}};
    u_panel_menu uo_panel{this, {.x = 40, .y = 220, .border = 1}};
};
}

Window *makemenus() { return new Sheet; }
