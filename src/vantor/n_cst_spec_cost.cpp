#include "vantor/n_cst_spec.h"

using namespace Qt::StringLiterals;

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

QString n_cst_spec::of_recalc_price(const Value &alspcode, const Value &adecprice, const Value &altotal)
{
    // Nobody else starts from the same cost before the COMMIT.
    if (const SqlError failed = sqlca.exec(u"begin"_s))
        return sqlca.of_undo(failed);

    Decimal stock, average, price;
    if (const SqlError failed = sqlca.read(u"select (select sum(sltotal) from p_spkcb where spcode = :spcode), cbj, dj"
                                           " from p_spxxb where spcode = :spcode"_s,
                                           {alspcode}, {&stock, &average, &price}))
        return sqlca.of_undo(failed);
    const Decimal received = altotal.number(), paid = adecprice.number();
    // Goods without a cost or price of their own count as bought for the receipt's.
    const Decimal worth = costof(costof(average, price), paid) * stock + paid * received;
    // Taking a receipt back keeps the average also below a stock of 0, since completing it again starts from there.
    const Decimal left = stock + received;
    Decimal cost = left > 0 || (left < 0 && received < 0) ? *quotient(worth, left) : price;
    // Goods without any price keep their cost while some are left, since that of the receipt may come later.
    if (price == 0 && paid == 0)
        cost = left > 0 ? average : price;
    if (cost < 0) // goods were sold at a far higher cost, such as one with a slipped point
        cost = received > 0 ? paid : price;
    if (cost < 0)
        return {};
    if (const SqlError failed =
            sqlca.exec(u"update p_spxxb set cbj = :cost where spcode = :spcode"_s, {cost, alspcode}))
        return sqlca.of_undo(failed);
    return {};
}
