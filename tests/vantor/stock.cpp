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
        for (int i = 1; i <= 5; ++i)
            run("insert into p_spxxb (spcode, spdm, spmc, dj) values (?, ?, ?, ?)", {i, QString::number(i), "螺丝", i});
    }

    // A completed opening stock-taking of one product.
    void open(const QString &number, int warehouse, int product, QDate day)
    {
        run("insert into p_sppd (fplsh, ckcode, pdtime, pdtype, stat) values (?, ?, ?, '01', 100)",
            {number, warehouse, day});
        run("insert into p_sppddetail (fplsh, detailid, spcode) values (?, 1, ?)", {number, product});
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
    const auto balance = [&](std::pair<int, int> place, int day) {
        qint64 sum = 0;
        for (const movement &m : movements[place])
            sum += m.day <= day ? m.quantity : 0;
        return sum;
    };
    const auto decimal = [](qint64 units) { return Decimal::fromunits(units * int128(10000)); };

    std::mt19937 random(20040210);
    const auto below = [&](int end) { return int(random() % end); };
    for (int i = 0; i < 4000; ++i) {
        const int warehouse = 1 + below(3), product = 1 + below(5), day = below(60);
        const std::pair place(warehouse, product);
        const QDateTime moment(february.addDays(day), QTime(below(24), below(60)));
        const qint64 quantity = below(2000000) - 800000;
        const int kind = below(20);
        const bool counted = kind < 3;
        if (kind > 10) { // a receipt
            const qint64 price = below(100000);
            qint64 stock = 0;
            for (int w = 1; w <= 3; ++w)
                stock += balance({w, product}, 60);
            ASSERT_EQ(gnv_spec.of_recalc_price(product, decimal(price), decimal(quantity)), "");
            if (stock + quantity <= 0)
                costs[product] = product * 10000;
            else if (const qint64 worth = costs[product] * stock + price * quantity; worth >= 0)
                costs[product] = (worth * 2 / (stock + quantity) + 1) / 2;
            if (costs[product] == 0)
                costs[product] = product * 10000; // the price stands in for it
        }
        ASSERT_EQ(gnv_spec.of_addkc(warehouse, product, decimal(quantity), counted, moment, "XSD"), "");
        if (!openings.contains(place) || openings[place] <= day)
            movements[place].append({day, counted ? quantity - balance(place, day) : quantity});
        if (kind == 0 && below(10) == 0) {
            open("PDD" + QString::number(i), warehouse, product, moment.date());
            openings[place] = std::max(openings[place], day);
        }
    }

    QStringList balances, stocks;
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
