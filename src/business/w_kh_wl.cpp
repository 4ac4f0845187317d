/*
 * Fits the common document window w_wl to dealings with customers: sales, gifts, returns and other
 * items. A new customer or product marks lines in i_unpriced; of_fetchprices then reads the
 * customer's item list and promotions, and of_setprice writes the result into each line. Marks
 * stay after a failed read, so wf_catchup can try again. Terms are remembered by row id, so
 * of_remarks can tell which ones a new customer has replaced. Saving checks the credit in
 * pfc_validate, and wf_oper notes the cost prices once the base has completed the document.
 */
#include "business/w_kh_wl.h"

#include "masterfile/records.h"
#include "platform/value/convert.h"
#include "platform/value/format.h"
#include "services/messages.h"
#include "uibase/data/n_custom_message.h"
#include "vantor/n_cst_spec.h"

// Sales and gifts take goods out, returns bring them in, and other dealings have direction 0. An
// empty payment, as for gifts, also keeps of_remarks from telling about recalculated prices. The
// visible settings in the header text matter beyond looks: of_customer fills the term and the
// handler only where they are shown.
const wl_kind customer_kinds[4] = {
    {.window = "w_kh_wl_xsd",
     .code = "XSD",
     .title = "销售开单",
     .form = "商品销售送货单",
     .lines = "d_xsd_detail",
     .direction = -1,
     .payment = "w_kx_xsk",
     .privilege = "m_jxc_main.m_业务管理.m_销售款项",
     .header = "p_spxs_fktj.visible=1 p_spxs_fktj_t.visible=1 p_spxs_handler.visible=1 p_spxs_handler_t.visible=1"},
    {.window = "w_kh_wl_xzp",
     .code = "XZP",
     .title = "赠品销售",
     .form = "商品销售赠品送货单",
     .lines = "d_xsd_detail",
     .direction = -1,
     .header = "b_pay.visible=0",
     .captions = "p_spxsdetail_sltotal_t.text='赠品数' p_spxsdetail_price.visible=0 p_spxsdetail_zk.visible=0"
                 " zhje.visible=0 p_spxxb_slv.visible=0 compute_1.visible=0 compute_5.visible=0 compute_5_t.visible=0"
                 " compute_6.visible=0 compute_6_t.visible=0 compute_9.visible=0 compute_9_t.visible=0"},
    {.window = "w_kh_wl_xth",
     .code = "XTH",
     .title = "客户退货",
     .form = "商品退货收货单",
     .lines = "d_xsd_detail",
     .direction = 1,
     .payment = "w_kx_xtk",
     .privilege = "m_jxc_main.m_业务管理.m_客户退货付款",
     .header = "p_spxs_handler.visible=1 p_spxs_handler_t.visible=1",
     .captions = "p_spxsdetail_sltotal_t.text='退货数' p_spxsdetail_shtotal_t.text='实退数'"
                 " p_spxsdetail_price_t.text='进仓价' p_spxsdetail_ckcode_t.text='入库仓库'"},
    {.window = "w_kh_wl_xod",
     .code = "XOD",
     .title = "其他往来",
     .form = "客户往来",
     .lines = "d_xsd_other",
     .direction = 0,
     .payment = "w_kx_xok",
     .privilege = "m_jxc_main.m_客户.m_客户其他往来款项",
     .header = "shsj.visible=0 shsj_t.visible=0"},
};

