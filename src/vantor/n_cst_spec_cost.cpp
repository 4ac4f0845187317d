#include "vantor/n_cst_spec.h"

using namespace Qt::StringLiterals;

namespace
{
// Replaces one cost with another in what was posted and sold; 0 means that there was none yet.
QList<Transaction::Change> recost(const Value &product, const Decimal &from, const Decimal &to)
{
    return {{u"update p_kclog set cb = :to where ckcode in (select ckcode from p_stock) and spcode = :spcode"
             " and cb = :from"_s,
             {to, product, from}},
            {u"update p_spxsdetail set costprice = :to where spcode = :spcode and costprice = :from"_s,
             {to, product, from}}};
}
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
        changes += recost(product, 0, cost);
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
                changes += recost(v[0], v[1].number(), 0);
            }))
        return sqlca.of_undo(failed);
    const SqlError failed = sqlca.execall(changes);
    return failed ? sqlca.of_undo(failed) : QString();
}

SqlError n_cst_spec::of_firstcost(const Value &alspcode, const Decimal &cost)
{
    return sqlca.execall(recost(alspcode, 0, cost));
}
