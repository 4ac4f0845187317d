/*
 * Compares a desk at the server with one that works directly on the company file, and checks how
 * several desks share the server. Most tests call lend() first, which moves sqlca from the file to
 * the server; where results must agree, the same steps run once before and once after it. A second
 * Transaction plays another desk, and a bare ServerLink talks to the server without the desk's own
 * checks. Time, round trips, locks and rights are each measured at the server rather than assumed.
 */
#include "tests/network/network.h"

#include <QRegularExpression>

#include <csignal>

class AtTheServer : public NetworkTest
{
};

// A desk dates its work as the others do, even if its own clock or time zone is wrong.
TEST_F(AtTheServer, AllDesksFollowItsClock)
{
    setclock({});
    // Seconds by which the program's clock is ahead of the machine's.
    const auto ahead = [] { return double(QDateTime::currentDateTime().secsTo(now())); };
    // The zone 'AHEAD-48' lies 48 hours ahead of UTC, but the desk compares with local time. At
    // UTC+8 that leaves 172800 - 28800 = 144000 seconds, or 40 hours.
    const double twodays = 48 * 3600 - QDateTime::currentDateTime().offsetFromUtc();
    ASSERT_NO_FATAL_FAILURE(lend());
    ASSERT_NO_FATAL_FAILURE(setahead());
    // The connection made by lend() is older than the changed zone and would not see it.
    ASSERT_EQ(sqlca.Transaction::connect(server.address), 0);
    EXPECT_NEAR(ahead(), twodays, 60);
    // Both a commit and a mere look at the version must bring the clock back in line.
    const std::function<void()> occasions[] = {[] { save("update p_stock set ckmc = ckmc"); }, [] { sqlca.version(); }};
    for (const auto &occasion : occasions) {
        followclock(now().addDays(-1)); // the server's clock has been corrected since
        occasion();
        EXPECT_NEAR(ahead(), twodays, 60);
    }
    ASSERT_NO_FATAL_FAILURE(giveback());
    // Back on the file, the desk follows its own machine again.
    EXPECT_NEAR(ahead(), 0, 1);
}

