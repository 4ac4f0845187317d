#pragma once

#include <QString>

// The statements of an upgrade file as the database takes them; quoted texts and
// comments stay as they are.
//
// A file may also delete a column by "alter table t delete c" and widen one by "alter table
// t modify c type". The latter needs no doing, since columns hold texts of any length:
// it only has to find its column. New text columns compare without letter case.
QString upgradesql(const QString &text);

// Whether they hold a ROLLBACK, also one for a conflict or in a trigger, of which the database
// tells nobody beforehand.
bool rollsback(const QString &text);
