#include "depot/w_sppd.h"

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
    return window.of_takestock();
}

int w_sppd::header::pfc_after_itemchanged(const QString &column, int row)
{
    depot_header::pfc_after_itemchanged(column, row);
    if (column == "ckcode")
        owner<w_sppd>().wf_refresh_total(0);
    return 0;
}

int w_sppd::lines::retrieveend(int rowcount)
{
    const int answer = depot_lines::retrieveend(rowcount);
    auto &window = owner<w_sppd>();
    if (!window.of_islocked() && window.of_takestock())
        window.wf_refresh_total(0);
    return answer;
}

// --- window -----------------------------------------------------------------------------

w_sppd::w_sppd(const QString &type) : w_depot(kind, {.main = make<header>, .detail = make<lines>}), i_s_pdtype(type)
{
    i_s_where = QString("pdtype = '%1'").arg(type);
    i_b_uncounted = true;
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

// --- the books --------------------------------------------------------------------------

QString w_sppd::of_readstock()
{
    i_stock.clear();
    const SqlError failed = sqlca.readrows("select ckcode, spcode, sltotal from p_spkcb", {}, [&](const Value *v) {
        i_stock.insert({v[0].whole64(), v[1].whole64()}, v[2].number());
    });
    return failed ? "取库存数据出错!\r\n\r\n" + failed.text : QString();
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

Decimal w_sppd::of_stock(int row) const
{
    return i_stock.value({of_header("ckcode").whole64(), dw_detail.getitem(row, i_s_line_key).whole64()});
}

void w_sppd::wf_refresh_total(int alrow)
{
    if (alrow < 0 || alrow > dw_detail.rowcount() || of_header("ckcode").isnull())
        return;
    for (int row = alrow ? alrow : 1; row <= (alrow ? alrow : dw_detail.rowcount()); row++) {
        if (dw_detail.getitemstatus(row, 0, Primary) == New)
            continue; // nobody has used it
        const Decimal booked = i_s_pdtype == i_s_qcpd ? 0 : of_stock(row);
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
    return dw_detail.rowcount() ? of_twice(i_s_line_key) : of_refuselines({}, "没有指定盘点商品!");
}

QString w_sppd::wf_oper()
{
    // Others may have sold since the lines were written; now nobody can.
    const auto shown = i_stock;
    QString error = of_readstock();
    if (error.isEmpty())
        wf_refresh_total(0);
    for (int row = 1; row <= dw_detail.rowcount() && error.isEmpty(); row++)
        if (const Value counted = dw_detail.getitem(row, "p_sppddetail_pdtotal"); !counted.isnull())
            error = of_post(of_header("ckcode"), row, counted, true);
    if (error.isEmpty())
        error = of_readstock();

    // Movements behind the day of the count are in today's books, but were not there to be counted.
    for (int row = 1; row <= dw_detail.rowcount() && error.isEmpty() && i_s_pdtype != i_s_qcpd; row++)
        if (const Value counted = dw_detail.getitem(row, "p_sppddetail_pdtotal"); !counted.isnull()) {
            const Value change = of_stock(row) - dw_detail.getitem(row, "p_sppddetail_zctotal");
            dw_detail.setitem(row, "p_sppddetail_zctotal", counted - change);
        }
    i_stock = shown; // the posting may still be taken back
    return error;
}

// --- printing ---------------------------------------------------------------------------

int w_sppd::pfc_before_print()
{
    // Whoever goes counting with the sheet shall not know what the books expect.
    const bool counted =
        dw_detail.find("not isnull(p_sppddetail_zjsl) or not isnull(p_sppddetail_sjsl)", 1, dw_detail.rowcount()) > 0;
    uo_print_manager.i_s_hidecols = counted ? "" : "p_sppddetail_zctotal";
    uo_print_manager.maintitle = quoted(gnv_logininf.of_getconame() + "商品盘点单");
    uo_print_manager.lefttitle1 = of_title("单 据 号：", "fplsh");
    uo_print_manager.lefttitle2 = of_title("盘点时间：", "pdtime");
    uo_print_manager.righttitle2 = of_title("盘点仓库：", "ckcode");
    uo_print_manager.lefttitle3 = of_title("备    注：", "remark");
    return 0;
}
