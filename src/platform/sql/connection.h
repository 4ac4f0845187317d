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
// At a server it holds an empty copy of the company in memory instead. That prepares every
// statement, so that names, types and most refusals are those of a file; Remote runs it.
class Connection
{
public:
    Connection();
    ~Connection();
    Connection(const Connection &) = delete;
    Connection &operator=(const Connection &) = delete;

    SqlError open(const QString &file);
    SqlError reclaim(); // drops the mark of a lent file, for which open() has refused it
    SqlError open(const ServerAddress &server);
    SqlError check(const std::function<void(const QString &)> &later);
    const QString &file() const { return file_; }

    // Prepares the text, or takes it from the statements kept, binds the arguments
    // and lets `run` go through it; then the same with the statements that follow.
    // The first one that changes the file begins a transaction; when it fails, that
    // transaction ends again.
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

    // Of a table or view, names in small letters; empty for an unknown one.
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
    int session_ = 0;      // of the server, the one whose TEMP tables the copy knows
    SqlError lent_;        // the refusal of a lent file, once its mark was seen
    bool working_ = false; // a transaction was begun, and neither commit() nor rollback() has ended it
    bool confined_ = false;
    QCache<QString, Statement> statements_{200};
    QHash<QString, QList<SqlColumn>> tables_;
    Watch *watch_ = nullptr; // while a statement is prepared
    SqlError damage_;
    std::unique_ptr<FileCheck> search_;
};
