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
}

TEST_F(OtherPrograms, CloseTheCompanyFileWhenTheyWouldStopItsDatabase)
{
    gnv_app.pfc_open({});
    EXPECT_EQ(uo_syncproc().of_runandwait("dbstop.exe vantor /y"), 1);
    EXPECT_FALSE(sqlca.isconnected());
}
