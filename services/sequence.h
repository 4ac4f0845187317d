#pragma once

#include <QString>

// Stores the next row of a counter table and answers its number, which is never drawn
// again, also after a ROLLBACK. No COMMIT. 0 when it fails, with the reason in sqlca.
qint64 f_drawkey(const QString &sequence);
