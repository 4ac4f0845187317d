/*
 * Rebuilds a company file's SQLite database on a PostgreSQL server, inside one transaction. load()
 * first turns the file's schema into text, which also refuses what cannot be carried over, then
 * lays the foundation and takes each table through loadtable(): create, copy the rows, and only
 * then add keys and triggers. Indexes and views follow from their own SQL, and the desks' rights
 * come last. The schema text is kept in keeper.state, from which unload() recreates the file.
 */
#include "dbserver/transfer.h"

#include "dbserver/companyfile.h"
#include "dbserver/failure.h"
#include "platform/sql/sqltext.h"

#include <QRegularExpression>

#include <sqlite3.h>

using namespace Qt::StringLiterals;
using Table = CompanyFile::Table;

namespace
{
// What the server has in addition to the company. The one row of keeper.state is the lock that
// writers take: `writer` is the transaction of the last one, null until a desk has written.
// `lineage` has the tokens of this loan and of the file's finished ones.
// Dates are stored as texts here too, so the date functions take texts.
constexpr char foundation[] = R"(
    create extension citext;
    create schema keeper;
    create table keeper.state (writer xid8, closed boolean not null, token text, file text, schema text,
                               lineage text);
    create function date(text) returns text immutable
        return case when substr($1, 5, 1) = '-' then substr($1, 1, 10) end;
    create function dateformat(text, text) returns text immutable
        return replace(replace(replace($2, 'yyyy', substr(date($1), 1, 4)), 'mm', substr($1, 6, 2)),
                       'dd', substr($1, 9, 2));
    create function naturalorder(text) returns text immutable strict language plpgsql as $$
        declare
            rest text = lower($1);
            key text = '';
            digits int;
            others int;
        begin
            loop
                digits = length(rest) - length(ltrim(rest, '0123456789'));
                if digits > 0 and left(rest, 1) <> '0' then
                    key = key || (10 + digits); -- a longer number is greater
                end if;
                others = strpos(translate(substr(rest, digits + 1), '123456789', '000000000'), '0') - 1;
                if others < 0 then
                    return key || rest;
                end if;
                key = key || left(rest, digits + others);
                rest = substr(rest, digits + others + 1);
            end loop;
        end $$;)";

constexpr char rights[] = R"(
    revoke all on database company from public;
    grant connect, temporary on database company to desk;
    grant select, insert, update, delete on all tables in schema public to desk;
    grant usage on schema keeper to desk;
    grant select, update (writer) on keeper.state to desk;)";

QString servertype(const CompanyFile::Column &column)
{
    if (column.type.kind == ColType::Long)
        return u"bigint"_s;
    if (column.type.isnumeric())
        return u"numeric(38,%1)"_s.arg(column.type.places());
    return column.nocase ? u"citext"_s : u"text"_s;
}

QString creation(const Table &table)
{
    QStringList columns;
    for (const CompanyFile::Column &column : table.columns)
        columns.append(quotedname(column.name) + u' ' + servertype(column) +
                       (column.required ? u" not null"_s : u""_s) +
                       (column.initial.isEmpty() ? u""_s : u" default "_s + column.initial));
    return u"create table %1 (%2)"_s.arg(quotedname(table.name), columns.join(u", "));
}

QString literal(QString text) { return u'\'' + text.replace(u'\'', u"''"_s) + u'\''; }

// `moment` still has a %1 for the table's name. Trigger names need to differ only within a table,
// but the functions share one schema, so theirs include the table's name.
QString trigger(const Table &table, const QString &name, const QString &moment, const QString &body)
{
    const QString function = u"keeper."_s + quotedname(name + u' ' + table.name);
    return uR"(
        create function %1() returns trigger language plpgsql as %2;
        create trigger %3 %4 execute function %1())"_s.arg(function, literal(body), name,
                                                           moment.arg(quotedname(table.name)));
}

