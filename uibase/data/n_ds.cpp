/*
 * Loads rows and gives a database error back to the caller instead of showing it. While
 * i_b_loading is set, dberror only records the failure; at other times it also shows a message for
 * the codes in its table and returns 0 for others. of_read returns the recorded failure,
 * of_getdatafromsql the text of the transaction.
 */
#include "uibase/data/n_ds.h"

#include "platform/ui/application.h"
#include "platform/ui/messagebox.h"
#include "platform/value/convert.h"

#include <QScopedValueRollback>

using namespace Qt::StringLiterals;

bool n_ds::of_getdatafromsql(const QString &as_sql, QString &as_err, const Arguments &args)
{
    const QString definition = sqlca.syntaxfromsql(as_sql, u"style(type=grid)"_s, as_err);
    if (!as_err.isEmpty() || create(definition, as_err) < 0)
        return false;
    settransobject(sqlca);
    // Put back on every way out, so that later errors are shown again.
    const QScopedValueRollback loading(i_b_loading, true);
    if (retrieve(args) >= 0)
        return true;
    as_err = sqlca.sqlerrtext;
    return false;
}

SqlError n_ds::of_read(const Arguments &args)
{
    const QScopedValueRollback loading(i_b_loading, true);
    // Set beforehand because retrieve can fail without calling dberror, which otherwise overwrites
    // it.
    i_failure = refusal(u"没有可以读取的数据！"_s); // without a SELECT or a transaction
    return retrieve(args) < 0 ? i_failure : SqlError();
}

int n_ds::dberror(int code, const QString &text, const QString &sql, Buffer buffer, int row)
{
    static const QHash<int, QString> messages = {
        {Transaction::RowVanished, u"并行操作错误码!(数据库数据已被同时操作的其他人修改)"_s},
        {Transaction::DuplicateKey, u"主索引重复!"_s},
        {Transaction::MissingValue, u"非空字段未输入值!"_s},
        {Transaction::DuplicateIndex, u"不允许重复的项目，出现重复值!"_s},
    };
    i_failure = {code, text};
    if (i_b_loading)
        return 1;
    if (!messages.contains(code))
        return 0;
    // Indexed by the Buffer value, so the order must match that type.
    static const QString buffers[] = {u"Primary"_s, u"Delete"_s, u"Filter"_s};
    messagebox(u"数据窗口出错"_s,
               u"%1\r\n出错代号=%2\r\n出错文本=%3\r\n出错语法=%4\r\n出错缓冲区=%5\r\n出错行号=%6"_s.arg(
                   messages[code], QString::number(code), text, sql, buffers[buffer], QString::number(row)));
    return 1;
}

int n_ds::error(int number, const QString &text, const QString &object, const QString &script, int line, int)
{
    platform::error = {number, text, {}, object, script, line};
    return 0;
}
