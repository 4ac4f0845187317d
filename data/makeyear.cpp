// makeyear NEW COMPANY: gives a company without documents a year of business.
//
// Its staff works in the program's own windows, so that every rule sees what they enter.
// The first refusal ends it with a message. The company is complete or not there, and has
// the same documents each time; data/habits.h says which.

#include "business/business.h"
#include "business/w_wl.h"
#include "data/habits.h"
#include "syskit/syskit.h"
#include "templates/templates.h"
#include "templates/w_frame_onedw_1.h"
#include "term/term.h"
#include "uibase/uibase.h"
#include "vantor/n_cst_spec.h"

#include "platform/system/files.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/testing.h"
#include "platform/value/clock.h"

#include <QApplication>
#include <QDir>

#include <cstdio>
#include <random>

namespace
{
// --- chance and complaints ------------------------------------------------------------------

std::mt19937 dice(2026);
int upto(int most) { return most < 1 ? 0 : int(dice() % unsigned(most)) + 1; }
bool onein(int times) { return upto(times) == 1; }

[[noreturn]] void fail(const QString &text)
{
    std::fprintf(stderr, "%s: %s\n", qUtf8Printable(today().toString(Qt::ISODate)), qUtf8Printable(text));
    std::_Exit(1);
}

// Warnings and corrections belong to the work.
int answer(const MessageBoxCall &box)
{
    for (const char *usual : {"的库存已经", "请注意,该客户欠款", "您确定要修改这张已经完成的单据", "成功取消完成状态"})
        if (box.text.contains(usual))
            return 1;
    fail("unexpected box: " + box.text);
}

// What the program logs is a fault in it. Qt has no screen here and says so.
void complain(QtMsgType, const QMessageLogContext &, const QString &text)
{
    if (!text.startsWith("This plugin") && !text.startsWith("QStandardPaths"))
        fail(text);
}

// --- the staff at work ------------------------------------------------------------------------

const QString administrator = "系统管理员", buyer = "周建华", seller = "林芳", accountant = "黄丽";

using Document = w_frame_twodw_md_3_inf_dj_with_check;

template <class T> T &sheet(const QString &window)
{
    auto *open = qobject_cast<T *>(opensheet(window));
    if (!open)
        fail(window + " does not open");
    open->setredraw(false); // nobody looks
    return *open;
}

void login(const QString &name)
{
    QString user;
    if (sqlca.read("select yhdm from p_yhxxb where yhmc = ?", {name}, {&user}))
        fail(sqlca.sqlerrtext);
    gnv_logininf.of_setuser(user, name);
}

void enter(u_dw &grid, int row, const QString &column, const QString &text)
{
    const int number = grid.describe(column + ".id").toInt();
    grid.moveto(row, number);
    if (grid.getrow() != row || grid.getcolumn() != number)
        fail(column + " cannot be entered");
    grid.edittext(text);
    if (grid.accepttext() != 1)
        fail(column + " does not take " + text);
}

void complete(Document &document)
{
    click(document.uo_lock);
    if (!document.of_islocked())
        fail(document.i_s_no + " stays open");
}

// --- goods ----------------------------------------------------------------------------------------

bool isof(const QString &category, const QString &goods)
{
    return std::ranges::any_of(goods.split(' '), [&](const QString &each) { return category.startsWith(each); });
}

int inseason(const QString &category, int amount)
{
    for (const auto &[goods, months] : seasons)
        if (category.startsWith(goods))
            return amount * months[today().month() - 1].digitValue() / 5;
    return amount;
}

// A product in a warehouse, and what of it goes onto a document.
struct item {
    QString product, category, depot;
    int package, here, everywhere, bought; // pieces: in a package, in stock, sold to the partner from here
    Decimal price;
    int packages = 0, pieces = 0;
};

QList<item> stock(const Value &partner)
{
    QList<item> items;
    if (sqlca.readrows("select p.spdm, p.spdl, c.ckmc, p.spbzs,"
                       " (select sltotal from p_spkcb k where k.spcode = p.spcode and k.ckcode = c.ckcode),"
                       " (select sum(sltotal) from p_spkcb k where k.spcode = p.spcode),"
                       " (select sum(shtotal) from v_spxsmd v where v.spcode = p.spcode and v.ckcode = c.ckcode"
                       " and v.saletype = 'XSD' and v.stat = 100 and v.khcode = ?), p.pfj"
                       " from p_spxxb p, p_stock c order by p.spdm, c.ckcode",
                       {partner}, [&](Value *v) {
                           items.append({v[0].text(), v[1].text(), v[2].text(), v[3].whole(), v[4].whole(),
                                         v[5].whole(), v[6].whole(), v[7].number()});
                       }))
        fail(sqlca.sqlerrtext);
    std::shuffle(items.begin(), items.end(), std::mt19937(partner.whole())); // everybody has favourites
    return items;
}

// How much of it is wanted. False when there is no need or not enough.
bool want(item &item, const habit &habit)
{
    const bool arrives = habit.depot == item.depot;
    if (!isof(item.category, habit.goods) || (!habit.depot.isEmpty() && !arrives) || onein(3))
        return false;
    item.packages = upto(inseason(item.category, habit.packages));
    item.pieces = upto(habit.pieces);
    if (habit.window == "w_gys_wl_jhd") {
        const int left = item.everywhere / item.package;
        item.packages = left > habit.packages / 3 ? 0 : habit.packages - left - upto(4);
    }
    const int quantity = item.packages * item.package + item.pieces;
    if (quantity == 0 || arrives)
        return quantity > 0;
    if (habit.window == "w_kh_wl_xth")
        return quantity <= item.bought;
    // Now and then goods leave before their receipt is written.
    return quantity <= item.here || (item.here > 0 && item.here == item.everywhere && onein(60));
}

// What a document is about today, within the credit of a customer.
QList<item> choose(const habit &habit, const QString &partner)
{
    Value key, limit;
    if (sqlca.read("select khcode, reject_line from p_khxxb where khdm = ?", {partner}, {&key, &limit}))
        fail(sqlca.sqlerrtext);
    const Reading<Decimal> owed = gnv_spec.of_getkhqk(key);
    if (owed.failed())
        fail(owed.error().text);
    Decimal credit = limit.number() > 0 ? limit.number() - *owed : Decimal(1000000);
    QList<item> chosen;
    for (item &each : stock(key)) {
        const bool twice =
            std::ranges::any_of(chosen, [&](const item &other) { return other.product == each.product; });
        if (twice || chosen.size() == habit.lines || !want(each, habit))
            continue;
        credit -= each.price * (each.packages * each.package + each.pieces);
        if (credit < 0)
            break;
        chosen.append(each);
    }
    return chosen;
}

// Something is missing in the first line.
void deliverless(w_wl &w)
{
    const int quantity = w.dw_detail.getitem(1, w.of_linecol("shtotal")).whole();
    enter(w.dw_detail, 1, w.of_linecol("shtotal"), QString::number(quantity - quantity / 8));
}

void trade(const habit &habit, const QString &partner)
{
    const QList<item> items = choose(habit, partner);
    if (items.isEmpty())
        return;
    const bool buys = habit.window.startsWith("w_gys");
    login(buys ? buyer : seller);
    auto &w = sheet<w_wl>(habit.window);
    click(w.uo_new);
    enter(w.dw_main, 1, w.i_s_party, partner);
    if (!habit.number.isEmpty()) {
        const int count = 300 + int(firstday.daysTo(today())) * 7 + upto(7);
        QString number = habit.number;
        number.replace("%1", today().toString("yyMMdd")).replace("%2", QString::number(count));
        enter(w.dw_main, 1, buys ? "p_sprkd_lhfph" : "orderform", number);
    }
    if (onein(12)) // written a day late
        enter(w.dw_main, 1, w.i_s_main_date_fieldname, today().addDays(-1).toString("yyyyMMdd"));
    for (const item &item : items) {
        if (&item != &items.first())
            w.dw_detail.insertrow(0);
        const int row = w.dw_detail.rowcount();
        enter(w.dw_detail, row, "p_spxxb_spdm", item.product);
        enter(w.dw_detail, row, w.of_linecol("ckcode"), item.depot);
        enter(w.dw_detail, row, w.of_linecol("zjsl"), QString::number(item.packages));
        enter(w.dw_detail, row, w.of_linecol("sjsl"), QString::number(item.pieces));
        if (item.packages > 5 && onein(12))
            enter(w.dw_detail, row, w.of_linecol("zk"), QString::number(item.packages));
    }
    if (today() > lastday.addDays(-5)) { // the goods are still on their way
        click(w.uo_save);
        return;
    }
    click(w.uo_autocheck);
    if (onein(20))
        deliverless(w);
    complete(w);
    if (onein(50)) { // which was noticed too late
        login(administrator);
        w.of_reopen(w.of_linecol("shtotal"));
        deliverless(w);
        complete(w);
    }
}

void opening()
{
    login(accountant);
    for (const auto &balance : balances) {
        auto &w = sheet<w_wl>(balance.window);
        click(w.uo_new);
        enter(w.dw_main, 1, w.i_s_party, balance.partner);
        enter(w.dw_detail, 1, "p_spxxb_spdm", balance.item);
        enter(w.dw_detail, 1, w.i_s_price, balance.amount);
        complete(w);
    }
}

// --- money ----------------------------------------------------------------------------------------

// The bank's number of a transfer; cash has none.
QString voucher(const QString &account)
{
    return account == "现金" ? QString() : "转" + today().toString("MMdd") + QString::number(100 + upto(899));
}

void pay(const QString &kind, const QString &partner, const QStringList &documents)
{
    auto &w = sheet<Document>("w_kx_" + kind.left(2).toLower() + 'k'); // XSD by w_kx_xsk
    click(w.uo_new);
    enter(w.dw_main, 1, "khcode", partner);
    idle(); // brings what is outstanding
    Decimal total;
    QString remark;
    for (int row = 1; row <= w.dw_detail.rowcount(); row++) {
        if (!documents.contains(w.dw_detail.getitem(row, "ywfplsh").text()))
            continue;
        const Decimal due = w.dw_detail.getitem(row, "needmoney").number();
        Decimal money = due;
        if (due > 1000 && onein(9)) {
            money = due.whole() / 200 * 100;
            remark = "余款下次付清";
        } else if (due > 100 && onein(8)) {
            money = due.truncated(0);
            remark = "抹零";
            enter(w.dw_detail, row, "bczk", (due - money).text());
        }
        enter(w.dw_detail, row, "bck", money.text());
        total += money;
    }
    enter(w.dw_main, 1, "handler", kind.startsWith('X') ? seller : buyer);
    const QString account = total > 2000 ? "银行存款" : "现金";
    enter(w.dw_main, 1, "zhcode", account);
    enter(w.dw_main, 1, "pjh", voucher(account));
    enter(w.dw_main, 1, "remark", remark);
    complete(w);
}

void payall()
{
    login(accountant);
    QMap<std::pair<QString, QString>, QStringList> due; // by kind and partner
    if (sqlca.readrows(
            "select d.kind, k.khdm, d.fplsh, d.day from ("
            "select saletype kind, khcode, fplsh, date(shsj, coalesce(fktj, 0) || ' days') day from p_spxs"
            " where stat = 100 and payend is null and saletype <> 'XZP' union all"
            " select rkfplx, khcode, fplsh, date(dhrq, coalesce(fktj, 0) || ' days') from p_sprkd"
            " where stat = 100 and payend is null and rkfplx <> 'JZP') d join p_khxxb k on k.khcode = d.khcode"
            " order by d.fplsh",
            {}, [&](Value *v) {
                if (QDate::fromString(v[3].text(), Qt::ISODate).addDays(latepayers.value(v[1].text())) <= today())
                    due[{v[0].text(), v[1].text()}].append(v[2].text());
            }))
        fail(sqlca.sqlerrtext);
    for (auto each = due.cbegin(); each != due.cend(); ++each)
        pay(each.key().first, each.key().second, each.value());
}

// The accountant enters a month at its end.
void account()
{
    login(accountant);
    for (const QString window : {"w_kx_other_fk", "w_kx_other_sk"}) {
        auto &w = sheet<w_frame_onedw_1>(window);
        for (const auto &entry : entries) {
            const QDate day(today().year(), today().month(), entry.day);
            if (entry.window != window || day < firstday)
                continue;
            click(w.uo_new);
            const int row = w.dw_main.rowcount();
            enter(w.dw_main, row, "djtime", day.toString("yyyyMMdd"));
            enter(w.dw_main, row, "kxxm", entry.item);
            enter(w.dw_main, row, "je", QString::number(entry.amount + upto(entry.more)));
            enter(w.dw_main, row, "pjh", voucher(entry.account));
            enter(w.dw_main, row, "handler", accountant);
            enter(w.dw_main, row, "khcode", entry.partner);
            enter(w.dw_main, row, "zhcode", entry.account);
        }
        click(w.uo_save);
        if (w.of_need_save() || closewindow(&w) != 1)
            fail(window + " was not saved");
        idle();
    }
}

// --- the year -------------------------------------------------------------------------------------

bool isfree(QDate day)
{
    const int date = day.month() * 100 + day.day();
    return day.dayOfWeek() == Qt::Sunday || (date > 214 && date < 224) || (date > 930 && date < 1004);
}

QDate workdayafter(QDate day)
{
    do
        day = day.addDays(1);
    while (isfree(day));
    return day;
}

void workayear()
{
    QHash<QString, QDate> turns;
    for (QDate day = firstday; day <= lastday; day = workdayafter(day)) {
        setclock(QDateTime(day, QTime(9, 0)));
        gnv_logininf.of_setworkdate(day);
        if (day == firstday)
            opening();
        for (const habit &habit : habits)
            for (const QString &partner : habit.partners.split(' ')) {
                QDate &turn = turns[habit.window + partner];
                if (!turn.isValid()) // first the warehouses are filled
                    turn = firstday.addDays(habit.window.endsWith("jhd") ? upto(6) : 6 + upto(habit.days));
                if (day < turn)
                    continue;
                turn = day.addDays(habit.days * 3 / 4 + upto(habit.days / 2));
                trade(habit, partner);
            }
        if (day.dayOfWeek() == Qt::Friday)
            payall();
        if (day == lastday || workdayafter(day).month() != day.month())
            account();
    }
}
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qInstallMessageHandler(complain);
    QApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    if (arguments.size() != 3) {
        std::fputs("makeyear NEW COMPANY\n", stderr);
        return 2;
    }
    QDir folder(arguments[2] + ".new"); // stays after a refusal, with all that was entered
    folder.removeRecursively();
    folder.mkpath(".");
    const QString company = folder.filePath("company.vtd");
    setsettingsfolder(folder.path());
    setmessageboxhook(answer);
    setdialoghook([](Window &window) { fail("unexpected dialog: " + window.title()); });
    registeruibase();
    registertemplates();
    registersyskit();
    registerterm();
    registerbusiness();

    if (copyfile(arguments[1], company) != 1 || sqlca.connect(company) != 0)
        fail("cannot open " + arguments[1]);
    sqlca.immediate("pragma synchronous = off"); // nothing counts before the end
    workayear();
    Lifecycle::deleteall();
    sqlca.disconnect();
    if (std::rename(company.toUtf8(), arguments[2].toUtf8()) != 0)
        fail("cannot write " + arguments[2]);
    folder.removeRecursively();
    return 0;
}
