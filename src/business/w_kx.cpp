/*
 * Runs the windows in which payments are entered against a partner's outstanding documents; one
 * row of payment_kinds turns the same code into a window for customers or suppliers, receipts or
 * refunds. Choosing a partner, loading a payment or returning to the window leads to
 * wf_refresh_inf, which reads the outstanding documents into dw_inf and matches the lines in
 * dw_detail to them. The user then types an amount and a discount per line, or lets wf_autopay
 * spread a total. wf_check refuses impossible entries and of_findmistakes questions doubtful ones.
 * On completion wf_oper reads the debts again and marks the fully paid documents as settled, which
 * of_unsettle reverts. i_b_outdated and i_how connect the events that make the lines stale with
 * the refresh that is posted for them.
 */
#include "business/w_kx.h"

#include "platform/value/convert.h"
#include "platform/value/format.h"
#include "services/messages.h"
#include "uibase/data/n_custom_message.h"

// Empty fields steer the code. Without `under` there is no hint about advances, and positive
// amounts count as refunds in of_howtocorrect. With `signs` the list may mix debts and advances,
// so the button for spreading a total is hidden and of_findrest runs. `settles` is the type of the
// documents that are paid, `code` that of the payment itself.
const payment_kind payment_kinds[6] = {
    {.window = "w_kx_xsk",
     .code = "XSK",
     .title = "销售款项",
     .form = "销售收款单",
     .rowsofpage = 30,
     .place = "销售单（在“款项 → 销售收款登记”）",
     .lines = "d_kx_detail",
     .settles = "XSD",
     .paid = "收款",
     .over = "应收金额",
     .under = "应付金额"},
    {.window = "w_kx_xtk",
     .code = "XTK",
     .title = "客户退货款",
     .form = "退货付款单",
     .place = "退货单（在“款项 → 客户退货付款登记”）",
     .lines = "d_kx_detail",
     .settles = "XTH",
     .paid = "付款",
     .over = "退货应付金额"},
    {.window = "w_kx_xok",
     .code = "XOK",
     .title = "销售款项",
     .form = "客户其他往来收款单",
     .rowsofpage = 30,
     .place = "期初和预付款（在“销售 → 客户其他往来收款”）",
     .lines = "d_kx_detail",
     .settles = "XOD",
     .paid = "收款",
     .over = "应收金额",
     .under = "应付金额",
     .signs = "输入正数表示向客户收款，输入负数表示付款给客户"},
    {.window = "w_kx_jhk",
     .code = "JHK",
     .title = "进货款项",
     .form = "进货付款单",
     .place = "进货单（在“款项 → 进货付款登记”）",
     .lines = "d_kx_detail_gys",
     .settles = "JHD",
     .paid = "付款",
     .over = "应付金额",
     .under = "应收金额"},
    {.window = "w_kx_jtk",
     .code = "JTK",
     .title = "退货给供应商收款",
     .form = "退货收款单",
     .place = "退货单（在“款项 → 退货给供应商收款登记”）",
     .lines = "d_kx_detail",
     .settles = "JTH",
     .paid = "收款",
     .over = "退货应收金额"},
    {.window = "w_kx_jok",
     .code = "JOK",
     .title = "供应商其他往来付款",
     .form = "供应商其他往来付款单",
     .rowsofpage = 30,
     .place = "期初和预付款（在“进货 → 供应商其他往来付款”）",
     .lines = "d_kx_detail_gys",
     .settles = "JOD",
     .paid = "付款",
     .over = "应付金额",
     .under = "应收金额",
     .signs = "输入正数表示付款给供应商，输入负数表示向供应商收款"},
};

// For any other kind it is unknown which table has its documents.
static bool isknown(const payment_kind &kind)
{
    // Compares the codes, not the addresses, so a copy of a row is recognised too.
    return std::ranges::count(payment_kinds, kind.code, &payment_kind::code) > 0;
}

// Used in two places: wf_refresh_inf shows it after dropping a line that had entries, and wf_oper
// returns it to stop the completion.
static const QString changed = "未结款金额已经改变，请核对后再完成!";

// --- header -----------------------------------------------------------------------------

int w_kx::header::pfc_afterinsertrow(int row)
{
    document_header::pfc_afterinsertrow(row);
    setitem(row, "opname", gnv_logininf.of_getusername());
    setitem(row, "djtime", gnv_logininf.of_getworkdate());
    // Must be read before the next line replaces the account: i_usual is what the new row had by
    // itself, i_account what the last run of wf_oper used. of_undone compares the two.
    owner<w_kx>().i_usual = getitem(row, "zhcode");
    of_setitemmustindddw(row, "zhcode", owner<w_kx>().i_account);
    return setitem(row, "djtype", owner<w_kx>().i_kind.code);
}

