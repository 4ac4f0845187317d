/*
 * Deletes the fully paid documents of a period from p_sprkd, p_spxs or both, with their lines and
 * payments. of_cleardata checks the dates and calls purge for each chosen side; purge collects the
 * numbers in t_tmp, on which its later steps depend. The ledger p_kclog and the stock p_spkcb are
 * not touched.
 */
#include "vantor/n_cst_spec.h"

#include "platform/value/convert.h"

using namespace Qt::StringLiterals;

namespace
{
// The documents of customers or of suppliers, the view with their amounts and days, and
// the view with what was paid for them.
struct side {
    QString documents, totals, amount, day, paid;
};

// An amount of 100 matches kx + zk of 95 + 5, but not of 95 + 0. p_payment has to come before
// p_paymentdetail, whose rows tell which payments to delete. A payment that also has a line for
// another document, or one without ywfplsh, stays and loses only the lines of the listed
// documents.
SqlError purge(const side &side, const Value &begin, const Value &end)
{
    // t_tmp lists the documents to delete. A payment is deleted with them if it settles nothing else.
    const std::pair<QString, Arguments> steps[] = {
        {u"delete from t_tmp"_s, {}},
        {u"insert into t_tmp (fplsh) select t.fplsh from %1 t join %2 p on p.ywfplsh = t.fplsh"
         " where t.%3 = round(p.kx + p.zk, 4) and date(t.%4) between :begin and :end"_s.arg(side.totals, side.paid,
                                                                                            side.amount, side.day),
         {begin, end}},
        {u"delete from p_payment where fplsh in"
         " (select fplsh from p_paymentdetail where ywfplsh in (select fplsh from t_tmp))"
         " and fplsh not in (select fplsh from p_paymentdetail"
         " where ywfplsh is null or ywfplsh not in (select fplsh from t_tmp))"_s,
         {}},
        {u"delete from p_paymentdetail where ywfplsh in (select fplsh from t_tmp)"_s, {}},
        {u"delete from %1detail where fplsh in (select fplsh from t_tmp)"_s.arg(side.documents), {}},
        {u"delete from %1 where fplsh in (select fplsh from t_tmp)"_s.arg(side.documents), {}},
    };
    for (const auto &[sql, args] : steps)
        if (const SqlError failed = sqlca.exec(sql, args))
            return failed;
    return {};
}
}

QString n_cst_spec::of_cleardata(bool abjh, bool abxs, const QString &asbegindate, const QString &asenddate)
{
    const Value begin = todate(asbegindate).date(), end = todate(asenddate).date();
    if ((abjh || abxs) && (begin.isnull() || end.isnull()))
        return sqlca.of_undo(u"请输入正确的日期！"_s);
    SqlError failed;
    if (abjh)
        failed = purge({u"p_sprkd"_s, u"v_jh_total"_s, u"jhtotal"_s, u"dhrq"_s, u"v_jhk"_s}, begin, end);
    // Skipped after a failure, which this result would otherwise overwrite.
    if (abxs && !failed)
        failed = purge({u"p_spxs"_s, u"v_xs_total"_s, u"xstotal"_s, u"shsj"_s, u"v_xsk"_s}, begin, end);
    return sqlca.of_finish(failed);
}
