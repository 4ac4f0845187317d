#pragma once

#include "platform/sql/reading.h"

// Adds the next row to a counter table and returns its key, which this process never
// hands out again, not even after a ROLLBACK. No COMMIT.
Reading<qint64> f_drawkey(const QString &sequence);
