#include "vantor/n_cst_spec.h"

#include "platform/value/clock.h"

using namespace Qt::StringLiterals;

namespace
{
const QString incomplete = u"库存记帐数据不完整!"_s;

// The balance of a product %2 in a warehouse %1: at the end of a day, or the latest.
const QString ledger = u"select sltotal from p_kclog where ckcode = %1 and spcode = %2"_s;
const QString newest = u" order by date(logtime) desc, id desc limit 1"_s;
const QString balance = ledger + u" and date(logtime) <= :day"_s + newest;
// The same before a row c of that day. SQLite would use no index if both columns were compared as a pair.
const QString former = ledger.arg(u"c.ckcode", u"c.spcode") +
    u" and date(logtime) <= :day and (date(logtime) < :day or id < c.id)"_s + newest;
const QString stock = u"select sltotal from p_spkcb where ckcode = %1 and spcode = %2"_s;

// All that posting has to know of each product in each warehouse, for movements and for counts. A count takes the stock
// from the ledger, not from p_spkcb: this keeps later movements and drops older errors.
// - The balance of the day, and the stock.
// - How many opening stock-takings of later days have counted it.
// - Whether an opening stock was entered for a warehouse that has no stock yet. If anything else were posted first, the
//   opening stock could never be posted.
// - What its cost is calculated from.
const QString known = u"select c.ckcode, p.spcode, (%1), (%2),"
                      " (select count(*) from p_sppd m"
                      " where m.pdtype = '01' and m.stat = 100 and m.ckcode = c.ckcode and date(m.pdtime) > :day"
                      " and exists (select * from p_sppddetail d where d.spcode = p.spcode and d.fplsh = m.fplsh"
                      " and d.pdtotal is not null)),"
                      " case when exists (select * from p_spkcb where ckcode = c.ckcode) then 0"
                      " when exists (select * from p_spqcb where ckcode = c.ckcode and sltotal <> 0) then 1 end,"
                      " (select sum(sltotal) from p_spkcb where spcode = p.spcode), p.cbj, p.dj"
                      " from p_spxxb p, p_stock c where c.ckcode in (:warehouses) and p.spcode in (:products)"_s;
const QString bymovement = known.arg(balance, stock).arg(u"c.ckcode", u"p.spcode");
const QString bycount = known.arg(balance, ledger + newest).arg(u"c.ckcode", u"p.spcode");
}

QString n_cst_spec::of_addkc(const QList<movement> &amovements, bool abdirect, const Value &adtrq,
                             const QString &asremark)
{
    const QDate day = adtrq.date();
    QSet<qint64> warehouses, products;
    for (const movement &each : amovements) {
        if (each.warehouse.whole64() == 0 || each.product.whole64() == 0 || each.quantity.isnull() || !day.isValid())
            return sqlca.of_undo(incomplete);
        warehouses.insert(each.warehouse.whole64());
        products.insert(each.product.whole64());
    }
    if (amovements.isEmpty())
        return {};

    // From here to the COMMIT all other desks wait to write, and each statement is a round trip to
    // the server. So a single query reads everything, and all changes are sent together.
    if (const SqlError failed = sqlca.exec(u"begin"_s))
        return sqlca.of_undo(failed);
    struct goods {
        Decimal before, total;
        bool isheld, isunposted;
    };
    QHash<std::pair<qint64, qint64>, goods> all; // by warehouse and product
    QHash<qint64, costing> costs;
    const auto list = [](const QSet<qint64> &keys) { return QList<Value>(keys.begin(), keys.end()); };
    if (const SqlError failed = sqlca.readrows(
            abdirect ? bycount : bymovement, {day, list(warehouses), list(products)}, [&](const Value *v) {
                all.insert({v[0].whole64(), v[1].whole64()},
                           {v[2].number(), v[3].number(), v[4].whole() > 0, v[5].whole() > 0});
                costs.insert(v[1].whole64(), {v[6].number(), v[7].number(), v[8].number()});
            }))
        return sqlca.of_undo(failed);

    QList<Transaction::Change> changes;
    for (const auto &[warehouse, product, amount, price] : amovements) {
        const auto found = all.find({warehouse.whole64(), product.whole64()});
        if (found == all.end()) // deleted since the document was typed
            return sqlca.of_undo(incomplete);
        if (found->isunposted)
            return sqlca.of_undo(u"期初库存还没有建账，请先在“商品期初”里建账!"_s);
        if (found->isheld)
            continue;
        const Decimal quantity = amount.number().rounded(4), moved = abdirect ? quantity - found->before : quantity;
        costing &cost = costs[product.whole64()];
        if (price)
            changes += cost.receive(product, *price, quantity);
        found->before += moved;
        found->total += moved;
        cost.stock += moved;
        changes += {
            {u"update p_kclog set sltotal = sltotal + :movement"
             " where ckcode = :ckcode and spcode = :spcode and date(logtime) > :day"_s,
             {moved, warehouse, product, day}},
            {u"insert into p_kclog (ckcode, spcode, sltotal, logtime, cb, remark)"
             " values (:ckcode, :spcode, :balance, :logtime, :cost, :remark)"_s,
             {warehouse, product, found->before, adtrq, costof(cost.average, cost.price), asremark}},
            {u"insert into p_spkcb (ckcode, spcode, sltotal) values (:ckcode, :spcode, :total)"
             " on conflict (ckcode, spcode) do update set sltotal = excluded.sltotal"_s,
             {warehouse, product, found->total}},
        };
    }
    const SqlError failed = sqlca.execall(changes);
    return failed ? sqlca.of_undo(failed) : QString();
}

