/*
 * Runs a database transaction class against real files and checks what is stored, what is refused
 * and how each result is reported. Most tests change data through sqlca and read it back with
 * rows, while a second connection to the same file shows what another program would see, which is
 * committed work only. Calls that return an error object convert to true on failure, so
 * EXPECT_FALSE around exec, read, upgrade or commit means success, whereas connect, check and
 * rollback return 0 or -1. Nothing is visible to the second connection before a commit, and a
 * write by it needs the first one to have no work open.
 */
#include "platform/sql/longwait.h"
#include "platform/value/clock.h"
#include "tests/platform/database.h"

#include <QEventLoop>
#include <QFile>
#include <QTimer>

#include <fcntl.h>

#include <thread>

namespace
{
class Sql : public DatabaseTest
{
protected:
    // A constructor cannot use ASSERT_EQ, because that returns from the function, so a failed
    // connect is only recorded and the test body still runs.
    Sql() { EXPECT_EQ(other.connect(file), 0); }

    Transaction other; // as if another program had opened it
};

// A file that cannot be opened gives the same empty array as an empty file, so a comparison with
// empty content does not prove that the file exists.
QByteArray content(const QString &file)
{
    QFile in(file);
    return in.open(QIODevice::ReadOnly) ? in.readAll() : QByteArray();
}

// A failed ASSERT_TRUE leaves only this function; the calling test goes on.
void write(const QString &file, const QByteArray &content)
{
    QFile out(file);
    ASSERT_TRUE(out.open(QIODevice::WriteOnly) && out.write(content) == content.size());
}
}

TEST_F(Sql, RefusesOtherAndDamagedFilesWithoutChangingThem)
{
    // The keys differ by their number and cycle through the letters, so i = 27 gives forty b and
    // then 27. With at least 40 bytes each, 200 keys need more than 8000 bytes, so the table
    // cannot fit into one block of 4096.
    for (int i = 0; i < 200; ++i)
        run("insert into line values (?, 1, 1, 1, 1)", {QString(40, QChar(u'a' + i % 26)) + QString::number(i)});
    must(sqlca.commit());
    // Both connections are closed before the bytes are read, so that nothing is still open when
    // the sound copy is taken.
    other.disconnect();
    sqlca.disconnect();
    const QByteArray sound = content(file);
    QByteArray overwritten = sound;
    // Only the last 4096 bytes are cleared. The start of the file stays intact, so connect accepts
    // this case and the damage is left for check to find.
    overwritten.replace(sound.size() - 4096, 4096, QByteArray(4096, '\0'));

    const struct {
        QString name;
        QByteArray content;
        QString text;
    } cases[] = {
        {"empty", "", "数据文件是空的！"},
        {"text", QByteArray("no database at all\n").repeated(50), "该文件不是数据文件！"},
        {"cut", sound.first(sound.size() / 2), "数据文件已经损坏！"},
        {"overwritten", overwritten, "数据文件已经损坏！"},
    };
    for (const auto &c : cases) {
        const QString name = folder.filePath(c.name);
        write(name, c.content);
        // Three cases already fail in connect, and the overwritten one fails in the check below.
        // Either way the last failing call has set the sqlerrtext that is compared afterwards.
        EXPECT_EQ(sqlca.connect(name), c.name == "overwritten" ? 0 : -1) << c.name.toStdString();
        if (sqlca.isconnected()) {
            EXPECT_EQ(sqlca.check(), -1);
        }
        EXPECT_EQ(sqlca.sqlerrtext, c.text) << c.name.toStdString();
        sqlca.disconnect();
        // Compared after the disconnect, so that a change made while closing would be noticed too.
        EXPECT_EQ(content(name), c.content) << c.name.toStdString() << " was changed";
    }
    // SQLite by itself would open a temporary database for an empty name and create a missing
    // file, so connect has to refuse both on its own account.
    EXPECT_EQ(sqlca.connect(""), -1);
    EXPECT_EQ(sqlca.connect(folder.path()), -1);
    EXPECT_EQ(sqlca.connect(folder.filePath("missing")), -1);
    // The five files are the original and the four cases. This also shows that the empty case
    // still exists, which content alone cannot tell.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files).size(), 5) << "a file was made";
    // The refused files must not spoil the object: it can still open and check the sound one.
    EXPECT_EQ(sqlca.connect(file), 0) << sqlca.sqlerrtext.toStdString();
    EXPECT_EQ(sqlca.check(), 0) << sqlca.sqlerrtext.toStdString();
}

