/*
 * Turns the last failure of an SQLite connection into a SqlError with a code of Transaction and a
 * text for the user. lasterror() goes from the exact to the vague: constraint codes first, then
 * general conditions, then the wording of the message.
 */
#include "platform/sql/sqlerror.h"

#include "platform/sql/transaction.h"

#include <QRegularExpression>

#include <sqlite3.h>

using namespace Qt::StringLiterals;

namespace
{
const struct {
    int result;
    const char16_t *text;
} conditions[] = {
    {SQLITE_BUSY, u"数据文件正被其他程序使用，请稍后再试！"},
    {SQLITE_LOCKED, u"数据正在使用中，请稍后再试！"},
    {SQLITE_READONLY, u"数据文件是只读的，不能修改！"},
    {SQLITE_FULL, u"磁盘空间不足，数据没有保存！"},
    {SQLITE_IOERR, u"读写数据文件时出错！"},
    {SQLITE_CANTOPEN, u"无法打开数据文件！"},
    {SQLITE_CORRUPT, u"数据文件已经损坏！"},
    {SQLITE_NOTADB, u"该文件不是数据文件！"},
    {SQLITE_INTERRUPT, u"操作已经中断！"},
};

// The database has one result for all errors in a statement and tells them apart in words.
const struct {
    const char16_t *pattern;
    int code;
} messages[] = {
    {u"^no such (table|view|index)", Transaction::NoSuchTable},
    {u"^no such column|has no column named", Transaction::NoSuchColumn},
    {u"already exists$|^there is already|^duplicate column name", Transaction::ObjectExists},
};
}

// For errors found by the program itself, not by the database.
SqlError refusal(const QString &text) { return {Transaction::OtherError, text}; }

// Call it right after the failure: the next call on the same connection may replace both code and
// message.
SqlError lasterror(sqlite3 *database)
{
    const int result = sqlite3_extended_errcode(database);
    const QString text = QString::fromUtf8(sqlite3_errmsg(database));
    switch (result) {
    case SQLITE_CONSTRAINT_PRIMARYKEY:
    case SQLITE_CONSTRAINT_ROWID:
        return {Transaction::DuplicateKey, text};
    case SQLITE_CONSTRAINT_UNIQUE:
        return {Transaction::DuplicateIndex, text};
    case SQLITE_CONSTRAINT_NOTNULL: {
        // "NOT NULL constraint failed: table.column"
        const QString place = text.section(u' ', -1).toLower();
        // "Khdm.Name" gives column 'name' of table 'khdm'.
        return {
            Transaction::MissingValue,
            u"column '%1' of table '%2' must have a value"_s.arg(place.section(u'.', 1), place.section(u'.', 0, 0))};
    }
    }
    // The low byte of an extended code is the primary one: SQLITE_IOERR_READ is 266, and 266 &
    // 0xff is 10, SQLITE_IOERR.
    for (const auto &condition : conditions)
        if ((result & 0xff) == condition.result)
            return {Transaction::OtherError, QString::fromUtf16(condition.text)};
    // The first pattern that matches decides.
    for (const auto &message : messages)
        if (text.contains(QRegularExpression(QString::fromUtf16(message.pattern))))
            return {message.code, text};
    return {Transaction::OtherError, text};
}
