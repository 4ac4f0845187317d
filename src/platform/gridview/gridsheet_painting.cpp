/*
 * Turns the objects of a band into looks, which are prepared texts, colours and positions for one
 * row, and draws them. looks() fills a cache through look() and settext(); on the way, texts that
 * lack room leave the width they want in asked_, where widen() finds it. paint() then walks places
 * and looks side by side, so both must have the same order and length, and a new layout makes the
 * old looks useless. Positions in a look count from the corner of the band, so a kept look stays
 * right while the view scrolls.
 */
#include "platform/gridview/gridsheet.h"
#include "platform/ui/colour.h"
#include "platform/ui/font.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"

#include <QApplication>
#include <QStyle>
#include <QStyleOption>

using namespace Qt::StringLiterals;

// --- what cells show ------------------------------------------------------------

const GridSheet::Looks &GridSheet::looks(Band band, int row) const
{
    constexpr int most = 1000; // rows to remember, far more than a screen has
    QHash<int, Looks> &known = looks_[band];
    if (const auto found = known.constFind(row); found != known.constEnd())
        return *found;
    // Everything goes at once, not the oldest rows first: the 1001st row is still added, and the
    // 1002nd empties the hash.
    if (known.size() > most)
        known.clear();
    Looks fresh;
    fresh.reserve(places(band).size());
    for (const Place &place : places(band))
        fresh.push_back(look(place, row));
    if (band == Detail && isgridstyle())
        markfixed(fresh);
    // The reference points into the hash. It is good only until another row of this band is added
    // or the looks are forgotten.
    return *known.insert(row, std::move(fresh));
}

// Marks the cells that refuse input, but only in a row where another cell can be typed into. This
// needs the looks of the whole row, so it runs after all of them are calculated.
void GridSheet::markfixed(Looks &looks) const
{
    const std::vector<Place> &cells = places(Detail);
    bool typed = false; // not if there are only boxes to tick
    for (size_t i = 0; i < looks.size(); i++)
        typed |= looks[i].writable && !cells[i].ticked;
    for (size_t i = 0; typed && i < looks.size(); i++)
        looks[i].fixed = !looks[i].writable && cells[i].object->type != GridObject::Text;
}

GridSheet::Look GridSheet::look(const Place &place, int row) const
{
    const GridObject &object = *place.object;
    Look look;
    look.shown = object[Prop::Visible].expression.isEmpty() || grid_.property(object, Prop::Visible, row).whole();
    // A hidden object still gets a look, though an empty one, to keep the looks in step with the
    // places.
    if (!look.shown)
        return look;
    if (object.type == GridObject::Line) {
        look.penwidth = std::max(1, unittoypix(grid_.property(object, Prop::PenWidth, row).whole()));
        return look;
    }
    look.writable = object.type == GridObject::Column && grid_.iseditable(row, object.id);
    look.on = place.ticked && grid_.ischecked(row, object.id);
    look.ink = textcolour(grid_.property(object, Prop::Color, row).whole());
    // In mode 1 the fill stays invalid, which groundof() and fillof() take as no colour of its
    // own.
    if (object.number(Prop::BackgroundMode) != 1)
        look.fill = fillcolour(grid_.property(object, Prop::BackgroundColor, row).whole());
    settext(look, place, grid_.displaytext(object, row), grid_.unitof(object, row));
    return look;
}

