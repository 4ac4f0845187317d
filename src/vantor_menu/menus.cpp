/*
 * Turns tables of rows into menus and makes both menus available by name. It also answers where in
 * the main menu a new entry for a drop-down list can be made: wherenew finds the windows that keep
 * the list, and placeof searches the finished menu for them, so the answer follows the current
 * captions.
 */
#include "vantor_menu/menus.h"

#include "platform/ui/application.h"
#include "services/globals.h"
#include "vantor_menu/rows.h"

std::unique_ptr<m_jxc> makemenu(const QString &name, const QString &root, std::span<const row> rows)
{
    auto menu = std::make_unique<m_jxc>(name, root);
    // The empty path stands for the menu itself, so that top-level rows need no special case.
    QHash<QString, MenuItem *> groups{{"", menu.get()}};
    for (const row &each : rows) {
        const QString path = each.path;
        // Without a dot this is -1: mid(0) then takes the whole path as the name, and first(0)
        // below gives the empty path.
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
        // Only groups are entered in `groups`, so a row cannot be placed under a window.
        groups[path.first(qMax(qsizetype(0), dot))]->additem(item);
    }
    return menu;
}

// The windows in which users add entries to the drop-down lists.
static const std::pair<QString, QString> keepers[] = {
    {"d_spxx_hide", "w_spxx"},
    {"ddw_ck", "w_ckxx"},
    {"ddw_kh", "w_khxx"},
    {"ddw_gys", "w_gysxx"},
    {"ddw_khandgys_withnull", "w_khxx"},
    {"ddw_khandgys_withnull", "w_gysxx"},
    {"ddw_zy", "w_yhxx"},
    {"d_dict_normal", "w_dict_jxc"}, // items, accounts and other code lists
};

// As the user finds it in the main menu: 基础数据 → 商品基础信息
static QString placeof(const QString &window)
{
    // Looks exactly two levels deep, at windows directly within a top-level group, and takes the
    // first match.
    for (const MenuItem *group : m_jxc_main->item())
        for (const MenuItem *item : group->item())
            if (const auto *leaf = qobject_cast<const m_window *>(item); leaf && leaf->opens().window == window)
                return group->text() + " → " + leaf->text();
    return {};
}

static QString wherenew(const QString &list)
{
    QStringList places;
    // A list may have several keepers: ddw_khandgys_withnull yields two places, joined by "，或者 ".
    for (const auto &[kept, window] : keepers)
        if (kept == list && m_jxc_main)
            places.append(placeof(window));
    return places.join("，或者 ");
}

void registermenus()
{
    f_wherenew = wherenew;
    // release() hands the new menu over as a plain pointer, which whoever creates it by name must
    // own.
    registerclass(g_s_main_menu, [] { return makemainmenu().release(); });
    registerclass(g_s_report_menu, [] { return makereportmenu().release(); });
}
