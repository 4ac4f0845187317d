/*
 * Runs the document windows that move goods in or out, or that only book amounts with a partner; a
 * wl_kind supplies the line grid, the stock direction and the payment window. wf_check refuses
 * what is missing, wf_questions collects what merely looks odd, and wf_oper turns the lines into
 * signed stock movements. Where of_hasgoods is false, the warehouse and stock steps are skipped.
 * Limits and stock of the last product read are cached in i_limits, which activation and wf_lock
 * empty. The lines share their height with a notice below them, and of_placenotice divides it.
 */
#include "business/w_wl.h"

#include "platform/ui/theme.h"
#include "platform/value/convert.h"
#include "uibase/data/n_custom_message.h"
#include "vantor/n_cst_spec.h"

#include <QPainter>

// --- header -----------------------------------------------------------------------------

int wl_header::buttonclicked(int row, int action, const Item &dwo)
{
    document_header::buttonclicked(row, action, dwo);
    auto &window = owner<w_wl>();
    // If the kind has no payment window, the button falls through to the last line and 0 is
    // returned.
    if (dwo.name == "b_pay" && !window.i_kind.payment.isEmpty())
        return window.of_pay(window.i_s_party, window.i_kind.privilege, window.i_kind.payment);
    return dwo.name == "b_unlock" ? window.of_reopen(window.of_linecol("shtotal")) : 0;
}

int wl_header::itemchanged(int row, const Item &dwo, const QString &data)
{
    // The 1 refuses the input before the base class handles it; 999 is the largest whole number
    // accepted.
    return dwo.name.endsWith("fktj") && number(data) >= 1000 ? 1 : document_header::itemchanged(row, dwo, data);
}

// Choosing the partner rereads the lists: prices or packages may have changed since the document was begun.
int wl_header::pfc_after_itemchanged(const QString &column, int row)
{
    document_header::pfc_after_itemchanged(column, row);
    // The qualified name calls w_frame's version directly, past the overrides of the classes
    // derived from it, w_wl's included.
    if (column == owner<w_wl>().i_s_party)
        owner<w_wl>().w_frame::of_activated();
    return 0;
}

int wl_header::wm_paint(QPainter &painter)
{
    // The tint is painted before the base class draws, so the header's contents lie on top of it.
    if (owner<w_wl>().of_isreturn()) {
        QColor colour = theme::stamp;
        colour.setAlphaF(0.08f);
        painter.fillRect(widget()->rect(), colour);
    }
    return document_header::wm_paint(painter);
}

// --- window -----------------------------------------------------------------------------

w_wl::w_wl(const wl_kind &kind, const document_controls &controls) :
    w_frame_twodw_md_3_inf_dj_with_check(controls), i_kind(kind)
{
    settitle(kind.title);
    i_s_kind = kind.code;
    i_b_drop_empty = true;
    i_b_takes_stock = kind.direction < 0;
    // The direction must be -1, 0 or 1, since direction + 1 is the index: -1, goods going out,
    // picks the first text and 1, goods coming in, the last.
    static const QString undone[] = {"货还没有出库\n货送走了", "往来还没有记账\n核对好了", "货还没有入库\n货到了"};
    i_s_undone = undone[kind.direction + 1];
    dw_detail.setdataobject(kind.lines);
    uo_print_manager.i_b_use_keyword = uo_print_manager.i_b_footeronsummary = true;
    uo_print_manager.titlebandheight = 300;
    uo_print_manager.footerbandheight = 200;
    uo_print_manager.i_i_title_level_count = uo_print_manager.i_i_footer_level_count = 3;
    uo_print_manager.lefttitle1 = R"("单号："+[单号])";
    uo_print_manager.righttitle1 = R"("日期："+[开单日期])"; // documents with goods print the delivery date instead
    // What follows applies only to documents without goods, whose lines hold items instead of
    // products.
    if (of_hasgoods())
        return;
    uo_add.setvisible(false); // it chooses products
    uo_autocheck.setvisible(false);
    uo_delete_detail.is_text = "删除项目";
    i_s_noproduct += "\r\n\r\n请先选择“项目”。";
    // wf_check insists on the signs that this text asks for.
    st_main_inf.settext("期初请输入正数，预付款请输入负数。现在" +
                        QString(kind.code == "XOD" ? "收的预付款，还要录到“款项 → 其他收入登记”"
                                                   : "付的预付款，还要录到“款项 → 其他支出”") +
                        "，不然账户对不上");
}

