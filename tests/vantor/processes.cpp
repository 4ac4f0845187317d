#include "tests/company.h"
#include "vantor/n_cst_spec.h"

#include <QThread>

#include <csignal>
#include <random>
#include <sys/wait.h>
#include <unistd.h>

namespace
{
constexpr int lines = 5; // of each document, with products 1 to 5
int reports = -1;        // a pipe that gets the number of each document once it is stored

// Other programs at work on the same company.
class Desks : public CompanyTest
{
protected:
    Desks()
    {
        for (int i = 1; i <= lines; ++i)
            run("insert into p_spxxb (spcode, spdm, spmc, dj) values (?, ?, '螺丝', 1)", {i, QString::number(i)});
        run("insert into p_stock (ckcode, ckmc) values (1, '一库'), (2, '二库')");
        must(sqlca.commit());
        sqlca.disconnect();
    }

    // Posts a receipt of one piece of each product, or a transfer of one to another warehouse,
    // on one of five work dates. As in the windows, the stock is written first. If another
    // desk has taken the number meanwhile, everything is repeated with the next one.
    static bool post()
    {
        const bool receipt = random() % 2;
        const int price = 1 + random() % 9;
        const QDate day = today().addDays(-int(random() % 5));
        gnv_logininf.of_setworkdate(day);
        do {
            const QString number = gnv_spec.of_getnextval(receipt ? "JHD" : "DBD");
            QString error;
            for (int i = 1; i <= lines; ++i) {
                error += receipt ? gnv_spec.of_recalc_price(i, price, 1) : gnv_spec.of_addkc(2, i, 1, day, number);
                error += gnv_spec.of_addkc(1, i, receipt ? 1 : -1, day, number);
            }
            if (!error.isEmpty())
                return false;
            if (sqlca.exec(receipt ? "insert into p_sprkd (fplsh, rkfplx, stat) values (?, 'JHD', 100)"
                                   : "insert into p_spdb (fplsh, stat) values (?, 100)",
                           {number}))
                continue;
            for (int i = 1; i <= lines; ++i)
                must(sqlca.exec(receipt
                                    ? "insert into p_sprkddetail (fplsh, detailid, spcode, spjj) values (?, ?, ?, ?)"
                                    : "insert into p_spdbdetail (fplsh, detailid, spcode, cbj) values (?, ?, ?, ?)",
                                {number, i, i, price}));
            if (sqlca.commit())
                return false;
            return reports < 0 || write(reports, qPrintable(number + ' '), size_t(number.size()) + 1) > 0;
        } while (sqlca.sqldbcode == Transaction::DuplicateKey && sqlca.rollback() == 0);
        return false;
    }

    // Takes a new key, as saving a customer or product does.
    static bool draw()
    {
        const Reading<qint64> key = sqlca.newkey("pubsequence");
        return !key.failed() && !sqlca.exec("insert into pubsequence (sequence) values (?)", {*key}) && !sqlca.commit();
    }

    // Starts a program that repeats the work, and exits with 0 if all of it succeeded.
    pid_t start(bool (*work)(), int times)
    {
        const pid_t program = fork();
        if (program != 0)
            return program;
        srandom(getpid());
        bool done = sqlca.connect(file) == 0;
        for (int i = 0; done && i < times; ++i)
            done = work();
        if (!done)
            fprintf(stderr, "%s\n", qPrintable(sqlca.sqlerrtext));
        sqlca.disconnect();
        _exit(done ? 0 : 1);
    }

    // Checks that the file is sound and holds whole documents only. Returns their number.
    int check()
    {
        EXPECT_EQ(sqlca.connect(file), 0) << sqlca.sqlerrtext.toStdString();
        EXPECT_EQ(rows("pragma integrity_check"), "ok");
        int receipts = 0, transfers = 0;
        EXPECT_FALSE(sqlca.read("select (select count(*) from p_sprkd), (select count(*) from p_spdb)", {},
                                {&receipts, &transfers}));
        for (int i = 1; i <= lines; ++i) {
            int receiptlines = 0, transferlines = 0, movements = 0;
            Decimal worth;
            EXPECT_FALSE(sqlca.read("select count(*), sum(spjj) from p_sprkddetail where spcode = ?", {i},
                                    {&receiptlines, &worth}));
            EXPECT_FALSE(sqlca.read("select count(*) from p_spdbdetail where spcode = ?", {i}, {&transferlines}));
            EXPECT_FALSE(sqlca.read("select count(*) from p_kclog where spcode = ?", {i}, {&movements}));
            EXPECT_EQ(receiptlines, receipts);
            EXPECT_EQ(transferlines, transfers);
            EXPECT_EQ(movements, receipts + 2 * transfers);
            for (const auto &[warehouse, stock] : {std::pair(1, receipts - transfers), std::pair(2, transfers)}) {
                EXPECT_EQ(gnv_spec.of_getckkc(warehouse, i), Decimal(stock));
                EXPECT_EQ(gnv_spec.of_getckkc_rq(warehouse, i, today()), Decimal(stock));
            }
            // The average is rounded at each receipt.
            const Reading<Decimal> cost = gnv_spec.of_getspprice(i);
            EXPECT_LE((*cost * receipts - worth).abs() * 1000, Decimal(receipts));
        }
        sqlca.disconnect();
        EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList("company.vtd"));
        return receipts + transfers;
    }
};
}

TEST_F(Desks, NeverGetTheSameKeyOrBalance)
{
    for (const auto work : {draw, post}) {
        const pid_t programs[] = {start(work, 20), start(work, 20), start(work, 20)};
        for (const pid_t program : programs) {
            int status = 0;
            waitpid(program, &status, 0);
            EXPECT_EQ(status, 0);
        }
    }
    EXPECT_EQ(check(), 60);
}

// Run it with --gtest_repeat=100 to be surer.
TEST_F(Desks, LoseNoDocumentWhenTheyAreKilled)
{
    std::mt19937 random(std::random_device{}());
    QStringList reported;
    for (int i = 1; i <= 10 && !HasFailure(); ++i) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        reports = ends[1];
        const pid_t program = start(post, 1000000);
        close(std::exchange(reports, -1));
        QFile heard;
        ASSERT_TRUE(heard.open(ends[0], QIODevice::ReadOnly | QIODevice::Unbuffered, QFile::AutoCloseHandle));
        QByteArray numbers = heard.read(1); // it is at work
        QThread::usleep(random() % 40000);
        kill(program, SIGKILL);
        waitpid(program, nullptr, 0);
        numbers += heard.readAll();
        reported += QString(numbers).split(' ', Qt::SkipEmptyParts);

        // Each program may have been killed between its COMMIT and its report.
        const int documents = check();
        EXPECT_GE(documents, reported.size());
        EXPECT_LE(documents, reported.size() + i);
        ASSERT_EQ(sqlca.connect(file), 0);
        const QStringList stored = rows("select fplsh from p_sprkd union all select fplsh from p_spdb").split('\n');
        sqlca.disconnect();
        for (const QString &number : std::as_const(reported))
            EXPECT_TRUE(stored.contains(number)) << number.toStdString() << " is lost";
    }
    EXPECT_GE(reported.size(), 10);
}
