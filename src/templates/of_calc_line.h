#pragma once

#include "platform/value/value.h"

// The numbers of a document's line that depend on one another; null in an empty cell.
struct line_numbers {
    Value zjsl = {}, sjsl = {}, spbzs = {}; // whole packages, loose units, units in a package
    Value sltotal = {}, shtotal = {};       // the quantity, and what was really delivered
    Value price = {}, zk = {}, zhje = {};   // zk is the discount, zhje the amount of the line

    const Value &quantity() const { return shtotal.isnull() ? sltotal : shtotal; } // what the amount is for
};

// Its members by name.
inline const struct {
    QString name;
    Value line_numbers::*number;
} line_members[] = {
    {"zjsl", &line_numbers::zjsl},       {"sjsl", &line_numbers::sjsl},       {"spbzs", &line_numbers::spbzs},
    {"sltotal", &line_numbers::sltotal}, {"shtotal", &line_numbers::shtotal}, {"price", &line_numbers::price},
    {"zk", &line_numbers::zk},           {"zhje", &line_numbers::zhje},
};

// Whole packages and loose units as one quantity. An empty number is 0, an empty package size is 1.
Decimal of_calc_total(const Value &zjsl, const Value &spbzs, const Value &sjsl);

// Why the typed text is refused in this column, or "": a fraction of a package would be left out of the quantity. Goods
// without packages, of size 1, are sold by weight.
QString of_checkpackages(const QString &column, const QString &typed, const Value &spbzs);

// What a line comes to, in whole fen, since nobody can pay less: price × quantity - discount.
Decimal of_calc_amount(const Value &full, const Value &discount);

// What a new quantity makes of the delivered one: if that was the same, it follows, or corrections made after 自动核对
// would not be posted. Another one that was stored before belongs to the former quantity, and 自动核对 has to fill it
// in again.
Value of_calc_delivered(const Value &delivered, const Value &former, const Value &quantity, bool wasstored);

// Recalculates a line after an edit of `column`: sltotal = zjsl × spbzs + sjsl, and zhje = price × quantity - zk.
// sltotal changes only with zjsl, sjsl or the product, since the package size may have changed meanwhile. An edited
// "zk" or "zhje", with or without the name of its table, keeps its value; any other edit that changes the amount drops
// the discount. An empty price is 0, as in all totals. `wasstored` is about shtotal.
line_numbers of_calc_line(line_numbers line, const QString &column, bool wasstored = false);