int w_kx::header::pfc_itemchanged(int row, const QString &column, const QString &data)
{
    document_header::pfc_itemchanged(row, column, data);
    // The lines of the former partner will disappear, including those with amounts. `foreseen`
    // keeps wf_refresh_inf from reporting that as a surprise.
    if (column == "khcode") // the row has the new partner only after this event
        owner<w_kx>().of_outdate(foreseen);
    return 0;
}

int w_kx::header::buttonclicked(int row, int action, const Item &dwo)
{
    document_header::buttonclicked(row, action, dwo);
    auto &window = owner<w_kx>();
    // of_unsettle is handed over as the step that reopens the paid documents.
    if (dwo.name == "b_unlock")
        return window.of_unlock([&] { return window.of_unsettle(); }, f_msgerr);
    if (dwo.name != "b_pay")
        return 0;
    // wf_autopay overwrites the entries of the lines, so a completed payment has to be turned away
    // first.
    if (window.of_islocked())
        return f_msginfo("当前单据已经完成！" + window.of_howtocorrect());
    window.wf_autopay();
    return 0;
}

// --- lines ------------------------------------------------------------------------------

int w_kx::lines::pfc_version_control()
{
    // One argument fills the three headings: with 收款 they become 已收款, 未收款 and 本次收款.
    modify(
        QString("compute_1_t.text='已%1' needmoney_t.text='未%1' bck_t.text='本次%1'").arg(owner<w_kx>().i_kind.paid));
    return document_lines::pfc_version_control();
}

int w_kx::lines::pfc_afterinsertrow(int row)
{
    document_lines::pfc_afterinsertrow(row);
    setitem(row, "bczk", 0);
    return setitem(row, "bck", 0);
}

int w_kx::lines::retrieveend(int rowcount)
{
    const int answer = document_lines::retrieveend(rowcount);
    // Stored lines carry the debts as they were when saved. Here a vanished document is news to
    // the user, hence `unforeseen`. For a completed payment the posted refresh ends without
    // reading.
    owner<w_kx>().of_outdate(unforeseen);
    return answer;
}

// Enter moves the cursor from an amount to its discount, where the user might type the next amount by mistake. So the
// cursor enters the next line at its amount, unless the user has chosen the discounts.
int w_kx::lines::keydown(int key, int flags)
{
    // This has to come before the base class handles the key, while the typed text is still
    // pending and the cursor is still in the discount. If the text is refused, the key goes no
    // further.
    if (!flags && (key == EnterKey || key == TabKey || key == DownKey) && !of_movediscount())
        return 1;
    // Remembers whether the discount is entered straight from the amount. Leaving another column,
    // or going back with Shift, clears the flag, and a discount typed after that is left alone.
    if (key == EnterKey || key == TabKey)
        i_b_toamount = getcolumnname() == "bck" && !(flags & WithShift);
    return document_lines::keydown(key, flags);
}

// A discount that was typed right after an amount, and is more than is then outstanding, becomes the amount of the next
// document, and the cursor moves there. A small one stays: only the amount is wrong. False if the text is refused.
bool w_kx::lines::of_movediscount()
{
    // The move needs an amount that was changed on this line and a next line without entries, so
    // that no existing entry is overwritten.
    const int row = getrow(), next = row + 1;
    if (!i_b_toamount || getcolumnname() != "bczk" || !ispending() || next > rowcount() ||
        getitemstatus(row, "bck", Primary) != DataModified || !owner<w_kx>().of_isempty(next))
        return true;
    // Read before accepttext, which replaces it with the typed text; it is put back when the
    // number moves to the next line.
    const Value former = getitem(row, "bczk");
    if (accepttext() == -1)
        return false;
    const Decimal typed = getitem(row, "bczk").number(), amount = getitem(row, "bck").number();
    // With an amount of 500, a typed 20 is small (200 <= 500) and stays, unless the next document
    // owes exactly 20. A typed 300 is not small (3000 > 500), and if it takes the line over its
    // debt, it becomes the amount of the next line.
    const bool small = typed.abs() * 10 <= amount.abs() && typed != getitem(next, "needmoney").number();
    if (small || !owner<w_kx>().of_isover(row))
        return true;
    setitem(row, "bczk", former);
    setitem(next, "bck", typed);
    return moveto(next, columnnumber("bck")) != -1;
}

int w_kx::lines::clicked(int x, int y, int row, const Item &dwo)
{
    // A click on the discount is a deliberate choice of that column and turns the redirection off;
    // a click elsewhere turns it on again. It is set first, so that a change of row during the
    // click already finds the new value.
    i_b_toamount = dwo.name != "bczk";
    return document_lines::clicked(x, y, row, dwo);
}

