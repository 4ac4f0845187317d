/*
 * Stores the changes of a RowStore in a table, with one step each for deleted, changed and new
 * rows. The constructor collects the columns that belong to the table and the places of the
 * changed and new rows, so rows must keep their numbers until the writer is done. Deletes and
 * updates find a row by its key and also compare cells, to notice what others have stored since. A
 * step that the database or a check stops returns false and leaves the place in refusal. Generated
 * keys reach the rows when storekeys() is called.
 */
#include "platform/grid/gridwriter.h"

#include "platform/value/convert.h"

#include <QSet>

using namespace Qt::StringLiterals;

namespace
{
const QString vanished = u"这条记录已经被修改或删除，请重新查询！"_s;
const QString nokey = u"没有指定主键，不能保存！"_s;

// Adds a comparison to a condition; null equals null.
void require(QString &condition, Arguments &args, const QString &column, const Value &value)
{
    condition += condition.isEmpty() ? " where "_L1 : " and "_L1;
    condition += column;
    // In SQL a comparison with "= null" is not true for any row, so null needs its own form and
    // adds no argument. The arguments must stay in the order of the question marks.
    condition += value.isnull() ? " is null"_L1 : " = ?"_L1;
    if (!value.isnull())
        args.append(value);
}

// A stored value as the grid reads it. The table may hold it in a different form: with more places, or as a date
// without a time.
QString asread(const Value &stored, const ColType &type) { return totext(convert(stored, type).value_or(Value())); }
}

GridWriter::GridWriter(RowStore &rows, const Definition &definition, Transaction *transaction) :
    rows_(rows), transaction_(transaction)
{
    // Without a transaction the table name stays empty, and steps that have something to store
    // then return false.
    if (transaction_)
        table_ = definition.setting(u"updatetable"_s).toLower();
    for (int number = 1; number <= std::min(rows_.columns(), definition.columncount()); number++) {
        const GridObject &column = definition.column(number);
        if (column.updatetable != table_)
            continue;
        // A guarded column is one that the user can change and whose Compare property is not
        // given; it is compared when its cell is overwritten. With Compare set to yes a column
        // identifies the row and is compared each time, and with no it is left out of both.
        const bool typed = column.is(Prop::Update) && column.is(Prop::TabSequence);
        columns_.push_back({.number = number,
                            .name = column.updatecolumn,
                            .type = column.coltype,
                            .key = column.is(Prop::Key),
                            .unique = column.is(Prop::Unique),
                            .update = column.is(Prop::Update),
                            .guarded = typed && !column.is(Prop::Key) && !column[Prop::Compare].given,
                            .identifies = column.is(Prop::Compare)});
    }
    haskey_ = std::ranges::any_of(columns_, &Column::key);
    // Rows with the status New have not been filled in and are not stored. Deleted rows are read
    // by deleterows() itself.
    for (const Buffer buffer : {Primary, Filter})
        for (int row = 1; row <= rows_.count(buffer); row++)
            if (const RowStatus status = rows_.at(row, buffer).status; status == DataModified)
                changed_.push_back({buffer, row});
            else if (status == NewModified)
                added_.push_back({buffer, row});
}

// --- statements ---------------------------------------------------------------

bool GridWriter::refuse(int code, const QString &text, const QString &sql, Place place)
{
    // A refusal by the writer is put where database errors are found too, so both can be reported
    // in the same way.
    transaction_->sqlcode = -1;
    transaction_->sqldbcode = code;
    transaction_->sqlerrtext = text;
    return failed(sql, place);
}

// The answer is false in each case, so that callers can return it directly.
bool GridWriter::failed(const QString &sql, Place place)
{
    refusal = {sql, place.buffer, place.row};
    return false;
}

bool GridWriter::execute(const QString &sql, const Arguments &args, Place place)
{
    return !transaction_->exec(sql, args) || failed(sql, place);
}

// The condition that finds a row by the key that it has in the table at the moment.
QString GridWriter::condition(const Row &row, Arguments &args, const Column *without) const
{
    // Without a key column this would be empty, and a statement would affect the whole table. That
    // is why the steps check haskey_ before they build any edit. "without" leaves out one key
    // column, to find the rows that share the others.
    QString text;
    for (const Column &column : columns_)
        if (column.key && &column != without)
            require(text, args, column.name, stored(row, column));
    return text;
}

// --- rows that others may have stored -------------------------------------------

template <typename F> GridWriter::Columns GridWriter::compared(F overwritten) const
{
    // The pointers lead into columns_, which must not change after the constructor. They come in
    // the order of columns_, so two results can be compared directly.
    Columns columns;
    for (const Column &column : columns_)
        if (column.identifies || (column.guarded && overwritten(column)))
            columns.push_back(&column);
    return columns;
}

