#pragma once

#include "platform/sql/filecheck.h"
#include "platform/sql/statement.h"

#include <QCache>
#include <QHash>

#include <functional>

class Remote;
struct sqlite3;

// The open file behind a Transaction, with its prepared statements.
//
// When connected to a server it holds an empty copy of the company in memory instead. Every statement is prepared on
// that copy, so that names, types and most errors are the same as on a file; Remote then runs it.
class Connection
{
public:
    Connection();
    ~Connection();
    Connection(const Connection &) = delete;
    Connection &operator=(const Connection &) = delete;

    SqlError open(const QString &file);
    SqlError reclaim(); // removes the mark of a lent file, after open() has refused it
    SqlError open(const ServerAddress &server);
    SqlError check(const std::function<void(const QString &)> &later);
    const QString &file() const { return file_; }

    // Prepares the text, unless the statement is cached, binds the arguments and calls `run`; then does the same for
    // the statements that follow. The first one that changes the file begins a transaction, which is rolled back if
    // that statement fails.
    using Run = std::function<SqlError(Statement &)>;
    SqlError use(const QString &sql, const Arguments &args, const Run &run);
    // Runs several statements that only change rows, see Transaction::execall().
    SqlError change(const QList<Transaction::Change> &changes, QList<int> &touched);
    // Only prepares; leaves the statement null for a blank text.
    SqlError prepare(const QString &sql, const Arguments &args, std::unique_ptr<Statement> &statement);

    SqlError commit();
    SqlError rollback();
    bool ischanging() const { return working_; }
    quint32 version();
    QString digest(const QString &select);
    // While on, whatever reaches beyond the file is refused, and no statement ends the transaction.
    void confine(bool on);

    // The columns of a table or view, with names in lower case; empty if it is unknown.
    [[nodiscard]] SqlError readcolumns(const QString &table, QList<SqlColumn> &columns);
    bool keepssequence(const QString &table, const QString &column) const; // declared autoincrement

private:
    SqlError opendatabase(const QString &name);
    SqlError opencopy();
    SqlError lent();
    SqlError perform(const QString &sql, const Arguments &args, const Run &run);
    SqlError begin();
    SqlError control(const QString &command);
    SqlError execute(const char *sql);
    void forget(); // what depends on the schema

    struct Watch;
    ColType comparedtype(const SqlVariable &variable, const Watch &seen, const SqlColumnsOf &columnsof);
    static int watch(void *connection, int action, const char *first, const char *second, const char *schema,
                     const char *);

    QString file_;
    sqlite3 *database_ = nullptr;
    std::unique_ptr<Remote> remote_;
    int session_ = 0;      // the server session whose TEMP tables the copy has
    SqlError lent_;        // the refusal of a lent file, once its mark has been seen
    bool working_ = false; // a transaction was begun, and neither commit() nor rollback() has ended it
    bool confined_ = false;
    QCache<QString, Statement> statements_{200};
    QHash<QString, QList<SqlColumn>> tables_;
    Watch *watch_ = nullptr; // set while a statement is prepared
    SqlError damage_;
    std::unique_ptr<FileCheck> search_;
};
