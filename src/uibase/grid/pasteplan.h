#pragma once

#include "platform/value/value.h"

#include <QMap>
#include <QStringList>

class u_dw;

// What identifies the record of a pasted line: its code, otherwise its bar code, otherwise its name and size, whichever
// cells hold them. A record that is found without its code keeps its name and size.
struct paste_identity {
    QString code, name, size, barcode;
};

// What pasting a table from a spreadsheet will do, as values and as text.
struct paste_plan {
    struct line {
        qint64 record; // the id of its row, 0 to insert one
        QList<std::pair<int, Value>> cells;
    };
    struct entry {
        QString text;
        double loss = 0; // how much of the old value it loses, or how much a new record resembles an old one
    };
    QList<line> lines;
    bool isdoubtful = false; // a name, size or bar code changes, a price tenfold, or a new record may already exist
    QMap<std::pair<qsizetype, QString>, QList<entry>> entries; // by place in the text and caption

    // The whole plan, in each kind the greatest loss first. A long text begins with the number of entries of each kind.
    QString text() const;
};

// `row` and `column` are the cell that the user points at; row 0 is below the last one. `others` are the records of the
// grid's table that the grid does not show.
paste_plan f_planpaste(u_dw &grid, QList<QStringList> table, int row, int column, const QList<paste_identity> &others);
