/*
 * Checks the goods-flow reports by writing documents and ledger rows straight into the company's
 * tables and comparing query results as text. document() stores movements and ledger() stores
 * balances with their costs; neither touches the other's tables, so a test that needs both writes
 * both. prepare() then builds the opening stock, the closing stock, the totals and the detail
 * lines, after which the v_tmp views can be read. One test posts random documents through of_addkc
 * and adds up the totals itself; another calls the stock methods directly to pin down which ledger
 * row counts for a day.
 */
#include "tests/company.h"
#include "vantor/n_cst_spec.h"

#include <random>

namespace
{
// Products 1 to 3, warehouses 1 and 2.
class GoodsFlow : public CompanyTest
{
protected:
    // Partners 1 and 2 share the code '01' and differ in khlx. document() books sales on the first
    // and purchases on the second, so the name in a detail line shows which partner was joined.
    GoodsFlow()
    {
        run("insert into p_spxxb (spcode, spdm, spmc, spdw, useit) values"
            " (1, '01', '螺丝', '个', 1), (2, '02', '扳手', '把', 1), (3, '03', '钳子', '把', 1)");
        run("insert into p_stock (ckcode, ckmc) values (1, '总仓'), (2, '分仓')");
        run("insert into p_khxxb (khcode, khdm, khmc, khlx) values (1, '01', '大华', '02'), (2, '01', '永兴', '01')");
    }

    // A document with one line; its number begins with its kind. Transfers go from the
    // warehouse to the other one; a stock-taking finds the quantity as a difference.
    static void document(const QString &number, const Value &day, int ckcode, int spcode, const Value &quantity,
                         int stat = completed)
    {
        const QString kind = number.left(3);
        // Puts the number in front of the arguments and adds one placeholder for each: four
        // arguments give "values (?, ?, ?, ?, ?)". The arguments have to stand in the order of the
        // columns.
        const auto insert = [&](const QString &table, const QString &columns, const Arguments &args) {
            run(QString("insert into %1 (fplsh, %2) values (?%3)")
                    .arg(table, columns, QString(", ?").repeated(args.size())),
                Arguments{number} + args);
        };
        if (kind == "XSD" || kind == "XZP" || kind == "XTH" || kind == "XOD") {
            insert("p_spxs", "saletype, khcode, shsj, stat", {kind, 1, day, stat});
            insert("p_spxsdetail", "detailid, spcode, ckcode, shtotal", {1, spcode, ckcode, quantity});
        } else if (kind == "JHD" || kind == "JZP" || kind == "JTH") {
            insert("p_sprkd", "rkfplx, khcode, dhrq, stat", {kind, 2, day, stat});
            insert("p_sprkddetail", "detailid, spcode, ckcode, shtotal", {1, spcode, ckcode, quantity});
        } else if (kind == "PDD") {
            insert("p_sppd", "ckcode, pdtime, pdtype, stat", {ckcode, day, "02", stat});
            // The difference is pdtotal - zctotal: a quantity of 3 is stored as 13 counted against
            // 10, and -3 as 7 against 10.
            insert("p_sppddetail", "detailid, spcode, pdtotal, zctotal", {1, spcode, quantity.number() + 10, 10});
        } else if (kind == "SYD") {
            insert("p_profitloss", "ckcode, djtime, stat", {ckcode, day, stat});
            insert("p_profitlossdetail", "detailid, spcode, sltotal", {1, spcode, quantity});
        } else {
            // 3 - ckcode turns 1 into 2 and 2 into 1, so this holds only for the two warehouses of
            // the fixture.
            insert("p_spdb", "dcckcode, drckcode, dbtime, stat", {ckcode, 3 - ckcode, day, stat});
            insert("p_spdbdetail", "detailid, spcode, shtotal", {1, spcode, quantity});
        }
    }

    // The balance is the stock after the movement, not the change. Rows count in the order in
    // which they are inserted, so the order of these calls matters within a day.
    static void ledger(const Value &day, int ckcode, int spcode, const Value &balance, const Value &cost)
    {
        run("insert into p_kclog (logtime, ckcode, spcode, sltotal, cb) values (?, ?, ?, ?, ?)",
            {day, ckcode, spcode, balance, cost});
    }

