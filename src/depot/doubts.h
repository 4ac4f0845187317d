#pragma once

#include "platform/sql/reading.h"
#include "platform/value/value.h"

#include <QMap>

// What may make a stock-taking false, though only its user knows whether it does.
struct doubt {
    QString text;                  // with %1 for the names
    QMap<QString, int> names = {}; // of products or documents, each with a line that it is about
};

struct counted_line {
    int row;
    QString code; // of its product
    Value quantity;
};

// Of a stock-taking of that warehouse and day, whose lines are given by product: what was counted on other sheets, what
// the books of its day do not have, though the shelf may, and what nobody has counted.
Reading<QList<doubt>> finddoubts(const Value &warehouse, QDate day, const QHash<qint64, counted_line> &lines);
