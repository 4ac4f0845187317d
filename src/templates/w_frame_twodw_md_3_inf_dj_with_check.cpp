#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"

#include "platform/value/convert.h"
#include "platform/value/plaintext.h"
#include "services/messages.h"
#include "services/texts.h"
#include "templates/references.h"
#include "uibase/data/n_custom_message.h"
#include "vantor/n_cst_spec.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

using document = w_frame_twodw_md_3_inf_dj_with_check;

static const QString changed = "单据状态已经改变，请重新打开本单据!";

document::w_frame_twodw_md_3_inf_dj_with_check(const document_controls &controls) :
    w_frame_twodw_md_3({.main = controls.main, .detail = controls.detail})
{
    uo_prior.is_keys = "Ctrl+PgUp";
    uo_next.is_keys = "Ctrl+PgDown";
    uo_prior.i_b_repeats = uo_next.i_b_repeats = true;
    uo_new.is_text = "新单";
    uo_add.is_text = "商品";
    uo_delete_detail.is_text = "删除商品";
    for (const QString column : {"spmc", "spgg", "spdw", "spbz", "spbzs"})
        i_product_cols.append({column, "p_spxxb_" + column});
}

bool document::isstored() const
{
    return dw_main.getrow() && dw_main.getitemstatus(dw_main.getrow(), 0, Primary) < New;
}

bool document::isedited()
{
    return isstored() || dw_main.of_all_child_need_update() ? w_frame_twodw_md_3::of_need_save()
                                                            : dw_main.of_isedited(i_partner_cols);
}

bool document::of_islocked() const
{
    return isstored() && dw_main.getitem(dw_main.getrow(), i_s_main_stat_fieldname, Primary, true) == i_i_lock;
}

// Provides a line to type into, and enables the buttons that fit the document's status.
void document::settle()
{
    const bool locked = of_islocked();
    if (std::exchange(i_b_emptyline, false) && !locked) {
        keepstill([this] {
            const int row = dw_detail.insertrow(0);
            if (i_b_atemptyline)
                dw_detail.moveto(row, dw_detail.nextcell({row, 0}, true).column);
        });
    }
    if (dw_detail.rowcount() == 0)
        dw_detail.pfc_zerorows();
    for (u_dw *grid : {static_cast<u_dw *>(&dw_main), static_cast<u_dw *>(&dw_detail)}) {
        grid->modify(locked ? "grid.readonly=yes" : "grid.readonly=no");
        grid->setclosed(locked);
    }
    for (u_tbbr *each : {&uo_save, &uo_delete_main, &uo_add, &uo_delete_detail, &uo_autocheck, &uo_lock})
        if (each->enabled() == locked)
            each->setenabled(!locked);
    wf_lock(locked);
    of_advise();
    i_b_waits = true;
}

// --- which document -----------------------------------------------------------------------

int document::pfc_open()
{
    if (uo_print_manager.i_b_use_keyword && uo_print_manager.of_getkeyword().isEmpty()) {
        uo_print_manager.of_setkeyworddw(&dw_main);
        uo_print_manager.of_decodekeywordfromdw(dw_main);
    }
    const GridCore *products = dw_detail.getchild("p_spxxb_spdm");
    settakesscans(products && products->columnnumber("txm")); // otherwise the lines name documents or amounts
    return begin();
}

bool document::wf_catchup()
{
    static_cast<document_lines &>(dw_detail).of_entertyped();
    return true;
}

int document::scanned(const QString &code) { return static_cast<document_lines &>(dw_detail).of_enterscan(code); }

// Deletes a document that was stored only for its print, once the user has answered 否. Called only when the window
// leaves the document, since after the question the user may still decide to stay. A document that another desk has
// changed stays, without a message box: that would take the keys typed for the next document. One whose correction was
// refused stays too, since somebody may hold the paper; only the correction is dropped.
void document::dropunwanted()
{
    if (!i_since.isunwanted || !isprinted() || (i_since.isrefused && isedited()))
        return;
    if (const Reading<bool> same = isasread(); !same.failed() && !*same)
        return;
    dw_main.of_set_nocheck_option(true);
    dw_main.deleterow(dw_main.getrow());
    dw_main.of_set_nocheck_option(false);
}