    // Prepares the data as the reports do. Returns "" or the first error.
    static QString prepare(QDate begin, QDate end, const Value &ckcode)
    {
        // The braces run all four calls, from left to right, before the loop looks at the first
        // result. The order matters because the totals need both stocks. The closing stock is
        // asked for the day after the end, since of_makekc1 counts what was posted before its day:
        // for an end of 29 February it gets 1 March.
        for (const QString &error :
             {gnv_spec.of_makekc(begin, ckcode), gnv_spec.of_makekc1(end.addDays(1), ckcode),
              gnv_spec.of_total(begin, end, ckcode), gnv_spec.of_total_detail(begin, end, ckcode)})
            if (!error.isEmpty())
                return error;
        return {};
    }

    const QDate first{2004, 2, 1}, last{2004, 2, 29};
    // The order is part of the tests: the expected texts list their cells in it, and the random
    // test uses the positions 0 to 9 as column numbers.
    const QString moved = "jh_jh_sl, jh_zp_sl, xs_th_sl, bysl, brsl, xs_xs_sl, xs_zp_sl, jh_th_sl, bssl, bcsl";
};
}

TEST_F(GoodsFlow, CountsEachKindOnceAndWithItsSign)
{
    // The totals hold amounts without a sign, each in the column of its kind, while the detail
    // lines carry the sign. A loss of -3 is therefore 3 in bssl but -3 in the detail, and a
    // stock-taking without a difference still gives 0 and a line. XOD moves no goods and appears
    // in neither. The documents are dated today(), which has to lie between first and last.
    const struct {
        QString number;
        int quantity;
        QString total, detail;
    } cases[] = {
        {"JHD1", 3, "3 null null null null null null null null null", "进货 3 永兴"},
        {"JZP1", 3, "null 3 null null null null null null null null", "赠品入库 3 永兴"},
        {"XTH1", 3, "null null 3 null null null null null null null", "退货入库 3 大华"},
        {"SYD1", 3, "null null null 3 null null null null null null", "损益 3 "},
        {"PDD1", 3, "null null null 3 null null null null null null", "盘点 3 "},
        {"PDD1", 0, "null null null 0 null null null null null null", "盘点 0 "},
        {"XSD1", 3, "null null null null null 3 null null null null", "销售 -3 大华"},
        {"XZP1", 3, "null null null null null null 3 null null null", "赠品出库 -3 大华"},
        {"JTH1", 3, "null null null null null null null 3 null null", "退货出库 -3 永兴"},
        {"SYD1", -3, "null null null null null null null null 3 null", "损益 -3 "},
        {"PDD1", -3, "null null null null null null null null 3 null", "盘点 -3 "},
        {"DBD1", 3, "null null null null null null null null null 3", "调拨出 -3 拨出到<分仓>"},
        {"XOD1", 3, "null null null null null null null null null null", ""},
    };
    for (const auto &c : cases) {
        // Each case must see its own document alone, and numbers such as PDD1 come back, so
        // headers and lines of the five kinds are emptied first.
        for (const char *table : {"p_spxs", "p_sprkd", "p_sppd", "p_profitloss", "p_spdb"}) {
            run(QString("delete from %1").arg(table));
            run(QString("delete from %1detail").arg(table));
        }
        document(c.number, today(), 1, 1, c.quantity);
        ASSERT_EQ(prepare(first, last, 1), "");
        EXPECT_EQ(rows("select " + moved + " from v_tmp_wl_total where spcode = 1"), c.total) << c.number.toStdString();
        // No ledger rows exist here, so the detail has no opening or closing line and the
        // document's line stands alone.
        EXPECT_EQ(rows("select lx, shtotal, khmc from v_tmp_wl_detail"), c.detail) << c.number.toStdString();
    }
    // The same kind of transfer seen from the receiving warehouse: it goes from 1 to 2 and the
    // report is for 2, so the quantity is positive and the text names the sender.
    document("DBD2", today(), 1, 2, 5);
    ASSERT_EQ(prepare(first, last, 2), "");
    EXPECT_EQ(rows("select lx, shtotal, khmc from v_tmp_wl_detail"), "调拨入 5 从<总仓>拨入");
}

