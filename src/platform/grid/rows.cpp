/*
 * Holds a grid's rows in a buffer each for shown, filtered and deleted rows, tracks their original
 * values and statuses, and finds rows by cell value. Rows live on the heap and move between
 * buffers without changing address, so the id map and the column indexes can hold plain pointers
 * to them; both are built at the first search that needs them. Changing a cell adds an index entry
 * but leaves the old one, so searches check the cell itself. Row numbers start at 1, and a row's
 * stored place is only a hint that numberof() corrects.
 */
#include "platform/grid/rows.h"

#include "platform/value/convert.h"

#include <limits>

namespace
{
const Value null;

quint32 hash(qint64 low, qint64 high = 0) { return quint32(qHashMulti(0, low, high)); }

// Equal values have equal hashes, except a text and a date. A text that reads as
// a number equals that number.
quint32 hash(const Value &value)
{
    std::optional<Decimal> number;
    switch (value.type()) {
    case Value::Null:
        return 0;
    case Value::Text:
        number = Decimal::fromtext(value.textref());
        if (!number)
            return quint32(qHash(value.textref()));
        break;
    case Value::Whole:
    case Value::Number:
        number = value.number();
        break;
    case Value::Date:
        // Days are scaled to milliseconds, so that a date hashes like a date with time at
        // midnight.
        return hash(value.ticks() * Value::millisecondsaday);
    case Value::Time:
    case Value::DateTime:
        return hash(value.ticks());
    }
    return hash(qint64(number->units()), qint64(number->units() >> 64));
}

// Lets a search for null find null cells; lookup() relies on this, while find() refuses null
// beforehand.
bool matches(const Value &cell, const Value &value) { return value.isnull() ? cell.isnull() : cell == value; }
}

// --- Row ----------------------------------------------------------------------

const Value &Row::value(int column) const { return column > 0 && column <= cells.size() ? cells.at(column - 1) : null; }

// At most one original per column exists, since mark() records only the first; without one, the
// current value is the original.
const Value &Row::original(int column) const
{
    const auto changed = std::ranges::find(originals, column, &Original::column);
    return changed == originals.end() ? value(column) : changed->value;
}

bool Row::ischanged(int column) const { return std::ranges::count(originals, column, &Original::column) > 0; }

// --- ColumnIndex --------------------------------------------------------------

void ColumnIndex::add(Row &row, int column)
{
    const Value &value = row.value(column);
    texts_ |= value.type() == Value::Text;
    moments_ |= value.ismoment();
    entries_.push_back({&row, hash(value), -1});
    if (entries_.size() <= heads_.size())
        return link(size() - 1);

    // The table starts at 16 heads and doubles: the 17th entry makes it 32. An entry's chain
    // depends on the table size, so all entries are linked anew.
    heads_.assign(std::max<size_t>(16, heads_.size() * 2), -1);
    for (int entry = 0; entry < size(); entry++)
        link(entry);
}

void ColumnIndex::link(int entry)
{
    int &first = heads_[head(entries_[size_t(entry)].hash)];
    entries_[size_t(entry)].next = first;
    first = entry;
}

// Gives the value whose hash finds all equal cells, or nothing if no single hash can, because an
// equal text and date hash differently. The caller must then compare every row.
std::optional<Value> ColumnIndex::key(const Value &value) const
{
    if (value.ismoment() && texts_)
        return {};
    if (value.type() != Value::Text || !moments_)
        return value;
    // With only moments in the column, the text is searched as the date it reads as. If it reads
    // as none, or the column has held texts too, the index cannot answer.
    const Value moment = todate(value.textref());
    return texts_ || moment.isnull() ? std::nullopt : std::optional(moment);
}

// --- RowStore: rows and their order -------------------------------------------

void RowStore::touch()
{
    // One counter for all stores, so that a grid also sees a new number when it moves to another store.
    static quint64 changes = 0;
    revision_ = ++changes;
}

int RowStore::numberof(const Row &row) const
{
    // Inserting or removing rows leaves the places behind them outdated. The first mismatch
    // renumbers the whole buffer, so a run of calls pays for it once. The row must be in the
    // buffer it names.
    const Rows &rows = buffers_[row.buffer];
    if (size_t(row.place) >= rows.size() || rows[size_t(row.place)].get() != &row)
        for (size_t place = 0; place < rows.size(); place++)
            rows[place]->place = int(place);
    return row.place + 1;
}

