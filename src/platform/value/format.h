#pragma once

#include "platform/value/value.h"

// The one formatter, for cells, edit masks, SQL and code.
//
// 0 is a digit always shown, # one shown when needed, with places after the point, grouping and %; yyyy yy mm m dd d hh
// ss are parts of a date, where mm after hh means minutes; [general], [shortdate] and [time] are the plain forms.
// Everything else stands for itself. A text is read as the number or date that the mask asks for. Null gives null.
Value string(const Value &value, const QString &mask);
