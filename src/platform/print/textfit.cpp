/*
 * The constructor settles scale and lines once; draw() then paints them without measuring again.
 * It tries the whole text on one line first, then wrap() at ever smaller scales until nothing is
 * cut. Widths and line heights stay in unscaled font units: wrap() gets the box divided by the
 * scale, and draw() scales the painter to match.
 */
#include "platform/print/textfit.h"

#include "platform/ui/font.h"

#include <QPainter>
#include <QTextLayout>

// As fractions of the font size: the distance between lines, and that from the middle of a line down to its baseline.
// The font's own metrics leave room for much taller scripts.
static constexpr double linespacing = 1.15, baseline = 0.38;

TextFit::TextFit(const QString &text, const QFont &font, QSizeF box, bool isfigure) : size_(font.pixelSize())
{
    const bool broken = text.contains(u'\n');
    const QString plain = QString(text).remove(u'\r').replace(u'\t', u' ');
    if (isfigure || !broken) {
        const double width = QFontMetricsF(font).horizontalAdvance(plain);
        scale_ = width > box.width() ? box.width() / width : 1;
        lines_.append({plain, width});
        // At size 12 a box under 2 * 1.15 * 12 = 27.6 high has no room for a second line, so
        // shrinking to 0.7 is accepted; a higher box wraps below 0.88.
        const bool oneline = box.height() < 2 * linespacing * size_;
        if (isfigure || scale_ >= (oneline ? 0.7 : 0.88))
            return;
    }
    for (const double scale : {1., 0.85, 0.7, 0.66}) { // at the last one a usual row holds three lines
        scale_ = scale;
        // If even 0.66 fails, the shortened lines of that last attempt stay as the result.
        if (wrap(plain, font, box / scale))
            return;
    }
}

// Returns false if the last line had to be shortened.
bool TextFit::wrap(const QString &text, const QFont &font, QSizeF box)
{
    const QFontMetricsF metrics(font);
    // At size 12 a box 30 high gives 30 / 13.8, so 2 lines; at scale 0.7 it counts as 42.9 and
    // gives 3.
    const int most = std::max(1, int(box.height() / (linespacing * size_)));
    // One character replaces one, so positions in the layout also hold in `text`.
    QTextLayout layout(QString(text).replace(u'\n', QChar::LineSeparator), font);
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    layout.setTextOption(option);

    lines_.clear();
    bool whole = true;
    layout.beginLayout();
    while (lines_.size() < most) {
        QTextLine line = layout.createLine();
        if (!line.isValid())
            break;
        line.setLineWidth(box.width());
        QString shown = text.mid(line.textStart(), line.textLength()).trimmed();
        if (lines_.size() == most - 1) {
            // The last possible line takes all the remaining text, across line breaks, so that
            // shortened() sees everything that is left.
            const QString rest = text.mid(line.textStart()).replace(u'\n', u' ').trimmed();
            shown = shortened(rest, metrics, box.width());
            whole = shown == rest;
        }
        lines_.append({shown, metrics.horizontalAdvance(shown)});
    }
    layout.endLayout();
    return whole;
}

QString TextFit::text() const
{
    QString text;
    for (const Line &line : lines_)
        text += line.text;
    return text;
}

void TextFit::draw(QPainter &painter, const QRectF &box, int alignment) const
{
    const QTransform before = painter.transform();
    if (scale_ != 1)
        painter.scale(scale_, scale_);
    const QRectF room(box.topLeft() / scale_, box.size() / scale_);
    // The first baseline: two lines at size 12 start 12 * (0.38 - 0.575), about 2.3 above the
    // centre.
    double y = room.center().y() + size_ * (baseline - linespacing * double(lines_.size() - 1) / 2);
    for (const Line &line : lines_) {
        const double spare = room.width() - line.width;
        painter.drawText(QPointF(room.left() +
                                     (alignment == 1       ? spare
                                          : alignment == 2 ? spare / 2
                                                           : 0),
                                 y),
                         line.text);
        y += linespacing * size_;
    }
    if (scale_ != 1)
        painter.setTransform(before);
}