// Simulates a slow disk: another program locks the file for a while.
TEST_F(Sql, ReportsALongCheckForDamage)
{
    // In this mode the connection keeps its lock after the commit below, so the check by sqlca has
    // to wait until the hook gives the file free.
    must(other.exec("pragma locking_mode = exclusive"));
    must(other.exec("insert into stock values (1, '主仓库')"));
    must(other.commit());
    bool told = false;
    // The hook is called while sqlca waits. The exchange makes sure that the lock is released once
    // only, at the first report that is not the end of a wait.
    LongWait::hook = [&](LongWait::Length length, const QString &) {
        if (length == LongWait::Over || std::exchange(told, true))
            return;
        // The change of mode alone releases nothing; SQLite drops the lock at the next access to
        // the file, which is why a select follows.
        must(other.exec("pragma locking_mode = normal"));
        EXPECT_EQ(rows(other, "select ckcode from stock"), "1"); // releases the lock
    };
    EXPECT_EQ(sqlca.check(), 0) << sqlca.sqlerrtext.toStdString();
    // The hook refers to local variables of this test and must be replaced before they go out of
    // scope.
    LongWait::hook = [](LongWait::Length, const QString &) {};
    EXPECT_TRUE(told);
}

TEST_F(Sql, FindsDamageInALargeFileWhileTheUserWorks)
{
    // A table that is created last normally gets the page at the end of the file, so the bytes
    // cleared below belong to it and not to stock.
    run("create table last (a long)");
    must(sqlca.commit());
    QFile large(file);
    ASSERT_TRUE(large.open(QIODevice::ReadWrite) && large.seek(large.size() - 4096));
    large.write(QByteArray(4096, '\0'));
    // Grows the file to 101 MiB, which is 105906176 bytes. This must follow the clearing, because
    // the seek above counts from the old end.
    large.resize(101 << 20);
    large.close();

    QEventLoop waiting;
    QString told;
    const auto later = [&](const QString &text) {
        told = text;
        waiting.quit();
    };
    // With a function to call, check returns 0 before the result is known. The damage is reported
    // through later, which also ends the event loop.
    EXPECT_EQ(sqlca.check(later), 0);
    // Limits the wait to 30 seconds. If no report comes, told stays empty and the comparison fails
    // instead of the test hanging.
    QTimer::singleShot(30000, &waiting, &QEventLoop::quit);
    waiting.exec();
    EXPECT_EQ(told, "数据文件已经损坏！");
    // Once damage has been found, changes are refused, even to a table other than the one created
    // for the damage.
    EXPECT_TRUE(sqlca.exec("insert into stock values (1, '主仓库')"));
    EXPECT_EQ(sqlca.sqldbcode, Transaction::Damaged);
}

TEST_F(Sql, ReportsWhyAFileCannotBeChanged)
{
    // The key of 9000 characters is longer than two blocks of 4096 bytes, so the row needs new
    // pages and cannot slip into space left on an existing one.
    const auto code = [&](const Value &discount) {
        return sqlca.exec("insert into sale (fplsh, zk) values (?, ?)", {QString(9000, u'a'), discount}).code;
    };
    // This number has 19 significant digits, more than a double can hold exactly.
    EXPECT_EQ(code("123456789012345.6789"), Transaction::TooLarge);
    // SQLite does not set this limit below the present size, so the file merely cannot grow any
    // more.
    run("pragma max_page_count = 1");
    EXPECT_EQ(code(1), Transaction::DiskFull);
    run("pragma query_only = on");
    EXPECT_EQ(code(1), Transaction::ReadOnly);
    ASSERT_EQ(sqlca.connect(file), 0);
    // The open connection still holds the renamed file, while a different file with the same
    // content now has its name. Work written to the old one would be lost to everybody who opens
    // the name.
    ASSERT_TRUE(QFile::rename(file, file + ".old") && QFile::copy(file + ".old", file));
    EXPECT_EQ(code(1), Transaction::Moved);
}

TEST_F(Sql, LeavesOneFileWithTheCommittedWork)
{
    run("insert into stock values (1, '主仓库')");
    must(sqlca.commit());
    // This row stays uncommitted, so that a journal lies beside the file when both are copied.
    run("insert into stock values (2, '分仓库')");
    // What a crash would leave at this moment.
    const QString crashed = folder.filePath("crashed.vtd");
    // SQLite finds a journal by the name of its database, so the copy must be named after the
    // copied file.
    ASSERT_TRUE(QFile::copy(file, crashed) && QFile::copy(file + "-journal", crashed + "-journal"));
    other.disconnect();
    // For the first name the new connection drops the open work, for the second the journal is
    // played back. Both must end with the first row only.
    for (const QString &name : {file, crashed}) {
        sqlca.connect(name);
        EXPECT_EQ(rows("select ckmc from stock"), "主仓库") << name.toStdString();
    }
    sqlca.disconnect();
    // No journal is left behind beside either file.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList({"company.vtd", "crashed.vtd"}));
}