void document::leave()
{
    dropunwanted();
    i_since = {};
    i_s_expected.clear();
    i_answered.clear();
}

int document::pfc_close()
{
    leave();
    return w_frame_twodw_md_3::pfc_close();
}

int document::begin()
{
    leave();
    dw_main.of_set_nocheck_option(true);
    dw_main.reset();
    const int row = dw_main.insertrow(0);
    dw_main.of_set_nocheck_option(false);
    dw_detail.reset(); // inserts its empty line again, with what the header has by now
    pfc_after_new();
    setuntouched();
    settle();
    return of_enter(dw_main, row);
}

void document::setuntouched()
{
    for (u_dw *grid : {static_cast<u_dw *>(&dw_main), static_cast<u_dw *>(&dw_detail)}) {
        for (int each = 1; each <= grid->rowcount(); each++)
            grid->setitemstatus(each, 0, Primary, New);
        grid->of_setmodifiedflag(false);
    }
    i_s_no = number();
}

void document::of_activated()
{
    w_frame_twodw_md_3::of_activated();
    const bool advised = !i_s_advice.isEmpty();
    if (advised)
        of_advise(); // the user may have followed it in another window
    if (!dw_main.getrow() || isstored() || haspending())
        return;
    if (advised && i_s_advice.isEmpty()) {
        begin(); // proposes the first warehouse
        return;
    }
    // Other desks store documents meanwhile, so an untouched new document takes the number that is next now.
    const QString next = wf_getno();
    if (next.isEmpty() || next == number())
        return;
    dw_main.setitem(dw_main.getrow(), i_s_main_no_fieldname, next);
    setuntouched();
}

// The window may stay in front all day, while other desks change partners and prices.
void document::relist()
{
    if (!gnv_app.of_getnetwork().isEmpty())
        w_frame::of_activated();
}

void document::renew()
{
    if (std::exchange(i_b_waits, false))
        of_activated();
}

int document::show(const QString &number)
{
    relist(); // the document may name what other desks have entered
    if (number != i_s_no)
        leave();
    i_s_no = number;
    dw_main.of_rollback();
    i_since = {};
    if (dw_main.rowcount() == 0) // deleted meanwhile
        return begin();
    settle();
    return 1;
}

int document::wf_goto_no(const QString &number)
{
    if (!of_ask_save())
        return -1;
    const QString typed = number.trimmed(), plain = plaincode(typed).toUpper();
    QStringList numbers{i_s_no_fieldname};
    if (!i_s_no_fieldnameex.isEmpty()) // older numbers were stored as typed, with blanks or in full width
        numbers += {i_s_no_fieldnameex, "upper(trim(" + i_s_no_fieldnameex + ", ' \u3000" + unseensigns + "'))"};
    for (const QString &each : std::as_const(numbers)) {
        Value found;
        if (const SqlError failed = sqlca.read("select max(" + i_s_no_fieldname + ") from " + i_s_no_tablename +
                                                   " where " + each + " in (:typed, :plain, :wide)" + condition(),
                                               {typed, plain, fullwidth(plain)}, {&found})) {
            f_msgerr(failed.text);
            return -1;
        }
        if (!found.isnull())
            return show(found.text());
    }
    f_msginfo("没有找到指定的单据!");
    return -1;
}

void document::neighbour(bool next)
{
    if (!of_ask_save())
        return;
    Value found;
    const SqlError failed =
        sqlca.read(QString("select %1(%2) from %3 where %2 %4 ?")
                           .arg(next ? "min" : "max", i_s_no_fieldname, i_s_no_tablename, next ? ">" : "<") +
                       condition(),
                   {i_s_no}, {&found});
    if (failed)
        f_msgerr(failed.text);
    else if (found.isnull())
        f_msginfo(next ? "已经是最后一张单据！" : "已经是第一张单据！");
    else
        show(found.text());
}

