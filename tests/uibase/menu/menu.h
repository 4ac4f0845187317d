/*
 * Builds a menu whose entries log themselves when chosen, as the base for fixtures that test menu
 * controls. The constructor fills the menu through add(), which returns the new entry so that
 * calls can be nested to build submenus. A command appends its raw text to a shared log, and ran()
 * hands that log over and empties it, so one check never sees what an earlier one ran.
 */
#pragma once

#include "platform/ui/lifecycle.h"
#include "platform/ui/menu.h"
#include "platform/value/units.h"
#include "tests/user.h"
#include "uibase/uibase.h"

// The fixture for controls that show a menu, with a menu that has everything they must cope with. It logs the commands
// that run.
class ShownMenu : public testing::Test
{
protected:
    struct Command : MenuItem {
        Command(const MenuDesign &design, QStringList &log) : MenuItem(design), ran(log) { }
        int clicked() override { return ran.append(text()), 0; }
        QStringList &ran;
    };

    ShownMenu()
    {
        registeruibase();
        add(menu, {.text = "隐藏", .visible = false});
        add(sales, {.text = "开单"});
        add(sales, {.text = "作废", .visible = false});
        add(sales, {.text = "退货", .enabled = false});
        add(sales, {.text = "&R&D's"});
        add(add(sales, {.text = "发票"}), {.text = "销售发票"});
        add(add(menu, {.text = "仓库", .enabled = false}), {.text = "盘点"});
        add(menu, {.text = "退出"});
        add(add(menu, {.text = "很长很长很长很长的查询"}), {.text = "库存"});
    }
    ~ShownMenu() override { Lifecycle::deleteall(); }

    MenuItem &add(MenuItem &group, const MenuDesign &design)
    {
        auto *item = new Command(design, log);
        group.additem(item);
        return *item;
    }
    QString ran() { return std::exchange(log, {}).join(' '); }
    static void clickat(Control &control, const QRect &place)
    {
        click(control, xpixtounit(place.center().x()), ypixtounit(place.center().y()));
    }

    QStringList log;
    Menu menu;
    // Declared after log and menu because add() uses both. It is initialised before the
    // constructor body runs, which makes 销售 the first entry of the menu.
    MenuItem &sales = add(menu, {.text = "销售"});
};