TEST_F(Sql, KeepsEarlierWorkWhenAStatementFails)
{
    run("insert into stock values (1, '主仓库')");
    // The name is taken already, so this insert fails. Only this statement is undone; the first
    // row and the open work remain.
    EXPECT_TRUE(sqlca.exec("insert into stock values (2, '主仓库')"));
    run("create table extra (a long)");
    EXPECT_EQ(rows(other, "select count(*) from stock"), "0") << "uncommitted work is seen elsewhere";
    // The commit stores the first row together with the new table, although a statement between
    // them had failed.
    EXPECT_FALSE(sqlca.commit());
    EXPECT_EQ(rows(other, "select ckmc from stock"), "主仓库");

    run("update stock set ckmc = 'x'");
    run("drop table extra");
    EXPECT_EQ(sqlca.rollback(), 0);
    // The 0 shows that the dropped table is back and empty, so the rollback covers changes to
    // tables as well as to rows.
    EXPECT_EQ(rows("select ckmc, (select count(*) from extra) from stock"), "主仓库 0");
}

TEST_F(Sql, CommitsNothingAfterTheDatabaseHasRolledBack)
{
    run("insert into stock values (1, '主仓库')");
    // Like a full disk, this ends the transaction behind our back.
    EXPECT_TRUE(sqlca.exec("insert or rollback into stock values (1, 'x')"));
    // SQLite has no transaction open any more and would begin a new one here. Storing this row
    // would keep half of the work, so exec and commit both fail until the caller has called
    // rollback.
    EXPECT_TRUE(sqlca.exec("insert into stock values (2, '分仓库')"));
    EXPECT_TRUE(sqlca.commit());
    EXPECT_EQ(sqlca.rollback(), 0);
    EXPECT_EQ(rows("select count(*) from stock"), "0");
    // After the rollback the connection works as usual again.
    run("insert into stock values (2, '分仓库')");
    EXPECT_FALSE(sqlca.commit());
}

TEST_F(Sql, ReportsAFailedCommitOnlyWhenNothingIsStored)
{
    sqlite3_vfs *const system = sqlite3_vfs_find(nullptr);
    // SQLite opens the folder through this call to sync it after deleting the journal. A sync of
    // /dev/null fails, so the error comes when the work is already stored. The plus sign turns the
    // lambda into a plain function pointer, as the cast needs.
    const auto unsyncable = +[](const char *, int *opened) { return *opened = open("/dev/null", O_RDONLY), SQLITE_OK; };
    system->xSetSystemCall(system, "openDirectory", reinterpret_cast<sqlite3_syscall_ptr>(unsyncable));
    run("insert into stock values (1, 'a'); create table t_lent (host, saved)");
    // With its journal gone the work can no longer be undone, so commit has to report success in
    // spite of the failed sync.
    EXPECT_FALSE(sqlca.commit());
    EXPECT_EQ(sqlca.reclaim(file), 0);
    // A null pointer restores the default call. The replacement holds for the whole process and
    // would otherwise reach the tests that follow.
    system->xSetSystemCall(system, "openDirectory", nullptr);

    run("insert into stock values (2, 'b')");
    // Without the journal nothing could undo the row, so it counts as stored and commit must not
    // report a failure, although there is nothing left to delete.
    ASSERT_TRUE(QFile::remove(file + "-journal"));
    EXPECT_FALSE(sqlca.commit());

    // A journal that has moved with its file undoes the work.
    run("insert into stock values (3, 'c')");
    const QString moved = folder.filePath("moved.vtd");
    // Here the journal is still complete under the new name. The next connect plays it back and
    // removes row 3, so this commit has to fail.
    ASSERT_TRUE(QFile::rename(file, moved) && QFile::rename(file + "-journal", moved + "-journal"));
    EXPECT_TRUE(sqlca.commit());
    ASSERT_EQ(sqlca.connect(moved), 0);
    EXPECT_EQ(rows("select ckmc from stock order by 1"), "a\nb");
}