int document::pfc_btn_new_click()
{
    if (!of_ask_save())
        return 0;
    relist();
    return begin();
}

int document::pfc_btn_query_click()
{
    if (!of_ask_save())
        return 0;
    usemessage.stringaction.clear();
    usemessage.stringparm = i_s_kind;
    openwindow(i_s_picker.isEmpty() ? "w_term_no" : i_s_picker);
    const bool chosen = i_s_picker.isEmpty() ? !usemessage.stringparm.isEmpty() : usemessage.stringaction == "OK";
    return chosen ? wf_goto_no(usemessage.stringparm) : 0;
}

int document::pfc_rollback()
{
    if (!isstored()) // there is nothing to go back to
        return document::pfc_btn_new_click();
    // If the current line was new, the user types the correct product next: into an empty line, not over another.
    i_b_emptyline = i_b_atemptyline =
        dw_detail.i_b_auto_addrow_when_downarrow && dw_detail.getitemstatus(dw_detail.getrow(), 0, Primary) >= New;
    int answer = 0;
    const auto read = [&] { answer = show(i_s_no); };
    i_b_emptyline ? keepstill(read) : dw_detail.of_reread(read);
    return answer;
}

int document::of_delete_main()
{
    const QString no = number();
    const QDate day = dateof(i_s_main_date_fieldname);
    if (dw_main.deleterow(dw_main.getrow()) < 1)
        return -1;
    const int answer = begin();
    tellseen(no, day); // it may have been completed before
    return answer;
}

void document::of_delete_detail()
{
    keepstill([this] { // the user may already be aiming at the next line to delete
        if (dw_detail.rowcount() == 1 && (!hasproduct(1) || dw_detail.accepttext() == 1))
            dw_detail.insertrow(0); // takes over the warehouse of the line that is deleted
        w_frame_twodw_md_3::of_delete_detail();
        static_cast<document_lines &>(dw_detail).of_beginline();
    });
}

void document::keepstill(const std::function<void()> &change)
{
    const int first = dw_detail.describe("grid.firstrowonpage").toInt();
    const int across = dw_detail.describe("grid.horizontalscrollposition").toInt();
    change();
    dw_detail.showagain(first, across);
}

// --- before each save ---------------------------------------------------------------------

bool document::hasproduct(int row) const
{
    const QString product = dw_detail.getitem(row, i_s_line_key).text().trimmed();
    return !product.isEmpty() && product != "0";
}

bool document::hasquantity(int row) const
{
    QStringList columns;
    f_decodestrtoarray(i_s_line_qty, columns);
    return std::ranges::any_of(
        columns, [&](const QString &column) { return dw_detail.getitem(row, column).number() != Decimal(0); });
}

bool document::haslines() const
{
    int line = dw_detail.rowcount();
    while (line && !of_iswritten(line))
        line--;
    return line;
}

// Accepts what is typed, and removes lines without a product; false after a message box.
bool document::of_prepare()
{
    if (dw_main.getrow() == 0) {
        f_msginfo("没有单据可以保存!");
        return false;
    }
    if (dw_main.of_all_accept_text() != 1 || !wf_catchup())
        return false;
    if (!i_s_line_key.isEmpty()) {
        for (int row = 1; row <= dw_detail.rowcount(); row++)
            if (!hasproduct(row) && hasquantity(row)) {
                i_since.isrefused = true;
                of_enter(dw_detail, row);
                f_msginfo(i_s_noproduct.arg(row));
                return false;
            }
        const int last = dw_detail.rowcount();
        i_b_emptyline = last && !hasproduct(last);
        i_b_atemptyline = dw_detail.getrow() == last;
        keepstill([&] {
            for (int row = last; row > 0; row--)
                if (!hasproduct(row))
                    dw_detail.GridCore::deleterow(row);
        });
    }
    return true;
}

