#pragma once

#include <QString>

// The statements of an upgrade file as the database takes them. Older files still
// delete columns by "alter table t delete c" and widen them by "alter table t modify
// c type", which needs no doing here: columns hold texts of any length.
QString upgradesql(const QString &text);
