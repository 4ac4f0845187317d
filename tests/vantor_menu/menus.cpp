#include "vantor_menu/menus.h"

#include "platform/ui/lifecycle.h"
#include "services/m_window.h"
#include "syskit/syskit.h"
#include "templates/templates.h"
#include "templates/w_mismdimain.h"
#include "tests/company.h"
#include "uibase/uibase.h"

#include <QMenuBar>

class Menus : public CompanyTest
{
protected:
    Menus() { registersyskit(); }
    ~Menus() override { Lifecycle::deleteall(); }

    static void collect(const MenuItem &group, QList<m_window *> &leaves)
    {
        for (MenuItem *item : group.item())
            if (auto *leaf = qobject_cast<m_window *>(item))
                leaves.append(leaf);
            else
                collect(*item, leaves);
    }

    // Whether the user gets in; a refusal has to be told, once.
    static bool opens(const QString &user, m_window &leaf)
    {
        gnv_logininf.of_setuser(user, "");
        QStringList texts;
        setmessageboxhook([&texts](const MessageBoxCall &call) { return texts.append(call.text), 1; });
        leaf.clicked();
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
    EXPECT_EQ(leaves.size(), 50);
    collect(*menus[1], leaves);
    EXPECT_EQ(leaves.size(), 50 + 42);

    for (m_window *leaf : std::as_const(leaves)) {
        const std::string path = leaf->classname().toStdString();
        registerclass(leaf->opens().window, [] { return new Window; });
        const bool free = leaf->classname() == "m_jxc_main.m_系统管理.m_paper";
        EXPECT_EQ(opens("01", *leaf), free) << path;
        EXPECT_TRUE(opens("00", *leaf)) << path;

        // The company file knows the item, and this item alone opens by the grant.
        run("insert into p_user_privilege (yhdm, itemid) select '01', itemid from p_privilege where itemname = ?",
            {leaf->classname()});
        EXPECT_EQ(sqlca.sqlnrows, 1) << path;
        EXPECT_TRUE(opens("01", *leaf)) << path;
        run("delete from p_user_privilege");
    }
}

TEST_F(Menus, StandInTheBarForEverybodyWithLettersOfTheirOwn)
{
    registeruibase();
    registertemplates();
    gnv_logininf.of_setuser("02", ""); // has no grant
    const std::unique_ptr<Menu> menus[] = {makemainmenu(), makereportmenu()};
    m_jxc_main = menus[0].get();
    m_jxc_report = menus[1].get();
    openwindow("w_mismdimain");
    static_cast<w_mismdimain *>(Frame::current())->wf_opensysmenu();

    QSet<QKeySequence> keys;
    for (const QAction *group : Frame::current()->menubar()->actions())
        keys.insert(QKeySequence::mnemonic(group->text()));
    keys.remove({});
    EXPECT_EQ(keys.size(), 12);
    EXPECT_EQ(rows("select itemtext from p_privilege where itemname = 'm_jxc_main.m_客户'"), "销售");
    Lifecycle::deleteall();
    m_jxc_main = m_jxc_report = nullptr;
}
