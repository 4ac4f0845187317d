#pragma once

#include "platform/value/value.h"

// The numbers of a document's line that follow from one another; null in an empty cell.
struct line_numbers {
    Value zjsl = {}, sjsl = {}, spbzs = {}; // whole packages, loose units, units in a package
    Value sltotal = {}, shtotal = {};       // the quantity, and what was really delivered
    Value price = {}, zk = {}, zhje = {};   // zk is the discount, zhje the amount of the line
};

// Whole packages and loose units as one quantity. An empty count is 0, an empty package holds 1.
Decimal of_calc_total(const Value &zjsl, const Value &spbzs, const Value &sjsl);

// Why that is refused when it is typed into this column: a fraction of a package would be left out of the
// quantity. "" for all else.
QString of_checkpackages(const QString &column, const QString &typed);

// After an edit: zjsl × spbzs + sjsl = sltotal, and price × quantity - zk = zhje. Only a count or
// the product changes sltotal, since the product may come in other packages by now, and shtotal with it
// where all was delivered as ordered: else what is corrected behind 自动核对 would not be posted. The
// edited column, "zk" or "zhje" with or without the name of its table, keeps its value,
// the amount as far as a discount of four places allows; any other that changes the
// amount drops the discount. An empty price counts as 0, as in all totals.
line_numbers of_calc_line(line_numbers line, const QString &column);
