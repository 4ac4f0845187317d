#pragma once

#include "platform/ui/menu.h"

#include <functional>

class u_dw;

// The menu that the right button opens on a grid. The grid enables what it can do at the moment.
class m_dw_pop : public Menu
{
    Q_OBJECT

    class command : public MenuItem
    {
    public:
        command(const MenuDesign &design, std::function<int()> action) :
            MenuItem(design), action_(std::move(action)) { }
        int clicked() override { return action_(); }

    private:
        std::function<int()> action_;
    };

public:
    explicit m_dw_pop(u_dw &parent);

    u_dw &iw_parentdw; // whose menu it is
    MenuItem m_data{{.name = "m_data", .text = "数据[&D]", .microhelp = "数据处理"}};
    MenuItem m_find{{.name = "m_find", .text = "查找[&F]", .microhelp = "数据查找", .enabled = false}};
    MenuItem m_export{{.name = "m_export", .text = "导出[&E]", .microhelp = "导入数据", .enabled = false}};
    command m_print, m_colset, m_printtitleset, m_copy, m_paste;
    command m_pastewithdetail; // header grids enable it
    command m_pastefromexcel;
};
