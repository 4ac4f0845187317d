#include "vantor/n_cst_spec.h"
#include "vantor/workdata.h"

using namespace Qt::StringLiterals;

namespace
{
// Adds up the balances that v_tmp_kcid names into v_tmp_kc.
SqlError makestock(const QString &suffix, const Value &ckcode)
{
    const QString select = uR"(
        select t.spcode, round(sum(l.sltotal), 4) slsum
        from v_tmp_kcid%1 t join p_kclog l on l.id = t.maxid
        where :ckcode = 0 or t.ckcode = :ckcode
        group by t.spcode)"_s;
    return maketable(u"v_tmp_kc"_s + suffix, select.arg(suffix), {chosen(ckcode)});
}

// The stock and cost of each product before a day, from the last ledger row of each
// warehouse: that of the latest day, since movements may be posted late, and of several
// on that day the one posted last. The cost does not depend on the warehouse.
SqlError fillstock(const QString &suffix, QDate day, const Value &ckcode)
{
    // The ledger is long and the pairs of product and warehouse are few, so each pair is looked up in its index.
    // The warehouses are read from the ledger too, as the stock of a deleted one still counts.
    const QString lastofwarehouse = uR"(
        with recursive c(ckcode) as (
            select min(ckcode) from p_kclog
            union all
            select (select min(ckcode) from p_kclog where ckcode > c.ckcode) from c where c.ckcode is not null)
        select spcode, ckcode, maxid
        from (select p.spcode, c.ckcode,
                     (select id from p_kclog
                      where ckcode = c.ckcode and spcode = p.spcode and date(logtime) < :day
                      order by date(logtime) desc, id desc limit 1) maxid
              from c cross join p_spxxb p) x
        where maxid is not null)"_s;
    const QString lastofall = uR"(
        select spcode, maxid
        from (select t.spcode, t.maxid,
                     row_number() over (partition by t.spcode order by date(l.logtime) desc, l.id desc) place
              from v_tmp_kcid%1 t join p_kclog l on l.id = t.maxid) x
        where place = 1)"_s;
    const QString cost = u"select t.spcode, l.cb from v_tmp_cbid%1 t join p_kclog l on l.id = t.maxid"_s;
    const QString figures = uR"(
        select c.spcode, k.slsum kccb%1_slsum, c.cb kccb%1_cb
        from v_tmp_cb%1 c left join v_tmp_kc%1 k on k.spcode = c.spcode)"_s;
    if (const SqlError failed = maketable(u"v_tmp_kcid"_s + suffix, lastofwarehouse, {day}))
        return failed;
    if (const SqlError failed = makestock(suffix, ckcode))
        return failed;
    if (const SqlError failed = maketable(u"v_tmp_cbid"_s + suffix, lastofall.arg(suffix), {}))
        return failed;
    if (const SqlError failed = maketable(u"v_tmp_cb"_s + suffix, cost.arg(suffix), {}))
        return failed;
    return fillcolumns({u"kccb%1_slsum"_s.arg(suffix), u"kccb%1_cb"_s.arg(suffix)}, figures.arg(suffix), {});
}
}

QString n_cst_spec::of_makekc(QDate addate, const Value &alckcode)
{
    if (const SqlError failed = sqlca.exec(u"drop table if exists v_tmp_kccb"_s))
        return sqlca.of_undo(failed);
    return sqlca.of_finish(fillstock({}, addate, alckcode));
}

QString n_cst_spec::of_makekc1(QDate addate, const Value &alckcode)
{
    return sqlca.of_finish(fillstock(u"1"_s, addate, alckcode));
}

QString n_cst_spec::of_kc_detail(QDate addate1, QDate, const Value &alckcode)
{
    const QString lastposted = uR"(
        select ckcode, spcode, max(id) maxid from p_kclog
        where date(logtime) < :day and (:ckcode = 0 or ckcode = :ckcode)
        group by ckcode, spcode)"_s;
    const QString both = u"select k.spcode, k.slsum, c.cb from v_tmp_kc k join v_tmp_cb c on c.spcode = k.spcode"_s;
    if (const SqlError failed = maketable(u"v_tmp_kcid"_s, lastposted, {addate1, chosen(alckcode)}))
        return sqlca.of_undo(failed);
    if (const SqlError failed = makestock({}, alckcode))
        return sqlca.of_undo(failed);
    return sqlca.of_finish(maketable(u"v_tmp_kccb"_s, both, {}));
}
