/*
 * Checks three kinds of upkeep done through gnv_spec: deleting settled documents of a period,
 * keeping settings on the machine or in the company file, and running upgrade files. The purge
 * tests store documents with their payments, purge, and compare what is left, also after an error
 * or a kill halfway. The settings tests write values and read them back, in several company files
 * where the default warehouse is concerned.
 */
#include "platform/ui/filedialog.h"
#include "tests/company.h"
#include "vantor/n_cst_spec.h"

#include <QElapsedTimer>
#include <QThread>

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

// The helpers fill the purchase and sales sides alike, so one purge has to deal with both.
// Committing is left to the test.
class Purge : public CompanyTest
{
protected:
    // Each receipt is worth 100: one piece for 110 with a discount of 10. Each function also stores
    // an equal sale or customer's payment, with an x before its number.
    void receipt(const QString &number, const QString &moment, int stat = 100)
    {
        run("insert into p_sprkd (fplsh, rkfplx, dhrq, stat) values (?, 'JHD', ?, ?)", {number, moment, stat});
        run("insert into p_sprkddetail (fplsh, detailid, shtotal, spjj, zk) values (?, 1, 1, 110, 10)", {number});
        run("insert into p_spxs (fplsh, saletype, shsj, stat) values ('x' || ?, 'XSD', ?, ?)", {number, moment, stat});
        run("insert into p_spxsdetail (fplsh, detailid, shtotal, price, zk) values ('x' || ?, 1, 1, 110, 10)",
            {number});
    }
    // Pays each listed document the same amount on a line of its own. 90 with a discount of 10
    // settles a receipt of 100; 90 alone leaves it partly paid. An empty list stores a payment
    // without lines.
    void payment(const QString &number, const QStringList &receipts, int money, int discount = 0, int stat = 100)
    {
        run("insert into p_payment (fplsh, djtype, stat) values (?, 'JHK', ?)", {number, stat});
        run("insert into p_payment (fplsh, djtype, stat) values ('x' || ?, 'XSK', ?)", {number, stat});
        for (const QString &receipt : receipts)
            for (const QString side : {"", "x"})
                run("insert into p_paymentdetail (fplsh, detailid, ywfplsh, bck, bczk) values (?, ?, ?, ?, ?)",
                    {side + number, receipts.indexOf(receipt), side + receipt, money, discount});
    }
    // Looks at the purchase side. A surviving receipt appears twice, for its header and its line,
    // so a line left without its header would show. The left join keeps payments without lines,
    // which print as null.
    QString left()
    {
        return rows("select fplsh from p_sprkd union all select fplsh from p_sprkddetail order by fplsh") + '\n' +
            rows("select m.fplsh, d.ywfplsh from p_payment m left join p_paymentdetail d on d.fplsh = m.fplsh"
                 " where djtype = 'JHK' order by m.fplsh, d.detailid");
    }
};

TEST_F(Purge, DeletesWhatIsPaid)
{
    receipt("first", "2004-01-01 23:59:59");
    // The period includes its last day to the final second, so this one goes and the next, one
    // second later, stays.
    receipt("last", "2004-01-31 23:59:59");
    receipt("later", "2004-02-01 00:00:00");
    receipt("unpaid", "2004-01-10");
    receipt("partly", "2004-01-10");
    receipt("soon", "2004-01-10");
    receipt("open", "2004-01-10", 0);
    payment("p1", {"first"}, 90, 10);
    payment("p2", {"last", "later"}, 100);
    payment("p3", {"partly"}, 90);
    payment("p4", {"soon"}, 100, 0, 0); // not completed
    payment("p5", {"open"}, 100);
    payment("p6", {}, 0); // never had any lines
    must(sqlca.commit());

    const QString everything = left();
    // With its first flag off the purge reports success and deletes nothing. The second call is
    // refused because 32 January does not exist.
    EXPECT_EQ(gnv_spec.of_cleardata(false, true, "2004年01月01日", "2004年01月31日"), "");
    EXPECT_EQ(gnv_spec.of_cleardata(true, false, "2004年01月01日", "2004年01月32日"), "请输入正确的日期！");
    EXPECT_EQ(left(), everything);
    EXPECT_EQ(gnv_spec.of_cleardata(true, true, "2004年01月01日", "2004年01月31日"), "");
    // What is gone after this rollback was committed by of_cleardata() itself.
    sqlca.rollback();
    // p2 loses its line for the deleted receipt and keeps the one for later, while p1 goes
    // together with its only line. p6 never had a line and must not be mistaken for a payment that
    // the purge emptied.
    EXPECT_EQ(left(),
              "later\nlater\nopen\nopen\npartly\npartly\nsoon\nsoon\nunpaid\nunpaid\n"
              "p2 later\np3 partly\np4 soon\np5 open\np6 null");
    EXPECT_EQ(rows("select fplsh from p_spxs order by fplsh"), "xlater\nxopen\nxpartly\nxsoon\nxunpaid");
}

