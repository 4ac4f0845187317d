#pragma once

#include "platform/value/coltype.h"

#include <QList>
#include <QStringList>

#include <memory>

struct sqlite3;
struct sqlite3_stmt;

// A company file as the keeper sees it: cells as they are stored, and the mark that makes a
// Transaction refuse the file. Every failure is thrown.
class CompanyFile
{
public:
    explicit CompanyFile(const QString &path); // must exist; closing it rolls back uncommitted work

    void execute(const QString &sql);
    void commit();
    using Prepared = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt *)>;
    Prepared prepare(const QString &sql);
    bool step(const Prepared &statement); // true for each row, false after the last
    QList<QStringList> rows(const QString &sql, const QString &argument = {});

    struct Column {
        QString name; // in lower case
        ColType type;
        QString initial; // the default, as written in the schema
        bool required = false, nocase = false;
    };
    struct Table {
        QString name;
        QList<Column> columns;
        QStringList key;
        bool generated = false; // a row stored without a key gets one
        QString counter = {};   // its name in sqlite_sequence, so that no deleted row's key is used again; "" for none

        QString columnlist() const;
    };
    QList<Table> tables(); // sqlite_sequence first, since storing the other tables' rows raises its counters

    // The mark says that the company is on loan, and how old the data in this file is.
    void mark(const QString &token, int writing, const QString &saved);
    bool ismarked(const QString &token, int writing); // with this number of rewrites, or a higher one

    // The file keeps the tokens of its finished loans. When it is lent again, desks that were connected
    // during one of these may go on with it, since it has every record that they know.
    void endloan(const QString &token); // removes the mark
    QStringList endedloans();

private:
    Table table(const QString &name, const QString &written); // in lower case, and as in the schema
    bool has(const QString &table);

    std::unique_ptr<sqlite3, int (*)(sqlite3 *)> database_;
};

// Names in quotes and lower case, which both engines read alike, whatever the characters.
QString quotedname(const QString &name);
QString quotednames(const QStringList &names);
