/*
 * Posts stock movements, opening stock and receipt prices through gnv_spec and compares stock,
 * ledger and cost with expected values. The fixture commits its products and warehouses, so a
 * rollback during a test leaves them in place. A receipt takes two calls in a fixed order:
 * of_recalc_price() averages over the stock before the goods arrive, then of_addkc() changes that
 * stock. of_addkc() leaves its work uncommitted, but rolls back the open transaction when it
 * refuses.
 */
#include "tests/company.h"
#include "vantor/n_cst_spec.h"

#include <random>

namespace
{
// Products 1 to 5 in warehouses 1 to 3.
class Posting : public CompanyTest
{
protected:
    Posting()
    {
        // The price dj equals the product's number, so product 3 costs 3 until a receipt changes
        // that.
        for (int i = 1; i <= 5; ++i)
            run("insert into p_spxxb (spcode, spdm, spmc, dj) values (?, ?, ?, ?)", {i, QString::number(i), "螺丝", i});
        run("insert into p_stock (ckcode, ckmc) values (1, '一库'), (2, '二库'), (3, '三库')");
        must(sqlca.commit());
    }

    // A completed opening stock-taking of one product.
    void open(const QString &number, int warehouse, int product, QDate day)
    {
        run("insert into p_sppd (fplsh, ckcode, pdtime, pdtype, stat) values (?, ?, ?, '01', 100)",
            {number, warehouse, day});
        run("insert into p_sppddetail (fplsh, detailid, spcode, pdtotal) values (?, 1, ?, 0)", {number, product});
    }

    QString ledger() { return rows("select date(logtime), sltotal from p_kclog order by date(logtime), id"); }
    QString stock() { return rows("select ckcode, spcode, sltotal from p_spkcb order by ckcode, spcode"); }

    const QDate february{2004, 2, 1};
};
}