int w_wl::pfc_open()
{
    dw_main.modify(gnv_spec.of_isadmin() ? "b_unlock.visible=1" : "b_unlock.visible=0");
    return w_frame_twodw_md_3_inf_dj_with_check::pfc_open();
}

void w_wl::of_activated()
{
    w_frame_twodw_md_3_inf_dj_with_check::of_activated();
    // Stock may have changed while another window was in front, so the next test of limits reads
    // it again.
    i_limits = {};
}

int w_wl::of_arrange()
{
    w_frame_twodw_md_3_inf_dj_with_check::of_arrange();
    // A new layout counts as a change of rows, so the notice may take the height it needs.
    of_placenotice(true);
    return 0;
}

// As soon as the lines reach down to the notice, its room is kept free, even while it has no text. If the lines fill
// the rest, the notice grows only when rows change, and never shrinks while the lines are scrolled down.
void w_wl::of_placenotice(bool rowschanged)
{
    // free is what the lines leave over at their full height; it is negative when they have to
    // scroll.
    const int room = height() - dw_detail.y(), free = room - dw_detail.fullheight();
    const int before = std::min(uo_notice.height(), room / 3); // the window may have shrunk
    const int needed = uo_notice.of_heightfor(width()), line = whole(dw_detail.describe("grid.detail.height"));
    // With needed 60 and a line of 30, a free height of 100 reserves nothing while the notice is
    // hidden; one more line leaves 70, less than 90, and 60 is reserved. A notice never gets more
    // than a third of the room here.
    int taken = uo_notice.visible() || (of_hasgoods() && free < needed + line) ? std::min(needed, room / 3) : 0;
    // Without a change of rows, the notice may use free space or keep its old height, but not
    // cover more lines: with free 20, before 40 and 60 wanted, it gets 40.
    if (taken > free && !rowschanged)
        taken = std::max(free, before);
    else if (taken > free && whole(dw_detail.describe("grid.firstrowonpage")) > 1)
        taken = std::max(taken, before);
    dw_detail.setheight(room - taken);
    uo_notice.setpos(0, height() - taken);
    uo_notice.setsize(width(), taken);
}

void w_wl::of_notice(const QString &text, bool rowschanged)
{
    uo_notice.settext(text);
    of_placenotice(rowschanged);
}

int w_wl::pfc_validate()
{
    if (dw_detail.rowcount() > 0)
        return 0;
    dw_detail.setfocus();
    usemessage.stringparm = "没有输入明细数据!不能保存!";
    return -1;
}

int w_wl::wf_autocheck()
{
    // Only lines whose delivered quantity is still null are filled, so anything typed, even a 0,
    // is kept.
    const QString delivered = of_linecol("shtotal");
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        const Value ordered = dw_detail.getitem(row, of_linecol("sltotal"));
        // A 0 would follow a quantity typed later, as if that had been checked too.
        if (!dw_detail.getitem(row, delivered).isnull() || ordered.number() == 0)
            continue;
        dw_detail.setitem(row, delivered, ordered);
        // A value set by code does not go through the handling of typed input, so the follow-up
        // and the test of limits are called here.
        dw_detail.pfc_after_itemchanged(delivered, row);
        // The cast is unchecked: the controls given to the constructor must supply wl_lines, or a
        // class derived from it, as the detail grid.
        static_cast<wl_lines &>(dw_detail).of_retestlimits(row);
    }
    return 0;
}

