/*
 * Draws the still parts of a window: titled frames, lines and rectangles. The drawing functions
 * work out pen, fill and direction from the design once and hand them to a Drawing, which paints
 * with them at whatever size the widget has. A GroupBox is a real Qt widget instead and takes
 * clicks.
 */
#include "platform/controls/shape.h"

#include "platform/controls/pressable.h"
#include "platform/ui/colour.h"
#include "platform/value/units.h"

#include <QGroupBox>

namespace
{
// Paints with the given function and lets the mouse through to what is below.
class Drawing : public QWidget
{
public:
    explicit Drawing(std::function<void(QPainter &, QRect)> draw) : draw_(std::move(draw))
    {
        setAttribute(Qt::WA_TransparentForMouseEvents);
    }

private:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        draw_(painter, rect());
    }

    std::function<void(QPainter &, QRect)> draw_;
};

QPen penof(const Design &design)
{
    // At least 1 pixel, however thin the design; the flat cap keeps a line from reaching past its
    // end points.
    return QPen(textcolour(design.linecolor), qMax(1, unittoypix(design.linethickness)), Qt::SolidLine, Qt::FlatCap);
}

// The place that a line takes up, its thickness included.
Design around(Design line)
{
    line.x = qMin(line.beginx, line.endx);
    line.y = qMin(line.beginy, line.endy);
    // Adding the thickness, or one pixel if that is more, keeps an upright line from having no
    // width and a level one from having no height.
    line.width = qAbs(line.endx - line.beginx) + qMax(xpixtounit(1), line.linethickness);
    line.height = qAbs(line.endy - line.beginy) + qMax(ypixtounit(1), line.linethickness);
    return line;
}

QWidget *drawline(const Design &design)
{
    // y grows downwards: from (0, 0) to (100, 50) both comparisons are false, so the line falls
    // from left to right; from (0, 50) to (100, 0) they differ and it rises.
    const bool falls = (design.endx < design.beginx) == (design.endy < design.beginy);
    return new Drawing([pen = penof(design), falls](QPainter &painter, QRect place) {
        const qreal half = pen.widthF() / 2;
        const QRectF ends = QRectF(place).adjusted(0, half, 0, -half);
        const bool upright = place.width() <= pen.width();
        painter.setPen(pen);
        if (upright)
            painter.drawLine(QLineF(half, 0, half, place.height()));
        else
            painter.drawLine(falls ? QLineF(ends.topLeft(), ends.bottomRight())
                                   : QLineF(ends.bottomLeft(), ends.topRight()));
    });
}

QWidget *drawrectangle(const Design &design)
{
    const QColor fill = design.fillcolor == Design::OfClass ? QColor() : fillcolour(design.fillcolor);
    return new Drawing([pen = penof(design), fill](QPainter &painter, QRect place) {
        const qreal half = pen.widthF() / 2;
        painter.setPen(pen);
        painter.setBrush(fill.isValid() ? QBrush(fill) : QBrush());
        // The pen is centred on the outline, so moving that inwards by half the pen keeps the
        // whole stroke inside the widget.
        painter.drawRect(QRectF(place).adjusted(half, half, -half, -half));
    });
}
}

GroupBox::GroupBox(ControlOwner *owner, const Design &design) :
    Control(owner, design, new Pressable<QGroupBox, GroupBox>(this), 750, 352)
{
    widget()->lower();
    settext(design.text);
}

void GroupBox::settext(const QString &text)
{
    Control::settext(text);
    static_cast<QGroupBox *>(widget())->setTitle(text);
}

Line::Line(ControlOwner *owner, const Design &design) : Control(owner, around(design), drawline(design), 0, 0) { }

Rectangle::Rectangle(ControlOwner *owner, const Design &design) :
    Control(owner, design, drawrectangle(design), 400, 200)
{
}
