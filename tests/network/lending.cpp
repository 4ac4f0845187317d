/*
 * Tests that lend a company file to a database server and take it back, mostly checking that
 * nothing is lost, changed or usable in two places at once. The usual path is to prepare the file
 * through sqlca, lend it, work over the connection, give it back and read the file again. Several
 * tests break that path on purpose, by killing or starving the keeper, moving or replacing the
 * file or refusing the start, and then check what is left on disk. Calls such as exec and commit
 * return true on failure here, while lend, stop and command return an empty text on success.
 */
#include "tests/network/network.h"

#include <QElapsedTimer>
#include <QRegularExpression>

#include <linux/capability.h>
#include <sys/prctl.h>
#include <sys/resource.h>

#include <csignal>

class Loan : public NetworkTest
{
};

TEST_F(Loan, ReturnsTheFileAsItWas)
{
    use(gnv_app.is_apppath() + "/" + g_s_demo_file);
    // These values are awkward to carry as text: a tab, a line break, a backslash, a character
    // beyond 16 bits, an empty string that must not become null, and a literal \N, which
    // PostgreSQL's COPY format reads as null.
    run("update p_khxxb set khdz = ?, khlxr = '', khcz = '\\N', reject_line = -99999999999.9999 where khdm = 'KH001'",
        {"a\tb\r\nc\\d 😀"});
    // The table name holds $$ and $body$, which could end a dollar-quoted string early, and
    // "order" is a reserved word. The view late is created before the view early that it reads, so
    // views cannot simply be recreated in their stored order.
    save("create table a$$b$body$ (id integer primary key autoincrement);"
         "create table own (\"order\" integer, a numeric(12,2) default 1.5, b varchar(5), unique (a, b));"
         "create view late as select * from early; create view early as select a / 2 half from own;"
         "insert into own values (1, 0.1, 'x'); insert into pubsequence values (77777, 1); delete from pubsequence");
    const QMap<QString, QString> before = contents(file);
    chmod(QFile::encodeName(file), 0640);
    // The loan goes through a link, yet it is the file behind it that must come back; both names
    // must still be there at the end.
    const QString link = folder.filePath("link.vtd");
    QFile::link(file, link);
    sqlca.disconnect();

    ASSERT_EQ(server.lend(link), "");
    ASSERT_EQ(sqlca.Transaction::connect(server.address), 0);
    // The stored 0.1 divided by 2 must give 0.05, so the server has to calculate with decimals as
    // the file does.
    EXPECT_EQ(rows("select half from late"), "0.05");
    // True means that the insert failed: (0.1, 'x') is there already, so the unique constraint
    // must have come along.
    EXPECT_TRUE(sqlca.exec("insert into own (a, b) values (0.1, 'x')"));
    save("update own set a = a");
    ASSERT_NO_FATAL_FAILURE(giveback());
    expectsame(before, contents(file));
    // The mask leaves out the bits 0x0700, which describe the current user instead of the file's
    // owner. Mode 0640 thus gives 0x6040.
    EXPECT_EQ(QFile::permissions(file) & 0x7077, QFile::ReadOwner | QFile::WriteOwner | QFile::ReadGroup);
    EXPECT_EQ(neighbours().join(' '), "company.vtd link.vtd");
}

TEST_F(Loan, LetsNoKeyBeUsedAgainAfterIt)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    save("insert into pubsequence (val) values (1), (1)");
    ASSERT_NO_FATAL_FAILURE(giveback());
    const int last = rows("select max(sequence) from pubsequence").toInt();
    // With the table emptied, only the stored counter can keep the next key above the last one;
    // without it, numbering would start again below.
    save("delete from pubsequence; insert into pubsequence (val) values (1)");
    EXPECT_GT(rows("select sequence from pubsequence").toInt(), last);
}

