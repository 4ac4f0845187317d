/*
 * Draws a number through sqlca and stores a row under it, so callers get 0 unless both steps
 * succeed.
 */
#include "services/sequence.h"

#include "services/globals.h"

using namespace Qt::StringLiterals;

qint64 f_drawkey(const QString &sequence)
{
    const qint64 key = sqlca.newkey(sequence);
    if (sqlca.sqlcode == 0)
        sqlca.exec(u"insert into %1 (sequence, val) values (?, 1)"_s.arg(sequence), {key});
    return sqlca.sqlcode == 0 ? key : 0;
}
