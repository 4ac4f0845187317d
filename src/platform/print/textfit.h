#pragma once

#include <QFont>
#include <QRectF>
#include <QVarLengthArray>

class QPainter;

// Fits a text into its box on paper.
//
// A figure stays on one line and shrinks as far as necessary: it is never cut off. Any other text shrinks a little,
// takes more lines if the box is high enough, and only then has its middle replaced by "…".
class TextFit
{
public:
    TextFit(const QString &text, const QFont &font, QSizeF box, bool isfigure);

    QString text() const; // what is shown of it
    double scale() const { return scale_; }
    // Vertically centred in the box, with the painter's pen and font. Alignment: 0 left, 1 right, 2 centre.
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
