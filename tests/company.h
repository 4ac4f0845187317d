#pragma once

#include "services/globals.h"
#include "tests/must.h"
#include "tests/platform/grids.h"
#include "tests/user.h"

#include "platform/print/printers.h"
#include "platform/sql/reading.h"
#include "platform/system/files.h"
#include "platform/system/profile.h"
#include "platform/value/clock.h"

// A user at work: a fresh company with what every new one starts with, user 00, work date 2004-02-10, which is today,
// and no settings on the machine.
class CompanyTest : public testing::Test
{
protected:
    CompanyTest()
    {
        setsettingsfolder(folder.filePath("settings"));
        // If root runs the tests, a login would otherwise return a company on loan in the machine's own server folder.
        registryset(rootpos + "\\Option", "ServerFolder", folder.filePath("server"));
        setprintfolder(folder.filePath("prints"));
        setclock(QDateTime(QDate(2004, 2, 10), QTime(8, 30)));
        EXPECT_EQ(copyfile(gnv_app.is_apppath() + "/" + g_s_tpl_file, file), 1);
        EXPECT_EQ(sqlca.connect(file), 0) << sqlca.sqlerrtext.toStdString();
        gnv_app.i_s_dbfile = file;
        gnv_logininf.of_setuser("00", "系统管理员");
        gnv_logininf.of_setworkdate(today());
    }
    ~CompanyTest() override
    {
        sqlca.disconnect();
        setclock({});
        setsettingsfolder({});
    }

    // Replaces the fresh company with the demo company.
    void usedemo()
    {
        sqlca.disconnect();
        EXPECT_EQ(copyfile(gnv_app.is_apppath() + "/" + g_s_demo_file, file), 1);
        EXPECT_EQ(sqlca.connect(file), 0);
        gnv_logininf.of_refresh();
    }

    // A statement that has to succeed.
    static void run(const QString &sql, const Arguments &args = {})
    {
        EXPECT_FALSE(sqlca.exec(sql, args)) << sql.toStdString() << ": " << sqlca.sqlerrtext.toStdString();
    }

    // The result of a reading that has to succeed.
    template <typename T> static T got(const Reading<T> &reading)
    {
        EXPECT_FALSE(reading.failed()) << reading.error().text.toStdString();
        return reading.failed() ? T() : *reading;
    }

    // A result, or what a grid holds, as one text: a line for each row.
    static QString rows(const QString &sql, const Arguments &args = {}) { return ::rows(sqlca, sql, args); }
    static QString rows(const GridCore &grid, const QString &columns, Buffer buffer = Primary)
    {
        return ::rows(grid, columns, buffer);
    }

    QTemporaryDir folder;
    QString file = folder.filePath("company.vtd");
};