TEST_F(AtTheServer, StatementsReturnTheSameAsOnTheFile)
{
    const QDate day(2004, 2, 10);
    // The steps run in order on one connection and build on each other, so moving one changes the
    // results of those after it. A placeholder name used twice takes one argument: in the update
    // of p_spxxb, :t and :n need two values for three places. An empty list has to work for both
    // "in" and "not in".
    const struct {
        QString sql;
        Arguments args = {};
    } steps[] = {
        // Failures, after which the transaction goes on.
        {"insert into p_stock (ckmc) values (?)", {"三库"}},
        {"insert into p_stock (ckcode, ckmc) values (1, 'x')"},
        {"insert into p_stock (ckcode) values (9)"},
        {"insert into p_spxxb (spcode, spdm, spmc) values (9, 'a', 'x')"},
        {"insert into p_stock (ckcode, ckmc) values (?, 'x')", {"nine"}},
        {"insert into p_stock (ckmc) values (?)", {QString("a") + QChar(0)}},
        {"select * from nowhere"},
        {"select nothing_ from p_stock"},
        {"commit"},
        {"select ckcode, ckmc, ckdz from p_stock order by ckcode"},
        // Values.
        {"update p_spxxb set cbj = dj / 3, spgg = :t, txm = :t, kcsx = :n where spcode > 1", {"", Decimal(7)}},
        {"select cbj, spgg, txm, kcsx, cbj * 3, spcode / 2, cbj > 0.7 from p_spxxb where spcode > 0 order by spcode"},
        {"select sum(cbj), round(sum(cbj), 1), count(*), max(spdm) from p_spxxb"},
        {"select spcode from p_spxxb where spdm = ?", {"b"}},
        {"select count(*) from p_spxxb where spcode = ?", {"2"}},
        {"select count(*) from p_spxxb where spcode = ?", {""}},
        {"select count(*) from p_spxxb where spcode < ?", {*Decimal::fromtext(u"2.5")}},
        {"select count(*) from p_spxxb where spcode <> ?", {qint64(1) << 40}},
        {"select count(*) from p_spxxb where :c is null or spdm = :c", {Value()}},
        {"select count(*) from p_spxxb where :c is null or spdm = :c", {"A"}},
        {"select count(*) from p_spxxb where spdm in (:l)", {QStringList{"a", "C", "x"}}},
        {"select count(*) from p_spxxb where spgg in (:l) or spcode = 1", {QStringList()}},
        {"select count(*) from p_spxxb where spgg not in (:l)", {QStringList()}},
        {"insert into p_spxs (fplsh, saletype, shsj) values ('X1', 'XSD', ?), ('X2', 'XSD', null)", {day}},
        {"select shsj, date(shsj), dateformat(shsj, 'yyyy年mm月dd日'), dateformat(shsj, 'yyyymm') from p_spxs"
         " where date(shsj) <= ? or shsj is null order by fplsh",
         {day}},
        {"select naturalorder('10'), naturalorder('K02-9x120号7Ä'), naturalorder(''), naturalorder(null) from dummy"},
        {"delete from p_spxs where fplsh = 'nothing'"},
        // Keys are never used again.
        {"insert into pubsequence (sequence, val) values (9001, 1), (9000, 1)"},
        {"insert into pubsequence (val) select 1 from p_spxxb"},
        {"select max(sequence) from pubsequence"},
        {"delete from pubsequence"},
        {"insert into pubsequence (val) select 1 from pubsequence"},
        {"insert into pubsequence (val) values (1)"},
        {"select sequence from pubsequence"},
        // A rollback undoes TEMP tables too.
        {"create temp table gone as select spcode from p_spxxb where spcode > ?", {1}},
        {"rollback"},
        {"select * from gone"},
        {"create temp table work as select spcode, dj from p_spxxb where spcode > ?", {1}},
        {"alter table work add column dj numeric(18,4)"},
        {"alter table work add column half numeric(18,4)"},
        {"update work set half = dj / 7"},
        {"rollback"},
        {"select * from work order by spcode"},
        {"drop table if exists work; drop table if exists work"},
        {"select count(*) from p_spxs"},
    };
    const auto answers = [&] {
        QStringList texts;
        // Each text starts with its statement, so a mismatch shows which step went wrong.
        for (const auto &[sql, args] : steps) {
            QString found;
            if (sql.startsWith("select"))
                found = rows(sql, args);
            else if (const SqlError failed = sqlca.exec(sql, args); failed.code == Transaction::MissingValue)
                found = failed.text;
            texts.append(QString("%1: %2 %3 %4").arg(sql).arg(sqlca.sqldbcode).arg(sqlca.sqlnrows).arg(found));
        }
        const Reading<Transaction::TableKey> key = sqlca.keyof("p_kclog");
        texts.append(key.failed() ? key.error().text : QString::number(key->generated));
        QString error;
        texts.append(sqlca.syntaxfromsql("select * from p_stock", "style(type=grid)", error));
        // Drops whatever the steps left uncommitted, and frees the file so that it can be
        // replaced.
        sqlca.disconnect();
        return texts;
    };
    const QString fresh = folder.filePath("fresh.vtd");
    // Copied before the first run, because the steps commit changes. Both runs must begin with the
    // same data, or keys and counts would differ.
    copyfile(file, fresh);
    const QStringList expected = answers();
    use(fresh);
    ASSERT_NO_FATAL_FAILURE(lend());
    const QStringList found = answers();
    for (int i = 0; i < expected.size(); i++)
        EXPECT_EQ(found[i], expected[i]);
}

TEST_F(AtTheServer, ChangesSentTogetherStoreTheSameAsOnTheFile)
{
    const QString add = "insert into p_stock (ckcode, ckmc) values (?, 'x')";
    // The failing change stands first, in the middle or at the end, and one case has no changes at
    // all. This shows what remains of the changes before a failure and that later ones are not
    // carried out differently.
    const QList<Transaction::Change> cases[] = {
        {{add, {3}}, {add, {4}}, {"update p_stock set ckdz = 'y' where ckcode > 2", {}}},
        {{add, {3}}, {add, {1}}, {add, {4}}}, // 1 exists
        {{add, {1}}, {add, {3}}},
        {{add, {3}}, {add, {"three"}}, {add, {4}}},
        {{add, {3}}, {"delete from nowhere", {}}, {add, {4}}},
        {{add, {1}}, {"delete from nowhere", {}}},
        {},
    };
    const auto answers = [&] {
        QStringList texts;
        // With `begun`, the desk already has an uncommitted deletion, so the rows listed
        // afterwards show whether a failure also undoes earlier work.
        for (const bool begun : {false, true})
            for (const auto &changes : cases) {
                if (begun)
                    run("delete from p_stock where ckcode = 2");
                QList<int> touched;
                const SqlError failed = sqlca.execall(changes, &touched);
                // Tells whether a transaction is left open, which has to agree as well as the
                // rows.
                QString text = QString("%1 %2 %3:").arg(failed.code).arg(sqlca.sqlnrows).arg(sqlca.ischanging());
                for (const int count : touched)
                    text += " " + QString::number(count);
                texts << text + " " + rows("select ckcode, ckdz from p_stock order by ckcode").replace('\n', ", ");
                // Every case starts from the same rows, and the file is unchanged when it is lent
                // for the second run.
                sqlca.rollback();
            }
        return texts.join('\n');
    };
    const QString expected = answers();
    ASSERT_NO_FATAL_FAILURE(lend());
    EXPECT_EQ(answers(), expected);
}

