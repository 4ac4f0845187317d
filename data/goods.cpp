// Buying and selling.

#include "data/clerk.h"

#include "business/w_wl.h"
#include "vantor/n_cst_spec.h"

#include <random>

namespace demo
{
namespace
{
// This month's digit in the first row that names the item's category.
int monthly(std::span<const std::pair<QString, QString>> table, const item &item, int otherwise)
{
    // The first matching row wins, so a narrow category has to stand before the wider one. In June
    // an item of 02001 gets 5 from its own row of prices; if the row 02 came first, it would get
    // 4.
    for (const auto &[goods, months] : table)
        if (item.isof(goods))
            return months[today().month() - 1].digitValue();
    return otherwise;
}

// An item and how much of it goes onto a line.
struct order : item {
    int packages = 0, pieces = 0;
    int quantity() const { return packages * package + pieces; }
};

int bought(const item &item, qint64 customer)
{
    int quantity = 0;
    readrows("select sum(shtotal) from v_spxsmd where spcode = ? and ckcode = ? and khcode = ?"
             " and saletype = 'XSD' and stat = 100",
             {item.spcode, item.ckcode, customer}, [&](const Value *v) { quantity = v[0].whole(); });
    return quantity;
}

// Decides how much of an item is wanted. Returns false if none is needed, or if there is not enough.
bool want(order &order, const habit &habit, qint64 partner)
{
    const bool arrives = habit.depot == order.depot;
    if (!order.isof(habit.goods) || (!habit.depot.isEmpty() && !arrives) || onein(3))
        return false;
    // The division comes last and drops the remainder: 10 packages and the digit 7 allow 1 to 14,
    // while 1 package and the digit 4 allow none.
    order.packages = upto(habit.packages * monthly(seasons, order, 5) / 5);
    order.pieces = upto(habit.pieces);
    if (habit.window == "w_gys_wl_jhd") {
        // A purchase replaces the random number by what fills up the stock of the warehouses
        // together. With habit.packages at 38, nothing is ordered while more than 15 full packages
        // are left; with 15 left, 19 to 22 are ordered.
        const int left = order.everywhere / order.package;
        order.packages = left > habit.packages * 2 / 5 ? 0 : habit.packages - left - upto(4);
    }
    if (order.quantity() == 0 || arrives)
        return order.quantity() > 0;
    // A return is held against past sales to this partner, not against the stock.
    if (habit.window == "w_kh_wl_xth")
        return order.quantity() <= bought(order, partner);
    return order.quantity() <= order.spare();
}

// Chooses the lines of today's document, within the credit of a customer.
QList<order> choose(const habit &habit, const QString &partner)
{
    qint64 key = 0;
    Decimal limit;
    readrows("select khcode, reject_line from p_khxxb where khdm = ?", {partner}, [&](const Value *v) {
        key = v[0].whole64();
        limit = v[1].number();
    });
    const Reading<Decimal> debt = limit > 0 ? gnv_spec.of_getkhqk(key) : Decimal();
    if (debt.failed())
        fail(debt.error().text);
    Decimal credit = limit > 0 ? limit - *debt : Decimal(1000000);

    QList<item> items = stock();
    // The partner's key alone is the seed, so a stock list of the same length is shuffled the same
    // way each time.
    std::shuffle(items.begin(), items.end(), std::mt19937(unsigned(key))); // each partner has favourites
    QList<order> chosen;
    for (const item &each : std::as_const(items)) {
        order line{each};
        if (std::ranges::count(chosen, each.spcode, &item::spcode) || !want(line, habit, key))
            continue;
        // The first line that exceeds the credit ends the document, and cheaper items after it are
        // not tried. Using the credit up exactly is allowed.
        credit -= line.price * line.quantity();
        if (credit < 0)
            break;
        chosen.append(line);
        if (chosen.size() == habit.lines)
            break;
    }
    return chosen;
}

void enterline(w_wl &w, const order &order)
{
    const int row = enterproduct(w, order.product);
    enter(w.dw_detail, row, w.of_linecol("ckcode"), order.depot);
    enter(w.dw_detail, row, w.of_linecol("zjsl"), order.packages);
    enter(w.dw_detail, row, w.of_linecol("sjsl"), order.pieces);
    // The digit becomes a percentage of the list price: 3 gives 100, 1 gives 98 and 5 gives 102,
    // so a cost of 12.50 is entered as 12.75.
    if (w.i_kind.code == "JHD")
        enter(w.dw_detail, row, w.i_s_price,
              quotient(order.cost * (97 + monthly(prices, order, 3)), 100)->rounded(2).text());
    if (order.packages > 5 && onein(12))
        enter(w.dw_detail, row, w.of_linecol("zk"), order.packages);
}

// Enters a smaller delivery for the first line.
void deliverless(w_wl &w)
{
    // Takes off an eighth, rounded down: 40 becomes 35, a second call makes that 31, and fewer
    // than 8 stay as they are.
    const int quantity = w.dw_detail.getitem(1, w.of_linecol("shtotal")).whole();
    enter(w.dw_detail, 1, w.of_linecol("shtotal"), quantity - quantity / 8);
}
}

void trade(const habit &habit, const QString &partner, progress goods)
{
    const QList<order> orders = choose(habit, partner);
    if (orders.isEmpty())
        return;
    const bool buys = habit.window.startsWith("w_gys");
    login(buys ? buyer : seller);
    auto &w = newdocument<w_wl>(habit.window);
    enter(w.dw_main, 1, w.i_s_party, partner);
    if (!habit.number.isEmpty()) {
        // Each day has seven numbers of its own, 301 to 307 on the first day and 308 to 314 on the
        // next, so later papers have higher numbers. Two papers of one day can share a number.
        const int count = 300 + int(firstday.daysTo(today())) * 7 + upto(7);
        QString number = habit.number;
        number.replace("%1", today().toString("yyMMdd")).replace("%2", QString::number(count));
        enter(w.dw_main, 1, buys ? "p_sprkd_lhfph" : "orderform", number);
    }
    if (onein(12) && today() != lastday) // written a day late
        enter(w.dw_main, 1, w.i_s_main_date_fieldname, today().addDays(-1));
    for (const order &each : orders)
        enterline(w, each);
    if (goods == underway)
        return push(w.uo_save);
    push(w.uo_autocheck);
    if (onein(20))
        deliverless(w);
    complete(w);
    if (onein(50)) { // a shortage that was noticed too late
        login(administrator);
        // The window still holds the document just completed, so it is reopened before the
        // quantity changes and then completed a second time.
        w.of_reopen(w.of_linecol("shtotal"));
        deliverless(w);
        complete(w);
    }
}

void openbalances()
{
    login(accountant);
    for (const auto &balance : balances) {
        auto &w = newdocument<w_wl>(balance.window);
        enter(w.dw_main, 1, w.i_s_party, balance.partner);
        // The amount goes into the price column; a prepayment is negative, such as -500 for
        // GYS012.
        enter(w.dw_detail, enterproduct(w, balance.item), w.i_s_price, balance.amount);
        complete(w);
    }
}
}
