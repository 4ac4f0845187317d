#pragma once

#include "uibase/grid/u_dw.h"

// What the windows of partners (KH), products (SP), warehouses (CK) and staff (ZY) share.

// For pfc_beforedeleterow: 0, or 1 after the user has read why the record has to stay.
int f_askdelete(const QString &kind, const Value &key);

// For a save: what belongs to these records alone goes with them, and who would name them
// still does so no more. 0, or -1 after everything has been taken back and the user
// has read why, since documents may have come meanwhile.
int f_deletebelongings(const QString &kind, const QList<Value> &keys);
QList<Value> f_deletedkeys(const GridCore &grid, const QString &column);

// For pfc_itemchanged: a new name gets its initials, by which the record is found while one
// types. They come back when they are emptied, which a spreadsheet without them does.
int f_setinitials(u_dw &grid, int row, const QString &name, const QString &column, const QString &data);

// For pfc_itemchanged: a code in one of these columns loses the blanks around it, which
// nobody would see, and gets plain digits and signs.
int f_trimcode(u_dw &grid, int row, const QStringList &codes, const QString &column, const QString &data);

// For scanned, which it answers: leads to the row of that product, into this column. Without one a row is begun where
// codes can be typed; else the user reads that this table has none. A code that no product has is UnknownCode.
int f_gotoproduct(u_dw &products, const QString &scan, const QString &column);

// For a new row whose table has more rows than the grid shows: raises its code until
// nobody else has it.
void f_freecode(u_dw &grid, int row, const QString &column);
