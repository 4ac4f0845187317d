/*
 * Keeps the rows of a grid and its current row in step with a RowStore that several grids may
 * share. A change goes to the store first, then each grid in rows_->grids adjusts its own current_
 * and is told to refresh. Where a change sends rowfocuschanged, this happens in a second pass,
 * when no grid has an outdated row number any more. Rows count from 1, and current_ is 0 when
 * there is no current row. Most changes answer 1 when done and -1 when refused.
 */
#include "platform/grid/gridcore.h"
#include "platform/grid/gridtrace.h"
#include "platform/grid/rows.h"
#include "platform/value/convert.h"

// --- the rows shown -----------------------------------------------------------

void GridCore::userows(const std::shared_ptr<RowStore> &rows)
{
    // The grid has to leave the list of its former store, or that store would go on reporting to
    // it. The current row starts again at the first row, or at 0 without rows. Dropping an edit
    // and telling the grid are left to the caller, as in sharedata().
    if (rows_)
        std::erase(rows_->grids, this);
    rows_ = rows;
    if (rows_)
        rows_->grids.push_back(this);
    current_ = rows_ && rows_->count() ? 1 : 0;
}

// The other grid gives up its own rows and shows those of this one from now on. Both need columns
// already. Grids that share their rows anyway keep their current rows.
int GridCore::sharedata(GridCore &other)
{
    if (!rows_->columns() || !other.rows_->columns())
        return -1;
    if (other.rows_ == rows_)
        return 1;
    // The edit belongs to a row of the former store, so it has to go before the rows are
    // exchanged.
    other.dropedit();
    other.userows(rows_);
    other.rowschanged();
    other.currentchanged();
    return 1;
}

// Runs a change that may reorder or move rows, and keeps each grid on the record it was on,
// whatever its new number. The Row objects must keep their addresses during the change. If the
// record is no longer shown, the grid goes to the row "otherwise", or with 0 stays at its number.
// With current row 5 and 3 rows left that gives 3, and without rows 0. A grid that had no current
// row gets row 1 once there are rows.
void GridCore::rearrange(const std::function<void()> &change, int otherwise)
{
    std::vector<std::pair<GridCore *, const Row *>> records;
    for (GridCore *grid : rows_->grids)
        records.emplace_back(grid, grid->current_ ? &rows_->at(grid->current_) : nullptr);
    change();
    for (const auto &[grid, record] : records) {
        const bool shown = record && record->buffer == Primary;
        const int wanted = shown ? rows_->numberof(*record) : otherwise ? otherwise : grid->current_;
        // The record that was being edited has left the shown rows, so its edit must not end up in
        // the row that takes its place.
        if (!shown)
            grid->dropedit();
        grid->current_ = std::clamp(wanted, std::min(1, rowcount()), rowcount());
        grid->rowschanged();
        grid->currentchanged();
    }
}

int GridCore::rowcount() const { return rows_->count(); }
int GridCore::deletedcount() const { return rows_->count(Delete); }
int GridCore::filteredcount() const { return rows_->count(Filter); }

// Filtered rows count as well, since they are stored too. Deleted rows do not; deletedcount() has
// them.
int GridCore::modifiedcount() const
{
    int modified = 0;
    for (const Buffer buffer : {Primary, Filter})
        for (int row = 1; row <= rows_->count(buffer); row++)
            modified += rows_->at(row, buffer).ismodified();
    return modified;
}

// --- rows are added and removed -----------------------------------------------