// Discounts on amounts that are already there are typed one below the other.
int w_kx::lines::rowfocuschanging(int from, int to)
{
    // `from` is 0 when there was no current row. If the line being left has a discount and the one
    // being entered already has an amount, the user is working down the discount column and the
    // cursor may stay in it.
    if (from && getitem(from, "bczk").number() != 0 && getitem(to, "bck").number() != 0)
        i_b_toamount = false;
    return document_lines::rowfocuschanging(from, to);
}

int w_kx::lines::rowfocuschanged(int row)
{
    const int answer = document_lines::rowfocuschanged(row);
    // Runs after the base class, when the cursor has arrived, and corrects just the column.
    if (i_b_toamount && getcolumnname() == "bczk")
        setcolumn("bck");
    return answer;
}

QString w_kx::lines::of_howtocorrect() const { return owner<w_kx>().of_howtocorrect(); }

// --- window -----------------------------------------------------------------------------

w_kx::w_kx(const payment_kind &kind) :
    w_frame_twodw_md_3_inf_dj_with_check({.main = make<header>, .detail = make<lines>}), i_kind(kind)
{
    settitle(kind.title);
    i_s_no_tablename = "p_payment";
    i_s_kind = kind.code;
    i_s_where = QString(" djtype = '%1' ").arg(kind.code);
    i_s_main_date_fieldname = "djtime";
    // A line is identified by the document that it pays, ywfplsh; fplsh, set further down as the
    // link column, is the number of the payment.
    i_s_line_key = i_s_line_name = "ywfplsh";
    i_s_picker = "w_kx_sel";
    i_partner_cols = QStringList{"khcode"};
    i_s_undone = kind.paid + "还没有记账\n核对好了";

    dw_main.setdataobject("d_kx");
    dw_main.modify(of_iscustomer() ? "khcode.dddw.name=ddw_kh"
                                   : "khcode.dddw.name=ddw_gys khcode_t.text='供应商：' khcode_t.width=320");
    // of_allocate hands out a total from the top down, which suits lists of debts but not kinds
    // where negative advances stand among them. Those kinds lose b_pay and have the rule for signs
    // in the caption instead.
    dw_main.modify(kind.signs.isEmpty() ? "b_unlock.visible=0" : "b_unlock.visible=0 b_pay.visible=0");
    dw_main.i_s_autouniquefiltercol = "khcode,handler";
    dw_main.setheight(372); // three lines

    dw_detail.setdataobject(kind.lines);
    dw_detail.i_s_main_link_col_name = dw_detail.i_s_detail_link_col_name = "fplsh";
    dw_detail.i_s_fillrownumcol = "detailid";
    dw_detail.i_s_drag_move_row_col = "ywfplsh";
    dw_detail.i_s_autouniquefiltercol.clear();
    // Lines come from the outstanding documents, so an empty line added by hand would have nothing
    // to pay.
    dw_detail.i_b_if_zerorow_then_addrow = dw_detail.i_b_auto_addrow_when_downarrow = false;

    dw_inf.setdataobject(of_iscustomer() ? "d_kx_xsk" : "d_kx_jhk");
    for (u_tbbr *each : {static_cast<u_tbbr *>(&uo_add), static_cast<u_tbbr *>(&uo_delete_detail),
                         static_cast<u_tbbr *>(&uo_autocheck)})
        each->setvisible(false);

    uo_print_manager.i_s_hidecols = "rest";
    uo_print_manager.titlebandheight = 250;
    uo_print_manager.footerbandheight = kind.code == "XSK" ? 0 : 180;
    uo_print_manager.rowsofpage = kind.rowsofpage;
}

int w_kx::pfc_before_print()
{
    const int row = dw_main.getrow();
    // Returns an empty string for a null value, so that its label is not printed alone. The
    // partner and the remark do not go through it and keep their labels even when blank.
    const auto labelled = [&](const QString &label, const QString &column) {
        return dw_main.getitem(row, column).isnull() ? QString() : quoted(label + dw_main.of_getdisplay(row, column));
    };
    uo_print_manager.maintitle = quoted(i_kind.form);
    uo_print_manager.lefttitle1 = labelled("单    号：", "fplsh");
    uo_print_manager.lefttitle2 = quoted("单    位：" + dw_main.of_getdisplay(row, "khcode"));
    uo_print_manager.centertitle2 = labelled("票 据 号：", "pjh");
    uo_print_manager.righttitle2 = labelled("日期：", "djtime");
    uo_print_manager.leftfootnote1 = quoted("备注：" + dw_main.of_getdisplay(row, "remark"));
    uo_print_manager.rightfootnote1 = labelled("制单：", "opname");
    return 0;
}

