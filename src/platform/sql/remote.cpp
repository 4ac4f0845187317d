/*
 * Runs a desk's statements on the server through one link and keeps the state of the transaction
 * beside it. begin() locks the state row and stores the transaction's ID in writer_; while that is
 * set, run() guards each command with a savepoint, and a successful commit() or a rollback()
 * clears it. Once undone_ is set, commands are answered with undone() without being sent, until
 * rollback() resets it. RemoteStatement gathers bound values in a command, sends it at the first
 * next() and turns the cells of the result back into values.
 */
#include "platform/sql/remote.h"

#include "platform/value/clock.h"
#include "platform/value/convert.h"

#include <QDeadlineTimer>
#include <QThread>

#include <sqlite3.h>

using namespace Qt::StringLiterals;

namespace
{
// Sets the program's clock by an answer that has clock_timestamp()::timestamp(3) in that column.
void follow(const ServerResult &answer, int column)
{
    followclock(QDateTime::fromString(answer.text(0, column), Qt::ISODateWithMs));
}
}

// --- the session --------------------------------------------------------------------------

Remote::~Remote() { followclock({}); }

SqlError Remote::open(const ServerAddress &address)
{
    address_ = address;
    return connect();
}

SqlError Remote::revive()
{
    if (link_.isopen())
        return {};
    // The answer replaces the whole address, callbacks included, so it is the new address whose
    // restart is called next.
    if (address_.latest)
        address_ = address_.latest(address_);
    const QString reason = address_.restart ? address_.restart(file_) : QString();
    return reason.isEmpty() ? connect() : SqlError{Transaction::Disconnected, reason};
}

SqlError Remote::connect()
{
    // Spans the opening and the query below, so that both count as one wait.
    const ServerWait wait;
    // The server proves its identity by knowing the password, bound to this very TLS channel, so that no certificates
    // have to be distributed. By default libpq also checks a root certificate in the user's folder; the impossible path
    // prevents that. A silent connection is given up after 20 s.
    const SqlError refused = link_.open({{"host", address_.host.toUtf8()},
                                         {"port", QByteArray::number(address_.port)},
                                         {"dbname", "company"},
                                         {"user", "desk"},
                                         {"password", address_.password.toUtf8()},
                                         {"sslmode", "require"},
                                         {"sslrootcert", "/dev/null/none"},
                                         {"channel_binding", "require"},
                                         {"connect_timeout", "5"},
                                         {"keepalives_idle", "5"},
                                         {"keepalives_interval", "5"},
                                         {"keepalives_count", "3"},
                                         {"tcp_user_timeout", "20000"}});
    // The text has to tell the cases apart, since a failed open() has the code Disconnected
    // whatever the cause.
    if (refused.text.contains(u"password"))
        return {refused.code, u"本机设置的共用密码不对，服务器 %1 不接受！"_s.arg(address_.text())};
    if (refused)
        return {refused.code,
                u"无法连接到服务器 %1，请检查网络和服务器上的程序！\r\n%2"_s.arg(address_.text(), refused.text)};

    // In another company, or in an older copy of this one, the keys that the windows hold may mean other records.
    const ServerResult state =
        link_.run("select file, token, schema, lineage, clock_timestamp()::timestamp(3) from keeper.state");
    // session_ is 0 until a connection has succeeded, so the first one accepts whichever file it
    // finds. Later ones need the same file and a lineage that contains the token of the connection
    // before.
    if (state.error() || (session_ > 0 && (state.text(0, 0) != file_ || !state.text(0, 3).contains(token_)))) {
        link_.close();
        return state.error() ? state.error()
                             : SqlError{Transaction::Disconnected, u"服务器已经改用其他数据文件，请重新登录！"_s};
    }
    file_ = state.text(0, 0);
    token_ = state.text(0, 1);
    schema_ = state.cell(0, 2).toByteArray();
    follow(state, 4);
    session_++;
    return {};
}