Reading<QSet<std::pair<qint64, qint64>>> n_cst_spec::of_countedlater(const Value &adtrq)
{
    QSet<std::pair<qint64, qint64>> counted;
    if (const SqlError failed = sqlca.readrows(
            u"select m.ckcode, d.spcode from p_sppd m join p_sppddetail d on d.fplsh = m.fplsh"
            " where m.pdtype = '01' and m.stat = 100 and date(m.pdtime) > :day and d.pdtotal is not null"_s,
            {adtrq.date()}, [&](const Value *v) {
                counted.insert({v[0].whole64(), v[1].whole64()});
            }))
        return failed;
    return counted;
}

// Compares what the document has moved since the last stock-taking was posted with all that stock-takings since the
// document's day have corrected. No index finds a document's rows in the ledger, but few stock-takings are that recent,
// so the query starts from them. With a join instead of the inner select, the server would read the whole ledger.
Reading<QStringList> n_cst_spec::of_getseen(const QString &asremark, const Value &adtrq)
{
    struct goods {
        QString name;
        Decimal gained, before, moved; // by stock-takings; by the document before the last of them, and after it
    };
    QMap<std::pair<QString, qint64>, goods> all; // by code and warehouse
    if (const SqlError failed = sqlca.readrows(
            u"select p.spdm, s.ckcode, p.spmc, (select ckmc from p_stock where ckcode = s.ckcode), s.gained,"
            " c.id > s.last, c.sltotal, (%1)"
            " from (select m.ckcode, d.spcode, sum(d.pdtotal - d.zctotal) as gained,"
            " max((select max(id) from p_kclog where ckcode = m.ckcode and spcode = d.spcode"
            " and date(logtime) = date(m.pdtime) and remark = m.fplsh)) as last"
            " from p_sppd m cross join p_sppddetail d where date(m.pdtime) >= :day and m.stat = 100"
            " and d.fplsh = m.fplsh and d.pdtotal is not null group by m.ckcode, d.spcode) s"
            " cross join p_kclog c cross join p_spxxb p"
            " where c.ckcode = s.ckcode and c.spcode = s.spcode and date(c.logtime) = :day and c.remark = :no"
            " and p.spcode = s.spcode"_s.arg(former),
            {adtrq.date(), asremark}, [&](const Value *v) {
                goods &each = all[{v[0].text(), v[1].whole64()}];
                each.name = v[0].text() + ' ' + v[2].text() + "（" + v[3].text() + "）";
                each.gained = v[4].number();
                (v[5].whole() ? each.moved : each.before) += v[6].number() - v[7].number();
            }))
        return failed;
    all.removeIf([](const auto &each) { return each->moved == 0; });
    int votes = 0; // all goods of a document move together, so the majority decides
    for (const goods &each : std::as_const(all))
        votes += of_hasseen(each.gained, each.moved) ? 1 : -1;
    const bool islate = adtrq.date() < today() && votes >= 0;
    QStringList seen;
    for (const goods &each : std::as_const(all))
        // This document may have the number of a deleted one, whose rows add up to 0.
        if (each.before != 0 || (islate && of_hasseen(each.gained, each.moved)))
            seen.append(each.name);
    return seen;
}

Reading<Decimal> n_cst_spec::of_getckkc(const Value &alckcode, const Value &alspcode)
{
    return sqlca.readone<Decimal>(stock.arg(u":ckcode", u":spcode"), {alckcode, alspcode});
}

Reading<Decimal> n_cst_spec::of_getckkc_rq(const Value &alckcode, const Value &alspcode, const Value &adtrq)
{
    return sqlca.readone<Decimal>(balance.arg(u":ckcode", u":spcode"), {alckcode, alspcode, adtrq.date()});
}

Reading<QHash<qint64, n_cst_spec::booked>> n_cst_spec::of_getbooked(const Value &alckcode,
                                                                    const QList<Value> &alspcodes, const Value &adtrq)
{
    QHash<qint64, booked> books;
    if (const SqlError failed =
            sqlca.readrows(u"select p.spcode, (%1), p.cbj from p_spxxb p where p.spcode in (:products)"_s.arg(
                               balance.arg(u":ckcode", u"p.spcode")),
                           {alckcode, adtrq.date(), alspcodes}, [&](const Value *v) {
                               books.insert(v[0].whole64(), {v[1].number(), v[2]});
                           }))
        return failed;
    return books;
}