// Sends all edits together. Normally the statements themselves check that the cells are still as read.
bool GridWriter::change(const std::vector<Edit> &edits)
{
    if (edits.empty()) // there may be no database
        return true;
    QList<Transaction::Change> changes;
    for (const Edit &edit : edits) {
        // The parts are joined in the order of their arguments. An update becomes "update t set a
        // = ? where id = ? and a = ?", with the new value, the key and the value as read.
        Transaction::Change change{edit.statement, edit.args};
        change.sql += condition(at(edit.place), change.args);
        for (const Column *column : edit.compared)
            require(change.sql, change.args, column->name, stored(at(edit.place), *column));
        changes.append(std::move(change));
    }
    QList<int> touched;
    const SqlError error = transaction_->execall(changes, &touched);
    for (qsizetype i = 0; i < changes.size(); i++) {
        const Edit &edit = edits[size_t(i)];
        // "touched" has an entry for each statement that ran, so its size is the index of the one
        // that failed.
        if (i == touched.size())
            return refuse(error.code, error.text, changes[i].sql, edit.place);
        // No row was found. With compared cells the reason may be a different form of a value,
        // which insist() examines; without them the key itself is missing.
        if (touched[i] == 0 && !(edit.compared.empty() ? gone(edit.place, changes[i].sql) : insist(edit)))
            return false;
    }
    return true;
}

// For an edit that has found no such row: the table may hold the same values in a different form. So this compares
// the cells itself, then repeats the edit by key alone. A cell that already has the new value passes: nothing is lost.
bool GridWriter::insist(const Edit &edit)
{
    const Row &row = at(edit.place);
    QStringList names;
    for (const Column *column : edit.compared)
        names << column->name;
    // The select needs the key alone, while the repeated edit needs its own values before the key.
    Arguments key, args = edit.args;
    const QString select = "select "_L1 + names.join(", "_L1) + " from "_L1 + table_ + condition(row, key),
                  sql = edit.statement + condition(row, args);
    bool same = true;
    const auto look = [&](const Value *cells) {
        for (const Column *column : edit.compared) {
            const QString text = asread(*cells++, column->type);
            // For a cell read as 5 and changed to 8, a table that holds 5 or 8 passes and one that
            // holds 6 does not. An identifying column has to be as read, because a different value
            // there may mean a different record.
            same &= text == totext(stored(row, *column)) ||
                (!column->identifies && text == totext(row.value(column->number)));
        }
    };
    if (transaction_->readrows(select, key, look))
        return failed(select, edit.place);
    // Not even the key finds a row, so this is no matter of differing forms.
    if (transaction_->sqlnrows == 0)
        return gone(edit.place, sql);
    return same ? execute(sql, args, edit.place) : refuse(Transaction::RowVanished, vanished, sql, edit.place);
}

// Only a row to be deleted may be gone already. But a line that is not found by its number may have been renumbered.
bool GridWriter::gone(Place place, const QString &sql)
{
    if (place.buffer != Delete)
        return refuse(Transaction::RowVanished, vanished, sql, place);
    // This picks the identifying columns alone. Without any, a renumbered line could not be
    // recognized, and the row counts as deleted.
    const Columns identity = compared([](const Column &) { return false; });
    if (identity.empty())
        return true;
    Arguments args;
    const Column &number = *std::find_if(columns_.rbegin(), columns_.rend(), std::mem_fn(&Column::key));
    QString where = condition(at(place), args, &number);
    for (const Column *column : identity)
        require(where, args, column->name, at(place).original(column->number));
    const QString count = "select count(*) from "_L1 + table_ + where;
    int lines = 0;
    if (transaction_->read(count, args, {&lines}))
        return failed(count, place);
    return lines == 0 || refuse(Transaction::RowVanished, vanished, count, place);
}

// Whether the table still holds the same rows as were read, for the rows where the column has this
// value. New rows are left out, deleted and filtered ones take part, and the original values
// count. This makes sense when the grid was read with the same condition.
Reading<bool> GridWriter::isasread(const QString &column, const Value &value) const
{
    Columns columns = compared([](const Column &) { return true; });
    // Keys take part as well, but identifying ones are in the list already.
    for (const Column &each : columns_)
        if (each.key && !each.identifies)
            columns.push_back(&each);
    QStringList names, read, stored; // the last two hold a text for each row
    for (const Column *each : columns)
        names << each->name;
    const auto join = [&](const auto &textof) {
        QString text;
        // The zero character ends each cell, so that "ab" and "c" do not give the same text as "a"
        // and "bc".
        for (size_t i = 0; i < columns.size(); i++)
            text += textof(i) + QChar(0);
        return text;
    };

    for (const Buffer buffer : {Primary, Delete, Filter})
        for (int number = 1; number <= rows_.count(buffer); number++)
            if (const Row &row = rows_.at(number, buffer); !row.isnew())
                read << join([&](size_t i) { return totext(row.original(columns[i]->number)); });
    if (const SqlError failed = transaction_->readrows(
            "select "_L1 + names.join(", "_L1) + " from "_L1 + table_ + " where "_L1 + column + " = ?"_L1, {value},
            [&](const Value *cells) { stored << join([&](size_t i) { return asread(cells[i], columns[i]->type); }); }))
        return failed;
    // The order of the rows does not matter. Sorting both lists still notices a row that occurs
    // more often on one side.
    read.sort();
    stored.sort();
    return read == stored;
}

