/*
 * Checks the accounts of customers and suppliers: opening balances and turnover, choice by code,
 * the debt of one customer, and the pieces delivered, paid and outstanding. document() stores a
 * sale or purchase of one line, and pay() stores a payment for it and marks it as settled. A test
 * then calls a method of gnv_spec and reads the result from a view or a temporary table. Tests
 * with partly paid documents have to reset payend after pay().
 */
#include "tests/company.h"
#include "vantor/n_cst_spec.h"

namespace
{
// Customers 1 and 2, supplier 3; documents of one line, and what was paid for them.
class Ledgers : public CompanyTest
{
protected:
    // Customer 1 and supplier 3 share the code '01' and differ in khlx, so a report that looked at
    // the code alone would mix them up.
    Ledgers()
    {
        run("insert into p_khxxb (khcode, khdm, khmc, khlx) values"
            " (1, '01', '大华', '02'), (2, '02', '小明', '02'), (3, '01', '永兴', '01')");
        run("insert into p_spxxb (spcode, spdm, spmc, useit) values (1, '01', '螺丝', 1), (2, '02', '扳手', 1)");
    }

    // A document with one line, at 10 a unit.
    static void document(const QString &number, const Value &day, int quantity, int khcode = 1, int stat = completed)
    {
        // Numbers that begin with X go to the sales tables and all others to the purchase tables,
        // whose columns have other names.
        const bool issale = number.startsWith('X');
        run(issale ? "insert into p_spxs (fplsh, saletype, khcode, shsj, stat) values (?, ?, ?, ?, ?)"
                   : "insert into p_sprkd (fplsh, rkfplx, khcode, dhrq, stat) values (?, ?, ?, ?, ?)",
            {number, number.left(3), khcode, day, stat});
        run(issale ? "insert into p_spxsdetail (fplsh, detailid, spcode, shtotal, price) values (?, 1, 1, ?, 10)"
                   : "insert into p_sprkddetail (fplsh, detailid, spcode, shtotal, spjj) values (?, 1, 1, ?, 10)",
            {number, quantity});
    }

    static void pay(const QString &number, const QString &document, const Value &day, int money, const Value &discount,
                    int khcode = 1, int stat = completed)
    {
        run("insert into p_payment (fplsh, djtype, khcode, djtime, stat) values (?, ?, ?, ?, ?)",
            {number, number.left(3), khcode, day, stat});
        run("insert into p_paymentdetail (fplsh, detailid, ywfplsh, bck, bczk) values (?, 1, ?, ?, ?)",
            {number, document, money, discount});
        // The document is in one of the two tables, so the other update changes nothing. A later
        // payment overwrites payendtime, and payend becomes '1' whatever the amount.
        run("update p_spxs set payend = '1', payendtime = ? where fplsh = ?", {day, document});
        run("update p_sprkd set payend = '1', payendtime = ? where fplsh = ?", {day, document});
    }

    const QDate first{2004, 2, 1}, last{2004, 2, 29};
};
}

