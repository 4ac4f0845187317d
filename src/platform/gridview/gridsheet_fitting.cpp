// How the columns of the grid style fit the view and what they show.

#include "platform/gridview/gridsheet.h"

namespace
{
constexpr int gutterwidth = 34; // four digits
constexpr int most = 3;         // times its own width that a column stretches to

bool iscell(const GridSheet::Place &place)
{
    return place.object->type == GridObject::Column || place.object->type == GridObject::Compute;
}

bool goesaside(const GridSheet::Place *cell) { return cell->object->is(Prop::Aside); }
}

void GridSheet::fitto(int width)
{
    if (std::exchange(view_, width) == width || !isgridstyle())
        return;
    held_ = false;
    reset();
}

void GridSheet::setnumbered(bool on)
{
    numbered_ = on;
    reset();
}

bool GridSheet::widen()
{
    bool wider = false;
    for (auto asked = asked_.cbegin(); asked != asked_.cend(); ++asked)
        if (int &needed = needed_[asked.key()]; needed < *asked) {
            needed = *asked;
            wider = true;
        }
    asked_.clear();
    if (wider)
        reset();
    return wider;
}

bool GridSheet::forgetwidths()
{
    if (std::exchange(needed_, {}).isEmpty())
        return false;
    reset();
    return true;
}

void GridSheet::holdfit(const QString &column)
{
    held_ = true;
    shares_.remove(column);
}

void GridSheet::setsplit(const QStringList &columns)
{
    staying_ = columns;
    reset();
}

bool GridSheet::movesplit(int x)
{
    QStringList columns;
    for (const Place &place : places(Detail))
        if (iscell(place) && place.rect.center().x() < x && place.rect.right() + 2 <= view_ / 2)
            columns.append(place.object->name);
    if (columns == staying_)
        return false;
    setsplit(columns);
    return true;
}

int GridSheet::split() const { return width() > view_ ? layout().split : 0; }

int GridSheet::widthof(const Place &cell) const
{
    return std::max(cell.rect.width(), needed_.value(cell.object->name));
}

// The cells from left to right. Those that may go aside do so, the last one first,
// until the others are in sight; used is the width up to the first that is not.
std::vector<GridSheet::Place *> GridSheet::order(int &used) const
{
    std::vector<Place *> cells;
    used = layout_->gutter + 1;
    for (Place &place : layout_->places[Detail])
        if (iscell(place)) {
            cells.push_back(&place);
            used += widthof(place) + 1;
        }
    std::ranges::stable_sort(cells, {}, [](const Place *cell) { return cell->rect.x(); });
    auto end = cells.end();
    for (auto cell = end; cell != cells.begin() && view_ && used > view_;)
        if (goesaside(*--cell)) {
            used -= widthof(**cell) + 1;
            end = std::rotate(cell, cell + 1, end);
        }
    return cells;
}

void GridSheet::stretch(const std::vector<Place *> &cells, int spare) const
{
    shares_.clear();
    int widths = 0;
    for (const Place *cell : cells)
        widths += cell->object->is(Prop::Stretch) ? widthof(*cell) : 0;
    for (const Place *cell : cells)
        if (const int width = widthof(*cell); cell->object->is(Prop::Stretch) && spare > 0) {
            const int share = spare * width / widths;
            shares_[cell->object->name] = std::min(share, (most - 1) * width);
            spare -= share;
            widths -= width;
        }
}

void GridSheet::fit() const
{
    layout_->gutter = numbered_ ? gutterwidth : 0;
    int used = 0;
    const std::vector<Place *> cells = order(used);
    if (!held_)
        stretch(cells, view_ - used);

    struct Move {
        const GridObject *cell;
        QRect from, to;
    };
    std::vector<Move> moves;
    int x = layout_->gutter + 1;
    for (const Place *cell : cells) {
        const int width = widthof(*cell) + shares_.value(cell->object->name);
        moves.push_back({cell->object, cell->rect, QRect(x, 0, width, 1)});
        x += width + 1;
        if (x <= view_ / 2 && staying_.contains(cell->object->name, Qt::CaseInsensitive))
            layout_->split = x;
    }
    // Everything moves with the cell in which it begins, and keeps its end where that is the cell's.
    std::ranges::stable_sort(moves, {}, [](const Move &move) { return move.from.x(); });
    for (std::vector<Place> &band : layout_->places)
        for (Place &place : band) {
            const auto next =
                std::ranges::upper_bound(moves, place.rect.x(), {}, [](const Move &move) { return move.from.x(); });
            if (next == moves.begin())
                continue;
            const Move &move = *std::prev(next);
            const bool aswide = place.rect.right() == move.from.right();
            place.rect.translate(move.to.x() - move.from.x(), 0);
            if (aswide) {
                place.rect.setRight(move.to.right());
                place.column = move.cell;
            }
        }
}
