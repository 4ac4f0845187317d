#include "vantor/n_cst_spec.h"
#include "vantor/workdata.h"

using namespace Qt::StringLiterals;

namespace
{
// The stock and cost of each product before a day, from the last ledger row of each
// warehouse: that of the latest day, since movements may be posted late, and of several
// on that day the one posted last. The cost does not depend on the warehouse.
bool fillstock(const QString &stock, const QString &cost, QDate day, const Value &ckcode)
{
    const QString select = uR"(
        select spcode, sum(case when :ckcode = 0 or ckcode = :ckcode then sltotal end) %1,
               max(case when place = 1 then cb end) %2
        from (select l.*, row_number() over (partition by l.spcode order by date(l.logtime) desc, l.id desc) place
              from (select (select id from p_kclog
                            where ckcode = s.ckcode and spcode = s.spcode and date(logtime) < :day
                            order by date(logtime) desc, id desc limit 1) id
                    from (select distinct ckcode, spcode from p_kclog) s) t
              join p_kclog l on l.id = t.id) x
        group by spcode)"_s;
    return fillcolumns({stock, cost}, select.arg(stock, cost), {chosen(ckcode), day});
}
}

QString n_cst_spec::of_makekc(QDate addate, const Value &alckcode)
{
    return of_finish(fillstock(u"kccb_slsum"_s, u"kccb_cb"_s, addate, alckcode));
}

QString n_cst_spec::of_makekc1(QDate addate, const Value &alckcode)
{
    return of_finish(fillstock(u"kccb1_slsum"_s, u"kccb1_cb"_s, addate, alckcode));
}

QString n_cst_spec::of_kc_detail(QDate addate1, QDate, const Value &alckcode)
{
    const QString select = uR"(
        select l.spcode, round(sum(l.sltotal), 4) slsum, t.kccb_cb cb
        from (select max(id) id from p_kclog where date(logtime) < :day and (:ckcode = 0 or ckcode = :ckcode)
              group by ckcode, spcode) x
        join p_kclog l on l.id = x.id
        join tmp_report_sp t on t.spcode = l.spcode
        where t.kccb_cb is not null
        group by l.spcode, t.kccb_cb)"_s;
    return of_finish(maketable(u"v_tmp_kccb"_s, select, {addate1, chosen(alckcode)}));
}