TEST_F(Sql, LocksTheFileOnlyWhileWorkIsOpen)
{
    // After each of these the file must be free: reading, working on temporary tables and a failed
    // insert open no lasting work.
    const char *const free[] = {
        "select * from stock",
        "create temp table work as select ckcode, ckmc from stock",
        "insert into work values (9, 'x')",
        "drop table work",
        "drop table if exists work",
        "insert into stock values (7, null)", // fails, so that nothing is open
    };
    for (int i = 0; i < int(std::size(free)); ++i) {
        const SqlError failed = sqlca.exec(free[i]);
        // Only the last statement, at i = 5, is expected to fail, because its name is null.
        EXPECT_EQ(failed.code, i + 1 < int(std::size(free)) ? 0 : Transaction::MissingValue) << free[i];
        // The second program can write and commit at once only if sqlca holds no lock. The rows
        // get the numbers 0 to 5, and row 1 is used below.
        EXPECT_FALSE(other.exec("insert into stock values (?, ?)", {i, free[i]})) << free[i];
        EXPECT_FALSE(other.commit()) << free[i];
    }

    run("update stock set ckmc = 'mine' where ckcode = 1");
    // Commits from another thread while this one waits in other.exec. The main thread does not
    // touch sqlca until the join.
    std::thread late([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        must(sqlca.commit());
    });
    EXPECT_FALSE(other.exec("update stock set ckmc = ckmc || '!' where ckcode = 1")) << "did not wait";
    late.join();
    must(other.commit());
    // The second update must have read the committed name. Had it worked on the old one, the text
    // would be that of the statement with index 1 and not mine.
    EXPECT_EQ(rows("select ckmc from stock where ckcode = 1"), "mine!");
}

TEST_F(Sql, KeepsTemporaryTablesThroughARollback)
{
    run("create temp table work as select 1 a");
    // The insert opens the work that the rollback ends; the temporary table was made before it and
    // must outlive it.
    run("insert into stock values (1, '主仓库')");
    sqlca.rollback();
    EXPECT_EQ(rows("select a from work"), "1");
}

TEST_F(Sql, BindsParametersByFirstAppearance)
{
    run("insert into stock values (1, 'a'), (2, ':b'), (3, 'c?'), (4, 'd')");
    const QList<Value> none;
    // A name takes the next argument where it first appears, and letter case does not matter. In
    // the first case b gets 1, a gets 2, B repeats 1 and the question mark gets 3. Marks inside
    // quotes and comments take no argument. A list fills as many places as it has values, and an
    // empty list matches no row, so only :one = 4 remains in the fourth case.
    const struct {
        QString sql;
        Arguments args;
        QString result;
    } cases[] = {
        {"select :b, :a, :B, ?", {1, 2, 3}, "1 2 1 3"},
        {"select ckcode from stock where ckmc = ':b' -- :x ?\n and ckcode = :k /* :y */", {2}, "2"},
        {"select ckcode from stock where ckmc in (:list) order by 1", {QStringList{"a", "c?", "zz"}}, "1\n3"},
        {"select ckcode from stock where ckcode in (:list) or ckcode = :one", {none, 4}, "4"},
        {"select ckcode from stock where ckcode not in (:list) and ckcode < ?", {QList<Value>{1, 3}, 4}, "2"},
        // The same text, but each time a different argument is a list.
        {"select ckcode from stock where ckcode in (:k) or ckmc in (:m)", {QList<Value>{1, 2}, "d"}, "1\n2\n4"},
        {"select ckcode from stock where ckcode in (:k) or ckmc in (:m)", {1, QStringList{"c?", "d"}}, "1\n3\n4"},
        {"select count(*) from stock where :all = 1 or ckmc = :name", {1, nullptr}, "4"},
        {"select ? + ?", {1}, "2 parameters, but 1 arguments"},
    };
    for (const auto &c : cases)
        EXPECT_EQ(rows(c.sql, c.args), c.result) << c.sql.toStdString();
    // Names come back in lower case, each once, and a question mark as an empty name; the quoted
    // :x is left out.
    EXPECT_EQ(Transaction::parameters("select ':x', :b, ?, :A where 1 = :b"), QStringList({"b", "", "a"}));
}

