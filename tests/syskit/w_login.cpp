/*
 * Runs the whole program against a company file and works its login window as a user would, with
 * keys and clicks. `start` installs the hooks, runs the program and lets the test's own function
 * act in the login window; afterwards it reads the frame, closes it and puts the hooks for
 * unexpected windows back. Tests judge a run by the string that `start` returns and by `texts`,
 * the message boxes of the latest run. Whatever acts in the login has to leave it closed or the
 * program ending. Data is prepared before a start, through sqlca connected by hand.
 */
#include "syskit/w_login.h"

#include "platform/system/profile.h"
#include "platform/ui/lifecycle.h"
#include "syskit/syskit.h"
#include "templates/templates.h"
#include "templates/w_mismdimain.h"
#include "tests/company.h"
#include "uibase/uibase.h"
#include "vantor/vantor.h"
#include "vantor_menu/menus.h"

#include <QDir>
#include <QMenuBar>

#include <csignal>
#include <sys/resource.h>

class Login : public CompanyTest
{
protected:
    Login()
    {
        registeruibase();
        registertemplates();
        registersyskit();
        registermenus();
        // The program has to make the connection itself, so a test begins without one; those that
        // prepare data connect on their own.
        sqlca.disconnect();
        // The login data is global and would otherwise carry over from an earlier test in the same
        // process.
        gnv_logininf = {};
    }

    // Starts the program with a company file and calls `work` in the login window. Returns what
    // the frame shows then, or "" if the program quits without a login.
    QString start(const QString &company, const std::function<void(w_login &)> &work)
    {
        // After several starts in a row, a check of `texts` sees only the boxes of the last one.
        texts.clear();
        // The comma expression first records the text and then answers 1, whatever the box asks.
        setmessageboxhook([this](const MessageBoxCall &call) { return texts.append(call.text), 1; });
        setdialoghook([&](Window &window) {
            work(static_cast<w_login &>(window));
            // A login that is still open when `work` returns, with the program not ending, is
            // reported as an unexpected dialog.
            if (!isinvalid(&window) && !Lifecycle::ending)
                unexpecteddialog(window);
        });
        QString shown;
        vantor program;
        ::run(program, company, [&] {
            // Without a login `shown` stays empty, which is the "" that callers compare with.
            if (!f_login())
                return;
            const auto &frame = static_cast<w_mismdimain &>(*gw_sysmdi);
            // Three cells, each followed by a space, and then the number of menus: "用户：系统管理员
            // 2月10，2004 本公司 12". Callers pick single parts with section(' ', n, n).
            for (int cell : {2, 3, 4})
                shown += frame.uo_statusbar.of_gettext(cell) + ' ';
            shown += QString::number(frame.menubar()->actions().size());
            // Comes last because `frame` refers to this very window.
            closewindow(gw_sysmdi);
        });
        // Holds for both ways out, after a login and after quitting without one.
        EXPECT_FALSE(sqlca.isconnected());
        // The hooks above refer to `work`, which may not outlive this call, so they must not stay
        // installed.
        setdialoghook(unexpecteddialog);
        setmessageboxhook(unexpectedbox);
        return shown;
    }
    QString start(const QString &keys)
    {
        return start(file, [&](w_login &window) { type(window.sle_password, keys); });
    }

    QStringList texts; // of the message boxes
};

TEST_F(Login, AsksForUserPasswordAndDate)
{
    const QString inside = "用户：系统管理员 2月10，2004 本公司 12";
    EXPECT_EQ(start("brevak\r"), inside);
    // Capital letters make no difference in a password.
    EXPECT_EQ(start("BREVAK\r"), inside);
    EXPECT_EQ(texts, QStringList());
    // Three attempts: nothing, the password with a trailing space, and the right one. The third
    // succeeds only if typing replaces the refused text instead of being added to it.
    EXPECT_EQ(start("\rbrevak \rbrevak\r"), inside);
    EXPECT_EQ(texts.join('|'), "请输入密码！|您所输入的密码不对！请重新输入");
    // Escape instead of Enter, so that even the right password does not let the user in.
    EXPECT_EQ(start("brevak\x1b"), "") << "the program ends";

    EXPECT_EQ(start(file,
                    [](w_login &window) {
                        window.em_login_date.settext("");
                        type(window.sle_password, "brevak\r");
                        // The refusal takes the user to the field that is wrong. The password
                        // stays entered, so a bare Enter is enough once the date is filled in.
                        EXPECT_EQ(Lifecycle::controlof(QApplication::focusWidget()), &window.em_login_date);
                        window.em_login_date.settext("2003-12-31");
                        type(window.sle_password, "\r");
                    }),
              "用户：系统管理员 12月31，2003 本公司 12");
    EXPECT_EQ(texts.join('|'), "请输入正确的日期！");
}

