#pragma once

#include "platform/grid/datastore.h"

// Aborts if the grid's exported definition does not make the same grid.
inline void checkexport(const GridCore &grid)
{
    DataStore copy;
    QString reason;
    const QString text = grid.describe("grid.syntax");
    if (copy.create(text, reason) != 1)
        qFatal("%s\n%s", qPrintable(reason), qPrintable(text));
    const QStringList lines = text.split('\n'), again = copy.describe("grid.syntax").split('\n');
    for (qsizetype i = 0; i < lines.size(); ++i) {
        if (lines[i] != again.value(i))
            qFatal("%s\n%s", qPrintable(lines[i]), qPrintable(again.value(i)));
    }
}
