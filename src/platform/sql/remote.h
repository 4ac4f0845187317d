#pragma once

#include "platform/sql/longwait.h"
#include "platform/sql/serveraddress.h"
#include "platform/sql/serverlink.h"
#include "platform/sql/statement.h"

// A desk's session with the server that has the company on loan, made to behave like a file.
//
// One desk writes at a time: a transaction begins by taking the one row of keeper.state.
// A statement that fails leaves its transaction as it was. When the line breaks, open work
// fails until it is rolled back; nothing is ever sent twice. The program's clock follows the server's.
class Remote
{
public:
    ~Remote();

    SqlError open(const ServerAddress &address);
    // Between transactions: connects again if the line has broken, but only to its own loan or
    // to a later one of the file that its own has returned.
    SqlError revive();
    int session() const { return session_; } // another number for each; TEMP tables end with it

    const QString &file() const { return file_; }        // as the server machine names it
    const QByteArray &schema() const { return schema_; } // the statements that make the file's tables and views

    SqlError begin();
    ServerResult run(const ServerLink::Command &command);
    // In the open transaction, in one round trip. From the first that fails on, all answer with its error.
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
    QByteArray writer_;              // the server's number of the open transaction; empty without one
    std::optional<ServerWait> wait_; // for all of that transaction, since its round trips may be short ones
    bool undone_ = false;            // the server has taken that transaction back
    quint32 version_ = 0;
};

// A statement that the empty copy of the company has prepared, and that the server runs.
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
    std::optional<ServerResult> result_; // from the first row until finish()
    int row_ = -1;
};
