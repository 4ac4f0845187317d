/*
 * Runs the whole program up to its login window, as server machine, as client and without network,
 * and checks which company it opens and which messages it shows. Each test chooses a mode with
 * setup() and then calls start(), which plays the user: it answers the boxes, runs the test's own
 * steps inside the login and cancels. The steps often stop, move or kill the server while the
 * program is running. The message texts that start() returns are compared as a whole, so one box
 * too many fails a test as well.
 */
#include "tests/network/network.h"

#include "services/n_cst_network.h"
#include "syskit/syskit.h"
#include "syskit/w_login.h"
#include "vantor/vantor.h"
#include "vantor_menu/menus.h"

#include "platform/system/profile.h"

#include <csignal>

namespace
{
class NetworkLogin : public NetworkTest
{
protected:
    NetworkLogin()
    {
        registersyskit();
        registermenus();
        sqlca.disconnect();
        // Makes the program use the test's own server folder, so that `server` can watch and stop
        // what the program starts.
        registryset(rootpos + "\\Option", "ServerFolder", server.folder.path);
    }
    // The flag is global and would otherwise carry over into the next test.
    ~NetworkLogin() override { g_b_server = false; }

    void setup(const QString &mode)
    {
        EXPECT_EQ(n_cst_network::of_setup(mode, server.address.text(), server.address.password), "");
    }

    // Runs the program up to its login, calls `work` there and quits. Questions get `answer`.
    // Returns how the texts of all message boxes begin.
    enum { yes = 1, no = 2 };
    QString start(const QString &company, const std::function<void(w_login &)> &work, int answer = no)
    {
        QStringList texts;
        setmessageboxhook([&](const MessageBoxCall &call) {
            // Eight characters are enough to tell the messages apart and leave out most names and
            // paths: "还有 1 台电脑" is exactly eight long, spaces included.
            texts.append(call.text.left(8));
            // A question must propose No, so that a hasty Enter changes nothing.
            EXPECT_EQ(call.defaultbutton, call.buttons == YesNo ? no : 1);
            return call.buttons == YesNo ? answer : 1;
        });
        setdialoghook([&](Window &window) {
            auto &login = static_cast<w_login &>(window);
            work(login);
            // Cancelling ends the program, so run() below returns.
            login.cb_cancel.clicked();
        });
        vantor program;
        ::run(program, company, f_login);
        // The hooks refer to local variables of this call and must not outlive it.
        setdialoghook(unexpecteddialog);
        setmessageboxhook(unexpectedbox);
        return texts.join('|');
    }
    static auto sees(const QString &expected)
    {
        // An empty user list means that no company is open. That differs from an open company
        // without warehouses, for which the text is "".
        return [=](w_login &login) { EXPECT_EQ(login.ddlb_user.totalitems() ? warehouses() : "nobody", expected); };
    }
};
}

TEST_F(NetworkLogin, TheServerMachineServesUntilTheLastDeskHasGone)
{
    setup("server");
    // 0x77 covers the rights of the group and of all others, so only the owner can get at the
    // settings.
    EXPECT_EQ(QFile::permissions(resolvepath("registry.ini")) & 0x77, 0);
    Transaction other;
    EXPECT_EQ(start(file,
                    [&](w_login &) {
                        ASSERT_EQ(other.connect(server.address), 0);
                        save("insert into p_stock (ckmc) values ('三库')");
                    }),
              "还有 1 台电脑");
    // `other` is still connected when the program quits, and so the keeper stays.
    const pid_t keeper = server.keeper();
    EXPECT_FALSE(other.exec("insert into p_stock (ckmc) values ('四库'); commit")) << "its program has quit";

    EXPECT_EQ(start(file, sees("一库 二库 三库 四库")), "还有 1 台电脑");
    const QString another = folder.filePath("another.vtd");
    copyfile(gnv_app.is_apppath() + "/" + g_s_tpl_file, another);
    // The first box asks whether to leave the company being served, and No keeps it open. The
    // second comes on quitting, because `other` is still there.
    EXPECT_EQ(start(another, sees("一库 二库 三库 四库"), no), "还有 1 台电脑|还有 1 台电脑");
    EXPECT_EQ(gnv_app.i_s_dbfile, file);
    EXPECT_EQ(server.keeper(), keeper);

    // Yes ends the service, which also cuts off `other`, so no second box appears on quitting. The
    // template has users but no warehouses, hence "".
    EXPECT_EQ(start(another, sees(""), yes), "还有 1 台电脑");
    EXPECT_EQ(server.keeper(), 0) << "the file is complete when the window is gone";
    // `file` comes last, so sqlca is left connected to it for the check below.
    for (const QString &company : {another, file})
        EXPECT_EQ(sqlca.connect(company), 0);
    EXPECT_EQ(warehouses(), "一库 二库 三库 四库");
}

