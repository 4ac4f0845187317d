#include "vantor_menu/menus.h"

#include "platform/ui/application.h"
#include "services/globals.h"
#include "vantor_menu/rows.h"

std::unique_ptr<m_jxc> makemenu(const QString &name, const QString &root, std::span<const row> rows)
{
    auto menu = std::make_unique<m_jxc>(name, root);
    QHash<QString, MenuItem *> groups{{"", menu.get()}};
    for (const row &each : rows) {
        const QString path = each.path;
        const qsizetype dot = path.lastIndexOf('.');
        const MenuDesign design{.name = path.mid(dot + 1),
                                .text = each.text,
                                .key = each.key,
                                .tag = each.tag,
                                .toolbaritemname = each.picture,
                                .toolbaritemdownname = each.downpicture};
        MenuItem *item = nullptr;
        if (each.opens) {
            const QString asked = each.way == row::free ? "" : menu->i_s_jxcroot;
            item = new m_window(design, {.window = each.opens, .sheet = each.way == row::sheet, .root = asked});
        } else {
            item = groups[path] = new MenuItem(design);
        }
        groups[path.first(qMax(qsizetype(0), dot))]->additem(item);
    }
    return menu;
}

void registermenus()
{
    registerclass(g_s_main_menu, [] { return makemainmenu().release(); });
    registerclass(g_s_report_menu, [] { return makereportmenu().release(); });
}
