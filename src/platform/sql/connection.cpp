#include "platform/sql/connection.h"

#include "platform/sql/remote.h"
#include "platform/sql/sqlfunctions.h"

#include <QFileInfo>

#include <sqlite3.h>

using namespace Qt::StringLiterals;

namespace
{
constexpr int patience = 5000; // milliseconds to wait for a file that another process has locked

// A company that nobody has open is a single file: a write-ahead log would leave two more after a crash, and fails on
// shared folders. "extra" also syncs the removal of the journal, so that no power failure undoes a commit. Changed
// pages stay in memory until the commit, since writing them early would lock out all readers. Switching from "persist"
// to "delete" removes a leftover journal that no recovery needs.
constexpr char settings[] = "pragma journal_mode = persist;"
                            "pragma journal_mode = delete;"
                            "pragma synchronous = extra;"
                            "pragma cache_spill = off;"
                            "pragma cache_size = -65536;"
                            "pragma temp_store = memory;";

// Up to this size the user waits while the file is checked.
constexpr qint64 checkedsize = 100 << 20;

// Whether an action reaches beyond the company file. VACUUM is not reported, but the ATTACH that it runs is. ALTER
// TABLE runs pragmas of its own, so only those written in the text are refused.
bool reachesout(int action, const char *second, bool intext)
{
    switch (action) {
    case SQLITE_ATTACH:
    case SQLITE_DETACH:
    case SQLITE_SAVEPOINT:
        return true;
    case SQLITE_PRAGMA:
        return intext;
    case SQLITE_FUNCTION: // these two bring foreign code into the program
        return qstricmp(second, "load_extension") == 0 || qstricmp(second, "fts3_tokenizer") == 0;
    }
    return false;
}

QString withlists(const QString &sql, const Arguments &args)
{
    QString key = sql;
    for (qsizetype i = 0; i < args.size(); ++i)
        if (args[i].islist())
            key += u"\n%1:%2"_s.arg(i).arg(args[i].list().size());
    return key;
}

// Whether the statement asks what tables and columns there are.
bool readscatalogue(const Statement::Traits &traits)
{
    return !traits.changesschema && std::ranges::any_of(traits.tables, [](const QString &table) {
        return table.startsWith(u"pragma_") || (table.startsWith(u"sqlite_") && table != u"sqlite_sequence");
    });
}
}

// What the database reports while it prepares a statement.
struct Connection::Watch {
    Statement::Traits traits;
    QList<std::pair<QString, QString>> columns; // tables and columns read, in lower case
};

Connection::Connection() = default;

Connection::~Connection()
{
    statements_.clear();
    rollback();
    sqlite3_close(database_);
}

SqlError Connection::open(const QString &file)
{
    const QFileInfo info(file);
    if (file.isEmpty())
        return refusal(u"没有指定数据文件！"_s);
    if (!info.isFile())
        return refusal(u"数据文件不存在！"_s);
    if (info.size() == 0)
        return refusal(u"数据文件是空的！"_s);

    file_ = info.canonicalFilePath(); // absolute, so that it is never taken for a URI
    const SqlError error = opendatabase(file_);
    return error ? error : lent();
}

SqlError Connection::opendatabase(const QString &name)
{
    if (sqlite3_open_v2(name.toUtf8(), &database_, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr) != SQLITE_OK)
        return lasterror(database_);
    sqlite3_busy_timeout(database_, patience);
    sqlite3_set_authorizer(database_, watch, this);
    addsqlfunctions(database_);
    if (const SqlError error = execute(settings))
        return error;
    // The first read of the schema also compares the file's size with what it should be.
    return execute("select name from sqlite_schema");
}

// Looks for the mark of a lent file in the schema as last read, which costs next to nothing. Once seen, the mark is
// final: the company returns in a new file, while this connection still has the old one open.
SqlError Connection::lent()
{
    if (lent_ || remote_ ||
        sqlite3_table_column_metadata(database_, "main", "t_lent", nullptr, nullptr, nullptr, nullptr, nullptr,
                                      nullptr) != SQLITE_OK)
        return lent_;
    QString host, saved;
    const SqlError error = perform(u"select host, saved from t_lent"_s, {}, [&](Statement &statement) {
        while (statement.next())
            host = statement.value(0, {}).text(), saved = statement.value(1, {}).text();
        return statement.finish();
    });
    if (error)
        return error;
    return lent_ = {Transaction::Lent, u"数据文件已交给 %1 上的网络服务，这里只有 %2 以前的数据。"_s.arg(host, saved)};
}

SqlError Connection::reclaim()
{
    lent_ = {};
    forget();
    const SqlError error = execute("begin immediate; drop table t_lent");
    return error ? error : commitwork(database_);
}

SqlError Connection::open(const ServerAddress &server)
{
    remote_ = std::make_unique<Remote>();
    const SqlError error = remote_->open(server);
    file_ = remote_->file();
    return error ? error : opencopy();
}

