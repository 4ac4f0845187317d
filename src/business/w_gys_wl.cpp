/*
 * Fits the common document window w_wl to dealings with suppliers: purchases, gifts, returns and
 * other items, each described by a row of supplier_kinds. The constructor names the tables,
 * columns and texts the base works with. Edits in the header fill in the supplier's data and look
 * for a purchase already entered under the same number, whose notice is kept in i_s_same for
 * of_remarks. On completion of a stored purchase, wf_oper first has old prices forgotten and then
 * leaves the rest to the base.
 */
#include "business/w_gys_wl.h"

#include "platform/value/convert.h"
#include "services/messages.h"
#include "vantor/n_cst_spec.h"

// The direction is 1 where goods come in, -1 where they go out and 0 for other dealings. Gifts
// name no payment window and hide the pay button. The header and captions texts set properties of
// columns, so a name in them must match the data object's.
const wl_kind supplier_kinds[4] = {
    {.window = "w_gys_wl_jhd",
     .code = "JHD",
     .title = "进货开单",
     .form = "商品进货收货单",
     .lines = "d_jhd_detail",
     .direction = 1,
     .payment = "w_kx_jhk",
     .privilege = "m_jxc_main.m_业务管理.m_付款登记",
     .header = "p_sprkd_fktj.visible=1 p_sprkd_fktj_t.visible=1"},
    {.window = "w_gys_wl_jzp",
     .code = "JZP",
     .title = "赠品进货",
     .form = "商品赠品收货单",
     .lines = "d_jhd_detail",
     .direction = 1,
     .header = "b_pay.visible=0",
     .captions = "p_sprkddetail_sltotal_t.text='赠品数' p_sprkddetail_spjj.visible=0 p_sprkddetail_zk.visible=0"
                 " zhje.visible=0 p_spxxb_slv.visible=0 compute_1.visible=0 compute_5.visible=0 compute_5_t.visible=0"
                 " compute_6.visible=0 compute_6_t.visible=0 compute_7.visible=0 compute_7_t.visible=0"},
    {.window = "w_gys_wl_jth",
     .code = "JTH",
     .title = "退货给供应商",
     .form = "商品退货提货单",
     .lines = "d_jhd_detail",
     .direction = -1,
     .payment = "w_kx_jtk",
     .privilege = "m_jxc_main.m_业务管理.m_退货给供应商收款",
     .captions = "p_sprkddetail_sltotal_t.text='退货数' p_sprkddetail_shtotal_t.text='实退数'"
                 " p_sprkddetail_spjj_t.text='出仓价' p_sprkddetail_ckcode_t.text='出库仓库'"},
    {.window = "w_gys_wl_jod",
     .code = "JOD",
     .title = "供应商其他往来",
     .form = "",
     .lines = "d_jhd_other",
     .direction = 0,
     .payment = "w_kx_jok",
     .privilege = "m_jxc_main.m_进货.m_供应商其他往来付款",
     .header = "p_sprkd_dhrq.visible=0 p_sprkd_dhrq_t.visible=0"},
};

// --- header -----------------------------------------------------------------------------

int w_gys_wl::header::pfc_afterinsertrow(int row)
{
    wl_header::pfc_afterinsertrow(row);
    setitem(row, "p_sprkd_opname", gnv_logininf.of_getusername());
    setitem(row, "p_sprkd_opcode", gnv_logininf.of_getuserid().toInt());
    setitem(row, "p_sprkd_optime", gnv_logininf.of_getworkdate());
    setitem(row, "p_sprkd_dhrq", gnv_logininf.of_getworkdate());
    // The code must be the one in i_s_where, or the stored document would not match this window's
    // own condition.
    return setitem(row, "p_sprkd_rkfplx", owner<w_gys_wl>().i_kind.code);
}

int w_gys_wl::header::pfc_itemchanged(int row, const QString &column, const QString &data)
{
    wl_header::pfc_itemchanged(row, column, data);
    if (column != "p_sprkd_khcode")
        return 0;
    for (const QString each : {"khdz", "khlxr", "khlxdh", "khcz"})
        setitem(row, "p_khxxb_" + each, of_getdddwitemstringex(data, column, each));
    if (owner<w_gys_wl>().i_kind.code != "JHD")
        return 0;
    Value term = 0;
    const SqlError failed = sqlca.read("select sktj from p_khxxb where khcode = :khcode", {data.toInt()}, {&term});
    // After a failed read the term becomes null, so the previous supplier's term does not stay in
    // the document.
    setitem(row, "p_sprkd_fktj", failed ? Value() : term);
    return failed ? f_msgerr(failed.text) : 0;
}

