#include "business/w_kh_wl.h"
#include "templates/w_dberror.h"
#include "tests/business/trade.h"

#include <QCryptographicHash>
#include <QRegularExpression>

#include <sqlite3.h>

namespace
{
const QString interrupted = "操作已经中断！";

// Makes one statement of the company's connection fail, beneath everything that is ours.
struct Saboteur {
    std::function<bool(const QString &sql)> chooses; // nothing fails without it
    QString failed;                                  // the text of the one that did

    static int trace(unsigned, void *context, void *statement, void *)
    {
        auto &self = *static_cast<Saboteur *>(context);
        const QString sql = sqlite3_sql(static_cast<sqlite3_stmt *>(statement));
        if (self.failed.isEmpty() && self.chooses && self.chooses(sql)) {
            self.failed = sql;
            sqlite3_interrupt(sqlite3_db_handle(static_cast<sqlite3_stmt *>(statement)));
        }
        return 0;
    }
} saboteur;

int attach(sqlite3 *database, char **, const sqlite3_api_routines *)
{
    return sqlite3_trace_v2(database, SQLITE_TRACE_STMT, Saboteur::trace, &saboteur);
}

// 李四 owes 40 of the 1000 that he may, has his own price of 4 for A, and B at 2 in a promotion.
class Failures : public TradeTest
{
protected:
    Failures()
    {
        run("update p_spxxb set pfj = 9, cbj = 1");
        run("update p_khxxb set reject_line = 1000 where khcode = 21");
        run("insert into p_khspxx (khcode, spcode, dj) values (21, 1, 4)");
        run("insert into p_cx_kh (fplsh, khcode, beginrq, endrq) values (1, 21, '2004-02-01', '2004-02-29')");
        run("insert into p_cx_kh_detail (fplsh, detailid, spcode, cxj) values (1, 1, 2, 2)");
        owe("XSD", 21, "40");

        const auto extension = reinterpret_cast<void (*)()>(attach);
        sqlite3_auto_extension(extension);
        EXPECT_EQ(sqlca.connect(file), 0);
        sqlite3_cancel_auto_extension(extension);
        setmessageboxhook([this](const MessageBoxCall &call) {
            EXPECT_FALSE(sqlca.ischanging()) << "everybody waits for the box " << call.text.toStdString();
            told += call.text;
            return 1;
        });
    }
    ~Failures() override
    {
        saboteur = {};
        setmessageboxhook(unexpectedbox);
    }

    // Does it while the first statement with that part fails. Answers what the user has read.
    QString without(const QString &part, const std::function<void()> &action)
    {
        return sabotaged([&](const QString &sql) { return sql.contains(part); }, action);
    }

    // Does it again and again, and each time another of its statements fails, until none is
    // left and it succeeds. Answers how many there were.
    int persist(const std::function<void()> &action)
    {
        const QByteArray before = fingerprint();
        QHash<QString, int> tried; // of each text, how many of its runs have failed
        for (int failures = 0;; failures++) {
            QHash<QString, int> runs;
            bool committed = false;
            const auto untried = [&](const QString &sql) {
                committed = committed || sql == "commit";
                return !committed && decides(sql) && ++runs[sql] > tried[sql];
            };
            const QString read = sabotaged(untried, action);
            if (saboteur.failed.isEmpty())
                return failures;
            tried[saboteur.failed]++;
            EXPECT_TRUE(read.contains(interrupted)) << read.toStdString();
            EXPECT_EQ(fingerprint(), before);
            EXPECT_FALSE(sqlca.ischanging());
            if (HasFailure()) {
                ADD_FAILURE() << "after the failure of " << saboteur.failed.toStdString();
                return failures;
            }
        }
    }

private:
    QString sabotaged(std::function<bool(const QString &)> chooses, const std::function<void()> &action)
    {
        told.clear();
        saboteur = {std::move(chooses), {}};
        action();
        saboteur.chooses = {};
        if (Window *details = findwindow("w_dberror")) {
            for (Control *control : details->controls())
                if (const auto *text = qobject_cast<MultiLineEdit *>(control))
                    told += text->text();
            closewindow(details);
        }
        idle();
        return told;
    }

    // All but the three that fill the line about the stock; its failure stands in that line.
    static bool decides(const QString &sql)
    {
        static const QRegularExpression statement("^\\s*(select|insert|update|delete)"),
            shown("^select (c.ckmc|sum\\(sltotal\\) from p_spxsdetail|price from)");
        return sql.contains(statement) && !sql.contains(shown);
    }

    QByteArray fingerprint() const
    {
        QFile company(file);
        EXPECT_TRUE(company.open(QIODevice::ReadOnly));
        return QCryptographicHash::hash(company.readAll(), QCryptographicHash::Md5).toHex();
    }

    QString told;
};
}

