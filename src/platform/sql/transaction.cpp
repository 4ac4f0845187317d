/*
 * Passes statements to the one open connection and leaves the outcome in the sql fields, which
 * answer() sets together. exec(), read() and query() hand use() a function that gets the prepared
 * Statement and drives it; opening, committing and rolling back go to the connection directly.
 * sqlcode is 0 after success, -1 after an error and 100 when read() finds no row. Without a
 * connection, statements report an error, while commit and rollback succeed.
 */
#include "platform/sql/transaction.h"

#include "platform/sql/connection.h"
#include "platform/sql/remote.h"
#include "platform/sql/upgradesql.h"

#include <QVarLengthArray>

#include <numeric>

using namespace Qt::StringLiterals;

Transaction::Transaction() = default;
Transaction::~Transaction() = default;

SqlError Transaction::answer(const SqlError &error, int rows)
{
    sqlcode = error ? -1 : 0;
    sqldbcode = error.code;
    sqlerrtext = error.text;
    sqlnrows = rows;
    return error;
}

SqlError Transaction::notconnected() { return {NotConnected, u"还没有打开数据文件！"_s}; }

SqlError Transaction::use(const QString &sql, const Arguments &args, const std::function<SqlError(Statement &)> &run)
{
    return connection_ ? connection_->use(sql, args, run) : notconnected();
}

int Transaction::open(const std::function<SqlError(Connection &)> &open)
{
    // The old connection goes first, so after a failure nothing is open, not even what was open
    // before. The answer() at the end replaces the success that disconnect() has noted.
    disconnect();
    connection_ = std::make_unique<Connection>();
    const SqlError error = open(*connection_);
    if (error)
        connection_.reset();
    answer(error);
    return sqlcode;
}

int Transaction::connect(const QString &file)
{
    return open([&](Connection &connection) { return connection.open(file); });
}

int Transaction::reclaim(const QString &file)
{
    return open([&](Connection &connection) {
        // Only a file that reports Lent is taken back. One that is not lent is simply opened, as
        // by connect().
        const SqlError error = connection.open(file);
        return error.code == Lent ? connection.reclaim() : error;
    });
}

int Transaction::connect(const ServerAddress &server)
{
    return open([&](Connection &connection) { return connection.open(server); });
}

int Transaction::check(const std::function<void(const QString &)> &later)
{
    answer(connection_ ? connection_->check(later) : notconnected());
    return sqlcode;
}

int Transaction::disconnect()
{
    connection_.reset();
    answer({});
    return sqlcode;
}

bool Transaction::isconnected() const { return connection_ != nullptr; }

bool Transaction::ischanging() const { return connection_ && connection_->ischanging(); }

QString Transaction::file() const { return connection_ ? connection_->file() : QString(); }

quint32 Transaction::version() const { return connection_ ? connection_->version() : 0; }

QString Transaction::digest(const QString &select) const
{
    return connection_ ? connection_->digest(select) : QString();
}

SqlError Transaction::exec(const QString &sql, const Arguments &args)
{
    int rows = 0;
    const SqlError error = use(sql, args, [&](Statement &statement) { return statement.change(rows); });
    return answer(error, rows);
}

SqlError Transaction::execall(const QList<Change> &changes, QList<int> *touched)
{
    QList<int> rows;
    const SqlError error = connection_ ? connection_->change(changes, rows) : notconnected();
    if (touched)
        *touched = rows;
    return answer(error, std::accumulate(rows.begin(), rows.end(), 0));
}

SqlError Transaction::immediate(const QString &text) { return exec(text); }

SqlError Transaction::upgrade(const QString &text)
{
    if (!connection_)
        return answer(notconnected());
    if (rollsback(text))
        return answer(notinupgrade());
    // The limits hold for this one exec(). They are lifted whether it succeeds or not, or later
    // statements would run under them too.
    connection_->confine(true);
    const SqlError error = exec(upgradesql(text));
    connection_->confine(false);
    return error;
}

