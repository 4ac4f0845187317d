#pragma once

#include <QString>

class MenuItem;

// Writes the catalogue of a menu into p_privilege: the root with this caption, then
// every group and item with its path. Known items keep their codes and so their grants;
// items that are no longer in the menu are deleted, and so are their grants.
// Returns "" or the database's error; no COMMIT.
QString f_menutosql(const MenuItem &menu, const QString &caption, const QString &root);
