/*
 * Runs statements on one connection and leaves the outcome in sqlcode, sqldbcode, sqlerrtext and
 * sqlnrows. The opening functions go through open(), while exec(), read() and query() hand use() a
 * function that works on the prepared statement. Their results then pass through answer(), which
 * overwrites all four fields, so a caller must look at them before the next call. newkey() builds
 * on these functions and leaves the transaction it begins open.
 */
#include "platform/sql/transaction.h"

#include "platform/sql/connection.h"
#include "platform/sql/remote.h"
#include "platform/sql/upgradesql.h"

#include <QVarLengthArray>

using namespace Qt::StringLiterals;

Transaction::Transaction() = default;
Transaction::~Transaction() = default;

// Sets sqlcode to -1 for an error and 0 otherwise; only read() changes it afterwards, to 100 for
// no row.
int Transaction::answer(const SqlError &error, int rows)
{
    sqlcode = error ? -1 : 0;
    sqldbcode = error.code;
    sqlerrtext = error.text;
    sqlnrows = rows;
    return sqlcode;
}

SqlError Transaction::notconnected() { return {NotConnected, u"还没有打开数据文件！"_s}; }

// Without a connection the function is not run, and the caller gets NotConnected like any other
// error.
SqlError Transaction::use(const QString &sql, const Arguments &args, const std::function<SqlError(Statement &)> &run)
{
    return connection_ ? connection_->use(sql, args, run) : notconnected();
}

int Transaction::open(const std::function<SqlError(Connection &)> &open)
{
    // The old connection goes first, so a failed open leaves none at all, not the former one.
    disconnect();
    connection_ = std::make_unique<Connection>();
    const SqlError error = open(*connection_);
    if (error)
        connection_.reset();
    // Comes last because disconnect() has already filled the fields with a success.
    return answer(error);
}

int Transaction::connect(const QString &file)
{
    return open([&](Connection &connection) { return connection.open(file); });
}

int Transaction::reclaim(const QString &file)
{
    return open([&](Connection &connection) {
        const SqlError error = connection.open(file);
        // Only a file that is marked as lent needs reclaiming; success and other errors pass
        // through unchanged.
        return error.code == Lent ? connection.reclaim() : error;
    });
}

int Transaction::connect(const ServerAddress &server)
{
    return open([&](Connection &connection) { return connection.open(server); });
}

int Transaction::check(const std::function<void(const QString &)> &later)
{
    return answer(connection_ ? connection_->check(later) : notconnected());
}

int Transaction::disconnect()
{
    connection_.reset();
    return answer({});
}

bool Transaction::isconnected() const { return connection_ != nullptr; }

bool Transaction::ischanging() const { return connection_ && connection_->ischanging(); }

QString Transaction::file() const { return connection_ ? connection_->file() : QString(); }

// The hook belongs to Remote, not to one transaction: setting it replaces the hook for all of
// them.
void Transaction::setwaitinghook(std::function<void(bool)> hook) { Remote::waiting = std::move(hook); }

quint32 Transaction::version() const { return connection_ ? connection_->version() : 0; }

int Transaction::exec(const QString &sql, const Arguments &args)
{
    int rows = 0;
    const SqlError error = use(sql, args, [&](Statement &statement) { return statement.change(rows); });
    return answer(error, rows);
}

int Transaction::immediate(const QString &text) { return exec(text); }

int Transaction::upgrade(const QString &text)
{
    if (!connection_)
        return answer(notconnected());
    // Refused before anything runs, so such a text changes nothing.
    if (rollsback(text))
        return answer(notinupgrade());
    // The confinement covers just this one exec() and is lifted whether it succeeds or fails; the
    // outcome waits in sqlcode meanwhile.
    connection_->confine(true);
    exec(upgradesql(text));
    connection_->confine(false);
    return sqlcode;
}

// Reads a single row into the targets. No row is not an error: the returned SqlError is empty,
// sqlcode is 100 and found becomes false. More than one row is an error.
SqlError Transaction::read(const QString &sql, const Arguments &args, const QList<Target> &targets, bool *found)
{
    QList<Value> values;
    int rows = 0;
    const SqlError error = use(sql, args, [&](Statement &statement) -> SqlError {
        // Stops at the second row, which is enough to know that there are too many; only the first
        // one is kept.
        while (statement.next() && ++rows == 1) {
            const QList<Column> columns = statement.columns();
            for (int i = 0; i < columns.size(); ++i)
                values.append(statement.value(i, columns[i].type));
        }
        // next() also ends the loop when it fails, so finish() has to tell a failure from the end
        // of the rows.
        if (const SqlError failed = statement.finish())
            return failed;
        if (rows > 1)
            return refusal(u"查询的结果多于一行！"_s);
        if (rows == 1 && values.size() != targets.size())
            return refusal(u"%1 columns, but %2 targets"_s.arg(values.size()).arg(targets.size()));
        return {};
    });
    if (answer(error, error ? 0 : rows) == 0 && rows == 0)
        sqlcode = 100;
    if (found)
        *found = sqlcode == 0;
    // Targets are written only after all checks, so they keep their values on an error or when no
    // row was found.
    for (int i = 0; sqlcode == 0 && i < targets.size(); ++i)
        targets[i].store(values[i]);
    return error;
}