// The login may stay open overnight, or the clock may be corrected.
TEST_F(Login, ProposesTodayUntilTheUserChoosesAnotherDay)
{
    // An empty `chosen` leaves the proposed date alone, which then has to follow the clock to the
    // 11th; a date set by the user stays.
    const struct {
        QString chosen, shown;
    } cases[] = {{"", "2月11，2004"}, {"2003-12-31", "12月31，2003"}};
    for (const auto &c : cases) {
        // Set again for each case, because the case before has moved the clock on to the 11th.
        setclock(QDateTime({2004, 2, 10}, {23, 59}));
        EXPECT_EQ(start(file,
                        [&](w_login &window) {
                            if (!c.chosen.isEmpty())
                                window.em_login_date.settext(c.chosen);
                            setclock(QDateTime({2004, 2, 11}, {8, 0}));
                            type(window.sle_password, "brevak\r");
                        })
                      .section(' ', 1, 1),
                  c.shown);
    }
}

TEST_F(Login, OffersUsersWithGrantsAndRemembersTheLast)
{
    sqlca.connect(file);
    // One user with a readable password, one without grants and one without a password. With the
    // administrator that makes three to offer, although 陈 has two grants: a user is listed once,
    // not once for each grant.
    run("insert into p_yhxxb (yhcode, yhdm, yhmc, yhmm) values"
        " (2, '01', '陈', 'Clear'), (3, '02', '林', 'x'), (4, '03', '周', null)");
    run("insert into p_user_privilege (yhdm, itemid) values ('01', '0101'), ('01', '0102'), ('03', '0101')");
    must(sqlca.commit());

    // The inner function copies its values, since it runs long after `choose` has returned.
    const auto choose = [](int user, const QString &password) {
        return [=](w_login &window) {
            EXPECT_EQ(window.ddlb_user.totalitems(), 3); // 林 has no grants
            window.ddlb_user.selectitem(user);
            // The test raises the event itself after selecting the item.
            window.ddlb_user.selectionchanged(user);
            type(window.sle_password, password + '\r');
            // A refused password leaves the login open; Escape ends the program, so that `start`
            // does not report the window.
            if (!isinvalid(&window))
                type("\x1b");
        };
    };
    EXPECT_EQ(start(file, choose(2, "cLEAR")).section(' ', 0, 0), "用户：陈") << "stored in the clear";
    // No user is selected here, so the password fits only if 陈 is already chosen when the window
    // opens.
    EXPECT_EQ(start("clear\r").section(' ', 0, 0), "用户：陈") << "the last one is chosen";
    EXPECT_EQ(start(file, choose(3, "x")), "") << "without a password nobody gets in";
}

TEST_F(Login, UsesTheDataSourceUnlessThatCannotBeWritten)
{
    const auto connected = [](w_login &window) {
        EXPECT_EQ(window.ddlb_user.totalitems(), 1);
        type(window.sle_password, "\x1b");
    };
    start(file, connected);
    EXPECT_EQ(sqlca.dbms, "ODBC");
    // Connecting without a file name works only if the run before has left the data source behind.
    EXPECT_EQ(sqlca.connect(), 0) << "the data source names the file";

    setsettingsfolder(file + "/settings"); // below a file there can be no folder
    start(file, connected);
    // The login falls back quietly: `connected` has found the one user again, and no box has
    // mentioned the settings.
    EXPECT_EQ(texts, QStringList());
}

TEST_F(Login, SaysWhyAFileDoesNotOpen)
{
    // One file is no database and the other does not exist; the user is told about both in the
    // same way.
    writetext(folder.filePath("text.vtd"), "abc");
    for (const QString name : {"text.vtd", "missing.vtd"}) {
        EXPECT_EQ(start(folder.filePath(name),
                        [](w_login &window) {
                            EXPECT_EQ(window.ddlb_user.totalitems(), 0);
                            // Enter makes the login look a second time, which gives the second
                            // text; Escape then quits.
                            type(window.sle_password, "x\r\x1b");
                        }),
                  "");
        EXPECT_TRUE(texts.value(0).startsWith("连接数据文件失败!\r\n\r\n")) << texts.value(0).toStdString();
        EXPECT_EQ(texts, QStringList(2, texts.value(0))) << "once for each look";
    }
    // SQLite by default creates a file that it is asked to open, so a failed look could leave an
    // empty company behind.
    EXPECT_FALSE(fileexists(folder.filePath("missing.vtd")));
}