int w_kx::open()
{
    // of_read fills dw_inf through this connection, so it is set before the base class opens the
    // window and a refresh can follow.
    dw_inf.settransobject(sqlca);
    return w_frame_twodw_md_3_inf_dj_with_check::open();
}

void w_kx::of_activated()
{
    w_frame_twodw_md_3_inf_dj_with_check::of_activated();
    // Documents may have been completed or paid in other windows meanwhile. Unless a refresh was
    // already due, a line with entries whose document has gone is reported.
    wf_refresh_inf();
}

// The menu leads here to enter a payment, even if the one shown was made by 结算.
void w_kx::chosen()
{
    // An unfinished payment keeps its opener, so that the new button still leads back there
    // afterwards.
    if (of_islocked())
        i_opener = {};
}

// Expects the column name, the partner and the number of the document to pay, and proposes its
// full outstanding amount.
int w_kx::pfc_lookup(const QStringList &asparams)
{
    if (asparams.value(0) != "khcode")
        return 0;
    dw_main.setitem(dw_main.getrow(), "khcode", asparams.value(1).toInt());
    // The new partner only posts the refresh. It has to run now, because the search below needs
    // the lines; if i_b_outdated is still set afterwards, reading has failed and the error has
    // been shown.
    runposted(); // fills the lines
    if (i_b_outdated)
        return -1;
    const int row = dw_detail.findvalue("ywfplsh", asparams.value(2), 1, dw_detail.rowcount());
    if (row < 1)
        return f_msginfo("该单据已经结算完毕！" + of_howtoundo(asparams.value(2)));
    dw_detail.setitem(row, "bck", dw_detail.getitem(row, "needmoney"));
    // Set after the amount, because setting the amount changes the status of the line.
    dw_detail.setitemstatus(row, 0, Primary, New); // a proposal, not an edit
    i_s_expected = "单据 %1 还没有完成";
    return of_enter(dw_detail, row);
}

// After 结算 the user goes on with the next document, not with another payment.
int w_kx::pfc_btn_new_click()
{
    // A copy, because closewindow may destroy this window. After it has succeeded, no member may
    // be used.
    const auto opener = i_opener;
    if (opener.classname.isEmpty())
        return w_frame_twodw_md_3_inf_dj_with_check::pfc_btn_new_click();
    if (closewindow(this) != 1)
        return 0;
    // If the opening window has been closed meanwhile, a fresh one of the same class takes its
    // place.
    auto *next = isinvalid(opener.window) ? qobject_cast<w_frame *>(opensheet(opener.classname)) : opener.window.data();
    if (!next)
        return -1;
    next->bringtotop();
    return next->pfc_btn_new_click();
}

void w_kx::wf_lock(bool locked)
{
    if (locked || dw_main.getitem(dw_main.getrow(), "khcode").isnull())
        of_setcaption({});
}

QString w_kx::of_undone() const
{
    const int row = dw_main.getrow();
    const Value account = row ? dw_main.getitem(row, "zhcode") : Value();
    // The special question is for a new payment whose account equals the one used last and differs
    // from the default, that is, one that was carried over and easily overlooked. In other cases
    // the usual question is enough.
    if (isstored() || identical(account, i_usual) || !identical(account, i_account))
        return w_frame_twodw_md_3_inf_dj_with_check::of_undone();
    return "账户还是“" + dw_main.of_getdisplay(row, "zhcode") + "”\n和上一张一样，不对请改";
}

bool w_kx::isedited()
{
    // A new payment without lines has nothing worth saving, so a partner who owes nothing does not
    // lead to a question on closing.
    return (isstored() || dw_detail.rowcount()) && w_frame_twodw_md_3_inf_dj_with_check::isedited();
}

// Dealings can only take back what a customer has paid or a supplier received. What went the other way is entered as if
// it had come back as an advance.
QString w_kx::of_howtocorrect() const
{
    Decimal paid;
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        paid += of_amount(row, "bck");
    // True if the money went against the normal direction. A sales receipt (`under` is set) with
    // -200 gives true != false, a refund; a payment for returned goods (`under` is empty) with 200
    // also gives true. Discounts do not count, as no money moved.
    const bool isrefund = i_kind.under.isEmpty() != (paid < 0);
    if (isrefund)
        return "\r\n\r\n款项录错了：当作又预付了一次，先录在" + of_dealings(i_kind.code) +
            "里，选“预付款”，填负数，再录在" + (of_iscustomer() ? "“款项 → 其他收入登记”" : "“款项 → 其他支出”") +
            "里，账户不变。";
    return of_howtoundo(i_kind.settles) +
        (of_iscustomer() ? "\r\n\r\n这样他又欠这笔钱了，收到的用“销售 → 客户其他往来收款”录。是别的客户付的，"
                         : "\r\n\r\n这样又欠他这笔钱了，付的用“进货 → 供应商其他往来付款”录。是付给别的供应商的，") +
        "就在他的单子上按“结算”。";
}