int GridCore::insertrow(int before)
{
    if (!rows_->columns())
        return -1;
    // The result is ignored on purpose of the flow: a row can be inserted even when its lists
    // could not be read.
    readlists();

    QList<Value> cells(rows_->columns());
    // The store and the definition may differ in their number of columns, so just the common ones
    // get an initial value. One that cannot be converted leaves the cell null.
    for (int column = 1; column <= std::min(rows_->columns(), definition_->columncount()); column++) {
        const GridObject &object = definition_->column(column);
        if (object[Prop::Initial].given)
            cells[column - 1] = convert(object.text(Prop::Initial), object.coltype).value_or(Value());
    }

    // This has to be asked before the row goes in.
    const bool first = rowcount() == 0;
    const Row &added = rows_->insert(before, Primary, std::move(cells), New);
    // The store decides where the row really goes, so its number is asked for instead of using
    // "before".
    const int row = rows_->numberof(added);
    for (GridCore *grid : rows_->grids) {
        // Keeps each grid on its record. With current row 3, a row inserted as 2 makes it 4, and
        // one inserted as 4 leaves it at 3. The very first row turns 0 into 1.
        if (grid->current_ >= row || first)
            grid->current_++;
        grid->rowschanged();
    }
    if (!first)
        return row;

    // Handlers of the events below may move or delete the new row. The id is taken beforehand, as
    // the reference may not outlive that, and the answer is 0 if the row is no longer shown.
    const qint64 id = added.id;
    rows_->each([](GridCore &grid) {
        grid.currentchanged();
        grid.tell("rowfocuschanged", &GridCore::rowfocuschanged, 1);
        grid.enterfirstcell();
    });
    return getrowfromrowid(id);
}

// Row 0 means the current row. If there is none either, the answer is -1.
int GridCore::deleterow(int row)
{
    if (row == 0)
        row = current_;
    if (!rows_->exists(row))
        return -1;
    // A new row is not in the table yet, so it needs no delete statement and is dropped. In a list
    // even such a row goes to the Delete buffer.
    if (rows_->at(row).isnew() && !islist())
        rows_->remove(row, Primary);
    else
        rows_->move(row, row, Primary, 0, Delete);

    std::vector<GridCore *> moved; // whose current row was the last one
    for (GridCore *grid : rows_->grids) {
        const bool current = grid->current_ == row;
        // Later rows move up by one. If the last of 5 rows is deleted while current, 5 is above
        // the 4 that remain and becomes 4. If row 3 of 5 is deleted while current, the number
        // stays 3 and now means the next record, so currentchanged() is called without
        // rowfocuschanged.
        if (grid->current_ > row || grid->current_ > rowcount())
            grid->current_--;
        grid->rowschanged();
        if (current)
            grid->currentchanged();
        if (current && row > rowcount())
            moved.push_back(grid);
    }
    rows_->each([&](GridCore &grid) {
        if (std::ranges::count(moved, &grid))
            grid.tell("rowfocuschanged", &GridCore::rowfocuschanged, grid.current_);
    });
    return 1;
}

int GridCore::reset()
{
    rows_->clear();
    std::vector<GridCore *> moved;
    for (GridCore *grid : rows_->grids) {
        grid->dropedit();
        // Grids without a current row lose nothing, so they get no rowfocuschanged.
        if (std::exchange(grid->current_, 0))
            moved.push_back(grid);
        grid->rowschanged();
        grid->currentchanged();
    }
    rows_->each([&](GridCore &grid) {
        if (std::ranges::count(moved, &grid))
            grid.tell("rowfocuschanged", &GridCore::rowfocuschanged, 0);
    });
    return 1;
}

int GridCore::rowsmove(int first, int last, Buffer from, int before, Buffer to)
{
    // An empty range is a success, with nothing to do.
    if (first > last)
        return 1;
    if (!rows_->exists(first, from) || !rows_->exists(last, from))
        return -1;
    rearrange([&] { rows_->move(first, last, from, before, to); });
    return 1;
}

int GridCore::rowscopy(int first, int last, Buffer from, GridCore &target, int before, Buffer to)
{
    if (first > last)
        return 1;
    if (!rows_->exists(first, from) || !rows_->exists(last, from) || !target.rows_->columns())
        return -1;

    // All values are copied before the first insert. The target may share these rows, and
    // inserting would then shift the ones still to be read. Values that do not fit the type of the
    // target column become null.
    std::vector<QList<Value>> copies;
    for (int row = first; row <= last; row++) {
        QList<Value> cells(target.rows_->columns());
        for (int column = 1; column <= std::min(cells.size(), qsizetype(target.definition_->columncount())); column++)
            cells[column - 1] =
                convert(rows_->at(row, from).value(column), target.columntype(column)).value_or(Value());
        copies.push_back(std::move(cells));
    }
    target.rearrange([&] {
        // A position outside the buffer means the end. Counting it up keeps the order: two rows
        // copied before row 3 become rows 3 and 4. NewModified marks them as rows to be inserted
        // into the table.
        if (before < 1 || before > target.rows_->count(to))
            before = target.rows_->count(to) + 1;
        for (QList<Value> &cells : copies)
            target.rows_->insert(before++, to, std::move(cells), NewModified);
    });
    return 1;
}

