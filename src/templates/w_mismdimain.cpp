/*
 * Builds the menu bar of the main window, keeps it in step with the login and the window in front,
 * and warns when the work date has gone stale. The constructor makes the fixed menus;
 * wf_opensysmenu adds the business groups and the reports after the login, once. 操作 and 窗口 are
 * filled at each opening from the sheets and buttons that exist then. wf_showlogin notes the day
 * and the time with which useracts later compares.
 */
#include "templates/w_mismdimain.h"

#include "platform/ui/application.h"
#include "platform/ui/messagebox.h"
#include "platform/value/clock.h"
#include "platform/value/format.h"
#include "services/globals.h"
#include "services/m_window.h"
#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"
#include "uibase/chrome/u_tb.h"

#include <QApplication>
#include <QMenuBar>

namespace
{
// A menu item that runs a stored function; clicked returns 0 whatever the function did.
class Command : public MenuItem
{
public:
    Command(const MenuDesign &design, std::function<void()> run) : MenuItem(design), run_(std::move(run)) { }
    int clicked() override { return run_(), 0; }

private:
    std::function<void()> run_;
};

// A menu whose items are made each time that it opens.
class Group : public MenuItem
{
public:
    Group(const MenuDesign &design, std::function<void(Group &)> fill) : MenuItem(design), fill_(std::move(fill)) { }
    int opening() override
    {
        // The deletion runs over a copy of the list, so it does not depend on what happens to the
        // menu's own list meanwhile.
        qDeleteAll(QList(item()));
        fill_(*this);
        return 0;
    }
    void add(const MenuDesign &design, std::function<void()> run) { additem(new Command(design, std::move(run))); }
    void addline() { additem(new MenuItem({.text = "-"})); }

private:
    std::function<void(Group &)> fill_;
};

// Gives the first toolbar among the sheet's controls, or null for a sheet without one and for no
// sheet at all.
u_tb *toolbarof(const Window *sheet)
{
    if (sheet)
        for (Control *control : sheet->controls())
            if (auto *toolbar = qobject_cast<u_tb *>(control))
                return toolbar;
    return nullptr;
}

QString withkeys(const QString &text, const QString &keys) { return keys.isEmpty() ? text : text + '\t' + keys; }

// Offers the buttons of the window in front, for the keyboard.
void fillsheetmenu(Group &menu)
{
    const Window *sheet = Frame::current()->activesheet();
    if (!sheet)
        return;
    // Hidden buttons are left out, disabled ones stay in the menu but disabled. The action keeps a
    // bare pointer to the button, which is why the items must not outlive the next opening.
    if (const u_tb *toolbar = toolbarof(sheet))
        for (u_tbb *button : toolbar->of_getbuttons())
            if (button->visible())
                menu.add({.text = withkeys(button->is_text, button->is_keys), .enabled = button->enabled()},
                         [button] { button->clicked(); });
    // A header's button is pressed by its name through the header, so the action keeps a copy of
    // the name and not the GridObject. Its Tag holds the key text.
    for (Control *control : sheet->controls())
        if (auto *header = dynamic_cast<document_header *>(control))
            for (const GridObject *button : header->of_getbuttons())
                menu.add({.text = withkeys(button->text(Prop::Text), button->text(Prop::Tag))},
                         [header, name = button->name] { header->of_press(name); });
}

void fillwindowmenu(Group &menu)
{
    Frame &frame = *Frame::current();
    menu.add({.text = "层叠"}, [&frame] { frame.cascade(); });
    menu.add({.text = "平铺"}, [&frame] { frame.tile(); });
    if (!frame.sheets().isEmpty())
        menu.addline();
    // A single & would mark an access key, so the title "A&B" is passed on as "A&&B".
    for (Window *sheet : frame.sheets())
        menu.add({.text = sheet->title().replace('&', "&&")}, [sheet] { sheet->bringtotop(); });
}
}