QString document::of_refuse(u_dw &grid, int row, const QString &column, const QString &text)
{
    i_b_atemptyline = i_b_atemptyline && &grid != &dw_detail;
    return w_frame_twodw_md_3::of_refuse(grid, row, column, text);
}

// --- goods --------------------------------------------------------------------------------

int document::of_choose(const QString &picker, std::function<void(int row)> after)
{
    const QList<std::pair<QString, QString>> code{{"spdm", "p_spxxb_spdm"}};
    int added = 0;
    if (!of_pick({.picker = picker,
                  .key = i_s_line_key,
                  .columns = code + i_product_cols,
                  .drop_empty = i_b_drop_empty,
                  .after = [&](int row) {
                      added++;
                      if (after)
                          after(row);
                  }}))
        return 0;
    renew();
    of_productschanged(dw_detail.rowcount() - added + 1, dw_detail.rowcount());
    auto &lines = static_cast<document_lines &>(dw_detail);
    return added ? lines.of_toquantity("zjsl") : lines.of_beginline();
}

QString document::of_move(const QList<n_cst_spec::movement> &goods, bool direct)
{
    return gnv_spec.of_addkc(goods, direct, dw_main.getitem(dw_main.getrow(), i_s_main_date_fieldname), number());
}

// --- the transaction ----------------------------------------------------------------------

// A new document has no number yet if the numbers could not be read when it was begun.
bool document::renumber()
{
    if (dw_main.of_wouldsavetwice()) // after a save in doubt the document itself may have that number
        return false;
    const QString proposed = number();
    int taken = 0;
    if (const SqlError failed =
            sqlca.read("select count(*) + (select count(*) from p_fpdetail where djfplsh = :no) from " +
                           i_s_no_tablename + " where " + i_s_no_fieldname + " = :no",
                       {proposed}, {&taken}))
        return !f_msginfo(sqlca.of_undo(failed));
    if (!taken && !proposed.isEmpty())
        return true;
    const QString next = wf_getno();
    if (next.isEmpty()) {
        sqlca.rollback();
        return false;
    }
    dw_main.setitem(dw_main.getrow(), i_s_main_no_fieldname, next);
    i_s_no = next;
    return true;
}

QString document::wf_getno() { return gnv_spec.of_getnextval(i_s_kind); }

// Whether the stored document is still as it was read.
Reading<bool> document::isasread()
{
    const Value no = dw_main.getitem(dw_main.getrow(), i_s_main_no_fieldname, Primary, true);
    const Reading<bool> same = dw_main.isasread(i_s_main_no_fieldname, no);
    return same.failed() || !*same ? same : dw_detail.isasread(dw_detail.i_s_detail_link_col_name, no);
}

// Begins the transaction that changes the document. A new one gets a free number; a stored one is refused if another
// desk has changed, completed, reopened or deleted it. Until the COMMIT no other desk can do that, or take the number.
bool document::claim(int status)
{
    if (!isstored()) {
        const SqlError failed = sqlca.exec("begin");
        return failed ? !f_msginfo(sqlca.of_undo(failed)) : renumber();
    }

    const QString no = dw_main.getitem(dw_main.getrow(), i_s_main_no_fieldname, Primary, true).text();
    if (const SqlError failed =
            sqlca.exec(QString("update %1 set stat = stat where %2 = ? and coalesce(stat, 0) %3 ?")
                           .arg(i_s_no_tablename, i_s_no_fieldname, status == i_i_lock ? "=" : "<>"),
                       {no, i_i_lock}))
        return !f_msginfo(sqlca.of_undo(failed));
    const Reading<bool> same = sqlca.sqlnrows == 1 ? isasread() : false;
    if (same.failed())
        return !f_msginfo(sqlca.of_undo(same.error()));
    if (*same)
        return true;
    i_since.isoutdated = true;
    return !f_msginfo(sqlca.of_undo(changed));
}