TEST_F(Ledgers, ShowTheOpeningBalanceAndThePeriod)
{
    // The same for customers and suppliers: opening balance, documents, discounts, money.
    const struct {
        QString sale, gift, returned, other, payment, refund;
        int khcode;
        QString result;
    } sides[] = {
        {"XSD", "XZP", "XTH", "XOD", "XSK", "XTK", 1,
         "select qcje, bqys, bqzk, bqk from v_tmp_kh_ys where khdm = '01'"},
        {"JHD", "JZP", "JTH", "JOD", "JHK", "JTK", 3, "select qcje, bqyf, bqzk, bqk from v_tmp_gys_yf"},
    };
    for (const auto &side : sides) {
        const int khcode = side.khcode;
        // Runs the report for the side at hand and returns opening balance, documents, discounts
        // and money, in this order for both sides.
        const auto result = [&](QDate begin, QDate end) {
            EXPECT_EQ(khcode == 1 ? gnv_spec.of_kh_ys(begin, end, "") : gnv_spec.of_gys_yf(begin, end, ""), "");
            return rows(side.result);
        };
        document(side.gift + "1", "2004-01-10", 7, khcode);
        document(side.gift + "2", "2004-02-10", 7, khcode);
        // Gifts do not count, even though they have a price: the result stays null instead of 0.
        EXPECT_EQ(result(first, last), "null null null null");

        document(side.sale + "1", "2004-01-31 23:59:59", 100, khcode); // 1000
        document(side.returned + "1", "2004-01-15", 20, khcode);       // -200
        document(side.other + "1", "2004-01-20", 5, khcode);           // 50
        document(side.sale + "2", "2004-01-20", 9000, khcode, 0);
        document(side.sale + "3", "2004-02-01", 30, khcode);             // 300
        document(side.returned + "2", "2004-02-29 23:59:59", 4, khcode); // -40
        document(side.other + "2", "2004-03-01", 6000, khcode);
        // Opening: 1000 - 200 + 50 = 850. Period: 300 - 40 = 260. The 9000 pieces are not
        // completed and the 6000 come a day too late.
        EXPECT_EQ(result(first, last), "850 260 null null");

        pay(side.payment + "1", side.sale + "1", "2004-01-31", 100, 10, khcode);
        pay(side.refund + "1", side.returned + "1", "2004-01-31", 50, {}, khcode);
        pay(side.payment + "2", side.sale + "1", "2004-02-01", 600, 20, khcode);
        pay(side.refund + "2", side.returned + "1", "2004-02-29", 30, 5, khcode);
        pay(side.payment + "3", side.sale + "1", "2004-03-01", 7000, 0, khcode);
        pay(side.payment + "4", side.sale + "1", "2004-02-01", 8000, 0, khcode, 0);
        pay(side.payment + "5", side.sale + "3", "2004-01-31", 1, 0, khcode); // dated before its document
        pay(side.payment + "8", side.other + "2", "2004-01-31", 2, 0, khcode);
        // pay() has marked the documents as settled, so the marks are taken back before the report
        // runs.
        run("update p_spxs set payend = null"); // none of these is paid in full
        run("update p_sprkd set payend = null");
        // Payments count by their own date, even before that of their document: 850 - (100 + 10) +
        // 50 - 1 - 2 = 787. Refunds are subtracted within the period: discounts 20 - 5 = 15, money
        // 600 - 30 = 570.
        EXPECT_EQ(result(first, last), "787 260 15 570");
        // With the period reversed only the opening balance is left, here before 29 February: 787
        // + 300 - (600 + 20) = 467.
        EXPECT_EQ(result(last, first), "467 null null null") << "the opening balance of the 29th";

        document(side.sale + "4", "2004-01-05", 7, khcode);
        document(side.sale + "5", "2004-01-05", 4, khcode);
        // These two stay marked as settled. The first was paid before the period and cancels out;
        // the second adds 40 to the opening balance (787 + 40 = 827) and 40 to the money (570 + 40
        // = 610).
        pay(side.payment + "6", side.sale + "4", "2004-01-31", 70, 0, khcode);
        pay(side.payment + "7", side.sale + "5", "2004-02-01", 40, 0, khcode);
        EXPECT_EQ(result(first, last), "827 260 15 610") << "settled before the period, and in it";
        EXPECT_EQ(result({}, {}), "null null null null");
    }
}