w_kh_wl::w_kh_wl(const wl_kind &kind) : w_wl(kind, {.main = make<header>, .detail = make<lines>})
{
    i_s_no_tablename = "p_spxs";
    i_s_no_fieldnameex = "orderform";
    // All kinds share p_spxs; this keeps the window to its own, and a new row gets the same code
    // in saletype.
    i_s_where = QString(" saletype = '%1' ").arg(kind.code);
    i_s_main_date_fieldname = "shsj";
    i_s_party = "khcode";
    i_s_line_table = "p_spxsdetail_";
    i_s_line_key = "p_spxsdetail_spcode";
    i_s_price = "p_spxsdetail_price";
    // Documents without goods have typed amounts instead of quantities, so the price column stands
    // in.
    i_s_line_qty = of_hasgoods() ? "p_spxsdetail_sltotal,p_spxsdetail_shtotal" : i_s_price;
    i_s_picker = "w_xsd_sel";
    i_partner_cols = QStringList{"khcode", "p_khxxb_khdz", "p_spxs_fktj", "p_spxs_handler"};
    i_s_nodepot = "销售明细数据第 %1 行没有指定出货仓库!";
    // Each pair leads from a column of the product to a column of the line. of_pricenew empties
    // the second ones when a product has to be taken out again, so a column added here is cleared
    // there too.
    i_product_cols +=
        {{"spcode", i_s_line_key}, {"txm", "p_khspxx_khsptxm"}, {"pfj", "p_spxxb_pfj"}, {"slv", "p_spxxb_slv"}};

    dw_main.setdataobject("d_xsd_main");
    dw_main.i_s_autouniquefiltercol = "khcode,p_spxs_handler";
    dw_detail.i_s_main_link_col_name = "fplsh";
    dw_detail.i_s_detail_link_col_name = "p_spxsdetail_fplsh";
    dw_detail.i_s_fillrownumcol = "p_spxsdetail_detailid";

    uo_print_manager.maintitle = quoted(kind.form);
    uo_print_manager.lefttitle2 = R"("客户："+[客户])";
    uo_print_manager.i_s_hidecols = "p_spxsdetail_ckcode";
    if (kind.code == "XSD")
        uo_print_manager.i_i_summary_height = 200;
    st_main_inf.settextcolor(32768); // green
    if (of_hasgoods()) {
        st_main_inf.settext("商品明细");
        uo_print_manager.righttitle1 = R"("日期："+[送货日期])";
        uo_print_manager.i_s_hidecolsifnull = "p_khspxx_khspcode";
    }
}

static int tellfailure(const QString &error)
{
    // An empty text means success throughout this window; it shows no box and answers 0, so
    // callers can pass on a result unchecked.
    return error.isEmpty() ? 0 : f_msgerr("取得该客户的信息出现错误\r\n" + error);
}

// --- header -----------------------------------------------------------------------------

int w_kh_wl::header::pfc_afterinsertrow(int row)
{
    wl_header::pfc_afterinsertrow(row);
    const QDate day = gnv_logininf.of_getworkdate();
    setitem(row, "optime", day);
    setitem(row, "shsj", day);
    // Must equal the code in i_s_where, or the stored document would not match this window's
    // condition.
    return setitem(row, "saletype", owner<w_kh_wl>().i_kind.code);
}

int w_kh_wl::header::pfc_itemchanged(int row, const QString &column, const QString &data)
{
    wl_header::pfc_itemchanged(row, column, data);
    if (column != "khcode")
        return f_trimcode(*this, row, {"orderform"}, column, data);
    // An emptied field becomes null, not customer 0.
    return owner<w_kh_wl>().of_customer(row, data.isEmpty() ? Value() : Value(data.toLongLong()));
}

int w_kh_wl::header::rowfocuschanged(int row)
{
    auto &window = owner<w_kh_wl>();
    window.i_unpriced.clear(); // they belong to the previous document
    window.i_proposed.clear();
    window.i_agreed.clear();
    window.i_lastprices.clear();
    // Moving to another document does not pass through of_customer, so its customer's item list is
    // read here. That also sets i_l_khcode, after which entering the same customer again counts as
    // no change and leaves the stored prices alone.
    if (row > 0 && window.of_hasgoods())
        tellfailure(window.wf_get_khspxx(getitem(row, "khcode")));
    return wl_header::rowfocuschanged(row); // after i_l_khcode is set, since it shows the customer's last price
}

