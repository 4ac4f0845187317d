/*
 * Captures the SQL that a piece of work runs and replays it through plain SQLite calls, so that a
 * benchmark can time the statements alone. A hook set by watch() puts a trace on each connection
 * opened afterwards, and during() lends the trace a list to fill while the work runs. BareLoop
 * takes that list, prepares each distinct text once and recovers the parameter values by comparing
 * a text with its expanded form. Its run() binds, steps and resets in the recorded order.
 */
#pragma once

#include <QByteArray>
#include <QHash>
#include <QList>
#include <QString>

#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <functional>

// A statement that the program has run, to be run again without anything around it.
struct Recorded {
    QByteArray sql;      // with its parameters
    QByteArray expanded; // with their values instead
};

// Records the statements of all connections that are opened after watch().
class Recorder
{
public:
    // SQLite declares the hook without parameters but calls it with those of attach(), hence the
    // cast. Connections that are already open get no trace.
    static void watch() { sqlite3_auto_extension(reinterpret_cast<void (*)()>(attach)); }
    static QList<Recorded> during(const std::function<void()> &work)
    {
        QList<Recorded> statements;
        // record() appends only while this pointer is set, so statements outside the work leave no
        // entry.
        recording = &statements;
        work();
        recording = nullptr;
        return statements;
    }

private:
    static int attach(sqlite3 *database, const char **, const sqlite3_api_routines *)
    {
        // A result other than SQLITE_OK would make the opening of the connection fail.
        return sqlite3_trace_v2(database, SQLITE_TRACE_STMT, record, nullptr);
    }
    static int record(unsigned, void *, void *statement, void *)
    {
        if (recording) {
            // The trace fires as a statement starts to run, when its parameters are bound, so the
            // expansion shows the values in use. The string belongs to SQLite's allocator; the
            // list keeps a copy, and the original goes back through sqlite3_free().
            char *expanded = sqlite3_expanded_sql(static_cast<sqlite3_stmt *>(statement));
            recording->append({sqlite3_sql(static_cast<sqlite3_stmt *>(statement)), expanded});
            sqlite3_free(expanded);
        }
        return 0;
    }

    static inline QList<Recorded> *recording = nullptr;
};

// Runs recorded statements on a company file, each text prepared once.
class BareLoop
{
public:
    BareLoop(const QString &file, const QList<Recorded> &statements)
    {
        sqlite3_open(file.toUtf8(), &database_);
        // A negative cache size counts KiB, so this is 64 MiB. With synchronous off, the loop does
        // not wait for the disk.
        sqlite3_exec(database_, "pragma synchronous = off; pragma cache_size = -65536", nullptr, nullptr, nullptr);
        for (const Recorded &each : statements) {
            // A new text gets a null slot in the hash, which the prepare fills through the
            // reference; a repeated text finds its statement there.
            sqlite3_stmt *&statement = prepared_[each.sql];
            if (!statement && sqlite3_prepare_v2(database_, each.sql, -1, &statement, nullptr) != SQLITE_OK)
                qFatal("%s: %s", sqlite3_errmsg(database_), each.sql.constData());
            // valuesof() looks the parameters up in the prepared statement, so it must come after
            // the prepare.
            steps_.append({statement, valuesof(each)});
        }
    }
    ~BareLoop()
    {
        // sqlite3_close() refuses to close a connection that still has unfinalized statements.
        for (sqlite3_stmt *statement : std::as_const(prepared_))
            sqlite3_finalize(statement);
        sqlite3_close(database_);
    }

    void run()
    {
        for (const auto &[statement, values] : std::as_const(steps_)) {
            for (const Bound &value : values)
                bind(statement, value);
            // Every column is read and handed to DoNotOptimize, so that fetching the results
            // counts in the time and cannot be dropped.
            while (sqlite3_step(statement) == SQLITE_ROW)
                for (int column = 0; column < sqlite3_column_count(statement); column++)
                    if (sqlite3_column_type(statement, column) == SQLITE_TEXT)
                        benchmark::DoNotOptimize(sqlite3_column_text(statement, column));
                    else
                        benchmark::DoNotOptimize(sqlite3_column_double(statement, column));
            // A statement takes new bindings only after a reset, and the same one may come again
            // in the next step.
            sqlite3_reset(statement);
        }
    }

private:
    // For text, the bytes have lost their quotes and the figure is 0; for numbers, the figure is
    // what gets bound.
    struct Bound {
        int number;
        int type; // SQLITE_…
        QByteArray text;
        double figure;
    };
    using Values = QList<Bound>;

    static void bind(sqlite3_stmt *statement, const Bound &value)
    {
        switch (value.type) {
        case SQLITE_TEXT:
            // SQLITE_STATIC makes SQLite use the bytes in place. They live in steps_, which
            // outlasts the run.
            sqlite3_bind_text(statement, value.number, value.text, int(value.text.size()), SQLITE_STATIC);
            break;
        case SQLITE_INTEGER:
            sqlite3_bind_int64(statement, value.number, qint64(value.figure));
            break;
        case SQLITE_FLOAT:
            sqlite3_bind_double(statement, value.number, value.figure);
            break;
        default:
            sqlite3_bind_null(statement, value.number);
        }
    }

    // Walks both texts in step: they differ only at the parameters.
    Values valuesof(const Recorded &each)
    {
        Values values;
        const char *sql = each.sql, *expanded = each.expanded;
        int unnamed = 0;
        for (bool quoted = false; *sql;) {
            // A dollar sign inside a quoted literal is no parameter. The closing quote switches
            // the flag back and is then skipped like any other character.
            quoted ^= *sql == '\'';
            if (quoted || *sql != '$') {
                sql++;
                expanded++;
                continue;
            }
            const char *name = sql++, *value = expanded;
            while (std::isalnum(*sql) || *sql == '_')
                sql++;
            // The first character of the value decides: a quote starts a text, which runs to the
            // next quote. Anything else runs on while it looks like a number or a word such as
            // NULL.
            const bool istext = *expanded++ == '\'';
            while (istext ? *expanded++ != '\'' : std::isalnum(*expanded) || *expanded == '.' || *expanded == '-')
                if (!istext)
                    expanded++;
            const int number = sqlite3_bind_parameter_index(prepared_[each.sql], QByteArray(name, sql - name));
            const QByteArray text(value, expanded - value);
            // With "a = $x" and "a = 'M6'" this gives the text M6; NULL gives a null, 2.5 a float
            // and -3 an integer. A name that SQLite does not know has index 0 and is numbered by
            // the counter instead.
            values.append({.number = number ? number : ++unnamed,
                           .type = istext           ? SQLITE_TEXT
                               : text == "NULL"     ? SQLITE_NULL
                               : text.contains('.') ? SQLITE_FLOAT
                                                    : SQLITE_INTEGER,
                           .text = istext ? text.sliced(1).chopped(1) : text,
                           .figure = text.toDouble()});
        }
        return values;
    }

    sqlite3 *database_ = nullptr;
    QHash<QByteArray, sqlite3_stmt *> prepared_;
    QList<std::pair<sqlite3_stmt *, Values>> steps_;
};
