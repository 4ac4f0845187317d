/*
 * Talks to a PostgreSQL server through libpq. run() queues its commands as one pipeline, then
 * lastresult() gathers the results of each through nextresult(), which polls the socket in short
 * steps so that the wait can be reported. ServerResult owns what libpq returns and translates the
 * server's error states into the program's codes. If the connection cannot be returned to its
 * plain mode after a pipeline, it is dropped, and calls fail as Disconnected until open()
 * succeeds.
 */
#include "platform/sql/serverlink.h"

#include "platform/sql/longwait.h"
#include "platform/sql/transaction.h"

#include <QDeadlineTimer>
#include <QVarLengthArray>

#include <libpq-fe.h>

#include <fcntl.h>
#include <future>
#include <poll.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace
{
bool isready(int socket, int milliseconds, short events = POLLIN)
{
    pollfd wanted{.fd = socket, .events = events, .revents = 0};
    // The count is also positive when the other side has hung up, so that the caller goes on to
    // read and meets the end of the stream.
    return poll(&wanted, 1, milliseconds) > 0;
}

SqlError failure(const PGresult *result)
{
    const auto field = [&](int code) { return QString::fromUtf8(PQresultErrorField(result, code)); };
    const QString state = field(PG_DIAG_SQLSTATE), text = field(PG_DIAG_MESSAGE_PRIMARY);
    if (field(PG_DIAG_SEVERITY_NONLOCALIZED) != u"ERROR") // FATAL, PANIC, or none if the connection broke
        return ServerLink::broken();
    // Both kinds of duplicate have this state. PostgreSQL by default ends the name of a primary
    // key's constraint with _pkey, which tells them apart.
    if (state == u"23505")
        return {field(PG_DIAG_CONSTRAINT_NAME).endsWith(u"_pkey") ? Transaction::DuplicateKey
                                                                  : Transaction::DuplicateIndex,
                text};
    if (state == u"23502")
        return missingvalue(field(PG_DIAG_TABLE_NAME), field(PG_DIAG_COLUMN_NAME));
    if (state == u"55P03")
        return errorof(Transaction::Busy);
    if (state == u"53100")
        return errorof(Transaction::DiskFull);
    return refusal(text);
}
}

// --- results ------------------------------------------------------------------------------

ServerResult::ServerResult(pg_result *result) : result_(result, PQclear)
{
    // For a null pointer libpq gives PGRES_FATAL_ERROR, and failure() then finds no severity and
    // returns broken().
    const ExecStatusType status = PQresultStatus(result);
    if (status != PGRES_COMMAND_OK && status != PGRES_TUPLES_OK && status != PGRES_EMPTY_QUERY)
        error_ = failure(result);
}

int ServerResult::rows() const { return PQntuples(result_.get()); }

ServerResult::Kind ServerResult::kind(int column) const
{
    constexpr Oid boolean = 16, int2 = 21, float4 = 700, float8 = 701;
    switch (PQftype(result_.get(), column)) {
    case boolean:
        return Truth;
    case int2:
    case ServerLink::Int4:
    case ServerLink::Int8:
        return Whole;
    case float4:
    case float8:
    case ServerLink::Numeric:
        return Number;
    }
    return Text;
}

QByteArrayView ServerResult::cell(int row, int column) const
{
    // A missing row reads like null, so text() of an empty result is an empty string. An empty
    // cell is different: its view has a pointer and the length 0.
    if (row >= rows() || PQgetisnull(result_.get(), row, column))
        return {};
    return {PQgetvalue(result_.get(), row, column), PQgetlength(result_.get(), row, column)};
}

QString ServerResult::text(int row, int column) const { return QString::fromUtf8(cell(row, column)); }

int ServerResult::changed() const
{
    const QByteArrayView command(PQcmdStatus(result_.get()));
    // libpq also counts the rows of a SELECT, which must not pass for changes.
    const bool changes = command.startsWith("INSERT") || command.startsWith("UPDATE") || command.startsWith("DELETE");
    return changes ? std::atoi(PQcmdTuples(result_.get())) : 0;
}

// --- the session --------------------------------------------------------------------------

SqlError ServerLink::broken() { return {Transaction::Disconnected, u"与服务器的连接已经中断！"_s}; }

SqlError ServerLink::open(Settings settings)
{
    close();
    settings += {{"client_encoding", "UTF8"}, {"gssencmode", "disable"}, {"options", "-c client_min_messages=error"}};
    // These point into settings, which must stay alive and unchanged until the thread has
    // finished.
    QList<const char *> names, values;
    for (const auto &[name, value] : std::as_const(settings)) {
        names.append(name);
        values.append(value.constData());
    }
    names.append(nullptr);
    // On a thread of its own, since it also waits for the name to be resolved.
    auto connected = std::async(std::launch::async, PQconnectdbParams, names.constData(), values.constData(), 0);
    const ServerWait wait;
    // Wakes up every 200 ms, so that step() can call the hook on this thread while the other one
    // is blocked.
    while (connected.wait_for(std::chrono::milliseconds(wait.step())) != std::future_status::ready) { }
    link_ = connected.get();
    if (PQstatus(link_) == CONNECTION_OK) {
        // By default libpq prints the server's parting message.
        PQsetNoticeReceiver(
            link_, [](void *, const PGresult *) {}, nullptr);
        return {};
    }
    // The message belongs to the connection, so it is copied before close() frees it.
    const QString reason = QString::fromUtf8(PQerrorMessage(link_)).section(u'\n', 0, 0);
    close();
    return {Transaction::Disconnected, reason};
}