TEST_F(Sql, StoresValuesAsTheirColumnsAreDeclared)
{
    const QDate day(2004, 2, 10);
    const QDateTime moment(day, QTime(8, 30, 5));
    const auto decimal = [](const char *text) { return *Decimal::fromtext(QString(text)); };
    // The declared type decides the form: a datetime column adds midnight to a date, a date column
    // drops the time, and decimal(4) rounds 1.00005 to 1.0001. An empty text becomes null in a
    // number column, but 0012 keeps its zeros in a char column.
    const struct {
        const char *column;
        Value value;
        const char *stored; // as the file holds it
    } cases[] = {
        {"shsj", day, "text 2004-02-10 00:00:00"},
        {"shsj", moment, "text 2004-02-10 08:30:05"},
        {"shsj", "2004/2/10", "text 2004-02-10 00:00:00"},
        {"rq", moment, "text 2004-02-10"},
        {"zk", decimal("1.00005"), "real 1.0001"},
        {"zk", decimal("-123456789.1234"), "real -123456789.1234"},
        {"zk", "", "null null"},
        {"stat", decimal("12"), "integer 12"},
        {"fplsh", 12, "text 12"},
        {"fplsh", decimal("12"), "text 12"},
        {"fplsh", "0012", "text 0012"},
    };
    run("create table loose (fplsh char(20), shsj datetime, rq date, zk decimal(4), stat long, n long)");
    // Appending an empty text shows the value as text. Null stays null in this, so coalesce has to
    // name it.
    const QString read = "select typeof(%1), coalesce(%1 || '', 'null') from loose";
    for (const auto &c : cases) {
        run("delete from loose");
        run(QString("insert into loose (%1, n) values (:v, 1)").arg(c.column), {c.value});
        EXPECT_EQ(rows(read.arg(c.column)), c.stored) << "inserted " << c.column;
        // Cleared first, so that the value from the insert cannot make a failed update look right.
        run(QString("update loose set %1 = null").arg(c.column));
        run(QString("update loose set n = 2, %1 = :v where n = 1").arg(c.column), {c.value});
        EXPECT_EQ(rows(read.arg(c.column)), c.stored) << "updated " << c.column;
    }
    // 14 digits before the point and 4 after it make 18, too many for a double, so the value is
    // refused rather than rounded.
    EXPECT_TRUE(sqlca.exec("update sale set zk = ?", {decimal("12345678901234.5678")}));
    EXPECT_EQ(sqlca.sqlerrtext, "数字 12345678901234.5678 的位数太多，不能准确保存！");
    EXPECT_TRUE(sqlca.exec("update sale set shsj = ?", {"someday"}));
}

TEST_F(Sql, ComparesAndCalculatesAsColumnsAreDeclared)
{
    const QDate day(2004, 2, 10);
    run("insert into sale values ('0012', 1, '2004-02-10 00:00:00', '2004-02-10', 0.1, 0)");
    // The same argument is compared with a datetime and a date column, which hold different texts
    // for one day, so it has to be converted for each column. The new zk is rounded as its column
    // is declared, which turns 0.30000000000000004 into 0.3.
    run("update sale set zk = zk + :more, stat = stat + 1 where shsj = :day and rq = :day",
        {*Decimal::fromtext(u"0.2"), day});
    // Each condition must find the single row. Plain SQLite would give 0 for khcode / 4 with
    // khcode 1, as it divides integers without a fraction, and 1.005 lies slightly below its
    // written value as a double, so round has to work on decimal digits to reach 1.01.
    const struct {
        const char *condition;
        Arguments args;
    } matches[] = {
        {"zk = 0.3 and stat = 1", {}}, // and not 0.30000000000000004
        {"s.shsj between :from and :to", {day, day}},
        {"shsj in (:days)", {QList<Value>{nullptr, day}}},
        {":day <= shsj and not :day > shsj", {day}},
        {":day between shsj and s.shsj", {day}},
        {"fplsh = :number and shsj is not :day", {"0012", day.addDays(1)}},
        {"rq = :moment", {QDateTime(day, QTime(8, 0))}},
        {"zk * 10 = :three", {3}},
        {"khcode / 4 = 0.25", {}},
        {"round(1.005, 2) = 1.01 and round(zk, 1) = 0.3 and round(null, 1) is null", {}},
    };
    for (const auto &c : matches)
        EXPECT_EQ(rows(QString("select count(*) from sale s where ") + c.condition, c.args), "1") << c.condition;
}

TEST_F(Sql, ReadsValuesAsTheirColumnsAreDeclared)
{
    run("insert into sale values ('a', 1, '2004-02-10 08:30:00', '2004-02-10', 10, null)");
    // This row holds forms that do not fit the columns: a datetime without a time, a date with one
    // and an unrounded number. Reading has to bring them into the declared form.
    run("insert into sale values ('b', 2, '2004-02-10', '2004-02-10 08:30:00', 0.30000000000000004, null)");
    // The types must be found through the view, even for the renamed column. The result of max has
    // no declared type and stays the text that is stored.
    run("create view v as select fplsh code, shsj, rq, zk, zk / 4 quarter, max(shsj, '') latest from sale");
    const QDate day(2004, 2, 10);
    const auto decimal = [](const char *text) { return *Decimal::fromtext(QString(text)); };
    const Value expected[][6] = {
        {"a", QDateTime(day, QTime(8, 30)), day, Decimal(10), decimal("2.5"), "2004-02-10 08:30:00"},
        {"b", QDateTime(day, QTime(0, 0)), day, decimal("0.3"), decimal("0.075"), "2004-02-10"},
    };
    int row = 0;
    // The function is called once for each row. The order by code keeps the rows in step with the
    // expected ones.
    const SqlError failed = sqlca.readrows("select * from v order by code", {}, [&](Value *values) {
        for (int i = 0; i < 6; ++i)
            EXPECT_SAME(values[i], expected[row][i]) << "row " << row << " column " << i;
        ++row;
    });
    EXPECT_FALSE(failed);
    EXPECT_EQ(row, 2);
}