TEST_F(GoodsFlow, NeverMergesEqualMovements)
{
    document("SYD1", today(), 1, 1, 3);
    document("PDD1", today(), 1, 1, 3);
    // A second line that differs from the first only in detailid. With the SYD document there are
    // now three movements of 3 for the same product and day; a query that dropped duplicates would
    // give less than 9 pieces or 3 lines.
    run("insert into p_sppddetail (fplsh, detailid, spcode, pdtotal, zctotal) values ('PDD1', 2, 1, 13, 10)");
    ASSERT_EQ(prepare(first, last, {}), "");
    EXPECT_EQ(rows("select bysl from v_tmp_wl_total where spcode = 1"), "9");
    EXPECT_EQ(rows("select count(*) from v_tmp_wl_detail"), "3");
}

TEST_F(GoodsFlow, ValuesQuantitiesAtTheClosingCost)
{
    // The cost changes from 2 to 2.5 within the period, which shows which one is used: the opening
    // 7 pieces are worth 7 × 2.5 = 17.5, not 14.
    ledger("2004-01-31", 1, 1, 7, 2);
    ledger("2004-02-10", 1, 1, 17, "2.5");
    document("JHD1", "2004-02-10", 1, 1, 10);
    // Product 3 is out of use and has no movements, so it drops out of the totals; product 2 has
    // none either but stays, with nulls.
    run("update p_spxxb set useit = 0 where spcode = 3");
    ASSERT_EQ(prepare(first, last, {}), "");
    EXPECT_EQ(rows("select spdm, qcslsum, qcjesum, jh_jh_sl, jh_jh_je, xs_xs_sl, xs_xs_je, bqslsum, bqjesum"
                   " from v_tmp_wl_total order by spdm"),
              "01 7 17.5 10 25 null null 17 42.5\n"
              "02 null null null null null null null null");
    // orderflag sorts the opening line (1), the movements (2) and the closing line (3). The double
    // spaces in the expected text are empty cells.
    EXPECT_EQ(rows("select orderflag, rq, lx, fplsh, shtotal, spmc, spdw from v_tmp_wl_detail order by orderflag"),
              "1  期初  7  个\n"
              "2 2004年02月10日 进货 JHD1 10 螺丝 个\n"
              "3  期末  17  个");
}

TEST_F(GoodsFlow, ChoosesByPeriodWarehouseAndStatus)
{
    // Each quantity is another power of ten, so a sum tells which documents it contains: 110 is
    // XSD2 and XSD3. XSD1 and XSD4 lie just outside the period, XSD5 is not completed, and the
    // null quantity of XSD6 must not turn the sum into null.
    document("XSD1", "2004-01-31 23:59:59", 1, 1, 1);
    document("XSD2", "2004-02-01", 1, 1, 10);
    document("XSD3", "2004-02-29 23:59:59", 2, 1, 100);
    document("XSD4", "2004-03-01", 1, 1, 1000);
    document("XSD5", "2004-02-10", 1, 1, 10000, 0);
    document("XSD6", "2004-02-10", 1, 1, {});
    // Null, 0 and -1 all stand for every warehouse. An unknown warehouse, a reversed period and
    // null dates are no errors; they only find nothing.
    const struct {
        QDate begin, end;
        Value ckcode;
        QString sold;
    } cases[] = {
        {first, last, {}, "110"}, {first, last, 0, "110"},  {first, last, -1, "110"},  {first, last, 1, "10"},
        {first, last, 2, "100"},  {first, last, 3, "null"}, {last, first, {}, "null"}, {{}, {}, {}, "null"},
    };
    for (const auto &c : cases) {
        ASSERT_EQ(prepare(c.begin, c.end, c.ckcode), "");
        EXPECT_EQ(rows("select xs_xs_sl from v_tmp_wl_total where spcode = 1"), c.sold)
            << totext(c.begin).toStdString() << " " << totext(c.ckcode).toStdString();
    }
}