int w_gys_wl::header::pfc_after_itemchanged(const QString &column, int row)
{
    wl_header::pfc_after_itemchanged(column, row);
    // Either column can make or end a match, so a change to either repeats the search.
    if (column == "p_sprkd_khcode" || column == "p_sprkd_lhfph")
        owner<w_gys_wl>().of_findsame();
    return 0;
}

int w_gys_wl::header::rowfocuschanged(int row)
{
    owner<w_gys_wl>().i_s_same.clear(); // it belongs to the previous document
    return wl_header::rowfocuschanged(row);
}

// --- lines ------------------------------------------------------------------------------

int w_gys_wl::lines::itemchanged(int row, const Item &dwo, const QString &data)
{
    // This has to be taken before the base handles the edit, while the row still has the old
    // package size. With 12 to a box, 2 boxes and 3 single pieces give 27.
    i_former = getitem(row, "p_spxxb_spbzs") * getitem(row, "p_sprkddetail_zjsl") + getitem(row, "p_sprkddetail_sjsl");
    return wl_lines::itemchanged(row, dwo, data);
}

Value w_gys_wl::lines::of_stockchange(int row, const QString &column) const
{
    // Once spdm has changed, the row holds the new product's package size and the old quantity can
    // no longer be worked out from it.
    return column == "spdm" ? i_former : wl_lines::of_stockchange(row, column);
}

// --- window -----------------------------------------------------------------------------

w_gys_wl::w_gys_wl(const wl_kind &kind) : w_wl(kind, {.main = make<header>, .detail = make<lines>})
{
    i_s_no_tablename = "p_sprkd";
    i_s_main_no_fieldname = "p_sprkd_fplsh";
    i_s_main_stat_fieldname = "p_sprkd_stat";
    i_s_main_date_fieldname = "p_sprkd_dhrq";
    // Keeps the window to documents of its own kind, since all kinds share p_sprkd.
    i_s_where = QString(" rkfplx = '%1' ").arg(kind.code);
    i_s_picker = "w_jhd_sel";
    i_partner_cols = QStringList{"p_sprkd_khcode", "p_sprkd_fktj"};
    for (const QString column : {"khdz", "khlxr", "khlxdh", "khcz"})
        i_partner_cols.append("p_khxxb_" + column);
    i_s_party = "p_sprkd_khcode";
    i_s_noparty = "请指定供货商!";
    i_s_nodepot = "进货明细数据第 %1 行没有指定收货仓库!";

    dw_main.setdataobject("d_jhd_main");
    dw_main.i_s_autouniquefiltercol = "p_sprkd_khcode";

    i_s_line_table = "p_sprkddetail_";
    i_s_scan_quantity = "zjsl"; // goods come by the box
    i_s_price = "p_sprkddetail_spjj";
    i_s_line_key = "p_sprkddetail_spcode";
    // Documents without goods have no quantities, so their price column takes that place.
    i_s_line_qty = of_hasgoods() ? "p_sprkddetail_sltotal,p_sprkddetail_shtotal" : i_s_price;
    dw_detail.i_s_main_link_col_name = "p_sprkd_fplsh";
    dw_detail.i_s_detail_link_col_name = "p_sprkddetail_fplsh";
    dw_detail.i_s_fillrownumcol = "p_sprkddetail_detailid";
    i_product_cols += {{"spcode", i_s_line_key}, {"txm", "p_spxxb_txm"}, {"slv", "p_spxxb_slv"}};
    uo_print_manager.lefttitle2 = R"("供应商："+[供应商])";
    if (of_hasgoods()) {
        uo_print_manager.maintitle = quoted(gnv_logininf.of_getconame() + kind.form);
        uo_print_manager.righttitle1 = R"("日期："+[到货日期])";
        i_product_cols.append({"dj", i_s_price});
        st_main_inf.settext(of_isreturn() ? "退货商品明细" : "进货商品明细");
    }
}