// The file may be on a USB stick that is plugged in later.
TEST_F(Login, LooksAgainForAFileThatWasMissing)
{
    const QString later = folder.filePath("later.vtd");
    setfiledialoghook([&](const FileDialogCall &) { return later; });
    // The missing file is either the one the program was started with or one picked with the
    // button in a working login.
    for (const QString &first : {later, file}) {
        // The first pass has copied the company to this place.
        QFile::remove(later);
        EXPECT_EQ(start(first,
                        [&](w_login &window) {
                            if (first != later)
                                click(window.cb_open);
                            type(window.sle_password, "brevak\r");
                            EXPECT_TRUE(window.st_file.text().endsWith("/later.vtd)"));
                            EXPECT_EQ(copyfile(file, later), 1);
                            type("\r"); // finds it
                            // The password typed before the file turned up still counts, so the
                            // second Enter logs in.
                            type("\r");
                            if (!isinvalid(&window))
                                type("\x1b");
                        }),
                  "用户：系统管理员 2月10，2004 本公司 12");
        // One box when the file is first tried and one for the Enter before the copy; the later
        // two give none.
        EXPECT_EQ(texts.size(), 2);
        EXPECT_EQ(gnv_app.i_s_dbfile, later);
    }
    setfiledialoghook(unexpectedfiledialog);
}

// A file that was only double-clicked may be a backup.
TEST_F(Login, RemembersTheCompanyThatWasChosen)
{
    // `onstick` leads to the same file as `backup`, but by a path that begins like that of a
    // removable medium.
    const QString backup = folder.filePath("backup.vtd"), onstick = "/media/.." + backup;
    ASSERT_EQ(copyfile(file, backup), 1);
    // The cases build on each other, as each starts with what the one before has remembered.
    // Opening remembers a file only if none is remembered or that one is gone, and not one on a
    // stick. Choosing replaces the remembered file, but a stick does so only when the old file is
    // gone.
    const struct {
        QString opened, chosen, remembered;
        bool gone = false; // the file remembered so far
    } cases[] = {
        {onstick, "", ""},
        {file, "", file},
        {backup, "", file},
        {file, onstick, file},
        {file, backup, backup},
        {file, "", file, true},
        {file, onstick, onstick, true},
    };
    for (const auto &c : cases) {
        // Points the entry at a name that does not exist, as if the company had been renamed
        // since.
        if (c.gone)
            registryset(historypos, "LastFile", folder.filePath("renamed.vtd"));
        setfiledialoghook([&](const FileDialogCall &) { return c.chosen; });
        start(c.opened, [&](w_login &window) {
            if (!c.chosen.isEmpty())
                click(window.cb_open);
            type(window.sle_password, "brevak\r");
        });
        EXPECT_EQ(registryget(historypos, "LastFile"), c.remembered) << (c.opened + ' ' + c.chosen).toStdString();
    }
    setfiledialoghook(unexpectedfiledialog);
}

TEST_F(Login, SaysWhyItOffersNoUsers)
{
    sqlca.connect(file);
    run("drop table p_user_privilege");
    must(sqlca.commit());
    sqlca.disconnect();
    EXPECT_EQ(start("\x1b"), "");
    EXPECT_EQ(texts.join('|'), "no such table: p_user_privilege");
}

TEST_F(Login, ShowsWhereItsFileIs)
{
    // A folder name of 200 characters is too long for the label, so the middle has to give way:
    // the start of the path and the file name stay readable around the "…".
    const QString deep = folder.filePath(QString(200, 'x'));
    ASSERT_TRUE(QDir().mkpath(deep) && QFile::copy(file, deep + "/甲.vtd"));
    start(deep + "/甲.vtd", [&](w_login &window) {
        idle();
        const QString shown = window.st_file.text();
        EXPECT_TRUE(shown.startsWith('(' + deep.left(4)) && shown.contains("…x") && shown.endsWith("/甲.vtd)"))
            << shown.toStdString();
        type("\x1b");
    });
}

TEST_F(Login, LetsNobodyIntoADamagedFile)
{
    ASSERT_EQ(sqlca.connect(file), 0);
    // SQLite numbers its pages from 1, so page n starts at byte (n - 1) * 4096, for example page 3
    // at 8192. The page size is taken to be 4096.
    const int page = rows("select rootpage from sqlite_schema where name = 'p_kclog'").toInt(); // which no login reads
    sqlca.disconnect();
    QFile company(file);
    ASSERT_TRUE(company.open(QIODevice::ReadWrite) && company.seek((page - 1) * 4096));
    // Only this one table is destroyed. Users and grants could still be read, so the damage shows
    // only if the file as a whole is checked.
    company.write(QByteArray(4096, '\0'));
    company.close();
    EXPECT_EQ(start(file,
                    [](w_login &window) {
                        type(window.sle_password, "brevak\r");
                        EXPECT_EQ(window.ddlb_user.totalitems(), 0);
                        type("\x1b");
                    }),
              "");
    EXPECT_EQ(texts.join('|'), "连接数据文件失败!\r\n\r\n数据文件已经损坏！");
}

