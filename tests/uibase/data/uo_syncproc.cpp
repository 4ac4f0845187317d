/*
 * Starts real programs through uo_syncproc and checks what the caller learns about them. of_run
 * returns at once, of_runandwait returns when the program ends or the timeout expires, and both
 * answer 1 on success and -1 when the start fails. Settings such as directory, priority and window
 * are made on the object before the start. Failures reach the user as a message box, which a hook
 * captures here.
 */
#include "uibase/data/uo_syncproc.h"

#include "tests/company.h"

#include <QThread>

#include <csignal>

class OtherPrograms : public CompanyTest
{
};

TEST_F(OtherPrograms, AreWaitedForAndKilledAtTheTimeout)
{
    const QString done = folder.filePath("done");
    uo_syncproc runner;
    runner.of_setwindow("HIDE");
    // The file appears only after the sleep, so finding it on the next line shows that the call
    // has waited.
    EXPECT_EQ(runner.of_runandwait("/bin/sh -c \"sleep 0.05; echo > " + done + "\""), 1);
    EXPECT_TRUE(fileexists(done));

    EXPECT_EQ(runner.of_settimeout(-2), -1);
    EXPECT_EQ(runner.of_settimeout(*Decimal::fromtext(u"0.05")), 1);
    // The program would run far longer than the test. Being stopped by the timeout still counts as
    // 1, not as a failure.
    EXPECT_EQ(runner.of_runandwait("/bin/sleep 1000"), 1);
}

TEST_F(OtherPrograms, KeepRunningWhenNotWaitedFor)
{
    uo_syncproc runner;
    runner.of_setcurrentdirectory(folder.path());
    // The program waits for a file that is written only after of_run has returned, so a call that
    // waited would block. The limit of 60 seconds ends the program if the test stops early.
    EXPECT_EQ(runner.of_run("timeout 60 sh -c \"until [ -e asked ]; do sleep 0.01; done; echo > answer\""), 1);
    ASSERT_EQ(writebytes(folder.filePath("asked"), {}), 1);
    // 6000 rounds of 10 ms give the answer about a minute, the same limit as above.
    for (int i = 0; i < 6000 && !fileexists(folder.filePath("answer")); ++i)
        QThread::msleep(10);
    EXPECT_TRUE(fileexists(folder.filePath("answer")));
}

TEST_F(OtherPrograms, ReportTheSystemsErrorNumber)
{
    QString told;
    setmessageboxhook([&](const MessageBoxCall &call) { return told += call.title + ' ' + call.text, 1; });
    // The hook refers to the local variable told, so it must be replaced before that goes out of
    // scope, even if the test leaves early.
    const auto restored = qScopeGuard([] { setmessageboxhook(unexpectedbox); });

    const QString text = folder.filePath("text"), garbage = folder.filePath("garbage");
    writebytes(text, "no program");
    writebytes(garbage, "no program");
    // Both files hold the same text. This one may be executed, so the system gets as far as its
    // format (ENOEXEC), while the other fails on its permissions (EACCES).
    QFile::setPermissions(garbage, QFile::ReadOwner | QFile::ExeOwner);
    const struct {
        QString command, directory;
        int number;
    } cases[] = {
        {"nosuchprogram /y", "", ENOENT},
        {text, "", EACCES},
        {garbage, "", ENOEXEC},
        {"true", text, ENOTDIR},
    };
    for (const auto &c : cases) {
        for (const auto start : {&uo_syncproc::of_run, &uo_syncproc::of_runandwait}) {
            uo_syncproc runner;
            runner.of_setcurrentdirectory(c.directory);
            EXPECT_EQ((runner.*start)(c.command), -1) << c.command.toStdString();
            // Taking the text empties it, so each start is compared with its own box only.
            EXPECT_EQ(std::exchange(told, {}), "Create Process Failed " + QString::number(c.number));
        }
    }

    // A process that ignores SIGCHLD cannot wait for its children.
    struct sigaction ignored = {}, former;
    ignored.sa_handler = SIG_IGN;
    sigaction(SIGCHLD, &ignored, &former);
    // The program itself starts, so the answer is 1 although the wait fails with a box.
    EXPECT_EQ(uo_syncproc().of_runandwait("true"), 1);
    // The setting belongs to the whole process and would disturb the waits of later tests.
    sigaction(SIGCHLD, &former, nullptr);
    EXPECT_EQ(told, "Wait Failed " + QString::number(ECHILD));
}

TEST_F(OtherPrograms, StartAsTheyWereSetUp)
{
    uo_syncproc runner;
    EXPECT_EQ(runner.of_setpriority(16), -1);
    EXPECT_EQ(runner.of_setpriority(uo_syncproc::idle_priority_class), 1);
    runner.of_setcurrentdirectory(folder.path());
    // Without arguments nice prints the niceness it runs with, and 19 is the lowest priority.
    EXPECT_EQ(runner.of_runandwait("/bin/sh -c \"nice > priority\""), 1);
    QString priority;
    readtext(folder.filePath("priority"), priority);
    EXPECT_EQ(priority.trimmed(), "19");

    runner.of_setwindow("maximize");
    runner.of_setwindow("off");
    runner.of_setposition(10, 20);
    runner.of_setsize(300, 0);
    runner.of_setposition(0, 0);
    const auto &wished = runner.istr_startupinfo;
    // Switching off and the position 0, 0 clear flags but keep the values: 3 and 20 are still
    // stored, while only the flag of the size is left.
    EXPECT_EQ(std::tuple(wished.ul_flags, wished.ui_showwindow, wished.ul_y, wished.ul_xsize),
              std::tuple(2, 3, 20, 300));
    EXPECT_EQ(runner.of_setwindow("hidden"), -1);
    EXPECT_TRUE(runner.of_isenabled(uo_syncproc::startf_useshowwindow));
}

TEST_F(OtherPrograms, CloseTheCompanyFileInsteadOfStoppingItsDatabase)
{
    gnv_app.pfc_open({});
    // Were the program really started, the call would answer -1 as for an unknown command. It is
    // recognised by its name, and the connection is closed in its place.
    EXPECT_EQ(uo_syncproc().of_runandwait("dbstop.exe vantor /y"), 1);
    EXPECT_FALSE(sqlca.isconnected());
}