// Moves the cursor to a cell whose record has been deleted since it was chosen, and returns the refusal, or "". Columns
// of these names mean the same in all documents.
QString document::whatisgone()
{
    static const reference references[] = {
        reference::partner("khcode", {}), reference::staff("handler"),    reference::entry("zhcode", "账户", "SFKFS"),
        reference::product("spcode"),     reference::warehouse("ckcode"), reference::warehouse("dcckcode"),
        reference::warehouse("drckcode"),
    };
    for (u_dw *grid : {static_cast<u_dw *>(&dw_main), static_cast<u_dw *>(&dw_detail)})
        for (const reference &each : references) {
            const QString column = grid->of_getcolnamebyfieldname(each.column);
            if (column.isEmpty())
                continue;
            QList<Value> keys;
            for (int row = 1, number = grid->columnnumber(column); row <= grid->rowcount(); row++)
                keys.append(grid->getitem(row, number));
            const Reading<int> row = each.firstgone(keys);
            if (row.failed())
                return row.error().text;
            if (*row) // a product is typed by its code
                return of_refuse(*grid, *row, column == i_s_line_key ? "p_spxxb_spdm" : column,
                                 each.column == "khcode" ? i_s_noparty : "该" + each.what + "已经不存在，请重新选择!");
        }
    return {};
}

bool document::recheck(bool completing)
{
    QString refusal = wf_recheck(completing);
    if (refusal.isEmpty())
        refusal = whatisgone();
    if (refusal.isEmpty())
        return true;
    f_msginfo(sqlca.of_undo(refusal));
    w_frame::of_activated(); // the lists then offer what is stored now
    return false;
}

// --- saving and completing ------------------------------------------------------------------

void document::setkept()
{
    i_s_no = number();
    i_since.isprinted = i_since.isrefused = false;
}

bool document::isvalid()
{
    if (pfc_validate() != -1)
        return true;
    i_since.isrefused = true;
    return !f_msginfo(usemessage.stringparm);
}

int document::pfc_full_update()
{
    const auto settled = qScopeGuard([this] { settle(); });
    if (!of_prepare())
        return -1;
    if (isprinted() && !isedited()) { // there is nothing to store, and others may have changed it
        const Reading<int> there = sqlca.readone<int>(
            QString("select count(*) from %1 where %2 = ?").arg(i_s_no_tablename, i_s_no_fieldname), {number()});
        if (!there.failed() && *there) {
            setkept();
            return 1;
        }
    }
    if (!isvalid() || !claim(i_i_normal) || !recheck(false) || dw_main.of_all_update() != 1)
        return -1;
    setkept();
    return 1;
}

bool document::complete()
{
    const bool completed = finish();
    if (completed)
        tellseen(number(), dateof(i_s_main_date_fieldname));
    return completed;
}

bool document::finish()
{
    const auto settled = qScopeGuard([this] { settle(); });
    if (!of_prepare())
        return false;
    const int row = dw_main.getrow();
    QString refusal = wf_check();
    if (refusal.isEmpty() && !i_s_main_date_fieldname.isEmpty() &&
        dw_main.getitem(row, i_s_main_date_fieldname).isnull())
        refusal = of_refuse(dw_main, row, i_s_main_date_fieldname, "请指定单据日期!");
    if (!refusal.isEmpty()) {
        const QString missing = of_nowarehouse().replace('\n', "，");
        return !f_msginfo(refusal + (missing.isEmpty() ? "" : "\r\n\r\n" + missing + "。"));
    }
    if (!isvalid() || !wf_agreed())
        return false;
    const auto post = [this] { return wf_oper(); };
    if (!claim(i_i_normal) || !recheck(true) || !carryout(i_i_lock, post, f_msgerr))
        return false;
    setkept();
    return true;
}

// A late entry, correction or deletion posts again what a stock-taking has already adjusted.
void document::tellseen(const QString &no, QDate day)
{
    if (of_warehouses(1).isEmpty())
        return;
    const Reading<QStringList> seen = gnv_spec.of_getseen(no, day);
    if (seen.failed())
        f_msgerr(seen.error().text);
    else if (!seen->isEmpty())
        f_msginfo("这些商品已经盘点过：\r\n\r\n" + seen->join("\r\n") +
                  "\r\n\r\n这张单又改了库存，现在的库存多半不对，请再盘一次。");
}

