#include "vantor/n_cst_spec.h"

using namespace Qt::StringLiterals;

namespace
{
// Replaces costs with another one in what was posted and sold; 0 means that there was none yet.
QList<Transaction::Change> recost(const Value &product, const QList<Value> &from, const Decimal &to)
{
    return {{u"update p_kclog set cb = :to where ckcode in (select ckcode from p_stock) and spcode = :spcode"
             " and cb in (:from)"_s,
             {to, product, from}},
            {u"update p_spxsdetail set costprice = :to where spcode = :spcode and costprice in (:from)"_s,
             {to, product, from}}};
}

// The same in the lines that the report of stock-takings, gains and losses adds up.
QList<Transaction::Change> recostlosses(const Value &product, const QList<Value> &from, const Decimal &to)
{
    return {{u"update p_sppddetail set cbj = :to where spcode = :spcode and coalesce(cbj, 0) in (:from)"_s,
             {to, product, from}},
            {u"update p_profitlossdetail set price = :to where fplsh in (select fplsh from p_profitloss)"
             " and spcode = :spcode and coalesce(price, 0) in (:from)"_s,
             {to, product, from}}};
}

// Whether a purchase has formed the cost of a product p. It counts while its movements in the ledger do not add up to
// 0, as they do once it is reopened. One without a price counts only if it has lowered the average; one that 清理数据
// has deleted, always.
const QString isformed = uR"(
    case when exists (
        select * from (
            select remark from (
                select remark, sltotal - coalesce(lag(sltotal) over (partition by ckcode order by date(logtime), id), 0)
                       moved
                from p_kclog where ckcode in (select ckcode from p_stock) and spcode = p.spcode) m
            where substr(remark, 1, 3) = 'JHD' group by remark having round(sum(moved), 4) <> 0) b
        where coalesce(p.cbj, 0) not in (0, coalesce(p.dj, 0))
           or coalesce((select max(coalesce(spjj, 0)) from p_sprkddetail
                        where fplsh = b.remark and spcode = p.spcode), 1) > 0)
    then 1 else 0 end)"_s;
}

Reading<Decimal> n_cst_spec::of_getspprice(const Value &alspcode)
{
    const Reading<QHash<qint64, Decimal>> costs = of_getspprices({alspcode});
    if (costs.failed())
        return costs.error();
    return costs->value(alspcode.whole64());
}

Reading<QHash<qint64, Decimal>> n_cst_spec::of_getspprices(const QList<Value> &alspcodes)
{
    QHash<qint64, Decimal> costs;
    if (const SqlError failed =
            sqlca.readrows(u"select spcode, cbj, dj from p_spxxb where spcode in (:products)"_s, {alspcodes},
                           [&](const Value *v) { costs.insert(v[0].whole64(), costof(v[1].number(), v[2].number())); }))
        return failed;
    return costs;
}

QList<Transaction::Change> n_cst_spec::costing::receive(const Value &product, const Decimal &paid,
                                                        const Decimal &received)
{
    // Goods without a cost or price of their own are valued at the receipt's price.
    const Decimal worth = costof(costof(average, price), paid) * stock + paid * received;
    // Undoing a receipt keeps an average even for a stock below 0, since completing it again starts from there.
    const Decimal left = stock + received;
    Decimal cost = left > 0 || (left < 0 && received < 0) ? *quotient(worth, left) : price;
    // If neither product nor receipt has a price, the cost stays while goods are left: the price may come later.
    if (price == 0 && paid == 0)
        cost = left > 0 ? average : price;
    if (cost <= 0) // none is known, or goods were sold at a far higher one, as with a misplaced decimal point
        cost = received > 0 ? paid : price;
    if (cost < 0)
        return {};

    QList<Transaction::Change> changes{{u"update p_spxxb set cbj = :cost where spcode = :spcode"_s, {cost, product}}};
    if (cost > 0 && costof(average, price) <= 0)
        changes += recost(product, {0}, cost);
    average = cost.rounded(4); // as it is stored
    return changes;
}

QString n_cst_spec::of_recalc_price(const Value &alspcode, const Value &adecprice, const Value &altotal)
{
    // No other desk can start from the same cost before the COMMIT.
    if (const SqlError failed = sqlca.exec(u"begin"_s))
        return sqlca.of_undo(failed);
    costing now;
    if (const SqlError failed = sqlca.read(u"select (select sum(sltotal) from p_spkcb where spcode = :spcode), cbj, dj"
                                           " from p_spxxb where spcode = :spcode"_s,
                                           {alspcode}, {&now.stock, &now.average, &now.price}))
        return sqlca.of_undo(failed);
    const SqlError failed = sqlca.execall(now.receive(alspcode, adecprice.number(), altotal.number()));
    return failed ? sqlca.of_undo(failed) : QString();
}

QString n_cst_spec::of_forget_price(const QString &asfplsh, const QList<Value> &alspcodes)
{
    // Finds the products that have a single cost in the ledger, and no other purchase. A second cost comes from an
    // earlier 单价 or from two prices in this purchase, and stays in the average.
    QList<Transaction::Change> changes;
    if (const SqlError failed = sqlca.readrows(
            u"select spcode, max(cb) from p_kclog where ckcode in (select ckcode from p_stock)"
            " and spcode in (select spcode from p_spxxb where spcode in (:products) and coalesce(dj, 0) = 0)"
            " group by spcode having min(nullif(cb, 0)) = max(cb)"
            " and min(case when substr(remark, 1, 3) = 'JHD' then remark end) = :purchase"
            " and max(case when substr(remark, 1, 3) = 'JHD' then remark end) = :purchase"_s,
            {alspcodes, asfplsh}, [&](const Value *v) {
                changes.append({u"update p_spxxb set cbj = 0 where spcode = :spcode"_s, {v[0]}});
                changes += recost(v[0], {v[1]}, 0);
            }))
        return sqlca.of_undo(failed);
    const SqlError failed = sqlca.execall(changes);
    return failed ? sqlca.of_undo(failed) : QString();
}

Reading<QHash<qint64, Value>> n_cst_spec::of_followprices(const QHash<qint64, Value> &adjprices)
{
    QHash<qint64, Value> costs;
    QList<Transaction::Change> changes;
    const auto follow = [&](const Value *v) {
        const Value product = v[0], price = adjprices[product.whole64()];
        const Decimal stock = v[1].number(), average = v[2].number(), former = v[3].number();
        if (price > 0 && !v[4].whole()) {
            // The two differ if a purchase was reopened after some of the goods were sold.
            const QList<Value> old{costof(average, former), former};
            changes += recost(product, old, price.number()) + recostlosses(product, old, price.number());
        } else if (average <= 0) {
            changes += recost(product, {0}, price.number());
        } else if (stock > 0) {
            return;
        }
        costs.insert(product.whole64(), price);
    };
    if (const SqlError failed =
            sqlca.readrows(u"select p.spcode, (select sum(sltotal) from p_spkcb where spcode = p.spcode), p.cbj, p.dj,"
                           " %1 from p_spxxb p where p.spcode in (:products)"_s.arg(isformed),
                           {QList<Value>(adjprices.keyBegin(), adjprices.keyEnd())}, follow))
        return failed;
    if (const SqlError failed = sqlca.execall(changes))
        return failed;
    return costs;
}