SqlError Transaction::readrows(const QString &sql, const Arguments &args, const Row &row)
{
    const auto asdeclared = [](QList<Column> &) {};
    // query() has put the error into the fields; it is put together again from there.
    return query(sql, args, asdeclared, row) == 0 ? SqlError() : SqlError{sqldbcode, sqlerrtext};
}

// Calls start once with the columns, even when the result is empty, and then row for each row.
// start may change the column types, and the values are then read as those types.
int Transaction::query(const QString &sql, const Arguments &args, const Start &start, const Row &row)
{
    int rows = 0;
    const SqlError error = use(sql, args, [&](Statement &statement) -> SqlError {
        bool more = statement.next();
        // A statement that fails at its first step is reported here, before start is called.
        if (!more)
            if (const SqlError failed = statement.finish())
                return failed;
        QList<Column> columns = statement.columns();
        start(columns);
        // One buffer serves all rows. The pointer given to row is good only during that call, and
        // the next row overwrites the values.
        QVarLengthArray<Value, 64> values(columns.size());
        for (; more; more = statement.next()) {
            for (int i = 0; i < values.size(); ++i)
                values[i] = statement.value(i, columns[i].type);
            row(values.data());
            ++rows;
        }
        return statement.finish();
    });
    return answer(error, rows);
}

// With no connection there is nothing to commit, which counts as success; exec() would answer
// NotConnected. rollback() does the same.
int Transaction::commit() { return answer(connection_ ? connection_->commit() : SqlError()); }

int Transaction::rollback() { return answer(connection_ ? connection_->rollback() : SqlError()); }

Transaction::TableKey Transaction::keyof(const QString &table)
{
    TableKey key;
    QList<SqlColumn> columns;
    if (answer(connection_ ? connection_->readcolumns(table.toLower(), columns) : notconnected()) != 0)
        return key;
    // key is the place of a column within the primary key, 0 for columns outside it. Places 2, 0,
    // 1 for a, b, c give the key c, a.
    columns.removeIf([](const SqlColumn &column) { return column.key == 0; });
    std::sort(columns.begin(), columns.end(), [](const SqlColumn &a, const SqlColumn &b) { return a.key < b.key; });
    for (const SqlColumn &column : columns)
        key.columns.append(column.name);
    // Only a key of one Long column can be counted up by newkey().
    key.generated = columns.size() == 1 && columns.first().type.kind == ColType::Long;
    return key;
}

QStringList Transaction::parameters(const QString &sql)
{
    return sqltext(sql, {}, [](const QString &) { return QList<SqlColumn>(); }).names;
}

// Returns 0 on failure, with the reason in the fields.
qint64 Transaction::newkey(const QString &table)
{
    // For each file and table, and longer than a connection: no number comes twice.
    static QHash<QString, qint64> handedout;

    const TableKey key = keyof(table);
    if (sqlcode != 0)
        return 0;
    if (!key.generated) {
        answer(refusal(u"table '%1' has no key that could be generated"_s.arg(table)));
        return 0;
    }
    // From here on no other program can draw the same number and store it first.
    if (exec(u"begin"_s) != 0)
        return 0;
    const QString column = key.columns.first();
    qint64 highest = 0, stored = 0;
    if (read(u"select max(%1) from %2"_s.arg(column, table), {}, {&highest}))
        return 0;
    // The sequence may stand above the highest stored key when rows were deleted. A table without
    // an entry there gives sqlcode 100 but no error, and stored stays 0.
    if (connection_->keepssequence(table, column) &&
        read(u"select seq from sqlite_sequence where lower(name) = ?"_s, {table.toLower()}, {&stored}))
        return 0;
    qint64 &last = handedout[connection_->file() + u'\n' + table.toLower()];
    // With 7 the highest key, 9 in the sequence and nothing handed out yet, this gives 10; a
    // second call before anything is stored gives 11.
    last = std::max({last, highest, stored}) + 1;
    // Clears the 100 that a missing sequence entry may have left.
    answer({});
    return last;
}