TEST_F(Posting, AgreesWithAPlainRecalculation)
{
    // Everything in whole ten-thousandths, in the order of posting.
    struct movement {
        int day;
        qint64 quantity;
    };
    std::map<std::pair<int, int>, QList<movement>> movements; // of a warehouse and product
    std::map<std::pair<int, int>, int> openings;              // the day of the last one
    qint64 costs[] = {0, 10000, 20000, 30000, 40000, 50000};
    // Adds up what was posted up to and including the day. Day 60 gives the full stock, as the
    // random days end at 59.
    const auto balance = [&](std::pair<int, int> place, int day) {
        qint64 sum = 0;
        for (const movement &m : movements[place])
            sum += m.day <= day ? m.quantity : 0;
        return sum;
    };
    // 10000 stands for 1 here. fromunits() counts in units 10000 times finer, so it gets 100000000
    // for it.
    const auto decimal = [](qint64 units) { return Decimal::fromunits(units * int128(10000)); };

    std::mt19937 random(20040210);
    const auto below = [&](int end) { return int(random() % end); };
    for (int i = 0; i < 4000; ++i) {
        const int warehouse = 1 + below(3), product = 1 + below(5), day = below(60);
        const std::pair place(warehouse, product);
        const QDateTime moment(february.addDays(day), QTime(below(24), below(60)));
        const qint64 quantity = below(2000000) - 800000;
        // Kinds 0 to 2 are stock counts, 3 to 10 plain movements and 11 to 19 receipts. Quantities
        // run from -80 to 119.9999, so stock can fall below 0.
        const int kind = below(20);
        const bool counted = kind < 3;
        if (kind > 10) { // a receipt
            const qint64 price = below(100000);
            qint64 stock = 0;
            for (int w = 1; w <= 3; ++w)
                stock += balance({w, product}, 60);
            ASSERT_EQ(gnv_spec.of_recalc_price(product, decimal(price), decimal(quantity)), "");
            const qint64 left = stock + quantity, worth = costs[product] * stock + price * quantity;
            // With nothing left, or still short after a receipt, the product's own price applies.
            // Otherwise worth / left is the average, unless their signs differ. Doubling before
            // the division and adding 1 rounds to the nearest unit: -4 in stock at 5 and 10
            // received at 7 leave 6 worth 50, so 5000000000 * 2 / 60000 gives 166666, then 166667,
            // then 83333, which is 8.3333. With different signs a receipt sets its own price, and
            // an undone one falls back to the product's.
            if (left == 0 || (left < 0 && quantity >= 0))
                costs[product] = product * 10000;
            else if (left > 0 ? worth >= 0 : worth <= 0)
                costs[product] = (worth * 2 / left + 1) / 2;
            else
                costs[product] = quantity > 0 ? price : product * 10000;
            if (costs[product] == 0)
                costs[product] = product * 10000; // the price stands in for it
        }
        ASSERT_EQ(gnv_spec.of_addkc(warehouse, product, decimal(quantity), counted, moment, "XSD"), "");
        // Movements dated before the last opening count are left out; those of the same day still
        // enter. A counted quantity is a new balance, so the difference is stored: 8 counted where
        // 20 were booked gives -12.
        if (!openings.contains(place) || openings[place] <= day)
            movements[place].append({day, counted ? quantity - balance(place, day) : quantity});
        // These counts come in random date order, so max() keeps the latest day.
        if (kind == 0 && below(10) == 0) {
            open("PDD" + QString::number(i), warehouse, product, moment.date());
            openings[place] = std::max(openings[place], day);
        }
    }

    QStringList balances, stocks;
    // The map runs by warehouse and then product, like the queries below. stable_sort keeps the
    // posting order within a day, as the id does there; this matters because each ledger line
    // holds the balance after it.
    for (auto &[place, list] : movements) {
        std::stable_sort(list.begin(), list.end(), [](auto &a, auto &b) { return a.day < b.day; });
        const QString name = QString::number(place.first) + ' ' + QString::number(place.second) + ' ';
        qint64 sum = 0;
        for (const movement &m : list) {
            sum += m.quantity;
            balances.append(name + totext(february.addDays(m.day)) + ' ' + decimal(sum).text());
        }
        stocks.append(name + decimal(sum).text());
    }
    EXPECT_EQ(rows("select ckcode, spcode, date(logtime), sltotal from p_kclog"
                   " order by ckcode, spcode, date(logtime), id")
                  .split('\n'),
              balances);
    EXPECT_EQ(stock().split('\n'), stocks);
    for (int product = 1; product <= 5; ++product)
        EXPECT_EQ(gnv_spec.of_getspprice(product), decimal(costs[product])) << product;
}

TEST_F(Posting, BeginsWithTheOpeningStock)
{
    // The null quantity has to become a stock of 0. The row of 2003 is not part of setting up
    // 2004, yet it blocks movements of product 3 in the check below.
    run("insert into p_spqcb (id, synd, spcode, ckcode, qjxh, sltotal) values"
        " (1, 2004, 1, 1, 0, 20), (2, 2004, 2, 1, 0, null), (3, 2003, 3, 1, 0, 5), (4, 2004, 1, 2, 0, 7)");
    must(sqlca.commit());
    for (int product : {1, 3}) // otherwise the opening stock could never be posted
        EXPECT_EQ(gnv_spec.of_addkc(1, product, 8, february, "JHD"), "期初库存还没有建账，请先在“商品期初”里建账!");
    EXPECT_EQ(gnv_spec.of_already_init_depot(2004, 1), false);
    EXPECT_EQ(gnv_spec.of_already_init_depot(2004, 2), false);
    EXPECT_NE(gnv_spec.of_init_depot({}, 1), "");
    EXPECT_EQ(stock(), "") << "nothing is posted without a year";

    EXPECT_EQ(gnv_spec.of_init_depot(2004, 1), "");
    // The stock outlives this rollback because of_init_depot() commits its own work.
    sqlca.rollback();
    EXPECT_EQ(stock(), "1 1 20\n1 2 0");
    // The product with a null quantity gets a stock line but no ledger line.
    EXPECT_EQ(rows("select cb from p_kclog"), "1");
    EXPECT_EQ(gnv_spec.of_addkc(1, 1, -2, february.addDays(12), "XSD"), "");
    EXPECT_EQ(stock(), "1 1 18\n1 2 0");
    // This count is dated before the sale already posted for 13 February. It turns 20 into 8, and
    // the later balance moves by the same -12, from 18 to 6.
    EXPECT_EQ(gnv_spec.of_addkc(1, 1, 8, true, february.addDays(10), "PDD"), "");
    EXPECT_EQ(ledger(), "2003-12-31 20\n2004-02-11 8\n2004-02-13 6");
    EXPECT_EQ(stock(), "1 1 6\n1 2 0");

    EXPECT_EQ(gnv_spec.of_init_depot(2006, 2), "请输入正确的日期！");
    EXPECT_EQ(gnv_spec.of_init_depot(2005, 2), "") << "next year's may be set up in December";
}

