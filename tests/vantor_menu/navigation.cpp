/*
 * Drives the navigation window by keyboard and mouse and checks that it opens the same functions
 * as the menus. The fixture registers the classes and sets the menu pointers before the frame
 * opens, then brings up the navigation window and the login. reach() goes from an entry through
 * its pop-up menu to the window that opens, and the tests compare its name with the one in the
 * menu tree. The last test moves the clock to see when the warning about an old date appears.
 */
#include "templates/w_navigation.h"

#include "platform/ui/lifecycle.h"
#include "platform/value/clock.h"
#include "platform/value/units.h"
#include "services/m_window.h"
#include "syskit/syskit.h"
#include "templates/templates.h"
#include "templates/w_mismdimain.h"
#include "tests/company.h"
#include "uibase/uibase.h"
#include "vantor_menu/menus.h"

#include <QMenu>
#include <QWindow>

class Navigation : public CompanyTest
{
protected:
    Navigation()
    {
        registeruibase();
        registertemplates();
        registersyskit();
        m_jxc_main = main.get();
        m_jxc_report = reports.get();
        openwindow("w_mismdimain");
        frame().wf_opensysmenu();
        frame().wf_showlogin();
        idle();
    }
    ~Navigation() override
    {
        // The menus are members and are destroyed after this body, so the windows that use them go
        // first.
        Lifecycle::deleteall();
        m_jxc_main = m_jxc_report = nullptr;
    }

    static w_mismdimain &frame() { return *static_cast<w_mismdimain *>(Frame::current()); }
    static u_panel_menu &panel() { return static_cast<w_navigation *>(findwindow("w_navigation"))->uo_panel; }

    // Presses Enter on an entry and on one in its pop-up menu. Closes the window that opens, and returns its name.
    static QString reach(int entry, int below)
    {
        if (!frame().widget()->windowHandle()->isActive()) // without a desktop a menu keeps the keys
            frame().widget()->windowHandle()->requestActivate();
        panel().of_getlist()->selectitem(entry);
        // The pop-up menu holds up press() with an event loop of its own, so the choice has to
        // come from a timer that fires inside it. For an entry without a menu the timer finds
        // nothing to do.
        QTimer chooser;
        QObject::connect(&chooser, &QTimer::timeout, [below] {
            if (auto *menu = qobject_cast<QMenu *>(QApplication::activePopupWidget())) {
                menu->setActiveAction(menu->actions().value(below));
                QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, {});
                QCoreApplication::sendEvent(menu, &enter);
            }
        });
        chooser.start(0);
        press(*panel().of_getlist(), EnterKey);
        // If nothing opened, the last window is the navigation itself, which is named in the
        // result and stays open.
        Window *opened = Lifecycle::windows().last();
        const QString name = opened->classname();
        if (name != "w_navigation")
            closewindow(opened);
        idle();
        return name;
    }

    static int functions(const MenuItem &group) // however deep
    {
        int count = 0;
        for (MenuItem *item : group.item())
            count += qobject_cast<m_window *>(item) ? 1 : functions(*item);
        return count;
    }

    const std::unique_ptr<Menu> main = makemainmenu(), reports = makereportmenu();
};

TEST_F(Navigation, OpensEveryFunctionOfBothMenus)
{
    int group = 0, reached = 0;
    // Groups count from 1: the titles of the main menu in order, then the whole report menu as one
    // more.
    for (const MenuItem *title : main->item() + QList<MenuItem *>{reports.get()}) {
        ASSERT_EQ(panel().of_opengroup(++group), 1);
        // The default picture counts as taken from the start, so 5 entries with pictures of their
        // own give 6. A repeated or default picture gives fewer.
        QSet<QString> pictures{panel().of_getlist()->is_defpic};
        int entry = 0;
        for (MenuItem *item : title->item()) {
            pictures.insert(panel().of_getlist()->largepicture(++entry));
            // A group offers its children in a pop-up menu; a plain item stands for itself.
            const QList<MenuItem *> leaves = item->isgroup() ? item->item() : QList{item};
            for (int below = 0; below < leaves.size(); ++below, ++reached) {
                const QString window = qobject_cast<m_window *>(leaves[below])->opens().window;
                registerclass(window, [] { return new Window; });
                EXPECT_EQ(reach(entry, below), window);
            }
        }
        EXPECT_EQ(pictures.size(), entry + 1) << "a picture of its own for each entry of group " << group;
    }
    // functions() counts at any depth, so a function nested deeper than the pop-up menus go would
    // show up as a difference.
    EXPECT_EQ(reached, functions(*main) + functions(*reports));
}