int w_kh_wl::of_customer(int row, const Value &customer)
{
    // Comes before the check below, so that documents without goods get the address too.
    dw_main.setitem(row, "p_khxxb_khdz", dw_main.lookup("khcode", customer, "khdz"));
    if (!of_hasgoods() || identical(customer, i_l_khcode)) // called twice for each edit
        return 0;

    // Before repricing, keeps the terms that differ from the last proposal, either typed or stored
    // with the document. If 12 was proposed and 11.5 typed, 11.5 is kept; a line still at 12 adds
    // nothing. An earlier entry then stays, so after two changes of customer the user still sees
    // the terms first agreed on.
    for (int line = 1; line <= dw_detail.rowcount(); line++) {
        const qint64 id = dw_detail.getrowidfromrow(line);
        if (const QString terms = of_terms(line); terms != i_proposed.value(id))
            i_agreed.insert(id, terms);
    }
    // The new customer has to be set before the refresh, whose queries use it. The last prices
    // belong to the former customer, and the cleared flag makes of_fetchprices read the item list
    // again.
    i_l_khcode = customer;
    i_lastprices.clear();
    i_b_listread = false;
    QString error = wf_refresh_khspxx(0);
    static_cast<lines &>(dw_detail).of_forgetdropped(); // i_agreed has them
    static_cast<lines &>(dw_detail).of_shownotice();
    Value term, handler; // null if they cannot be read: never the previous customer's
    // This is read even if the prices failed, and its error then takes the place of the earlier
    // one, so the user gets a single box.
    if (const SqlError failed =
            sqlca.read("select sktj, handler from p_khxxb where khcode = ?", {customer}, {&term, &handler}))
        error = failed.text;
    const std::pair<QString, Value> taken[] = {{"p_spxs_fktj", term}, {"p_spxs_handler", handler}};
    // A column that this kind of document hides is not filled, since the user could not see what
    // was put there.
    for (const auto &[column, value] : taken)
        if (dw_main.describe(column + ".visible") == "1")
            dw_main.setitem(row, column, value);

    return tellfailure(error);
}

// --- prices -----------------------------------------------------------------------------

QString w_kh_wl::wf_get_khspxx(const Value &alkhcode)
{
    // The customer is set and the old list dropped before the read. If it fails, no prices of
    // another customer remain, and the cleared flag makes the next of_fetchprices try again.
    i_l_khcode = alkhcode;
    i_khspxx.clear();
    const SqlError failed = sqlca.readrows("select spcode, khspcode, khsptxm, dj from p_khspxx where khcode = ?",
                                           {alkhcode}, [&](const Value *row) {
                                               i_khspxx.insert(row[0].whole64(), {row[1], row[2], row[3]});
                                           });
    i_b_listread = !failed;
    return failed.text;
}

void w_kh_wl::of_activated()
{
    w_wl::of_activated();
    // The item list may have been changed in another window meanwhile, so it is read afresh when a
    // price is next needed. Lines already priced keep their prices; wf_catchup only sees to those
    // still marked.
    i_b_listread = false;
    wf_catchup();
}

// The price of each product in the newest promotion for the customer that has one and is valid on the work date.
Reading<QHash<qint64, Value>> w_kh_wl::of_promotions(const QList<Value> &products) const
{
    QHash<qint64, Value> prices;
    // Gifts have no price to promote, and without products there is nothing to ask for.
    if (products.isEmpty() || i_kind.code == "XZP")
        return prices;
    // For each product the inner query takes the highest document number among the customer's
    // promotions that have a price for it and include the work date. If documents 7 and 9 both do,
    // 9 counts, even if 7 is cheaper. The outer max leaves one price when the product is listed
    // there twice. Comparing by date alone keeps the last day valid whatever time is stored with
    // it.
    if (const SqlError failed =
            sqlca.readrows("select spcode, max(cxj) from p_cx_kh_detail d where spcode in (:products) and fplsh = ("
                           "select max(m.fplsh) from p_cx_kh m join p_cx_kh_detail e on e.fplsh = m.fplsh"
                           " where m.khcode = :khcode and e.spcode = d.spcode and e.cxj is not null"
                           " and :day between date(m.beginrq) and date(m.endrq)) group by spcode",
                           {products, i_l_khcode, gnv_logininf.of_getworkdate()},
                           [&](const Value *row) { prices.insert(row[0].whole64(), row[1]); }))
        return failed;
    return prices;
}