// Finishes the transaction that claim has begun: does the work, gives the document that status and commits. On failure
// rolls back, restores the grids, shows the reason and returns false.
bool document::carryout(int status, const std::function<QString()> &work, int (*tell)(const QString &))
{
    const GridCore::FullState header = dw_main.getfullstate(), lines = dw_detail.getfullstate();
    const QString error = work();
    if (error.isEmpty()) {
        // Only after the work: a payment deducts what completed payments have settled, and must not be one of them yet.
        dw_main.setitem(dw_main.getrow(), i_s_main_stat_fieldname, status);
        if (dw_main.of_all_update() == 1)
            return true;
    }
    sqlca.rollback();
    dw_main.setfullstate(header);
    dw_detail.setfullstate(lines);
    if (!error.isEmpty())
        tell(error);
    return false;
}

// Why a completed document cannot be reopened, or "".
QString document::whyfinal() const
{
    const Reading<bool> may = gnv_spec.of_canmodify_dj(number().left(3), number());
    if (may.failed())
        return may.error().text;
    if (*may)
        return "";
    QString open; // deleting open payments does not help if one is completed
    int paid = 0;
    if (const SqlError failed = sqlca.read(
            "select case when max(stat) < :completed then max(fplsh) end, max(paid) from ("
            "select m.fplsh, m.stat, 1 paid from p_paymentdetail d join p_payment m on m.fplsh = d.fplsh"
            " where d.ywfplsh = :no union all"
            " select m.fplsh, m.stat, 0 from p_fpdetail d join p_fp m on m.fplsh = d.fplsh where d.djfplsh = :no) r",
            {completed, number()}, {&open, &paid}))
        return failed.text;
    const QString refusal = "本单据已经发生款项数据，所以不能再修改了！";
    if (!open.isEmpty())
        return refusal + "\r\n\r\n请先删除未完成的款项单或发票：" + open;
    const bool hasreturns = i_s_kind == "XSD" || i_s_kind == "JHD";
    return refusal + (hasreturns ? "\r\n\r\n单据开错了：多开的用退货单退回，少开的再开一张。" : "") +
        (paid ? of_howtoundo(number()) : "");
}

QString document::of_dealings(const QString &document)
{
    return document.startsWith('X') ? "“销售 → 客户其他往来”" : "“进货 → 供应商其他往来”";
}

QString document::of_howtoundo(const QString &document)
{
    const bool customer = document.startsWith('X');
    if (document.mid(1, 2) == "TH") // such dealings cannot take a refund back
        return QString("\r\n\r\n退货单开错了：照样开一张%1单，再按“结算”，就抵掉了。").arg(customer ? "销售" : "进货");
    return QString("\r\n\r\n款项录错了：打开%1，%2不变，“项目”选“期初”，“金额”填 0，按“完成”，再按“结算”，"
                   "账户不变，“本次%3”填录错的数，前面加负号，按“完成”。")
        .arg(of_dealings(document), customer ? "客户" : "供应商", customer ? "收款" : "付款");
}

int document::of_reopen(const QString &quantity)
{
    const auto negate = [&] {
        for (int row = 1; row <= dw_detail.rowcount(); row++)
            dw_detail.setcell(row, quantity, -dw_detail.getitem(row, quantity));
    };
    const auto reverse = [&] {
        negate();
        const QString error = wf_oper();
        negate();
        return error;
    };
    return of_unlock(reverse, f_msginfo);
}

