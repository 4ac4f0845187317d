#pragma once

#include "platform/sql/reading.h"

// Stores the next row of a counter table and answers its number, which is never drawn
// again, also after a ROLLBACK. No COMMIT.
Reading<qint64> f_drawkey(const QString &sequence);