TEST_F(Sql, ReportsTheResultOfEachStatement)
{
    run("insert into stock values (1, '主仓库'), (2, '分仓库')");
    run("create view v as select * from stock");
    // The cases build on each other: the first adds an exclamation mark to both names, and only
    // therefore is the name of row 3 a duplicate later.
    const struct {
        const char *sql;
        int dbcode, nrows;
    } cases[] = {
        {"update stock set ckmc = ckmc || '!'", 0, 2},
        {"create temp table work (a long)", 0, 0},
        {"update stock set ckmc = 'x' where ckcode = 9", 0, 0},
        {"", 0, 0},
        {"insert into stock values (1, 'x')", Transaction::DuplicateKey, 0},
        {"insert into stock values (3, '主仓库!')", Transaction::DuplicateIndex, 0},
        {"insert into Stock (ckcode) values (4)", Transaction::MissingValue, 0},
        {"create table stock (a long)", Transaction::ObjectExists, 0},
        {"create view v as select 1", Transaction::ObjectExists, 0},
        {"create index stock_ckmc on stock (ckmc)", Transaction::ObjectExists, 0},
        {"alter table stock add ckmc char(10)", Transaction::ObjectExists, 0},
        {"select * from missing", Transaction::NoSuchTable, 0},
        {"drop table missing", Transaction::NoSuchTable, 0},
        {"drop view missing", Transaction::NoSuchTable, 0},
        {"drop index missing", Transaction::NoSuchTable, 0},
        {"select missing from stock", Transaction::NoSuchColumn, 0},
        {"insert into stock (missing) values (1)", Transaction::NoSuchColumn, 0},
        {"alter table stock drop column missing", Transaction::NoSuchColumn, 0},
        {"selec 1", Transaction::OtherError, 0},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(sqlca.exec(c.sql).code, c.dbcode) << c.sql;
        // An update that finds no row is a success with sqlcode 0 and not 100.
        EXPECT_EQ(sqlca.sqlcode, c.dbcode ? -1 : 0) << c.sql;
        EXPECT_EQ(sqlca.sqldbcode, c.dbcode) << c.sql << ": " << sqlca.sqlerrtext.toStdString();
        EXPECT_EQ(sqlca.sqlnrows, c.nrows) << c.sql;
        EXPECT_EQ(sqlca.sqlerrtext.isEmpty(), c.dbcode == 0) << c.sql;
    }
    EXPECT_TRUE(sqlca.exec("insert into Stock (ckcode) values (4)"));
    // The message names the table as it was created, not as the statement spells it.
    EXPECT_EQ(sqlca.sqlerrtext, "column 'ckmc' of table 'stock' must have a value");
}

TEST_F(Sql, SelectsOneRowOrNone)
{
    run("insert into sale values ('a', 7, '2004-02-10 08:30:00', null, 1.5, null), ('b', 8, null, null, 2, null)");
    QString text = "before";
    int whole = -1;
    Decimal number;
    QDate date;
    Value value;
    const QString sql = "select fplsh, khcode, zk, shsj, stat from sale where khcode >= ? and khcode < ?";
    // The type of each target decides the conversion, so the datetime in shsj arrives as a date
    // without its time.
    const QList<Target> targets{&text, &whole, &number, &date, &value};
    bool found = true;
    // No row is not an error: the call succeeds, found becomes false and sqlcode is 100.
    EXPECT_FALSE(sqlca.read(sql, {9, 10}, targets, &found));
    EXPECT_FALSE(found);
    EXPECT_EQ(sqlca.sqlcode, 100);
    // Both 7 and 8 lie in the range from 7 up to 10. More than one row is an error and leaves the
    // targets as they were.
    EXPECT_TRUE(sqlca.read(sql, {7, 10}, targets)) << "two rows";
    EXPECT_EQ(text, "before");
    EXPECT_FALSE(sqlca.read(sql, {7, 8}, targets, &found));
    EXPECT_TRUE(found);
    EXPECT_EQ(text, "a");
    EXPECT_EQ(whole, 7);
    EXPECT_EQ(number, *Decimal::fromtext(u"1.5"));
    EXPECT_EQ(date, QDate(2004, 2, 10));
    EXPECT_TRUE(value.isnull());
}