SqlError Connection::opencopy()
{
    forget();
    sqlite3_close_v2(std::exchange(database_, nullptr)); // a statement that is being read may outlast it
    SqlError error = opendatabase(u":memory:"_s);
    if (!error) {
        sqlite3_limit(database_, SQLITE_LIMIT_ATTACHED, 0); // so that the schema from the server opens no file here
        error = execute(remote_->schema());
    }
    session_ = error ? 0 : remote_->session();
    return error;
}

SqlError Connection::check(const std::function<void(const QString &)> &later)
{
    if (remote_) // the keeper has checked the file before lending it
        return {};
    if (QFileInfo(file_).size() <= checkedsize)
        return checkfile(file_);
    search_ = std::make_unique<FileCheck>(file_, [this, later](const SqlError &damage) {
        damage_ = damage;
        if (later)
            later(damage.text);
    });
    return {};
}

SqlError Connection::use(const QString &sql, const Arguments &args, const Run &run)
{
    SqlError error = lent_;
    if (remote_ && !working_) {
        error = remote_->revive();
        if (!error && session_ != remote_->session())
            error = opencopy();
    }
    if (!error)
        error = perform(sql, args, run);
    return error || working_ ? error : lent();
}

SqlError Connection::perform(const QString &sql, const Arguments &args, const Run &run)
{
    // The statement leaves the cache while it runs, since `run` may execute the same text.
    const QString key = withlists(sql, args);
    std::unique_ptr<Statement> statement(statements_.take(key));
    if (!statement)
        if (const SqlError error = prepare(sql, args, statement))
            return error;
    if (!statement) // blank
        return {};

    SqlError error = statement->bind(args);
    if (error)
        return error;
    const Statement::Traits traits = statement->traits();
    const bool first = traits.changesfile && !working_;
    if (!traits.control.isEmpty())
        error = control(traits.control);
    else if (traits.changesfile)
        error = begin();
    if (!error && traits.control.isEmpty()) {
        error = run(*statement);
        if (error && first)
            rollback();
    }

    if (traits.changesschema)
        forget();
    else
        statements_.insert(key, statement.release());
    return error || traits.rest.isEmpty() ? error : perform(traits.rest, {}, run);
}

SqlError Connection::change(const QList<Transaction::Change> &changes, QList<int> &touched)
{
    const bool first = !working_;
    QList<ServerLink::Command> commands; // for a server, sent together once all are prepared
    SqlError error;
    for (const auto &[sql, args] : changes) {
        int rows = 0;
        error = use(sql, args, [&](Statement &statement) -> SqlError {
            if (!remote_ || !working_)
                return statement.change(rows);
            commands.append(static_cast<RemoteStatement &>(statement).command());
            return {};
        });
        if (error)
            break;
        if (commands.isEmpty())
            touched.append(rows);
    }
    if (commands.isEmpty())
        return error;

    for (const ServerResult &result : remote_->run(commands)) {
        if (result.error()) {
            error = result.error();
            break;
        }
        touched.append(result.changed());
    }
    if (first && touched.isEmpty())
        rollback();
    return error;
}

SqlError Connection::prepare(const QString &sql, const Arguments &args, std::unique_ptr<Statement> &statement)
{
    SqlError unknown; // why columns could not be read; without their types wrong values would be stored
    const auto columnsof = [&](const QString &table) {
        QList<SqlColumn> columns;
        if (!unknown)
            unknown = readcolumns(table, columns);
        return columns;
    };
    SqlText text = sqltext(sql, args, columnsof);
    Watch seen;
    watch_ = &seen;
    sqlite3_stmt *handle = nullptr;
    const char *rest = nullptr;
    const int result =
        sqlite3_prepare_v3(database_, text.text, int(text.text.size()), SQLITE_PREPARE_PERSISTENT, &handle, &rest);
    watch_ = nullptr;
    if (result != SQLITE_OK)
        return lasterror(database_);
    if (!handle)
        return {};

    seen.traits.rest = QString::fromUtf8(rest).trimmed();
    // The first use of pragma_table_info is wrongly reported as a change.
    if (sqlite3_stmt_readonly(handle))
        seen.traits.changesfile = seen.traits.changesschema = false;
    for (SqlVariable &variable : text.variables)
        if (!variable.stored && !variable.column.isEmpty())
            variable.type = comparedtype(variable, seen, columnsof);
    if (!remote_ || readscatalogue(seen.traits))
        statement = std::make_unique<Statement>(handle, text, seen.traits);
    else
        statement = std::make_unique<RemoteStatement>(handle, text, seen.traits, *remote_);
    if (remote_ && seen.traits.changesfile && seen.traits.changesschema)
        return refusal(u"网络方式下不能修改数据文件的结构！"_s);
    return unknown;
}

