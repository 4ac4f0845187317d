#pragma once

#include "platform/print/pagination.h"
#include "platform/print/paper.h"
#include "platform/print/textfit.h"

#include <QColor>
#include <QLineF>
#include <QMap>
#include <QRectF>

class Grid;

// The pages of a grid, as preview, file and printer show them. It holds until the grid's
// definition or rows change. Making it only breaks the pages; each is filled when asked for.
//
// Pages count from 1. Places are pixels from the corner of the margins, before the zoom.
class Printout
{
public:
    explicit Printout(const Grid &grid);

    const PageLayout &layout() const { return layout_; }
    int pagecount() const { return int(pages_.size()); }

    struct Text {
        QRectF box;
        TextFit fit;
        const QFont *font;
        QColor ink;
        int alignment;
    };
    struct Content {
        QList<std::pair<QRectF, QColor>> fills;
        QMap<double, QList<QLineF>> rules; // by their thickness
        QList<Text> texts;
    };
    Content content(int page) const;

    void paint(QPainter &painter, int page) const; // the whole sheet, from the painter's origin

    // All pages. The function hears of each before it is painted; its false ends the work,
    // and the answer is empty.
    QByteArray pdf(const QString &title, const std::function<bool(int page)> &goon = {}) const;

private:
    // What is the same on all rows.
    struct Place {
        const GridObject *object;
        QRectF box; // in its band; of a line from its beginning to its end
        QFont font = {};
        int alignment = 0;
        bool isfigure = false, framed = false;
    };
    Place place(const GridObject &object) const;
    void fill(Content &content, const Place &place, const PagePart &part) const;

    const Grid &grid_;
    PageLayout layout_;
    QList<Page> pages_;
    QHash<QString, QList<Place>> places_; // by band
};
