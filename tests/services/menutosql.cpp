/*
 * Passes small menus to f_menutosql and checks which rows it leaves in p_privilege and which
 * grants survive in p_user_privilege. The second call gets a changed menu on top of the rows of
 * the first, so it shows that items are matched by their path of names and not by position.
 */
#include "services/menutosql.h"

#include "platform/ui/menu.h"
#include "tests/company.h"

class MenuCatalogue : public CompanyTest
{
protected:
    MenuCatalogue() { run("delete from p_privilege"); } // the rows of the program's own menus

    // A menu of two levels: "m_goods:m_stock m_count|m_money:m_pay".
    static std::unique_ptr<Menu> menu(const QString &groups)
    {
        // An item named "-" also gets the text "-"; other items lose the first two characters, so
        // m_stock reads "stock".
        auto menu = std::make_unique<Menu>(MenuDesign{.name = "m_main"});
        for (const QString &group : groups.split('|')) {
            auto *item = new MenuItem({.name = group.section(':', 0, 0), .text = "组"});
            menu->additem(item);
            for (const QString &name : group.section(':', 1).split(' '))
                item->additem(new MenuItem({.name = name, .text = name == "-" ? "-" : name.mid(2)}));
        }
        return menu;
    }

    static QString catalogue() { return rows("select itemid, itemname from p_privilege order by itemid"); }
};

TEST_F(MenuCatalogue, KeepsGrantsWhileTheMenuChanges)
{
    EXPECT_EQ(f_menutosql(*menu("m_goods:m_stock - m_count|m_money:m_pay"), "程序", "01"), "");
    // Each level adds two digits to the id. The "-" gets no row and no number, so m_count is
    // 010102.
    EXPECT_EQ(catalogue(),
              "01 m_main\n"
              "0101 m_main.m_goods\n0101"
              "01 m_main.m_goods.m_stock\n010102 m_main.m_goods.m_count\n"
              "0102 m_main.m_money\n010201 m_main.m_money.m_pay");
    run("insert into p_privilege (itemid, rootitemid, itemname) values ('0201', '02', 'm_report.m_stock')");
    run("insert into p_user_privilege (yhdm, itemid) values ('01', '010101'), ('01', '010102'), ('01', '0201')");

    // One item was removed, others were added, and the groups have changed places.
    EXPECT_EQ(f_menutosql(*menu("m_money:m_new m_pay|m_goods:m_add m_count m_more"), "程序", "01"), "");
    // m_new comes first in its group but gets 010202, as m_pay keeps 010201. m_add takes 010101,
    // which m_stock left free.
    EXPECT_EQ(catalogue(),
              "01 m_main\n"
              "0101 m_main.m_goods\n010101 m_main.m_goods.m_add\n"
              "010102 m_main.m_goods.m_count\n010103 m_main.m_goods.m_more\n"
              "0102 m_main.m_money\n010201 m_main.m_money.m_pay\n010202 m_main.m_money.m_new\n"
              "0201 m_report.m_stock");
    // The grant of 010101 went with m_stock; otherwise the user would now hold m_add, which has
    // the same id.
    EXPECT_EQ(rows("select itemid from p_user_privilege order by itemid"), "010102\n0201");
}
