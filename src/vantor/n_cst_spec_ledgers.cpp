#include "vantor/n_cst_spec.h"
#include "vantor/workdata.h"

#include "platform/value/convert.h"

using namespace Qt::StringLiterals;

namespace
{
// What all partners of one type owe us, or what we owe them.
struct ledger {
    QString table, due;       // the result, and its column for the documents of the period
    QString partners, refund; // their type, and the kind of payment that goes the other way
    QString documents, price; // their table, and the price of a line
    QString day, sign;        // of a document; the sign is null for a kind that is left out
};

const ledger receivables{.table = u"v_tmp_kh_ys"_s,
                         .due = u"bqys"_s,
                         .partners = gci_client,
                         .refund = u"XTK"_s,
                         .documents = u"p_spxs"_s,
                         .price = u"price"_s,
                         .day = u"shsj"_s,
                         .sign = u"case saletype when 'XSD' then 1 when 'XOD' then 1 when 'XTH' then -1 end"_s};

const ledger payables{.table = u"v_tmp_gys_yf"_s,
                      .due = u"bqyf"_s,
                      .partners = gci_provider,
                      .refund = u"JTK"_s,
                      .documents = u"p_sprkd"_s,
                      .price = u"spjj"_s,
                      .day = u"dhrq"_s,
                      .sign = u"case rkfplx when 'JHD' then 1 when 'JOD' then 1 when 'JTH' then -1 end"_s};

// The opening balance is what was still to be paid, at the beginning of the period, on the
// documents before it, less what had been paid for later ones. A document that is settled and has
// had no payment since adds nothing, so the lines of most are never read. `code` selects all
// partners whose codes begin with it.
// coalesce(stat, 0) avoids the index on stat, which is no help: nearly all documents are completed.
SqlError makeledger(const ledger &ledger, QDate begin, QDate end, const QString &code)
{
    const QString sources = uR"(
        documents as not materialized (
            select fplsh, khcode, payend, date(%1) rq, %2 s from %3 where coalesce(stat, 0) = 100),
        payments as (
            select m.khcode, date(m.djtime) rq, case m.djtype when '%4' then -1 else 1 end s, d.ywfplsh, d.bck, d.bczk
            from p_payment m cross join p_paymentdetail d
            where d.fplsh = m.fplsh and m.stat = 100 and date(m.djtime) >= :begin),
        counted as materialized (
            select khcode, rq, s,
                   (select sum(round(coalesce(d.%5 * d.shtotal, 0) - coalesce(d.zk, 0), 2))
                    from %3detail d where d.fplsh = m.fplsh) je,
                   (select coalesce(sum(coalesce(bck, 0) + coalesce(bczk, 0)), 0) from v_paymentmd
                    where ywfplsh = m.fplsh and stat = 100 and date(djtime) < :begin) earlier
            from documents m
            where case when rq >= :begin
                       then rq <= :end or exists (select 1 from v_paymentmd where ywfplsh = m.fplsh and stat = 100
                                                                              and date(djtime) < :begin)
                       else coalesce(payend, '0') <> '1' or fplsh in (select ywfplsh from payments) end))"_s;
    const QString select = uR"(
        with %1
        select k.khdm, k.khmc,
               coalesce(due.qcje, (select 0 from documents
                                   where khcode = k.khcode and rq < :begin and s is not null limit 1)) qcje,
               due.je %2, paid.bqzk, paid.bqk, k.khcode
        from p_khxxb k
        left join (select khcode, round(sum(case when rq < :begin then s * (je - earlier)
                                                 when earlier <> 0 then -s * earlier end), 4) qcje,
                          round(sum(case when rq between :begin and :end then s * je end), 4) je
                   from counted group by khcode) due on due.khcode = k.khcode
        left join (select khcode, round(sum(s * coalesce(bczk, 0)), 4) bqzk, round(sum(s * coalesce(bck, 0)), 4) bqk
                   from payments where rq <= :end group by khcode) paid on paid.khcode = k.khcode
        where k.khlx = '%3' and (:code = '' or upper(substr(k.khdm, 1, length(:code))) = upper(:code)))"_s;
    const QString with = sources.arg(ledger.day, ledger.sign, ledger.documents, ledger.refund, ledger.price);
    return maketable(ledger.table, select.arg(with, ledger.due, ledger.partners), {begin, end, code});
}
}

QString n_cst_spec::of_kh_ys(QDate ad_b_date, QDate ad_e_date, const QString &as_khdm)
{
    return sqlca.of_finish(makeledger(receivables, ad_b_date, ad_e_date, as_khdm));
}

QString n_cst_spec::of_gys_yf(QDate ad_b_date, QDate ad_e_date, const QString &as_khdm)
{
    return sqlca.of_finish(makeledger(payables, ad_b_date, ad_e_date, as_khdm));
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
    // is what was delivered up to the end of the period and not yet paid then. Lines are
    // only read for documents that enter one of the sums.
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
    return sqlca.of_finish(fillcolumns({u"v_bqfh"_s, u"v_bqjq"_s, u"v_bqwj"_s}, select,
                                       {todate(asdate1), todate(asdate2), chosen(alkhcode)}));
}
