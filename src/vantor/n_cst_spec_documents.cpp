/*
 * Forms the next number of a document, opens the window for a given number, tells whether a
 * document may still be changed or a record deleted, and finds a product from scanned text. The
 * queries here only read. The first three letters of a number are its kind: of_getnextval puts
 * them there, and of_showno uses them to choose the window. A failed read goes back to the caller,
 * except in of_getnextval, which shows it and returns an empty string.
 */
#include "vantor/n_cst_spec.h"

#include "services/messages.h"

#include "platform/ui/application.h"
#include "platform/ui/messagebox.h"
#include "platform/ui/window.h"
#include "platform/value/plaintext.h"

using namespace Qt::StringLiterals;

// The number is the kind, the work date in six digits and a counter. Nothing is reserved: a
// repeated call gives the same number until a document with it is stored. After an empty result
// the caller needs no message of its own.
QString n_cst_spec::of_getnextval(const QString &asname)
{
    static const std::pair<QString, QStringList> tables[] = {
        {u"p_sprkd"_s, {u"JHD"_s, u"JZP"_s, u"JTH"_s, u"JOD"_s}},
        {u"p_spxs"_s, {u"XSD"_s, u"XZP"_s, u"XTH"_s, u"XOD"_s}},
        {u"p_sppd"_s, {u"PDD"_s}},
        {u"p_spdb"_s, {u"DBD"_s}},
        {u"p_profitloss"_s, {u"SYD"_s}},
        {u"p_payment"_s, {u"JHK"_s, u"JTK"_s, u"JOK"_s, u"XSK"_s, u"XTK"_s, u"XOK"_s}},
        {u"p_fp"_s, {u"FAP"_s}},
    };
    const QString kind = asname.toUpper();
    const auto table = std::find_if(std::begin(tables), std::end(tables),
                                    [&](const auto &entry) { return entry.second.contains(kind); });
    if (table == std::end(tables)) {
        // of_undo runs before the box opens, since its result is the text shown.
        messagebox({}, sqlca.of_undo(u"意外的单据！无法产生单据号！"_s));
        return {};
    }

    // BETWEEN can use the index. Its upper limit fills the 20 characters of the column.
    const QString prefix = kind + gnv_logininf.of_getworkdate().toString(u"yyMMdd"_s);
    Decimal last;
    // The counter starts at character 10, after 3 letters and 6 digits. The cast compares it as a
    // number, since as text '999' would sort after '1000'. Numbers in p_fpdetail count too, so
    // that one still cited there is not given out again.
    if (const SqlError failed =
            sqlca.read(u"select max(cast(substr(fplsh, 10) as bigint))"
                       " from (select fplsh from %1 where fplsh between :first and :last union all"
                       " select djfplsh from p_fpdetail where djfplsh between :first and :last) n"_s.arg(table->first),
                       {prefix + u'0', prefix + u"99999999999"_s}, {&last})) {
        f_msgerr(sqlca.of_undo(failed));
        return {};
    }
    // A last counter of 6 gives 007, and 999 gives 1000, as rightJustified pads but does not cut.
    return prefix + (last + 1).text().rightJustified(3, u'0');
}

void n_cst_spec::of_showno(const QString &asno)
{
    struct view {
        QString item, window;
    };
    static const QHash<QString, view> views = {
        {u"XSD"_s, {u"m_jxc_main.m_客户.m_销售清单"_s, u"w_kh_wl_xsd"_s}},
        {u"XTH"_s, {u"m_jxc_main.m_客户.m_客户退货"_s, u"w_kh_wl_xth"_s}},
        {u"XZP"_s, {u"m_jxc_main.m_客户.m_销售赠品"_s, u"w_kh_wl_xzp"_s}},
        {u"JHD"_s, {u"m_jxc_main.m_进货.m_进货单"_s, u"w_gys_wl_jhd"_s}},
        {u"JTH"_s, {u"m_jxc_main.m_进货.m_退货给供应商"_s, u"w_gys_wl_jth"_s}},
        {u"JZP"_s, {u"m_jxc_main.m_进货.m_赠品进货"_s, u"w_gys_wl_jzp"_s}},
    };
    // Kinds without an entry, such as PDD, are ignored without a message.
    const auto view = views.constFind(asno.left(3).toUpper());
    if (view == views.constEnd() || !f_validate_privilege(mainroot, view->item, gnv_logininf.of_getuserid(), true))
        return;
    if (Window *window = opensheet(view->window)) {
        window->bringtotop(); // in front of a report that is open outside the frame
        raiseevent(window, "wf_goto_no", {asno});
    }
}