// --- outstanding documents ----------------------------------------------------------------

void w_kx::of_outdate(foresight how)
{
    i_b_outdated = true;
    i_how = how;
    // Posted, so that the current event can finish first. Several posts do no harm: the first
    // successful refresh clears the flag and the later ones find nothing to do.
    post(this, [this] { wf_catchup(); });
}

bool w_kx::wf_catchup()
{
    if (i_b_outdated)
        wf_refresh_inf();
    // False means that reading failed; the lines are then still stale and must not be relied on.
    return !i_b_outdated;
}

SqlError w_kx::of_read() { return dw_inf.of_read({dw_main.getitem(dw_main.getrow(), "khcode"), i_kind.settles}); }

int w_kx::of_find(const Value &document) { return dw_inf.findvalue("fplsh", document, 1, dw_inf.rowcount()); }

void w_kx::of_setcaption(const QStringList &others)
{
    QString caption = i_kind.signs.isEmpty() ? "明细" : i_kind.signs;
    // The advice on using an advance appears while the payment is open and dw_inf has a document
    // with a negative balance.
    if (!i_kind.signs.isEmpty() && !of_islocked() && dw_inf.find("needmoney < 0", 1, dw_inf.rowcount()) > 0)
        caption += "。用预付款抵货款：货款照全额结算，这里填抵掉的数，前面加负号";
    st_main_inf.settextcolor(others.isEmpty() ? 0 : 32768); // green
    st_main_inf.settext(caption + (others.isEmpty() ? "" : "。不在这里的：" + others.join("，")));
}

// Opening debts and returns are paid in windows of their own, and nothing is due on a document that is not completed.
SqlError w_kx::of_tellothers()
{
    const Value party = dw_main.getitem(dw_main.getrow(), "khcode");
    QStringList others;
    // One row per document type and state: completed or not, the lowest number and the count.
    // Completed documents appear while payend is 0 or null, the others regardless of payend.
    // Without a partner the comparison with null finds nothing.
    const SqlError failed = sqlca.readrows(
        QString("select %1, case when stat = 100 then 1 else 0 end, min(fplsh), count(*) from %2 where khcode = ?"
                " and (coalesce(stat, 0) <> 100 or coalesce(payend, '0') = '0') group by 1, 2 order by 1, 2")
            .arg(of_iscustomer() ? "saletype" : "rkfplx", of_iscustomer() ? "p_spxs" : "p_sprkd"),
        {party}, [&](Value *found) {
            const auto payment = std::ranges::find(payment_kinds, found[0].text(), &payment_kind::settles);
            if (payment == std::end(payment_kinds))
                return; // a gift
            // Three documents are shown as the lowest number followed by 等 3 张单.
            const QString more = found[3] == 1 ? "" : " 等 " + found[3].text() + " 张单";
            // Unfinished documents are named by number, because the user has to complete them
            // first. Completed ones of another kind are named by the window that pays them; those
            // of this kind are among the lines already.
            if (found[1] == 0)
                others.append(found[2].text() + more + "（还没有按“完成”）");
            else if (payment->code != i_kind.code)
                others.append(payment->place);
        });
    // With nothing outstanding anywhere, the user probably wants to enter an advance and is told
    // where.
    if (!party.isnull() && others.isEmpty() && !dw_inf.rowcount() && !i_kind.under.isEmpty())
        others.append("预付款（录在" + of_dealings(i_kind.code) + "）");
    of_setcaption(others);
    return failed;
}