QString w_kh_wl::wf_refresh_khspxx(int alrow)
{
    // With 0 all lines that have a product are marked, otherwise just the given one. For 5 rows, 0
    // runs from 1 to 5 and 3 runs from 3 to 3; a row beyond the end marks nothing.
    const int last = alrow ? std::min(alrow, dw_detail.rowcount()) : dw_detail.rowcount();
    for (int row = std::max(alrow, 1); row <= last; row++)
        if (alrow || !dw_detail.getitem(row, i_s_line_key).isnull())
            i_unpriced.insert(dw_detail.getrowidfromrow(row));
    // Also prices lines left marked by an earlier failure, not just those marked here.
    return of_fetchprices();
}

QString w_kh_wl::of_fetchprices()
{
    // A list already read for this customer is used again; otherwise a failure ends here with the
    // lines still marked.
    if (!i_b_listread)
        if (const QString error = wf_get_khspxx(i_l_khcode); !error.isEmpty())
            return error;

    QList<int> rows;
    QList<Value> products;
    // Goes through the rows instead of the marks, so ids of deleted lines are passed over. The two
    // lists run in parallel.
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        if (i_unpriced.contains(dw_detail.getrowidfromrow(row))) {
            rows.append(row);
            products.append(dw_detail.getitem(row, i_s_line_key));
        }
    const Reading<QHash<qint64, Value>> promotions = of_promotions(products);
    if (promotions.failed())
        return promotions.error().text;
    // The marks go only after both reads have succeeded; the returns above keep them for
    // wf_catchup.
    i_unpriced.clear();
    for (qsizetype i = 0; i < rows.size(); i++)
        of_setprice(rows[i], promotions->value(products[i].whole64()));
    return {};
}

// The query runs only if the base has caught up and lines are waiting. A failure is shown to the
// user and makes the answer false.
bool w_kh_wl::wf_catchup() { return w_wl::wf_catchup() && (i_unpriced.isEmpty() || !tellfailure(of_fetchprices())); }

// Without a promotion: from the customer's item list, which may have only the customer's code, or the wholesale price.
Value w_kh_wl::of_listprice(int row) const
{
    // A product that is not in the list gives an entry with a null price, just like one listed
    // only with its code, and both fall back to the wholesale price.
    const Value agreed = i_khspxx.value(dw_detail.getitem(row, i_s_line_key).whole64()).dj;
    return agreed.isnull() ? dw_detail.getitem(row, "p_spxxb_pfj") : agreed;
}

Reading<QList<Value>> w_kh_wl::of_usualprices() const
{
    QList<Value> prices, promoted, unlisted; // the last two are products
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        const Value product = dw_detail.getitem(row, i_s_line_key);
        prices.append(of_listprice(row));
        // The flag 2 is what of_setprice writes for a promotion, so only such lines have their
        // promotions looked up again.
        if (dw_detail.getitem(row, "p_spxsdetail_khflag") == 2)
            promoted.append(product);
        else if (prices.last().isnull())
            unlisted.append(product);
    }
    const Reading<QHash<qint64, Value>> last = of_lastprices(unlisted);
    if (last.failed())
        return last.error();
    // Costs are read only if the last prices are fewer than the lines asked for. This is also so
    // when one product is on two lines, which costs a query but changes no price.
    const bool isnew = last->size() < unlisted.size(); // some were never sold
    const auto costs = isnew ? gnv_spec.of_getspprices(unlisted) : QHash<qint64, Decimal>();
    if (costs.failed())
        return costs.error();
    const Reading<QHash<qint64, Value>> promotions = of_promotions(promoted);
    if (promotions.failed())
        return promotions.error();
    // The order of preference is promotion, list or wholesale price, last price, cost. With a
    // promotion at 8 and a list price of 10, the usual price is 8; the last price and the cost
    // count only where the list price is null.
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        if (const qint64 product = dw_detail.getitem(row, i_s_line_key).whole64(); promotions->contains(product))
            prices[row - 1] = promotions->value(product);
        else if (prices[row - 1].isnull())
            prices[row - 1] = last->value(product, costs->value(product));
    return prices;
}