void GridSheet::settext(Look &look, const Place &place, QString text, const QString &unit) const
{
    if (text.isEmpty())
        return;
    const QFont &font = this->font(place);
    const QFontMetrics metrics(font);
    QRect rect = textrect(place);
    if (place.ticked)
        rect.setLeft(rect.left() + rect.height());
    // The unit takes its room first, so a long number turns into ### before it can push the unit
    // out of the cell.
    if (!unit.isEmpty()) {
        look.unit.setText(unit);
        look.unit.prepare({}, font);
        rect.setRight(rect.right() - metrics.horizontalAdvance(unit));
    }
    // Wrapping needs room for two full lines: at 15 pixels a line, a height of 30 wraps and 29
    // does not. A text on one line gets spaces for its line breaks.
    const bool wraps = !place.figure && rect.height() >= 2 * metrics.height();
    if (text.contains(u'\n'))
        text.replace(u'\n', wraps ? QChar(QChar::LineSeparator) : QChar(u' '));

    look.text.setTextFormat(Qt::PlainText);
    look.text.setText(text);
    // A wrapped text returns early and never asks for more width. In grid style it is centred
    // vertically; if it is too high, the negative spare becomes 0 and its first line stays in
    // view.
    if (wraps) {
        const Qt::Alignment sides[] = {Qt::AlignLeft, Qt::AlignRight, Qt::AlignHCenter};
        look.text.setTextOption(QTextOption(sides[std::clamp(place.alignment, 0, 2)]));
        look.text.setTextWidth(rect.width() - 2 * padding);
        look.text.prepare({}, font);
        const int spare = isgridstyle() ? rect.height() - int(look.text.size().height()) : 0;
        look.at = rect.topLeft() + QPoint(padding, std::max(0, spare / 2));
        return;
    }
    look.text.prepare({}, font);
    int width = qRound(look.text.size().width());
    // Once the user has sized a column, only its figures ask for more width.
    const bool asks = place.column && (place.figure || !place.column->is(Prop::Fixed));
    // A text that fits only because its column has a share of the spare width reports its need as
    // well. Otherwise share() would not count it as lacking when the width is next given out.
    if (asks && (width >= rect.width() || shares_.value(place.column->name))) {
        const int beside = place.hasarrow ? arrowwidth : place.rect.width() - rect.width();
        int &asked = asked_[place.column->name];
        // The widest text of all prepared rows wins. With only a unit of 15 pixels beside it, a
        // text of 60 asks for 15 + 60 + 2 * 4 = 83.
        asked = std::max(asked, beside + width + 2 * padding);
    }
    // Comes after the request above, which must be for the full text and not for what is left of
    // it. The width is measured again because the position depends on it.
    if (width >= rect.width()) {
        look.text.setText(place.figure ? metrics.elidedText(u"###"_s, Qt::ElideRight, rect.width() - 1)
                                       : shortened(text, metrics, rect.width() - 1));
        look.text.prepare({}, font);
        width = qRound(look.text.size().width());
    }
    // The same position as in a line edit of that size, see CellEditor.
    const int gap = paddingof(rect, width);
    // QRect::right() is the last pixel inside, hence the + 1. In a rectangle from 100 with width
    // 80, a text of 30 with a gap of 4 starts at 179 + 1 - 4 - 30 = 146 if right-aligned, and at
    // 125 if centred.
    const int x = place.alignment == 1 ? rect.right() + 1 - gap - width
        : place.alignment == 2         ? rect.left() + (rect.width() - width) / 2
                                       : rect.left() + gap;
    look.at = {x, rect.top() + (rect.height() - metrics.height() + 1) / 2};
    look.unitat = look.at + QPoint(width, 0);
}

// --- painting ---------------------------------------------------------------------

// The background of a row. A colour that all its cells share, such as that of a stripe, continues after the last one.
QColor GridSheet::groundof(const Row &row, const Looks &looks)
{
    if (row.marked)
        return theme::chosen;
    if (row.band != Detail || row.hovered)
        return theme::sunken;
    if (row.closed)
        return theme::closed;
    QColor shared;
    // Cells without a fill have no say, but two different fills give the plain base colour.
    for (const Look &look : looks) {
        if (!look.fill.isValid())
            continue;
        if (shared.isValid() && shared != look.fill)
            return theme::base;
        shared = look.fill;
    }
    return shared.isValid() ? shared : theme::base;
}