// --- cells --------------------------------------------------------------------

int GridCore::setitem(int row, Col column, const Value &value) { return setcell(row, column, value); }

// Converts the value to the type of the column before anything changes; if that fails, the cell
// keeps its value and the answer is -1. An unknown column in an existing row also raises the error
// event, while a missing row gives just -1. Each grid that shares the rows is told.
int GridCore::setcell(int row, Col column, const Value &value)
{
    const int number = columnnumber(column);
    if (number < 1 && rows_->exists(row))
        missingcell(row, column);
    if (!rows_->exists(row) || number < 1 || number > rows_->columns())
        return -1;
    const std::optional<Value> stored = convert(value, definition_->column(number).coltype);
    if (!stored)
        return -1;
    rows_->set(rows_->at(row), number, *stored);
    for (GridCore *grid : rows_->grids) {
        grid->cellset(row, number);
        grid->cellchanged(row);
    }
    return 1;
}

int GridCore::restorerow(int row)
{
    if (!rows_->exists(row))
        return -1;
    rows_->restore(rows_->at(row));
    for (GridCore *grid : rows_->grids)
        grid->cellchanged(row);
    return 1;
}

// Reports a cell that does not exist, for example "no cell #3 in row 2" when the column was given
// by number. A handler of the error event that answers 1 has dealt with it, otherwise a warning is
// logged. The answer is a static null, so the reference stays valid.
const Value &GridCore::missingcell(int row, const Col &column) const
{
    static const Value null;
    const QString name = column.name().isEmpty() ? u'#' + QString::number(column.number()) : column.name();
    const QString text = QString("no cell %1 in row %2").arg(name).arg(row);
    if (const_cast<GridCore *>(this)->ask("error", &GridCore::error, 0, text, dataobject_, QString(), 0, 0) != 1)
        qWarning().noquote() << dataobject_ << text;
    return null;
}

Value GridCore::getcell(int row, Col column) const { return getitem(row, column); }

// A missing row or column is reported through missingcell() and reads as null. cell() is the quiet
// way to read.
Value GridCore::getitem(int row, Col column, Buffer buffer, bool original) const
{
    const int number = columnnumber(column);
    if (!rows_->exists(row, buffer) || number < 1)
        return missingcell(row, column);
    const Row &record = rows_->at(row, buffer);
    return original ? record.original(number) : record.value(number);
}

Value GridCore::getitemstring(int row, Col column, Buffer buffer, bool original) const
{
    const Value value = getitem(row, column, buffer, original);
    return value.isnull() ? value : Value(value.text());
}

// A text is read as a number if possible, otherwise the answer is null.
Value GridCore::getitemnumber(int row, Col column, Buffer buffer, bool original) const
{
    const Value value = getitem(row, column, buffer, original);
    if (value.isnumeric())
        return value;
    const std::optional<Decimal> number = Decimal::fromtext(value.text());
    return number ? Value(*number) : Value();
}

Value GridCore::getitemdecimal(int row, Col column, Buffer buffer, bool original) const
{
    return getitemnumber(row, column, buffer, original);
}

Value GridCore::getitemdate(int row, Col column, Buffer buffer, bool original) const
{
    return getitem(row, column, buffer, original).date();
}

Value GridCore::getitemdatetime(int row, Col column, Buffer buffer, bool original) const
{
    return getitem(row, column, buffer, original).datetime();
}

// --- statuses -----------------------------------------------------------------

static bool iswholerow(const Col &column) { return column.name().isEmpty() && column.number() == 0; }