TEST_F(Sql, HandsOutNoKeyTwice)
{
    run("create table log (id integer primary key autoincrement, a long)");
    run("insert into log values (40, 1)");
    // SQLite remembers 40 in sqlite_sequence although the row is gone, so the next key is 41.
    run("delete from log");
    must(sqlca.commit());
    EXPECT_EQ(sqlca.newkey("log"), 41) << "after deleted ones";
    // This adds a counter whose name differs in letter case only. The larger of the two counts,
    // which gives 51.
    run("insert into sqlite_sequence values ('LOG', 50)");
    EXPECT_EQ(sqlca.newkey("log"), 51) << "with a second counter";
    must(sqlca.commit());

    run("insert into stock values (5, 'a')");
    EXPECT_EQ(sqlca.newkey("stock"), 6);
    sqlca.rollback();
    // Key 6 was handed out before the rollback. Row 5 is gone, but 6 must not be given again, so
    // the object remembers it apart from the transaction.
    EXPECT_EQ(sqlca.newkey("STOCK"), 7) << "after a rollback";
    sqlca.rollback();
    must(other.exec("insert into stock values (20, 'b')"));
    must(other.commit());
    EXPECT_EQ(sqlca.newkey("stock"), 21) << "after another's row";
    EXPECT_TRUE(sqlca.newkey("sale").failed()) << "its key is a text";
    EXPECT_EQ(sqlca.sqlcode, -1);
}

TEST_F(Sql, AddsUpExactlyAndFormatsDatesInViews)
{
    // Ten times 0.1 gives 0.9999999999999999 when added as doubles, and the sum has to be exactly
    // 1. The detail numbers add up to 55, which divided by 10 must give 5.5 and not 5.
    for (int i = 1; i <= 10; ++i)
        run("insert into line values ('a', ?, 1, 0.1, 3)", {i});
    run("insert into sale values ('a', 1, '2004-02-10 08:30:00', null, null, null), ('b', 1, null, null, null, null)");
    run("create view days as select dateformat(shsj, 'yyyy年mm月dd日') day, dateformat(shsj, 'hh:mm') time from sale");
    run("create view dues as select count(*) n from sale where shsj < today()");
    must(sqlca.commit());
    // Sets today to the day after the dated sale, so that one row is due; the row with a null date
    // does not count.
    setclock(QDateTime(QDate(2004, 2, 11), QTime(9, 0)));
    const struct {
        const char *sql, *result;
    } cases[] = {
        {"select sum(sl) = 1, sum(sl * price), sum(detailid) / 10 from line", "1 3 5.5"},
        {"select sum(sl) from line where detailid > 99", "null"},
        {"select sum(sl) over (order by detailid rows 1 preceding) from line where detailid < 4", "0.1\n0.2\n0.2"},
        {"select * from days", "2004年02月10日 08:30\nnull null"},
        {"select n from dues", "1"},
    };
    // Read through the second connection, because the functions used in the views have to exist in
    // every connection that opens the file.
    for (const auto &c : cases)
        EXPECT_EQ(rows(other, c.sql), c.result) << c.sql;
    // Releases the fixed time for the tests that follow.
    setclock({});
}

TEST_F(Sql, RunsTheStatementsOfAnUpgradeFile)
{
    run("insert into stock values (1, 'a;b')");
    // SQLite knows neither modify nor this use of delete, so upgrade has to translate them, in
    // either letter case and with line breaks or blanks around the semicolons.
    const QString batch =
        "\r\nALTER TABLE STOCK ADD REMARK CHAR(20) NULL; alter table stock modify ckmc char(90);\n"
        "update stock set remark = ckmc; ALTER TABLE LINE DELETE PRICE ;alter table line delete sl;\n";
    EXPECT_FALSE(sqlca.upgrade(batch)) << sqlca.sqlerrtext.toStdString();
    EXPECT_EQ(rows("select remark, (select group_concat(name) from pragma_table_info('line')) from stock"),
              "a;b fplsh,detailid,spcode");
    // The changed tables are part of the open work as well, so all five columns return.
    sqlca.rollback();
    EXPECT_EQ(rows("select count(*) from pragma_table_info('line')"), "5");
}