// --- the three steps ----------------------------------------------------------

bool GridWriter::deleterows()
{
    // Deleting loses all cells of a row, so each guarded column is compared, as if it were
    // overwritten.
    const Columns cells = compared([](const Column &) { return true; });
    std::vector<Edit> edits;
    for (int number = 1; number <= rows_.count(Delete); number++) {
        const Place place{Delete, number};
        // Such a row is not in the table.
        if (at(place).isnew())
            continue;
        if (table_.isEmpty())
            return false;
        if (!haskey_)
            return refuse(Transaction::OtherError, nokey, {}, place);
        edits.push_back({place, "delete from "_L1 + table_, {}, cells});
    }
    deleted = int(edits.size());
    return change(edits);
}

bool GridWriter::updaterows()
{
    if (changed_.empty())
        return true;
    if (table_.isEmpty())
        return false;
    if (!haskey_)
        return refuse(Transaction::OtherError, nokey, {}, changed_.front());

    // Room has to be made before the first real update, as an update could otherwise run into a
    // key or code that another row still holds.
    for (const Column &column : columns_)
        if ((column.key || column.unique) && !makeroom(column))
            return false;

    std::vector<Edit> edits;
    QString update;
    Columns written, cells; // what update writes and compares; usually the same for the next row
    for (const Place &place : changed_) {
        const Row &row = at(place);
        Columns columns;
        Arguments args;
        for (const Column &column : columns_) {
            if (!column.update || !row.ischanged(column.number))
                continue;
            columns.push_back(&column);
            args.append(row.value(column.number));
        }
        // The row is marked as changed, but no column that may be written is.
        if (columns.empty())
            continue;
        // The same written columns also mean the same compared ones: a guarded column is one that
        // may be updated, so whether it is overwritten shows in this list. The statement and
        // "cells" can therefore be used again for the next row.
        if (columns != written) {
            QStringList assignments;
            for (const Column *column : columns)
                assignments << column->name + " = ?"_L1;
            update = "update "_L1 + table_ + " set "_L1 + assignments.join(", "_L1);
            written = std::move(columns);
            cells = compared([&](const Column &column) { return row.ischanged(column.number); });
        }
        edits.push_back({place, update, std::move(args), cells});
    }
    updated = int(edits.size());
    return change(edits);
}

// Frees the keys and codes that other changed rows take over, since those rows may be written first.
bool GridWriter::makeroom(const Column &column)
{
    std::vector<Place> moving;
    std::ranges::copy_if(changed_, std::back_inserter(moving), [&](const Place &place) {
        const Row &row = at(place);
        // A cell may be marked as changed and still hold its original value. Its key does not
        // move, so it needs no room.
        return column.update && row.ischanged(column.number) &&
            !identical(row.original(column.number), row.value(column.number));
    });
    if (moving.empty())
        return true;

    QSet<QString> taken; // ignoring case
    for (const Place &place : changed_) {
        const Value &value = at(place).value(column.number);
        taken.insert(value.text().toUpper());
        // Temporary numbers are chosen below lowest_, so they cannot meet a new number either.
        lowest_ = std::min(lowest_, value.number());
    }
    taken.remove({}); // any number of rows may be without a code
    // Just rows whose old value is wanted by a changed row are parked. When 1 becomes 2 and 2
    // becomes 3, the new values are 2 and 3, so the second row is parked and the first is not.
    // When 1 and 2 are exchanged, both are.
    std::erase_if(moving, [&](const Place &place) {
        return !taken.contains(at(place).original(column.number).text().toUpper());
    });
    return park(moving, column);
}