Row *RowStore::byid(qint64 id) const
{
    // An empty map means "not built", so it must hold either all rows or none.
    if (byid_.isEmpty())
        for (const Rows &rows : buffers_)
            for (const auto &row : rows)
                byid_.insert(row->id, row.get());
    return byid_.value(id);
}

Row &RowStore::insert(int before, Buffer buffer, QList<Value> cells, RowStatus status)
{
    static qint64 ids = 0;

    auto added = std::make_unique<Row>();
    Row &row = *added;
    row.cells = std::move(cells);
    row.cells.resize(columns_);
    row.id = ++ids;
    row.status = status;
    // Adding to a map that is not built would make it look complete, and byid() would miss the
    // older rows.
    if (!byid_.isEmpty())
        byid_.insert(row.id, &row);
    // keys() returns a copy, which is needed because addtoindex() may erase an index during the
    // loop.
    for (const int column : indexes_.keys())
        addtoindex(row, column);

    Rows rows;
    rows.push_back(std::move(added));
    put(before, buffer, std::move(rows));
    return row;
}

void RowStore::put(int before, Buffer buffer, Rows rows)
{
    Rows &into = buffers_[buffer];
    // A number below 1 or past the end appends.
    const size_t at = before < 1 ? into.size() : std::min(size_t(before - 1), into.size());
    // The new rows stay directly before the one at `at`, or at the end, when filtered rows return.
    const int slot = at < into.size() ? into[at]->slot : std::numeric_limits<int>::max();
    for (size_t i = 0; i < rows.size(); i++) {
        rows[i]->buffer = quint8(buffer);
        rows[i]->place = int(at + i);
        if (buffer == Primary)
            rows[i]->slot = slot;
    }
    into.insert(into.begin() + qsizetype(at), std::move_iterator(rows.begin()), std::move_iterator(rows.end()));
    touch();
}

void RowStore::remove(int number, Buffer buffer)
{
    Rows &rows = buffers_[buffer];
    const auto row = rows.begin() + number - 1;
    drop(std::move(*row));
    rows.erase(row);
    touch();
}

void RowStore::move(int first, int last, Buffer from, int before, Buffer to)
{
    // Rows moved to Filter keep their slot, which later decides where they return, so slots must
    // be current. Once Filter holds rows, their slots refer to the existing numbering, which must
    // then stay.
    if (to == Filter && buffers_[Filter].empty())
        numberslots();
    Rows &rows = buffers_[from];
    const auto begin = rows.begin() + first - 1, end = rows.begin() + last;
    Rows moved{std::move_iterator{begin}, std::move_iterator{end}};
    rows.erase(begin, end);
    // Erasing has shifted the target. Moving rows 2 to 3 before 5 becomes before 3, giving 1, 4,
    // 2, 3, 5. A target inside the moved range leaves the rows where they were.
    if (from == to && before > first)
        before = std::max(first, before - int(moved.size()));
    put(before, to, std::move(moved));
}

void RowStore::clear(Buffer buffer)
{
    for (auto &row : buffers_[buffer])
        drop(std::move(row));
    buffers_[buffer].clear();
    touch();
}

void RowStore::clear()
{
    dropindexes();
    byid_.clear();
    for (Rows &rows : buffers_)
        rows.clear();
    touch();
}

// Index entries may still point to the row, so while any index exists the row is marked and kept
// alive instead of destroyed.
void RowStore::drop(std::unique_ptr<Row> row)
{
    byid_.remove(row->id);
    if (indexes_.isEmpty())
        return;
    row->buffer = Row::Dropped;
    dropped_.push_back(std::move(row));
    // Limits the memory held: with 100 rows shown and none filtered, the 165th dropped row frees
    // them all, together with the indexes.
    if (int(dropped_.size()) > 64 + count(Primary) + count(Filter))
        dropindexes();
}

// The first number names the row that comes first, and so on. Each Primary row must be named
// exactly once: an omitted row would be destroyed, and a repeated one would already have been
// moved away.
void RowStore::reorder(const std::vector<int> &numbers)
{
    Rows &rows = buffers_[Primary];
    Rows ordered;
    ordered.reserve(rows.size());
    std::vector<int> order; // the slots, which belong to places and not to rows
    order.reserve(rows.size());
    for (const auto &row : rows)
        order.push_back(row->slot);
    for (const int number : numbers) {
        ordered.push_back(std::move(rows[size_t(number - 1)]));
        ordered.back()->slot = order[ordered.size() - 1];
        ordered.back()->place = int(ordered.size() - 1);
    }
    rows = std::move(ordered);
    touch();
}

