#pragma once

#include <QString>

class MenuItem;

// Writes the catalogue of a menu into p_privilege: the root under this caption, then
// every group and item with its path. What is known keeps its code and so its grants;
// what has vanished takes them along. "" or the database's text; no COMMIT.
QString f_menutosql(const MenuItem &menu, const QString &caption, const QString &root);