TEST_F(Purge, DeletesAllOrNothing)
{
    receipt("first", "2004-01-01");
    payment("p1", {"first"}, 100);
    // The view belongs to the sales, while left() shows the purchases. Whatever the purge had
    // removed there before it failed has to be back.
    run("drop view v_xsk");
    must(sqlca.commit());
    const QString everything = left();
    EXPECT_NE(gnv_spec.of_cleardata(true, true, "2004年01月01日", "2004年01月31日"), "");
    EXPECT_EQ(left(), everything);
}

class PurgeOfAYear : public CompanyTest
{
protected:
    PurgeOfAYear() { usedemo(); }
    static QString purge() { return gnv_spec.of_cleardata(true, true, "2000年01月01日", "2999年12月31日"); }
    static QString counts()
    {
        QStringList counts;
        for (const QString table : {"p_spxs", "p_sprkd", "p_payment"})
            counts += rows("select (select count(*) from " + table + "), count(*) from " + table + "detail");
        return counts.join(' ');
    }
};

TEST_F(PurgeOfAYear, LeavesStockCostAndDebts)
{
    // Reads what a purge must leave alone. Comparing payend with "is not" also takes in documents
    // where it is null, which <> would drop.
    const auto standing = [] {
        QStringList all{rows("select * from p_spkcb order by ckcode, spcode"),
                        rows("select * from p_kclog order by id"),
                        rows("select spcode, cbj from p_spxxb order by spcode")};
        // The lines of documents that are not settled, with what has been paid for them.
        for (const QString table : {"p_spxs", "p_sprkd"})
            all += rows(
                QString(
                    "select m.*, d.*, (select sum(bck) || ' ' || sum(bczk) from v_paymentmd where ywfplsh = m.fplsh)"
                    " from %1 m join %1detail d on d.fplsh = m.fplsh where m.payend is not '1'"
                    " order by m.fplsh, d.detailid")
                    .arg(table));
        // A settled document adds 0 to its customer's debt, so deleting it must not change the
        // sum. Those who owe nothing are left out, since they could vanish from the list with
        // their last document.
        for (const QString debts : {"select m.khcode, xstotal - coalesce(kx + zk, 0) debt from p_spxs m join "
                                    "v_xs_total t using (fplsh) left join v_xsk on ywfplsh = fplsh",
                                    "select m.khcode, jhtotal - coalesce(kx + zk, 0) debt from p_sprkd m join "
                                    "v_jh_total t using (fplsh) left join v_jhk on ywfplsh = fplsh"})
            all += rows("select khcode, round(sum(debt), 4) s from (" + debts +
                        ") group by khcode having s <> 0 order by khcode");
        // Two empty results would compare as equal, so each list needs at least two rows.
        for (const QString &each : all)
            EXPECT_TRUE(each.contains('\n')) << "no rows: " << each.toStdString();
        return all;
    };
    const QStringList before = standing();
    const QString documents = counts();
    EXPECT_EQ(purge(), "");
    EXPECT_NE(counts(), documents);
    EXPECT_TRUE(standing() == before);
}

TEST_F(PurgeOfAYear, DeletesAllOrNothingWhenItIsKilled)
{
    const QString before = counts();
    // One full run gives the time scale for the kills. If it takes 500 ms, they come after 100,
    // 200 and so on up to 600 ms, so the last one may find the purge finished.
    QElapsedTimer clock;
    clock.start();
    ASSERT_EQ(purge(), "");
    const qint64 microseconds = clock.nsecsElapsed() / 1000;
    const QString after = counts();
    for (int step = 1; step <= 6; ++step) {
        usedemo();
        // The child opens a connection of its own instead of inheriting this one. _exit() ends it
        // without running the exit handlers it was copied with.
        sqlca.disconnect();
        const pid_t program = fork();
        if (program == 0)
            _exit(sqlca.connect(file) != 0 || !purge().isEmpty());
        QThread::usleep(microseconds * step / 5);
        kill(program, SIGKILL);
        // The process must be gone before the parent opens the same file again.
        waitpid(program, nullptr, 0);
        ASSERT_EQ(sqlca.connect(file), 0);
        EXPECT_TRUE(counts() == before || counts() == after) << counts().toStdString();
    }
}

class Settings : public CompanyTest
{
};

TEST_F(Settings, AreStoredOnTheMachine)
{
    EXPECT_EQ(gnv_spec.of_getini("Local", "Depot"), "");
    gnv_spec.of_setini("Local", "Depot", "2");
    EXPECT_EQ(gnv_spec.of_getini("local", "depot"), "2");
}

