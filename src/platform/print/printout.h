#pragma once

#include "platform/print/pagination.h"
#include "platform/print/paper.h"
#include "platform/print/textfit.h"

#include <QColor>
#include <QLineF>
#include <QMap>
#include <QRectF>

class Grid;

// The pages of a grid, as preview, file and printer show them. Valid until the grid's definition or rows change. The
// constructor only finds the page breaks; a page is filled when asked for.
//
// Pages are numbered from 1. Positions are pixels from the top left corner inside the margins, before the zoom.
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

    // All pages. `goon` is called before each page; if it returns false, the work ends and the result is empty.
    QByteArray pdf(const QString &title, const std::function<bool(int page)> &goon = {}) const;

private:
    // What is the same for all rows.
    struct Place {
        const GridObject *object;
        QRectF box; // in its band; for a line, from its beginning to its end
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
