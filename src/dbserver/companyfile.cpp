/*
 * Wraps one SQLite connection to a company file: runs SQL on it, reads the layout of its tables,
 * and keeps the loan records in t_lent and t_returned. The helpers build on each other: rows()
 * goes through prepare() and step(), and the schema and loan methods go through rows(). A failed
 * open, prepare, step or execute leaves as a thrown Failure. Since all calls share the connection,
 * a transaction begun with execute() covers whatever follows until commit().
 */
#include "dbserver/companyfile.h"

#include "dbserver/failure.h"
#include "platform/sql/sqlfunctions.h"

#include <QSysInfo>

#include <sqlite3.h>

using namespace Qt::StringLiterals;

// Doubling an inner quote keeps it part of the name: A"B becomes "a""b".
QString quotedname(const QString &name) { return u'"' + name.toLower().replace(u'"', u"\"\""_s) + u'"'; }

QString quotednames(const QStringList &names)
{
    QStringList quoted;
    for (const QString &name : names)
        quoted.append(quotedname(name));
    return quoted.join(u", ");
}

QString CompanyFile::Table::columnlist() const
{
    QStringList names;
    for (const Column &column : columns)
        names.append(column.name);
    return quotednames(names);
}

CompanyFile::CompanyFile(const QString &path) : database_(nullptr, sqlite3_close)
{
    sqlite3 *database = nullptr;
    const int result = sqlite3_open_v2(path.toUtf8(), &database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr);
    // SQLite can hand out a handle even when opening fails, so it gets its owner before the check:
    // lasterror() still needs it, and the throw then closes it.
    database_.reset(database);
    if (result != SQLITE_OK)
        must(lasterror(database));
    // A lock held by another program is waited for up to 5 s before the statement fails.
    sqlite3_busy_timeout(database, 5000);
    sqlite3_limit(database, SQLITE_LIMIT_ATTACHED, 0); // so that SQL from a schema can reach no other file
    addsqlfunctions(database);
    // A negative cache size counts KiB, so this is 64 MiB.
    execute(u"pragma synchronous = extra; pragma cache_size = -65536; pragma temp_store = memory"_s);
}

void CompanyFile::execute(const QString &sql)
{
    if (sqlite3_exec(database_.get(), sql.toUtf8(), nullptr, nullptr, nullptr) != SQLITE_OK)
        must(lasterror(database_.get()));
}

void CompanyFile::commit() { must(commitwork(database_.get())); }

// Compiles just the first statement in `sql`; a list of statements needs execute().
CompanyFile::Prepared CompanyFile::prepare(const QString &sql)
{
    sqlite3_stmt *statement = nullptr;
    if (sqlite3_prepare_v2(database_.get(), sql.toUtf8(), -1, &statement, nullptr) != SQLITE_OK)
        must(lasterror(database_.get()));
    return {statement, sqlite3_finalize};
}

bool CompanyFile::step(const Prepared &statement)
{
    const int result = sqlite3_step(statement.get());
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        must(lasterror(database_.get()));
    return result == SQLITE_ROW;
}

// Also runs inserts, which give no rows. A null `argument` binds nothing, an empty one binds empty
// text. NULL cells come back as null strings.
QList<QStringList> CompanyFile::rows(const QString &sql, const QString &argument)
{
    const Prepared statement = prepare(sql);
    if (!argument.isNull())
        sqlite3_bind_text(statement.get(), 1, argument.toUtf8(), -1, SQLITE_TRANSIENT);
    QList<QStringList> rows;
    while (step(statement)) {
        QStringList &row = rows.emplace_back();
        for (int i = 0; i < sqlite3_column_count(statement.get()); ++i)
            row.append(QString::fromUtf8(reinterpret_cast<const char *>(sqlite3_column_text(statement.get(), i))));
    }
    return rows;
}