void w_gys_wl::of_findsame()
{
    const Value supplier = dw_main.getitem(dw_main.getrow(), i_s_party),
                number = dw_main.getitem(dw_main.getrow(), "p_sprkd_lhfph");
    // Clearing first means that a missing supplier or number, or another kind of document, leaves
    // no old notice behind.
    i_s_same.clear();
    if (i_kind.code == "JHD" && !supplier.isnull() && !number.text().trimmed().isEmpty()) {
        // The comparison ignores case and leaves out the document itself, which would otherwise
        // find itself once stored. Since max answers a row even without a match, an empty text
        // here means that there is none.
        const Reading<QString> same = sqlca.readone<QString>(
            "select max(fplsh) from p_sprkd where khcode = ? and rkfplx = 'JHD' and upper(lhfph) = upper(?)"
            " and fplsh <> ?",
            {supplier, number, i_s_no});
        // A failed search is told in the same notice instead of a box, with its line breaks folded
        // into spaces.
        if (same.failed())
            i_s_same = same.error().text.simplified();
        else if (!same->isEmpty())
            i_s_same = "这个供应商的 " + number.text() + " 已经录过：" + *same;
    }
    static_cast<lines &>(dw_detail).of_shownotice(false);
}

// Some cents off are just rounding.
QStringList w_gys_wl::of_remarks() const
{
    QStringList remarks(i_s_same), discounted;
    // The kind and the lock are part of the loop's condition, so other kinds and locked documents
    // list no lines.
    for (int row = 1; row <= dw_detail.rowcount() && i_kind.code == "JHD" && !of_islocked(); row++) {
        const line_numbers line = of_numbers(row);
        const Decimal amount = line.zhje.number(), quantity = line.quantity().number();
        // Only a discount above one percent of the amount counts: for an amount of 400, 5 is
        // listed and 3 is not. The price shown is the one to type instead, so 400 for 50 pieces
        // gives 8. A quantity of 0 is left out, as nothing can be divided by it.
        if (line.zk.number().abs() * 100 > amount.abs() && quantity != 0)
            discounted.append(QString("第 %1 行 %2").arg(row).arg(quotient(amount, quantity)->rounded(4).text()));
    }
    if (!discounted.isEmpty())
        remarks.append("成本按单价算，不减折扣，要减的请改单价：" + discounted.join("，"));
    return remarks;
}

int w_gys_wl::pfc_btn_query_click()
{
    return of_ask_save("提示", "修改的数据没有保存，是否需要保存?") ? w_wl::pfc_btn_query_click() : 0;
}

Reading<QList<Value>> w_gys_wl::of_usualprices() const
{
    QList<Value> prices, unlisted; // products without 单价: they have a new price each day
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        // One entry is added for each row, even a null one, so that row n stays at index n - 1 for
        // the second loop.
        prices.append(dw_detail.lookup("p_spxxb_spdm", dw_detail.getitem(row, "p_spxxb_spdm"), "dj"));
        if (prices.last().isnull())
            unlisted.append(dw_detail.getitem(row, i_s_line_key));
    }
    const Reading<QHash<qint64, Value>> last = of_lastprices(unlisted);
    if (last.failed())
        return last.error();
    // Fills only the gaps; a product without a last price stays null.
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        if (prices[row - 1].isnull())
            prices[row - 1] = last->value(dw_detail.getitem(row, i_s_line_key).whole64());
    return prices;
}

n_cst_spec::movement w_gys_wl::of_movement(int row) const
{
    n_cst_spec::movement goods = w_wl::of_movement(row);
    // Only purchases get a price here, and wf_oper reads it only after its check for that kind.
    if (i_kind.code == "JHD")
        goods.price = dw_detail.getitem(row, i_s_price).number();
    return goods;
}

QString w_gys_wl::wf_oper()
{
    // Other kinds, documents not yet stored and cancellations have no prices to forget and go
    // straight to the base.
    if (i_kind.code != "JHD" || !isstored() || ibcancel)
        return w_wl::wf_oper();

    // The purchase may have been completed before, at other prices.
    const auto heldback = gnv_spec.of_countedlater(dw_main.getitem(dw_main.getrow(), i_s_main_date_fieldname));
    if (heldback.failed())
        return heldback.error().text;
    QList<Value> products;
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        const auto &[warehouse, product, quantity, price] = of_movement(row);
        // Takes only lines that bring in goods for money: 10 at 5 counts, -2 at 5 or a price of 0
        // does not. Products that of_countedlater names for the same warehouse are left out too.
        if (*price * quantity.number() > 0 && !heldback->contains({warehouse.whole64(), product.whole64()}))
            products.append(product);
    }
    // The old prices have to go before the base completes the document; if that fails, the base is
    // not called and the error is answered.
    const QString error = gnv_spec.of_forget_price(i_s_no, products);
    return error.isEmpty() ? w_wl::wf_oper() : error;
}
