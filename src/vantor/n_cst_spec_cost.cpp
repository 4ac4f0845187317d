#include "vantor/n_cst_spec.h"

using namespace Qt::StringLiterals;

namespace
{
const QString bought = u"exists (select * from p_kclog where ckcode in (select ckcode from p_stock)"
                       " and spcode = :spcode and %1)"_s;

// What the cost of a product is formed from: the stock, the cost so far, the product's own price. The last column
// tells whether, without such a price, this purchase is the only one that has been posted.
const QString known =
    u"select (select sum(sltotal) from p_spkcb where spcode = :spcode), cbj, dj,"
    " case when cbj > 0 and coalesce(dj, 0) = 0 and not %1 and %2 then 1 else 0 end"
    " from p_spxxb where spcode = :spcode"_s.arg(bought.arg(u"substr(remark, 1, 3) = 'JHD' and remark <> :fplsh"),
                                                 bought.arg(u"remark = :fplsh"));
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

QString n_cst_spec::of_recalc_price(const Value &alspcode, const Value &adecprice, const Value &altotal,
                                    const Value &asfplsh)
{
    // Nobody else starts from the same cost before the COMMIT.
    if (const SqlError failed = sqlca.exec(u"begin"_s))
        return sqlca.of_undo(failed);

    Decimal stock, average, price;
    int again = 0; // the purchase alone has told so far what the goods cost
    if (const SqlError failed = sqlca.read(known, {alspcode, asfplsh}, {&stock, &average, &price, &again}))
        return sqlca.of_undo(failed);
    const Decimal received = altotal.number(), paid = adecprice.number();
    // Then its price is being corrected, and nothing is known any more.
    const Decimal mistaken = again && paid > 0 ? std::exchange(average, 0) : 0;
    // Goods without a cost or price of their own count as bought for the receipt's.
    const Decimal worth = costof(costof(average, price), paid) * stock + paid * received;
    // Taking a receipt back keeps the average also below a stock of 0, since completing it again starts from there.
    const Decimal left = stock + received;
    Decimal cost = left > 0 || (left < 0 && received < 0) ? *quotient(worth, left) : price;
    // Goods without any price keep their cost while some are left, since that of the receipt may come later.
    if (price == 0 && paid == 0)
        cost = left > 0 ? average : price;
    if (cost <= 0) // none of their own, or sold at a far higher cost, such as one with a slipped point
        cost = received > 0 ? paid : price;
    if (cost < 0)
        return {};
    if (const SqlError failed =
            sqlca.exec(u"update p_spxxb set cbj = :cost where spcode = :spcode"_s, {cost, alspcode}))
        return sqlca.of_undo(failed);
    if (costof(average, price) > 0 || cost == 0)
        return {};
    const SqlError failed = of_firstcost(alspcode, cost, mistaken);
    return failed ? sqlca.of_undo(failed) : QString();
}

SqlError n_cst_spec::of_firstcost(const Value &alspcode, const Decimal &cost, const Decimal &mistaken)
{
    return sqlca.execall({
        {u"update p_kclog set cb = :cost where ckcode in (select ckcode from p_stock) and spcode = :spcode"
         " and cb in (0, :mistaken)"_s,
         {cost, alspcode, mistaken}},
        {u"update p_spxsdetail set costprice = :cost where spcode = :spcode and costprice in (0, :mistaken)"_s,
         {cost, alspcode, mistaken}},
    });
}
