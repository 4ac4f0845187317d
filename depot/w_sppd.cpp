/*
 * Window for counting the stock of a warehouse. i_stock holds the books of all warehouses as last
 * read from p_spkcb, and wf_refresh_total copies from it into the lines when a product, the
 * warehouse or the loaded lines change. For completing, wf_check tests the entries, wf_recheck
 * reads the books again and refuses if a counted line no longer agrees with them, and wf_oper
 * posts the counts and notes in the lines what the books held. wf_oper relies on the i_stock that
 * wf_recheck has read.
 */
#include "depot/w_sppd.h"

#include "platform/value/clock.h"
#include "platform/value/convert.h"
#include "services/messages.h"
#include "vantor/n_cst_spec.h"

static const depot_kind kind = {.code = "PDD",
                                .title = "商品盘点",
                                .caption = "盘点商品明细",
                                .table = "p_sppd",
                                .date = "pdtime",
                                .header = "d_sppd",
                                .lines = "d_sppd_detail",
                                .total = "pdtotal",
                                .cost = "cbj",
                                .nolines = "没有输入进货的商品数据!不能保存!"};

// --- grids ------------------------------------------------------------------------------

int w_sppd::header::pfc_afterinsertrow(int row)
{
    depot_header::pfc_afterinsertrow(row);
    auto &window = owner<w_sppd>();
    setitem(row, "pdtype", window.i_s_pdtype);
    of_setitemmustindddw(row, "ckcode", gnv_spec.of_getini("Local", "Depot").toInt());
    // Gives 1, or 0 when the stock could not be read and the window is closing.
    return window.of_takestock();
}

int w_sppd::header::pfc_after_itemchanged(const QString &column, int row)
{
    depot_header::pfc_after_itemchanged(column, row);
    // i_stock covers all warehouses, so a different one needs no new query, just other book
    // quantities in the lines.
    if (column == "ckcode")
        owner<w_sppd>().wf_refresh_total(0);
    return 0;
}

int w_sppd::lines::retrieveend(int rowcount)
{
    const int answer = depot_lines::retrieveend(rowcount);
    auto &window = owner<w_sppd>();
    // A locked document keeps the quantities it was saved with, others show the present books. The
    // order of the tests also spares locked ones the query.
    if (!window.of_islocked() && window.of_takestock())
        window.wf_refresh_total(0);
    return answer;
}

// --- window -----------------------------------------------------------------------------

w_sppd::w_sppd(const QString &type) : w_depot(kind, {.main = make<header>, .detail = make<lines>}), i_s_pdtype(type)
{
    i_s_where = QString("pdtype = '%1'").arg(type);
    i_b_uncounted = true;
    // The product's cost goes into the line's p_spxxb_cbj, from where wf_refresh_total copies it
    // to p_sppddetail_cbj.
    i_product_cols.emplace_back("cbj", "p_spxxb_cbj");
    dw_main.i_b_dddw_defaultvalue = false; // a count in the wrong warehouse cannot be taken back
    uo_autocheck.setvisible(false);
    uo_print_manager.titlebandheight = 250;
    uo_print_manager.i_i_title_level_count = 3;
    uo_print_manager.i_i_footer_level_count = 0;
    if (type != i_s_qcpd)
        return;
    settitle("商品期初盘点");
    dw_detail.modify("compute_1.visible=0 compute_1_t.visible=0 compute_2.visible=0 compute_2_t.visible=0"
                     " compute_3.visible=0");
}

int w_sppd::open() { return of_takestock() ? w_depot::open() : 0; }

void w_sppd::of_activated()
{
    w_depot::of_activated();
    // After an error i_stock keeps what was read before, and the window stays open. Lines already
    // written are not refreshed here; of_rebook finds the counted ones that are outdated.
    if (const QString error = of_readstock(); !error.isEmpty())
        f_msgerr(error);
}

// --- the books --------------------------------------------------------------------------

QString w_sppd::of_readstock()
{
    // Filled apart from i_stock, so that a query that breaks off halfway leaves the last good
    // state in place.
    QHash<place, Decimal> stock;
    const SqlError failed = sqlca.readrows("select ckcode, spcode, sltotal from p_spkcb", {}, [&](const Value *v) {
        stock.insert({v[0].whole64(), v[1].whole64()}, v[2].number());
    });
    if (failed)
        return "取库存数据出错!\r\n\r\n" + failed.text;
    i_stock = stock;
    return {};
}

bool w_sppd::of_takestock()
{
    const QString error = of_readstock();
    if (error.isEmpty())
        return true;
    f_msgerr(error);
    closewindow(this);
    return false;
}

w_sppd::place w_sppd::of_place(int row) const
{
    return {of_header("ckcode").whole64(), dw_detail.getitem(row, i_s_line_key).whole64()};
}

void w_sppd::wf_refresh_total(int alrow)
{
    if (alrow < 0 || alrow > dw_detail.rowcount() || of_header("ckcode").isnull())
        return;
    // With alrow 3 the loop visits row 3 alone, with 0 it runs from row 1 to the last.
    for (int row = alrow ? alrow : 1; row <= (alrow ? alrow : dw_detail.rowcount()); row++) {
        if (dw_detail.getitemstatus(row, 0, Primary) == New)
            continue; // nobody has used it
        const Decimal booked = of_booked(row);
        if (!(dw_detail.getitem(row, "p_sppddetail_zctotal") == booked))
            dw_detail.setitem(row, "p_sppddetail_zctotal", booked);
        if (const Value cost = dw_detail.getitem(row, "p_spxxb_cbj");
            dw_detail.getitem(row, "p_sppddetail_cbj") != cost)
            dw_detail.setitem(row, "p_sppddetail_cbj", cost);
    }
}