TEST_F(Settings, HaveADefaultWarehouseForEachCompany)
{
    gnv_spec.of_setini("Local", "Depot", "2"); // by an older version, for all companies
    const auto open = [](const QString &company, const QString &name) {
        sqlca.disconnect();
        EXPECT_EQ(sqlca.connect(company), 0);
        run("update p_dwxxb set dwmc = ?", {name});
        must(sqlca.commit());
        gnv_logininf.of_refresh();
        return gnv_spec.of_getdepot();
    };
    // Brackets and equals signs have a meaning in ini files, so these names test how the choice is
    // stored.
    const QString tea = folder.filePath("茶 行].vtd"), restored = folder.filePath("[茶=行 .vtd");
    for (const QString &copy : {tea, restored})
        EXPECT_EQ(copyfile(file, copy), 1);
    // A company without a choice of its own starts from the shared value 2. Later tea is
    // recognised by its file although its name has changed, and restored by its name although the
    // file is new; both get 4.
    EXPECT_EQ(open(file, "和顺"), 2);
    gnv_spec.of_setdepot(3);
    EXPECT_EQ(open(tea, "茗山"), 2);
    gnv_spec.of_setdepot(4);
    EXPECT_EQ(open(file, "和顺"), 3);
    EXPECT_EQ(open(tea, "茗山茶行"), 4) << "under a new name";
    EXPECT_EQ(open(restored, "茗山"), 4) << "in a new file";
}

TEST_F(Settings, AreStoredInTheCompany)
{
    EXPECT_EQ(got(gnv_spec.of_parm(gnv_spec.sp_xs_price)), "true");
    EXPECT_EQ(got(gnv_spec.of_parm("' or '1' = '1")), "");
    // Text that is no version falls back to 20030101, even a full-width 7, which Unicode counts as
    // a digit.
    for (const auto &[stored, version] : {std::pair("20040210", "20040210"), std::pair("V2004", "20030101"),
                                          std::pair("", "20030101"), std::pair("７", "20030101")}) {
        run("update p_basicarg set csz = ? where csmc = 'DBVER'", {stored});
        EXPECT_EQ(got(gnv_spec.of_getdbver()), version) << stored;
    }
    run("delete from p_basicarg");
    EXPECT_EQ(got(gnv_spec.of_getdbver()), "20030101");
}

TEST_F(Settings, DecideWhichUpgradeFilesRun)
{
    // A file starts with eight digits for its version, and the SQL follows with or without a line
    // break. An equal or older version is refused, but a company at 99999999 takes even 20030101.
    // In the last case the script commits by itself before it fails, and still its table must not
    // remain.
    const struct {
        QString company, file, message;
        bool runs;
    } cases[] = {
        {"20040101", "", "无法打开指定的升级文件！", false},
        {"20040101", "2004021;create table extra (a integer);", "无法打开指定的升级文件！", false},
        {"20040101", "20030101create table extra (a integer);", "当前数据库版本比指定的升级文件更新，没有必要升级！",
         false},
        {"20040101", "20040101create table extra (a integer);", "当前数据库版本就是指定的升级文件版本，没有必要升级！",
         false},
        {"20040101", "20040102\r\ncreate table extra (a integer);\r\ninsert into extra values (1); ", "恭喜恭喜", true},
        {"99999999", "20030101create table extra (a integer);", "恭喜恭喜", true},
        {"20040101", "99999999create table extra (a integer);", "恭喜恭喜", true},
        {"20040101", "20040102create table extra (a integer); commit; insert into nothing values (1);", "升级失败",
         false},
    };
    const QString name = folder.filePath("new.VUP");
    for (const auto &c : cases) {
        run("update p_basicarg set csz = ? where csmc = 'DBVER'", {c.company});
        must(sqlca.commit());
        writetext(name, c.file);
        setfiledialoghook([&](const FileDialogCall &) { return name; });
        Answers answers{1};
        // The result is empty for refusals and failures too; the message box tells the outcome.
        EXPECT_EQ(gnv_spec.of_upgrade_db(), "");
        EXPECT_TRUE(answers.texts.value(0).startsWith(c.message)) << answers.texts.value(0).toStdString();
        // The drop succeeds when the script has created the table, and clears it away for the next
        // case.
        EXPECT_EQ(!sqlca.exec("drop table extra"), c.runs) << c.file.toStdString();
        // The stored version stays the same even after a success, as none of these scripts sets
        // it.
        EXPECT_EQ(got(gnv_spec.of_getdbver()), c.company);
    }
    setfiledialoghook([](const FileDialogCall &) { return QString(); });
    EXPECT_EQ(gnv_spec.of_upgrade_db(), "") << "and no message";
    setfiledialoghook(unexpectedfiledialog);
}