// The background of a cell; invalid if it is that of the row.
QColor GridSheet::fillof(const Look &look, const Row &row) const
{
    // In grid style the colour of a marked or closed row wins over that of the cell; in a form the
    // cell keeps its own.
    if (look.fill.isValid() && !((row.marked || row.closed) && isgridstyle()))
        return look.fill;
    return !look.fixed ? QColor() : row.marked ? theme::chosenfixed : theme::fixed;
}

void GridSheet::paint(QPainter &painter, const Row &row) const
{
    const std::vector<Place> &all = places(row.band);
    const Looks &looks = this->looks(row.band, row.row);
    const QRect whole(row.corner.x() + row.left, row.corner.y(), row.right - row.left, height(row.band));
    if (isgridstyle())
        painter.fillRect(whole, groundof(row, looks));
    paintgutter(painter, row);
    // No font has this number, so the first text sets its font, whatever paintgutter() has left in
    // the painter.
    int font = -1;
    QColor ink;
    for (size_t i = 0; i < all.size(); i++) {
        const Place &place = all[i];
        const Look &look = looks[i];
        if (!look.shown)
            continue;
        if (place.object->type == GridObject::Line) {
            paintline(painter, place, look.penwidth, row.corner);
            // paintline() leaves the painter without a pen. Forgetting the ink makes the next text
            // set its own, even if the colour is the same as before.
            ink = {};
            continue;
        }
        if (place.rect.left() >= row.right || place.rect.right() < row.left)
            continue;
        // Reaches one pixel further, over the gap that fit() leaves between cells and in which
        // paintrules() draws.
        if (const QColor fill = fillof(look, row); fill.isValid())
            painter.fillRect(place.rect.translated(row.corner).adjusted(0, 0, 1, 0), fill);
        paintplace(painter, place, look, row);
        if (look.text.text().isEmpty() || (row.edited && &place == row.current))
            continue;
        if (std::exchange(font, place.font) != place.font)
            painter.setFont(fonts_[size_t(font)]);
        if (ink != look.ink)
            painter.setPen(ink = look.ink);
        const int begin = look.at.x(), end = begin + qRound(look.text.size().width());
        // This is where the painted part begins on the window. A view scrolled by 200 has its
        // corner at -200: with left = 200 the sum is 0, the window's edge, but with left = 350 the
        // part begins at 150, beside columns that stay.
        const bool split = row.corner.x() + row.left > 0; // right of the split, a cut "1.5L" would read as "5L"
        if (place.figure ? begin >= row.left && end <= row.right : begin >= row.left || !split) {
            painter.drawStaticText(row.corner + look.at, look.text);
            if (!look.unit.text().isEmpty())
                painter.drawStaticText(row.corner + look.unitat, look.unit);
            continue;
        }
        // The strip of the text that is in view. If the text lies wholly outside, the rectangle is
        // invalid and not even an ellipsis is drawn.
        const QRect seen(QPoint(std::max(begin, row.left), place.rect.top()),
                         QPoint(std::min(end, row.right), place.rect.bottom()));
        if (!seen.isValid())
            continue;
        // A text keeps its end, shortened from the left to the pixels after the cut. A figure
        // gives up all its digits for the ellipsis.
        const QString rest = place.figure
            ? QString()
            : painter.fontMetrics().elidedText(look.text.text(), Qt::ElideLeft, end - row.left);
        painter.drawText(seen.translated(row.corner), Qt::AlignCenter, rest.isEmpty() ? u"…"_s : rest);
    }
}

void GridSheet::paintgutter(QPainter &painter, const Row &row) const
{
    if (layout().gutter <= row.left || row.band != Detail)
        return;
    const QRect rect(row.corner, QSize(layout().gutter, height(Detail) - 1));
    if (!row.marked)
        painter.fillRect(rect, theme::sunken);
    // A row number that is partly scrolled away is left out, since the rest of it would read as
    // another number.
    if (row.left > 0)
        return;
    painter.setFont(QApplication::font());
    painter.setPen(theme::ink);
    painter.drawText(rect, Qt::AlignCenter, QString::number(row.row));
}