// Column 0 asks for the status of the whole row. A single cell knows just two answers,
// DataModified or NotModified, and a missing row counts as NotModified.
RowStatus GridCore::getitemstatus(int row, Col column, Buffer buffer) const
{
    if (!rows_->exists(row, buffer))
        return NotModified;
    const Row &record = rows_->at(row, buffer);
    return iswholerow(column) ? record.status : record.ischanged(columnnumber(column)) ? DataModified : NotModified;
}

int GridCore::setitemstatus(int row, Col column, Buffer buffer, RowStatus status)
{
    const int number = columnnumber(column);
    if (!rows_->exists(row, buffer) || (!iswholerow(column) && (number < 1 || number > rows_->columns())))
        return -1;
    Row &record = rows_->at(row, buffer);
    if (iswholerow(column))
        rows_->setstatus(record, status);
    else if (status == NotModified || status == New)
        rows_->accept(record, number);
    else
        rows_->mark(record, number);
    // Numbers in the other buffers say nothing about the rows shown, so 0 is passed instead of a
    // row.
    for (GridCore *grid : rows_->grids)
        grid->cellchanged(buffer == Primary ? row : 0);
    return 1;
}

int GridCore::resetupdate()
{
    rows_->resetupdate();
    for (GridCore *grid : rows_->grids)
        grid->cellchanged(0);
    return 1;
}

// --- records ------------------------------------------------------------------

qint64 GridCore::getrowidfromrow(int row) const { return rows_->exists(row) ? rows_->at(row).id : 0; }

// 0 for an id of 0, for an unknown one, and for a record that is now deleted or filtered.
int GridCore::getrowfromrowid(qint64 id) const
{
    const Row *row = id ? rows_->byid(id) : nullptr;
    return row && row->buffer == Primary ? rows_->numberof(*row) : 0;
}

GridCore::FullState GridCore::getfullstate() const
{
    const auto state = std::make_shared<GridState>(rows_->state());
    state->current = current_;
    return state;
}

int GridCore::setfullstate(const FullState &state, bool currentrow)
{
    if (!state || state->columns != rows_->columns())
        return -1;
    // Ids are kept here, not pointers as in rearrange(), because the whole state of the store is
    // replaced.
    std::vector<qint64> records;
    for (GridCore *grid : rows_->grids)
        records.push_back(grid->getrowidfromrow(grid->current_));
    rows_->setstate(*state);
    for (size_t i = 0; i < records.size(); i++) {
        GridCore *grid = rows_->grids[i];
        // Just this grid may take the saved row number. The others look for their former record,
        // and go to the first row, or 0, if it is not shown.
        const int row = grid == this && currentrow ? state->current : getrowfromrowid(records[i]);
        grid->current_ = row ? row : std::min(1, rowcount());
        grid->dropedit();
        grid->rowschanged();
        grid->currentchanged();
    }
    return 1;
}

// --- highlight ----------------------------------------------------------------

int GridCore::selectrow(int row, bool on)
{
    if (row && !rows_->exists(row))
        return -1;
    // Row 0 means all rows shown, and cellchanged() then gets 0 as well.
    for (int each = row ? row : 1; each <= (row ? row : rowcount()); each++)
        rows_->at(each).selected = on;
    for (GridCore *grid : rows_->grids)
        grid->cellchanged(row);
    return 1;
}

bool GridCore::isselected(int row) const { return rows_->exists(row) && rows_->at(row).selected; }

// Passing the last answer walks through the selection: with rows 2 and 5 selected, 0 gives 2, 2
// gives 5 and 5 gives 0.
int GridCore::getselectedrow(int after) const
{
    for (int row = std::max(after, 0) + 1; row <= rowcount(); row++)
        if (rows_->at(row).selected)
            return row;
    return 0;
}

// --- what expressions see -----------------------------------------------------

const Value &GridCore::cell(int row, int column, bool original) const
{
    // A missing row reads as null without the error event that getitem() would raise. Otherwise
    // the reference points into the store.
    static const Value null;
    if (!rows_->exists(row))
        return null;
    return original ? rows_->at(row).original(column) : rows_->at(row).value(column);
}

bool GridCore::isrownew(int row) const { return rows_->exists(row) && rows_->at(row).isnew(); }

quint64 GridCore::revision() const { return rows_->revision(); }
