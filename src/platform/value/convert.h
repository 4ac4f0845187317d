#pragma once

#include "platform/value/coltype.h"
#include "platform/value/value.h"

#include <optional>

// Sign, digits, one point, blanks around; no thousands separators.
bool isnumber(const QString &text);

// For control flow: a text that is no number gives 0; whole() cuts toward zero.
int whole(const QString &text);
Decimal number(const QString &text);

// For cells: the value as a column of that type stores it. A blank text gives
// null, in a text column itself. Nothing when the value does not fit.
[[nodiscard]] std::optional<Value> convert(const Value &value, ColType type);

// The same for what a person types or pastes. Blanks alone are null in a text column
// too, and a text that is longer than its column does not fit.
[[nodiscard]] std::optional<Value> entered(const QString &text, ColType type);

// The shortest plain form: 12, 12.5, -0.3, 2004-02-10, 2004-02-10 08:30:00; null is "".
QString totext(const Value &value);

// yyyy-mm-dd, yyyy/mm/dd, yyyymmdd or yyyy年mm月dd日, a time may follow; else null.
// With a time behind it the answer is a DateTime, else a Date.
Value todate(const QString &text);

// ~ before ~, ' and ": makes a typed or stored text safe inside a quoted one.
QString escaped(const QString &text);
// The same between double quotes: a literal of the expression language.
QString quoted(const QString &text);
