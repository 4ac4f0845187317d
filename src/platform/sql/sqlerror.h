#pragma once

#include <QString>

struct sqlite3;

// Why a step failed, with a code of Transaction::Code. Converts to false on success.
struct SqlError {
    int code = 0;
    QString text;

    explicit operator bool() const { return code != 0; }
};

// A refusal of our own.
SqlError refusal(const QString &text);
// DiskFull, Busy, ReadOnly, Moved or Damaged, with its text.
SqlError errorof(int code);
// A null for a column that takes none.
SqlError missingvalue(const QString &table, const QString &column);
// The database itself has rolled back the open transaction.
SqlError undone();
// A statement that no upgrade file may hold.
SqlError notinupgrade();
// The error of the database's last call.
SqlError lasterror(sqlite3 *database);
// Runs COMMIT. Returns an error only if nothing was stored.
SqlError commitwork(sqlite3 *database);