void w_kh_wl::of_setprice(int row, const Value &promotion)
{
    const auto item = i_khspxx.constFind(dw_detail.getitem(row, i_s_line_key).whole64());
    // Being listed and having an agreed price are kept apart: an entry without a price still
    // supplies the customer's own code and bar code.
    const bool listed = item != i_khspxx.constEnd();
    const bool agreed = listed && !item->dj.isnull();
    const Value price = promotion.isnull() ? of_listprice(row) : promotion;
    // 2 stands for a promotion, 1 for a price from the customer's list and 0 for the wholesale
    // price; of_usualprices relies on the 2.
    dw_detail.setitem(row, "p_spxsdetail_khflag", !promotion.isnull() ? 2 : int(agreed));
    dw_detail.setitem(row, "p_khspxx_khspcode", listed ? item->khspcode : Value());
    // Without an entry in the customer's list the product's own bar code is used, so none from the
    // previous customer remains.
    dw_detail.setitem(row, "p_khspxx_khsptxm",
                      listed ? item->khsptxm
                             : dw_detail.lookup("p_spxxb_spdm", dw_detail.getitem(row, "p_spxxb_spdm"), "txm"));
    if (!of_hasgoods()) // its amounts are typed
        return;
    dw_detail.setitem(row, i_s_price, price);
    // Called by hand because the price was set by the program, not typed. It also takes the line
    // out of i_unpriced.
    dw_detail.pfc_after_itemchanged(i_s_price, row); // the amount follows
    // Has to follow the step above, so that the recorded terms are those the line ends up with;
    // of_customer compares against them later.
    i_proposed.insert(dw_detail.getrowidfromrow(row), of_terms(row));
    if (row == dw_detail.getrow())
        wf_showkcinf(row);
}

// The price, and the discount where there is one.
QString w_kh_wl::of_terms(int row) const
{
    // The terms are compared as text, so whatever is to be compared must come from here. A price
    // of 12 with a discount of 5 gives "12 折扣 5", without a discount just "12".
    const Value discount = dw_detail.getitem(row, of_linecol("zk"));
    return dw_detail.getitem(row, i_s_price).text() +
        (discount.number() == Decimal(0) ? QString() : " 折扣 " + discount.text());
}

// Changing the customer replaces prices already agreed on; without this text the user may not notice. A return proposes
// today's price.
QStringList w_kh_wl::of_remarks() const
{
    QStringList remarks, paid, lost;
    // For unlocked returns only. i_lastprices is filled by of_stockinfo, so a product whose
    // information has not been shown yet is passed over, as is one without an earlier sale.
    for (int row = 1; row <= dw_detail.rowcount() && of_isreturn() && !of_islocked(); row++)
        if (const Value last = i_lastprices.value(dw_detail.getitem(row, i_s_line_key).whole64());
            !last.isnull() && !(last == dw_detail.getitem(row, i_s_price)))
            paid.append(QString("第 %1 行 %2").arg(row).arg(last.text()));
    if (!paid.isEmpty())
        remarks.append("上次卖给这个客户的单价不同：" + paid.join("，"));
    // A line drops out as soon as its terms equal the agreed ones again, for instance when the
    // user types the old price back in.
    for (int row = 1; row <= dw_detail.rowcount() && !i_agreed.isEmpty(); row++)
        if (const QString agreed = i_agreed.value(dw_detail.getrowidfromrow(row));
            !agreed.isEmpty() && agreed != of_terms(row))
            lost.append(QString("第 %1 行 %2").arg(row).arg(agreed));
    if (!lost.isEmpty() && !i_kind.payment.isEmpty()) // gifts show no prices
        remarks.append("价格已按客户重算，原来是：" + lost.join("，"));
    return remarks;
}