// A new company is complete or does not exist, and no other file is touched.
TEST_F(Login, MakesCompanies)
{
    const QString refused = "无法在指定的位置创建新的数据文件，请重新指定一个位置！",
                  failed = "新建数据文件失败，请重试！", templatefile = gnv_app.is_apppath() + '/' + g_s_tpl_file;
    QDir(folder.path()).mkdir("other");
    const QString former = folder.filePath("other/former.vtd"), deserted = folder.filePath("other/deserted.vtd");
    ASSERT_EQ(copyfile(file, former), 1);
    const QString link = folder.filePath("other/link.vtd");
    QFile::link(templatefile, link);
    // A crash has left this journal, and its company file was deleted afterwards.
    sqlca.connect(former);
    // With a cache of one page, changes spill into the file before they are committed, and the
    // journal on disk then holds what a rollback needs.
    must(sqlca.immediate("pragma cache_size = 1; pragma cache_spill = on"));
    run("update p_privilege set itemtext = 'a'");
    must(sqlca.commit());
    run("update p_privilege set itemtext = 'b'");
    // Copied while the second update is still uncommitted, so it is a journal that SQLite would
    // play back into a database of that name.
    ASSERT_EQ(copyfile(former + "-journal", deserted + "-journal"), 1);
    sqlca.disconnect();

    const QString made = "新公司已经建好，请登录：\r\n\r\n用户：系统管理员\r\n密码：brevak\r\n\r\n"
                         "登录以后请换一个密码：系统 → 修改您的密码";
    const struct {
        QString target, text;
        bool diskfull;
    } cases[] = {
        {link, refused, false},
        {file, refused, false},
        {folder.filePath("other/../company.vtd"), refused, false},
        {folder.filePath("other/FORMER.vtd"), refused, false},
        {folder.filePath("none/new.vtd"), failed, false},
        {folder.filePath("other/full.vtd"), failed, true},
        {folder.filePath("other/new.vtd"), made, false},
        {former, refused, false}, // even if the user tells the dialog to replace it
        {deserted, made, false},
    };
    // A file that is missing gives an empty array, so "still not there" compares as unchanged.
    const auto bytes = [](const QString &name) {
        QFile content(name);
        return content.open(QIODevice::ReadOnly) ? content.readAll() : QByteArray();
    };
    // Writing beyond the size limit would end the process by this signal; ignored, it becomes an
    // ordinary write error.
    std::signal(SIGXFSZ, SIG_IGN);
    const QByteArray fresh = bytes(templatefile), used = bytes(file);
    for (const auto &c : cases) {
        const QByteArray before = bytes(c.target);
        setfiledialoghook([&](const FileDialogCall &) { return c.target; });
        const QString inside = start(file, [&](w_login &window) {
            rlimit limit;
            getrlimit(RLIMIT_FSIZE, &limit);
            // Only the soft limit drops, to 100000 bytes. The hard one is kept, as an ordinary
            // process could not raise it again.
            const rlimit full{100000, limit.rlim_max};
            if (c.diskfull)
                setrlimit(RLIMIT_FSIZE, &full);
            click(window.cb_new);
            // Restored right after the click, before anything else has to write.
            setrlimit(RLIMIT_FSIZE, &limit);
            // After a refusal or a failure the login goes on with the company it had.
            EXPECT_EQ(gnv_app.i_s_dbfile, c.text == made ? c.target : file);
            EXPECT_EQ(window.ddlb_user.totalitems(), 1);
            type(c.text == made ? "brevak\r" : "\x1b");
        });
        EXPECT_EQ(!inside.isEmpty(), c.text == made);
        setfiledialoghook(unexpectedfiledialog);
        EXPECT_EQ(texts.join('|'), c.text) << c.target.toStdString();
        // A new company equals the template byte for byte even after a login, so nothing of the
        // old journal got into it. Any other target is as it was before.
        EXPECT_TRUE(bytes(c.target) == (c.text == made ? fresh : before)) << c.target.toStdString();
    }
    EXPECT_TRUE(bytes(templatefile) == fresh);
    EXPECT_TRUE(bytes(file) == used);
    // The full list also rules out a half-written full.vtd, temporary files and the deserted
    // journal.
    EXPECT_EQ(QDir(folder.filePath("other")).entryList(QDir::Files).join(' '),
              "deserted.vtd former.vtd link.vtd new.vtd");
}