void RowStore::numberslots()
{
    int slot = 0;
    for (const auto &row : buffers_[Primary])
        row->slot = slot++;
}

void RowStore::filter(const std::function<bool(int number)> &shown)
{
    Rows &primary = buffers_[Primary], &filtered = buffers_[Filter];
    // Merges the filtered rows back by slot. If B with slot 1 is hidden between A (0) and C (2),
    // and X was inserted before C with slot 2, the result is A, B, X, C.
    if (!filtered.empty()) {
        Rows all;
        all.reserve(primary.size() + filtered.size());
        auto back = filtered.begin();
        for (auto &row : primary) {
            for (; back != filtered.end() && (*back)->slot <= row->slot; ++back)
                all.push_back(std::move(*back));
            all.push_back(std::move(row));
        }
        all.insert(all.end(), std::move_iterator(back), std::move_iterator(filtered.end()));
        filtered.clear();
        primary = std::move(all);
        for (const auto &row : primary)
            row->buffer = Primary;
    }
    numberslots();
    touch();
    if (!shown)
        return;

    // All answers are collected before any row moves, because shown() refers to rows by their
    // number in the complete list.
    std::vector<bool> keep(primary.size());
    for (size_t i = 0; i < keep.size(); i++)
        keep[i] = shown(int(i + 1));
    size_t kept = 0;
    for (size_t i = 0; i < keep.size(); i++) {
        if (keep[i]) {
            // Hidden rows leave empty pointers, which the swaps push to the end for resize() to
            // cut off. Keeping A and C of A, B, C gives A, C, empty.
            std::swap(primary[kept++], primary[i]);
        } else {
            primary[i]->buffer = Filter;
            filtered.push_back(std::move(primary[i]));
        }
    }
    primary.resize(kept);
    touch();
}

// --- RowStore: cells and statuses ---------------------------------------------

void RowStore::set(Row &row, int column, const Value &value)
{
    // Must come first, as it saves the value that is about to be overwritten.
    mark(row, column);
    setvalue(row, column, value);
}

void RowStore::setvalue(Row &row, int column, const Value &value)
{
    row.cells[column - 1] = value;
    if (!indexes_.isEmpty())
        addtoindex(row, column);
    touch();
}

void RowStore::mark(Row &row, int column)
{
    if (!row.ischanged(column))
        row.originals.push_back({column, row.value(column)});
    if (row.status == NotModified)
        row.status = DataModified;
    else if (row.status == New)
        row.status = NewModified;
    touch();
}

// Makes the current value count as the original. A new row stays NewModified even when no
// originals are left.
void RowStore::accept(Row &row, int column)
{
    std::erase_if(row.originals, [column](const Row::Original &original) { return original.column == column; });
    if (row.status == DataModified && row.originals.empty())
        row.status = NotModified;
    touch();
}

void RowStore::restore(Row &row)
{
    // setvalue() leaves the originals alone, so the loop can run over them; setstatus() clears
    // them afterwards.
    for (const Row::Original &original : row.originals)
        setvalue(row, original.column, original.value);
    setstatus(row, row.isnew() ? New : NotModified);
}

void RowStore::setstatus(Row &row, RowStatus status)
{
    if (status == NotModified || status == New)
        row.originals.clear();
    row.status = status;
    touch();
}

// Treats the current values as stored: modified rows, including NewModified ones, become
// NotModified and lose their originals. Rows still New keep that status.
void RowStore::resetupdate()
{
    for (const Buffer buffer : {Primary, Filter})
        for (const auto &row : buffers_[buffer])
            if (row->status != New)
                setstatus(*row, NotModified);
    clear(Delete);
}

// --- RowStore: search ---------------------------------------------------------

ColumnIndex &RowStore::index(int column)
{
    const auto known = indexes_.find(column);
    if (known != indexes_.end())
        return *known;
    // Covers the filtered and deleted rows too, which lookup() also searches. The reference holds
    // only until indexes_ changes.
    ColumnIndex &index = indexes_[column];
    for (const Rows &rows : buffers_)
        for (const auto &row : rows)
            index.add(*row, column);
    return index;
}