// Gives the cells temporary values that no row has or will have.
bool GridWriter::park(const std::vector<Place> &places, const Column &column)
{
    const QString sql = "update "_L1 + table_ + " set "_L1 + column.name + " = ?"_L1;
    const Columns cells = compared([&](const Column &each) { return &each == &column; });
    std::vector<Edit> edits;
    const Row *former = nullptr;
    for (const Place &place : places) {
        const Row &row = at(place);
        // The table is asked for its lowest number once for each run of neighbouring rows that are
        // numbered together, not for each row.
        if (column.type.isnumeric() && !(former && arenumberedtogether(*former, row, column)) &&
            !findlowest(row, column))
            return failed(sql, place);
        former = &row;
        edits.push_back({place, sql, {freevalue(column.type)}, cells});
    }
    if (!change(edits))
        return false;
    // From here on the table holds the temporary values. The updates that follow must look for
    // those, so they are remembered by row and column once they are really stored.
    for (const Edit &edit : edits)
        parked_.insert({&at(edit.place), column.number}, edit.args.first().value());
    return true;
}

// The counters go on through all columns, so no two calls give the same value for a type. Dates
// count up from the first day of year 1, and texts begin with a control character that is not
// typed in normal use. Numbers go down in whole steps: from a lowest 2.5 come 1, then 0.
Value GridWriter::freevalue(ColType type)
{
    parks_++;
    if (type.ismoment())
        return QDate(1, 1, 1).addDays(parks_);
    if (!type.isnumeric())
        return QChar(1) + QString::number(parks_);
    lowest_ = lowest_.floor() - 1;
    return *convert(lowest_, type);
}

// Lowers lowest_ to the lowest of the stored numbers from which the row's number must differ.
bool GridWriter::findlowest(const Row &row, const Column &column)
{
    Value stored;
    Arguments args;
    // A key has to differ from those that share the other key columns. A unique column has to
    // differ in the whole table, so there the condition stays empty.
    const QString among = column.key ? condition(row, args, &column) : QString();
    if (transaction_->read("select min("_L1 + column.name + ") from "_L1 + table_ + among, args, {&stored}))
        return false;
    lowest_ = std::min(lowest_, stored.number());
    return true;
}

// Whether the numbers of two rows have to differ, as in the lines of one document.
bool GridWriter::arenumberedtogether(const Row &one, const Row &other, const Column &column) const
{
    return !column.key || std::ranges::all_of(columns_, [&](const Column &each) {
        return !each.key || &each == &column || identical(stored(one, each), stored(other, each));
    });
}

bool GridWriter::insertrows()
{
    if (!added_.empty() && table_.isEmpty())
        return false;
    // Without new rows the table is not asked for its key.
    const Reading<const Column *> generated = added_.empty() ? nullptr : generatedkey();
    if (generated.failed())
        return failed({}, added_.front());
    QList<Transaction::Change> waiting;
    // Sends the waiting statements. They follow the order of added_, so after the count is raised,
    // inserted is the index of the row that failed. If 2 rows are stored and the second of 3
    // waiting ones fails, inserted becomes 3, which is the fourth row, and waiting[1] is its
    // statement.
    const auto insert = [&] {
        QList<int> touched;
        const bool done = waiting.isEmpty() || !transaction_->execall(waiting, &touched);
        inserted += int(touched.size());
        return done || failed(waiting[touched.size()].sql, added_[size_t(inserted)]);
    };
    for (const Place &place : added_) {
        QStringList names, marks;
        Arguments args;
        for (const Column &column : columns_) {
            Value value = at(place).value(column.number);
            // A generated key is written even if its column is not marked for update. One that was
            // filled in already is treated like any other cell.
            if (value.isnull() && &column == *generated) {
                if (!insert()) // the new key has to be above those of the rows before
                    return false;
                waiting.clear();
                const Reading<qint64> key = transaction_->newkey(table_);
                if (key.failed())
                    return failed({}, place);
                value = *key;
                generated_.push_back({place, column.number, value});
            } else if (value.isnull() || !column.update) {
                continue;
            }
            names << column.name;
            marks << u"?"_s;
            args.append(value);
        }
        // SQL allows no empty column list, so a row without any value needs this form.
        const QString values =
            names.isEmpty() ? u"default values"_s : u"(%1) values (%2)"_s.arg(names.join(", "_L1), marks.join(", "_L1));
        waiting.append({"insert into "_L1 + table_ + ' ' + values, args});
    }
    return insert();
}

// Null, not an error, when the table does not generate its key or when the column is not a key
// column here. An error means that the table could not be asked.
Reading<const GridWriter::Column *> GridWriter::generatedkey() const
{
    const Reading<Transaction::TableKey> key = transaction_->keyof(table_);
    if (key.failed())
        return key.error();
    const auto column = std::ranges::find_if(
        columns_, [&](const Column &each) { return key->generated && each.key && each.name == key->columns.first(); });
    return column == columns_.end() ? nullptr : &*column;
}

void GridWriter::storekeys()
{
    // Until this runs, the rows keep a null key. They are found by the places noted in
    // insertrows(), so no row may have moved since.
    for (const GeneratedKey &each : generated_)
        rows_.set(rows_.at(each.place.row, each.place.buffer), each.column, each.key);
}
