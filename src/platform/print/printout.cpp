/*
 * Draws the pages that paginate has laid out, in the same way for the preview and for the PDF. The
 * constructor prepares what is the same on every row, a Place for each printed object, sorted by
 * band. For each page, content() then asks the grid for the values of each part's row, and paint()
 * draws fills, rules and texts in that order, so that no background covers a line or a text.
 * Places point to the definition's objects, so a Printout must be dropped before these go.
 */
#include "platform/print/printout.h"

#include "platform/gridview/grid.h"
#include "platform/ui/colour.h"
#include "platform/ui/font.h"
#include "platform/ui/theme.h"

#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>

using namespace Qt::StringLiterals;

namespace
{
constexpr double padding = 3; // left and right of a text

// Units differ by direction: 32 across make 7 pixels, 4 down make one. So 320 units are 70 pixels
// wide but 80 high.
double xpixels(double units) { return units * pixelspermm / xunitspermm; }
double ypixels(double units) { return units * pixelspermm / yunitspermm; }

// Most printers have only black, and print light colours as a faint grey.
QColor ink(int colour)
{
    // A colour with a grey value above 100 is darkened in proportion: 200 gives the factor 200,
    // which halves its brightness. At 100 or below the factor is 100 and the colour stays as it
    // is.
    constexpr int lightest = 100; // of 255
    const QColor screen = textcolour(colour), shown = screen == theme::ink ? QColor(Qt::black) : screen;
    return shown.darker(100 * std::max(qGray(shown.rgb()), lightest) / lightest);
}
}

// The page height depends on the scale, so layout_ has to be initialised before pages_.
Printout::Printout(const Grid &grid) :
    grid_(grid), layout_(grid.definition(), grid.parentwindow()), pages_(paginate(grid, layout_.height()))
{
    for (const auto &object : grid.definition().objects())
        if (isprinted(*object))
            places_[object->band].append(place(*object));
}

Printout::Place Printout::place(const GridObject &object) const
{
    const auto units = [&](Prop property) { return int(object.number(property).whole()); };
    const auto point = [&](Prop x, Prop y) { return QPointF(xpixels(units(x)), ypixels(units(y))); };
    // The box of a line holds its two ends as corners. Its width or height can be negative for a
    // rising line, so it must not be normalised.
    if (object.type == GridObject::Line)
        return {&object, {point(Prop::X1, Prop::Y1), point(Prop::X2, Prop::Y2)}};

    const QPointF corner = point(Prop::X, Prop::Y);
    Place place{&object, {corner, corner + point(Prop::Width, Prop::Height)}};
    place.font = makefont(object.text(Prop::FontFace), units(Prop::FontHeight), units(Prop::FontWeight));
    place.font.setItalic(object.is(Prop::FontItalic));
    place.font.setUnderline(object.is(Prop::FontUnderline));
    place.font.setHintingPreference(QFont::PreferNoHinting); // the same width at every zoom
    // With shaping, digits after Latin letters get other glyphs, which cannot be found as text in a PDF.
    place.font.setStyleStrategy(QFont::PreferNoShaping);

    const bool ticked = object.text(Prop::EditStyle) == "checkbox"_L1;
    place.alignment = ticked ? 2 : object.haslist() ? 0 : units(Prop::Alignment);
    place.isfigure = object.isfigure();

    // In grid style, cells, headings and totals fill their band and meet their neighbours.
    const Definition &definition = grid_.definition();
    place.framed = object.is(Prop::Border);
    // Objects at least half as high as their band are stretched to its full height, in a band of
    // 80 units those from 40 on. The box also grows 5 units to the left while its right edge
    // stays.
    if (const int band = definition.bandheight(object.band);
        definition.isgridstyle() && 2 * units(Prop::Height) >= band) {
        place.box = QRectF(place.box.left() - xpixels(5), 0, place.box.width() + xpixels(5), ypixels(band));
        place.framed = object.band == "header"_L1 || (object.band == "detail"_L1 && object.type != GridObject::Text);
    }
    return place;
}

