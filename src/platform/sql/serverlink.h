#pragma once

#include "platform/sql/sqlerror.h"

#include <QByteArray>
#include <QList>

#include <functional>
#include <memory>

struct pg_conn;
struct pg_result;

// The server's result for one statement, complete and in text form.
class ServerResult
{
public:
    ServerResult() = default;
    explicit ServerResult(pg_result *result);
    ServerResult(const SqlError &error) : error_(error) { }

    const SqlError &error() const { return error_; } // with the same codes and texts as from a file

    enum Kind { Text, Whole, Number, Truth };
    int rows() const;
    Kind kind(int column) const;
    QByteArrayView cell(int row, int column) const; // null for null
    QString text(int row = 0, int column = 0) const;
    int changed() const; // rows inserted, updated or deleted

private:
    std::shared_ptr<pg_result> result_;
    SqlError error_;
};

// One session with a PostgreSQL server. Every call waits for its answer, see longwait.h.
class ServerLink
{
public:
    // The server's numbers for types. It infers the type of an untyped value from the context.
    enum Type : unsigned { Untyped = 0, Int8 = 20, Int4 = 23, Text = 25, Numeric = 1700 };
    struct Parameter {
        QByteArray text; // null for null
        Type type = Untyped;
    };
    struct Command {
        QByteArray sql;
        QList<Parameter> parameters = {};
    };

    ServerLink() = default;
    ~ServerLink() { close(); }
    ServerLink(const ServerLink &) = delete;
    ServerLink &operator=(const ServerLink &) = delete;

    using Settings = QList<std::pair<const char *, QByteArray>>;
    SqlError open(Settings settings);
    void close();  // waits up to 1 s for the server to end the session
    bool isopen(); // as far as can be told without asking the server

    // Several statements in one round trip, and a result for each. What follows a failure is not run.
    QList<ServerResult> run(const QList<Command> &commands);
    ServerResult run(const QByteArray &sql, const QList<Parameter> &parameters = {});
    SqlError script(const QByteArray &statements); // without parameters or results

    // "copy … from stdin": `next` returns whole lines, and nothing at the end.
    SqlError copy(const QByteArray &sql, const std::function<QByteArray()> &next);

    // What a server keeps instead of a password; empty after a failure.
    QByteArray verifier(const QByteArray &password);

    std::function<void()> advanced = [] {}; // called at each round trip, and at each part of a copy

    static SqlError broken();
    static inline qint64 roundtrips = 0; // of this process, for measurements

private:
    pg_result *nextresult();
    ServerResult lastresult();

    pg_conn *link_ = nullptr;
};