SqlError Remote::begin()
{
    // A transaction is open already. If the server has rolled it back, the caller must call
    // rollback() before a new one can begin.
    if (!writer_.isEmpty())
        return undone_ ? undone() : SqlError();
    // Starts before the row is requested, so that waiting for another desk's lock is part of the
    // wait.
    wait_.emplace();
    // The update takes the lock and returns the transaction's ID and the time in the same round
    // trip. run() relies on the savepoint being there.
    const QList<ServerResult> results =
        link_.run({{"begin"},
                   {"update keeper.state set writer = pg_current_xact_id() where not closed"
                    " returning writer, clock_timestamp()::timestamp(3)"},
                   {"savepoint s"}});
    // The last result shows a failure of any of the three, because the link passes the first error
    // on to those that follow. No row without an error means that the state is closed.
    if (results.last().error() || results[1].rows() != 1) {
        link_.run("rollback");
        wait_.reset();
        return results.last().error() ? results.last().error()
                                      : SqlError{Transaction::Disconnected, u"服务器正在关闭，数据没有保存！"_s};
    }
    writer_ = results[1].cell(0, 0).toByteArray();
    follow(results[1], 1);
    return {};
}

ServerResult Remote::run(const ServerLink::Command &command)
{
    // Without a transaction there is no savepoint to renew, so the command goes out alone.
    return writer_.isEmpty() ? link_.run({command}).first() : run(QList{command}).first();
}

QList<ServerResult> Remote::run(const QList<ServerLink::Command> &commands)
{
    if (undone_)
        return QList<ServerResult>(commands.size(), undone());
    QList<ServerLink::Command> sent;
    // Renewing the savepoint after each command means that "rollback to s" undoes only the one
    // that failed. Two commands become six statements, with their answers at 0 and 3.
    for (const ServerLink::Command &command : commands)
        sent << command << ServerLink::Command{"release s"} << ServerLink::Command{"savepoint s"};
    const QList<ServerResult> results = link_.run(sent);
    QList<ServerResult> answers;
    for (qsizetype i = 0; i < results.size(); i += 3)
        answers.append(results[i]);
    if (!results.last().error())
        return answers;
    const auto failed = std::ranges::find_if(results, [](const ServerResult &each) { return bool(each.error()); });
    // A failure at index 3 is the second command's own, and going back to the savepoint keeps the
    // first one's work. At index 4 it would be the release that failed: then, or if going back
    // fails, the whole transaction counts as undone.
    undone_ = (failed - results.begin()) % 3 || link_.run("rollback to s").error();
    return undone_ ? QList<ServerResult>(commands.size(), undone()) : answers;
}

SqlError Remote::commit()
{
    // Here no COMMIT has been sent, so the work is certainly not stored and outcome() need not
    // ask.
    if (undone_ || !link_.isopen()) {
        undone_ = true;
        return undone();
    }
    SqlError error = link_.run("commit").error();
    // The token is copied because revive() may overwrite token_ while outcome() still compares
    // with the old one.
    if (error.code == Transaction::Disconnected)
        error = outcome(QString(token_));
    // After a failure writer_ stays set, so that begin() and run() go on refusing until
    // rollback().
    undone_ = bool(error);
    if (!error)
        writer_.clear();
    wait_.reset();
    return error;
}

// Finds out whether a COMMIT without an answer has succeeded. Only the server that received it knows, and only once the
// old session can no longer finish it.
SqlError Remote::outcome(const QString &token)
{
    for (const QDeadlineTimer deadline(address_.patience); !deadline.hasExpired(); QThread::msleep(200)) {
        // Without a connection it tries again after 200 ms, until the patience is used up.
        if (revive())
            continue;
        if (token_ != token)
            break;
        // Ends the old session if it still holds the transaction, waiting up to 1 s for that. The
        // cast to xid drops the upper half of the ID, since backend_xid has only 32 bits.
        link_.run("select pg_terminate_backend(pid, 1000) from pg_stat_activity where backend_xid = $1::xid8::xid",
                  {{writer_}});
        // "in progress" leads to another round, and so does a failed query, whose text is empty.
        const QString status = link_.run("select pg_xact_status($1)", {{writer_}}).text();
        if (status == u"committed")
            return {};
        if (status == u"aborted")
            return undone();
    }
    return {Transaction::InDoubt, u"不能确定是否已经保存，请重新打开核对！"_s};
}

void Remote::rollback()
{
    if (!writer_.isEmpty() && link_.run("rollback").error())
        link_.close(); // which rolls back, too
    writer_.clear();
    undone_ = false;
    wait_.reset();
}

