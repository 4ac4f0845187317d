#pragma once

#include "platform/value/coltype.h"

#include <QList>
#include <QStringList>

#include <memory>

struct sqlite3;
struct sqlite3_stmt;

// A company file as the keeper sees it: cells as they are stored, and the mark that a
// Transaction refuses. Every failure is thrown.
class CompanyFile
{
public:
    explicit CompanyFile(const QString &path); // one that exists; work that is not committed ends with it

    void execute(const QString &sql);
    void commit();
    using Prepared = std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt *)>;
    Prepared prepare(const QString &sql);
    bool step(const Prepared &statement); // true with each row
    QList<QStringList> rows(const QString &sql, const QString &argument = {});

    struct Column {
        QString name; // in small letters
        ColType type;
        QString initial; // its default, as written
        bool required = false, nocase = false;
    };
    struct Table {
        QString name;
        QList<Column> columns;
        QStringList key;
        bool generated = false; // the key, when a row comes without one
        bool counted = false;   // and never one that a deleted row has had

        QString columnlist() const;
    };
    QList<Table> tables(); // sqlite_sequence first, since rows that are stored behind it count it up

    // The mark tells that the company is on loan, and up to when this file has it.
    void mark(const QString &token, int writing, const QString &saved);
    bool ismarked(const QString &token, int writing); // by that writing or a later one

    // A company keeps the tokens of the loans from which it has returned. Their desks know
    // no record that it lacks, and may go on with it.
    void endloan(const QString &token); // the mark goes
    QStringList endedloans();

private:
    Table table(const QString &name);
    bool has(const QString &table);

    std::unique_ptr<sqlite3, int (*)(sqlite3 *)> database_;
};

// Names as both engines read them, whatever they are made of.
QString quotedname(const QString &name);
QString quotednames(const QStringList &names);