// SQLite keeps the counter under the name as written, LOG, while PostgreSQL folds the unquoted
// name to log, so a lookup by exact spelling would miss it. Keys 1 and 2 are used before the loan,
// 3 during it and 4 after it, and newkey then gives 5, although 2 and 3 were deleted.
TEST_F(Loan, ReusesNoKeyOfATableWithANameInCapitals)
{
    save("create table LOG (id integer primary key autoincrement, a long);"
         "insert into LOG (a) values (1), (1); delete from LOG where id = 2");
    ASSERT_NO_FATAL_FAILURE(lend());
    save("insert into log (a) values (1)");
    EXPECT_EQ(rows("select id from log order by id"), "1\n3");
    save("delete from log where id = 3");
    ASSERT_NO_FATAL_FAILURE(giveback());
    save("insert into log (a) values (1)");
    EXPECT_EQ(rows("select id from log order by id"), "1\n4");
    EXPECT_EQ(got(sqlca.newkey("log")), 5);
}

TEST_F(Loan, DoesNotBeginWithWhatTheServerCannotKeep)
{
    const QString sound = folder.filePath("sound.vtd");
    copyfile(file, sound);
    const struct {
        QString change, named;
    } cases[] = {
        {"create trigger guard after insert on p_stock begin select 1; end", "guard"},
        {"update p_spxxb set dj = '很贵'", "p_spxxb.dj 中的“很贵”"},
        {"create view clever as select typeof(ckmc) from p_stock", "clever"},
    };
    for (const auto &c : cases) {
        // Each case starts again from the sound copy, so that what an earlier case added cannot
        // cause the refusal.
        use(sound);
        sqlite3 *database = nullptr;
        sqlite3_open(file.toUtf8(), &database);
        EXPECT_EQ(sqlite3_exec(database, c.change.toUtf8(), nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(database);
        const QMap<QString, QString> before = contents(file);
        const QString refusal = server.lend(file);
        EXPECT_TRUE(refusal.contains(c.named)) << refusal.toStdString();
        EXPECT_TRUE(server.ends());
        // A refused loan must leave neither a cluster behind nor a change in the file.
        EXPECT_FALSE(QFileInfo::exists(server.folder.cluster()));
        expectsame(before, contents(file));
    }
    server.address.password = deliveredpassword;
    // This file has none of the faults above, so the refusal can only come from the password.
    EXPECT_TRUE(server.lend(sound).contains("共用密码"));
}

TEST_F(Loan, DoesNotBeginWithAFileThatCannotBeReplaced)
{
    // The file belongs to another user, in a folder like /tmp.
    const QByteArray place = QFile::encodeName(folder.path()), company = QFile::encodeName(file);
    if (chown(company, 1, 1) != 0)
        GTEST_SKIP() << "only root can give a file away";
    // In a folder with the sticky bit, only the owner of the file or of the folder may replace a
    // file, even one that everybody can write. Each call returns 0 or -1, so the sum is 0 only if
    // all three succeed.
    ASSERT_EQ(chmod(company, 0666) + chown(place, 1, 1) + chmod(place, 01777), 0);
    server.beforehand = [] { prctl(PR_CAPBSET_DROP, CAP_FOWNER); }; // root's power over others' files
    EXPECT_TRUE(server.lend(file).contains(file));
    EXPECT_EQ(sqlca.connect(file), 0) << sqlca.sqlerrtext.toStdString();
}

TEST_F(Loan, DoesNotBeginOnAPortThatAnotherProgramUses)
{
    const Port taken;
    listen(taken.socket, 1);
    server.address.port = taken.number;
    for (const char *host : {"127.0.0.1", "*"}) { // with "*", the port is free for IPv6
        server.address.host = host;
        const QString refusal = server.lend(file);
        EXPECT_TRUE(refusal.contains("其他程序正在使用它")) << refusal.toStdString();
        // The port must be found taken without leaving the file marked as lent, or this connection
        // would be refused.
        EXPECT_EQ(sqlca.connect(file), 0) << sqlca.sqlerrtext.toStdString();
    }
}

TEST_F(Loan, MayTakeLongButNotStandStill)
{
    server.program = gnv_app.is_apppath() + "/dyingkeeper";
    QElapsedTimer time;
    time.start();
    EXPECT_EQ(server.lend(file), "");
    const qint64 patience = time.elapsed() * 3; // enough for each step, however busy this machine is
    EXPECT_EQ(server.stop(), "");

    // If the first loan took 2000 ms, patience is 6000 and each pause 48, so 125 pauses alone use
    // up the 6000. The loan can succeed only if patience is counted anew at each sign of work and
    // not for the whole.
    server.environment.insert("PAUSE", QString::number(patience / 125)); // it pauses more than 125 times
    time.start();
    EXPECT_EQ(server.lend(file, {"--patience", QString::number(patience)}), "");
    EXPECT_GT(time.elapsed(), patience);
    EXPECT_EQ(server.stop(), "");

    server.environment.remove("PAUSE");
    server.environment.insert("KILL_AT", "marked");
    // A stopped process neither answers nor exits, so only the time limit can end this wait.
    server.environment.insert("STOP", "1");
    EXPECT_EQ(server.lend(file, {"--patience", "1000"}), "网络服务没有及时应答！");
    server.environment = QProcessEnvironment::systemEnvironment();
    EXPECT_TRUE(server.ends());
    ASSERT_NO_FATAL_FAILURE(lend());
    EXPECT_EQ(warehouses(), "一库 二库");
}

TEST_F(Loan, KeepsTheMachineAwakeAsLongAsTheKeeperLives)
{
    // The real systemd-inhibit needs a desktop session. Like it, this script runs the command after its options.
    const QString inhibitor = folder.filePath("systemd-inhibit"), awake = folder.filePath("awake");
    // The empty loop leaves the last argument in "command". The script waits for that command, so
    // the file "awake" exists just as long as it runs.
    writetext(inhibitor,
              "#!/bin/sh\ntouch '" + awake + "'\nfor command; do :; done\n\"$command\"\nrm '" + awake + "'\n");
    chmod(QFile::encodeName(inhibitor), 0700);
    server.environment.insert("PATH", folder.path() + ":" + server.environment.value("PATH"));
    ASSERT_NO_FATAL_FAILURE(lend());
    EXPECT_TRUE(eventually([&] { return QFileInfo::exists(awake); }));
    const pid_t keeper = server.keeper();
    ASSERT_GT(keeper, 0);
    // SIGKILL gives the keeper no chance to tidy up, so the inhibitor must end by itself.
    kill(keeper, SIGKILL);
    EXPECT_TRUE(eventually([&] { return !QFileInfo::exists(awake); }));
}

TEST_F(Loan, KeepsEverybodyOffTheFileAndEndsWithTheLastDesk)
{
    Transaction reader, writer, late; // two have the file open before the loan
    ASSERT_EQ(reader.connect(file), 0);
    ASSERT_EQ(writer.connect(file), 0);
    EXPECT_EQ(warehouses(reader), "一库 二库");
    ASSERT_NO_FATAL_FAILURE(lend({"--linger", "300", "--refresh", "0"}));
    EXPECT_EQ(server.lend(file), "网络服务已经在运行！");
    EXPECT_EQ(late.connect(file), -1);
    EXPECT_EQ(late.sqldbcode, Transaction::Lent);
    // The reader's connection is older than the loan, but its next query must fail with the same
    // message that a new connection gets.
    EXPECT_EQ(warehouses(reader), late.sqlerrtext);

    // A copy is a whole company as of the last refresh, but is used only if the user insists.
    save("insert into p_stock (ckmc) values ('三库')");
    const QString copy = folder.filePath("copy.vtd");
    // The refresh runs in the background, so an early copy may still lack the new row; copying is
    // repeated until it is there. The copy carries the mark of the loan too, hence connect fails
    // until reclaim lifts it.
    EXPECT_TRUE(eventually([&] {
        copyfile(file, copy);
        EXPECT_EQ(late.connect(copy), -1);
        EXPECT_EQ(late.reclaim(copy), 0) << late.sqlerrtext.toStdString();
        return warehouses(late) == "一库 二库 三库";
    }));

    save("insert into p_stock (ckmc) values ('四库')");
    // This was the last desk, so the server must end and return the file without being told to
    // stop.
    sqlca.disconnect();
    EXPECT_TRUE(server.ends());
    EXPECT_EQ(late.connect(file), 0);
    EXPECT_EQ(warehouses(late), "一库 二库 三库 四库");
    EXPECT_TRUE(writer.exec("delete from p_stock")) << "what it holds is no longer the company";
    EXPECT_EQ(writer.sqldbcode, Transaction::Lent);
}

TEST_F(Loan, LeavesAloneAFileThatWasUsedWithoutTheServer)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    save("insert into p_stock (ckmc) values ('网上')");
    // Reclaiming makes the file usable here while the server still runs, so from now on there are
    // two diverging companies. The file keeps the local one, and the server's is saved beside it
    // under a name with "company-".
    ASSERT_EQ(sqlca.reclaim(file), 0);
    save("insert into p_stock (ckmc) values ('本机')");
    ASSERT_NO_FATAL_FAILURE(giveback());
    EXPECT_EQ(warehouses(), "一库 二库 本机");

    ASSERT_EQ(neighbours().size(), 2);
    const QString rescued = folder.filePath(neighbours().filter("company-").value(0));
    EXPECT_EQ(sqlca.connect(rescued), 0);
    EXPECT_EQ(warehouses(), "一库 二库 网上");
    EXPECT_EQ(server.command({"--recover"}), "");
    EXPECT_TRUE(server.printed.endsWith(rescued)) << server.printed.toStdString();

    // The notice is printed until it is deleted, together with later ones.
    ASSERT_NO_FATAL_FAILURE(lend());
    save("delete from p_stock");
    QFile::remove(file);
    ASSERT_EQ(server.stop(), "");
    EXPECT_EQ(server.command({"--recover"}), "");
    EXPECT_TRUE(server.printed.contains(rescued)) << server.printed.toStdString();
    EXPECT_EQ(server.printed.count("已另存为"), 2);
}

TEST_F(Loan, LeavesAloneACopyThatWasPutBack)
{
    const QString copy = folder.filePath("copy.vtd");
    ASSERT_NO_FATAL_FAILURE(lend({"--refresh", "0"}));
    copyfile(file, copy);
    save("insert into p_stock (ckmc) values ('错了')");
    QString log;
    // The copy is put back only after a refresh is logged, when the keeper has written to the file
    // since the copy was taken.
    ASSERT_TRUE(eventually([&] { return readtext(server.folder.log(), log), log.contains("keeper: refreshed"); }));
    copyfile(copy, file);
    save("insert into p_stock (ckmc) values ('后来')");
    ASSERT_EQ(server.stop(), "");
    expectsame(contents(copy), contents(file));
    EXPECT_EQ(sqlca.connect(folder.filePath(neighbours().filter("company-").value(0))), 0);
    EXPECT_EQ(warehouses(), "一库 二库 错了 后来");
}

TEST_F(Loan, NeedsNoFolderThatCanBeSynced)
{
    server.program = gnv_app.is_apppath() + "/dyingkeeper";
    server.environment.insert("NO_FOLDER_SYNC", "1");
    ASSERT_NO_FATAL_FAILURE(lend());
    save("insert into p_stock (ckmc) values ('三库')");
    ASSERT_NO_FATAL_FAILURE(giveback());
    EXPECT_EQ(warehouses(), "一库 二库 三库");
}

TEST_F(Loan, OutlastsAFullDisk)
{
    ASSERT_NO_FATAL_FAILURE(lend({"--refresh", "0"}));
    const rlimit little{.rlim_cur = 100000, .rlim_max = 100000};
    const pid_t keeper = server.keeper();
    ASSERT_GT(keeper, 0);
    // The limit stands in for a full disk: the keeper can no longer write any file beyond 100000
    // bytes, while the server's own processes, already running, are not limited.
    ASSERT_EQ(prlimit(keeper, RLIMIT_FSIZE, &little, nullptr), 0);
    save("insert into p_stock (ckmc) values ('三库')");
    QString log;
    EXPECT_TRUE(eventually([&] { return readtext(server.folder.log(), log), log.contains("not refreshed"); }));
    save("insert into p_stock (ckmc) values ('四库')");
    kill(keeper, SIGTERM);
    EXPECT_TRUE(server.ends());
    // The failed return must leave no half-written draft, and the file must stay marked as lent,
    // since the newest rows are only in the cluster.
    EXPECT_EQ(neighbours().join(' '), "company.vtd");
    EXPECT_EQ(sqlca.connect(file), -1);
    EXPECT_EQ(sqlca.sqldbcode, Transaction::Lent);

    // Now the server works, but the new file cannot be created: a folder has its name.
    const QString draft = folder.filePath(".company.vtd.new");
    QDir().mkpath(draft);
    EXPECT_TRUE(server.stop().startsWith(draft));
    QDir().rmdir(draft);
    ASSERT_NO_FATAL_FAILURE(giveback());
    EXPECT_EQ(warehouses(), "一库 二库 三库 四库");
}

TEST_F(Loan, OutlastsAFolderThatIsGone)
{
    const QString stick = folder.filePath("stick"), away = folder.filePath("away");
    QDir().mkpath(stick);
    copyfile(file, stick + "/company.vtd");
    file = stick + "/company.vtd";
    ASSERT_NO_FATAL_FAILURE(lend());
    save("insert into p_stock (ckmc) values ('三库')");
    QDir().rename(stick, away);
    const QString reason = server.stop();
    EXPECT_TRUE(reason.startsWith(stick)) << reason.toStdString();
    // The text after the first ": " must be neither empty nor contain small Latin letters, so an
    // untranslated system message such as "No such file or directory" would fail here.
    EXPECT_FALSE(reason.section(": ", 1).contains(QRegularExpression("^$|[a-z]"))) << reason.toStdString();
    QDir().rename(away, stick);
    ASSERT_NO_FATAL_FAILURE(giveback());
    EXPECT_EQ(warehouses(), "一库 二库 三库");
}

TEST_F(Loan, OutlastsTheVersionOfItsServer)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    save("insert into p_stock (ckmc) values ('三库')");
    const pid_t keeper = server.keeper();
    ASSERT_GT(keeper, 0);
    kill(keeper, SIGKILL);
    ASSERT_TRUE(server.ends());

    QFile maker(server.folder.cluster() + "/PG_VERSION");
    // Unbuffered, so that each write is in the file before stop reads it.
    ASSERT_TRUE(maker.open(QIODevice::ReadWrite | QIODevice::Unbuffered));
    const QByteArray version = maker.readAll();
    EXPECT_TRUE(maker.seek(0) && maker.write("98") == 2); // one that this machine does not have
    EXPECT_TRUE(server.stop().contains("postgresql-98"));
    EXPECT_TRUE(maker.seek(0) && maker.write(version) == version.size());
    ASSERT_NO_FATAL_FAILURE(giveback());
    EXPECT_EQ(warehouses(), "一库 二库 三库");
}

TEST_F(Loan, EndsWhileADeskIsInTheMiddleOfItsWork)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    save("insert into p_stock (ckmc) values ('三库')");
    // This delete stays uncommitted. Stopping must not wait for it: it is undone, the saved row
    // comes back with the file, and the desk learns of it when its commit fails.
    run("delete from p_stock");
    ASSERT_EQ(server.stop(), "");
    EXPECT_TRUE(sqlca.commit());
    EXPECT_EQ(sqlca.sqldbcode, Transaction::Undone);
    ASSERT_EQ(sqlca.connect(file), 0);
    EXPECT_EQ(warehouses(), "一库 二库 三库");
}