// Prices a line that has just got its product. If the price cannot be read, the product is removed again: otherwise it
// would be sold free, or at the previous product's price.
QString w_kh_wl::of_pricenew(int row)
{
    i_agreed.remove(dw_detail.getrowidfromrow(row)); // agreed for the previous product
    const QString error = wf_refresh_khspxx(row);
    if (!error.isEmpty()) {
        // Takes out the product and all that was copied from it, including the wholesale price.
        dw_detail.setitem(row, "p_spxxb_spdm", Value());
        for (const auto &[from, to] : std::as_const(i_product_cols))
            dw_detail.setitem(row, to, Value());
        // With those columns empty there is no list price either, so this clears the price and the
        // customer's codes. For goods it also unmarks the line, and wf_catchup does not try to
        // price an empty one.
        of_setprice(row, {});
    }
    return error;
}

// --- lines ------------------------------------------------------------------------------

int w_kh_wl::lines::pfc_version_control()
{
    wl_lines::pfc_version_control();
    const struct {
        QString kind, parameter, protect;
    } rules[] = {
        {"XSD", gnv_spec.sp_xs_price, "p_spxsdetail_price.protect=1"},
        {"XSD", gnv_spec.sp_xs_zk, "p_spxsdetail_zk.protect=1 zhje.protect=1"},
        {"XTH", gnv_spec.sp_xt_price, "p_spxsdetail_price.protect=1"},
        {"XTH", gnv_spec.sp_xt_zk, "p_spxsdetail_zk.protect=1 zhje.protect=1"},
    };
    QString error;
    for (const auto &rule : rules) {
        if (rule.kind != owner<w_kh_wl>().i_kind.code)
            continue;
        const Reading<bool> allowed = gnv_spec.of_parm_on(rule.parameter);
        if (allowed.failed())
            error = allowed.error().text;
        // A parameter that cannot be read counts as off, so a failed read locks columns instead of
        // opening them.
        if (allowed.failed() || !*allowed)
            modify(rule.protect);
    }
    if (!error.isEmpty())
        post(this, [error] { f_msgerr(error); }); // once the window is open
    return 0;
}

int w_kh_wl::lines::pfc_retrieve1(const Value &link)
{
    const u_dw &main = owner<w_kh_wl>().dw_main;
    // The lines depend on the customer as well as on the document number, so the right row of
    // dw_main must be current before they are read.
    return retrieve({link, main.getitem(main.getrow(), "khcode")});
}

int w_kh_wl::lines::pfc_after_itemchanged(const QString &column, int row)
{
    wl_lines::pfc_after_itemchanged(column, row);
    auto &window = owner<w_kh_wl>();
    // A line whose price was just typed or set no longer waits for one; left marked, it would have
    // the typed price overwritten by the next of_fetchprices.
    if (column == window.i_s_price)
        window.i_unpriced.remove(getrowidfromrow(row));
    // A new product makes the old price meaningless, so the line is priced at once. Setting the
    // price calls this method again, but with the price column, so it does not loop.
    if (column == "p_spxxb_spdm" && window.of_hasgoods())
        tellfailure(window.of_pricenew(row));
    return 0;
}

int w_kh_wl::lines::rowfocuschanged(int row)
{
    wl_lines::rowfocuschanged(row);
    owner<w_kh_wl>().wf_showkcinf(row);
    return 0;
}

void w_kh_wl::wf_showkcinf(int alrow)
{
    if (!of_hasgoods())
        return;
    const QString title = of_isreturn() ? "退货 " : "";
    // Row 0, which means no current line, is treated like a line without a product and gets the
    // general heading.
    const Value product = alrow > 0 ? dw_detail.getitem(alrow, i_s_line_key) : Value();
    if (product.isnull()) {
        st_main_inf.settext(title + "商品清单");
        return;
    }
    const Reading<QString> info = of_stockinfo(product);
    st_main_inf.settext(title + "<" + dw_detail.getitem(alrow, "p_spxxb_spmc").text() + "> " +
                        (info.failed() ? info.error().text.simplified() : *info)); // st_main_inf has only one line
    // of_stockinfo has just put this product's last price into i_lastprices, which can add a line
    // to the remarks on a return.
    if (of_isreturn())
        static_cast<lines &>(dw_detail).of_shownotice(false);
}

