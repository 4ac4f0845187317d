#pragma once

#include "services/globals.h"

// What report preparations leave for their reports: TEMP tables of this connection. So a
// report writes nothing into the company file, and two people's reports never meet.

// Makes a table anew from a SELECT.
[[nodiscard]] SqlError maketable(const QString &table, const QString &select, const Arguments &args);

// Puts figures into columns of tmp_report_sp, which has a row for each product. The SELECT
// gives them under their names beside spcode; products that it lacks have null.
[[nodiscard]] SqlError fillcolumns(const QStringList &columns, const QString &select, const Arguments &args);

// The warehouse or customer that a report is limited to, 0 for all of them.
inline int chosen(const Value &code) { return std::max(0, code.whole()); }
