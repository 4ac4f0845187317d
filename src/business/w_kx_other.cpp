/*
 * Keeps a month's list of receipts or payments that settle no document; one row of other_kinds
 * supplies the title, the item list and the type under which entries are read and stored. Reading
 * a month ends in of_begin, which appends a fresh row that pfc_afterinsertrow fills with handler,
 * date and type. Choosing an item there lets of_proposeaccount set an account, and isproposed
 * tells from the cell status and i_l_looked whether the user has since dealt with it. Changing the
 * row or a cell, or opening the account list, leads to of_inform, which rewrites the toolbar text.
 */
#include "business/w_kx_other.h"

#include "platform/ui/keyboard.h"
#include "platform/value/clock.h"
#include "platform/value/convert.h"
#include "templates/references.h"
#include "uibase/data/n_custom_message.h"

// The code is written to djtype in new rows and is also the argument for reading the month and for
// finding the last account, so a changed code would no longer match the entries already stored.
const other_kind other_kinds[2] = {
    {.window = "w_kx_other_sk",
     .code = "SK",
     .title = "其他收款",
     .item = "收入项目",
     .items = "SRXM",
     .goods = "收货款请用“款项 → 销售收款登记”"},
    {.window = "w_kx_other_fk",
     .code = "FK",
     .title = "其他付款",
     .item = "支出项目",
     .items = "ZCXM",
     .goods = "付货款请用“款项 → 进货付款登记”"},
};

w_kx_other::w_kx_other(const other_kind &kind) : w_frame_onedw_1({.main = make<entries>}), i_kind(kind)
{
    settitle(kind.title);
    i_b_month = true;
    dw_main.setdataobject("d_kx_other");
    dw_main.i_s_autouniquefiltercol = "handler,khcode";
    dw_main.i_b_offer_again = true;
    uo_print_manager.titlebandheight = 180;
    uo_print_manager.i_i_title_level_count = uo_print_manager.i_i_footer_level_count = 0;
}

int w_kx_other::pfc_before_print()
{
    // The title is an expression, hence the quotes; for SK in March 2024 it prints 2024年3月其他收款清单.
    uo_print_manager.maintitle = quoted(QString("%1年%2月%3清单").arg(i_i_year).arg(i_i_month).arg(i_kind.title));
    return 0;
}

int w_kx_other::pfc_dw_main_retrieve()
{
    // Only a year or month of 0 is replaced, so one that is already set survives rereading.
    if (!i_i_year)
        i_i_year = gnv_logininf.of_getworkyear();
    if (!i_i_month)
        i_i_month = gnv_logininf.of_getworkmonth();
    return dw_main.retrieve({i_i_year, i_i_month, i_kind.code}) < 0 ? -1 : of_begin();
}

int w_kx_other::of_begin()
{
    const int last = dw_main.rowcount();
    // A row with input is NewModified and stays; only a row that is still New is replaced, so
    // repeated calls do not pile up blank rows.
    if (last && dw_main.getitemstatus(last, 0, Primary) == New)
        dw_main.GridCore::deleterow(last); // its date may be yesterday's
    return of_enter(dw_main, dw_main.insertrow(0));
}

// --- accounts ---------------------------------------------------------------------------

Value w_kx_other::of_firstaccount() const
{
    // Without a list, or with an empty one, the result is an empty Value.
    const GridCore *accounts = dw_main.getchild("zhcode");
    return accounts && accounts->rowcount() ? accounts->getitem(1, dw_main.describe("zhcode.dddw.datacolumn"))
                                            : Value();
}

bool w_kx_other::isproposed(int row) const
{
    // The comparison covers New and NewModified, so stored entries never count as proposed. The
    // row is compared by its id, because row numbers shift when a row above is deleted.
    return dw_main.getitemstatus(row, 0, Primary) >= New &&
        dw_main.getitemstatus(row, "zhcode", Primary) == NotModified && dw_main.getrowidfromrow(row) != i_l_looked;
}

// Rent is paid by bank each month, and stamps in cash, whatever was entered just before.
void w_kx_other::of_proposeaccount(int row)
{
    const Value item = dw_main.getitem(row, "kxxm");
    Value account;
    if (const SqlError failed = sqlca.read("select zhcode from p_paymentother where id ="
                                           " (select max(id) from p_paymentother where djtype = ? and kxxm = ?)",
                                           {i_kind.code, item}, {&account})) {
        f_msgerr(failed.text);
        return;
    }
    // The loop runs to the end, so the nearest unsaved entry above wins. If the stored one used
    // the bank and row 3 cash, row 5 with the same item gets cash.
    for (int above = 1; above < row; above++) // those that are not stored yet are newer
        if (dw_main.getitemstatus(above, 0, Primary) == NewModified && identical(dw_main.getitem(above, "kxxm"), item))
            account = dw_main.getitem(above, "zhcode");
    // Going back to the first account removes what an earlier choice of item had proposed, in case
    // the next call sets nothing.
    dw_main.setitem(row, "zhcode", of_firstaccount());
    dw_main.of_setitemmustindddw(row, "zhcode", account);
    dw_main.setitemstatus(row, "zhcode", Primary, NotModified); // still nobody's choice
}

