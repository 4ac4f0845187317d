#pragma once

#include "platform/sql/transaction.h"
#include "tests/must.h"
#include "tests/platform/print.h"

#include <QTemporaryDir>

#include <sqlite3.h>

// The whole result of a SELECT as one text: a line for each row, blanks between the cells.
inline QString rows(Transaction &transaction, const QString &sql, const Arguments &args = {})
{
    QStringList lines;
    qsizetype count = 0;
    const SqlError failed = transaction.query(
        sql, args, [&](QList<Transaction::Column> &columns) { count = columns.size(); },
        [&](Value *values) {
            QStringList cells;
            for (qsizetype i = 0; i < count; ++i)
                cells.append(values[i].isnull() ? QString("null") : totext(values[i]));
            lines.append(cells.join(' '));
        });
    return failed ? failed.text : lines.join('\n');
}

// A fresh company file in a folder of its own, with a connection to it:
//
//     stock   ckcode  key, generated      ckmc   must have a value, unique
//     sale    fplsh   key                 khcode, shsj datetime, rq date, zk decimal(4), stat
//     line    fplsh, detailid  key        spcode, sl decimal(4), price decimal(4)
class DatabaseTest : public testing::Test
{
protected:
    DatabaseTest()
    {
        sqlite3 *database = nullptr;
        sqlite3_open(file.toUtf8(), &database);
        sqlite3_exec(database, R"(
            create table stock (ckcode integer primary key, ckmc char(50) not null);
            create unique index stock_ckmc on stock (ckmc);
            create table sale (fplsh char(20) not null primary key, khcode long, shsj datetime, rq date,
                               zk decimal(4), stat long);
            create table line (fplsh char(20) not null, detailid long not null, spcode long,
                               sl decimal(4), price decimal(4), primary key (fplsh, detailid));
            )",
                     nullptr, nullptr, nullptr);
        sqlite3_close(database);
        EXPECT_EQ(sqlca.connect(file), 0) << sqlca.sqlerrtext.toStdString();
    }

    // A statement that has to succeed.
    void run(const QString &sql, const Arguments &args = {})
    {
        EXPECT_FALSE(sqlca.exec(sql, args)) << sql.toStdString() << ": " << sqlca.sqlerrtext.toStdString();
    }

    QString rows(const QString &sql, const Arguments &args = {}) { return ::rows(sqlca, sql, args); }
    static QString rows(Transaction &transaction, const QString &sql) { return ::rows(transaction, sql); }

    QTemporaryDir folder;
    QString file = folder.filePath("company.vtd");
    Transaction sqlca;
};
