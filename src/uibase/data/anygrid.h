#pragma once

// What n_ds and the grids on windows have in common.

#include "platform/grid/gridcore.h"

// The statement for modify() that adds a hidden computed column.
QString f_mk_jsl(const QString &name, const QString &expression);
// Adds that column. -1 and no change if the name is taken or not a plain name, or if the grid cannot compute the
// expression.
int f_c_jsl(GridCore &grid, const QString &name, const QString &expression);

// Gives the grid the columns of a SELECT, without rows, and binds it to the transaction.
// False with the reason when the SELECT is refused; the grid is unchanged then.
bool f_gridfromsql(GridCore &grid, const QString &select, QString &reason, Transaction &transaction);

// The error event: stores the failure in the global error. Returns 1, which ignores it, if message.stringparm is
// "ExceptionIgnore!".
int f_griderror(int number, const QString &text, const QString &object, const QString &script, int line);

QString f_buffername(Buffer buffer); // for the details in an error box