TEST_F(Failures, RefuseEachStepOfASaleAndLeaveTheFileAlone)
{
    Document &sale = open("w_kh_wl_xsd");
    type("k1\r");
    enter(sale, "spdm=A sjsl=10 shtotal=10");
    run("insert into p_spxs (fplsh, saletype, khcode, stat) values (?, 'XSD', 21, 0)", {sale.i_s_no}); // another desk
    sqlca.commit();
    EXPECT_GT(persist([&] { click(sale.uo_save); }), 5);
    EXPECT_EQ(rows("select fplsh, price from p_spxsdetail where shtotal = 10"), "XSD040210002 4");
    EXPECT_GT(persist([&] { click(sale.uo_lock); }), 10);
    EXPECT_EQ(stock() + ", " + rows("select costprice from p_spxsdetail where shtotal = 10"), "1 1 -10, 1");
    EXPECT_GT(persist([&] { sale.of_reopen("p_spxsdetail_shtotal"); }), 10);
    EXPECT_EQ(stock(), "1 1 0");
}

TEST_F(Failures, RefuseEachStepOfAPurchaseAndItsPayment)
{
    run("insert into p_spkcb (ckcode, spcode, sltotal) values (1, 1, 10)");
    sqlca.commit();
    Document &receipt = open("w_gys_wl_jhd");
    type("g1\r");
    enter(receipt, "spdm=A shtotal=10 spjj=5");
    EXPECT_GT(persist([&] { click(receipt.uo_lock); }), 10);
    EXPECT_EQ(stock() + ", " + costs(), "1 1 20, 3 1 1");

    Document &payment = open("w_kx_jhk");
    type("g1\r");
    enter(payment, "bck=50");
    EXPECT_GT(persist([&] { click(payment.uo_lock); }), 5);
    EXPECT_EQ(rows("select payend, bck from p_sprkd m join p_paymentdetail on ywfplsh = m.fplsh"), "1 50");
}

TEST_F(Failures, GiveNoPriceAndNoNumberThatWasNotRead)
{
    Document *sale = nullptr;
    EXPECT_EQ(without("substr(fplsh, 10)", [&] { sale = &open("w_kh_wl_xsd"); }), interrupted);
    const auto lines = [&] { return rows(sale->dw_detail, "p_spxxb_spdm p_spxsdetail_price"); };
    const QString unread = "取得该客户的信息出现错误\r\n" + interrupted;

    EXPECT_EQ(without("from p_khspxx", [&] { type(sale->dw_main, "k1\r"); }), unread);
    enter(*sale, "spdm=A");
    EXPECT_EQ(lines(), "A 4") << "the list is read when it is needed";
    EXPECT_EQ(without("max(cxj)", [&] { enter(*sale, "spdm=B"); }), unread);
    EXPECT_EQ(lines(), "null null");
    enter(*sale, "spdm=B");
    EXPECT_EQ(lines(), "B 2");

    without("price from", [&] { static_cast<w_kh_wl *>(sale)->wf_showkcinf(1); });
    EXPECT_EQ(sale->st_main_inf.text(), "<雪碧> " + interrupted);
    click(sale->uo_save);
    EXPECT_EQ(rows("select fplsh from p_spxs where stat = 0"), "XSD040210001");
    EXPECT_EQ(without("min(fplsh)", [&] { click(sale->uo_next); }), interrupted);
}

TEST_F(Failures, ComeOfWhatWasDeletedMeanwhile)
{
    const struct {
        QString deleted, refusal;
    } cases[] = {
        {"p_spxxb where spcode = 1", "库存记帐数据不完整!"},
        {"p_khxxb where khcode = 11", "请指定供货商!"},
    };
    Document &receipt = open("w_gys_wl_jhd");
    type("g1\r");
    enter(receipt, "spdm=A shtotal=10");
    for (const auto &c : cases) {
        run("delete from " + c.deleted);
        sqlca.commit();
        EXPECT_EQ(without("no statement", [&] { click(receipt.uo_lock); }), c.refusal);
        EXPECT_EQ(stock() + rows("select fplsh from p_sprkd"), "");
    }
}

TEST_F(Failures, DoNotComeOfANumberTakenAtTheLastMoment)
{
    run("update p_khxxb set alert_line = 1");
    sqlca.commit();
    Document &sale = open("w_kh_wl_xsd");
    type("k1\r");
    enter(sale, "spdm=A shtotal=10");
    QString last;
    setmessageboxhook([&](const MessageBoxCall &call) {
        if (std::exchange(last, call.text).isEmpty()) // the warning of the credit line
            run("insert into p_spxs (fplsh, saletype) values (?, 'XSD')", {sale.i_s_no}), sqlca.commit();
        return 1;
    });
    click(sale.uo_lock);
    EXPECT_EQ(last, "单据号已经被使用，新的单据号为 XSD040210002");
    EXPECT_EQ(rows("select remark from p_kclog"), "XSD040210002");
}
