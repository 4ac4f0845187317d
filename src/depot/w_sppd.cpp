#include "depot/w_sppd.h"

#include "depot/doubts.h"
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
                                .nolines = "没有输入进货的商品数据!不能保存!",
                                .correction = "盘错了的，请另开一张盘点单，重新盘。"};

static QString unread(const SqlError &failed) { return "取库存数据出错!\r\n\r\n" + failed.text; }

// --- grids ------------------------------------------------------------------------------

int w_sppd::header::pfc_afterinsertrow(int row)
{
    depot_header::pfc_afterinsertrow(row);
    auto &window = owner<w_sppd>();
    window.i_former.clear();
    window.i_b_adjusted = false;
    window.i_told.clear();
    return setitem(row, "pdtype", owner<w_sppd>().i_s_pdtype);
}

int w_sppd::header::pfc_after_itemchanged(const QString &column, int row)
{
    depot_header::pfc_after_itemchanged(column, row);
    if (column == "ckcode" || column == "pdtime") {
        owner<w_sppd>().i_told.clear();
        owner<w_sppd>().wf_refresh_total(0);
        owner<w_sppd>().of_advise();
    }
    return 0;
}

int w_sppd::lines::retrieveend(int rowcount)
{
    const int answer = depot_lines::retrieveend(rowcount);
    auto &window = owner<w_sppd>();
    window.i_told.clear();
    window.i_b_adjusted = false;
    window.i_former = window.of_islocked() ? quantities() : window.of_showbooks(1, rowcount, counted);
    return answer;
}

// Prefers a line without a count. A second pile of the same product gets its own line, but 完成 refuses two lines for
// one product.
int w_sppd::lines::of_lineof(const Value &product) const
{
    for (int row = 1; row <= rowcount(); row++)
        if (identical(product, getitem(row, "p_spxxb_spdm")) && owner<w_sppd>().of_counted(row).isnull())
            return row;
    return depot_lines::of_lineof(product);
}

// --- window -----------------------------------------------------------------------------

