#pragma once

#include "platform/sql/reading.h"

// Whether this is the user's password. Nobody's when he is unknown or has none, or
// when that cannot be read.
Reading<bool> ispasswordof(const QString &user, const QString &password);
