#pragma once

#include "platform/sql/reading.h"
#include "platform/value/value.h"

#include <QMap>

// Something that may make a stock-taking wrong; only the user knows whether it does.
struct doubt {
    QString text;                  // with %1 for the names
    QMap<QString, int> names = {}; // of products or documents, each with the row of a line that it concerns
};

struct counted_line {
    int row;
    QString code; // of its product
    Value quantity;
};

struct counted_sheet {
    Value warehouse;
    QDate day, begun; // of the count; when its document was begun
    bool isopening;
    bool isadjusted; // the user has already worked later movements into the counts
};

// Returns the doubts about a stock-taking: counts far from the books or like those of another warehouse, goods that
// other sheets have counted too, movements that only the counts or only the books of that day include, and goods
// without a count. `lines` are by product.
Reading<QList<doubt>> finddoubts(const counted_sheet &sheet, const QHash<qint64, counted_line> &lines);
