#pragma once

#include "platform/sql/reading.h"

// Whether this is the user's password. Never for one who is unknown or has none.
Reading<bool> ispasswordof(const QString &user, const QString &password);
Reading<bool> isownpassword(const QString &password); // of whoever is logged in
