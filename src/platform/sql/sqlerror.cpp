#include "platform/sql/sqlerror.h"

#include "platform/sql/transaction.h"

#include <QRegularExpression>

#include <sqlite3.h>

#include <cerrno>

using namespace Qt::StringLiterals;

namespace
{
const struct {
    int result; // extended codes come before their primary one
    int code;
    const char16_t *text;
} conditions[] = {
    {SQLITE_BUSY, Transaction::Busy, u"数据文件正被其他程序使用，请稍后再试！"},
    {SQLITE_LOCKED, Transaction::Busy, u"数据正在使用中，请稍后再试！"},
    {SQLITE_READONLY_DBMOVED, Transaction::Moved, u"数据文件已经被删除、移动或替换，数据没有保存！请重新登录。"},
    {SQLITE_READONLY, Transaction::ReadOnly, u"数据文件是只读的，不能修改！"},
    {SQLITE_FULL, Transaction::DiskFull, u"硬盘满了，数据没有保存！请先腾出空间。"},
    {SQLITE_CORRUPT, Transaction::Damaged, u"数据文件已经损坏！"},
    {SQLITE_NOTADB, Transaction::Damaged, u"该文件不是数据文件！"},
    {SQLITE_IOERR, Transaction::OtherError, u"读写数据文件时出错！"},
    {SQLITE_CANTOPEN, Transaction::OtherError, u"无法打开数据文件！"},
    {SQLITE_INTERRUPT, Transaction::OtherError, u"操作已经中断！"},
};

// The database returns the same code for all errors in a statement; only the message tells them apart.
const struct {
    const char16_t *pattern;
    int code;
} messages[] = {
    {u"^no such (table|view|index)", Transaction::NoSuchTable},
    {u"^no such column|has no column named", Transaction::NoSuchColumn},
    {u"already exists$|^there is already|^duplicate column name", Transaction::ObjectExists},
};

SqlError condition(int result)
{
    for (const auto &known : conditions)
        if (result == known.result || (result & 0xff) == known.result)
            return {known.code, QString::fromUtf16(known.text)};
    return {};
}

// The database reports a full disk only when a write runs out of room, not when there is none for the journal's
// directory entry, nor at a quota or a limit on the file's size.
bool outofroom(sqlite3 *database)
{
    const int result = sqlite3_errcode(database) & 0xff, reason = sqlite3_system_errno(database);
    return (result == SQLITE_IOERR || result == SQLITE_CANTOPEN) &&
        (reason == ENOSPC || reason == EDQUOT || reason == EFBIG);
}
}

SqlError refusal(const QString &text) { return {Transaction::OtherError, text}; }

SqlError errorof(int code)
{
    for (const auto &known : conditions)
        if (code == known.code)
            return {code, QString::fromUtf16(known.text)};
    Q_UNREACHABLE();
}

SqlError missingvalue(const QString &table, const QString &column)
{
    return {Transaction::MissingValue, u"column '%1' of table '%2' must have a value"_s.arg(column, table)};
}

SqlError undone() { return {Transaction::Undone, u"数据库已经撤消了本次操作，请再试一次！"_s}; }

SqlError notinupgrade() { return refusal(u"升级文件不能使用这种语句！"_s); }

SqlError lasterror(sqlite3 *database)
{
    const int result = sqlite3_extended_errcode(database);
    const QString text = QString::fromUtf8(sqlite3_errmsg(database));
    switch (result) {
    case SQLITE_CONSTRAINT_PRIMARYKEY:
    case SQLITE_CONSTRAINT_ROWID:
        return {Transaction::DuplicateKey, text};
    case SQLITE_AUTH:
        return notinupgrade();
    case SQLITE_CONSTRAINT_UNIQUE:
        return {Transaction::DuplicateIndex, text};
    case SQLITE_CONSTRAINT_NOTNULL: {
        // "NOT NULL constraint failed: table.column"
        const QString place = text.section(u' ', -1).toLower();
        return missingvalue(place.section(u'.', 0, 0), place.section(u'.', 1));
    }
    }
    if (const SqlError error = condition(outofroom(database) ? SQLITE_FULL : result))
        return error;
    for (const auto &message : messages)
        if (text.contains(QRegularExpression(QString::fromUtf16(message.pattern))))
            return {message.code, text};
    return {Transaction::OtherError, text};
}

// The work is stored as soon as its journal is gone, whatever fails after that.
SqlError commitwork(sqlite3 *database)
{
    sqlite3_exec(database, "commit", nullptr, nullptr, nullptr);
    switch (sqlite3_extended_errcode(database)) {
    case SQLITE_OK:
    case SQLITE_IOERR_DIR_FSYNC:
    case SQLITE_IOERR_RDLOCK: // these two from releasing the lock
    case SQLITE_IOERR_UNLOCK:
        return {};
    case SQLITE_IOERR_DELETE_NOENT: { // the journal is gone already, or has moved with the file
        int moved = 1;
        sqlite3_file_control(database, "main", SQLITE_FCNTL_HAS_MOVED, &moved);
        return moved ? errorof(Transaction::Moved) : SqlError();
    }
    }
    return lasterror(database);
}