void w_kx::wf_refresh_inf(int alrow)
{
    // 0 refreshes all lines, a positive number just that one.
    if (alrow < 0 || alrow > dw_detail.rowcount())
        return;
    const bool outdated = i_b_outdated;
    // Cleared before the check for a completed payment, which needs no refresh and must not stay
    // marked as stale. After a failed read the former value comes back.
    i_b_outdated = outdated && alrow != 0; // one line does not bring the others up to date
    if (!dw_main.getrow() || of_islocked())
        return;
    SqlError failed = of_read();
    if (!failed)
        failed = of_tellothers();
    if (failed) {
        f_msgerr(failed.text);
        i_b_outdated = outdated;
        return;
    }
    dw_detail.setredraw(false);
    // Changes that the user has not made must not count as unsaved; pfc_validate adds them to the next save.
    const auto take = [this](int row, int document) {
        // setcell would mark the line as changed, so the status is noted first and restored at the
        // end.
        const RowStatus status = dw_detail.getitemstatus(row, 0, Primary);
        dw_detail.setcell(row, "ywfplsh", dw_inf.getitem(document, "fplsh"));
        for (const char *column : {"yg", "needmoney"})
            dw_detail.setcell(row, column, dw_inf.getitem(document, column));
        dw_detail.setitemstatus(row, 0, Primary, status);
    };
    bool lost = false;
    // Goes upwards because removing a line shifts those below it. A line without entries moves to
    // the Filter buffer, where it does not count as a deletion by the user until pfc_validate
    // passes it on. A line with entries is deleted and reported.
    for (int row = alrow ? alrow : dw_detail.rowcount(); row >= std::max(alrow, 1); row--)
        if (const int document = of_find(dw_detail.getitem(row, "ywfplsh")); document > 0) {
            take(row, document);
        } else if (of_isempty(row)) {
            dw_detail.rowsmove(row, row, Primary, 1, Filter);
        } else {
            dw_detail.deleterow(row);
            lost = true;
        }

    // New lines are appended behind the kept ones, so the search for an existing line can stop at
    // this count.
    const int kept = dw_detail.rowcount();
    for (int document = 1; document <= dw_inf.rowcount(); document++)
        if (!kept || dw_detail.findvalue("ywfplsh", dw_inf.getitem(document, "fplsh"), 1, kept) < 1)
            take(dw_detail.insertrow(0), document);
    dw_detail.setredraw(true);
    // i_how says something about this refresh only if the lines were marked as stale when it
    // began.
    if (lost && !(outdated && i_how == foreseen))
        f_msginfo(changed);
}

// --- allocating a total --------------------------------------------------------------------

static QString money(const Decimal &amount) { return string(amount, "0.00").text(); }

// Each document takes what is still outstanding on it, until the total is used up. Returns the remainder.
Decimal w_kx::of_allocate(const QString &column, Decimal total)
{
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        // Entries already on the line reduce the room. With rooms of 300 and 500, a total of 600
        // gives 300 and 300 and leaves 0; a total of 900 fills both and returns 100.
        const Decimal room = of_amount(row, "needmoney") - of_paid(row);
        dw_detail.setitem(row, column, std::min(total, room));
        if (total <= room)
            return 0;
        total -= room;
    }
    return total;
}

void w_kx::wf_autopay()
{
    openwindow("w_input_money");
    if (usemessage.stringaction != "OK")
        return;
    const Decimal discount = usemessage.doubleparm, paid = usemessage.doubleparmex;
    // Old entries would reduce the room, and of_allocate does not touch the lines after the one
    // where the total runs out, so both columns start from zero.
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        dw_detail.setitem(row, "bczk", 0);
        dw_detail.setitem(row, "bck", 0);
    }
    const Decimal discountleft = of_allocate("bczk", discount), moneyleft = of_allocate("bck", paid);
    if (discountleft * 100 < 1 && moneyleft * 100 < 1) // older documents owe fractions of a fen
        return;
    f_msginfo("您输入的折扣和款项没有全部分配完毕，其中：\r\n\r\n  折扣余额：" + money(discountleft) +
              "\r\n  款项余额：" + money(moneyleft) +
              "\r\n\r\n请再仔细核对是否输入错误！您所输入的数据如下：\r\n\r\n  折扣：" + money(discount) +
              "\r\n\r\n  款项：" + money(paid) + (moneyleft > 0 ? of_surplus() : ""));
}

// --- saving and completing ------------------------------------------------------------------

int w_kx::pfc_validate()
{
    if (dw_detail.rowcount() < 1) {
        usemessage.stringparm = "没有发生款项数据!不能保存!";
        return -1;
    }
    if (ibcancel)
        return 0;
    // wf_refresh_inf hid its own changes from the status. Writing the same values again marks the
    // lines, so that the current debts are stored with the payment.
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        for (const char *column : {"ywfplsh", "yg", "needmoney"})
            dw_detail.setcell(row, column, dw_detail.getitem(row, column)); // marks the line for saving
    // Lines that the refresh set aside go to the Delete buffer, so that saving removes those that
    // were stored.
    dw_detail.rowsmove(1, dw_detail.filteredcount(), Filter, 1, Delete);
    return 0;
}

// Nobody gives change for some cents.
QString w_kx::of_surplus(int row) const
{
    const Decimal surplus = of_paid(row) - of_amount(row, "needmoney");
    // Paying 100 on a debt of 99.50 leaves a surplus of 0.50; without a discount so far, the hint
    // proposes -0.50. From 1 upwards the general hint about other documents or an advance is
    // given.
    return surplus * 100 >= 1 && surplus < 1
        ? "\r\n\r\n零头不用找的，“折扣”请填 " + money(of_amount(row, "bczk") - surplus) + "。"
        : of_surplus();
}

