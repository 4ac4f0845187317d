#include "uibase/data/uo_syncproc.h"

#include "tests/company.h"

class OtherPrograms : public CompanyTest
{
};

TEST_F(OtherPrograms, AreWaitedForAndEndedInTime)
{
    const QString done = folder.filePath("done");
    uo_syncproc runner;
    runner.of_setwindow("HIDE");
    EXPECT_EQ(runner.of_runandwait("/bin/sh -c \"sleep 0.05; echo > " + done + "\""), 1);
    EXPECT_TRUE(fileexists(done));

    EXPECT_EQ(runner.of_settimeout(-2), -1);
    EXPECT_EQ(runner.of_settimeout(*Decimal::fromtext(u"0.05")), 1);
    EXPECT_EQ(runner.of_runandwait("/bin/sleep 1000"), 1);

    const Answers answers{1};
    EXPECT_EQ(runner.of_run("nosuchprogram /y"), -1);
    EXPECT_EQ(answers.texts.join('|'), QString::number(ENOENT));
}

TEST_F(OtherPrograms, StartAsTheyWereSetUp)
{
    uo_syncproc runner;
    EXPECT_EQ(runner.of_setpriority(16), -1);
    EXPECT_EQ(runner.of_setpriority(uo_syncproc::idle_priority_class), 1);
    runner.of_setcurrentdirectory(folder.path());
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
    EXPECT_EQ(std::tuple(wished.ul_flags, wished.ui_showwindow, wished.ul_y, wished.ul_xsize),
              std::tuple(2, 3, 20, 300));
    EXPECT_EQ(runner.of_setwindow("hidden"), -1);
    EXPECT_TRUE(runner.of_isenabled(uo_syncproc::startf_useshowwindow));
}

TEST_F(OtherPrograms, CloseTheCompanyFileWhenTheyWouldStopItsDatabase)
{
    gnv_app.pfc_open({});
    EXPECT_EQ(uo_syncproc().of_runandwait("dbstop.exe vantor /y"), 1);
    EXPECT_FALSE(sqlca.isconnected());
}
