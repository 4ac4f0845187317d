#pragma once

#include "services/globals.h"

// What report preparations leave for their reports: TEMP tables of this connection. So a
// report writes nothing into the company file, and the reports of two users never interfere.

// Replaces a table with the result of a SELECT.
[[nodiscard]] SqlError maketable(const QString &table, const QString &select, const Arguments &args);

// Fills columns of tmp_report_sp, which has a row for each product. The SELECT returns spcode
// and these columns by name; they are null for products that it lacks.
[[nodiscard]] SqlError fillcolumns(const QStringList &columns, const QString &select, const Arguments &args);

// The warehouse or customer that a report is limited to, 0 for all of them.
inline int chosen(const Value &code) { return std::max(0, code.whole()); }
