// What happens to goods between buying and selling.

#include "data/clerk.h"

#include "depot/w_ckinit.h"
#include "depot/w_ckspqc.h"
#include "depot/w_depot.h"
#include "vantor/n_cst_spec.h"

namespace demo
{
namespace
{
QList<item> stockof(const QString &depot, const QString &goods)
{
    QList<item> items = stock();
    items.removeIf([&](const item &each) { return each.depot != depot || !each.isof(goods); });
    return items;
}

// Enters a quantity as packages and loose units, into the columns of that table.
void enterquantity(u_dw &grid, int row, const QString &table, const item &item, int quantity)
{
    // This also works for losses: division truncates toward zero, so -15 units at 12 a package
    // become -1 package and -3 units.
    enter(grid, row, table + "zjsl", quantity / item.package);
    enter(grid, row, table + "sjsl", quantity % item.package);
}

void enterline(w_depot &w, const item &item, int quantity)
{
    enterquantity(w.dw_detail, enterproduct(w, item.product), w.of_linecol({}), item, quantity);
}

int found(const item &item, int packages)
{
    // Takes more than half of the packages, up to all of them, and one time in three adds loose
    // units short of another package. With 10 packages of 12 this gives 72 to 131 units. Small
    // results are raised to 6.
    return std::max(6, (packages / 2 + upto(packages / 2)) * item.package + (onein(3) ? upto(item.package - 1) : 0));
}

// Enters the opening stock of all categories below an item of the tree.
void enteropening(w_ckspqc &w, int parent, const QList<item> &items, int packages)
{
    w.tv_main.expanditem(parent);
    // Walks the tree depth first. Each category is saved before the recursion selects another one,
    // and items without a row in dw_detail are passed over.
    for (int child = w.tv_main.finditem(ChildItem, parent); child > 0; child = w.tv_main.finditem(NextItem, child)) {
        w.tv_main.selectitem(child);
        for (const item &each : items)
            if (const int row = w.dw_detail.findvalue("p_spqcb_spcode", each.spcode, 1, w.dw_detail.rowcount());
                row > 0)
                enterquantity(w.dw_detail, row, "p_spqcb_", each, found(each, packages));
        push(w.uo_save);
        enteropening(w, child, items, packages);
    }
}

void setup(const QString &depot, const QList<item> &items, int packages)
{
    login(administrator);
    auto &w = sheet<w_ckspqc>("w_ckspqc");
    idle();
    int root = w.tv_main.finditem(RootItem, 0);
    while (root > 0 && w.tv_main.of_getlabel(root) != depot)
        root = w.tv_main.finditem(NextItem, root);
    enteropening(w, root, items, packages);
    push(w.uo_make, [&](Window &window) {
        auto &dialog = dynamic_cast<w_ckinit &>(window);
        // tick() names no row, so the row of this warehouse has to be made current first.
        dialog.dw_1.scrolltorow(dialog.dw_1.findvalue("ckmc", depot, 1, dialog.dw_1.rowcount()));
        dialog.dw_1.tick();
        dialog.cb_init.clicked();
    });
    push(w.uo_exit);
}
}

void openstock()
{
    for (const auto &opening : openings) {
        const QList<item> items = stockof(opening.depot, opening.goods);
        if (opening.window == "w_ckspqc") {
            setup(opening.depot, items, opening.packages);
            continue;
        }
        login(storekeeper);
        auto &w = newdocument<w_depot>(opening.window);
        enter(w.dw_main, 1, "ckcode", opening.depot);
        for (const item &each : items)
            enterline(w, each, found(each, opening.packages));
        complete(w);
    }
}

void transfer(const supply &supply)
{
    // Both lists are read with the same index below, so they must name the same products in the
    // same order. This holds only while stock() lists each product for both warehouses alike.
    const QList<item> from = stockof(supply.from, supply.goods), to = stockof(supply.to, supply.goods);
    QList<std::pair<item, int>> lines;
    for (int i = 0; i < from.size(); i++) {
        const int package = from[i].package, left = to[i].here / package;
        // Fills up to the target with full packages that can be spared. For a target of 8 with 3
        // left, and 50 spare units at 12 a package, this is min(5, 4), so 48 units go. With 4 or
        // more left nothing would be sent.
        const int packages = std::min(supply.packages - left, from[i].spare() / package);
        if (left < supply.packages / 2 && packages > 0)
            lines.append({from[i], packages * package});
    }
    if (lines.isEmpty())
        return;
    login(storekeeper);
    auto &w = newdocument<w_depot>("w_spdb");
    enter(w.dw_main, 1, "dcckcode", supply.from);
    enter(w.dw_main, 1, "drckcode", supply.to);
    for (const auto &[item, quantity] : std::as_const(lines))
        enterline(w, item, quantity);
    push(w.uo_autocheck);
    if (const auto &[first, quantity] = lines.first(); quantity > first.package && onein(4)) {
        // Row 1 belongs to lines.first(), as the lines were entered in order. Asking for more than
        // one package keeps the quantity above zero.
        enter(w.dw_detail, 1, w.of_linecol("shtotal"), quantity - first.package);
        enter(w.dw_main, 1, "remark", "车辆装满，少发一件");
    }
    complete(w);
}

void count(const QString &depot, QDate day)
{
    login(storekeeper);
    auto &w = newdocument<w_depot>("w_sppd_sy");
    enter(w.dw_main, 1, "ckcode", depot);
    if (day != today())
        enter(w.dw_main, 1, "pdtime", day);
    for (const item &each : stockof(depot, "0")) {
        // A late count is compared with the stock of the counted day, not with each.here, which is
        // the stock now.
        const Reading<Decimal> booked = gnv_spec.of_getckkc_rq(each.ckcode, each.spcode, day);
        if (booked.failed())
            fail(booked.error().text);
        const int quantity = int(booked->whole());
        if (quantity <= 0)
            continue;
        // A loss of up to 3 needs more than 3 units both on the counted day and spare today, so
        // that neither drops to zero.
        if (onein(15)) // it was not counted
            enterproduct(w, each.product);
        else if (onein(8) && std::min(quantity, each.spare()) > 3)
            enterline(w, each, quantity - upto(3));
        else
            enterline(w, each, quantity + (onein(14) ? upto(2) : 0));
    }
    push(w.uo_lock); // the first time it may only warn of products that were not counted
    // If the push has already locked the document, it is not completed again here.
    if (!w.of_islocked())
        complete(w);
}

void writeoff()
{
    // The four rows take turns: January, May and September get the first, March the third.
    const auto &mishap = mishaps[(today().month() - 1) % std::size(mishaps)];
    QList<item> items = stockof(mishap.depot, mishap.goods);
    // A line below takes at most 6 units, so a loss cannot exceed what is spare.
    items.removeIf([](const item &each) { return each.spare() < 6; });
    if (items.isEmpty())
        return;
    login(storekeeper);
    auto &w = newdocument<w_depot>("w_sy");
    enter(w.dw_main, 1, "ckcode", mishap.depot);
    enter(w.dw_main, 1, "remark", mishap.remark);
    for (int lines = upto(3); lines > 0 && !items.isEmpty(); lines--) {
        // takeAt() removes the product from the list, so a second line cannot draw on the same
        // stock.
        const item hit = items.takeAt(upto(int(items.size())) - 1);
        enterline(w, hit, mishap.sign * upto(6));
    }
    complete(w);
}
}
