#pragma once

#include "platform/value/value.h"

#include <QMap>
#include <QStringList>

class u_dw;

// What tells a record, and so whose a pasted line is: its code, else its bar code, else its name and size, in whatever
// cells they stand. Only a line with the code changes a name or a size.
struct paste_identity {
    QString code, name, size, barcode;
};

// What pasting a table from a spreadsheet will do, in values and in words.
struct paste_plan {
    struct line {
        qint64 record; // 0 for a new one
        QList<std::pair<int, Value>> cells;
    };
    struct entry {
        QString text;
        double loss = 0; // how much it takes away of what is there; 1 for what comes again
    };
    QList<line> lines;
    bool isdoubtful = false; // what tells goods gets another value, a price is ten times another, or goods come again
    QMap<std::pair<qsizetype, QString>, QList<entry>> entries; // by their place in the text, and their caption

    // All of it, of each kind the greatest loss first. A long one begins with how many there are of each.
    QString text() const;
};

// The user points at a cell; row 0 is below the last one. Others are the records that the grid's table has besides
// its rows.
paste_plan f_planpaste(u_dw &grid, QList<QStringList> table, int row, int column, const QList<paste_identity> &others);
