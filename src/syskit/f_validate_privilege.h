#pragma once

#include <QString>

// What everybody calls as f_validate_privilege, see globals.h.
bool validateprivilege(const QString &root, const QString &item, const QString &user, bool showmessage);

// Whether the administrator is at work; anybody else reads that this is not for them.
bool validateadmin();
