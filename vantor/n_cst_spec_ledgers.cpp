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
    QString documents;        // with partner, day rq, sign s and amount je
};

const ledger receivables{u"v_tmp_kh_ys"_s, u"bqys"_s, gci_client, u"XTK"_s, uR"(
    select m.fplsh, m.khcode, date(m.shsj) rq, case m.saletype when 'XTH' then -1 else 1 end s, t.xstotal je
    from p_spxs m join v_xs_total t on t.fplsh = m.fplsh where m.saletype in ('XSD', 'XTH', 'XOD'))"_s};

const ledger payables{u"v_tmp_gys_yf"_s, u"bqyf"_s, gci_provider, u"JTK"_s, uR"(
    select m.fplsh, m.khcode, date(m.dhrq) rq, case m.rkfplx when 'JTH' then -1 else 1 end s, t.jhtotal je
    from p_sprkd m join v_jh_total t on t.fplsh = m.fplsh where m.rkfplx in ('JHD', 'JTH', 'JOD'))"_s};

// The opening balance is what was still to be paid, at the beginning of the period, on the
// documents before it. The code chooses all partners whose codes begin with it.
bool makeledger(const ledger &ledger, QDate begin, QDate end, const QString &code)
{
    const QString select = uR"(
        select k.khdm, k.khmc, due.qcje, due.%1, paid.bqzk, paid.bqk
        from p_khxxb k
        left join (select m.khcode,
                          round(sum(case when m.rq < :begin then m.s * (m.je - coalesce(earlier.je, 0)) end), 4) qcje,
                          round(sum(case when m.rq between :begin and :end then m.s * m.je end), 4) %1
                   from (%2) m
                   left join (select ywfplsh, sum(coalesce(bck, 0) + coalesce(bczk, 0)) je
                              from v_paymentmd where stat = 100 and date(djtime) < :begin
                              group by ywfplsh) earlier on earlier.ywfplsh = m.fplsh
                   group by m.khcode) due on due.khcode = k.khcode
        left join (select khcode, round(sum(s * coalesce(bczk, 0)), 4) bqzk, round(sum(s * coalesce(bck, 0)), 4) bqk
                   from (select *, case djtype when '%3' then -1 else 1 end s from v_paymentmd) m
                   where stat = 100 and date(djtime) between :begin and :end
                   group by khcode) paid on paid.khcode = k.khcode
        where k.khlx = '%4' and (:code = '' or upper(substr(k.khdm, 1, length(:code))) = upper(:code)))"_s;
    return maketable(ledger.table, select.arg(ledger.due, ledger.documents, ledger.refund, ledger.partners),
                     {begin, end, code});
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
    // is what was delivered up to the end of the period and not yet paid then.
    const QString select = uR"(
        select spcode,
               sum(case when stat = 100 and rq between :begin and :end then sl end) v_bqfh,
               sum(case when payend = '1' and saletype in ('XSD', 'XTH') and jqrq between :begin and :end
                        then sl end) v_bqjq,
               sum(case when stat = 100 and rq <= :end
                         and (payend is null or payend = '0' or (payend = '1' and jqrq > :end)) then sl end) v_bqwj
        from (select *, date(shsj) rq, date(payendtime) jqrq,
                     case saletype when 'XSD' then 1 when 'XTH' then -1 else 0 end * shtotal sl
              from v_spxsmd where :khcode = 0 or khcode = :khcode) m
        group by spcode)"_s;
    return of_finish(fillcolumns({u"v_bqfh"_s, u"v_bqjq"_s, u"v_bqwj"_s}, select,
                                 {todate(asdate1), todate(asdate2), chosen(alkhcode)}));
}
