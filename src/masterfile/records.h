#pragma once

#include "uibase/grid/u_dw.h"

// What the windows of partners (KH), products (SP), warehouses (CK) and staff (ZY) share.

// For pfc_beforedeleterow: 0, or 1 after a notice that the record cannot be deleted.
int f_askdelete(const QString &kind, const Value &key);

// For a save: deletes what belongs only to these records, and clears references that would still name them. Returns 0,
// or -1 after a rollback and a notice, for example if a document names one of them by now.
int f_deletebelongings(const QString &kind, const QList<Value> &keys);
QList<Value> f_deletedkeys(const GridCore &grid, const QString &column);

// For pfc_itemchanged: a new name sets the initials, by which the user finds the record while typing. Initials that are
// emptied are set again, since a pasted spreadsheet may leave them blank.
int f_setinitials(u_dw &grid, int row, const QString &name, const QString &column, const QString &data);

// For pfc_itemchanged: cleans a code typed into one of these columns. The blanks around it, which nobody would see, are
// removed, and its characters become plain.
int f_trimcode(u_dw &grid, int row, const QStringList &codes, const QString &column, const QString &data);

// For the event `scanned`, whose result it returns: moves the cursor to the row of that product, in this column. If
// there is none, it begins one where codes can be typed, and otherwise shows a notice. Returns UnknownCode if no
// product has the code.
int f_gotoproduct(u_dw &products, const QString &scan, const QString &column);

// For a new row whose table has more rows than the grid shows: raises its code until no other row has it.
void f_freecode(u_dw &grid, int row, const QString &column);
