/*
 * Starts real programs, replaces programs by functions and checks the lock that tells whether a
 * program is already running. The helper script writes its folder and arguments to a file, which
 * the test then reads.
 */
#include "platform/system/process.h"

#include "tests/platform/system/settingstest.h"

#include <QProcess>

class Processes : public SettingsTest
{
};

TEST_F(Processes, RunToTheirEndOrTheTimeOut)
{
    QDir(folder.path()).mkdir("with blank");
    const QString program = folder.filePath("with blank/tool");
    // The answer goes to a relative name, so it also proves in which folder the program ran.
    ASSERT_EQ(writebytes(program, "#!/bin/sh\nprintf %s \"$PWD|$1|$2\" >answer\n"), 1);
    QFile::setPermissions(program, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);

    // The path contains a blank and must be found with and without quotes.
    for (const QString &name : {program, u'"' + program + u'"'}) {
        EXPECT_EQ(runandwait(name + " one \"two three\"", folder.path(), true), 1);
        EXPECT_EQ(bytes("answer"), folder.path().toUtf8() + "|one|two three");
        QFile::remove(folder.filePath("answer"));
    }
    // Running into the time limit still returns 1; only a program that cannot be started gives -1.
    EXPECT_EQ(runandwait("sleep 1000", {}, true, 10), 1);
    EXPECT_EQ(runandwait("no-such-program"), -1);
    EXPECT_EQ(run("no-such-program"), -1);
}

TEST_F(Processes, CanBeReplacedByFunctions)
{
    QStringList got;
    registerprogram("DbStop.exe", [&](const QStringList &arguments) {
        got = arguments;
        return 1;
    });
    for (const char *command : {"dbstop.exe vantor /y", "C:\\Program Files\\db\\DBSTOP.EXE  vantor /y"}) {
        got.clear();
        EXPECT_EQ(runandwait(command), 1);
        EXPECT_EQ(got.join('|'), "vantor|/y") << command;
    }
    // An empty function removes the replacement.
    registerprogram("dbstop.exe", {});
    EXPECT_EQ(run("dbstop.exe vantor /y"), -1);
}

TEST_F(Processes, HoldTheirLockUntilTheyEnd)
{
    QProcess other;
    // With --no-fork the command takes the place of flock, and exec that of the shell, so the kill
    // ends the one process holding the lock. The word locked is printed only once the lock is
    // held.
    other.start("flock", {"--no-fork", folder.filePath("program.lock"), "sh", "-c", "echo locked; exec sleep 1000"});
    ASSERT_TRUE(other.waitForReadyRead());
    EXPECT_TRUE(alreadyrunning("program"));
    other.kill();
    other.waitForFinished();
    EXPECT_FALSE(alreadyrunning("program")) << "a dead process holds nothing";
    EXPECT_FALSE(alreadyrunning("program")) << "asked again by the same process";
}