void ServerLink::close()
{
    // Waits for the server to close its end, which it does last, so that the next count of sessions omits this one.
    const int socket = PQstatus(link_) == CONNECTION_OK ? fcntl(PQsocket(link_), F_DUPFD_CLOEXEC, 0) : -1;
    // PQfinish() closes libpq's own descriptor, while the duplicate keeps the socket readable for
    // the loop below. With link_ null, another close() does nothing.
    PQfinish(std::exchange(link_, nullptr));
    if (socket < 0)
        return;
    char rest[256];
    const QDeadlineTimer patience(1000);
    const ServerWait wait;
    // read() returns 0 at the end of the stream, which ends the loop. A step without data only
    // leads to the next one, until the second is over.
    while (!patience.hasExpired() && (!isready(socket, wait.step()) || read(socket, rest, sizeof rest) > 0)) { }
    ::close(socket);
}

bool ServerLink::isopen()
{
    // The server sends nothing unasked until it ends the session: then its reason, and the end of the stream.
    while (PQstatus(link_) == CONNECTION_OK && isready(PQsocket(link_), 0) && PQconsumeInput(link_)) { }
    // PQconsumeInput() marks the connection as bad when it meets the end of the stream.
    return PQstatus(link_) == CONNECTION_OK;
}

pg_result *ServerLink::nextresult()
{
    const ServerWait wait;
    // PQflush() returns 1 while part of the commands is still unsent. Input is then awaited as
    // well, since the server may stop reading until its answers have been taken.
    for (int unsent = PQflush(link_); unsent > 0 || (unsent == 0 && PQisBusy(link_)); unsent = PQflush(link_)) {
        isready(PQsocket(link_), wait.step(), unsent ? POLLIN | POLLOUT : POLLIN);
        if (!PQconsumeInput(link_))
            break;
    }
    return PQgetResult(link_);
}

// Reads all of a statement's results. Returns the first, or the error if one has failed.
ServerResult ServerLink::lastresult()
{
    // Remains if there is no result at all, which then counts as a lost connection. Reading goes
    // on to the null that ends the statement, or the next one could not be read.
    ServerResult result = broken();
    for (bool first = true; PGresult *const next = nextresult(); first = false)
        if (ServerResult read(next); first || read.error())
            result = read;
    return result;
}

QList<ServerResult> ServerLink::run(const QList<Command> &commands)
{
    const ServerWait wait;
    roundtrips++;
    advanced();
    // In blocking mode a long pipeline could get stuck: the server waiting for its answers to be
    // read, and this side for its commands to be taken.
    bool sent = PQenterPipelineMode(link_) && PQsetnonblocking(link_, 1) == 0;
    for (const Command &command : commands) {
        QVarLengthArray<Oid, 32> types;
        QVarLengthArray<const char *, 32> values;
        for (const Parameter &parameter : command.parameters) {
            types.append(parameter.type);
            values.append(parameter.text.isNull() ? nullptr : parameter.text.constData());
        }
        // libpq copies the command into its own buffer, so the arrays need not outlive the call.
        sent = sent &&
            PQsendQueryParams(link_, command.sql, int(types.size()), types.data(), values.data(), nullptr, nullptr, 0);
    }
    sent = sent && PQpipelineSync(link_);

    QList<ServerResult> results;
    for (SqlError failed; sent && results.size() < commands.size();) {
        const ServerResult result = lastresult();
        // After a failure the server skips the commands up to the sync and gives no reason for
        // them, so they get the first error instead.
        results.append(failed ? failed : result);
        failed = results.last().error();
        // A lost connection has nothing more to read; the results still lacking are filled in as
        // broken() at the end.
        sent = failed.code != Transaction::Disconnected;
    }
    if (sent)
        PQclear(nextresult()); // the end of the pipeline
    // libpq refuses to leave pipeline mode while results are unread, hence the reading above.
    // Dropping the connection also makes the server roll back an open transaction.
    if (!sent || !PQexitPipelineMode(link_) || PQsetnonblocking(link_, 0) != 0)
        PQfinish(std::exchange(link_, nullptr));
    results.resize(commands.size(), broken());
    return results;
}

ServerResult ServerLink::run(const QByteArray &sql, const QList<Parameter> &parameters)
{
    return run({Command{sql, parameters}}).first();
}

SqlError ServerLink::script(const QByteArray &statements)
{
    roundtrips++;
    advanced();
    // PQexec() accepts several statements in one string, which PQsendQueryParams() does not.
    return ServerResult(PQexec(link_, statements)).error();
}

SqlError ServerLink::copy(const QByteArray &sql, const std::function<QByteArray()> &next)
{
    PGresult *const start = PQexec(link_, sql);
    // ServerResult takes over the result and frees it, so only the other path needs PQclear().
    if (PQresultStatus(start) != PGRES_COPY_IN)
        return ServerResult(start).error();
    PQclear(start);
    for (QByteArray lines = next(); !lines.isEmpty(); lines = next()) {
        if (PQputCopyData(link_, lines, int(lines.size())) != 1)
            return broken();
        advanced();
    }
    // An error in the copied lines may arrive only now, after the end has been sent.
    return PQputCopyEnd(link_, nullptr) == 1 ? lastresult().error() : broken();
}

QByteArray ServerLink::verifier(const QByteArray &password)
{
    // Computed on this side, without a statement. SCRAM does not use the user's name, so it may be
    // empty.
    const std::unique_ptr<char, void (*)(void *)> text(PQencryptPasswordConn(link_, password, "", "scram-sha-256"),
                                                       PQfreemem);
    return text.get();
}