QString w_wl::wf_check()
{
    if (dw_main.getitem(dw_main.getrow(), i_s_party).isnull())
        return of_refuse(dw_main, dw_main.getrow(), i_s_party, i_s_noparty);
    const int lines = dw_detail.rowcount();
    if (!lines) {
        dw_detail.setfocus();
        return "没有指定明细数据!";
    }

    for (int row = 1; row <= lines; row++) {
        if (of_hasgoods()) {
            if (dw_detail.getitem(row, of_linecol("ckcode")).isnull())
                return of_refuse(dw_detail, row, of_linecol("ckcode"), i_s_nodepot.arg(row));
            continue;
        }
        // Item -2 is a prepayment and -1 an opening balance. An amount of 0 passes both tests, and
        // other items may have either sign.
        const Value item = dw_detail.getitem(row, of_linecol("spcode")), amount = dw_detail.getitem(row, i_s_price);
        if (item == -2 && amount > 0)
            return of_refuse(dw_detail, row, i_s_price, "预付款请输入负数!");
        if (item == -1 && amount < 0)
            return of_refuse(dw_detail, row, i_s_price, "期初请输入正数!");
    }
    for (int row = 1; row <= lines; row++) {
        // Null and a typed 0 both stop here and are told apart below: null brings the hint on how
        // to deliver, 0 the advice to delete the line. A negative quantity passes and is left to
        // wf_questions.
        const Value delivered = dw_detail.getitem(row, of_linecol("shtotal"));
        if (delivered.number() != Decimal(0))
            continue;
        // If nothing was ordered, the user has to type the ordered quantity: 自动核对 takes the delivered one from it.
        const bool ordered = !of_hasgoods() || dw_detail.getitem(row, of_linecol("sltotal")).number() != Decimal(0);
        const QString missing = of_linecol(ordered ? "shtotal" : "sjsl");
        QString refusal = QString(" 第 %1 行必须输入数量!").arg(row);
        if (ordered && of_hasgoods())
            refusal += delivered.isnull()
                ? of_howtodeliver()
                : "\r\n\r\n“" + dw_detail.describe(missing + "_t.text") + "”是 0：这一行不要了的，请按“删除商品”。";
        return of_refuse(dw_detail, row, missing, refusal);
    }
    return {};
}

QString w_wl::of_numbercol(const QString &name) const
{
    return name == "price" ? i_s_price
        : name == "zhje"   ? name
                           : w_frame_twodw_md_3_inf_dj_with_check::of_numbercol(name);
}

// Adds lines without a price, whose goods would be free. A typed 0 is a price, and an amount will do, except on
// purchases, where the price sets the cost. Also adds negative returns, which would sell or buy again.
SqlError w_wl::wf_questions(QList<question> &questions) const
{
    // A kind without a payment window counts as a gift, so its lines are not asked about prices.
    const bool makescost = i_kind.code == "JHD", isgift = i_kind.payment.isEmpty();
    question unpriced{"有 %1 行没有" + dw_detail.describe(i_s_price + "_t.text") + "，按 0 计算："},
        negative{"退货的数量应该是正数，有 %1 行是负数："};
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        // A line with an empty price and an amount of 50 passes on a sale but is asked about on a
        // JHD.
        if (!isgift && dw_detail.getitem(row, i_s_price).isnull() &&
            (makescost || dw_detail.getitem(row, "zhje").number() == 0))
            unpriced.lines.append({.column = i_s_price, .row = row});
        if (!of_isreturn() || dw_detail.getitem(row, of_linecol("shtotal")).number() >= 0)
            continue;
        // The question points at the cell that makes the total negative: the packages if they are
        // below 0, otherwise sjsl.
        const bool inpackages = dw_detail.getitem(row, of_linecol("zjsl")).number() < 0;
        negative.lines.append({.column = of_linecol(inpackages ? "zjsl" : "sjsl"), .row = row});
    }
    questions += {unpriced, negative};
    return w_frame_twodw_md_3_inf_dj_with_check::wf_questions(questions);
}