Printout::Content Printout::content(int page) const
{
    const Page &drawn = pages_[page - 1];
    // The grid refers to this page only while its contents are fetched; the pointer is cleared
    // because the page belongs to this Printout, which may go before the grid.
    grid_.drawnpage_ = &drawn;
    Content content;
    for (const PagePart &part : drawn.parts)
        if (const auto places = places_.constFind(part.band); places != places_.constEnd())
            for (const Place &place : *places)
                fill(content, place, part);
    grid_.drawnpage_ = nullptr;
    return content;
}

void Printout::fill(Content &content, const Place &place, const PagePart &part) const
{
    const GridObject &object = *place.object;
    // Evaluated for the row of the part, so the same object can differ in colour or visibility
    // from row to row.
    const auto property = [&](Prop which) { return int(grid_.property(object, which, part.row).whole()); };
    if (!property(Prop::Visible))
        return;
    const QRectF box = place.box.translated(0, ypixels(part.y));
    // Rules are collected by thickness, so that paint sets one pen for each. The division drops
    // the remainder: a PenWidth of 10 gives 2, and anything below 8 gives 1.
    if (object.type == GridObject::Line)
        return content.rules[std::max(1, property(Prop::PenWidth) / 4)].append({box.topLeft(), box.bottomRight()});

    if (object.number(Prop::BackgroundMode) != 1 && !ispaper(property(Prop::BackgroundColor)))
        content.fills.append({box, fillcolour(property(Prop::BackgroundColor))});
    if (place.framed)
        content.rules[1].append({{box.topLeft(), box.topRight()},
                                 {box.bottomLeft(), box.bottomRight()},
                                 {box.topLeft(), box.bottomLeft()},
                                 {box.topRight(), box.bottomRight()}});

    QString text = grid_.displaytext(object, part.row);
    // Row 0 stands for a page without rows, where there is no cell to ask.
    if (object.text(Prop::EditStyle) == "checkbox"_L1 && part.row && grid_.ischecked(part.row, object.id))
        text.prepend(u'✓');
    if (text.isEmpty())
        return;
    // Narrow boxes get a smaller gap, so that at least half their width is left for text: 2 pixels
    // instead of 3 in a box of 8.
    const double gap = std::min(padding, box.width() / 4);
    const QRectF room = box.adjusted(gap, 1, -gap, -1);
    content.texts.append({room, TextFit(text, place.font, room.size(), place.isfigure), &place.font,
                          ink(property(Prop::Color)), place.alignment});
}

void Printout::paint(QPainter &painter, int page) const
{
    const Content content = this->content(page);
    painter.save();
    // Moving before scaling keeps the margins at their true size, whatever the scale is.
    painter.translate(layout_.margins.left() * pixelspermm, layout_.margins.top() * pixelspermm);
    painter.scale(layout_.scale, layout_.scale);
    for (const auto &[box, colour] : content.fills)
        painter.fillRect(box, colour);
    for (const auto &[thickness, lines] : content.rules.asKeyValueRange()) {
        // Must differ from a new painter's pen, or Qt does not set it and a PDF gets hairlines.
        painter.setPen(QPen(Qt::black, thickness, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
        painter.drawLines(lines);
    }
    for (const Text &text : content.texts) {
        if (painter.font() != *text.font)
            painter.setFont(*text.font);
        if (painter.pen().color() != text.ink)
            painter.setPen(text.ink);
        text.fit.draw(painter, text.box, text.alignment);
    }
    painter.restore();
}

QByteArray Printout::pdf(const QString &title, const std::function<bool(int)> &goon) const
{
    QBuffer bytes;
    bytes.open(QIODevice::WriteOnly);
    QPdfWriter writer(&bytes);
    writer.setTitle(title);
    // At 96 dots an inch one unit of the painter is one pixel of pixelspermm, so paint needs no
    // conversion for the PDF.
    writer.setResolution(96);
    // The writer gets no margins, because paint adds them itself.
    writer.setPageLayout(
        QPageLayout(layout_.paper, layout_.turned ? QPageLayout::Landscape : QPageLayout::Portrait, {}));
    QPainter painter(&writer);
    for (int page = 1; page <= pagecount(); page++) {
        if (goon && !goon(page))
            return {};
        // The writer starts with its first page open, so only later pages are begun here.
        if (page > 1)
            writer.newPage();
        paint(painter, page);
    }
    // Ending the painter completes the PDF; the bytes read before that would lack its closing
    // part.
    painter.end();
    return bytes.data();
}