TEST_F(Posting, RollsEverythingBackWhenItRefuses)
{
    const Decimal huge = *Decimal::fromtext(u"123456789012345.6789");
    const struct {
        const char *name;
        Value warehouse, product, quantity, day;
    } cases[] = {
        {"no warehouse", {}, 1, 1, february},
        {"no product", 1, {}, 1, february},
        {"product 0", 1, 0, 1, february},
        {"a deleted product", 1, 99, 1, february},
        {"a deleted warehouse", 99, 1, 1, february},
        {"no quantity", 1, 1, {}, february},
        {"no day", 1, 1, 1, {}},
        {"too many digits", 1, 1, huge, february},
    };
    for (const auto &c : cases)
        for (const bool counted : {false, true}) {
            // This valid posting is still uncommitted when the next call refuses. Empty tables
            // afterwards mean that the refusal undid the caller's earlier work too.
            EXPECT_EQ(gnv_spec.of_addkc(1, 1, 1, february, "XSD"), "");
            EXPECT_NE(gnv_spec.of_addkc(c.warehouse, c.product, c.quantity, counted, c.day, "XSD"), "") << c.name;
            EXPECT_EQ(ledger() + stock(), "") << c.name;
        }
    // The ledger line can no longer be written, which must undo the stock as well. The commit
    // keeps the rename out of that rollback.
    run("alter table p_kclog rename to gone");
    must(sqlca.commit());
    EXPECT_NE(gnv_spec.of_addkc(1, 1, 1, february, "XSD"), "");
    EXPECT_EQ(stock(), "");
}

TEST_F(Posting, KeepsRemarksAsTheyAre)
{
    // Quotes and wildcards must arrive as plain text, long text uncut, and a null QString as empty
    // text, since rows() prints a database null as the word null.
    for (const QString &remark : {QString("' or 1=1; -- %_~"), QString(100000, u'单'), QString()}) {
        EXPECT_EQ(gnv_spec.of_addkc(1, 1, 1, february, remark), "");
        EXPECT_EQ(rows("select remark from p_kclog"), remark);
        sqlca.rollback();
    }
}