// Every line is posted, so the ledger has to change by the quantities of the documents.
TEST_F(GoodsFlow, AgreesWithAPlainRecalculation)
{
    const struct {
        QString kind;
        int sign, column; // in `moved`
    } kinds[] = {{"JHD", 1, 0},  {"JZP", 1, 1}, {"XTH", 1, 2}, {"XSD", -1, 5}, {"XZP", -1, 6},
                 {"JTH", -1, 7}, {"SYD", 1, 3}, {"PDD", 1, 3}, {"DBD", -1, 9}};
    struct movement {
        QDate day;
        int ckcode, spcode, column;
        qint64 quantity; // in ten-thousandths
    };
    // Turns ten-thousandths into a Decimal, whose own units are 10000 times finer. Whole numbers
    // keep the expected sums exact.
    const auto decimal = [](qint64 units) { return Decimal::fromunits(units * int128(10000)); };

    // The fixed seed gives the same documents on each run, so a failure can be repeated. Adding or
    // reordering calls of below() changes all that follow.
    std::mt19937 random(20040210);
    const auto below = [&](int end) { return int(random() % end); };
    QList<movement> movements;
    for (int i = 0; i < 600; ++i) {
        const auto &kind = kinds[below(std::size(kinds))];
        const QDate day = QDate(2004, 1, 1).addDays(below(90));
        const int ckcode = 1 + below(2), spcode = 1 + below(3);
        const bool issigned = kind.kind == "SYD" || kind.kind == "PDD";
        // From 0.0001 to 50, or for the two signed kinds from -24.9999 to 25; there zero is
        // possible and counts as a gain.
        const qint64 quantity = 1 + below(500000) - (issigned ? 250000 : 0);
        // Records the movement twice: as an amount without sign for the expected totals, and with
        // its sign in the ledger.
        const auto post = [&](int warehouse, int column, qint64 movement) {
            movements.append({day, warehouse, spcode, column, std::abs(movement)});
            ASSERT_EQ(gnv_spec.of_addkc(warehouse, spcode, decimal(movement), day, kind.kind), "");
        };
        document(kind.kind + QString::number(i), day, ckcode, spcode, decimal(quantity));
        // A negative difference belongs to bssl (8) instead of bysl (3). A transfer has a second
        // movement, into the other warehouse under brsl (4).
        post(ckcode, issigned && quantity < 0 ? 8 : kind.column, kind.sign * quantity);
        if (kind.kind == "DBD")
            post(3 - ckcode, 4, quantity);
    }
    must(sqlca.commit());

    for (int i = 0; i < 20; ++i) {
        const QDate begin = QDate(2004, 1, 1).addDays(below(60)), end = begin.addDays(below(40));
        const int ckcode = below(3);
        QStringList expected;
        for (int spcode = 1; spcode <= 3; ++spcode) {
            // The sums start as null, not 0, because the report shows null for a column without
            // movements.
            Value sums[10];
            for (const movement &m : movements)
                if (m.day >= begin && m.day <= end && m.spcode == spcode && (ckcode == 0 || m.ckcode == ckcode))
                    sums[m.column] = sums[m.column].number() + decimal(m.quantity);
            QStringList cells;
            for (const Value &sum : sums)
                cells.append(sum.isnull() ? "null" : totext(sum));
            expected.append(cells.join(' '));
        }
        ASSERT_EQ(prepare(begin, end, ckcode), "");
        EXPECT_EQ(rows("select " + moved + " from v_tmp_wl_total order by spcode"), expected.join('\n'));
        // Opening stock plus signed movements minus closing stock has to be 0 for each product.
        // Rounding to the four places of the quantities removes what floating-point sums leave
        // over.
        EXPECT_EQ(rows("select spcode, round(sum(case orderflag when 3 then -shtotal else shtotal end), 4)"
                       " from v_tmp_wl_detail group by spcode"),
                  "1 0\n2 0\n3 0");
    }
}