SqlError Transaction::read(const QString &sql, const Arguments &args, const QList<Target> &targets, bool *found)
{
    QList<Value> values;
    int rows = 0;
    const SqlError error = use(sql, args, [&](Statement &statement) -> SqlError {
        // Steps once more after the first row, only to see whether there is a second: rows ends as
        // 0, 1 or 2, and the values come from the first row alone.
        while (statement.next() && ++rows == 1) {
            const QList<Column> columns = statement.columns();
            for (int i = 0; i < columns.size(); ++i)
                values.append(statement.value(i, columns[i].type));
        }
        // Finishing comes before the checks, so a failed reading is reported as such and not as a
        // wrong number of rows.
        if (const SqlError failed = statement.finish())
            return failed;
        if (rows > 1)
            return refusal(u"查询的结果多于一行！"_s);
        if (rows == 1 && values.size() != targets.size())
            return refusal(u"%1 columns, but %2 targets"_s.arg(values.size()).arg(targets.size()));
        return {};
    });
    // No row is not an error: the returned SqlError is empty, and only sqlcode tells, with 100.
    if (!answer(error, error ? 0 : rows) && rows == 0)
        sqlcode = 100;
    if (found)
        *found = sqlcode == 0;
    // Targets are written only after a complete success; otherwise the caller's variables keep
    // their values.
    for (int i = 0; sqlcode == 0 && i < targets.size(); ++i)
        targets[i].store(values[i]);
    return error;
}

SqlError Transaction::readrows(const QString &sql, const Arguments &args, const Row &row)
{
    const auto asdeclared = [](QList<Column> &) {};
    return query(sql, args, asdeclared, row);
}

SqlError Transaction::query(const QString &sql, const Arguments &args, const Start &start, const Row &row)
{
    int rows = 0;
    const SqlError error = use(sql, args, [&](Statement &statement) -> SqlError {
        // The first step comes before columns(), because a statement that fails at once must not
        // reach start(), and because SQLite may prepare it anew in that step if the schema has
        // changed.
        bool more = statement.next();
        if (!more)
            if (const SqlError failed = statement.finish())
                return failed;
        QList<Column> columns = statement.columns();
        // Called even if there are no rows. It may change the types in columns, and value() then
        // converts to those.
        start(columns);
        QVarLengthArray<Value, 64> values(columns.size());
        for (; more; more = statement.next()) {
            for (int i = 0; i < values.size(); ++i)
                values[i] = statement.value(i, columns[i].type);
            // The same buffer serves all rows, so the function must copy what it wants to keep.
            row(values.data());
            ++rows;
        }
        return statement.finish();
    });
    return answer(error, rows);
}

SqlError Transaction::commit() { return answer(connection_ ? connection_->commit() : SqlError()); }

int Transaction::rollback()
{
    answer(connection_ ? connection_->rollback() : SqlError());
    return sqlcode;
}

Reading<Transaction::TableKey> Transaction::keyof(const QString &table)
{
    QList<SqlColumn> columns;
    if (const SqlError failed =
            answer(connection_ ? connection_->readcolumns(table.toLower(), columns) : notconnected()))
        return failed;
    TableKey key;
    columns.removeIf([](const SqlColumn &column) { return column.key == 0; });
    // The columns come in the order of the key, not of the table: for "primary key (b, a)" the
    // result is b, a.
    std::sort(columns.begin(), columns.end(), [](const SqlColumn &a, const SqlColumn &b) { return a.key < b.key; });
    for (const SqlColumn &column : columns)
        key.columns.append(column.name);
    key.generated = columns.size() == 1 && columns.first().type.kind == ColType::Long;
    return key;
}

QStringList Transaction::parameters(const QString &sql)
{
    // The names depend on the text alone, so neither arguments nor columns are needed.
    return sqltext(sql, {}, [](const QString &) { return QList<SqlColumn>(); }).names;
}

Reading<qint64> Transaction::newkey(const QString &table)
{
    // By file and table. Outlives the connection, so that no key is handed out twice.
    static QHash<QString, qint64> handedout;

    const Reading<TableKey> key = keyof(table);
    if (key.failed())
        return key.error();
    if (!key->generated)
        return answer(refusal(u"table '%1' has no key that could be generated"_s.arg(table)));
    // From here on no other program can take the same key and store it first.
    if (const SqlError failed = exec(u"begin"_s))
        return failed;
    const QString column = key->columns.first();
    const Reading<qint64> highest = readone<qint64>(u"select max(%1) from %2"_s.arg(column, table));
    if (highest.failed())
        return highest;
    qint64 stored = 0;
    if (connection_->keepssequence(table, column)) // earlier loans may have left a second counter, in lower case
        if (const SqlError failed =
                read(u"select max(seq) from sqlite_sequence where lower(name) = ?"_s, {table.toLower()}, {&stored}))
            return failed;
    qint64 &last = handedout[connection_->file() + u'\n' + table.toLower()];
    // One above all that is known: if 7 was handed out but not stored, the table ends at 5 and the
    // sequence at 6, the result is 8.
    last = std::max({last, *highest, stored}) + 1;
    // Clears what the reads above have left in the fields. The transaction is still open, and the
    // caller has to end it.
    answer({});
    return last;
}
