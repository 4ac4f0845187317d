#include "vantor/n_cst_spec.h"
#include "vantor/workdata.h"

#include "platform/value/convert.h"

using namespace Qt::StringLiterals;

namespace
{
// What all partners of one type owe us, or we them.
struct ledger {
    QString table, due;       // the result, and its column for the documents of the period
    QString partners, refund; // their type, and the kind of payment that goes the other way
    QString documents, price; // their table, and the price of a line
    QString day, sign;        // of a document; null for a kind that does not count
};

const ledger receivables{
    u"v_tmp_kh_ys"_s, u"bqys"_s,
    gci_client,       u"XTK"_s,
    u"p_spxs"_s,      u"price"_s,
    u"shsj"_s,        u"case saletype when 'XSD' then 1 when 'XOD' then 1 when 'XTH' then -1 end"_s};

const ledger payables{u"v_tmp_gys_yf"_s, u"bqyf"_s,
                      gci_provider,      u"JTK"_s,
                      u"p_sprkd"_s,      u"spjj"_s,
                      u"dhrq"_s,         u"case rkfplx when 'JHD' then 1 when 'JOD' then 1 when 'JTH' then -1 end"_s};

// The opening balance is what was still to be paid, at the beginning of the period, on the
// documents before it. That is 0 for one that is settled and has had no payment since, so
// the lines of most are never read. The code chooses all partners whose codes begin with it.
bool makeledger(const ledger &ledger, QDate begin, QDate end, const QString &code)
{
    const QString amount = uR"(
        (select round(sum(coalesce(d.%1 * d.shtotal, 0) - coalesce(d.zk, 0)), 4)
         from %2detail d where d.fplsh = m.fplsh))"_s.arg(ledger.price, ledger.documents);
    const QString due = uR"(
        select khcode,
               round(sum(case when rq < :begin then s *
                   case when payend = '1' and fplsh not in (select ywfplsh from payments where ywfplsh is not null) then 0
                        else %1 - (select coalesce(sum(coalesce(bck, 0) + coalesce(bczk, 0)), 0) from v_paymentmd
                                   where ywfplsh = m.fplsh and stat = 100 and date(djtime) < :begin) end end), 4) qcje,
               round(sum(case when rq between :begin and :end then s * %1 end), 4) amount
        from (select fplsh, khcode, payend, date(%2) rq, %3 s from %4 where stat = 100) m
        where s is not null group by khcode)"_s.arg(amount, ledger.day, ledger.sign, ledger.documents);
    const QString select = uR"(
        with payments as (select m.khcode, date(m.djtime) rq, case m.djtype when '%3' then -1 else 1 end s,
                                 d.ywfplsh, d.bck, d.bczk
                          from p_payment m cross join p_paymentdetail d
                          where d.fplsh = m.fplsh and m.stat = 100 and date(m.djtime) >= :begin)
        select k.khdm, k.khmc, due.qcje, due.amount %1, paid.bqzk, paid.bqk, k.khcode
        from p_khxxb k
        left join (%2) due on due.khcode = k.khcode
        left join (select khcode, round(sum(s * coalesce(bczk, 0)), 4) bqzk, round(sum(s * coalesce(bck, 0)), 4) bqk
                   from payments where rq <= :end group by khcode) paid on paid.khcode = k.khcode
        where k.khlx = '%4' and (:code = '' or upper(substr(k.khdm, 1, length(:code))) = upper(:code)))"_s;
    return maketable(ledger.table, select.arg(ledger.due, due, ledger.refund, ledger.partners), {begin, end, code});
}
}

QString n_cst_spec::of_kh_ys(QDate ad_b_date, QDate ad_e_date, const QString &as_khdm)
{
    return of_finish(makeledger(receivables, ad_b_date, ad_e_date, as_khdm));
}

QString n_cst_spec::of_gys_yf(QDate ad_b_date, QDate ad_e_date, const QString &as_khdm)
{
    return of_finish(makeledger(payables, ad_b_date, ad_e_date, as_khdm));
}

Reading<Decimal> n_cst_spec::of_getkhqk(const Value &alkhcode)
{
    return sqlca.readone<Decimal>(uR"(
        select sum(case saletype when 'XTH' then -1 else 1 end
                   * (coalesce(djje, 0) - coalesce(zktotal, 0) - coalesce(ktotal, 0)))
        from v_kh_dj_kx_wj where khcode = :khcode and saletype in ('XSD', 'XTH', 'XOD'))"_s,
                                  {alkhcode});
}

QString n_cst_spec::of_khdjjqtj(const Value &alkhcode, const QString &asdate1, const QString &asdate2)
{
    // Quantities of deliveries less returns; other documents count as 0. The last column
    // is what was delivered up to the end of the period and not yet paid then. Only the
    // documents that count somewhere have their lines read.
    const QString select = uR"(
        select spcode,
               sum(case when stat = 100 and rq between :begin and :end then sl end) v_bqfh,
               sum(case when payend = '1' and saletype in ('XSD', 'XTH') and jqrq between :begin and :end
                        then sl end) v_bqjq,
               sum(case when stat = 100 and rq <= :end
                         and (payend is null or payend = '0' or (payend = '1' and jqrq > :end)) then sl end) v_bqwj
        from (select m.*, d.spcode, case m.saletype when 'XSD' then 1 when 'XTH' then -1 else 0 end * d.shtotal sl
              from (select fplsh, saletype, stat, payend, date(shsj) rq, date(payendtime) jqrq
                    from p_spxs where :khcode = 0 or khcode = :khcode) m cross join p_spxsdetail d
              where d.fplsh = m.fplsh
                and (rq between :begin and :end or jqrq between :begin and :end
                     or (rq <= :end and (coalesce(payend, '0') = '0' or jqrq > :end)))) m
        group by spcode)"_s;
    return of_finish(fillcolumns({u"v_bqfh"_s, u"v_bqjq"_s, u"v_bqwj"_s}, select,
                                 {todate(asdate1), todate(asdate2), chosen(alkhcode)}));
}
