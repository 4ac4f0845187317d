#pragma once

#include "platform/sql/sqlerror.h"
#include "platform/sql/sqltext.h"
#include "platform/sql/transaction.h"

struct sqlite3_stmt;

// A prepared statement, with the declared types of its parameters and results.
class Statement
{
public:
    // What the database reports about a statement before it runs.
    struct Traits {
        bool changesfile = false;   // not only temporary tables
        bool changesschema = false; // what tables, views and columns there are
        QString control;            // BEGIN, COMMIT or ROLLBACK
        QStringList tables;         // all that it reads, views too
        QString rest;               // further statements of the same text
    };

    Statement(sqlite3_stmt *handle, const SqlText &text, const Traits &traits);
    virtual ~Statement();
    Statement(const Statement &) = delete;
    Statement &operator=(const Statement &) = delete;

    const Traits &traits() const { return traits_; }

    [[nodiscard]] SqlError bind(const Arguments &args);
    virtual bool next(); // true with each row; false at the end and after a failure
    // Ends the reading and releases its lock on the file. Returns the error if the reading has failed.
    virtual SqlError finish();
    virtual SqlError change(int &rows); // runs it to its end and counts the rows touched

    QList<Transaction::Column> columns() const;
    // The cell of the current row, converted to that type; as found if it does not fit.
    virtual Value value(int column, ColType type) const;

protected:
    virtual void put(int number, const SqlVariable &variable, const Value &value); // checked and converted
    // A cell converted to that type; as found if it does not fit.
    static Value fitted(const Value &found, ColType type);
    static Value fitted(const char *utf8, int size, ColType type);

private:
    SqlError bind(int number, const SqlVariable &variable, const Value &value);

    sqlite3_stmt *handle_;
    SqlText text_;
    Traits traits_;
};