Reading<QString> w_kh_wl::of_stockinfo(const Value &product)
{
    // The subqueries use indexes and start from few documents, so years of sales do not slow them down.
    QString text = "库存数 ";
    Value ordered, price;
    // Answers one row for each warehouse with stock of the product. The sum counts documents not
    // yet completed. The last price comes from the customer's newest sale with the product, and
    // there from its last line, if it has several. Because of the left joins, a product that was
    // never in stock still gives a row, with the sum and the price but no warehouse.
    if (const SqlError failed = sqlca.readrows(
            "select c.ckcode, c.ckmc, k.sltotal,"
            " (select sum(sltotal) from p_spxsdetail where spcode = :spcode and fplsh in"
            " (select fplsh from p_spxs where stat < 100 or stat is null)),"
            " (select price from p_spxsdetail d where spcode = :spcode and fplsh = ("
            "select max(fplsh) from p_spxs m where khcode = :khcode and saletype = 'XSD' and exists"
            " (select * from p_spxsdetail e where e.fplsh = m.fplsh and e.spcode = :spcode))"
            " and detailid = (select max(detailid) from p_spxsdetail e"
            " where e.fplsh = d.fplsh and e.spcode = :spcode))"
            " from p_spxxb s left join p_spkcb k on k.spcode = s.spcode left join p_stock c on c.ckcode = k.ckcode"
            " where s.spcode = :spcode order by c.ckcode",
            {product, i_l_khcode}, [&](const Value *row) {
                if (!row[0].isnull())
                    text += (row[1].text().isEmpty() ? "未知仓库" : row[1].text()) + ":" + row[2].number().text() + " ";
                // These two are the same in every row, so it does no harm that each row sets them
                // again.
                ordered = row[3], price = row[4];
            }))
        return failed;
    // A null is stored too, for a product this customer never bought; of_remarks passes over it.
    i_lastprices.insert(product.whole64(), price);
    text += " 在定量:" + ordered.number().text();
    if (!i_l_khcode.isnull())
        text += " 上次售价:" + (price.isnull() ? "<无>" : price.text());
    return text;
}

int w_kh_wl::pfc_btn_add_click()
{
    // Hands the customer to the selection window, so it must be set before of_choose opens that.
    usemessage.longparm = dw_main.getitem(dw_main.getrow(), "khcode").whole();
    QString error;
    // Prices each chosen line. Only the last failure is kept and shown after the selection, so the
    // user gets one box instead of one for each line.
    const int answer = of_choose("w_spxx_tree_spec_customer", [&](int row) {
        if (const QString failure = of_pricenew(row); !failure.isEmpty())
            error = failure;
    });
    tellfailure(error);
    wf_showkcinf(dw_detail.getrow()); // the first new line has replaced the empty one
    return answer;
}

// --- saving and completing ------------------------------------------------------------------

void w_kh_wl::wf_lock(bool locked)
{
    w_wl::wf_lock(locked);
    wf_showkcinf(dw_detail.getrow()); // saving changes 在定量, completing changes the stock
}

w_kh_wl::credit w_kh_wl::of_credit() const
{
    // Only sales are checked against the credit lines. A false limited also spares wf_recheck the
    // second look.
    if (i_kind.code != "XSD")
        return {.limited = false};
    Decimal amount, reject, alert;
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        amount = amount + dw_detail.getitem(row, "zhje").number();
    const Value customer = dw_main.getitem(dw_main.getrow(), "khcode");
    if (const SqlError failed =
            sqlca.read("select reject_line, alert_line from p_khxxb where khcode = ?", {customer}, {&reject, &alert}))
        return {.refusal = failed.text};
    // A line of 0 means that none is set. Without either, the debt need not be worked out.
    if (reject == 0 && alert == 0)
        return {.limited = false};

    const Reading<Decimal> debt = gnv_spec.of_getkhqk(customer);
    if (debt.failed())
        return {.refusal = debt.error().text};
    const Decimal owed = *debt;
    // Sets out the figures behind either message: the debt, this document's amount and the line it
    // passes, each with at least two decimals.
    const auto figures = [&](const QString &name, const Decimal &line) {
        const auto money = [](const Decimal &number) { return string(number, "0.00##").text(); };
        return "\r\n\r\n  客户欠款:\t" + money(owed) + "\r\n  本单金额:\t" + money(amount) + "\r\n  " + name + ":\t" +
            money(line);
    };
    // Reaching the line is still allowed: with a debt of 900 and a line of 1000, a document of 100
    // passes and one of 150 is refused. This comes before the warning, so a document beyond both
    // lines is only refused.
    if (reject != 0 && owed + amount > reject)
        return {.refusal = "客户欠款加上本单金额将超过该客户的信用额度拒绝线!所以本单不能够保存!" +
                    figures("信用拒绝线", reject)};
    if (alert != 0 && owed + amount > alert)
        return {.warning = "请注意,该客户欠款已经达到预设的信用额度!" + figures("信用警报线", alert)};
    return {};
}

