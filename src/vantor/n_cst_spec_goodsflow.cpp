#include "vantor/n_cst_spec.h"
#include "vantor/workdata.h"

using namespace Qt::StringLiterals;

namespace
{
// The other side of a movement: a partner or a warehouse.
constexpr auto partner = u"(select khmc from p_khxxb where khcode = m.khcode)";
constexpr auto receiver = u"'拨出到<' || (select ckmc from p_stock where ckcode = m.drckcode) || '>'";
constexpr auto giver = u"'从<' || (select ckmc from p_stock where ckcode = m.dcckcode) || '>拨入'";
constexpr auto nobody = u"''";

// The kinds of stock movement, each from the lines (d) of some documents (m). The quantity
// is below 0 for goods that leave, and null for a product that was not counted.
const struct {
    const char16_t *name, *documents, *day, *kind, *warehouse, *quantity, *party;
} movements[] = {
    {u"进货", u"p_sprkd", u"dhrq", u"and m.rkfplx = 'JHD'", u"d.ckcode", u"d.shtotal", partner},
    {u"赠品入库", u"p_sprkd", u"dhrq", u"and m.rkfplx = 'JZP'", u"d.ckcode", u"d.shtotal", partner},
    {u"退货出库", u"p_sprkd", u"dhrq", u"and m.rkfplx = 'JTH'", u"d.ckcode", u"-d.shtotal", partner},
    {u"销售", u"p_spxs", u"shsj", u"and m.saletype = 'XSD'", u"d.ckcode", u"-d.shtotal", partner},
    {u"赠品出库", u"p_spxs", u"shsj", u"and m.saletype = 'XZP'", u"d.ckcode", u"-d.shtotal", partner},
    {u"退货入库", u"p_spxs", u"shsj", u"and m.saletype = 'XTH'", u"d.ckcode", u"d.shtotal", partner},
    {u"盘点", u"p_sppd", u"pdtime", u"", u"m.ckcode", u"d.pdtotal - coalesce(d.zctotal, 0)", nobody},
    {u"损益", u"p_profitloss", u"djtime", u"", u"m.ckcode", u"d.sltotal", nobody},
    {u"调拨出", u"p_spdb", u"dbtime", u"", u"m.dcckcode", u"-d.shtotal", receiver},
    {u"调拨入", u"p_spdb", u"dbtime", u"", u"m.drckcode", u"d.shtotal", giver},
};

// The opening stock of a warehouse has no document, only rows of the ledger on the eve of its
// year. Without them a period that spans that day would not add up.
constexpr auto openingstock = uR"(
    select '建账', m.spcode,
           m.sltotal - coalesce((select sltotal from p_kclog
                                 where ckcode = m.ckcode and spcode = m.spcode and date(logtime) < q.eve
                                 order by date(logtime) desc, id desc limit 1), 0)%1
    from (select ckcode, spcode, cast(synd - 1 as varchar(4)) || '-12-31' eve from p_spqcb) q cross join p_kclog m
    where q.eve between :begin and :end and (:ckcode = 0 or q.ckcode = :ckcode)
      and m.ckcode = q.ckcode and m.spcode = q.spcode and date(m.logtime) = q.eve and m.remark = '建账')";

// The columns of v_tmp_wl_total: a quantity and its amount, from a column of tmp_report_sp.
// The first and the last are there already, the others add up movements.
const struct {
    const char16_t *column, *quantity, *amount, *counted;
} flows[] = {
    {u"kccb_slsum", u"qcslsum", u"qcjesum", nullptr},
    {u"jh_jh_total_jhsl", u"jh_jh_sl", u"jh_jh_je", u"lx = '进货' then sl"},
    {u"jh_zp_total_jhsl", u"jh_zp_sl", u"jh_zp_je", u"lx = '赠品入库' then sl"},
    {u"xs_th_total_xssl", u"xs_th_sl", u"xs_th_je", u"lx = '退货入库' then sl"},
    {u"sy_all_total_y_allsumsl", u"bysl", u"byje", u"lx in ('盘点', '损益', '建账') and sl >= 0 then sl"},
    {u"dbr_total_sumsl", u"brsl", u"brje", u"lx = '调拨入' then sl"},
    {u"xs_xs_total_xssl", u"xs_xs_sl", u"xs_xs_je", u"lx = '销售' then -sl"},
    {u"xs_zp_total_xssl", u"xs_zp_sl", u"xs_zp_je", u"lx = '赠品出库' then -sl"},
    {u"jh_th_total_jhsl", u"jh_th_sl", u"jh_th_je", u"lx = '退货出库' then -sl"},
    {u"sy_all_total_s_allsumsl", u"bssl", u"bsje", u"lx in ('盘点', '损益', '建账') and sl < 0 then -sl"},
    {u"dbc_total_sumsl", u"bcsl", u"bcje", u"lx = '调拨出' then -sl"},
    {u"kccb1_slsum", u"bqslsum", u"bqjesum", nullptr},
};

