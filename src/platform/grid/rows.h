#pragma once

#include "platform/grid/gridtypes.h"

#include <QHash>
#include <QList>
#include <QString>

#include <algorithm>
#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

class GridCore;

// A record of a grid: its cells, and what the changed ones held when last read or saved. Columns are numbered from 1.
struct Row {
    struct Original {
        int column;
        Value value;
    };

    const Value &value(int column) const; // null for a column that the record lacks
    const Value &original(int column) const;
    bool ischanged(int column) const;
    bool isnew() const { return status == New || status == NewModified; }
    bool ismodified() const { return status == DataModified || status == NewModified; }

    QList<Value> cells;              // shared with saved states until a cell changes
    std::vector<Original> originals; // of changed cells only
    qint64 id = 0;
    int place = 0; // in its buffer, from 0; may be out of date, so use RowStore::numberof()
    int slot = 0;  // position among shown and filtered rows, to which a filtered one returns
    RowStatus status = NotModified;
    quint8 buffer = Primary; // a Buffer, or Dropped
    bool selected = false;

    static constexpr quint8 Dropped = 3;
};

// A copy of all rows. It shares their cells until these are changed.
struct GridState {
    std::array<std::vector<Row>, 3> buffers;
    int columns = 0;
    int current = 0;
};

// Finds the rows that hold a value in one column.
//
// Entries are only ever added. A lookup compares the cell itself, so an outdated entry does no harm.
class ColumnIndex
{
public:
    struct Entry {
        Row *row;
        quint32 hash;
        int next; // with the same place in heads_
    };

    void add(Row &row, int column);
    // The value whose hash finds this one. Nothing if every row has to be compared, because a text and a date can be
    // equal although their hashes differ.
    std::optional<Value> key(const Value &value) const;
    const Entry *first(quint32 hash) const { return heads_.empty() ? nullptr : at(heads_[head(hash)]); }
    const Entry *next(const Entry *entry) const { return at(entry->next); }
    int size() const { return int(entries_.size()); }

private:
    size_t head(quint32 hash) const { return hash & (heads_.size() - 1); }
    const Entry *at(int entry) const { return entry < 0 ? nullptr : &entries_[size_t(entry)]; }
    void link(int entry);

    std::vector<Entry> entries_;
    std::vector<int> heads_; // their number is a power of two
    bool texts_ = false, moments_ = false;
};

// The rows, in three buffers, of a grid and of every grid that shares them.
//
// It maintains statuses, originals and the order, and knows nothing of definitions, current rows and events. Row
// numbers start at 1 and must exist.
class RowStore : public std::enable_shared_from_this<RowStore>
{
public:
    explicit RowStore(int columns) : columns_(columns) { }
    RowStore(const RowStore &) = delete;
    RowStore &operator=(const RowStore &) = delete;

    int columns() const { return columns_; }
    int count(Buffer buffer = Primary) const { return int(buffers_[buffer].size()); }
    bool exists(int number, Buffer buffer = Primary) const { return number > 0 && number <= count(buffer); }
    Row &at(int number, Buffer buffer = Primary) { return *buffers_[buffer][size_t(number - 1)]; }
    const Row &at(int number, Buffer buffer = Primary) const { return *buffers_[buffer][size_t(number - 1)]; }
    int numberof(const Row &row) const; // in its buffer
    Row *byid(qint64 id) const;         // null when there is none
    quint64 revision() const { return revision_; }

    // Before a row of the buffer; 0 appends.
    Row &insert(int before, Buffer buffer, QList<Value> cells, RowStatus status);
    void remove(int number, Buffer buffer); // leaves nothing in the Delete buffer
    void move(int first, int last, Buffer from, int before, Buffer to);
    void clear(Buffer buffer);
    void clear();

    void set(Row &row, int column, const Value &value); // stores a value and marks the cell as changed
    void mark(Row &row, int column);                    // marks the cell as changed, keeping its value
    void accept(Row &row, int column);                  // treats the present value as stored
    void restore(Row &row);
    void setstatus(Row &row, RowStatus status);
    void resetupdate();

    // The first shown row of the range that holds the value, backwards when first > last, 0 for none. The time does not
    // grow with the number of rows.
    int find(int column, const Value &value, int first, int last);
    // The first row that holds the value, shown ones before filtered and deleted
    // ones. Null finds null.
    const Row *lookup(int column, const Value &value);

    // Puts the shown rows into this order, given by their present numbers.
    void reorder(const std::vector<int> &numbers);
    // Shows the rows for which the function returns true, or all rows without a function. While it is called all rows
    // are shown; filtered ones return to their old places.
    void filter(const std::function<bool(int number)> &shown);

    GridState state() const;
    void setstate(const GridState &state);

    // The grids that show these rows.
    std::vector<GridCore *> grids;
    // Calls a function for each of them. If an event in it ends the sharing, grids that have left are skipped.
    template <typename F> void each(F &&function)
    {
        const auto alive = shared_from_this();
        for (GridCore *grid : std::vector(grids))
            if (std::ranges::count(grids, grid))
                function(*grid);
    }

    QString filtertext, sorttext;

private:
    using Rows = std::vector<std::unique_ptr<Row>>;

    void put(int before, Buffer buffer, Rows rows);
    void numberslots();
    void drop(std::unique_ptr<Row> row);
    void setvalue(Row &row, int column, const Value &value);
    ColumnIndex &index(int column);
    void addtoindex(Row &row, int column);
    void dropindexes();
    void touch();

    std::array<Rows, 3> buffers_;
    int columns_;
    quint64 revision_ = 0;
    mutable QHash<qint64, Row *> byid_; // filled by the first call of byid()
    QHash<int, ColumnIndex> indexes_;   // by column, created by the first search
    Rows dropped_;                      // removed rows to which an index may still point
};
