#pragma once

#include <QString>

// Called as f_validate_privilege, see globals.h.
bool validateprivilege(const QString &root, const QString &item, const QString &user, bool showmessage);

// Whether the administrator is logged in. Any other user gets a notice.
bool validateadmin();