QList<CompanyFile::Table> CompanyFile::tables()
{
    QList<Table> tables;
    // Described by hand, because the query below skips SQLite's own tables. It exists only once a
    // table with AUTOINCREMENT has been created.
    if (has(u"sqlite_sequence"_s))
        tables.append({u"sqlite_sequence"_s, {{u"name"_s, {}, {}}, {u"seq"_s, {ColType::Long}, {}}}, {u"name"_s}});
    for (const QStringList &row : rows(u"select lower(name), name from sqlite_schema"
                                       " where type = 'table' and name not glob 'sqlite_*' order by rowid"_s))
        tables.append(table(row[0], row[1]));
    return tables;
}

CompanyFile::Table CompanyFile::table(const QString &name, const QString &written)
{
    Table table{name, {}, {}};
    // Unlike table_info, table_xinfo also lists hidden and generated columns, so that the check
    // below can refuse them.
    for (const QStringList &row :
         rows(u"select lower(name), type, dflt_value, \"notnull\", hidden from pragma_table_xinfo(?)"_s, name)) {
        const char *collation = nullptr;
        int counted = 0;
        sqlite3_table_column_metadata(database_.get(), "main", name.toUtf8(), row[0].toUtf8(), nullptr, &collation,
                                      nullptr, nullptr, &counted);
        const std::optional<ColType> type = ColType::fromtext(row[1]);
        const bool nocase = qstricmp(collation, "nocase") == 0;
        if (!type || type->kind == ColType::Any || row[4] != u"0" || (!nocase && qstricmp(collation, "binary") != 0))
            throw Failure{u"网络方式不支持 %1.%2 的类型！"_s.arg(name, row[0])};
        table.columns.append({row[0], *type, row[2], row[3] == u"1", nocase});
        // Set for an AUTOINCREMENT column. The counter keeps the schema's capitals: Orders has the
        // name "orders" but the counter "Orders".
        if (counted)
            table.counter = written;
    }
    // pk is the column's place in the key, from 1, so primary key (b, a) gives b, a whatever the
    // column order.
    const QList<QStringList> key =
        rows(u"select lower(name), lower(type) from pragma_table_info(?) where pk order by pk"_s, name);
    for (const QStringList &column : key)
        table.key.append(column[0]);
    // SQLite fills in a missing key only where a single column declared INTEGER stands for the
    // rowid; INT does not.
    table.generated = key.size() == 1 && key[0][1] == u"integer";
    return table;
}

bool CompanyFile::has(const QString &table)
{
    return !rows(u"select 1 from sqlite_schema where name = ?"_s, table).isEmpty();
}

void CompanyFile::mark(const QString &token, int writing, const QString &saved)
{
    execute(u"create table t_lent (token char(40), host char(100), saved char(20), writing integer)"_s);
    // The host name is bound because it may contain a quote.
    rows(u"insert into t_lent values ('%1', ?, '%2', %3)"_s.arg(token, saved).arg(writing),
         QSysInfo::machineHostName());
}

bool CompanyFile::ismarked(const QString &token, int writing)
{
    const QStringList mark = has(u"t_lent"_s) ? rows(u"select * from t_lent"_s).value(0) : QStringList();
    // A refresh replaces the file before it rewrites the note, so a crash between them leaves the
    // file at 4 and the note at 3, which still match. A file at 2 is an older copy and fails.
    return mark.value(0) == token && mark.value(3).toInt() >= writing;
}

void CompanyFile::endloan(const QString &token)
{
    // Works on a marked file and on a newly built one that never had t_lent. Within an open
    // transaction the caller has to commit.
    execute(u"drop table if exists t_lent; create table if not exists t_returned (token char(40))"_s);
    rows(u"insert into t_returned values (?)"_s, token);
}

QStringList CompanyFile::endedloans()
{
    QStringList tokens;
    if (has(u"t_returned"_s))
        for (const QStringList &row : rows(u"select token from t_returned"_s))
            tokens += row;
    return tokens;
}