void RowStore::addtoindex(Row &row, int column)
{
    const auto index = indexes_.find(column);
    if (index == indexes_.end())
        return;
    // Dropped when most entries are out of date; the next search creates it again.
    if (index->size() > 64 + 4 * (count(Primary) + count(Filter) + count(Delete)))
        indexes_.erase(index);
    else
        index->add(row, column);
}

// Both go together, since index entries may point to dropped rows.
void RowStore::dropindexes()
{
    indexes_.clear();
    dropped_.clear();
}

// Returns the number of the matching Primary row nearest to first, or 0. With first greater than
// last it searches backwards. Both must be existing row numbers, because the loop reads the row at
// first before checking any limit.
int RowStore::find(int column, const Value &value, int first, int last)
{
    if (value.isnull())
        return 0;
    const int step = first <= last ? 1 : -1;
    const ColumnIndex &index = this->index(column);
    const std::optional<Value> key = index.key(value);
    const quint32 wanted = key ? hash(*key) : 0;
    const ColumnIndex::Entry *entry = key ? index.first(wanted) : nullptr;

    // Steps through rows and index entries at the same pace: if many rows hold the value, one is close by.
    int found = 0;
    // Without a key this is a plain scan up to last. With one, the loop also ends when the chain
    // does, and found is then the nearest match.
    for (int number = first; entry || !key; number += step) {
        if (at(number).value(column) == value)
            return number;
        // Nothing is lost by ignoring found here: a candidate in range would have been reached by
        // the scan and returned.
        if (number == last)
            return 0;
        if (!entry)
            continue;
        const Row &row = *entry->row;
        if (entry->hash == wanted && row.buffer == Primary && row.value(column) == value) {
            const int candidate = numberof(row);
            // Multiplying by step serves both directions. Searching from 10 down to 1, candidate 7
            // gives 3 and 6, so it is in range; a later candidate 4 does not replace it.
            const bool inrange = (candidate - first) * step >= 0 && (last - candidate) * step >= 0;
            if (inrange && (!found || (found - candidate) * step > 0))
                found = candidate;
        }
        entry = index.next(entry);
    }
    return found;
}

// Unlike find(), accepts null and searches all buffers. The first match in the order Primary,
// Filter, Delete wins, then the lowest number; null pointer if there is none.
const Row *RowStore::lookup(int column, const Value &value)
{
    const ColumnIndex &index = this->index(column);
    const std::optional<Value> key = index.key(value);
    if (!key) {
        for (const Buffer buffer : {Primary, Filter, Delete})
            for (const auto &row : buffers_[buffer])
                if (matches(row->value(column), value))
                    return row.get();
        return nullptr;
    }

    const auto place = [this](const Row &row) {
        return std::pair(row.buffer == Primary ? 0 : row.buffer == Filter ? 1 : 2, numberof(row));
    };
    const quint32 wanted = hash(*key);
    const Row *found = nullptr;
    for (const ColumnIndex::Entry *entry = index.first(wanted); entry; entry = index.next(entry)) {
        const Row &row = *entry->row;
        // A chain can hold other hashes, outdated values, dropped rows and several entries for one
        // row.
        if (entry->hash != wanted || &row == found || row.buffer == Row::Dropped || !matches(row.value(column), value))
            continue;
        if (!found || place(row) < place(*found))
            found = &row;
    }
    return found;
}

// --- RowStore: saved states ---------------------------------------------------

GridState RowStore::state() const
{
    GridState state;
    state.columns = columns_;
    for (size_t buffer = 0; buffer < buffers_.size(); buffer++) {
        state.buffers[buffer].reserve(buffers_[buffer].size());
        for (const auto &row : buffers_[buffer])
            state.buffers[buffer].push_back(*row);
    }
    return state;
}

// Creates new rows from the saved ones, so pointers to earlier rows become invalid. The indexes
// and the id map were emptied by clear() and are built again when needed.
void RowStore::setstate(const GridState &state)
{
    clear();
    for (size_t buffer = 0; buffer < buffers_.size(); buffer++) {
        buffers_[buffer].reserve(state.buffers[buffer].size());
        for (const Row &row : state.buffers[buffer])
            buffers_[buffer].push_back(std::make_unique<Row>(row));
    }
}