TEST_F(NetworkLogin, TheServerMachineStartsADeadKeeperAgain)
{
    setup("server");
    const auto crash = [&] {
        const pid_t keeper = server.keeper();
        ASSERT_GT(keeper, 0);
        kill(keeper, SIGKILL);
        ASSERT_TRUE(server.ends());
        // The command runs first and then its output is tested; nothing printed means that no
        // service is left.
        ASSERT_TRUE(eventually([&] { return server.command({"--status"}), server.printed.isEmpty(); }));
    };
    const auto work = [&](w_login &) {
        Transaction other;
        ASSERT_EQ(other.connect(server.address), 0);
        save("insert into p_stock (ckmc) values ('三库')");
        // An ASSERT inside `crash` only leaves that lambda; the macro passes the failure on to
        // this one.
        ASSERT_NO_FATAL_FAILURE(crash());
        save("insert into p_stock (ckmc) values ('四库')");
        EXPECT_EQ(warehouses(other), "一库 二库 三库 四库");

        // The user has to decide which of the two companies to go on with.
        ASSERT_NO_FATAL_FAILURE(crash());
        copyfile(gnv_app.is_apppath() + "/" + g_s_tpl_file, file);
        // A failed query returns its error text, so the message can be checked here.
        EXPECT_TRUE(warehouses().contains("已另存为"));
        EXPECT_EQ(server.keeper(), 0);
    };
    EXPECT_EQ(start(file, work), "");
}

TEST_F(NetworkLogin, AClientHasNoFilesAndNoUpgrades)
{
    setup("client");
    // The file exists, but a client does not fall back on it when its server is missing.
    EXPECT_EQ(start(file, sees("nobody")), "连接数据文件失败");
    ASSERT_EQ(server.lend(file), "");
    EXPECT_EQ(start(folder.filePath("none.vtd"),
                    [](w_login &login) {
                        sees("一库 二库")(login);
                        EXPECT_FALSE(login.cb_open.visible());
                        EXPECT_TRUE(login.uo_notice.text().contains("company.vtd")) << "which is open instead";
                        gnv_spec.of_upgrade_db();
                    }),
              "请在服务器上升级");
}

TEST_F(NetworkLogin, AClientMayStartBeforeItsServer)
{
    setup("client");
    const auto work = [&](w_login &login) {
        login.sle_password.settext("brevak");
        login.em_login_date.settext("2003-12-31");
        login.cb_ok.clicked();
        ASSERT_EQ(server.lend(file), "");
        login.cb_ok.clicked();
        sees("一库 二库")(login);
        EXPECT_EQ(login.sle_password.text(), "brevak");
        EXPECT_EQ(login.em_login_date.date(), QDate(2003, 12, 31));
    };
    // One failure comes from the start itself and one from the first click, before the file is
    // lent.
    EXPECT_EQ(start(file, work), "连接数据文件失败|连接数据文件失败");
}

TEST_F(NetworkLogin, AClientFollowsItsServerToANewAddress)
{
    setup("client");
    ASSERT_EQ(server.lend(file), "");
    const Port another;
    const auto work = [&](w_login &) {
        ASSERT_EQ(server.stop(), "");
        server.address.port = another.number;
        ASSERT_EQ(server.lend(file), "");
        // The running desk still has the old port. Once setup() has stored the new one, its next
        // query uses it without a restart.
        EXPECT_TRUE(warehouses().startsWith("无法连接到服务器"));
        setup("client");
        EXPECT_EQ(warehouses(), "一库 二库");

        ASSERT_EQ(server.stop(), "");
        ASSERT_EQ(server.lend(file), "");
        EXPECT_EQ(n_cst_network::of_setup("off", {}, {}), ""); // takes effect only at the next start
        EXPECT_EQ(warehouses(), "一库 二库");
    };
    EXPECT_EQ(start(file, work), "");
}

TEST_F(NetworkLogin, TheServersClockProposesTheDay)
{
    setclock({});
    setup("client");
    const auto work = [&](w_login &login) {
        ASSERT_EQ(server.lend(file), "");
        login.cb_ok.clicked();
        EXPECT_EQ(login.uo_notice.text(), "");
        ASSERT_NO_FATAL_FAILURE(setahead());
        // The new time zone applies only to sessions that begin later, so the desk has to connect
        // again.
        login.wf_connect({}, false);
        EXPECT_EQ(login.em_login_date.date(), today());
        EXPECT_GT(today(), QDate::currentDate());
        EXPECT_TRUE(login.uo_notice.text().contains(QDate::currentDate().toString(Qt::ISODate))) << "its own date";

        // Puts the desk's clock five days further ahead. The login has to set it right from the
        // server, or the work date would be wrong.
        followclock(now().addDays(5));
        login.wf_initlogin();
        login.sle_password.settext("brevak");
        login.cb_ok.clicked();
        EXPECT_EQ(gnv_logininf.of_getworkdate(), QDate::currentDate().addDays(2)) << "corrected meanwhile";
    };
    EXPECT_EQ(start({}, work), "连接数据文件失败");
}

