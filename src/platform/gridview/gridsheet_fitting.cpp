// Fits the columns in grid style to the view and to their contents.

#include "platform/gridview/gridsheet.h"

namespace
{
constexpr int gutterwidth = 34; // four digits
constexpr int most = 3;         // a column stretches to this many times its own width

bool iscell(const GridSheet::Place &place)
{
    return place.object->type == GridObject::Column || place.object->type == GridObject::Compute;
}

bool goesaside(const GridSheet::Place *cell) { return cell->object->is(Prop::Aside); }

// One column's share of the spare width; all in pixels.
struct Share {
    const GridObject *column;
    int width, lack; // its own width, and what its texts need beyond that
    bool stretches;
    int part; // what it gets; initially what it had before
};

// Gives out the spare width pixel by pixel: to the narrowest column with cut text, then to the one stretched least. The
// total is what columns stretch by anyway, unless cut texts need more, so that the cells to the right do not move.
void divide(std::vector<Share> &shares, int spare)
{
    const auto turn = [](const Share &each) { // the smallest gets the next pixel
        const bool cut = each.part < each.lack;
        const double stretched = each.stretches ? double(each.part) / each.width : most;
        return std::pair(!cut, cut ? each.width + each.part : stretched);
    };
    int given = 0, usual = 0, aside = 0;
    for (Share &each : shares) {
        each.part = std::min(each.part, spare - given);
        given += each.part;
        (each.column->is(Prop::Aside) ? aside : usual) += each.stretches ? (most - 1) * each.width : 0;
    }
    if (!usual) // the user has sized the others, so these stretch by themselves
        usual = aside;
    for (; given < spare; given++) {
        Share &next = *std::ranges::min_element(shares, {}, turn);
        if (next.part >= next.lack && given >= usual)
            return;
        next.part++;
    }
}
}

void GridSheet::fitto(int width)
{
    if (std::exchange(view_, width) == width || !isgridstyle())
        return;
    held_ = false;
    shares_.clear();
    limit_ = drawnlimit_ = INT_MAX;
    reset();
}

void GridSheet::setnumbered(bool on)
{
    numbered_ = on;
    reset();
}

bool GridSheet::widen(bool others)
{
    bool wider = false;
    for (auto asked = asked_.cbegin(); asked != asked_.cend(); ++asked)
        if (int &needed = needed_[asked.key()]; needed < *asked && (others || !istyped(asked.key()))) {
            needed = *asked;
            wider = true;
        }
    asked_.clear();
    if (!wider)
        return false;
    const auto takesinput = [this](const Place &place) { return grid_.iseditable(grid_.getrow(), place.object->id); };
    if (!others && std::ranges::any_of(places(Detail), takesinput))
        limit_ = given_;
    reset();
    return true;
}

bool GridSheet::istyped(const QString &column) const
{
    const GridObject *object = grid_.definition().find(column); // null if the definition has been replaced
    return object && !object->isfigure() && grid_.iseditable(grid_.getrow(), object->id);
}

bool GridSheet::forgetwidths()
{
    const bool held = std::exchange(held_, false);
    if (std::exchange(needed_, {}).isEmpty() && !held)
        return false;
    shares_.clear();
    limit_ = INT_MAX;
    reset();
    return true;
}

void GridSheet::holdfit(const QString &column)
{
    held_ = true;
    given_ = std::max(0, given_ - shares_.take(column));
    drawnlimit_ = given_;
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
    const bool grows = (cell.figure && !cell.object->isshut()) || !view_;
    return std::max(cell.rect.width(), grows ? needed_.value(cell.object->name) : 0);
}

// Returns the cells from left to right. If they do not fit, those with Prop::Aside move to the far right, the last one
// first, until the others fit; `used` is the width of those others.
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

void GridSheet::share(const std::vector<Place *> &cells, int spare) const
{
    const QHash<QString, int> before = std::exchange(shares_, {});
    std::vector<Share> shares;
    int right = layout_->gutter + 1;
    for (const Place *cell : cells) {
        const GridObject &column = *cell->object;
        const int width = widthof(*cell), lack = std::max(0, needed_.value(column.name) - width);
        const bool stretches = column.is(Prop::Stretch);
        right += width + 1;
        if (column.is(Prop::Fixed))
            continue;
        if (right > view_) {
            shares_[column.name] = lack; // beyond the edge there is room for all
            continue;
        }
        shares.push_back({.column = &column,
                          .width = width,
                          .lack = lack,
                          .stretches = stretches,
                          .part = stretches ? 0 : std::min(lack, before.value(column.name))});
    }
    spare = std::min({spare, limit_, drawnlimit_});
    given_ = 0;
    if (spare <= 0 || shares.empty())
        return;
    divide(shares, spare);
    for (const Share &each : shares)
        given_ += shares_[each.column->name] = each.part;
}

void GridSheet::fit() const
{
    layout_->gutter = numbered_ ? gutterwidth : 0;
    int used = 0;
    const std::vector<Place *> cells = order(used);
    if (!held_)
        share(cells, view_ - used);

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
    // Every object moves with the cell in which it begins, and still ends with that cell if it did before.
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
