#pragma once

#include "platform/sql/longwait.h"
#include "tests/business/trade.h"
#include "tests/network/server.h"

#include <QStorageInfo>

// Records what the user sees while a desk waits for the server, each change once.
struct Waits {
    Waits()
    {
        LongWait::hook = [this](LongWait::Length length, const QString &) {
            const QString now = QStringList{"over", "short", "long"}[length];
            if (seen.isEmpty() || seen.last() != now)
                seen.append(now);
        };
    }
    ~Waits()
    {
        LongWait::hook = [](LongWait::Length, const QString &) {};
    }

    QStringList seen;
};

// A TradeTest with a server that can have its company on loan.
class NetworkTest : public TradeTest
{
protected:
    ~NetworkTest() override
    {
        Lifecycle::deleteall();
        sqlca.disconnect();
        EXPECT_EQ(server.stop(), "");
        EXPECT_FALSE(QFileInfo::exists(server.folder.cluster()));
    }

    // Replaces the company file with a copy of this one.
    void use(const QString &company)
    {
        sqlca.disconnect();
        EXPECT_EQ(copyfile(company, file), 1);
        EXPECT_EQ(sqlca.connect(file), 0);
    }

    // Lends the company file, and connects sqlca to the server.
    void lend(const QStringList &options = {})
    {
        sqlca.disconnect();
        ASSERT_EQ(server.lend(file, options), "");
        ASSERT_EQ(sqlca.Transaction::connect(server.address), 0) << sqlca.sqlerrtext.toStdString();
    }
    // Returns the file, and connects sqlca to it again.
    void giveback()
    {
        sqlca.disconnect();
        ASSERT_EQ(server.stop(), "");
        ASSERT_EQ(sqlca.connect(file), 0) << sqlca.sqlerrtext.toStdString();
    }

    // Sets the server's clock two days ahead for every desk that connects afterwards.
    void setahead() const
    {
        ServerLink link;
        ASSERT_FALSE(server.intrude(link));
        ASSERT_FALSE(link.run("alter role desk set timezone to 'AHEAD-48'").error());
    }

    static void save(const QString &sql)
    {
        run(sql);
        EXPECT_FALSE(sqlca.commit()) << sqlca.sqlerrtext.toStdString();
    }
    static QString warehouses(Transaction &company = sqlca)
    {
        return ::rows(company, "select ckmc from p_stock order by ckcode").replace('\n', ' ');
    }
    QStringList neighbours() const // files in the company file's folder, hidden ones too
    {
        return QDir(folder.path()).entryList(QDir::Files | QDir::Hidden, QDir::Name);
    }

    // Tests kill processes and cut no power, so the server need not wait for a disk.
    static QString quickplace()
    {
        const QString memory = "/dev/shm";
        const bool roomy = QFileInfo(memory).isWritable() && QStorageInfo(memory).bytesAvailable() > qint64(2) << 30;
        return roomy ? memory : QDir::tempPath();
    }

    Server server{quickplace()};
};

// Returns all that a company file contains, a text for each table, with the type of each cell and all digits of
// numbers. The keeper's own list of loans is left out.
inline QMap<QString, QString> contents(const QString &file)
{
    sqlite3 *database = nullptr;
    sqlite3_open(file.toUtf8(), &database);
    const auto read = [&](const QString &sql) {
        QStringList lines;
        const auto add = [](void *to, int, char **cells, char **) {
            return static_cast<QStringList *>(to)->append(cells[0]), 0;
        };
        EXPECT_EQ(sqlite3_exec(database, sql.toUtf8(), add, &lines, nullptr), SQLITE_OK) << sqlite3_errmsg(database);
        lines.sort();
        return lines;
    };
    QMap<QString, QString> all{
        {"schema", read("select sql from sqlite_schema where sql not null and name <> 't_returned'").join('\n')},
        {"version", read("pragma user_version").join('\n')}};
    for (const QString &table : read("select name from sqlite_schema where type = 'table' and name <> 't_returned'")) {
        const QStringList cells = read("select 'quote(\"' || name || '\")' from pragma_table_info('" + table + "')");
        all[table] = read("select " + cells.join(" || ' ' || ") + " from " + table).join('\n');
    }
    sqlite3_close(database);
    return all;
}

// Returns the first line that differs, or "" if the texts are equal.
inline QString difference(const QString &expected, const QString &found)
{
    if (expected == found)
        return {};
    const QStringList a = expected.split('\n'), b = found.split('\n');
    const qsizetype line = std::mismatch(a.begin(), a.end(), b.begin(), b.end()).first - a.begin();
    return QString("line %1: %2 / %3").arg(line + 1).arg(a.value(line), b.value(line));
}

inline void expectsame(const QMap<QString, QString> &expected, const QMap<QString, QString> &found)
{
    EXPECT_EQ(expected.keys(), found.keys());
    for (const QString &name : expected.keys())
        EXPECT_EQ(difference(expected[name], found[name]), "") << name.toStdString();
}
