#pragma once

// What the datastore and the grids on windows do alike.

#include "platform/grid/gridcore.h"

// The statement for modify() that adds a hidden computed column.
QString f_mk_jsl(const QString &name, const QString &expression);
// Adds it. -1 and no change when the name is taken or more than a name, or the grid
// cannot compute the expression.
int f_c_jsl(GridCore &grid, const QString &name, const QString &expression);

// Gives the grid the columns of a SELECT, without rows, and binds it to the transaction.
// False with the reason when the SELECT is refused; the grid is unchanged then.
bool f_gridfromsql(GridCore &grid, const QString &select, QString &reason, Transaction &transaction);

// The error event: notes the failure in the global error, and answers that it is to be
// ignored while stringparm of message is "ExceptionIgnore!".
int f_griderror(int number, const QString &text, const QString &object, const QString &script, int line);

QString f_buffername(Buffer buffer); // for the details of a refusal
