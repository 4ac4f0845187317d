/*
 * Walks through the program's menus and checks that their functions open for the users who may use
 * them. The walk ends at the m_window leaves, whose class names are the keys under which
 * p_privilege and the grants know them, so these names must stay unique and unchanged. Where just
 * the opening matters, an empty window is registered under the real name. Tests that set
 * m_jxc_main or m_jxc_report clear them before the menus are destroyed.
 */
#include "vantor_menu/menus.h"

#include "business/business.h"
#include "business/w_gys_wl.h"
#include "business/w_kh_wl.h"
#include "platform/ui/lifecycle.h"
#include "services/m_window.h"
#include "syskit/syskit.h"
#include "templates/templates.h"
#include "templates/w_mismdimain.h"
#include "tests/company.h"
#include "uibase/uibase.h"

#include <QMenuBar>

#include <set>

class Menus : public CompanyTest
{
protected:
    Menus() { registersyskit(); }
    ~Menus() override { Lifecycle::deleteall(); }

    // Goes down through groups of any depth. An entry that is no m_window and has no children adds
    // nothing.
    static void collect(const MenuItem &group, QList<m_window *> &leaves)
    {
        for (MenuItem *item : group.item())
            if (auto *leaf = qobject_cast<m_window *>(item))
                leaves.append(leaf);
            else
                collect(*item, leaves);
    }

    static void grant(const m_window &leaf) // to user 01
    {
        run("insert into p_user_privilege (yhdm, itemid) select '01', itemid from p_privilege where itemname = ?",
            {leaf.classname()});
        // Exactly one row means that p_privilege knows the class name once. For a renamed item
        // nothing would be inserted.
        EXPECT_EQ(sqlca.sqlnrows, 1) << leaf.classname().toStdString();
    }

    // Whether the window opens for this user. A refusal has to show one message box.
    static bool opens(const QString &user, m_window &leaf)
    {
        gnv_logininf.of_setuser(user, "");
        QStringList texts;
        setmessageboxhook([&texts](const MessageBoxCall &call) { return texts.append(call.text), 1; });
        leaf.clicked();
        // The hook above refers to the local texts, so it must not outlast this function.
        setmessageboxhook(unexpectedbox);
        Window *window = findwindow(leaf.opens().window);
        const QString refusal = "对不起，您没有被授权使用本功能！\r\n\r\n如果您确实需要使用本功能，请联系系统管理员！";
        EXPECT_EQ(texts.join('|'), window ? "" : refusal) << leaf.classname().toStdString();
        if (!window)
            return false;
        leaf.clicked();
        EXPECT_EQ(Lifecycle::windows().count(window), 1) << "comes forward instead of opening twice";
        closewindow(window);
        idle();
        EXPECT_TRUE(Lifecycle::windows().isEmpty());
        return true;
    }
};

TEST_F(Menus, OpenWindowsForThoseWhoMayUseThem)
{
    const std::unique_ptr<Menu> menus[] = {makemainmenu(), makereportmenu()};
    QList<m_window *> leaves;
    collect(*menus[0], leaves);
    const qsizetype main = leaves.size();
    collect(*menus[1], leaves);
    // New items are welcome, but companies may have granted the old ones, which have to stay.
    EXPECT_GE(main, 50);
    EXPECT_GE(leaves.size() - main, 42);

    std::set<std::string> paths;
    for (m_window *leaf : std::as_const(leaves)) {
        const std::string path = leaf->classname().toStdString();
        EXPECT_TRUE(paths.insert(path).second) << "twice: " << path;
        registerclass(leaf->opens().window, [] { return new Window; });
        // This item opens without a grant. User 00 needs none for any item, user 01 needs one for
        // each of the others.
        const bool free = leaf->classname() == "m_jxc_main.m_系统管理.m_paper";
        EXPECT_EQ(opens("01", *leaf), free) << path;
        EXPECT_TRUE(opens("00", *leaf)) << path;

        // The company file knows the item, and its own grant is all that the user needs.
        grant(*leaf);
        EXPECT_TRUE(opens("01", *leaf)) << path;
        // With one grant at a time, each item is shown to depend on its own.
        run("delete from p_user_privilege");
    }
}

TEST_F(Menus, LetNobodyInWhenTheGrantsCannotBeRead)
{
    run("drop table p_user_privilege");
    const Answers told{1};
    // A table that cannot be read must count as no grant, whether or not a message is asked for.
    for (const bool telling : {true, false})
        EXPECT_FALSE(f_validate_privilege(mainroot, "m_jxc_main.m_系统.m_单位信息", "01", telling));
    EXPECT_TRUE(told.texts.join("").contains("p_user_privilege"));
}

