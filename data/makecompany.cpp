// makecompany FILE SCHEMA.sql TEXT.sql …: makes a company file from statements.
//
// Fills in what they cannot say: initials of names, hashes of passwords and, as soon
// as there are tables, the privileges of both menus. The file is written whole or not at all.

#include "platform/system/files.h"
#include "services/globals.h"
#include "services/menutosql.h"
#include "services/password.h"
#include "services/texts.h"
#include "vantor_menu/menus.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

#include <sqlite3.h>

#include <cstdio>

namespace
{
// Makes an empty database, since Transaction only opens a file that exists.
bool makedatabase(const QString &file)
{
    sqlite3 *database = nullptr;
    const bool made = sqlite3_open(file.toUtf8(), &database) == SQLITE_OK &&
        sqlite3_exec(database, "pragma user_version = 1", nullptr, nullptr, nullptr) == SQLITE_OK;
    sqlite3_close(database);
    return made;
}

// Fills a column by applying the function to another one, in rows where it is null.
bool fill(const QString &table, const QString &key, const QString &from, const QString &column,
          const std::function<QString(const QString &)> &function)
{
    QList<std::pair<Value, QString>> rows;
    if (sqlca.readrows(QStringLiteral("select %1, %2 from %3 where %4 is null").arg(key, from, table, column), {},
                       [&](Value *values) {
                           rows.append({values[0], values[1].text()});
                       }))
        return false;
    const QString update = QStringLiteral("update %1 set %2 = ? where %3 = ?").arg(table, column, key);
    return std::ranges::all_of(rows, [&](const auto &row) {
        return !sqlca.exec(update, {function(row.second), row.first});
    });
}

bool runtext(const QString &name)
{
    // Without comments: SQLite stores them with the table, and their commas lead it astray
    // when an upgrade deletes a column.
    static const QRegularExpression comment("('[^']*')| *--.*");
    QString text;
    return readtext(name, text) > 0 && !sqlca.immediate(text.replace(comment, "\\1"));
}

bool writeprivileges()
{
    const auto write = [](const m_jxc &menu) { return f_menutosql(menu, "Vantorel", menu.i_s_jxcroot).isEmpty(); };
    return write(*makemainmenu()) && write(*makereportmenu());
}

bool fillcompany(const QStringList &texts)
{
    if (!runtext(texts.first()) || !writeprivileges() || !std::all_of(texts.begin() + 1, texts.end(), runtext))
        return false;
    // All users begin with the password that new users get.
    QString first;
    return !sqlca.read("select csz from p_basicarg where csmc = 'default_pwd'", {}, {&first}) &&
        fill("p_yhxxb", "yhcode", "yhdm", "yhmm", [&](const QString &) { return hashpassword(first); }) &&
        fill("p_khxxb", "khcode", "khmc", "pycode", f_getfirstletter) &&
        fill("p_spxxb", "spcode", "spmc", "pycode", f_getfirstletter) && !sqlca.commit();
}
}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    if (arguments.size() < 3) {
        std::fputs("makecompany FILE SCHEMA.sql TEXT.sql …\n", stderr);
        return 2;
    }
    const QString file = arguments[1], unfinished = file + ".new";
    QDir().mkpath(QFileInfo(file).path());
    QFile::remove(unfinished);
    const bool made =
        makedatabase(unfinished) && sqlca.Transaction::connect(unfinished) == 0 && fillcompany(arguments.mid(2));
    const QString error = sqlca.sqlerrtext;
    sqlca.disconnect();
    if (!made || std::rename(unfinished.toUtf8(), file.toUtf8()) != 0) {
        std::fprintf(stderr, "%s: %s\n", qUtf8Printable(file), qUtf8Printable(error));
        QFile::remove(unfinished);
        return 1;
    }
    return 0;
}
