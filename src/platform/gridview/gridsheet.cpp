/*
 * Turns the definition of a grid into pixel rectangles, band by band, and finds the object at a
 * point or for a column. The layout is built on first use and kept until reset(), which a new
 * width or, in forms, a new height brings about. Building has a fixed order: the spread, the band
 * heights, the places, then the total width, each step using the ones before. Places refer to
 * their font by its index in a shared list, so both are thrown away together.
 */
#include "platform/gridview/gridsheet.h"

#include "platform/ui/colour.h"
#include "platform/ui/font.h"
#include "platform/ui/theme.h"
#include "platform/value/format.h"
#include "platform/value/units.h"

#include <QStyle>
#include <QStyleOption>

using namespace Qt::StringLiterals;

namespace
{
// Definitions set lines close together, 19 pixels in grids and 22 in forms. The first two are percentages of that.
constexpr int airy = 127;     // in grids; a row then has 24 pixels with the line below it
constexpr int widest = 128;   // the most in forms, when there is room
constexpr int rowheight = 24; // the least of any band in grid style

// Indexed by Band, so the order must match the enumeration; place() also turns a position in here
// back into a band.
const QString bandnames[] = {u"header"_s, u"detail"_s, u"summary"_s, u"footer"_s};

int units(const GridObject &object, Prop property) { return int(object.number(property).whole()); }

QFont fontof(const GridObject &object)
{
    QFont font =
        makefont(object.text(Prop::FontFace), units(object, Prop::FontHeight), units(object, Prop::FontWeight));
    font.setItalic(object.is(Prop::FontItalic));
    font.setUnderline(object.is(Prop::FontUnderline));
    return font;
}
}

// --- layout -------------------------------------------------------------------

void GridSheet::reset()
{
    // Pointers and references that places(), placeof() and placeat() have returned end here, so
    // don't keep them across a change of size.
    layout_.reset();
    fonts_.clear();
    forgettexts();
}

void GridSheet::setwidth(int width)
{
    if (std::exchange(least_, width) != width)
        reset();
}

void GridSheet::setheight(int height)
{
    // The height is remembered in any style, but only forms spread their lines by it.
    if (std::exchange(room_, height) != height && !isgridstyle())
        reset();
}

// Multiplies by the percentage before converting and divides last, which keeps the rounding small:
// 19 pixels at 127 percent give 2413, so 24. Reads layout_ directly, so the spread must be set
// before the first call.
int GridSheet::vertical(Decimal units) const { return unittoypix(int((units * layout_->spread).whole())) / 100; }

const GridSheet::Layout &GridSheet::layout() const
{
    if (layout_)
        return *layout_;
    // Must exist before the steps below, since vertical() and place() work on the unfinished
    // layout.
    layout_.emplace();
    const Definition &definition = grid_.definition();
    const int designed = std::max(1, unittoypix(definition.bandheight(bandnames[Detail])));
    // Forms grow with the room but are not squeezed: 500 pixels for a design of 440 give 113
    // percent, 400 still give 100, and 880 stop at 128. The minimum of 1 above prevents a division
    // by zero.
    layout_->spread = isgridstyle() ? airy : std::clamp(100 * room_ / designed, 100, widest);
    for (int band = 0; band < BandCount; band++) {
        int &height = layout_->heights[size_t(band)];
        height = vertical(definition.bandheight(bandnames[band]));
        // A band without height stays at 0, which leaves it out when painting.
        if (isgridstyle() && height > 0)
            height = std::max(height, rowheight);
    }
    for (const auto &object : definition.objects())
        place(*object);
    if (isgridstyle())
        fit();
    // QRect::right() is the last pixel inside, so 2 more takes in one pixel beyond the cell: a
    // cell of 100 pixels at 0 makes a width of 101.
    for (const Place &each : layout_->places[Detail])
        layout_->width = std::max(layout_->width, each.rect.right() + 2);
    if (layout_->width < least_ && isgridstyle() && !layout_->places[Detail].empty()) {
        // The rightmost cell is found by position, as the definition may list the objects in
        // another order. For a least width of 800 its right edge becomes 798, which matches the 2
        // added above.
        const auto last =
            std::ranges::max_element(layout_->places[Detail], {}, [](const Place &p) { return p.rect.x(); });
        last->rect.setRight(least_ - 2);
        layout_->width = least_;
    }
    return *layout_;
}

