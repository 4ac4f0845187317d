/*
 * Tests a panel that shows the top entries of a menu as titles and the entries of the current
 * group in a list beside them. The fixture opens a window with the panel, and shown() collects the
 * labels of the lists on view while ran() tells which commands ran. Mouse, keyboard, closing, and
 * the replacement or deletion of menu entries are each tried on that setup.
 */
#include "uibase/menu/u_panel_menu.h"

#include "platform/ui/opencontrol.h"
#include "tests/uibase/menu/menu.h"

namespace
{
struct Form : Window {
    Form() : Window({.width = 3675, .height = 2400, .windowtype = WindowType::Popup}) { }
    u_panel_menu panel{this};
};

class Panel : public ShownMenu
{
protected:
    Panel()
    {
        openwindow(form);
        EXPECT_EQ(panel.of_setmenu(&menu), 1);
        idle();
    }

    // The entries of the lists that can be seen.
    QString shown() const
    {
        QStringList labels;
        for (Control *control : form.controls())
            if (auto *list = qobject_cast<ListView *>(control); list && list->widget()->isVisible())
                for (int index = 1; index <= list->totalitems(); ++index)
                    labels.append(list->label(index));
        return labels.join(' ');
    }

    Form &form = *new Form;
    u_panel_menu &panel = form.panel;
};
}

TEST_F(Panel, ShowsOneGroupAndRunsWhatIsClicked)
{
    // The first group is open from the start. Hidden entries are left out, grey ones stay, and the
    // label loses the ampersand that marks a shortcut, while the log below keeps the raw text.
    EXPECT_EQ(shown(), "开单 退货 R&D's 发票");
    u_panel_menu_lv &list = *panel.of_getlist();
    EXPECT_EQ(list.largepicture(1), list.is_defpic);
    for (int index : {1, 2, 3})
        clickat(list, list.itemrect(index));
    // A click on the empty space below the entries must run nothing. Entry 2 of the loop is grey,
    // so two of the three clicks before it count.
    click(list, -1, list.height() - 10);
    EXPECT_EQ(ran(), "开单 &R&D's");

    const struct {
        int title;
        // Each click starts from what the previous one left. Title 2 is grey and changes nothing.
        // Title 3 is a command: it empties the list and runs, does not run again while it is
        // current, and runs once more after title 4 was chosen in between.
        QString shown, ran;
    } clicks[] = {{2, "开单 退货 R&D's 发票", ""}, {3, "", "退出"}, {3, "", ""}, {4, "库存", ""}, {3, "", "退出"}};
    for (const auto &c : clicks) {
        clickat(panel, panel.of_gethotarea(c.title));
        EXPECT_EQ(shown(), c.shown) << c.title;
        EXPECT_EQ(ran(), c.ran) << c.title;
    }
    const QRect longest = panel.of_gethotarea(4);
    EXPECT_GE(longest.width(), panel.widget()->fontMetrics().horizontalAdvance(menu.item().last()->text()));
    EXPECT_LT(longest.right(), list.widget()->x());
}

TEST_F(Panel, WorksWithKeys)
{
    press(panel, DownKey); // past the grey title to the command, which waits
    EXPECT_EQ(ran(), "");
    type("\r");
    EXPECT_EQ(ran(), "退出");
    press(panel, DownKey);
    // The first Enter goes into the list of the title, the second runs its entry.
    type("\r\r");
    EXPECT_EQ(ran(), "库存");
    press(*panel.of_getlist(), LeftKey);
    EXPECT_TRUE(panel.widget()->hasFocus());
    // From the last title the key goes round to the first.
    press(panel, DownKey);
    EXPECT_EQ(panel.of_getgroup(), 1);
}

TEST_F(Panel, ClosesItsListsWhenItCloses)
{
    const auto before = form.controls();
    // A panel adds list controls to its window besides itself, so closing it has to take those
    // away too. Comparing the whole list of controls shows any that stays.
    auto *second = opencontrol<u_panel_menu>(form);
    EXPECT_EQ(second->of_setmenu(&menu), 1);
    EXPECT_EQ(form.closeuserobject(second), 1);
    EXPECT_EQ(form.controls(), before);
    idle();
}

TEST_F(Panel, CanReplaceItsMenuAndOutlivesItsItems)
{
    EXPECT_EQ(panel.of_setmenu("m_nowhere"), -1);
    EXPECT_EQ(panel.of_setmenu(nullptr), -1);
    // The entry is deleted while the list still shows it; a click on its old place must not reach
    // the dead object.
    delete sales.item().first();
    clickat(*panel.of_getlist(), panel.of_getlist()->itemrect(1));
    EXPECT_EQ(ran(), "");

    // The panel can also take a class name and have the menu created by this factory. The factory
    // captures the fixture because add() ties the new entries to its log.
    registerclass("m_small", [this] {
        auto *small = new Menu;
        add(add(*small, {.text = "款项"}), {.text = "收款"});
        return small;
    });
    EXPECT_EQ(panel.of_setmenu("m_small"), 1);
    EXPECT_EQ(shown(), "收款");
}