TEST_F(Menus, GrantThePayButtonOfDocumentsTogetherWithThePayment)
{
    for (const auto &load : {registeruibase, registertemplates, registerbusiness})
        load();
    const std::unique_ptr<Menu> menu = makemainmenu();
    QList<m_window *> leaves;
    collect(*menu, leaves);
    gnv_logininf.of_setuser("01", "");
    for (const auto &kinds : {std::span(customer_kinds), std::span(supplier_kinds)})
        for (const wl_kind &kind : kinds) {
            if (kind.payment.isEmpty())
                continue;
            SCOPED_TRACE(kind.code.toStdString());
            // The code serves as both number and type of the document, through one placeholder
            // used twice. Codes beginning with X are sales, the others receipts.
            run(kind.code.startsWith('X')
                    ? "insert into p_spxs (fplsh, saletype, khcode, stat) values (:kind, :kind, 1, 100)"
                    : "insert into p_sprkd (fplsh, rkfplx, khcode, stat) values (:kind, :kind, 1, 100)",
                {kind.code});
            auto &document = *static_cast<w_wl *>(opensheet(kind.window));
            document.wf_goto_no(kind.code);
            registerclass(kind.payment, [] { return new Window; });
            const auto pays = [&] {
                static_cast<document_header &>(document.dw_main).of_press("b_pay"); // 结算
                return findwindow(kind.payment) != nullptr;
            };
            EXPECT_EQ(document.dw_main.describe("b_unlock.visible"), "0"); // reopening is for the administrator
            const Answers refused{1};
            EXPECT_FALSE(pays());
            // The grant goes to the menu item that opens the payment window, found by the window's
            // name. That alone has to make the button work.
            for (const m_window *leaf : std::as_const(leaves))
                if (leaf->opens().window == kind.payment)
                    grant(*leaf);
            EXPECT_TRUE(pays());
            run("delete from p_user_privilege");
        }
}

TEST_F(Menus, LeadToTheWindowWhereAListGetsItsEntries)
{
    for (const auto &load : {registeruibase, registertemplates, registerbusiness, registermenus})
        load();
    const std::unique_ptr<Menu> menu = makemainmenu();
    m_jxc_main = menu.get();
    const struct {
        // The message names the place that fits the column. In the last case the code may be a
        // customer's or a supplier's, so both places are given, joined by 或者.
        QString window, grid, column, place;
    } cases[] = {
        {"w_kh_wl_xsd", "dw_main", "khcode", "基础数据 → 客户基础信息、客户报价单"},
        {"w_kh_wl_xsd", "dw_main", "p_spxs_handler", "系统 → 职员的基础信息"},
        {"w_kh_wl_xsd", "dw_detail", "p_spxxb_spdm", "基础数据 → 商品基础信息"},
        {"w_kh_wl_xsd", "dw_detail", "p_spxsdetail_ckcode", "基础数据 → 仓库基础信息"},
        {"w_gys_wl_jhd", "dw_main", "p_sprkd_khcode", "基础数据 → 供应商基础信息"},
        {"w_kx_other_fk", "dw_main", "kxxm", "系统 → 系统基础资料"},
        {"w_kx_other_fk", "dw_main", "zhcode", "系统 → 系统基础资料"},
        {"w_kx_other_fk", "dw_main", "khcode", "基础数据 → 客户基础信息、客户报价单，或者 基础数据 → 供应商基础信息"},
    };
    for (const auto &c : cases) {
        Window &window = *opensheet(c.window);
        auto &grid = static_cast<u_dw &>(**std::ranges::find(window.controls(), c.grid, &Control::classname));
        // Typing needs a row, and the grid may have none yet.
        if (!grid.rowcount())
            grid.insertrow(0);
        grid.moveto(1, grid.columnnumber(c.column));
        const Answers told{1};
        type(grid, "漂白水\r");
        EXPECT_EQ(told.texts.join(""),
                  "数据 漂白水 无效!如果要取消输入请按取消键(ESC)\r\n\r\n请少输入几个字再找。新的请先录入：" + c.place);
        // Escape drops the rejected text before the window is closed.
        type("\x1b");
        closewindow(&window);
        idle();
    }
    // The pointer must not outlive menu, which is destroyed when the test ends.
    m_jxc_main = nullptr;
}

TEST_F(Menus, AppearInTheBarForEveryUserWithTheirOwnLetters)
{
    registeruibase();
    registertemplates();
    gnv_logininf.of_setuser("02", ""); // has no grant
    const std::unique_ptr<Menu> menus[] = {makemainmenu(), makereportmenu()};
    m_jxc_main = menus[0].get();
    m_jxc_report = menus[1].get();
    openwindow("w_mismdimain");
    static_cast<w_mismdimain *>(Frame::current())->wf_opensysmenu();

    // Two titles with the same letter would share one entry and make the set smaller than 12.
    // Titles without a letter give an empty sequence, which is removed.
    QSet<QKeySequence> keys;
    for (const QAction *group : Frame::current()->menubar()->actions())
        keys.insert(QKeySequence::mnemonic(group->text()));
    keys.remove({});
    EXPECT_EQ(keys.size(), 12);
    // The item is still named 客户 although its text is 销售, since grants are stored under the name.
    EXPECT_EQ(rows("select itemtext from p_privilege where itemname = 'm_jxc_main.m_客户'"), "销售");
    // The windows go first, while the menus they use still exist.
    Lifecycle::deleteall();
    m_jxc_main = m_jxc_report = nullptr;
}
