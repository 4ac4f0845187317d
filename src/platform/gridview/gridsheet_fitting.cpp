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

// Of the spare width, for one column; all in pixels.
struct Share {
    const GridObject *column;
    int width, lack; // what it has by itself, and what its texts need beyond that
    bool stretches;
    int stretched = 0; // what it gets while no text is cut
    int part = 0;      // what it may have of it as long as some are
};

// By their widths.
void stretch(std::vector<Share> &shares, int spare)
{
    int widths = 0;
    for (const Share &each : shares)
        widths += each.stretches ? each.width : 0;
    for (Share &each : shares)
        if (each.stretches) {
            const int share = spare * each.width / widths;
            each.stretched = std::min(share, (most - 1) * each.width);
            spare -= share;
            widths -= each.width;
        }
}

// Pixel by pixel to the narrowest that is still cut. What others have already they keep.
void divide(std::vector<Share> &shares, int spare)
{
    for (Share &each : shares) {
        each.part = std::min(each.part, spare);
        spare -= each.part;
    }
    const auto widthcut = [](const Share &each) { return each.part < each.lack ? each.width + each.part : INT_MAX; };
    for (; spare > 0; spare--) {
        Share &narrowest = *std::ranges::min_element(shares, {}, widthcut);
        if (narrowest.part == narrowest.lack)
            return;
        narrowest.part++;
    }
}

// What columns lack of their part comes from those that have stretched beyond theirs, so that the cells behind keep
// still.
void balance(std::vector<Share> &shares)
{
    int missing = 0, beyond = 0;
    for (const Share &each : shares) {
        missing += std::max(0, each.part - each.stretched);
        beyond += std::max(0, each.stretched - each.part);
    }
    missing = std::min(missing, beyond);
    for (Share &each : shares)
        if (const int more = each.stretched - each.part; more > 0) {
            const int taken = missing * more / beyond;
            each.part = each.stretched - taken;
            missing -= taken;
            beyond -= more;
        }
}
}

void GridSheet::fitto(int width)
{
    if (std::exchange(view_, width) == width || !isgridstyle())
        return;
    held_ = false;
    shares_.clear();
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
    if (wider)
        reset();
    return wider;
}

bool GridSheet::istyped(const QString &column) const
{
    const GridObject *object = grid_.definition().find(column); // null when the definition is another one by now
    return object && !object->isfigure() && grid_.iseditable(grid_.getrow(), object->id);
}

bool GridSheet::forgetwidths()
{
    const bool held = std::exchange(held_, false);
    if (std::exchange(needed_, {}).isEmpty() && !held)
        return false;
    shares_.clear();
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
    return std::max(cell.rect.width(), cell.figure || !view_ ? needed_.value(cell.object->name) : 0);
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

void GridSheet::share(const std::vector<Place *> &cells, int spare) const
{
    const QHash<QString, int> before = std::exchange(shares_, {});
    std::vector<Share> shares;
    int right = layout_->gutter + 1;
    bool sized = false;
    for (const Place *cell : cells) {
        const GridObject &column = *cell->object;
        const int width = widthof(*cell), lack = std::max(0, needed_.value(column.name) - width);
        const bool stretches = column.is(Prop::Stretch);
        right += width + 1;
        if (column.is(Prop::Fixed))
            sized |= stretches;
        else if (right > view_)
            shares_[column.name] = lack; // behind the edge there is room for all
        else
            shares.push_back({.column = &column,
                              .width = width,
                              .lack = lack,
                              .stretches = stretches,
                              .part = stretches ? 0 : std::min(lack, before.value(column.name))});
    }
    if (spare <= 0 || shares.empty())
        return;
    if (sized && std::ranges::none_of(shares, &Share::stretches)) // the other texts do, or the figures would move
        for (Share &each : shares)
            each.stretches = !each.column->isfigure();
    stretch(shares, spare);
    divide(shares, spare);
    balance(shares);
    for (const Share &each : shares)
        shares_[each.column->name] = each.part;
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
