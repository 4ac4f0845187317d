#pragma once

struct sqlite3;

// Functions that statements and views may call in addition to the database's own:
//
//     dateformat(date, mask)   as string() writes it, null for null
//     naturalorder(code)       a text by which codes are sorted as people count, see platform/value/naturalorder.h
//     today()                  the program's clock, yyyy-mm-dd
//     sum(x), round(x, n)      exact for decimals, half away from zero
void addsqlfunctions(sqlite3 *database);