w_mismdimain::w_mismdimain() : Frame({.title = "Vantorel", .width = 5900, .height = 3000, .maximized = true})
{
    // wf_showlogin writes into the fields 2 to 4, so there must be four.
    uo_statusbar.ii_itemcount = 4;
    setstatusbar(&uo_statusbar);

    auto *system = new MenuItem({.name = "m_system", .text = "程序", .key = 'P'});
    m_mdimain.additem(system);
    // Its enabled state is also the mark by which wf_opensysmenu knows that the business menus are
    // in place.
    m_sysmain = new Command({.name = "m_sysmain", .text = "业务菜单", .enabled = false}, [this] { wf_opensysmenu(); });
    system->additem(m_sysmain);
    system->additem(new MenuItem({.text = "-"}));
    system->additem(new m_window({.text = "系统设置"}, {.window = "w_sys_set", .sheet = false}));
    system->additem(new m_window({.text = "本机设置"}, {.window = "w_default", .sheet = false}));
    // No user can be granted this item, so only the administrator can use it.
    system->additem(new m_window({.name = "m_ckspqc", .text = "商品期初"}, {.window = "w_ckspqc", .root = mainroot}));
    system->additem(new MenuItem({.text = "-"}));
    system->additem(new m_window({.text = "关于"}, {.window = "w_jxc_about", .sheet = false}));
    system->additem(new Command({.text = "退出"}, [this] { closewindow(this); }));

    m_sheet =
        new Group({.name = "m_sheet", .text = "操作", .key = 'A', .enabled = false, .group = true}, fillsheetmenu);
    m_mdimain.additem(m_sheet);
    m_mdimain.additem(new Group({.name = "m_windows", .text = "窗口", .key = 'W', .group = true}, fillwindowmenu));
    showmenu(m_mdimain, *menubar());
}

void w_mismdimain::wf_opensysmenu()
{
    opensheet("w_navigation");
    // From the second call on, which can come from the menu item itself, only the navigation
    // window is opened; the groups would otherwise be added twice.
    if (m_sysmain->enabled())
        return;
    m_sysmain->setenabled(true);
    // These are the same item objects that w_navigation puts into its panel, not copies.
    for (MenuItem *group : m_jxc_main->item())
        m_mdimain.additem(group, m_sheet);
    auto *reports = new MenuItem({.name = "m_report", .text = "报表", .key = 'B'});
    for (MenuItem *group : m_jxc_report->item())
        reports->additem(group);
    m_mdimain.additem(reports, m_sheet);
}

void w_mismdimain::wf_showlogin()
{
    const QDate day = gnv_logininf.of_getworkdate();
    i_dt_acted = now();
    // With today and the work date both May 3, i_d_known becomes May 3. With a work date of April
    // 30 it is not set, and as long as it is invalid useracts does nothing.
    if (day == i_dt_acted.date())
        i_d_known = day;
    uo_statusbar.of_settext(2, "用户：" + gnv_logininf.of_getusername());
    uo_statusbar.of_settext(3, string(day, "m月d，yyyy").text());
    uo_statusbar.of_settext(4, gnv_logininf.of_getconame());
}

// A program left open overnight goes on with the date of the login, which the user would not notice.
int w_mismdimain::useracts()
{
    // This returns before i_dt_acted is renewed, so time spent in a dialog counts as a pause at
    // the next action.
    if (!i_d_known.isValid() || QApplication::activeModalWidget() || QApplication::activePopupWidget())
        return 0;
    constexpr int away = 600; // in seconds; a user working past midnight is not interrupted between two keys
    const QDateTime moment = now(), before = std::exchange(i_dt_acted, moment);
    const QDate day = moment.date(), workdate = gnv_logininf.of_getworkdate();
    // Example: the last action was at 23:58 on May 3. A key at 00:03 comes 300 seconds later and
    // is let through; if the next one comes at 08:00, the gap is 28920 seconds and the check goes
    // on.
    if (day == i_d_known || std::abs(before.secsTo(moment)) < away) // abs: the clock may have been set back
        return 0;
    // Noted before the warning, so that one day warns at most once. If the clock is back on the
    // work date, there is nothing to tell.
    i_d_known = day;
    if (day == workdate)
        return 0;
    // The dates are captured by value, because the function run through post must not rely on the
    // locals of this call.
    post(this, [day, workdate] {
        const auto named = [](QDate date) { return string(date, "m月d日").text(); };
        messagebox("提示",
                   "今天是" + named(day) + "，新单据的日期还是" + named(workdate) +
                       "！\r\n\r\n请先保存，再按“程序 → 退出”，重新登录。",
                   Exclamation, OK, 1, ComesBack);
    });
    return 1;
}

int w_mismdimain::sheetchanged(Window *sheet)
{
    // Null is allowed here: toolbarof then gives null, which disables 操作, and the cast below gives
    // null too.
    m_sheet->setenabled(toolbarof(sheet));
    if (auto *window = qobject_cast<w_frame *>(sheet))
        window->of_activated();
    return 0;
}