TEST_F(GoodsFlow, TakesTheStockFromTheLastMovementBeforeTheDay)
{
    // In the order of posting.
    ledger("2004-02-05 18:00:00", 1, 1, 10, 1);
    ledger("2004-02-05 09:00:00", 1, 1, 12, 2); // the later one, whatever its time
    ledger("2004-02-09", 1, 1, 20, 4);
    ledger("2004-02-08", 2, 1, 5, 3);
    ledger("2004-02-04", 1, 1, 99, 5); // posted late
    ledger("2004-02-09", 1, 2, 7, 6);
    run("delete from p_stock where ckcode = 2"); // its stock was there all the same
    // The stock is taken per warehouse, from the latest day before the given one and there from
    // the row posted last. The cost is taken per product across the warehouses, whichever one is
    // asked for. For the 9th, warehouse 1 has 12 from the 5th, but its cost 3 comes from warehouse
    // 2 on the 8th; together they have 12 + 5 = 17.
    const struct {
        QDate day;
        Value ckcode;
        QString stock; // and cost of products 1 and 2
    } cases[] = {
        {{2004, 2, 4}, {}, "null null\nnull null"},
        {{2004, 2, 5}, {}, "99 5\nnull null"},
        {{2004, 2, 6}, {}, "12 2\nnull null"},
        {{2004, 2, 9}, -1, "17 3\nnull null"},
        {{2004, 2, 9}, 1, "12 3\nnull null"},
        {{2004, 2, 10}, 2, "5 4\nnull 6"},
        {{2004, 2, 10}, 0, "25 4\n7 6"},
        {{}, {}, "null null\nnull null"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(gnv_spec.of_makekc(c.day, c.ckcode), "");
        EXPECT_EQ(rows("select kccb_slsum, kccb_cb from tmp_report_sp where spcode < 3 order by spcode"), c.stock)
            << totext(c.day).toStdString() << " " << totext(c.ckcode).toStdString();
    }

    // The two methods must keep separate results: 20 + 5 = 25 before the 10th stays readable after
    // the other has stored warehouse 2 before the 9th.
    EXPECT_EQ(gnv_spec.of_makekc({2004, 2, 10}, {}), "");
    EXPECT_EQ(gnv_spec.of_makekc1({2004, 2, 9}, 2), "");
    EXPECT_EQ(rows("select * from v_tmp_kc order by spcode"), "1 25\n2 7");
    EXPECT_EQ(rows("select * from v_tmp_kc1, v_tmp_cb1"), "1 5 1 3");
    // Here the row posted late wins although its day is earlier: 99 of warehouse 1 and 5 of
    // warehouse 2 make 104.
    EXPECT_EQ(gnv_spec.of_kc_detail({2004, 2, 9}, {}, {}), ""); // by the order of posting alone
    EXPECT_EQ(rows("select * from v_tmp_kccb"), "1 104 4");
}

TEST_F(GoodsFlow, LeavesTheCompanyFileAlone)
{
    // Has to come before prepare(), whose first two calls build the stock that is absent here.
    EXPECT_NE(gnv_spec.of_total(first, last, {}), "") << "without the stock there is no report";

    const auto content = [&] {
        QFile data(file);
        EXPECT_TRUE(data.open(QFile::ReadOnly));
        return data.readAll();
    };
    document("XSD1", today(), 1, 1, 1);
    // Committed first, so that the document is already in the bytes read as `before`.
    must(sqlca.commit());
    const QByteArray before = content();
    EXPECT_EQ(prepare(first, last, {}), "");
    EXPECT_TRUE(content() == before);

    Transaction neighbour;
    neighbour.connect(file);
    // exec returns 0 on success. The second connection can write while the first still holds its
    // prepared data, and it cannot see tmp_report_sp, which belongs to the first alone.
    EXPECT_FALSE(neighbour.exec("update p_spxxb set spmc = '螺母'")) << "nothing stays locked";
    EXPECT_TRUE(neighbour.exec("select * from tmp_report_sp"));
}