TEST_F(Sql, RewritesOnlyTheCommandsOfAnUpgradeFile)
{
    // The value looks like commands. It must arrive unchanged and must not be split at its
    // semicolons.
    const QString quoted = "; alter table stock delete ckmc; create table t (a char(1))";
    must(sqlca.upgrade("create table extra (a char(90) not null, b varchar(5) collate binary);"
                       "/* it's new */ alter table extra add c char(5) not null default 'x' check (c <> '');"
                       "insert into extra (a, b) values ('" +
                       quoted + "', 'x')"));
    // Char columns compare without regard to letter case, also the one added later, while the
    // explicit collate binary of b is kept, hence 1 0 1. The single apostrophe in the comment
    // above must not start a text.
    EXPECT_EQ(rows("select a, a = upper(a), b = 'X', c = 'X' from extra"), quoted + " 1 0 1");
    // An unknown table, an unknown column and a modify without a type are reported.
    for (const char *sql : {"alter table gone modify ckmc char(9)", "alter table stock modify gone char(9)",
                            "alter table stock modify ckmc not null", "alter table stock modify ckmc null"})
        EXPECT_TRUE(sqlca.upgrade(sql)) << sql;
}

TEST_F(Sql, KeepsAnUpgradeFileWithinItsCompany)
{
    const QString copy = folder.filePath("copy.db");
    run("rollback"); // so that it is cached
    // Everything is tried twice, first without open work and then with a row that is not
    // committed.
    for (const bool working : {false, true}) {
        if (working) {
            // The word rollback is only a value here, and the commit and end must not end the
            // work: the second connection still counts 0 rows below.
            ASSERT_FALSE(sqlca.upgrade("insert into stock values (1, 'rollback'); commit; end"))
                << sqlca.sqlerrtext.toStdString();
        }
        // These statements would reach another file, change how this one is written or end the
        // open work. Comments between the words, a missing blank or a place after a select must
        // not hide them.
        for (const QString &sql : QStringList{
                 "vacuum", "/**/VACUUM into '" + copy + "'", "attach '" + copy + "' as other",
                 "select 1; attach '' as other", "pragma journal_mode = off", "pragma writable_schema = 1",
                 "select fts3_tokenizer('simple')", "rollback", "savepoint s",
                 "insert or/**/rollback into stock values (2, 'b')", "update or rollback\"stock\" set ckmc = 'c'",
                 "create table t (a unique on conflict rollback)"})
            EXPECT_TRUE(sqlca.upgrade(sql)) << sql.toStdString();
    }
    EXPECT_FALSE(QFile::exists(copy));
    EXPECT_EQ(rows("select count(*) from stock"), "1");
    EXPECT_EQ(rows(other, "select count(*) from stock"), "0");
    EXPECT_EQ(rows("pragma journal_mode"), "delete");
}

TEST_F(Sql, WritesADefinitionForASelect)
{
    // With a single table the definition can update it and marks the key columns. An expression
    // without a name is called after its position, as field_4, and a repeated name gets a number,
    // as sl_2. Quotes inside the select are escaped with a tilde. With two tables there is neither
    // an update table nor a key.
    const struct {
        const char *sql, *definition;
    } cases[] = {
        {"select detailid, fplsh as 单号, sl, sl * 2, 'x' as sl from line where fplsh = \"fplsh\"",
         R"(grid(processing=1)
table(updatetable=line select="select detailid, fplsh as 单号, sl, sl * 2, ~'x~' as sl from line where fplsh = ~"fplsh~"")
column(name=detailid coltype=long title="detailid" key=yes)
column(name=单号 coltype=char(20) title="单号" dbname=line.fplsh key=yes)
column(name=sl coltype=decimal(4) title="sl")
column(name=field_4 coltype=any title="sl * 2" update=no)
column(name=sl_2 coltype=any title="sl" update=no)
)"},
        {"select s.fplsh, l.sl from sale s, line l", R"(grid(processing=1)
table(select="select s.fplsh, l.sl from sale s, line l")
column(name=fplsh coltype=char(20) title="fplsh" dbname=sale.fplsh)
column(name=sl coltype=decimal(4) title="sl" dbname=line.sl)
)"},
    };
    QString err;
    for (const auto &c : cases) {
        EXPECT_EQ(sqlca.syntaxfromsql(c.sql, "style(type=grid)", err), c.definition);
        EXPECT_EQ(err, "");
    }
    // A text that gives no columns yields an empty definition and a message in err.
    for (const char *wrong : {"select * from missing", "delete from line", ""}) {
        EXPECT_EQ(sqlca.syntaxfromsql(wrong, "style(type=grid)", err), "");
        EXPECT_NE(err, "") << wrong;
    }
}
