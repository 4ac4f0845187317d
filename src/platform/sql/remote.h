#pragma once

#include "platform/sql/longwait.h"
#include "platform/sql/serveraddress.h"
#include "platform/sql/serverlink.h"
#include "platform/sql/statement.h"

// A desk's session with the server that has the company on loan, made to behave like a file.
//
// One desk writes at a time: a transaction begins by locking the only row of keeper.state. A statement that fails
// leaves its transaction as it was. When the connection breaks, open work fails until it is rolled back; nothing is
// ever sent twice. The program's clock follows the server's.
class Remote
{
public:
    ~Remote();

    SqlError open(const ServerAddress &address);
    // Call it between transactions. Restores a broken connection, but only to the same loan of the file, or to a later
    // one if the work of this loan was written back first.
    SqlError revive();
    int session() const { return session_; } // differs for each connection; TEMP tables end with it

    const QString &file() const { return file_; }        // its path on the server machine
    const QByteArray &schema() const { return schema_; } // the statements that create the file's tables and views

    SqlError begin();
    ServerResult run(const ServerLink::Command &command);
    // Runs them in the open transaction, in one round trip. From the first failure on, all results have its error.
    QList<ServerResult> run(const QList<ServerLink::Command> &commands);
    SqlError commit();
    void rollback();
    quint32 version();

private:
    SqlError connect();
    SqlError outcome(const QString &token);

    ServerAddress address_;
    ServerLink link_;
    int session_ = 0;
    QString file_, token_;
    QByteArray schema_;
    QByteArray writer_;              // the server's ID of the open transaction; empty without one
    std::optional<ServerWait> wait_; // for the whole transaction: many short round trips may add up
    bool undone_ = false;            // the server has rolled that transaction back
    quint32 version_ = 0;
};

// A statement that is prepared on the empty copy of the company and run by the server.
class RemoteStatement : public Statement
{
public:
    RemoteStatement(sqlite3_stmt *handle, const SqlText &text, const Traits &traits, Remote &remote);

    bool next() override;
    SqlError finish() override;
    SqlError change(int &rows) override;
    const ServerLink::Command &command() const { return command_; } // as bound
    Value value(int column, ColType type) const override;

private:
    void put(int number, const SqlVariable &variable, const Value &value) override;

    Remote &remote_;
    ServerLink::Command command_;
    std::optional<ServerResult> result_; // from the first next() until finish()
    int row_ = -1;
};