// The other desks cannot save while a long document is completed.
TEST_F(AtTheServer, ALineTakesFewRoundTrips)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    // Index 0 is for the short document and 1 for the long one.
    qint64 typed[2], saved[2], completed[2];
    const int lines[] = {2, 12};
    for (const int i : {0, 1}) {
        Document &sale = open("w_kh_wl_xsd");
        type(sale.dw_main, "k1\r");
        const auto trips = [](const std::function<void()> &work) {
            const qint64 before = ServerLink::roundtrips;
            work();
            return ServerLink::roundtrips - before;
        };
        typed[i] = trips([&] {
            for (int line = 1; line <= lines[i]; line++) {
                // The first line is typed without inserting a row.
                if (line > 1)
                    sale.dw_detail.insertrow(0);
                enter(sale, QString("spdm=%1 ckcode=一库 zjsl=1 sjsl=2 shtotal=13 price=2.5").arg("ABC"[line % 3]));
            }
        });
        saved[i] = trips([&] { click(sale.uo_save); });
        completed[i] = trips([&] { click(sale.uo_lock); });
        EXPECT_TRUE(sale.of_islocked());
    }
    // Subtracting the short document removes the fixed costs. The 10 extra lines may take 30 round
    // trips to type and 20 to complete, but none to save, since their number must not depend on
    // the lines.
    const int more = lines[1] - lines[0];
    EXPECT_LE(typed[1] - typed[0], 3 * more);
    EXPECT_EQ(saved[1], saved[0]);
    EXPECT_LE(completed[1] - completed[0], 2 * more);
}

TEST_F(AtTheServer, ATransactionOfShortRoundTripsIsOneWait)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    for (const QString end : {"commit", "rollback"}) {
        const Waits waits;
        // One update is too short to be noticed, so they are repeated for a quarter of a second.
        // The waits between them must not end one by one, or the user would see the display
        // flicker.
        for (const QDeadlineTimer noticed(250); !noticed.hasExpired();)
            run("update p_stock set ckdz = 'x'");
        EXPECT_FALSE(waits.seen.contains("over"));
        run(end);
        // Only the end of the transaction ends the wait, and it does so once.
        EXPECT_EQ(waits.seen.count("over"), 1);
    }
}

TEST_F(AtTheServer, OneDeskWritesAtATimeAndAllRead)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    ServerLink link;
    ASSERT_FALSE(server.intrude(link));
    // A role's settings apply to sessions that begin later, so `other` gets the short limit and
    // sqlca, connected already, does not. Without it, the update below would wait for sqlca's
    // lock.
    ASSERT_FALSE(link.script("alter role desk set lock_timeout = '50ms'"));
    Transaction other;
    ASSERT_EQ(other.connect(server.address), 0);
    const quint32 before = other.version();

    run("insert into p_stock (ckmc) values ('三库')");
    EXPECT_TRUE(other.exec("update p_spxxb set dj = 0"));
    EXPECT_EQ(other.sqldbcode, Transaction::Busy);
    // Reading does not wait for the writer and shows only what has been committed.
    EXPECT_EQ(warehouses(other), "一库 二库");
    // Temporary tables are private to a desk, so writing to them needs no turn and leaves the
    // version alone.
    EXPECT_FALSE(other.exec("create temp table mine as select * from p_stock; delete from mine"));
    EXPECT_EQ(other.version(), before);
    EXPECT_FALSE(sqlca.commit());
    // The version moves with the commit, not with the insert, which is how other desks notice new
    // data.
    EXPECT_NE(other.version(), before);
    EXPECT_EQ(warehouses(other), "一库 二库 三库");

    run("delete from p_stock");
    sqlca.disconnect();
    // Disconnecting gives up the uncommitted deletion together with its lock, so all three
    // warehouses are still there.
    EXPECT_FALSE(other.exec("update p_spxxb set dj = 0")) << "a desk that disconnects leaves no lock";
    EXPECT_EQ(warehouses(other), "一库 二库 三库");
}