QString w_kx::of_surplus() const
{
    if (i_kind.under.isEmpty())
        return {};
    return "\r\n\r\n找的零钱不算。多" + i_kind.paid.first(1) + "的，请填在其他单据那一行，或者录在" +
        of_dealings(i_kind.code) + "里，选“预付款”。";
}

bool w_kx::of_isover(int row) const
{
    const Decimal due = of_amount(row, "needmoney"), paid = of_paid(row);
    // Below zero the comparison turns round: on a balance of -200, an entry of -250 is too much
    // and -150 is not.
    return of_isnegative(row) ? paid < due : paid > due;
}

QString w_kx::wf_check()
{
    if (dw_main.getitem(dw_main.getrow(), "khcode").isnull())
        return of_refuse(dw_main, dw_main.getrow(), "khcode", i_s_noparty);
    const int lines = dw_detail.rowcount();
    if (!lines)
        return "没有款项数据可以保存!";
    int row = 1;
    // The bound is tested first, so of_isempty is not asked about a line past the end.
    while (row <= lines && of_isempty(row))
        row++;
    if (row > lines)
        return of_refuse(dw_detail, 1, "bck", "没有金额发生！不需要保存");

    // Paying less than is due is allowed, and the document then stays open. The hint about the
    // surplus is given for positive balances only.
    for (row = 1; row <= lines; row++)
        if (of_isover(row))
            return of_refuse(dw_detail, row, "bck",
                             "单据 " + dw_detail.getitem(row, "ywfplsh").text() + " 款项数目超出" +
                                 (of_isnegative(row) ? i_kind.under + "！" : i_kind.over + "！" + of_surplus(row)));
    return {};
}

// Rounding off is ordinary, and so is the discount that settles a small rest. Most are below a tenth, and given only to
// partners who pay the rest.
QString w_kx::of_doubtdiscount(int row, const Decimal &total) const
{
    const Decimal discount = of_amount(row, "bczk").abs(), paid = of_paid(row),
                  rest = of_amount(row, "needmoney") - paid;
    // With 1000 paid in total, 21 still counts as small (20 * 50 = 1000) and 22 does not. The 22
    // passes all the same if it settles the line and is at most a tenth of what is paid there.
    const bool small = discount <= 10 || (discount - 1) * 50 <= total, settles = rest == 0; // 2 %, and to whole yuan
    // A discount as large as the line's yg is questioned even when it is small.
    const bool isgift = discount != 0 && discount == of_amount(row, "yg").abs();
    if (isgift || !(small || (settles && discount * 10 <= paid.abs())))
        return "折扣 " + money(of_amount(row, "bczk")) + " 以后不" + i_kind.paid.first(1) + "了，本次" + i_kind.paid +
            " " + money(of_amount(row, "bck"));
    // Points out a forgotten remainder, such as 0.40 after a payment. A line without payment is
    // left alone.
    if (paid != 0 && rest != 0 && rest.abs() < 1)
        return "还剩 " + money(rest) + " 没有" + i_kind.paid + "，不要了的请填到“折扣”里";
    return {};
}

QString w_kx::of_doubtamount(int row) const
{
    const Decimal due = of_amount(row, "needmoney"), paid = of_paid(row);
    // For example, 500 entered against -500 would leave -1000 instead of clearing the balance.
    if ((due < 0 && paid > 0) || (due > 0 && paid < 0)) // the debt or the prepayment grows
        return "未" + i_kind.paid + " " + money(due) + "，完成后变成 " + money(due - paid) + "，" +
            (due < 0 ? "抵扣或者退款请输入负数" : i_kind.paid + "请输入正数");
    // As after a sale, many press 结算 on an opening debt or an advance that they have just entered.
    const bool isnew = !i_opener.classname.isEmpty() && !i_kind.signs.isEmpty() &&
        dw_detail.getitem(row, "ywfplsh").text().mid(3, 6) == i_s_no.mid(3, 6); // the day in both numbers
    if (!isnew || due == 0 || paid == 0)
        return {};
    if (of_iscustomer())
        return due > 0 ? "完成表示钱已经收到，还欠着的不用结算"
                       : "这是把钱退给客户，刚收的预付款请录到“款项 → 其他收入登记”";
    return due > 0 ? "完成表示钱已经付出，还欠着的不用结算" : "这是供应商退钱，刚付的预付款请录到“款项 → 其他支出”";
}