TEST_F(Navigation, ChecksThePrivilege)
{
    gnv_logininf.of_setuser("01", "");
    registerclass("w_dwxx", [] { return new Window; });
    const Answers answers{1};
    EXPECT_EQ(reach(1, 0), "w_navigation");
    EXPECT_TRUE(answers.texts.join("").startsWith("对不起，您没有被授权"));
}

TEST_F(Navigation, KeepsADoubleClickFromTheWindowThatItOpens)
{
    struct Sheet : Window {
        // Covers the sheet, so the second press of the double click would be counted if it landed
        // on the new window.
        struct Counter : UserObject {
            using UserObject::UserObject;
            int mousedown(int, int, int) override { return presses++, 0; }
            int presses = 0;
        } counter{this, {.width = 9000, .height = 9000}};
    };
    registerclass("w_dwxx", [] { return new Sheet; });
    const QPoint card = panel().of_getlist()->itemrect(1).center();
    doubleclick(*panel().of_getlist(), xpixtounit(card.x()), ypixtounit(card.y()));
    auto *sheet = static_cast<Sheet *>(findwindow("w_dwxx"));
    ASSERT_TRUE(sheet);
    EXPECT_EQ(sheet->counter.presses, 0);
    // A later double click must arrive in full, which also proves that the counter works.
    doubleclick(sheet->counter, 100, 100);
    EXPECT_EQ(sheet->counter.presses, 2) << "one of its own";
}

TEST_F(Navigation, GetsTheKeyboardBackAndClosesWithEscape)
{
    registerclass("w_dwxx", [] { return new Window; });
    EXPECT_EQ(reach(1, 0), "w_dwxx");
    EXPECT_TRUE(panel().of_getlist()->widget()->hasFocus());
    type("\x1b");
    EXPECT_EQ(frame().activesheet(), nullptr);
    frame().wf_opensysmenu();
    EXPECT_EQ(frame().activesheet()->title(), "业务菜单");
    press(panel(), EscapeKey);
    EXPECT_EQ(frame().activesheet(), nullptr);
}

// In a program left open overnight, new documents still get yesterday's date. The user may wake a dark screen with any
// key, which must not close the warning.
TEST_F(Navigation, WarnsOnceADayThatTheDateIsOldAndDoesNothingElse)
{
    registerclass("w_dwxx", [] { return new Window; });
    QStringList told;
    // Keys pressed while the warning is up must leave it open, so the box is looked for after
    // typing. The first line of its text is kept.
    setmessageboxhook([&](const MessageBoxCall &call) {
        idle();
        type("\r \x1bo"); // by a user who has not looked yet
        EXPECT_TRUE(QApplication::activeModalWidget());
        return told.append(call.text.section('\r', 0, 0)), 1;
    });
    // Returns the warnings followed by the window's name, joined by a bar. A bar at the end means
    // that a warning came and the keys opened nothing; w_dwxx alone means that there was no
    // warning.
    const auto enter = [&](int day, QTime time, const QString &keys = "\r") {
        setclock(QDateTime({2004, 2, day}, time));
        typeahead(*panel().of_getlist(), keys);
        idle();
        told.append(findwindow("w_dwxx") ? "w_dwxx" : "");
        closewindow(findwindow("w_dwxx"));
        idle();
        return std::exchange(told, {}).join('|');
    };
    // New documents keep the date of 10 February throughout these calls. Three minutes after the
    // last input, just past midnight, nothing is said; at 8:00 the warning comes, and at 17:00 it
    // has already been given that day. A clock showing the 9th differs from the date too, so it
    // warns as well.
    EXPECT_EQ(enter(10, {23, 58}), "w_dwxx");
    EXPECT_EQ(enter(11, {0, 1}), "w_dwxx") << "while somebody works";
    EXPECT_EQ(enter(11, {8, 0}), "今天是2月11日，新单据的日期还是2月10日！|");
    EXPECT_EQ(enter(11, {17, 0}), "w_dwxx");
    EXPECT_EQ(enter(12, {8, 0}, "1\r"), "今天是2月12日，新单据的日期还是2月10日！|") << "with what was typed on";
    EXPECT_EQ(enter(10, {9, 0}), "w_dwxx") << "the clock was ahead";
    EXPECT_EQ(enter(9, {9, 5}), "今天是2月9日，新单据的日期还是2月10日！|") << "at the login, too";
    setclock(QDateTime({2004, 2, 13}, {8, 0}));
    click(panel());
    EXPECT_EQ(told.join('|'), "今天是2月13日，新单据的日期还是2月10日！");

    Lifecycle::deleteall(); // another user logs in, and chooses the day before
    openwindow("w_mismdimain");
    frame().wf_opensysmenu();
    frame().wf_showlogin();
    // The click above did not go through enter(), so its warning is still in the list.
    told.clear();
    EXPECT_EQ(enter(14, {8, 0}), "w_dwxx");
    setmessageboxhook(unexpectedbox);
}