Reading<QHash<qint64, Value>> w_wl::of_lastprices(const QList<Value> &products) const
{
    QHash<qint64, Value> prices;
    // Products without an earlier price are simply absent from the result, so a caller has to
    // expect missing keys.
    if (products.isEmpty())
        return prices;
    // The prefix is fixed to XSD or JHD, so a return also gets its prices from sales or purchases,
    // not from earlier returns.
    const bool issale = i_kind.code.startsWith('X');
    // The inner query finds each product's highest document number with a price above 0, leaving
    // out the current document. If that document lists the product twice, at 10 and 11, the outer
    // max yields 11, even if an older document had 12.
    const QString sql =
        "select d.spcode, max(d.%1) from (select spcode, max(fplsh) fplsh from %2"
        " where spcode in (:products) and %1 > 0 and substr(fplsh, 1, 3) = '%3' and fplsh <> :no group by spcode)"
        " last join %2 d on d.fplsh = last.fplsh and d.spcode = last.spcode group by d.spcode";
    const SqlError failed =
        sqlca.readrows(issale ? sql.arg("price", "p_spxsdetail", "XSD") : sql.arg("spjj", "p_sprkddetail", "JHD"),
                       {products, i_s_no}, [&](const Value *row) { prices.insert(row[0].whole64(), row[1]); });
    if (failed)
        return failed;
    return prices;
}

QList<Value> w_wl::of_warehouses(int line) const
{
    return of_hasgoods() ? QList{dw_detail.getitem(line, of_linecol("ckcode"))} : QList<Value>();
}

QString w_wl::wf_oper()
{
    QList<n_cst_spec::movement> goods;
    // Without goods the loop does not run, and of_move gets an empty list.
    for (int row = 1; row <= dw_detail.rowcount() && of_hasgoods(); row++)
        goods.append(of_movement(row));
    return of_move(goods);
}

n_cst_spec::movement w_wl::of_movement(int row) const
{
    // The sign carries the direction: 5 delivered on a document with direction -1 becomes a
    // movement of -5.
    return {dw_detail.getitem(row, of_linecol("ckcode")), dw_detail.getitem(row, i_s_line_key),
            dw_detail.getitem(row, of_linecol("shtotal")) * i_kind.direction};
}

QString w_wl::wf_kcsxx(const Value &alspcode, const Value &adecsltotal)
{
    // A read error is returned as text just like a warning; i_s_unread tells them apart.
    if (const SqlError failed = of_readlimits(alspcode))
        return failed.text;
    // With a stock of 8, a change of -5 and a lower limit of 4, the total of 3 brings a warning. A
    // total equal to a limit brings none.
    const Value total = i_limits.stock + adecsltotal;
    QString warning;
    if (total > i_limits.upper)
        warning += " " + i_limits.name.text() + "的库存已经超过库存上限\r\n";
    if (total < i_limits.lower)
        warning += " " + i_limits.name.text() + "的库存已经低于库存下限\r\n";
    return warning;
}

SqlError w_wl::of_readlimits(const Value &alspcode)
{
    // The figures are reused for ten seconds and only for the same product, so testing one line
    // repeatedly does not query each time.
    if (!i_limits.fresh.hasExpired() && identical(alspcode, i_limits.product))
        return {};
    // Emptied before the read, so that after a failure no older figures can be taken for this
    // product's.
    i_limits = {};
    const SqlError failed =
        sqlca.read("select kcsx, kcxx, spmc, (select sum(sltotal) from p_spkcb where spcode = :spcode)"
                   " from p_spxxb where spcode = :spcode",
                   {alspcode}, {&i_limits.upper, &i_limits.lower, &i_limits.name, &i_limits.stock});
    if (!failed) {
        i_limits.product = alspcode;
        i_limits.fresh.setRemainingTime(10000);
    }
    i_s_unread = failed.text.simplified();
    return failed;
}

void w_wl::wf_lock(bool)
{
    // Saving, completing or reopening may have changed the stock, so cached figures are not
    // carried over.
    i_limits = {};
    i_s_unread.clear(); // a save shows its own errors
    auto &lines = static_cast<wl_lines &>(dw_detail);
    if (!isedited()) // otherwise a save or 完成 was refused
        lines.of_forgetdropped();
    lines.of_shownotice();
}
