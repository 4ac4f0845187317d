#pragma once

#include "platform/value/coltype.h"
#include "platform/value/value.h"

#include <optional>

// Sign, digits, one point, blanks around; no thousands separators.
bool isnumber(const QString &text);

// For control flow: a text that is not a number gives 0; whole() cuts toward zero.
int whole(const QString &text);
Decimal number(const QString &text);

// For cells: the value as a column of that type stores it. A blank text becomes null, except in a text column. Returns
// nothing if the value does not fit.
[[nodiscard]] std::optional<Value> convert(const Value &value, ColType type);

// What the user types or pastes for a column of that type, in the form that convert() reads: full-width characters
// become plain, and so do 1,633.65 and 2026.12.31. 12-31 becomes the nearest day of that name, unless that could as
// well be in another year. Any other text stays as it is.
QString plainentry(const QString &text, ColType type);

// The same as convert() for what the user types or pastes. Blanks alone are null in a text column too, and a text
// longer than its column does not fit.
[[nodiscard]] std::optional<Value> entered(const QString &text, ColType type);

// The shortest plain form: 12, 12.5, -0.3, 2004-02-10, 2004-02-10 08:30:00; null is "".
QString totext(const Value &value);

// Reads yyyy-mm-dd, yyyy/mm/dd, yyyymmdd or yyyy年mm月dd日 as a Date, and with a time after it as a DateTime. Null for
// any other text.
Value todate(const QString &text);

// Puts ~ before ~, ' and ", which makes a typed or stored text safe inside a quoted one.
QString escaped(const QString &text);
// The same between double quotes: a literal of the expression language.
QString quoted(const QString &text);
