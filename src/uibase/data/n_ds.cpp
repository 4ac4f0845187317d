/*
 * Runs a SELECT into the rows and decides who hears of a failure. Errors arrive in dberror, which
 * stores them in i_failure; while i_b_loading is set it stays silent and the caller gets the
 * error, otherwise it shows a box. The public retrieve and update first check for a transaction
 * through isbound.
 */
#include "uibase/data/n_ds.h"

#include "platform/ui/messagebox.h"

#include <QScopedValueRollback>

using namespace Qt::StringLiterals;

bool n_ds::of_getdatafromsqlwithnoretrieve(const QString &as_sql, QString &as_err)
{
    return f_gridfromsql(*this, as_sql, as_err, sqlca);
}

bool n_ds::of_getdatafromsql(const QString &as_sql, QString &as_err, const Arguments &args)
{
    return of_getdatafromsql(as_sql, as_err, sqlca, args);
}

bool n_ds::of_getdatafromsql(const QString &as_sql, QString &as_err, Transaction &atr_uses, const Arguments &args)
{
    if (!f_gridfromsql(*this, as_sql, as_err, atr_uses))
        return false;
    // The earlier value comes back on every return, so later errors are shown again.
    const QScopedValueRollback loading(i_b_loading, true);
    if (retrieve(args) >= 0)
        return true;
    as_err = atr_uses.sqlerrtext;
    return false;
}

SqlError n_ds::of_read(const Arguments &args)
{
    const QScopedValueRollback loading(i_b_loading, true);
    i_failure = refusal(u"没有可以读取的数据！"_s); // remains if there is no SELECT or no transaction
    // Calls the base class directly: the override would report a missing transaction through
    // dberror, replacing the text prepared above with an empty one.
    return DataStore::retrieve(args) < 0 ? i_failure : SqlError();
}

int n_ds::retrieve(const Arguments &args) { return isbound() ? DataStore::retrieve(args) : -1; }

int n_ds::update(bool accept, bool resetflag) { return isbound() ? DataStore::update(accept, resetflag) : -1; }

bool n_ds::isbound()
{
    // Reporting through dberror gives the missing transaction the same box as other failures.
    if (!transaction())
        dberror(Transaction::OtherError, {}, {}, Primary, 0);
    return transaction();
}

// "" leaves the message to DataStore.
QString n_ds::explained(int code, const QString &text) const
{
    switch (code) {
    case Transaction::OtherError:
        // With a transaction present, this code says nothing about its setup, so the text is left
        // empty.
        return transaction() ? QString() : u"连接数据库失败(事务对象配置不完整)!"_s;
    case Transaction::NotConnected:
        return u"连接数据库失败!"_s;
    case Transaction::RowVanished:
        return u"并行操作错误码!(数据库数据已被同时操作的其他人修改)"_s;
    case -4:
        return u"往数据库写入二进制数据失败!"_s;
    case Transaction::DuplicateKey:
        return u"主索引重复!"_s;
    case Transaction::TooLarge:
    case -157:
        return u"你输入的值太大!"_s;
    case Transaction::MissingValue:
        return u"非空字段未输入值!"_s;
    case Transaction::DuplicateIndex:
        return u"不允许重复的项目，出现重复值!"_s;
    case Transaction::DiskFull:
    case Transaction::Busy:
    case Transaction::ReadOnly:
    case Transaction::Moved:
    case Transaction::Damaged:
        // The database's own words serve as the explanation here.
        return text;
    default:
        return {};
    }
}

int n_ds::dberror(int code, const QString &text, const QString &sql, Buffer buffer, int row)
{
    // Stored before the silent return, since of_read hands it to its caller.
    i_failure = {code, text};
    if (i_b_loading)
        return 1;
    const QString explanation = explained(code, text);
    if (explanation.isEmpty())
        return 0;
    messagebox(u"数据窗口出错"_s,
               u"%1\r\n出错代号=%2\r\n出错文本=%3\r\n出错语法=%4\r\n出错缓冲区=%5\r\n出错行号=%6"_s.arg(
                   explanation, QString::number(code), text, sql, f_buffername(buffer), QString::number(row)));
    return 1;
}

int n_ds::itemerror(int, const Item &, const QString &data)
{
    messagebox(u"数据有效性验证错误"_s, u"数据 %1 无效!"_s.arg(data));
    return 1;
}

int n_ds::error(int number, const QString &text, const QString &object, const QString &script, int line, int)
{
    return f_griderror(number, text, object, script, line);
}
