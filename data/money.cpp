// Payments and invoices.

#include "data/clerk.h"

#include "invoicing/w_fp_sel.h"
#include "templates/w_frame_onedw_1.h"

namespace demo
{
namespace
{
// The bank's number of a transfer; cash has none.
QString voucher(const QString &account)
{
    // upto(899) gives 1 to 899, so the number ends in three digits, 101 to 999. On 5 March it
    // begins with 转0305.
    return account == "现金" ? QString() : "转" + today().toString("MMdd") + QString::number(100 + upto(899));
}

void pay(const QString &kind, const QString &partner, const QStringList &documents)
{
    auto &w = newdocument<Document>("w_kx_" + kind.left(2).toLower() + 'k'); // w_kx_xsk for XSD
    enter(w.dw_main, 1, "khcode", partner);
    idle(); // lists what is outstanding
    Decimal total;
    QString remark;
    for (int row = 1; row <= w.dw_detail.rowcount(); row++) {
        if (!documents.contains(w.dw_detail.getitem(row, "ywfplsh").text()))
            continue;
        const Decimal due = w.dw_detail.getitem(row, "needmoney").number();
        Decimal money = due;
        // A part payment is about half, in full hundreds: 2750 / 200 is 13, which makes 1300. Its
        // chance rises from one in nine to one in two in the last 25 days.
        if (due > 1000 && onein(today() > lastday.addDays(-25) ? 2 : 9)) {
            money = due.whole() / 200 * 100;
            remark = "余款下次付清";
        } else if (due > 100 && onein(8)) {
            // Only the cents are waived: of 358.60, 358 is paid and 0.60 goes into bczk. A sum
            // above 1000 that was not split can come here too.
            money = due.truncated(0);
            remark = "抹零";
            enter(w.dw_detail, row, "bczk", (due - money).text());
        }
        enter(w.dw_detail, row, "bck", money.text());
        total += money;
    }
    enter(w.dw_main, 1, "handler", kind.startsWith('X') ? seller : buyer);
    // This has to wait for the total of the rows, and the voucher in turn depends on the account.
    // Exactly 2000 is still paid in cash.
    const QString account = total > 2000 ? "银行存款" : "现金";
    enter(w.dw_main, 1, "zhcode", account);
    enter(w.dw_main, 1, "pjh", voucher(account));
    enter(w.dw_main, 1, "remark", remark);
    complete(w);
}

// The completed documents of customers and suppliers that have to be paid.
const QString bills = "(select saletype kind, khcode, fplsh, shsj written, fktj, payend from p_spxs"
                      " where stat = 100 and saletype <> 'XZP' union all"
                      " select rkfplx, khcode, fplsh, dhrq, fktj, payend from p_sprkd"
                      " where stat = 100 and rkfplx <> 'JZP') d join p_khxxb k on k.khcode = d.khcode";

// Ticks all lines of the month; now and then a part of the last one is left for later.
void tickall(Window &window)
{
    auto &dialog = dynamic_cast<w_fp_sel &>(window);
    u_dw &list = dialog.dw_list;
    for (int row = 1; row <= list.rowcount(); row++) {
        list.moveto(row, list.columnnumber("sel"));
        list.tick();
    }
    // The half is rounded down, so of 7 units 3 stay on this invoice. A quantity of 1 is not
    // split, since its half would be 0.
    if (const int quantity = list.getitem(list.rowcount(), "bckp").whole(); quantity > 1 && onein(5))
        enter(list, list.rowcount(), "bckp", quantity / 2);
    dialog.cb_ok.clicked();
}

void invoice(const QString &kind, const QString &partner, const QString &rate)
{
    auto &w = newdocument<Document>("w_fp_" + kind.toLower());
    enter(w.dw_main, 1, "khcode", partner);
    if (!rate.isEmpty()) {
        // pickvalue() names no column, so lx has to be made the current one first. Without a rate,
        // neither lx nor slv is touched.
        w.dw_main.setcolumn("lx");
        w.dw_main.pickvalue("ZZSFP");
        enter(w.dw_main, 1, "slv", rate);
    }
    push(w.uo_add, tickall);
    if (today() == lastday) // the month is not over
        push(w.uo_save);
    else
        complete(w);
}
}

// Pays what is due. After a payment in part, the rest waits a month.
void payall()
{
    login(accountant);
    QMap<std::pair<QString, QString>, QStringList> due; // by kind and partner
    readrows("select d.kind, k.khdm, d.fplsh, d.written, d.fktj, (select max(m.djtime) from p_paymentdetail l"
             " join p_payment m on m.fplsh = l.fplsh where l.ywfplsh = d.fplsh) from " +
                 bills + " where d.payend is null order by d.fplsh",
             {}, [&](const Value *v) {
                 // Before any payment, the due day is the document's date plus fktj days plus the
                 // partner's lateness: KH010 with 30 days, written on 1 March, pays from 20 April.
                 // Otherwise it is a month after the latest payment; for 31 January that is the
                 // last day of February, because Qt stays within the month.
                 const QDate day = v[5].isnull() ? v[3].date().addDays(v[4].whole() + latepayers.value(v[1].text()))
                                                 : v[5].date().addMonths(1);
                 if (day <= today())
                     due[{v[0].text(), v[1].text()}].append(v[2].text());
             });
    // The query is finished before the first payment is entered, since payments change the tables
    // it reads. A partner gets one payment per kind, covering the due documents of that kind
    // together.
    for (auto each = due.cbegin(); each != due.cend(); ++each)
        pay(each.key().first, each.key().second, each.value());
}

// The accountant enters a month's other income and expenses at its end.
void account()
{
    login(accountant);
    for (const QString window : {"w_kx_other_fk", "w_kx_other_sk"}) {
        auto &w = sheet<w_frame_onedw_1>(window);
        for (const auto &entry : entries) {
            if (entry.window != window)
                continue;
            push(w.uo_new);
            const int row = w.dw_main.rowcount();
            const QDate day(today().year(), today().month(), entry.day);
            // This matters when the year ends on another day: with a last day of 10 January, an
            // entry for the 18th is dated the 10th.
            enter(w.dw_main, row, "djtime", std::clamp(day, firstday, lastday));
            enter(w.dw_main, row, "kxxm", entry.item);
            // upto(0) is 0, so the rent is exactly 1800, while 水电费 comes to between 241 and 400.
            enter(w.dw_main, row, "je", entry.amount + upto(entry.more));
            enter(w.dw_main, row, "pjh", voucher(entry.account));
            enter(w.dw_main, row, "handler", accountant);
            enter(w.dw_main, row, "khcode", entry.partner);
            enter(w.dw_main, row, "zhcode", entry.account);
        }
        push(w.uo_save);
        push(w.uo_exit);
    }
}

void invoiceall()
{
    login(accountant);
    QSet<QString> active; // kind and partner
    // A partner in invoicees gets an invoice only if it has a completed document of that kind
    // since the first of the month. The key joins both parts, as in XSDKH001.
    readrows("select d.kind, k.khdm from " + bills + " where date(d.written) >= ?",
             {QDate(today().year(), today().month(), 1)},
             [&](const Value *v) { active.insert(v[0].text() + v[1].text()); });
    for (const auto &each : invoicees)
        for (const QString &partner : each.partners.split(' '))
            if (active.contains(each.kind + partner))
                invoice(each.kind, partner, each.rate);
}
}
