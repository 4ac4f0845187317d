#pragma once

#include "platform/sql/reading.h"

// Whether this is the user's password; false for a user who is unknown or has none.
Reading<bool> ispasswordof(const QString &user, const QString &password);
Reading<bool> isownpassword(const QString &password); // of the user who is logged in