TEST_F(NetworkLogin, TheServerMachineUpgradesTheFileAndServesItAgain)
{
    setup("server");
    const QString upgrade = folder.filePath("next.vup");
    writetext(upgrade, "99990101 alter table p_stock add column floors integer default 2");
    setfiledialoghook([&](const FileDialogCall &) { return upgrade; });
    Transaction other;
    const auto work = [&](w_login &) {
        ASSERT_EQ(other.connect(server.address), 0);
        save("insert into p_stock (ckmc) values ('三库')");
        gnv_spec.of_upgrade_db();
        EXPECT_FALSE(other.exec("update p_stock set floors = 3 where ckcode = 1; commit"));
        // The new column gives every warehouse 2 floors, and `other` raises one of them to 3
        // through the server: 3 + 2 + 2 = 7.
        EXPECT_EQ(rows("select sum(floors) from p_stock"), "7");
    };
    EXPECT_EQ(start(file, work, yes), "还有 1 台电脑|恭喜恭喜，升级成|还有 1 台电脑");
    setfiledialoghook(unexpectedfiledialog);
}

TEST_F(NetworkLogin, ALentFileIsRecoveredOrAskedAbout)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    save("insert into p_stock (ckmc) values ('三库')");
    const QString backup = folder.filePath("backup.vtd");
    // The copy is taken while the file is on loan, so it carries the mark of the loan but not 三库,
    // which is only at the server.
    copyfile(file, backup);
    EXPECT_EQ(start(file, sees("nobody"), no), "数据文件已交给 ");

    const pid_t keeper = server.keeper();
    ASSERT_GT(keeper, 0);
    kill(keeper, SIGKILL);
    ASSERT_TRUE(server.ends());
    // With the keeper dead, the desks' work is fetched back into the file without a question.
    EXPECT_EQ(start(file, sees("一库 二库 三库")), "");

    setup("server");
    EXPECT_EQ(start(backup, sees("nobody"), no), "数据文件已交给 ");
    EXPECT_EQ(start(folder.filePath("none.vtd"), sees("nobody")), "启动服务失败!\r");
    setup("off");
    // Yes opens the copy as it was when lent and clears the mark, so the next start no longer
    // asks.
    EXPECT_EQ(start(backup, sees("一库 二库"), yes), "数据文件已交给 ");
    EXPECT_EQ(start(backup, sees("一库 二库")), "");
}

// As after a system upgrade that has removed this version of PostgreSQL.
TEST_F(NetworkLogin, SaysOncePerAttemptWhyTheDesksWorkCannotBeReturned)
{
    setup("server");
    ASSERT_NO_FATAL_FAILURE(lend());
    save("insert into p_stock (ckmc) values ('三库')");
    sqlca.disconnect();
    const pid_t keeper = server.keeper();
    ASSERT_GT(keeper, 0);
    kill(keeper, SIGKILL);
    ASSERT_TRUE(server.ends());
    // PostgreSQL does not start on a data directory without this file.
    const QString version = server.folder.cluster() + "/PG_VERSION", gone = version + ".gone";
    ASSERT_TRUE(QFile::rename(version, gone));
    const auto work = [&](w_login &login) {
        sees("nobody")(login);
        login.cb_ok.clicked();
        sees("nobody")(login);
        EXPECT_TRUE(login.st_file.text().endsWith("company.vtd)"));
        // Once the file is back, the same login window succeeds at the next click, and nothing
        // saved has been lost.
        ASSERT_TRUE(QFile::rename(gone, version));
        login.cb_ok.clicked();
        sees("一库 二库 三库")(login);
    };
    EXPECT_EQ(start(file, work), "关闭服务失败!\r|关闭服务失败!\r");
}

TEST_F(NetworkLogin, SaysOnceWhereTheDesksWorkIs)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    save("insert into p_stock (ckmc) values ('三库')");
    sqlca.disconnect();
    QFile::remove(file);
    ASSERT_EQ(server.stop(), "");
    // With the company file gone, stop() leaves the work in a new file beside it, the first one
    // found in the folder.
    const QString rescued = folder.filePath(neighbours().value(0));
    // The message begins with the lost file's path, so the expected eight characters are cut from
    // it in the same way.
    EXPECT_EQ(start(rescued, sees("一库 二库 三库")), ("数据文件 " + file).left(8));
    EXPECT_EQ(start(rescued, sees("一库 二库 三库")), "");
}
