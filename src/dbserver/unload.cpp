/*
 * Writes the company from the server back into an empty SQLite file. unload() opens a read-only
 * snapshot, recreates the schema from the text that load() kept, drops the indexes, has copyrows()
 * fill each table, and then creates the indexes again. Each side works in one transaction; the
 * server's ends with a rollback, even after a failure, since nothing was changed there.
 */
#include "dbserver/transfer.h"

#include "dbserver/companyfile.h"
#include "dbserver/failure.h"
#include "platform/value/decimal.h"

#include <QScopeGuard>

#include <sqlite3.h>

using namespace Qt::StringLiterals;

namespace
{
// Numbers become exactly the doubles that a desk stores when it works on the file itself.
void bindcell(sqlite3_stmt *insert, int number, QByteArrayView cell, ColType type)
{
    if (cell.isNull())
        sqlite3_bind_null(insert, number);
    else if (type.kind == ColType::Long)
        sqlite3_bind_int64(insert, number, cell.toLongLong());
    else if (const auto figure = type.isnumeric() ? Decimal::fromtext(QString::fromLatin1(cell)) : std::nullopt)
        sqlite3_bind_double(insert, number, figure->todouble());
    else
        sqlite3_bind_text(insert, number, cell.data(), int(cell.size()), SQLITE_STATIC);
}

void copyrows(ServerLink &server, CompanyFile &file, const CompanyFile::Table &table)
{
    const QString name = quotedname(table.name);
    file.execute(u"delete from "_s + name);
    const auto insert =
        file.prepare(u"insert into %1 values (?%2)"_s.arg(name, u", ?"_s.repeated(table.columns.size() - 1)));
    // The fixed order is what makes equal data give equal files; without a key, the whole column
    // list decides.
    const QString order = table.key.isEmpty() ? table.columnlist() : quotednames(table.key);
    must(server.run(u"declare c cursor for select * from public.%1 order by %2"_s.arg(name, order).toUtf8()));
    // 45,000 rows take four fetches: 20,000, 20,000, 5,000 and an empty one that ends the loop.
    for (ServerResult part; (part = must(server.run("fetch 20000 from c"))).rows() > 0;)
        for (int row = 0; row < part.rows(); ++row) {
            for (int i = 0; i < table.columns.size(); ++i)
                bindcell(insert.get(), i + 1, part.cell(row, i), table.columns[i].type);
            // Texts are bound without a copy, so the row must be stepped while `part` still holds
            // it.
            file.step(insert);
            sqlite3_reset(insert.get());
        }
    must(server.run("close c"));
}
}

void unload(ServerLink &server, CompanyFile &file)
{
    must(server.run("begin isolation level repeatable read, read only"));
    const auto end = qScopeGuard([&] { server.run("rollback"); });
    // These settings cannot be changed inside a transaction, so they come before `begin`.
    file.execute(u"pragma journal_mode = off; pragma synchronous = off; begin"_s);
    file.execute(must(server.run("select schema from keeper.state")).text());

    // Creating an index is faster once its table is complete.
    const auto indexes = file.rows(u"select name, sql from sqlite_schema where type = 'index' and sql is not null"_s);
    for (const QStringList &index : indexes)
        file.execute(u"drop index "_s + quotedname(index[0]));
    for (const CompanyFile::Table &table : file.tables())
        copyrows(server, file, table);
    for (const QStringList &index : indexes)
        file.execute(index[1].trimmed());
    file.execute(u"commit"_s);
}