int Connection::watch(void *connection, int action, const char *first, const char *second, const char *schema,
                      const char *)
{
    const auto &self = *static_cast<Connection *>(connection);
    Watch *const seen = self.watch_;
    if (self.confined_ && reachesout(action, second, seen))
        return SQLITE_DENY;
    if (!seen)
        return SQLITE_OK;
    switch (action) {
    case SQLITE_READ: {
        const QString table = QString::fromUtf8(first).toLower();
        seen->columns.append({table, QString::fromUtf8(second).toLower()});
        if (!seen->traits.tables.contains(table))
            seen->traits.tables.append(table);
        break;
    }
    case SQLITE_ALTER_TABLE:
        seen->traits.changesschema = true;
        break;
    case SQLITE_INSERT:
    case SQLITE_UPDATE:
    case SQLITE_DELETE:
        seen->traits.changesschema |= qstrncmp(first, "sqlite_", 7) == 0;
        seen->traits.changesfile |= qstrcmp(schema, "temp") != 0;
        break;
    case SQLITE_TRANSACTION:
        seen->traits.control = QString::fromUtf8(first);
        break;
    }
    return SQLITE_OK;
}

// The type of the column that a parameter is compared with. If the statement reads columns of that name with different
// types, the table name written before the column decides; without one, the type is Any.
ColType Connection::comparedtype(const SqlVariable &variable, const Watch &seen, const SqlColumnsOf &columnsof)
{
    std::optional<ColType> type;
    for (const auto &[table, column] : seen.columns) {
        if (column != variable.column)
            continue;
        const QList<SqlColumn> columns = columnsof(table);
        const auto found =
            std::find_if(columns.begin(), columns.end(), [&](const SqlColumn &c) { return c.name == variable.column; });
        if (found == columns.end())
            continue;
        if (table == variable.table)
            return found->type;
        type = type.value_or(found->type) == found->type ? found->type : ColType{ColType::Any};
    }
    return type.value_or(ColType{ColType::Any});
}

SqlError Connection::begin()
{
    if (damage_)
        return damage_;
    // A full disk makes the database roll back by itself; going on would commit a document without its beginning.
    if (working_)
        return sqlite3_get_autocommit(database_) ? undone() : SqlError();
    SqlError error = remote_ ? remote_->begin() : SqlError();
    // Takes the write lock at once, since upgrading a read lock later could fail without waiting. The SELECT notices
    // tables that another program has created since the last read.
    if (!error)
        error = execute("begin immediate; select 1 from sqlite_schema limit 0");
    if (!error)
        error = lent();
    if (error)
        rollback();
    working_ = !error;
    return error;
}

SqlError Connection::commit()
{
    if (!working_)
        return {};
    SqlError error = begin();
    if (!error && remote_)
        error = remote_->commit();
    if (!error)
        error = commitwork(database_);
    working_ = bool(error);
    return error;
}

SqlError Connection::rollback()
{
    working_ = false;
    if (remote_)
        remote_->rollback();
    if (!database_ || sqlite3_get_autocommit(database_))
        return {};
    forget(); // tables may have been created or dropped
    return execute("rollback");
}

quint32 Connection::version()
{
    if (remote_)
        return remote_->version();
    quint32 version = 0;
    execute("pragma schema_version"); // notices what other programs have stored
    sqlite3_file_control(database_, "main", SQLITE_FCNTL_DATA_VERSION, &version);
    return version;
}

QString Connection::digest(const QString &select)
{
    if (!remote_)
        return {};
    QString digest;
    const SqlError failed = use(select, {}, [&](Statement &statement) -> SqlError {
        const auto *sent = dynamic_cast<RemoteStatement *>(&statement);
        if (!sent)
            return {};
        const ServerResult result = remote_->run(ServerLink::Command{
            "select md5(string_agg(line::text, e'\\n')) from (" + sent->command().sql + ") as line"});
        if (!result.error())
            digest = result.text();
        return result.error();
    });
    return failed ? QString() : digest; // reading the rows then reports the error
}

void Connection::confine(bool on)
{
    confined_ = on;
    statements_.clear(); // they were authorized when they were prepared
}

SqlError Connection::control(const QString &command)
{
    if (confined_)
        return {};
    return command == u"BEGIN" ? begin() : command == u"COMMIT" ? commit() : rollback();
}

SqlError Connection::execute(const char *sql)
{
    return sqlite3_exec(database_, sql, nullptr, nullptr, nullptr) == SQLITE_OK ? SqlError() : lasterror(database_);
}

void Connection::forget()
{
    statements_.clear();
    tables_.clear();
}

SqlError Connection::readcolumns(const QString &table, QList<SqlColumn> &columns)
{
    columns = tables_.value(table);
    if (tables_.contains(table))
        return {};
    const SqlError error =
        perform(u"select lower(name), type, pk from pragma_table_info(?)"_s, {table}, [&](Statement &statement) {
            while (statement.next())
                columns.append(
                    {.name = statement.value(0, {}).text(),
                     .type = ColType::fromtext(statement.value(1, {}).text()).value_or(ColType{ColType::Any}),
                     .key = statement.value(2, {}).whole()});
            return statement.finish();
        });
    if (!error)
        tables_.insert(table, columns);
    return error;
}

bool Connection::keepssequence(const QString &table, const QString &column) const
{
    int automatic = 0;
    sqlite3_table_column_metadata(database_, nullptr, table.toUtf8(), column.toUtf8(), nullptr, nullptr, nullptr,
                                  nullptr, &automatic);
    return automatic;
}