int w_kh_wl::pfc_validate()
{
    if (w_wl::pfc_validate() == -1)
        return -1;
    // A cancellation is not held up by the credit, so it gets an empty result.
    const credit found = ibcancel ? credit() : of_credit();
    // Remembered because wf_recheck asks for the credit again only if a line was found here.
    i_b_limited = found.limited;
    if (!found.refusal.isEmpty()) {
        // The reason travels in stringparm along with the -1 and is not shown here. A warning, in
        // contrast, is shown at once and lets the saving go on.
        usemessage.stringparm = found.refusal + of_maybewrong();
        return -1;
    }
    if (!found.warning.isEmpty())
        f_msginfo(found.warning);
    return 0;
}

// A return of more than the customer has bought: 2 bottles were typed as 2 boxes, or a sale as a return.
SqlError w_kh_wl::of_findmistakes(QList<mistake> &mistakes) const
{
    if (const SqlError failed = w_wl::of_findmistakes(mistakes); failed || i_kind.code != "XTH")
        return failed;
    const QList<Value> products = of_products();
    QHash<qint64, Decimal> bought;
    // Completed returns count against what was bought, other completed documents for it. After 24
    // bought and 4 returned, 20 are left, so returning 21 is reported and 20 is not.
    if (const SqlError failed =
            sqlca.readrows("select d.spcode, sum(case m.saletype when 'XTH' then -d.shtotal else d.shtotal end)"
                           " from p_spxs m join p_spxsdetail d on d.fplsh = m.fplsh"
                           " where m.khcode = :khcode and m.stat = 100 and d.spcode in (:products) group by d.spcode",
                           {dw_main.getitem(dw_main.getrow(), i_s_party), products},
                           [&](const Value *v) { bought.insert(v[0].whole64(), v[1].number()); }))
        return failed;
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        // Relies on of_products having one entry for each row, in row order. A product without
        // purchases gives 0, which selects the other wording below.
        const Decimal there = bought.value(products[row - 1].whole64());
        const Value returned = dw_detail.getitem(row, of_linecol("shtotal"));
        const QString unit = ' ' + dw_detail.getitem(row, "p_spxxb_spdw").text();
        if (returned.number() > there)
            mistakes.append({of_linecol("zjsl"),
                             "退货 " + returned.text() + unit +
                                 (there > 0 ? "，这个客户只买过 " + there.text() + unit : "，这个客户没有买过"),
                             row});
    }
    return {};
}

// Another desk may have used up the credit since pfc_validate.
QString w_kh_wl::wf_recheck(bool) { return i_b_limited ? of_credit().refusal : QString(); }

QString w_kh_wl::wf_oper()
{
    const QString error = w_wl::wf_oper();
    // Costs are noted only once the base has completed the document without an error; kinds
    // without goods have none to note.
    return error.isEmpty() && of_hasgoods() ? of_notecosts() : error;
}

QString w_kh_wl::of_notecosts()
{
    const QList<Value> products = of_products();
    const Reading<QHash<qint64, Decimal>> costs = gnv_spec.of_getspprices(products);
    // Returns before any line is touched, so a failed read leaves no document with costs in only
    // some of its lines.
    if (costs.failed())
        return costs.error().text;
    // Fixes in each line the cost as it stands at completion.
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        dw_detail.setitem(row, "p_spxsdetail_costprice", costs->value(products[row - 1].whole64()));
    return {};
}
