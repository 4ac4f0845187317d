/*
 * Drives a menu bar and its chain of popups with simulated mouse moves and clicks inside an open
 * window. The fixture puts the shared menu on the bar, and state() condenses the outcome into one
 * string: current entry, number of visible popups and commands run. The tests cover opening and
 * closing, the placing of popups near the window's edges, and the change to another menu.
 */
#include "uibase/menu/u_mainmenu_dw.h"

#include "tests/uibase/menu/menu.h"

namespace
{
struct Form : Window {
    Form() : Window({.width = 2619, .height = 1616, .windowtype = WindowType::Popup}) { }
    u_mainmenu_dw bar{this, {.width = 500}};
};

class MenuBar : public ShownMenu
{
protected:
    MenuBar()
    {
        // The separator and the hidden 作废 take neither an index nor a row. In the popup 退货 is
        // therefore entry 2 and 发票 entry 4, and its height is four rows of 24 plus 2.
        sales.additem(new MenuItem({.text = "-"}), sales.item().first());
        openwindow(form);
        EXPECT_EQ(bar.of_setmenu(&form, &menu), 1);
    }

    static void hover(u_menulevel &level, int index)
    {
        const QPoint centre = level.of_getitemrect(index).center();
        level.mousemove(0, xpixtounit(centre.x()), ypixtounit(centre.y()));
    }
    static void choose(u_menulevel &level, int index) { clickat(level, level.of_getitemrect(index)); }

    // The current entry, how many popups show, and what has run.
    QString state()
    {
        // The bar is itself a visible control of the form, hence the minus one. Reading the state
        // also empties the log, so a command shows up in one state only.
        const auto shown = std::ranges::count_if(form.controls(), &Control::visible) - 1;
        return QString("%1 %2 %3").arg(bar.of_getcurrentitem()).arg(shown).arg(ran()).trimmed();
    }

    Form &form = *new Form;
    u_mainmenu_dw &bar = form.bar;
};
}

TEST_F(MenuBar, OpensOneChainOfPopupsAndClosesItBeforeACommand)
{
    u_popupmenu_dw &popup = *bar.of_getpopup(1), &invoices = *popup.of_getpopup(4);
    const struct {
        void (*action)(u_menulevel &, int);
        u_menulevel &level;
        int index;
        // The steps build on each other, so their order matters. Hovering over the bar opens
        // nothing while it is closed, but moves along once a popup is open; choosing the open
        // entry again closes it.
        QString state;
    } steps[] = {
        {hover, bar, 1, "0 0"},    {choose, bar, 1, "1 1"},
        {choose, bar, 1, "0 0"},   {choose, bar, 2, "0 0"}, // grey
        {choose, bar, 4, "4 1"},                            // beyond the width of its design
        {hover, bar, 3, "3 0"},    {choose, bar, 3, "0 0 退出"},
        {choose, bar, 1, "1 1"},   {hover, popup, 4, "1 2"},
        {choose, popup, 4, "1 2"}, {hover, popup, 2, "1 1"},
        {choose, popup, 2, "1 1"}, // grey
        {hover, popup, 4, "1 2"},  {choose, invoices, 1, "0 0 销售发票"},
    };
    for (const auto &s : steps) {
        s.action(s.level, s.index);
        EXPECT_EQ(state(), s.state) << &s - steps;
    }
    EXPECT_EQ(popup.widget()->height(), 4 * 24 + 2);
}

TEST_F(MenuBar, KeepsPopupsInsideTheWindow)
{
    u_popupmenu_dw &popup = *bar.of_getpopup(1), &invoices = *popup.of_getpopup(4); // 837 × 104; its row is at y = 288
    const struct {
        // The child normally opens at the parent plus (846, 288). From 1500 it would end at 1500 +
        // 846 + 837 = 3183, past the width of 2619, so it goes to the left at 1500 - 837 = 663.
        // Its bottom would be at 1230 + 288 + 104 = 1622, past 1616, so it is raised to 1510.
        QPoint parent, child;
    } cases[] = {{{100, 100}, {946, 388}}, {{1500, 1230}, {663, 1510}}};
    for (const auto &c : cases) {
        popup.setpos(c.parent.x(), c.parent.y());
        EXPECT_EQ(popup.of_popupitem(4), 1);
        EXPECT_EQ(QPoint(invoices.x(), invoices.y()), c.child);
    }
    // At this width the child fits on neither side of its parent: 946 + 837 is too far right and
    // 100 - 837 is negative. It is then set against the right edge.
    form.setsize(1200, 1616);
    popup.setpos(100, 0);
    popup.of_popupitem(4);
    EXPECT_EQ(invoices.x() + invoices.width(), form.workspacewidth());
    // Entry 1 is a command without a submenu, which gives 0; entry 5 does not exist, which gives
    // -1.
    EXPECT_EQ(popup.of_popupitem(1), 0);
    EXPECT_EQ(popup.of_popupitem(5), -1);
}

TEST_F(MenuBar, CanReplaceItsMenu)
{
    Menu empty;
    EXPECT_EQ(bar.of_setmenu(&form, &empty), -1);
    EXPECT_EQ(bar.of_setmenu(nullptr, &menu), -1);
    // The refused calls must leave the old menu working. Its popup is opened here so that the next
    // of_setmenu has something to close.
    choose(bar, 1);
    EXPECT_EQ(bar.of_setmenu(&form, &sales), 1);
    EXPECT_EQ(state(), "0 0");
    // Among the entries of sales only 发票 has a submenu, so the bar and one popup are left. A
    // higher count would mean that popups of the old menu stayed behind.
    EXPECT_EQ(form.controls().size(), 2);
}