// Lists the open documents first, since they are few: a plain join reads the lines of all years.
Reading<QList<n_cst_spec::pending>> n_cst_spec::of_getpending(const Value &alckcode)
{
    static const QString in = u"coalesce(shtotal, sltotal)"_s, out = u"-"_s + in;
    static const struct {
        QString quantity, lines, documents;
    } movements[] = {
        {out, u"p_spxsdetail where ckcode = :ckcode and"_s, u"p_spxs where saletype <> 'XTH'"_s},
        {in, u"p_spxsdetail where ckcode = :ckcode and"_s, u"p_spxs where saletype = 'XTH'"_s},
        {in, u"p_sprkddetail where ckcode = :ckcode and"_s, u"p_sprkd where rkfplx <> 'JTH'"_s},
        {out, u"p_sprkddetail where ckcode = :ckcode and"_s, u"p_sprkd where rkfplx = 'JTH'"_s},
        {out, u"p_spdbdetail where"_s, u"p_spdb where dcckcode = :ckcode"_s},
        {in, u"p_spdbdetail where"_s, u"p_spdb where drckcode = :ckcode"_s},
        {u"sltotal"_s, u"p_profitlossdetail where"_s, u"p_profitloss where ckcode = :ckcode"_s},
    };
    QStringList selects;
    for (const auto &each : movements)
        selects.append(u"select fplsh, spcode, %1 from %2 fplsh in"
                       " (select fplsh from %3 and (stat < 100 or stat is null))"_s.arg(each.quantity, each.lines,
                                                                                        each.documents));
    QList<pending> all;
    if (const SqlError failed = sqlca.readrows(selects.join(u" union all "_s), {alckcode}, [&](const Value *v) {
            all.append({v[0].text(), v[1].whole64(), v[2].number()});
        }))
        return failed;
    return all;
}

QString n_cst_spec::of_init_depot(const Value &aiyear, const Value &aickcode)
{
    const QDate eve(aiyear.whole() - 1, 12, 31);
    if (aiyear.isnull() || aickcode.isnull() || !eve.isValid())
        return sqlca.of_undo(incomplete);

    // Locks the stock, so that no desk posts between the checks and the COMMIT, and sets today() by the server's clock.
    if (const SqlError failed =
            sqlca.exec(u"update p_spkcb set sltotal = sltotal where ckcode = :ckcode"_s, {aickcode}))
        return sqlca.of_undo(failed);
    if (aiyear.whole() > today().year() + 1) // mistyped at the login; counts before that year would miss the stock
        return sqlca.of_undo(u"请输入正确的日期！"_s);
    const Reading<int> known = sqlca.readone<int>(u"select count(*) from p_stock where ckcode = :ckcode"_s, {aickcode});
    if (known.failed())
        return sqlca.of_undo(known.error());
    if (!*known)
        return sqlca.of_undo(u"该仓库已经不存在，请重新选择!"_s);
    const Reading<bool> inited = of_already_init_depot(aiyear, aickcode);
    if (inited.failed())
        return sqlca.of_undo(inited.error());
    if (*inited)
        return sqlca.of_undo(u"本仓库已经建帐"_s);

    const Arguments place{aiyear, aickcode};
    if (const SqlError failed = sqlca.execall({
            // A desk that works in a different year may have moved the opening stock there meanwhile.
            {u"update p_spqcb set synd = :year where ckcode = :ckcode"
             " and not exists (select * from p_spqcb where synd = :year and ckcode = :ckcode)"_s,
             place},
            {u"insert into p_spkcb (ckcode, spcode, sltotal)"
             " select ckcode, spcode, coalesce(sltotal, 0) from p_spqcb where synd = :year and ckcode = :ckcode"_s,
             place},
        }))
        return sqlca.of_undo(failed);
    return sqlca.of_finish(sqlca.exec(u"insert into p_kclog (ckcode, spcode, sltotal, logtime, cb, remark)"
                                      " select k.ckcode, k.spcode, k.sltotal, :eve,"
                                      " case when p.cbj > 0 then p.cbj else coalesce(p.dj, 0) end, '建账'"
                                      " from p_spkcb k join p_spxxb p on p.spcode = k.spcode"
                                      " where k.ckcode = :ckcode and k.sltotal <> 0 order by k.spcode"_s,
                                      {eve.startOfDay(), aickcode}));
}

Reading<bool> n_cst_spec::of_already_init_depot(const Value &, const Value &alckcode)
{
    int rows = 0;
    if (const SqlError failed =
            sqlca.read(u"select count(*) from p_spkcb where ckcode = :ckcode"_s, {alckcode}, {&rows}))
        return failed;
    return rows > 0;
}