// Gives a row without a key the highest key + 1. No other desk can take the same: only one writes at a time.
QString keytrigger(const Table &table)
{
    // greatest() skips nulls, so a missing counter, or one without a row yet, leaves the table's
    // own maximum. With 7 as the highest key and a counter of 9 the new row gets 10; an empty
    // table without a counter starts at 1.
    const QString highest = table.counter.isEmpty()
        ? u"null"_s
        : u"(select seq from sqlite_sequence where name = %1)"_s.arg(literal(table.counter));
    const QString body = uR"(
        begin
            if new.%2 is null then
                new.%2 = coalesce(greatest((select max(%2) from %1), %3), 0) + 1;
            end if;
            return new;
        end)"_s;
    return trigger(table, u"key"_s, u"before insert on %1 for each row"_s,
                   body.arg(quotedname(table.name), quotedname(table.key[0]), highest));
}

// Stores the highest key of deleted rows, so that it is not used again. Not on inserts: each update leaves a dead
// version of the counter for the next to step over, and a full stock-taking inserts thousands of rows one by one.
QString counttrigger(const Table &table)
{
    // Without `having`, a delete that hits no row would still yield one, with a null maximum.
    // greatest() keeps the counter from falling: at 6, deleting keys 3 and 8 raises it to 8, and
    // deleting 2 later leaves it there.
    const QString body = uR"(
        begin
            insert into sqlite_sequence select %1, max(%2) from gone having count(*) > 0
            on conflict (name) do update set seq = greatest(sqlite_sequence.seq, excluded.seq);
            return null;
        end)"_s;
    return trigger(table, u"count"_s, u"after delete on %1 referencing old table as gone for each statement"_s,
                   body.arg(literal(table.counter), quotedname(table.key[0])));
}

// Appends a cell in the text format of COPY. Returns false if its column on the server cannot hold it.
bool appendcell(QByteArray &lines, sqlite3_value *cell, ColType type)
{
    // Read the type before sqlite3_value_text(), which may convert the value and leave its type
    // undefined.
    const int stored = sqlite3_value_type(cell);
    if (stored == SQLITE_NULL) {
        lines += "\\N";
    } else if (stored == SQLITE_FLOAT && type.isnumeric() && type.kind != ColType::Long) {
        lines += Decimal::fromdouble(sqlite3_value_double(cell), type.places()).text().toLatin1(); // as desks read it
    } else if (stored == SQLITE_BLOB || (type.isnumeric() && stored != SQLITE_INTEGER)) {
        return false;
    } else {
        const auto text = reinterpret_cast<const char *>(sqlite3_value_text(cell));
        for (const char c : QByteArrayView(text, sqlite3_value_bytes(cell))) {
            if (c == 0)
                return false;
            // A raw tab or line break would end the cell or the row. Escaping the backslash too
            // lets a text that reads \N arrive as text and not as null.
            if (c == '\\' || c == '\t' || c == '\n' || c == '\r')
                lines += '\\';
            lines += c == '\n' ? 'n' : c == '\r' ? 'r' : c;
        }
    }
    return true;
}

void copyrows(CompanyFile &file, ServerLink &server, const Table &table)
{
    const auto select = file.prepare(u"select %1 from %2"_s.arg(table.columnlist(), quotedname(table.name)));
    bool more = true;
    const auto next = [&] {
        QByteArray lines;
        // Sends blocks of about 64 KiB. `more` stays false after the last row, because stepping a
        // finished SQLite statement again would start the query over; the next block is then
        // empty.
        while (lines.size() < 1 << 16 && (more = more && file.step(select)))
            for (int i = 0; i < table.columns.size(); ++i) {
                sqlite3_value *const cell = sqlite3_column_value(select.get(), i);
                if (!appendcell(lines, cell, table.columns[i].type))
                    throw Failure{u"%1.%2 中的“%3”不符合这一列的类型！"_s.arg(
                        table.name, table.columns[i].name,
                        QString::fromUtf8(reinterpret_cast<const char *>(sqlite3_value_text(cell))).left(40))};
                lines += i + 1 < table.columns.size() ? '\t' : '\n';
            }
        return lines;
    };
    // `freeze` is allowed only because the table was created in this same transaction. There is no
    // column list, so the cells must come in the order in which creation() made the columns.
    must(server.copy(u"copy %1 from stdin (freeze)"_s.arg(quotedname(table.name)).toUtf8(), next), table.name);
}