// Paints all but text: frames of fields, check boxes, buttons, arrows.
void GridSheet::paintplace(QPainter &painter, const Place &place, const Look &look, const Row &row) const
{
    const GridObject &object = *place.object;
    const bool arrow = place.hasarrow && look.writable && (row.current == &place || object.is(Prop::DddwUseAsBorder));
    if (object.type != GridObject::Button && !place.boxed && !place.ticked && !arrow)
        return;
    const QRect rect = place.rect.translated(row.corner);
    QStyle *style = QApplication::style();
    QStyleOptionButton option;
    option.state = QStyle::State_Enabled;
    option.rect = rect;
    option.palette = QApplication::palette();

    if (object.type == GridObject::Button) {
        option.state |= row.pressed == object.name ? QStyle::State_Sunken : QStyle::State_Raised;
        style->drawPrimitive(QStyle::PE_PanelButtonCommand, &option, &painter);
    } else if (place.boxed) {
        // The frame has its own copy of the state, so read-only and focus do not reach the check
        // box drawn from `option` below.
        QStyleOptionFrame frame;
        frame.QStyleOption::operator=(option);
        frame.lineWidth = 1;
        if (!look.writable)
            frame.state |= QStyle::State_ReadOnly;
        if (row.current == &place)
            frame.state |= QStyle::State_HasFocus;
        style->drawPrimitive(QStyle::PE_PanelLineEdit, &frame, &painter);
    }
    if (place.ticked) {
        // Without a title the box is centred: 16 pixels in a cell of 80 start at 32. With one it
        // stands at the left, and settext() has moved the text aside by the height of the cell.
        const bool titled = !object.text(Prop::CheckBoxText).isEmpty();
        const int size = style->pixelMetric(QStyle::PM_IndicatorWidth);
        option.rect = QRect(rect.left() + (titled ? padding : (rect.width() - size) / 2),
                            rect.top() + (rect.height() - size + 1) / 2, size, size);
        option.state |= look.on ? QStyle::State_On : QStyle::State_Off;
        style->drawPrimitive(QStyle::PE_IndicatorCheckBox, &option, &painter);
    } else if (arrow) {
        option.rect = rect.adjusted(rect.width() - arrowwidth, 0, 0, 0);
        style->drawPrimitive(QStyle::PE_IndicatorArrowDown, &option, &painter);
    }
}

void GridSheet::paintline(QPainter &painter, const Place &place, int penwidth, QPoint corner) const
{
    const GridObject &line = *place.object;
    // Horizontally only the distance from X1 counts, added to where the layout has put the place,
    // so a line follows a column that has moved.
    const auto at = [&](Prop x, Prop y) {
        const int across = unittoxpix(int(line.number(x).whole())) - unittoxpix(int(line.number(Prop::X1).whole()));
        return corner + QPoint(place.rect.x() + across, vertical(line.number(y)));
    };
    painter.setPen(QPen(textcolour(int(line.number(Prop::PenColor).whole())), penwidth));
    painter.drawLine(at(Prop::X1, Prop::Y1), at(Prop::X2, Prop::Y2));
    painter.setPen(Qt::NoPen);
}

void GridSheet::paintrules(QPainter &painter, int x, int top, int bottom) const
{
    QList<QLine> lines;
    if (const int gutter = layout().gutter)
        lines.append({x + gutter, top, x + gutter, bottom});
    for (const Place &place : places(Detail)) {
        if (place.object->type == GridObject::Text) // is on top of a cell
            continue;
        // The rule lies in the gap after the cell: one that starts at 35 with width 80 ends at
        // 114, its rule is at 115 and the next cell starts at 116.
        const int right = x + place.rect.right() + 1;
        lines.append({right, top, right, bottom});
    }
    painter.setPen(QPen(theme::rule, 0));
    painter.drawLines(lines);
}