// The first argument is not used. A single row that names the document gives false. A failed read
// is an error and not a false, so callers have to tell the two apart.
Reading<bool> n_cst_spec::of_canmodify_dj(const QString &, const QString &asfplsh)
{
    int references = 0;
    if (const SqlError failed = sqlca.read(u"select (select count(*) from p_paymentdetail where ywfplsh = :fplsh)"
                                           " + (select count(*) from p_fpdetail where djfplsh = :fplsh)"_s,
                                           {asfplsh}, {&references}))
        return failed;
    return references == 0;
}

// An empty result means that nothing prevents the deletion; any other is the message to show. An
// unknown askey also gives an empty one, so a new kind of record is checked only once it has an
// entry in the table.
QString n_cst_spec::of_candelete(const QString &askey, const Value &alkeyvalue)
{
    struct record {
        QString name, stocked; // the column of p_spkcb that names it, if there is one
        QString documents;     // the columns of documents that name it; stock-takings do not matter
    };
    static const QHash<QString, record> records = {
        {u"KH"_s,
         {u"该客户"_s, {}, u"p_spxs.khcode p_sprkd.khcode p_payment.khcode p_paymentother.khcode p_fp.khcode"_s}},
        {u"SP"_s,
         {u"该商品"_s, u"spcode"_s,
          u"p_spxsdetail.spcode p_sprkddetail.spcode p_spdbdetail.spcode p_profitlossdetail.spcode p_fpdetail.spcode"_s}},
        {u"CK"_s,
         {u"该仓库"_s, u"ckcode"_s,
          u"p_spxsdetail.ckcode p_sprkddetail.ckcode p_spdb.dcckcode p_spdb.drckcode p_profitloss.ckcode"_s}},
        {u"ZY"_s, {u"该职员"_s, {}, u"p_spxs.handler p_payment.handler p_paymentother.handler"_s}},
    };
    const auto record = records.constFind(askey.toUpper());
    if (record == records.constEnd())
        return {};

    if (!record->stocked.isEmpty()) {
        Decimal stock;
        if (const SqlError failed = sqlca.read(
                u"select sum(sltotal) from p_spkcb where %1 = :key"_s.arg(record->stocked), {alkeyvalue}, {&stock}))
            return failed.text;
        if (stock != 0)
            return u"%1还有库存，如果要删除，请先将%1的库存盘为0！"_s.arg(record->name);
    }
    // Of p_spxs.khcode, section() takes p_spxs for the FROM, and the whole name serves in the
    // WHERE. The first column with a row decides.
    for (const QString &column : record->documents.split(u' ')) {
        int rows = 0;
        if (const SqlError failed =
                sqlca.read(u"select count(*) from %1 where %2 = :key"_s.arg(column.section(u'.', 0, 0), column),
                           {alkeyvalue}, {&rows}))
            return failed.text;
        if (rows == 0)
            continue;
        // Customers and suppliers share the key KH and the table p_khxxb, so khlx decides which
        // word the message uses.
        QString type;
        if (record.key() == u"KH")
            if (const SqlError failed =
                    sqlca.read(u"select khlx from p_khxxb where khcode = :khcode"_s, {alkeyvalue}, {&type}))
                return failed.text;
        return (type == gci_provider ? u"该供应商"_s : record->name) + u"已经有单据，不能删除！"_s;
    }
    return {};
}

Reading<QString> n_cst_spec::of_findproduct(const QString &asscan)
{
    // A match in spdm wins over one in txm, even if only the latter product is in use.
    const QString sql =
        u"select spdm from p_spxxb where %1 = :scan or %2 = :scan"
        " order by case when %1 = :scan then 0 else 1 end, coalesce(useit, 0) desc, naturalorder(spdm) limit 1"_s;
    const Reading<QString> code = sqlca.readone<QString>(sql.arg(u"spdm"_s, u"txm"_s), {asscan});
    if (code.failed() || !code->isEmpty())
        return code;
    // Tried only if the exact search finds nothing. A stored 'ab12' and a scanned 'Ab12' both
    // become 'AB12' and match.
    const QString plain = u"upper(trim(%1, '%2'))"_s; // older codes may hold unseen characters that were pasted
    return sqlca.readone<QString>(sql.arg(plain.arg(u"spdm"_s, unseensigns), plain.arg(u"txm"_s, unseensigns)),
                                  {asscan.toUpper()});
}