int document::of_unlock(const std::function<QString()> &takeback, int (*tell)(const QString &))
{
    if (!of_islocked())
        return f_msginfo("当前单据还没有完成！");
    if (const QString refusal = whyfinal(); !refusal.isEmpty())
        return f_msginfo(refusal);
    if (f_msgokcancel("您确定要修改这张已经完成的单据的状态到未完成吗？") != 1)
        return 0;
    const QScopedValueRollback cancelling(ibcancel, true);
    if (pfc_validate() == -1)
        return f_msginfo(usemessage.stringparm);
    if (!claim(i_i_lock))
        return 0;
    if (const QString refusal = whyfinal(); !refusal.isEmpty()) // it was paid while the question was open
        return !f_msginfo(sqlca.of_undo(refusal));

    const bool opened = carryout(i_i_normal, takeback, tell);
    settle();
    if (opened) {
        i_s_expected = "单据 %1 取消完成以后还没有重新完成";
        QList<question> questions; // most documents are reopened to correct something else
        if (!wf_questions(questions))
            setanswered(questions);
    }
    return opened ? f_msginfo("成功取消完成状态，您可以开始修改这张单据了！") : 0;
}

int document::of_print(bool preview)
{
    if (!of_accept())
        return 0;
    // A document is stored before it is printed, so that no other desk takes its number and it is completed as the
    // paper shows it. Without lines it is a form to fill in by hand, and is not stored.
    if (!preview && haslines() && (!isstored() || isedited())) {
        const bool undecided = !isstored() || isprinted();
        if (pfc_full_update() == -1)
            return 0;
        if (undecided)
            i_since.isprinted = true;
    }
    const Reading<bool> same = isstored() ? isasread() : true;
    if (same.failed())
        return f_msginfo(same.error().text);
    return *same ? w_frame_twodw_md_3::of_print(preview) : f_msginfo(changed);
}

// --- what several documents do --------------------------------------------------------------

int document::of_pay(const QString &partycolumn, const QString &key, const QString &window)
{
    if (!of_islocked())
        return f_msginfo("本单据还没有完成，不能结算！");
    if (!f_validate_privilege(mainroot, key, gnv_logininf.of_getuserid(), true))
        return 0;
    const Value party = dw_main.getitem(dw_main.getrow(), partycolumn);
    const Reading<int> asshown =
        sqlca.readone<int>(QString("select count(*) from %1 where %2 = ? and stat = ? and khcode = ?")
                               .arg(i_s_no_tablename, i_s_no_fieldname),
                           {number(), i_i_lock, party});
    if (asshown.failed())
        return f_msgerr(asshown.error().text);
    if (!*asshown)
        return f_msginfo(changed);
    auto *payment = qobject_cast<document *>(opensheet(window, Another));
    if (!payment)
        return 0;
    payment->i_opener = {this, classname()};
    return payment->pfc_lookup({"khcode", party.text(), number()});
}

QString document::of_howtodeliver() const
{
    return "\r\n\r\n缺的是“" + dw_detail.describe(of_linecol("shtotal") + "_t.text") + "”：按“自动核对”就会填好。";
}

void document::of_paper()
{
    Value width, height, rows, useit;
    if (const SqlError failed =
            sqlca.read("select paperwidth, paperheight, rowsofpage, useit from t_user_paper where id = ?", {ptshd},
                       {&width, &height, &rows, &useit})) {
        f_msgerr(failed.text); // the paper stays as it was
        return;
    }
    const bool own = useit.text() == "1" && width.number() > 0 && height.number() > 0 && rows.whole() > 0;
    if (own)
        iuoprinter.of_setuserdefinepaper({width.text().toDouble(), height.text().toDouble()});
    else
        iuoprinter.of_restoredefaultpaper();
    dw_detail.modify(QString("grid.print.paper.size=%1").arg(own ? custompapersize : defaultpaper));
    uo_print_manager.rowsofpage = own ? int(rows.whole()) : print_settings().rowsofpage;
}

QString document::of_twice(const QString &column)
{
    QSet<qint64> above;
    for (int row = 1; row <= dw_detail.rowcount(); row++) {
        const qint64 product = dw_detail.getitem(row, column).whole64();
        if (above.contains(product))
            return of_refuse(dw_detail, row, "p_spxxb_spdm",
                             "商品 " + dw_detail.getitem(row, "p_spxxb_spdm").text() + " 重复，请检查!");
        above.insert(product);
    }
    return {};
}