quint32 Remote::version()
{
    const ServerResult state = run({"select writer, clock_timestamp()::timestamp(3) from keeper.state"});
    if (!state.error()) {
        // Each committed transaction leaves its ID in the row, so a changed number means changed
        // data. Only the low 32 bits are kept: 4294967297 becomes 1. After a failure the last
        // known number is returned.
        version_ = quint32(state.text().toULongLong());
        follow(state, 1);
    }
    return version_;
}

// --- statements ---------------------------------------------------------------------------

RemoteStatement::RemoteStatement(sqlite3_stmt *handle, const SqlText &text, const Traits &traits, Remote &remote) :
    Statement(handle, text, traits), remote_(remote), command_{sqlite3_sql(handle)}
{
    // The slots exist from the start, so that put() can fill them in any order; one that is never
    // bound goes out as an untyped null.
    command_.parameters.resize(text.variables.size());
}

void RemoteStatement::put(int number, const SqlVariable &variable, const Value &value)
{
    // next() runs such a statement on the local copy as well, which therefore needs the values
    // too.
    if (traits().changesschema)
        Statement::put(number, variable, value);

    ServerLink::Parameter &parameter = command_.parameters[number - 1];
    std::optional<Decimal> figure;
    // A text for a numeric variable is sent as the number it spells. If it spells none, figure
    // stays empty and the value ends up in the branch for Infinity.
    if (value.isnumeric() || (!value.isnull() && variable.type.isnumeric()))
        figure = value.isnumeric() ? value.number() : Decimal::fromtext(value.text());

    if (value.isnull()) {
        parameter = {{}, variable.tested ? ServerLink::Text : ServerLink::Untyped};
    } else if (figure) {
        // A key sent as Numeric would not be looked up in its index.
        const bool whole =
            *figure == figure->whole() && (value.type() == Value::Whole || variable.type.kind == ColType::Long);
        // 5 goes out as Int4 and 3000000000 as Int8, while 2.5 is not whole and goes out as
        // Numeric.
        const bool small = figure->abs() <= Decimal(INT_MAX);
        parameter = {figure->text().toLatin1(),
                     !whole      ? ServerLink::Numeric
                         : small ? ServerLink::Int4
                                 : ServerLink::Int8};
    } else if (variable.type.isnumeric()) {
        parameter = {"Infinity", ServerLink::Numeric}; // in a file every text is greater than every number
    } else {
        // An empty text may give a null QByteArray, which would be sent as null; hence the "" in
        // its place.
        const QByteArray text = totext(value).toUtf8();
        parameter = {text.isNull() ? "" : text, variable.tested ? ServerLink::Text : ServerLink::Untyped};
    }
}

bool RemoteStatement::next()
{
    // The first call sends the command and receives all rows; later calls only move row_ on.
    if (!result_) {
        result_ = remote_.run(command_);
        row_ = -1;
        // The copy has to know the same TEMP tables.
        if (traits().changesschema && !result_->error())
            while (Statement::next()) { }
    }
    // A failed result has no rows, so the caller's loop ends at once and learns the reason from
    // finish().
    return ++row_ < result_->rows();
}

SqlError RemoteStatement::finish()
{
    // The local statement is finished even if the server has failed, but the server's error takes
    // precedence. Without result_, the following next() sends the command again.
    const SqlError error = result_ ? result_->error() : SqlError(), local = Statement::finish();
    result_.reset();
    return error ? error : local;
}

SqlError RemoteStatement::change(int &rows)
{
    next();
    // The count has to be read before finish(), which drops the result.
    rows = result_->error() ? 0 : result_->changed();
    return finish();
}

Value RemoteStatement::value(int column, ColType type) const
{
    const QByteArrayView cell = result_->cell(row_, column);
    if (cell.isNull())
        return {};
    switch (result_->kind(column)) {
    case ServerResult::Truth:
        return fitted(cell == "t" ? 1 : 0, type);
    case ServerResult::Whole:
        return fitted(cell.toLongLong(), type);
    case ServerResult::Number: {
        // Digits without an exponent stay exact until they are rounded; a float such as 1.5e-07
        // takes the way through double.
        const auto exact = Decimal::fromtext(QString::fromLatin1(cell)); // null if it has an exponent
        return fitted(exact ? exact->rounded(type.places()) : Decimal::fromdouble(cell.toDouble(), type.places()),
                      type);
    }
    case ServerResult::Text:
        break;
    }
    return fitted(cell.data(), int(cell.size()), type);
}
