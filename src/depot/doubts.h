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

// The doubts about a stock-taking of that warehouse and day, whose lines are given by product: goods that were counted
// on other sheets too, movements on the shelf that the books of its day do not show, and goods without a count. A sheet
// is continued if it was begun on an earlier day.
Reading<QList<doubt>> finddoubts(const Value &warehouse, QDate day, bool iscontinued,
                                 const QHash<qint64, counted_line> &lines);