void GridSheet::place(const GridObject &object) const
{
    const auto name = std::ranges::find(bandnames, object.band);
    const Setting &visible = object[Prop::Visible];
    // An object with an expression for its visibility keeps its place even if hidden by default,
    // since the answer can differ by row; placeat() asks for each row.
    if (name == std::end(bandnames) || object.isbehind() || (visible.expression.isEmpty() && !object.is(Prop::Visible)))
        return;
    const auto band = size_t(name - std::begin(bandnames));
    const int height = layout_->heights[band];

    Place place{.object = &object};
    if (object.type == GridObject::Line) {
        place.rect.moveLeft(unittoxpix(units(object, Prop::X1)));
        layout_->places[band].push_back(place);
        return;
    }
    const int x = units(object, Prop::X), y = units(object, Prop::Y), h = units(object, Prop::Height);
    // Converts both edges and subtracts, instead of converting the width. A column from 37 to 137
    // units and a neighbour starting at 137 then share the same pixel edge, without a gap or
    // overlap from rounding.
    const int left = unittoxpix(x), width = unittoxpix(x + units(object, Prop::Width)) - left;
    if (width <= 0 || height == 0)
        return;
    // Filling means at least half the band, compared in units: 40 of 80 is enough. The pixel left
    // free at the bottom is for the line below the row.
    if (isgridstyle() && 2 * h >= grid_.definition().bandheight(*name)) // the only line of its band fills it
        place.rect = QRect(left, 0, width, height - 1);
    else
        place.rect = QRect(left, vertical(y), width, vertical(y + h) - vertical(y));

    const QFont font = fontof(object);
    const auto known = std::ranges::find(fonts_, font);
    // For a new font this is the size of the list, which is the index it gets when appended below.
    place.font = int(known - fonts_.begin());
    if (known == fonts_.end())
        fonts_.push_back(font);

    const bool iscolumn = object.type == GridObject::Column;
    const bool picks = iscolumn && object.haslist();
    // A key is right-aligned, the text that a list has for it left-aligned.
    place.alignment = picks && !object[Prop::Alignment].given ? 0 : units(object, Prop::Alignment);
    const bool isdate = iscolumn && (object.coltype.kind == ColType::Date || object.coltype.kind == ColType::DateTime);
    place.opens = picks || isdate;
    // A sample with two digits for day and month stands for the room a date needs. For a list it
    // stays empty, so the arrow only needs its own width and 2 pixels.
    const QString date = isdate ? string(QDate(2000, 12, 30), object.text(Prop::Format)).text() : QString();
    place.hasarrow = place.opens && width >= QFontMetrics(font).horizontalAdvance(date) + arrowwidth + 2;
    place.ticked = iscolumn && object.text(Prop::EditStyle) == "checkbox"_L1;
    place.boxed = !isgridstyle() && object.is(Prop::Border) && !place.ticked;
    place.figure = object.isfigure() && !place.ticked;
    // The name without these two characters is the column to resize, which is how mousepressed()
    // gets it.
    place.sized = isgridstyle() && band == Header && object.name.endsWith("_t"_L1, Qt::CaseInsensitive);
    layout_->places[band].push_back(place);
}

int GridSheet::height(Band band) const { return layout().heights[band]; }
int GridSheet::width() const { return layout().width; }
const std::vector<GridSheet::Place> &GridSheet::places(Band band) const { return layout().places[band]; }

const GridSheet::Place *GridSheet::placeof(int column) const
{
    // Gives null for a column that is hidden or has no width, as place() has left it out, so
    // callers must check.
    for (const Place &place : places(Detail))
        if (place.object->id == column && place.object->type == GridObject::Column)
            return &place;
    return nullptr;
}

// What is drawn last is on top.
const GridSheet::Place *GridSheet::placeat(Band band, int row, QPoint point) const
{
    const std::vector<Place> &all = places(band);
    // The extra pixel on the right and at the bottom makes a click on the line beside a cell count
    // for that cell.
    for (auto place = all.rbegin(); place != all.rend(); ++place)
        if (place->rect.adjusted(0, 0, 1, 1).contains(point) &&
            grid_.property(*place->object, Prop::Visible, row).whole())
            return &*place;
    return nullptr;
}

int GridSheet::paddingof(const QRect &cell, int textwidth)
{
    // Half of the spare room goes to each side, within the limits: 46 pixels of text in a cell of
    // 50 leave 2, and text wider than the cell still gets 1.
    return std::clamp((cell.width() - textwidth) / 2, 1, padding);
}

QRect GridSheet::textrect(const Place &place) const
{
    // In other cases the text keeps the full width, including the part where the arrow is.
    const bool besidearrow = place.alignment == 1 || place.object->is(Prop::DddwUseAsBorder);
    return place.rect.adjusted(0, 0, place.hasarrow && besidearrow ? -arrowwidth : 0, 0);
}
