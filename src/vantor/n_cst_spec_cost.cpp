#include "vantor/n_cst_spec.h"

using namespace Qt::StringLiterals;

Reading<Decimal> n_cst_spec::of_getspprice(const Value &alspcode)
{
    Decimal average, price;
    if (const SqlError failed =
            sqlca.read(u"select cbj, dj from p_spxxb where spcode = :spcode"_s, {alspcode}, {&average, &price}))
        return failed;
    return average > 0 ? average : price;
}

QString n_cst_spec::of_recalc_price(const Value &alspcode, const Value &adecprice, const Value &altotal)
{
    // Locks the product: nobody else starts from the same cost before the COMMIT.
    if (const SqlError failed = sqlca.exec(u"update p_spxxb set cbj = cbj where spcode = :spcode"_s, {alspcode}))
        return sqlca.of_undo(failed);

    Decimal stock, price;
    if (const SqlError failed = sqlca.read(u"select (select sum(sltotal) from p_spkcb where spcode = :spcode), dj"
                                           " from p_spxxb where spcode = :spcode"_s,
                                           {alspcode}, {&stock, &price}))
        return sqlca.of_undo(failed);
    const Reading<Decimal> former = of_getspprice(alspcode);
    if (former.failed())
        return sqlca.of_undo(former.error());
    const Decimal received = altotal.number();
    const Decimal worth = *former * stock + adecprice.number() * received;
    // Taking a receipt back keeps the average also below a stock of 0, since completing it again starts from there.
    const Decimal left = stock + received;
    const Decimal cost = left > 0 || (left < 0 && received < 0) ? *quotient(worth, left) : price;
    if (cost < 0)
        return {};
    if (const SqlError failed =
            sqlca.exec(u"update p_spxxb set cbj = :cost where spcode = :spcode"_s, {cost, alspcode}))
        return sqlca.of_undo(failed);
    return {};
}
