/*
 * Draws a key from sqlca and inserts the counter row that bears it, returning the key or the
 * error.
 */
#include "services/sequence.h"

#include "services/globals.h"

Reading<qint64> f_drawkey(const QString &sequence)
{
    const Reading<qint64> key = sqlca.newkey(sequence);
    if (key.failed())
        return key;
    if (const SqlError failed =
            sqlca.exec(QString("insert into %1 (sequence, val) values (?, 1)").arg(sequence), {*key}))
        return failed;
    return key;
}