void w_kx_other::of_inform()
{
    const int row = dw_main.getrow();
    // An untouched row is New, not NewModified, so it shows the plain month text.
    const bool isnew = row && dw_main.getitemstatus(row, 0, Primary) == NewModified,
               istakenover = isnew && isproposed(row) && !identical(dw_main.getitem(row, "zhcode"), of_firstaccount());
    const QDate day = isnew ? dw_main.getitem(row, "djtime").date() : QDate(), month(i_i_year, i_i_month, 1);
    const bool iselsewhere = day.isValid() && QDate(day.year(), day.month(), 1) != month;
    // A date outside the month comes before the account: an entry of 3 April in the list of March
    // gets the date text even if its account is also only proposed.
    pfc_setinformation(
        iselsewhere ? "日期是" + day.toString("M月d日") + "，这一笔不在" + month.toString("M月") + "里，不对请改"
            : istakenover ? "账户还是“" + dw_main.of_getdisplay(row, "zhcode") + "”，和上次一样，不对请改"
                          : month.toString("yyyy年M月。其他月份按“月份”。") + i_kind.goods);
}

// --- saving -----------------------------------------------------------------------------

// An entry without a date would be listed in no month. The amount may have been typed into another cell, as 票据号.
int w_kx_other::pfc_validate()
{
    const std::pair<QString, QString> needed[] = {{"djtime", "请指定单据日期!"}, {"je", "请输入金额!"}};
    for (int row = 1; row <= dw_main.rowcount(); row++) {
        // Untouched new rows and unchanged stored rows are passed over, so an old entry that lacks
        // a value does not block saving the others.
        const RowStatus status = dw_main.getitemstatus(row, 0, Primary);
        for (const auto &[column, refusal] : needed)
            if (status != New && status != NotModified && dw_main.getitem(row, column).isnull()) {
                usemessage.stringparm = of_refuse(dw_main, row, column, refusal);
                return -1;
            }
    }
    return 0;
}

QString w_kx_other::pfc_recheck()
{
    return f_findgone(dw_main,
                      {reference::entry("kxxm", i_kind.item, i_kind.items), reference::staff("handler"),
                       reference::partner("khcode", "往来单位"), reference::entry("zhcode", "账户", "SFKFS")});
}

// --- entries ----------------------------------------------------------------------------

int w_kx_other::entries::pfc_version_control()
{
    const other_kind &kind = owner<w_kx_other>().i_kind;
    // Both kinds share one grid definition, so the heading and the list of items are set here.
    modify("kxxm_t.text=" + quoted(kind.item));
    of_set_dict("kxxm", kind.items);
    return u_dw_custom::pfc_version_control();
}

// With the keyboard the cursor enters an untouched entry at its first cell, as it does a new one.
int w_kx_other::entries::rowfocuschanged(int row)
{
    const int answer = u_dw_custom::rowfocuschanged(row);
    // A pressed left button means that the row was entered by a click, and then the clicked cell
    // keeps the cursor.
    if (row && getitemstatus(row, 0, Primary) == New && !iskeydown(LeftButtonKey))
        setcolumn(nextcell({row, 0}, true).column);
    owner<w_kx_other>().of_inform();
    return answer;
}

// Choosing what the cell already has is no change, so a look into the list counts as a choice.
int w_kx_other::entries::dwndropdown()
{
    if (getcolumnname() == "zhcode") {
        owner<w_kx_other>().i_l_looked = getrowidfromrow(getrow());
        owner<w_kx_other>().of_inform();
    }
    return u_dw_custom::dwndropdown();
}

int w_kx_other::entries::pfc_after_itemchanged(const QString &column, int row)
{
    u_dw_custom::pfc_after_itemchanged(column, row);
    auto &window = owner<w_kx_other>();
    if (column == "kxxm" && window.isproposed(row))
        window.of_proposeaccount(row);
    // This runs for every column, since a new date may move the entry out of the month shown.
    window.of_inform();
    return 0;
}

int w_kx_other::entries::pfc_afterinsertrow(int row)
{
    u_dw_custom::pfc_afterinsertrow(row);
    if (row > 1)
        setitem(row, "handler", getitem(row - 1, "handler"));
    // The date is today's even if another month is shown; of_inform then points that out once the
    // entry is touched.
    setitem(row, "djtime", today());
    return setitem(row, "djtype", owner<w_kx_other>().i_kind.code);
}