w_sppd::w_sppd(const QString &type) : w_depot(kind, {.main = make<header>, .detail = make<lines>}), i_s_pdtype(type)
{
    i_s_where = QString("pdtype = '%1'").arg(type);
    i_b_uncounted = true;
    dw_main.i_b_dddw_defaultvalue = false; // a count in the wrong warehouse cannot be undone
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

int w_sppd::open()
{
    if (i_s_pdtype == i_s_qcpd) // 完成 needs to read the stock; if that fails, the user should know before typing
        if (const Reading<stock> stock = of_readstock(); stock.failed()) {
            f_msgerr(unread(stock.error()));
            return closewindow(this);
        }
    return w_depot::open();
}

// A normal sheet would post the whole stock of a new warehouse as a gain. If its opening stock was entered in 商品期初,
// that only has to be posted, as 完成 says.
QString w_sppd::of_advice() const
{
    if (i_s_pdtype == i_s_qcpd || of_header("ckcode").isnull())
        return w_depot::of_advice();
    const Reading<int> isnew =
        sqlca.readone<int>("select count(*) from p_stock where ckcode = :ckcode"
                           " and not exists (select * from p_kclog where ckcode = :ckcode)"
                           " and not exists (select * from p_spqcb where ckcode = :ckcode and sltotal <> 0)",
                           {of_header("ckcode")});
    if (isnew.failed())
        return isnew.error().text.simplified();
    return *isnew ? "第一次盘点会全部算成报溢\n请改用“仓库 → 期初商品盘点”" : "";
}

// --- the books --------------------------------------------------------------------------

Reading<w_sppd::quantities> w_sppd::of_book(int first, int last, which lines)
{
    const auto productof = [this](int row) { return dw_detail.getitem(row, i_s_line_key); };
    QList<Value> products;
    for (int row = first; row <= last; row++)
        products.append(productof(row));
    const Value warehouse = of_header("ckcode"), day = of_header("pdtime");
    if (products.isEmpty() || warehouse.isnull() || day.isnull())
        return quantities();
    const Reading<QHash<qint64, n_cst_spec::booked>> books = gnv_spec.of_getbooked(warehouse, products, day);
    if (books.failed())
        return books.error();

    quantities former;
    for (int row = first; row <= last; row++) {
        if (dw_detail.getitemstatus(row, 0, Primary) == New)
            continue; // still untouched
        if (lines == counted && of_counted(row).isnull())
            continue; // its count may already be on paper, to be compared with the books of that time
        const qint64 product = productof(row).whole64();
        const n_cst_spec::booked booked = books->value(product);
        const Value quantity = i_s_pdtype == i_s_qcpd ? 0 : booked.quantity;
        const Decimal shown = dw_detail.getitem(row, "p_sppddetail_zctotal").number();
        if (shown != quantity.number())
            former.insert(product, shown);
        // If goods have lost their cost since they were counted, the line keeps the old one.
        for (const auto &[column, value] : {std::pair("zctotal", quantity), {"cbj", booked.cost}})
            if (!value.isnull() && !identical(dw_detail.getitem(row, of_linecol(column)), value))
                dw_detail.setitem(row, of_linecol(column), value);
    }
    return former;
}

w_sppd::quantities w_sppd::of_showbooks(int first, int last, which lines)
{
    const Reading<quantities> former = of_book(first, last, lines);
    if (!former.failed())
        return *former;
    f_msgerr(unread(former.error()));
    return {};
}

// If only the books have changed, the user is not asked to save, and 完成 still reports the change next time.
bool w_sppd::isedited()
{
    return dw_main.modifiedcount() || dw_detail.deletedcount() ||
        dw_detail.of_isedited({of_linecol("zctotal"), of_linecol("cbj")});
}

void w_sppd::wf_refresh_total(int alrow)
{
    if (alrow >= 0 && alrow <= dw_detail.rowcount())
        of_showbooks(alrow ? alrow : 1, alrow ? alrow : dw_detail.rowcount());
}

// --- completing -------------------------------------------------------------------------

QString w_sppd::wf_check()
{
    if (of_header("ckcode").isnull())
        return of_refuseheader("ckcode", "请指定盘点仓库!");
    return dw_detail.rowcount() ? of_twice(i_s_line_key) : of_refuselines({}, "没有指定盘点商品!");
}

QString w_sppd::wf_recheck(bool completing)
{
    if (!completing)
        return {};
    // A sheet with a future date would hold back movements or falsify counts until that day. This is checked under the
    // lock, since taking it reads the server's clock, which may have been corrected.
    if (of_header("pdtime").date() > today())
        return of_refuseheader("pdtime", "请输入正确的日期！");
    if (const QString refusal = of_heldback(); !refusal.isEmpty())
        return refusal;
    // Others may have bought or sold since the lines were filled in; now they have to wait. The user must see the new
    // differences before they are posted.
    const Reading<quantities> former = of_book(1, dw_detail.rowcount(), counted);
    if (former.failed())
        return unread(former.error());
    const quantities sincesaved = std::exchange(i_former, *former);
    i_former.insert(sincesaved); // the older figures win
    QString refusal = of_changed();
    if (refusal.isEmpty())
        refusal = of_doubtful();
    if (!refusal.isEmpty())
        return refusal;
    const Reading<quantities> rest = of_book(1, dw_detail.rowcount()); // nobody will count the other lines now
    return rest.failed() ? unread(rest.error()) : QString();
}

// Without books to compare with, nothing else shows that pieces were typed as packages.
SqlError w_sppd::of_findmistakes(QList<mistake> &mistakes) const
{
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        const line_numbers line = of_numbers(row);
        if (dw_detail.getitem(row, "p_sppddetail_zctotal") == 0 && f_maybepieces(line))
            mistakes.append({of_linecol("zjsl"),
                             "整件数 " + line.zjsl.text() + ' ' + dw_detail.getitem(row, "p_spxxb_spbz").text() +
                                 "，就是 " + line.sltotal.text() + ' ' + dw_detail.getitem(row, "p_spxxb_spdw").text(),
                             row});
    }
    return w_depot::of_findmistakes(mistakes);
}

// Saving stores the new book figures, so the next opening could no longer tell that they had changed.
int w_sppd::pfc_full_update()
{
    const int answer = w_depot::pfc_full_update();
    if (const QString told = answer == 1 ? of_changed() : QString(); !told.isEmpty())
        f_msginfo(told);
    return answer;
}

