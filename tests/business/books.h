/*
 * Recomputes stock, costs and debts from completed documents and compares them with what the
 * program stored. The constructor makes two views on sqlca, one of the movements that documents
 * imply and one of those in the ledger, which expectstock and expectcosts read; expectdebts adds
 * two of its own, so it too can run only once per connection. Most comparisons yield the rows that
 * disagree, so an empty text means agreement and a failure shows the culprits.
 */
#pragma once

#include "tests/company.h"
#include "vantor/n_cst_spec.h"

// Checks the company file against the sums of its documents. Creates TEMP views, so use it once per connection.
class Books
{
public:
    Books()
    {
        // What completed documents have moved, and what the ledger shows.
        run("create temp view delivered as"
            " select fplsh, ckcode, spcode, date(dhrq) day, spjj price, shtotal * iif(rkfplx = 'JTH', -1, 1) moved"
            " from v_spjhmd where stat = 100 and spcode > 0 union all"
            " select fplsh, ckcode, spcode, date(shsj), costprice, shtotal * iif(saletype = 'XTH', 1, -1)"
            " from v_spxsmd where stat = 100 and spcode > 0 union all"
            " select '建账', ckcode, spcode, (synd - 1) || '-12-31', qcjg, sltotal from p_spqcb union all"
            " select fplsh, ckcode, spcode, date(pdtime), cbj, pdtotal - zctotal"
            " from p_sppd join p_sppddetail using (fplsh) where stat = 100 union all"
            " select fplsh, ckcode, spcode, date(djtime), price, sltotal"
            " from p_profitloss join p_profitlossdetail using (fplsh) where stat = 100 union all"
            " select fplsh, iif(s > 0, drckcode, dcckcode), spcode, date(dbtime), cbj, s * shtotal"
            " from p_spdb join p_spdbdetail using (fplsh), (select 1 s union select -1) where stat = 100");
        // The ledger holds the balance after each posting, so a movement is the difference from
        // the one before in the same warehouse and product: balances of 10 and 6 give +10 and -4.
        run("create temp view posted as"
            " select id, remark fplsh, ckcode, spcode, date(logtime) day, cb, round(sltotal - coalesce(lag(sltotal)"
            " over (partition by ckcode, spcode order by date(logtime), id), 0), 4) moved from p_kclog");
    }

    void expectstock() const
    {
        // Sums of 0 are left out, so a posting and its reversal on the same day match a document
        // that is no longer completed.
        const QString sums = "select %2, round(sum(moved), 4) from %1 group by %2 having round(sum(moved), 4) <> 0";
        const QString document = "fplsh, ckcode, spcode, day";
        EXPECT_EQ(difference(sums.arg("delivered", document), sums.arg("posted", document)), "");
        EXPECT_EQ(difference(sums.arg("delivered", "ckcode, spcode"),
                             "select ckcode, spcode, sltotal from p_spkcb where sltotal <> 0"),
                  "");
    }

    void expectcosts(int least) const // there must be more than `least` postings to check
    {
        struct product {
            Decimal stock, cost;
        };
        // The replay starts with no stock and the cost dj, and counts a product's stock over all
        // warehouses.
        QMap<qint64, product> products;
        SqlError failed = sqlca.readrows("select spcode, dj from p_spxxb", {},
                                         [&](Value *v) { products[v[0].whole()].cost = v[1].number(); });
        EXPECT_FALSE(failed);
        int postings = 0;
        // The order of posting matters, since each average builds on the last. The purchase price
        // comes from the document, as cb is the cost to be checked.
        failed = sqlca.readrows("select p.spcode, p.moved, p.cb, p.fplsh, (select max(price) from delivered d"
                                " where d.fplsh = p.fplsh and d.spcode = p.spcode) from posted p order by p.id",
                                {}, [&](Value *v) {
                                    auto &[stock, cost] = products[v[0].whole()];
                                    const Decimal moved = v[1].number(), after = stock + moved;
                                    // Only a purchase changes the cost: 10 in stock at 1 and 10
                                    // more at 5 give 60 / 20 = 3. If no stock is left after it,
                                    // there is nothing to divide by and the cost stays.
                                    if (v[3].text().startsWith("JHD") && after > 0)
                                        cost = quotient(stock * cost + moved * v[4].number(), after)->rounded(4);
                                    stock = after;
                                    postings++;
                                    EXPECT_EQ(v[2].number(), cost) << v[3].text().toStdString() << ' ' << v[0].whole();
                                });
        EXPECT_FALSE(failed);
        EXPECT_GT(postings, least);
        for (auto each = products.cbegin(); each != products.cend(); ++each)
            EXPECT_EQ(rows("select cbj from p_spxxb where spcode = ?", {each.key()}), each->cost.text());
    }

    void expectdebts() const
    {
        // Amounts of returns stay positive here; `sign` applies only when a partner's bills are
        // added up. `own` is 1 for sales and 0 for purchases.
        run("create temp view bills as select fplsh, khcode, payend, 1 own, iif(saletype = 'XTH', -1, 1) sign,"
            " sum(round(price * shtotal - zk, 4)) amount from v_spxsmd where stat = 100 and saletype <> 'XZP' group by "
            "fplsh"
            " union all select fplsh, khcode, payend, 0, iif(rkfplx = 'JTH', -1, 1), sum(round(spjj * shtotal - zk, 4))"
            " from v_spjhmd where stat = 100 and rkfplx <> 'JZP' group by fplsh");
        // Only completed payments count: a bill of 50 with bck 45 and bczk 5 has 0 due.
        run("create temp view debts as select *, round(amount - coalesce((select sum(d.bck + d.bczk)"
            " from p_paymentdetail d join p_payment m on m.fplsh = d.fplsh and m.stat = 100"
            " where d.ywfplsh = bills.fplsh), 0), 4) due from bills");
        // A bill must be marked as paid exactly when nothing is due; a null mark counts as unpaid.
        EXPECT_EQ(rows("select fplsh, due, payend from debts where (due = 0) <> (coalesce(payend, '0') = '1')"), "");

        // The sums below take bills of all dates, so qcje is asked for as of a day far ahead.
        const QDate later(9999, 1, 1);
        EXPECT_EQ(gnv_spec.of_kh_ys(later, later, ""), "");
        EXPECT_EQ(gnv_spec.of_gys_yf(later, later, ""), "");
        const QString sums = "select khdm, round(sum(sign * due), 4) from debts join p_khxxb using (khcode)"
                             " where own = %1 group by khdm having round(sum(sign * due), 4) <> 0";
        EXPECT_EQ(difference(sums.arg(1), "select khdm, qcje from v_tmp_kh_ys where qcje <> 0"), "");
        EXPECT_EQ(difference(sums.arg(0), "select khdm, qcje from v_tmp_gys_yf where qcje <> 0"), "");
    }

private:
    static void run(const QString &sql) { EXPECT_FALSE(sqlca.exec(sql)) << sqlca.sqlerrtext.toStdString(); }
    // Without the :: the name would find this member instead of the global function.
    static QString rows(const QString &sql, const Arguments &args = {}) { return ::rows(sqlca, sql, args); }
    // The rows that only one of the two queries returns.
    static QString difference(const QString &a, const QString &b)
    {
        // Both directions are needed, since `except` alone misses rows that only the second query
        // has.
        return rows(QString("select * from (%1 except %2) union all select * from (%2 except %1)").arg(a, b));
    }
};