TEST_F(Posting, WorksReceiptsIntoTheAverageCost)
{
    const auto number = [](const char *text) { return text ? Value(*Decimal::fromtext(QString(text))) : Value(); };
    // The second case is (10 * 5 + 10 * 7) / 20 = 6. A cost of 0 is replaced by the price of 8, so
    // the third is (80 + 70) / 20 = 7.5. A null price counts as 0, and a null quantity leaves the
    // cost alone.
    const struct {
        const char *stock, *cost, *price, *received, *result; // the product's own price is 8
    } cases[] = {
        {"0", "9", "7", "10", "7"},       {"10", "5", "7", "10", "6"},
        {"10", "0", "7", "10", "7.5"},    {"0.5", "4", "2", "0.5", "3"},
        {"-4", "5", "7", "10", "8.3333"}, {"-10", "5", "7", "10", "8"},   // no stock is left
        {"20", "6", "7", "-10", "5"},                                     // a receipt undone
        {"20", "1", "7", "-10", "8"},                                     // the average falls below 0
        {"-3", "50", "5", "10", "5"},     {"-3", "50", "-5", "10", "50"}, // completed again after 3 were sold at 50
        {"5", "5", "5", "-10", "5"},                                      // undone after some were sold
        {"10", "5", "5", "-10", "8"},     {"-20", "5", "7", "10", "8"},
        {"0", "5", "0", "10", "0"},       {"10", "5", nullptr, "10", "2.5"},
        {"10", "5", "7", nullptr, "5"},
    };
    // The stock is spread over two warehouses: 10 is stored as 100 and -90. The cost has to be
    // worked out from their sum.
    run("insert into p_spkcb values (1, 1, 100), (2, 1, 0)");
    for (const auto &c : cases) {
        run("update p_spkcb set sltotal = ? - 100 where ckcode = 2", {number(c.stock)});
        run("update p_spxxb set dj = 8, cbj = ?", {number(c.cost)});
        EXPECT_EQ(gnv_spec.of_recalc_price(1, number(c.price), number(c.received)), "");
        EXPECT_EQ(rows("select cbj from p_spxxb where spcode = 1"), c.result) << c.stock << " at " << c.cost;
    }
    // The stock is now 100 - 115 = -15. Averaging 20 at 5 with goods valued at 0 would give 100 /
    // 5 = 20, so the receipt's own price of 5 is expected.
    run("update p_spkcb set sltotal = -115 where ckcode = 2"); // sold before it had any price
    run("update p_spxxb set dj = null, cbj = null");
    EXPECT_EQ(gnv_spec.of_recalc_price(1, 5, 20), "");
    EXPECT_EQ(gnv_spec.of_recalc_price(99, 1, 1), "");
    EXPECT_EQ(gnv_spec.of_getspprice(1), Decimal(5));
    EXPECT_EQ(gnv_spec.of_getspprice(99), Decimal(0));
}

TEST_F(Posting, KeepsTheCostOfGoodsWhosePriceComesLater)
{
    // Receipts as quantity@price, below 0 when undone. Sales have no price.
    const struct {
        // In the second case the undone 20 at 0 must leave no trace: 5 pieces at 5 and 20 at 7
        // make 165 / 25 = 6.6. A sale noted at 0 gets its cost from a later priced receipt, as in
        // the last case. One that had a cost keeps it: 12 sold at 6 stay at 6, although 2 of them
        // arrived later at 7.
        QString history, cost, sold; // the cost at the end, and the cost noted on each sale
    } cases[] = {
        {"20@0 20@5 -20@0 20@5", "5", ""},
        {"20@5 20@0 -15 -20@0 20@7", "6.6", "5"},
        {"20@0 10@4 -25 -20@0 20@6", "6", "4"}, // more were sold than had a price
        {"20@0 -5 10@0", "0", "0"},
        {"20@0 -5 -20@0 20@6 -3 10@9", "7.3636", "6 6"},
        {"10@6 -12 2@7 -1", "7", "6 7"},
        {"-10 10@6", "6", "6"}, // sold before they were bought
    };
    const auto number = [](const QString &text) { return *Decimal::fromtext(text); };
    for (const auto &c : cases) {
        for (const QString table : {"p_spkcb", "p_kclog", "p_spxsdetail"})
            run("delete from " + table);
        run("update p_spxxb set dj = null, cbj = null where spcode = 1");
        int sales = 0;
        for (const QString &movement : c.history.split(' ')) {
            const Decimal quantity = number(movement.section('@', 0, 0));
            if (movement.contains('@')) {
                EXPECT_EQ(gnv_spec.of_recalc_price(1, number(movement.section('@', 1)), quantity), "");
            } else {
                // The cost is read before the sale is posted. Its ledger line gets the same XSD as
                // remark, which is how the queries below find both.
                run("insert into p_spxsdetail (fplsh, detailid, spcode, costprice) values ('XSD', ?, 1, ?)",
                    {++sales, got(gnv_spec.of_getspprice(1))});
            }
            EXPECT_EQ(gnv_spec.of_addkc(1, 1, quantity, february, movement.contains('@') ? "JHD" : "XSD"), "");
        }
        EXPECT_EQ(rows("select cbj from p_spxxb where spcode = 1"), c.cost) << c.history.toStdString();
        for (const QString costs : {"select costprice from p_spxsdetail order by detailid",
                                    "select cb from p_kclog where remark = 'XSD' order by id"})
            EXPECT_EQ(rows(costs).replace('\n', ' '), c.sold) << c.history.toStdString();
    }
}
