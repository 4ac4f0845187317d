#include "platform/grid/gridwriter.h"

#include "platform/value/convert.h"

#include <QSet>

using namespace Qt::StringLiterals;

namespace
{
const QString vanished = u"这条记录已经被修改或删除，请重新查询！"_s;
const QString nokey = u"没有指定主键，不能保存！"_s;

// Adds to a condition; null equals null.
void require(QString &condition, Arguments &args, const QString &column, const Value &value)
{
    condition += condition.isEmpty() ? " where "_L1 : " and "_L1;
    condition += column;
    condition += value.isnull() ? " is null"_L1 : " = ?"_L1;
    if (!value.isnull())
        args.append(value);
}

// A stored value as the grid reads it. The table may hold it in another form: with more places,
// as a date without a time.
QString asread(const Value &stored, const ColType &type) { return totext(convert(stored, type).value_or(Value())); }
}

GridWriter::GridWriter(RowStore &rows, const Definition &definition, Transaction *transaction) :
    rows_(rows), transaction_(transaction)
{
    if (transaction_)
        table_ = definition.setting(u"updatetable"_s).toLower();
    for (int number = 1; number <= std::min(rows_.columns(), definition.columncount()); number++) {
        const GridObject &column = definition.column(number);
        if (column.updatetable != table_)
            continue;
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
    transaction_->sqlcode = -1;
    transaction_->sqldbcode = code;
    transaction_->sqlerrtext = text;
    return failed(sql, place);
}

bool GridWriter::failed(const QString &sql, Place place)
{
    refusal = {sql, place.buffer, place.row};
    return false;
}

bool GridWriter::execute(const QString &sql, const Arguments &args, Place place)
{
    return !transaction_->exec(sql, args) || failed(sql, place);
}

// Finds a row by the key under which the table has it at the moment.
QString GridWriter::condition(const Row &row, Arguments &args, const Column *without) const
{
    QString text;
    for (const Column &column : columns_)
        if (column.key && &column != without)
            require(text, args, column.name, stored(row, column));
    return text;
}

// --- rows that others may have stored -------------------------------------------

template <typename F> GridWriter::Columns GridWriter::compared(F overwritten) const
{
    Columns columns;
    for (const Column &column : columns_)
        if (column.identifies || (column.guarded && overwritten(column)))
            columns.push_back(&column);
    return columns;
}

// Runs an UPDATE or a DELETE on the row if these cells are as they were read. As a rule the
// statement itself finds that out.
GridWriter::Found GridWriter::change(const QString &statement, Arguments args, Place place, const Columns &compared)
{
    const Row &row = at(place);
    QString sql = statement + condition(row, args);
    const qsizetype bykey = sql.size(), keyargs = args.size();
    for (const Column *column : compared)
        require(sql, args, column->name, stored(row, *column));
    if (!execute(sql, args, place))
        return Found::Refused;
    if (transaction_->sqlnrows > 0 || compared.empty())
        return transaction_->sqlnrows > 0 ? Found::Written : Found::Gone;

    // But the table may hold what was read in another form. Nor is anything lost where it has
    // the new value already.
    QStringList names;
    for (const Column *column : compared)
        names << column->name;
    Arguments key;
    const QString select = "select "_L1 + names.join(", "_L1) + " from "_L1 + table_ + condition(row, key);
    bool same = true;
    const auto look = [&](const Value *cells) {
        for (const Column *column : compared) {
            const QString text = asread(*cells++, column->type);
            same &= text == totext(stored(row, *column)) ||
                (!column->identifies && text == totext(row.value(column->number)));
        }
    };
    if (transaction_->readrows(select, key, look))
        return failed(select, place), Found::Refused;
    if (transaction_->sqlnrows == 0)
        return Found::Gone;
    if (!same)
        return refuse(Transaction::RowVanished, vanished, sql, place), Found::Refused;
    return execute(sql.first(bykey), args.first(keyargs), place) ? Found::Written : Found::Refused;
}

// A line that is not found by its number may stand under another one.
bool GridWriter::checkgone(Place place)
{
    const Columns identity = compared([](const Column &) { return false; });
    if (identity.empty())
        return true;
    Arguments args;
    const Column &number = *std::find_if(columns_.rbegin(), columns_.rend(), std::mem_fn(&Column::key));
    QString where = condition(at(place), args, &number);
    for (const Column *column : identity)
        require(where, args, column->name, at(place).original(column->number));
    const QString sql = "select count(*) from "_L1 + table_ + where;
    int lines = 0;
    if (transaction_->read(sql, args, {&lines}))
        return failed(sql, place);
    return lines == 0 || refuse(Transaction::RowVanished, vanished, sql, place);
}

Reading<bool> GridWriter::isasread(const QString &column, const Value &value) const
{
    Columns columns = compared([](const Column &) { return true; });
    for (const Column &each : columns_)
        if (each.key && !each.identifies)
            columns.push_back(&each);
    QStringList names, read, stored; // a text for each row
    for (const Column *each : columns)
        names << each->name;
    const auto join = [&](const auto &textof) {
        QString text;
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
    read.sort();
    stored.sort();
    return read == stored;
}

// --- the three steps ----------------------------------------------------------

bool GridWriter::deleterows()
{
    const Columns cells = compared([](const Column &) { return true; });
    for (int number = 1; number <= rows_.count(Delete); number++) {
        const Place place{Delete, number};
        if (at(place).isnew())
            continue;
        if (table_.isEmpty())
            return false;
        if (!haskey_)
            return refuse(Transaction::OtherError, nokey, {}, place);
        const Found found = change("delete from "_L1 + table_, {}, place, cells);
        if (found == Found::Refused || (found == Found::Gone && !checkgone(place)))
            return false;
        deleted++;
    }
    return true;
}

bool GridWriter::updaterows()
{
    if (changed_.empty())
        return true;
    if (table_.isEmpty())
        return false;
    if (!haskey_)
        return refuse(Transaction::OtherError, nokey, {}, changed_.front());

    for (const Column &column : columns_)
        if ((column.key || column.unique) && !makeroom(column))
            return false;

    QString update;
    Columns written, cells; // by that statement, and compared by it; mostly those of the next row, too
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
        if (columns.empty())
            continue;
        if (columns != written) {
            QStringList assignments;
            for (const Column *column : columns)
                assignments << column->name + " = ?"_L1;
            update = "update "_L1 + table_ + " set "_L1 + assignments.join(", "_L1);
            written = std::move(columns);
            cells = compared([&](const Column &column) { return row.ischanged(column.number); });
        }
        if (!overwrite(update, std::move(args), place, cells))
            return false;
        updated++;
    }
    return true;
}

bool GridWriter::overwrite(const QString &update, Arguments args, Place place, const Columns &compared)
{
    const Found found = change(update, std::move(args), place, compared);
    return found == Found::Written ||
        (found == Found::Gone && refuse(Transaction::RowVanished, vanished, update, place));
}

// Rows leave a key or a code that other rows take, since those may be written first.
bool GridWriter::makeroom(const Column &column)
{
    std::vector<Place> moving;
    std::ranges::copy_if(changed_, std::back_inserter(moving), [&](const Place &place) {
        const Row &row = at(place);
        return column.update && row.ischanged(column.number) &&
            !identical(row.original(column.number), row.value(column.number));
    });
    if (moving.empty())
        return true;

    QSet<QString> taken; // letter case aside
    for (const Place &place : changed_) {
        const Value &value = at(place).value(column.number);
        taken.insert(value.text().toUpper());
        lowest_ = std::min(lowest_, value.number());
    }
    taken.remove({}); // any number of rows may be without a code
    return std::ranges::all_of(moving, [&](const Place &place) {
        return !taken.contains(at(place).original(column.number).text().toUpper()) || park(place, column);
    });
}

// Gives the cell a value that no row has or will have, until all others have moved.
bool GridWriter::park(Place place, const Column &column)
{
    const std::optional<Value> value = freevalue(at(place), column);
    const QString sql = "update "_L1 + table_ + " set "_L1 + column.name + " = ?"_L1;
    if (!value)
        return failed(sql, place);
    if (!overwrite(sql, {*value}, place, compared([&](const Column &each) { return &each == &column; })))
        return false;
    parked_.insert({&at(place), column.number}, *value);
    return true;
}

// Nothing when the table cannot be read.
std::optional<Value> GridWriter::freevalue(const Row &row, const Column &column)
{
    const int count = int(parked_.size()) + 1;
    if (column.type.ismoment())
        return Value(QDate(1, 1, 1).addDays(count));
    if (!column.type.isnumeric())
        return Value(QChar(1) + QString::number(count));

    Value stored;
    Arguments args;
    const QString among = column.key ? condition(row, args, &column) : QString(); // lines are numbered by document
    const QString sql = "select min("_L1 + column.name + ") from "_L1 + table_ + among;
    if (transaction_->read(sql, args, {&stored}))
        return {};
    lowest_ = std::min(lowest_, stored.number()).floor() - 1;
    return convert(lowest_, column.type);
}

bool GridWriter::insertrows()
{
    if (!added_.empty() && table_.isEmpty())
        return false;
    const Reading<const Column *> generated = added_.empty() ? nullptr : generatedkey();
    if (generated.failed())
        return failed({}, added_.front());
    for (const Place &place : added_) {
        QStringList names, marks;
        Arguments args;
        for (const Column &column : columns_) {
            Value value = at(place).value(column.number);
            if (value.isnull() && &column == *generated) {
                const Reading<qint64> key = transaction_->newkey(table_);
                if (key.failed())
                    return failed({}, place);
                value = *key;
                drawn_.push_back({place, column.number, value});
            } else if (value.isnull() || !column.update) {
                continue;
            }
            names << column.name;
            marks << u"?"_s;
            args.append(value);
        }
        const QString values =
            names.isEmpty() ? u"default values"_s : u"(%1) values (%2)"_s.arg(names.join(", "_L1), marks.join(", "_L1));
        if (!execute("insert into "_L1 + table_ + ' ' + values, args, place))
            return false;
        inserted++;
    }
    return true;
}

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
    for (const Drawn &drawn : drawn_)
        rows_.set(rows_.at(drawn.place.row, drawn.place.buffer), drawn.column, drawn.key);
}