// --- completing -------------------------------------------------------------------------

QString w_sppd::wf_check()
{
    if (of_header("ckcode").isnull())
        return of_refuseheader("ckcode", "请指定盘点仓库!");
    if (of_header("pdtime").date() > today()) // until then it would hold back movements, or falsify counts
        return of_refuseheader("pdtime", "请输入正确的日期！");
    return dw_detail.rowcount() ? of_twice(i_s_line_key) : of_refuselines({}, "没有指定盘点商品!");
}

QString w_sppd::wf_recheck(bool completing)
{
    if (!completing)
        return {};
    // The books are compared last, because of_rebook may change the lines.
    const QString refusal = of_heldback();
    return refusal.isEmpty() ? of_rebook() : refusal;
}

// A count before an opening one would be passed over by the posting, without a word.
QString w_sppd::of_heldback()
{
    // Products that a completed opening count of this warehouse has counted on a later day. For a
    // document of 5 March, one of 6 March holds it back, another of 5 March does not.
    QSet<qint64> later;
    if (const SqlError failed =
            sqlca.readrows("select d.spcode from p_sppd m join p_sppddetail d on d.fplsh = m.fplsh where m.pdtype = ?"
                           " and m.stat = 100 and m.ckcode = ? and date(m.pdtime) > ? and d.pdtotal is not null",
                           {i_s_qcpd, of_header("ckcode"), of_header("pdtime").date()},
                           [&](const Value *v) { later.insert(v[0].whole64()); }))
        return failed.text;
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        if (!of_counted(row).isnull() && later.contains(dw_detail.getitem(row, i_s_line_key).whole64()))
            return of_refuse(dw_detail, row, "p_spxxb_spdm",
                             "商品 " + dw_detail.getitem(row, "p_spxxb_spdm").text() + " 已经有更晚的期初盘点!");
    return {};
}

// Others may have bought or sold since the lines were written; now nobody can. What that makes
// of a count has to be seen before it is posted.
QString w_sppd::of_rebook()
{
    if (const QString error = of_readstock(); !error.isEmpty())
        return error;
    int changed = 0;
    for (int row = dw_detail.rowcount(); row > 0; row--)
        if (!of_counted(row).isnull() && dw_detail.getitem(row, "p_sppddetail_zctotal").number() != of_booked(row))
            changed = row;
    if (!changed)
        return {};

    // Read before a line is touched, so that an error here leaves the document as it was.
    QHash<qint64, Value> costs;
    if (const SqlError failed = sqlca.readrows("select spcode, cbj from p_spxxb", {},
                                               [&](const Value *v) { costs.insert(v[0].whole64(), v[1]); }))
        return failed.text;
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        for (const char *column : {"p_spxxb_cbj", "p_sppddetail_cbj"})
            dw_detail.setitem(row, column, costs.value(dw_detail.getitem(row, i_s_line_key).whole64()));
    // The lines now show the books just read, so the next attempt passes this test unless the
    // stock has changed once more.
    wf_refresh_total(0);
    return of_refuse(dw_detail, changed, of_linecol("zjsl"), "帐存数已经改变，请核对后再完成!");
}

QString w_sppd::wf_oper()
{
    wf_refresh_total(0); // of the lines that nobody has counted
    // The books before posting, needed to see what the posting changes. If a count of 12 takes the
    // stock from 10 to 8, the line gets 12 - (8 - 10) = 14 as its book quantity, and count minus
    // books is the -2 by which the stock has changed. This also replaces the 0 that an opening
    // count has shown until then.
    const auto before = i_stock;
    QString error;
    for (int row = 1; row <= dw_detail.rowcount() && error.isEmpty(); row++)
        if (!of_counted(row).isnull())
            error = of_post(of_header("ckcode"), row, of_counted(row), true);
    if (error.isEmpty())
        error = of_readstock();

    // Movements behind the day of the count are in today's books, but were not there to be counted.
    for (int row = 1; row <= dw_detail.rowcount() && error.isEmpty(); row++)
        if (!of_counted(row).isnull())
            dw_detail.setitem(row, "p_sppddetail_zctotal",
                              of_counted(row) - (of_stock(row) - before.value(of_place(row))));
    i_stock = before; // the posting may still be taken back
    return error;
}

// --- printing ---------------------------------------------------------------------------

int w_sppd::pfc_before_print()
{
    // Whoever goes counting with the sheet shall not know what the books expect.
    const bool counted =
        dw_detail.find("not isnull(p_sppddetail_zjsl) or not isnull(p_sppddetail_sjsl)", 1, dw_detail.rowcount()) > 0;
    // Set in both cases, so that the column hidden for an empty sheet appears again once something
    // is counted.
    uo_print_manager.i_s_hidecols = counted ? "" : "p_sppddetail_zctotal";
    uo_print_manager.maintitle = quoted(gnv_logininf.of_getconame() + "商品盘点单");
    uo_print_manager.lefttitle1 = of_title("单 据 号：", "fplsh");
    uo_print_manager.lefttitle2 = of_title("盘点时间：", "pdtime");
    uo_print_manager.righttitle2 = of_title("盘点仓库：", "ckcode");
    uo_print_manager.lefttitle3 = of_title("备    注：", "remark");
    return 0;
}