SqlError w_kx::of_findmistakes(QList<mistake> &mistakes) const
{
    // The total is needed before the first line is judged, because of_doubtdiscount measures a
    // discount against the whole payment.
    Decimal total;
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        total += of_paid(row).abs();
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        for (const mistake &each :
             {mistake{"bczk", of_doubtdiscount(row, total), row}, {"bck", of_doubtamount(row), row}})
            if (!each.text.isEmpty())
                mistakes.append(each);
    return i_kind.signs.isEmpty() ? SqlError() : of_findrest(mistakes);
}

// Where an advance pays for a part of the goods, some enter only the money for the rest on their document. It then
// stays open with the amount of the advance, and the account lacks as much.
SqlError w_kx::of_findrest(QList<mistake> &mistakes) const
{
    Decimal used;
    int first = 0;
    // Going upwards leaves `first` at the topmost line that uses an advance, where the message
    // will appear. Entries of -300 and -200 add up to 500 in `used`.
    for (int row = dw_detail.rowcount(); row > 0; row--)
        if (of_amount(row, "needmoney") < 0 && of_amount(row, "bck") < 0) {
            used -= of_amount(row, "bck");
            first = row;
        }
    if (!first)
        return {};
    // A separate store with the layout of dw_inf, so that reading the goods documents does not
    // disturb the list on which the lines depend.
    n_ds goods;
    goods.setdataobject(dw_inf.dataobject());
    goods.settransobject(sqlca);
    if (const SqlError failed =
            goods.of_read({dw_main.getitem(dw_main.getrow(), "khcode"), of_iscustomer() ? "XSD" : "JHD"}))
        return failed;
    // Only an exact match is reported: a document with a nonzero yj that still lacks precisely the
    // sum of the advances used.
    for (int row = 1; row <= goods.rowcount(); row++)
        if (goods.getitem(row, "yj").number() != 0 && goods.getitem(row, "needmoney").number() == used)
            mistakes.append({"bck",
                             goods.getitem(row, "fplsh").text() + " 还剩 " + money(used) + " 没有" + i_kind.paid +
                                 "，用这笔钱抵的，请先在那张单上按“结算”",
                             first});
    return {};
}

// Runs under the write lock: what it reads stays true until the COMMIT, also on a server.
QString w_kx::wf_oper()
{
    if (const SqlError failed = of_read())
        return failed.text;
    i_account = dw_main.getitem(dw_main.getrow(), "zhcode");

    QList<Value> settled;
    // Goes upwards because lines without entries are deleted on the way; a completed payment keeps
    // just the documents that it pays.
    for (int row = dw_detail.rowcount(); row > 0; row--) {
        if (of_isempty(row)) {
            dw_detail.deleterow(row);
            continue;
        }
        const Value document = dw_detail.getitem(row, "ywfplsh");
        const int found = of_find(document);
        const Decimal due = of_amount(row, "needmoney");
        // The debt on the line must equal the one just read; otherwise someone has paid or changed
        // the document meanwhile. The refresh is `foreseen` because the returned text already
        // tells the user.
        if (found < 1 || dw_inf.getitem(found, "needmoney").number() != due) {
            of_outdate(foreseen);
            return changed;
        }
        // A document paid in part is not marked and will be offered again with its rest.
        if (of_paid(row) != due)
            continue;
        if (!isknown(i_kind))
            return "未知的单据类型！";
        settled.append(document);
    }
    return of_mark("payend = '1', payendtime = :day", {dw_main.getitem(dw_main.getrow(), "djtime")}, settled);
}

QString w_kx::of_unsettle()
{
    if (!isknown(i_kind))
        return "未知的单据类型!";
    QList<Value> documents;
    // Includes documents that were paid only in part; they were open before and stay so.
    for (int row = 1; row <= dw_detail.rowcount(); row++)
        documents.append(dw_detail.getitem(row, "ywfplsh"));
    return of_mark("payend = '0'", {}, documents);
}

// Updates these documents; `changes` is the SET clause. Returns "" or the error.
QString w_kx::of_mark(const QString &changes, Arguments args, const QList<Value> &documents) const
{
    // Nothing to mark is a success, for instance when the payment settles no document completely.
    if (documents.isEmpty())
        return {};
    const QString table = of_iscustomer() ? "p_spxs" : "p_sprkd";
    const SqlError failed =
        sqlca.exec("update " + table + " set " + changes + " where fplsh in (:documents)", args << documents);
    // The number of updated rows must match the list, so a document that has disappeared, or one
    // listed twice, counts as an error even if the statement itself succeeded.
    return !failed && sqlca.sqlnrows == documents.size() ? "" : "结清处理出现意外错误\r\n\r\n" + failed.text;
}