void loadtable(CompanyFile &file, ServerLink &server, const Table &table)
{
    must(server.run(creation(table).toUtf8()).error(), table.name);
    copyrows(file, server, table);

    const QString alter = u"alter table %1 add "_s.arg(quotedname(table.name));
    QStringList statements;
    if (!table.key.isEmpty())
        statements.append(alter + u"primary key (%1)"_s.arg(quotednames(table.key)));
    // Origin 'u' marks the indexes behind unique rules in the table's own definition. They have no
    // SQL in sqlite_schema, so loadtexts() never gets them.
    for (const QStringList &index :
         file.rows(u"select name from pragma_index_list(?) where origin = 'u'"_s, table.name)) {
        QStringList columns;
        for (const QStringList &column : file.rows(u"select name from pragma_index_info(?)"_s, index[0]))
            columns += column;
        statements.append(alter + u"unique (%1)"_s.arg(quotednames(columns)));
    }
    // The triggers come after the copy, so they do not fire for the copied rows.
    if (table.generated)
        statements.append(keytrigger(table));
    if (!table.counter.isEmpty())
        statements.append(counttrigger(table));
    must(server.script(statements.join(u';').toUtf8()), table.name);
}

// Creates indexes and views from their own SQL. A view may need one that was created after it, so failures are retried.
void loadtexts(ServerLink &server, QList<QStringList> waiting)
{
    while (!waiting.isEmpty()) {
        SqlError refused;
        const auto made = waiting.removeIf([&](const QStringList &object) {
            const QByteArray text = sqltext(object[1], {}, [](const QString &) { return QList<SqlColumn>(); }).text;
            // An error blocks the whole PostgreSQL transaction until it goes back to a savepoint,
            // so each attempt gets its own.
            const SqlError error = server.run({{"savepoint s"}, {text}, {"release s"}}).last().error();
            if (error && !refused)
                refused = {error.code, object[0] + u": "_s + error.text};
            if (error)
                must(server.run("rollback to s"));
            return !error;
        });
        // A round that makes nothing would repeat forever, so its first error is thrown. If view a
        // needs the later view b, round one makes b and round two makes a.
        if (made == 0)
            must(refused);
    }
}

// Returns the statements that make an empty file like this one.
QString schemaof(CompanyFile &file)
{
    // The pattern sees only the text, so `check (` inside a comment or a default is refused as
    // well.
    static const QRegularExpression rule(uR"(^create\s+(trigger|virtual)\b|\bcheck\s*\()"_s,
                                         QRegularExpression::CaseInsensitiveOption);
    QStringList statements;
    for (const QString &pragma : {u"user_version"_s, u"application_id"_s})
        statements.append(u"pragma %1 = %2"_s.arg(pragma, file.rows(u"pragma "_s + pragma)[0][0]));
    // Creation order puts tables before their indexes. Names that begin with sqlite_ are reserved,
    // and SQLite makes those objects itself.
    for (const QStringList &object :
         file.rows(u"select name, sql from sqlite_schema where name not glob 'sqlite_*' order by rowid"_s)) {
        if (object[1].contains(rule))
            throw Failure{u"网络方式不支持 %1 的触发器或检查规则！"_s.arg(object[0])};
        statements.append(object[1]);
    }
    // The line break before the semicolon keeps it out of a `--` comment that may end a statement.
    return statements.join(u"\n;\n");
}
}

void load(CompanyFile &file, ServerLink &server, const QString &path, const QString &token)
{
    // Runs before `begin`, so an unsupported file is refused while the server is still untouched.
    const QString schema = schemaof(file), lineage = (file.endedloans() << token).join(u' ');
    // Must precede the tables, whose columns may be citext and whose trigger functions live in
    // schema keeper.
    must(server.script("begin;"_ba + foundation));
    must(server.run("insert into keeper.state values (null, false, $1, $2, $3, $4)",
                    {{token.toUtf8()}, {path.toUtf8()}, {schema.toUtf8()}, {lineage.toUtf8()}}));
    QStringList names;
    for (const Table &table : file.tables()) {
        loadtable(file, server, table);
        names.append(table.name);
    }
    loadtexts(server,
              file.rows(u"select name, sql from sqlite_schema"
                        " where type in ('index', 'view') and sql is not null order by rowid"_s));
    must(server.script(QByteArray(rights) + "analyze " + quotednames(names).toUtf8() + "; commit"));
}
