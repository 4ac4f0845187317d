#pragma once

#include <QString>

// Rewrites the statements of an upgrade file for the database; quoted texts and comments stay as they are.
//
// A file may also delete a column with "alter table t delete c" and widen one with "alter table t modify c type". Since
// columns hold texts of any length, the latter only checks that the column exists. New text columns are compared
// without regard to letter case.
QString upgradesql(const QString &text);

// Whether the text contains a ROLLBACK, even as a conflict clause or in a trigger, which the database does not report
// before it runs.
bool rollsback(const QString &text);