// A SELECT with a row for each movement of the period: its kind lx, spcode and the quantity
// sl; with `withdocument` also the document's number and day, and the other side.
QString movementsofperiod(bool withdocument)
{
    const QString select = uR"(
        select '%1' lx, d.spcode, %2 sl%3
        from %4 m join %4detail d on d.fplsh = m.fplsh
        where m.stat = 100 and date(m.%5) between :begin and :end %6 and (:ckcode = 0 or %7 = :ckcode))"_s;
    const QString document = u", m.fplsh, dateformat(m.%1, 'yyyy年mm月dd日') rq, %2 khmc"_s;
    QStringList selects;
    for (const auto &movement : movements)
        selects.append(select.arg(movement.name, movement.quantity,
                                  withdocument ? document.arg(movement.day, movement.party) : QString(),
                                  movement.documents, movement.day, movement.kind, movement.warehouse));
    selects.append(
        QString::fromUtf16(openingstock).arg(withdocument ? u", '', dateformat(q.eve, 'yyyy年mm月dd日'), ''" : u""));
    return selects.join(u" union all "_s);
}
}

QString n_cst_spec::of_total(QDate adbegin, QDate adend, const Value &alckcode)
{
    QStringList columns, sums, results{u"p.spcode, p.spdm, p.spmc"_s};
    for (const auto &flow : flows) {
        const QString column = QString::fromUtf16(flow.column);
        if (flow.counted) {
            columns.append(column);
            sums.append(u"sum(case when %1 end) %2"_s.arg(flow.counted, column));
        }
        results.append(u"t.%1 %2, round(t.%1 * t.kccb1_cb, 4) %3"_s.arg(column, flow.quantity, flow.amount));
    }
    const QString figures =
        u"select spcode, %1 from (%2) m group by spcode"_s.arg(sums.join(u", "), movementsofperiod(false));
    const QString result =
        u"select %1 from p_spxxb p join tmp_report_sp t on t.spcode = p.spcode where p.useit = 1"_s.arg(
            results.join(u", "));
    if (const SqlError failed = fillcolumns(columns, figures, {adbegin, adend, chosen(alckcode)}))
        return sqlca.of_undo(failed);
    return sqlca.of_finish(maketable(u"v_tmp_wl_total"_s, result, {}));
}

QString n_cst_spec::of_total_detail(QDate adbegin, QDate adend, const Value &alckcode)
{
    const QString moved = uR"(
        select 2 orderflag, m.khmc, m.rq, m.spcode, m.lx, m.fplsh, m.sl shtotal, p.spmc, p.spdw
        from (%1) m join p_spxxb p on p.spcode = m.spcode
        where p.spcode > 0 and p.useit = 1)"_s;
    const QString stock = uR"(
        union all
        select %1, '', '', p.spcode, '%2', '', t.slsum, '', p.spdw
        from %3 t join p_spxxb p on p.spcode = t.spcode
        where p.useit = 1)"_s;
    const QString select = moved.arg(movementsofperiod(true)) + stock.arg(u"1", u"期初", u"v_tmp_kc") +
        stock.arg(u"3", u"期末", u"v_tmp_kc1");
    return sqlca.of_finish(maketable(u"v_tmp_wl_detail"_s, select, {adbegin, adend, chosen(alckcode)}));
}
