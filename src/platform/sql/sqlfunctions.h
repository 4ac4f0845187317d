#pragma once

struct sqlite3;

// What statements and views may call beyond the database's own functions:
//
//     dateformat(date, mask)   as string() writes it, null for null
//     today()                  the program's clock, yyyy-mm-dd
//     sum(x), round(x, n)      exact for decimals, half away from zero
void addsqlfunctions(sqlite3 *database);
