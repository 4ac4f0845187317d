#pragma once

#include "platform/sql/arguments.h"
#include "platform/sql/reading.h"
#include "platform/value/coltype.h"

#include <QList>
#include <QString>

#include <functional>
#include <memory>

class Connection;
class Statement;
struct ServerAddress;

// The connection to one company file, or to the server that has it on loan.
//
//     if (const SqlError failed = sqlca.read("select khmc, khdz from p_khxxb where khcode = :k", {k}, {&khmc, &khdz}))
//         return failed.text;
//
// A transaction begins by itself at the first changing statement and ends only
// with commit() or rollback(). Reads are finished before a call returns and hold
// no lock. Parameters are ":name" outside quotes, bound in the order of their
// first appearance, or "?".
//
// Statements return their error, which is false on success. Every operation also sets sqlcode and the fields next to
// it: 0 done, -1 failed, 100 no row (only from read). An UPDATE that touches no row succeeds; see sqlnrows.
class Transaction
{
public:
    // Values of sqldbcode that the program distinguishes; everything else is OtherError with the database's own text.
    enum Code {
        DuplicateKey = -193,
        DuplicateIndex = -196,
        MissingValue = -195, // sqlerrtext names "column 'x'" and "table 'y'"
        ObjectExists = -110, // table, view, index or column
        NoSuchTable = -141,
        NoSuchColumn = 904,
        TooLarge = 1438,  // a number that cannot be stored exactly
        RowVanished = -3, // only from grids
        // In these cases the statement is not at fault, and sqlerrtext is written for the user.
        NotConnected = -2,
        DiskFull = -11,
        Busy = -12,
        ReadOnly = -13,
        Moved = -14, // the file was deleted, renamed or replaced while in use
        Damaged = -15,
        Undone = -16,       // the database has rolled back the open work; further changes fail until rollback()
        Lent = -17,         // a server has the company; the file may be out of date
        Disconnected = -18, // from the server
        InDoubt = -19,      // only from commit(): the server may or may not have stored the work
        OtherError = -1,
    };

    Transaction();
    Transaction(const Transaction &) = delete;
    Transaction &operator=(const Transaction &) = delete;
    virtual ~Transaction(); // as disconnect()

    // Opens an existing company file and never creates one. A file that is missing, empty, truncated or not a database
    // is refused and left as it is.
    int connect(const QString &file);
    // Opens a file that was refused as Lent, and makes it the company again.
    int reclaim(const QString &file);
    // Connects to a server. Everything works as on a file, but permanent tables and views cannot be created, altered or
    // dropped. A broken connection is restored between transactions.
    int connect(const ServerAddress &server);
    // Checks the whole file for damage; call it before the first change. A large file is checked while the user works:
    // if it is damaged, further changes fail, and `later` is called.
    int check(const std::function<void(const QString &text)> &later = {});
    int disconnect(); // rolls back open work and leaves a single file
    bool isconnected() const;
    QString file() const; // the real path; with a server, on its machine

    // A SELECT of at most one row. Finding none is not an error: the targets keep their values, and `found` is false.
    [[nodiscard]] SqlError read(const QString &sql, const Arguments &args, const QList<Target> &targets,
                                bool *found = nullptr);
    // The same for one value; without a row it is null, 0 or "".
    template <typename T> Reading<T> readone(const QString &sql, const Arguments &args = {})
    {
        T value{};
        if (const SqlError failed = read(sql, args, {&value}))
            return failed;
        return value;
    }
    // A SELECT of any number of rows. It may fail after `row` has been called for some of them.
    using Row = std::function<void(Value *values)>;
    [[nodiscard]] SqlError readrows(const QString &sql, const Arguments &args, const Row &row);

    [[nodiscard]] SqlError exec(const QString &sql, const Arguments &args = {});
    // Runs several changes in their order, each a single INSERT, UPDATE or DELETE, up to the first that fails; those
    // before it remain. A server gets them in one round trip, so use it where no change depends on the result of
    // another. `touched` gets the number of rows for each change made.
    struct Change {
        QString sql;
        Arguments args;
    };
    [[nodiscard]] SqlError execall(const QList<Change> &changes, QList<int> *touched = nullptr);
    [[nodiscard]] SqlError immediate(const QString &text); // one statement or several; a blank text succeeds
    // The same for an upgrade file, see upgradesql.h. Its statements may change this company and nothing else, and only
    // the caller ends their transaction: ATTACH, VACUUM, PRAGMA, savepoints and any ROLLBACK are refused, COMMIT is
    // ignored.
    [[nodiscard]] SqlError upgrade(const QString &text);
    [[nodiscard]] SqlError commit();
    int rollback();
    bool ischanging() const; // a transaction is open; all other writers wait for its end

    // Changes whenever this program or another one has changed the file.
    quint32 version() const;
    // A digest of a SELECT's rows; while it stays the same, a caller that has them need not fetch them again. "" on a
    // file, where fetching them is as fast.
    QString digest(const QString &select) const;

    // The next key of a table whose keys the database generates: 1 above the highest one stored or handed out by this
    // process, even if rolled back; with autoincrement also above deleted ones. Begins a transaction, so that no other
    // program gets the same.
    Reading<qint64> newkey(const QString &table);

    // A grid definition with a column for each column of the SELECT; "" and a
    // reason in err when the statement is refused. The style is "style(type=grid)"
    // or "style(type=form)".
    QString syntaxfromsql(const QString &select, const QString &style, QString &err);

    int sqlcode = 0;
    int sqldbcode = 0;
    QString sqlerrtext;
    int sqlnrows = 0;

    // --- for the grid engine -------------------------------------------------

    // A column of a result: what it is called, where it comes from, and its
    // declared type, Any for an expression.
    struct Column {
        QString name, table, origin;
        ColType type;
    };
    // Reads the whole result. `start` gets its columns and may change their types to those it wants the values in;
    // `row` gets each row's values and may move them out.
    using Start = std::function<void(QList<Column> &columns)>;
    [[nodiscard]] SqlError query(const QString &sql, const Arguments &args, const Start &start, const Row &row);

    // Columns of a table's primary key, in order; a single whole-number key is
    // one that the database generates.
    struct TableKey {
        QStringList columns;
        bool generated = false;
    };
    Reading<TableKey> keyof(const QString &table);

    // The names of the parameters in the order of their arguments, "" for "?".
    static QStringList parameters(const QString &sql);

private:
    static SqlError notconnected();
    int open(const std::function<SqlError(Connection &)> &open);
    SqlError answer(const SqlError &error, int rows = 0); // sets sqlcode and the other fields
    SqlError use(const QString &sql, const Arguments &args, const std::function<SqlError(Statement &)> &run);

    std::unique_ptr<Connection> connection_;
};