// Reports each change only once: from then on the user goes by the books shown.
QString w_sppd::of_changed()
{
    const quantities former = std::exchange(i_former, {});
    int first = 0;
    QString text =
        "帐存数已经改变!\r\n盘点时货还在、后来才送走的，请从盘点数里减去；盘点以后才到的，请加上。其他的不用改。\r\n";
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        const auto was = former.constFind(dw_detail.getitem(row, i_s_line_key).whole64());
        const Decimal now = dw_detail.getitem(row, "p_sppddetail_zctotal").number();
        if (was == former.cend() || *was == now || of_counted(row) == now)
            continue; // unchanged, or the count agrees with the new books
        first = first ? first : row;
        text += "\r\n" + dw_detail.getitem(row, "p_spxxb_spdm").text() + " " +
            dw_detail.getitem(row, "p_spxxb_spmc").text() + "：" + was->text() + " → " + now.text();
    }
    i_b_adjusted |= first > 0;
    return first ? of_refuse(dw_detail, first, of_linecol("zjsl"), text) : QString();
}

// Posting silently skips a count dated before an opening one.
QString w_sppd::of_heldback()
{
    const auto later = gnv_spec.of_countedlater(of_header("pdtime"));
    if (later.failed())
        return later.error().text;
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        if (!of_counted(row).isnull() &&
            later->contains({of_header("ckcode").whole64(), dw_detail.getitem(row, i_s_line_key).whole64()}))
            return of_refuse(dw_detail, row, "p_spxxb_spdm",
                             "商品 " + dw_detail.getitem(row, "p_spxxb_spdm").text() + " 已经有更晚的期初盘点!");
    return {};
}

QString w_sppd::of_doubtful()
{
    QHash<qint64, counted_line> products;
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        products.insert(dw_detail.getitem(row, i_s_line_key).whole64(),
                        {row, dw_detail.getitem(row, "p_spxxb_spdm").text(), of_counted(row)});
    const auto found = finddoubts({.warehouse = of_header("ckcode"),
                                   .day = of_header("pdtime").date(),
                                   .begun = of_header("optime").date(),
                                   .isopening = i_s_pdtype == i_s_qcpd,
                                   .isadjusted = i_b_adjusted},
                                  products);
    if (found.failed())
        return unread(found.error());

    QString text;
    int first = dw_detail.rowcount();
    for (const doubt &each : *found) {
        const QStringList names = each.names.keys();
        const auto told = i_told.size();
        for (const QString &name : names)
            i_told.insert(each.text.arg(name));
        if (i_told.size() == told)
            continue;
        first = std::min(first, *std::ranges::min_element(each.names));
        constexpr int most = 50; // leave the last sentence in sight
        text += each.text.arg(names.mid(0, most).join("、") + (names.size() > most ? " …" : "")) + "\r\n\r\n";
    }
    return text.isEmpty() ? text
                          : of_refuse(dw_detail, first, of_linecol("zjsl"), text + "核对以后，请再按一次“完成”。");
}

QString w_sppd::wf_oper()
{
    const auto post = [this] {
        QList<n_cst_spec::movement> goods;
        for (int row = 1; row <= dw_detail.rowcount(); row++)
            if (!of_counted(row).isnull())
                goods.append({of_header("ckcode"), dw_detail.getitem(row, i_s_line_key), of_counted(row)});
        return of_move(goods, true);
    };
    if (i_s_pdtype != i_s_qcpd)
        return post();

    // An opening sheet has shown 0 for the books, but the reports on the flow of goods need the true difference.
    const Reading<stock> before = of_readstock();
    if (before.failed())
        return unread(before.error());
    if (const QString error = post(); !error.isEmpty())
        return error;
    const Reading<stock> after = of_readstock();
    if (after.failed())
        return unread(after.error());
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        const std::pair place(of_header("ckcode").whole64(), dw_detail.getitem(row, i_s_line_key).whole64());
        if (!of_counted(row).isnull())
            dw_detail.setitem(row, "p_sppddetail_zctotal",
                              of_counted(row) - (after->value(place) - before->value(place)));
    }
    return {};
}

// --- printing ---------------------------------------------------------------------------

int w_sppd::pfc_before_print()
{
    // A sheet printed for counting must not show what the books expect.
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