TEST_F(AtTheServer, OnlyDesksGetInAndOnlyToTheRows)
{
    Transaction desk;
    const Port silent; // accepts the connection and never answers
    listen(silent.socket, 1);
    // Nothing listens at the first port yet, so the attempt fails at once and no wait is shown.
    // The second accepts but stays silent, and the desk has to give up by itself after a long
    // wait.
    for (const int port : {server.address.port, silent.number}) {
        const ServerAddress nobody{.host = "127.0.0.1", .port = port};
        const Waits waits;
        EXPECT_EQ(desk.connect(nobody), -1);
        EXPECT_EQ(waits.seen.join(' '), port == silent.number ? "short long over" : "");
        EXPECT_TRUE(desk.sqlerrtext.startsWith("无法连接到服务器 " + nobody.text())) << desk.sqlerrtext.toStdString();
    }

    ASSERT_NO_FATAL_FAILURE(lend());
    ServerAddress guessed = server.address;
    guessed.password = deliveredpassword;
    EXPECT_EQ(desk.connect(guessed), -1);
    EXPECT_TRUE(desk.sqlerrtext.contains("共用密码")) << desk.sqlerrtext.toStdString();

    ServerLink link;
    // Each entry changes one setting of an otherwise valid login: no encryption, another role or
    // another database. All are refused by the access rules before any password counts.
    for (const auto &way : ServerLink::Settings{{"sslmode", "disable"}, {"user", "keeper"}, {"dbname", "postgres"}})
        EXPECT_TRUE(server.intrude(link, {way}).text.contains("no pg_hba.conf entry")) << way.first;

    // The desk refuses this in its own words. The statements below go over a bare link, so there
    // the refusal comes from the server itself.
    EXPECT_TRUE(sqlca.exec("alter table p_stock add column x integer"));
    EXPECT_EQ(sqlca.sqlerrtext, "网络方式下不能修改数据文件的结构！");
    ASSERT_FALSE(server.intrude(link));
    for (const char *attempt :
         {"create table t (a int)", "drop table p_stock cascade", "alter table p_stock add column x int",
          "truncate p_stock", "drop view v_xsk", "create index on p_stock (ckmc)", "create schema s",
          "create function f() returns int return 1", "create role r", "update keeper.state set file = '/etc/x'",
          "delete from keeper.state", "select pg_read_file('server.key')", "select pg_ls_dir('.')",
          "select lo_import('server.key')", "copy p_stock to '/tmp/p_stock'", "copy p_stock from program 'true'",
          "alter system set ssl = off", "alter role desk superuser", "set role keeper"})
        EXPECT_TRUE(link.script(attempt).text.contains(QRegularExpression("permission denied|must be"))) << attempt;

    // The password shows in no command line, environment or file of the server.
    QStringList places{server.folder.log(), server.folder.note()};
    // Linux shows the arguments and the environment of a running process in these files.
    for (const QString part : {"cmdline", "environ"})
        places.append(QString("/proc/%1/%2").arg(server.keeper()).arg(part));
    for (const QString &place : places) {
        QFile text(place);
        EXPECT_TRUE(text.open(QIODevice::ReadOnly));
        EXPECT_FALSE(text.readAll().contains("sesame")) << place.toStdString();
    }
}

// A false server does not know the password, but could let everybody in.
TEST_F(AtTheServer, NoDeskTrustsAServerThatLetsEverybodyIn)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    QString text;
    readtext(server.folder.path + "/access", text);
    writetext(server.folder.path + "/access", text.replace("scram-sha-256", "trust"));
    readtext(server.folder.cluster() + "/postmaster.pid", text);
    // The first line of postmaster.pid is the process id of the main database process, which reads
    // its access rules again on SIGHUP.
    const pid_t database = text.section('\n', 0, 0).toInt();
    ASSERT_GT(database, 0);
    kill(database, SIGHUP);
    ServerLink link;
    // The signal takes effect some time later. Waiting until a wrong password gets in makes sure
    // that the changed rules apply; before that, the desk would connect normally and the check
    // below would fail.
    ASSERT_TRUE(eventually([&] { return !server.intrude(link, {{"password", "any"}}); }));
    // The desk knows the right password and would be let in, yet it must refuse, because the
    // server has not proved that it knows the password too.
    EXPECT_EQ(sqlca.Transaction::connect(server.address), -1);
}