TEST_F(Ledgers, ChooseByTheBeginningOfACode)
{
    // The codes hold a quote and a percent sign, which must be taken literally, and one is null.
    // Letter case is ignored, since "k'" finds K'1. An empty or null choice finds all customers,
    // also the one without a code, but never supplier 3.
    run("insert into p_khxxb (khcode, khdm, khmc, khlx) values"
        " (11, '011', 'a', '02'), (12, 'K''1', 'b', '02'), (13, 'K%', 'c', '02'), (14, null, 'd', '02')");
    const struct {
        QString code, found;
    } cases[] = {
        {"01", "大华\na"},
        {"011", "a"},
        {"k'", "b"},
        {"K%", "c"},
        {"%", ""},
        {"_", ""},
        {"", "大华\n小明\na\nb\nc\nd"},
        {{}, "大华\n小明\na\nb\nc\nd"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(gnv_spec.of_kh_ys(first, last, c.code), "");
        // Sorting by length puts the names of two characters before the single letters, so the
        // order is fixed.
        EXPECT_EQ(rows("select khmc from v_tmp_kh_ys order by length(khmc) desc, khmc"), c.found)
            << c.code.toStdString();
    }
}

TEST_F(Ledgers, ShowWhatACustomerOwes)
{
    document("XSD1", "2004-02-01", 10);
    document("XTH1", "2004-02-01", 2);
    document("XOD1", "2004-02-01", 1);
    document("XZP1", "2004-02-01", 500);
    document("XSD2", "2004-02-01", 500, 1, 0);
    document("XTH2", "2004-02-01", 3, 2);
    pay("XSK1", "XSD1", "2004-02-05", 40, 5);
    // Has to run before XSD3 is paid, which thus remains the only sale marked as settled.
    run("update p_spxs set payend = '0'"); // it was paid only in part
    document("XSD3", "2004-02-01", 7);
    pay("XSK2", "XSD3", "2004-02-05", 69, 1);
    // 100 - 20 + 10 = 90 less 40 + 5 paid leaves 45. The gift and the unfinished sale do not
    // count, and XSD3 is covered by 69 + 1 = 70. Customer 2 has only a return, so the debt is
    // negative.
    EXPECT_EQ(gnv_spec.of_getkhqk(1), 45);
    EXPECT_EQ(gnv_spec.of_getkhqk(2), -30);
    EXPECT_EQ(gnv_spec.of_getkhqk(99), 0);
    EXPECT_EQ(gnv_spec.of_getkhqk({}), 0);
}

TEST_F(Ledgers, ShowWhatWasDeliveredAndPaid)
{
    document("XSD1", "2004-02-01", 1); // delivered and paid
    pay("XSK1", "XSD1", "2004-02-29", 10, 0);
    document("XSD2", "2004-01-31", 10); // paid
    pay("XSK2", "XSD2", "2004-02-01", 100, 0);
    document("XSD3", "2004-02-29", 100); // delivered, paid too late
    pay("XSK3", "XSD3", "2004-03-01", 1000, 0);
    document("XSD4", "2004-01-31", 1000); // not paid at all
    document("XSD5", "2004-03-01", 10000);
    document("XSD6", "2004-02-10", 10000, 1, 0);
    document("XTH1", "2004-02-10", 3, 2);
    document("XZP1", "2004-02-10", 10000);
    // The figures are pieces, not money. For all customers, delivered is 1 + 100 - 3 = 98, paid 1
    // + 10 = 11, and outstanding at the end 100 + 1000 - 3 = 1097. The last figure depends on the
    // end date alone: with the period reversed it is 1 + 1000 = 1001 on 1 February, when XSD1 was
    // not yet paid and XSD2 was.
    const struct {
        Value khcode;
        QString begin, end, figures;
    } cases[] = {
        {{}, "20040201", "20040229", "98 11 1097"},     {-1, "20040201", "20040229", "98 11 1097"},
        {1, "20040201", "20040229", "101 11 1100"},     {2, "20040201", "20040229", "-3 null -3"},
        {{}, "20040229", "20040201", "null null 1001"}, {{}, "", "", "null null null"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(gnv_spec.of_khdjjqtj(c.khcode, c.begin, c.end), "");
        // Product 2 was never sold but keeps its row, hence the second line of nulls.
        EXPECT_EQ(rows("select v_bqfh, v_bqjq, v_bqwj from tmp_report_sp order by spcode"),
                  c.figures + "\nnull null null")
            << totext(c.khcode).toStdString() << " " << c.begin.toStdString();
    }
}
