#pragma once

#include <QFont>
#include <QRectF>
#include <QVarLengthArray>

class QPainter;

// How a text gets into its box on paper.
//
// A figure stays on one line and becomes as small as it must: it is never cut. Any other
// text shrinks a little, takes further lines where the box is high enough, and only then
// ends in "…".
class TextFit
{
public:
    TextFit(const QString &text, const QFont &font, QSizeF box, bool isfigure);

    QString text() const; // what is left of it
    double scale() const { return scale_; }
    // Halfway down the box, with the painter's pen and font; 0 left, 1 right, 2 centre.
    void draw(QPainter &painter, const QRectF &box, int alignment) const;

private:
    struct Line {
        QString text;
        double width; // before scaling
    };
    bool wrap(const QString &text, const QFont &font, QSizeF box);

    QVarLengthArray<Line, 2> lines_;
    double scale_ = 1, size_;
};
