// What happens when the database refuses a statement, or a typed text or an expression is invalid.

#include "uibase/data/n_custom_message.h"
#include "uibase/grid/spreadsheettext.h"
#include "uibase/grid/u_dw.h"
#include "uibase/tree/f_edit_code.h"

#include "platform/ui/messagebox.h"
#include "platform/ui/window.h"
#include "platform/value/clock.h"
#include "platform/value/convert.h"
#include "services/globals.h"
#include "services/messages.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

using namespace Qt::StringLiterals;

// --- the database -----------------------------------------------------------------

static QString explained(int code, const QString &text)
{
    switch (code) {
    case Transaction::DuplicateKey:
    case Transaction::DuplicateIndex:
        return u"不允许重复的值出现重复！"_s;
    case Transaction::NoSuchColumn:
        return u"表结构和程序中使用的不一致，可能是程序版本不一致，请联系软件开发商!"_s;
    case Transaction::NoSuchTable:
    case 942:
        return u"无法找到需要的表，可能是数据库遭到意外的破坏，请联系软件开发商!"_s;
    case Transaction::TooLarge:
        return u"输入的数值太大，已经超过系统定义的最大值!"_s;
    case Transaction::RowVanished:
        return u"这条记录已经在别处被修改或删除，不能保存！请按“恢复”或重新打开本窗口后再试。"_s;
    case Transaction::NotConnected:
    case Transaction::DiskFull:
    case Transaction::Busy:
    case Transaction::ReadOnly:
    case Transaction::Moved:
    case Transaction::Damaged:
    case Transaction::Undone:
    case Transaction::Lent:
    case Transaction::Disconnected:
        return text;
    default:
        return u"还没有解释的错误!请查看详细信息!"_s;
    }
}

// The error text has the column's name in the database; the user reads its caption.
QString u_dw_base::missingvalue(const QString &errortext, int row)
{
    static const QRegularExpression names(u"column '([^']*)'(.*table '([^']*)')?"_s);
    const QRegularExpressionMatch match = names.match(errortext);
    if (!match.hasMatch())
        return u"有些项目必须输入，请仔细检查!"_s;

    // The caller still needs the error of the failed save.
    const QScopedValueRollback code(sqlca.sqlcode), dbcode(sqlca.sqldbcode), rows(sqlca.sqlnrows);
    const QScopedValueRollback text(sqlca.sqlerrtext);
    QString caption;
    bool found = false;
    if (!sqlca.read(u"select fcname from t_sql_manage_field where tname = ? and fname = ?"_s,
                    {match.captured(3), match.captured(1)}, {&caption}, &found) &&
        found)
        of_showmissing(row, match.captured(1));
    return caption.isEmpty() ? u"有些项目必须输入，请仔细检查!"_s : caption + u"必须输入，请仔细检查!"_s;
}

void u_dw::of_showmissing(int row, const QString &field)
{
    const QString column = of_getcolnamebyfieldname(field);
    of_showagain(column);
    scrolltorow(row);
    setcolumn(column);
}

QString u_dw_base::of_explain(int code, const QString &text, int row)
{
    return code == Transaction::MissingValue ? missingvalue(text, row) : explained(code, text);
}

QString u_dw_base::of_explaintaken(const QString &code) const { return f_codetaken(code); }

// A code that another record has is not a database error: a notice says which code, and the cursor moves to its cell.
// False for a grid without codes.
bool u_dw_base::refusetaken(Buffer buffer, int row)
{
    int column = definition().columncount();
    while (column && !definition().column(column).is(Prop::Unique))
        column--;
    if (!column)
        return false;
    sqlca.rollback(); // other desks must not wait until the user closes the notice
    f_msginfo(of_explaintaken(getitem(row, column, buffer).text()));
    if (buffer == Primary && moveto(row, column) == 1)
        setfocus();
    return true;
}

int u_dw_base::dberror(int code, const QString &text, const QString &sql, Buffer buffer, int row)
{
    if (ask("pfc_dberror", &u_dw_base::pfc_dberror, code, text, sql, buffer, row) == 1 ||
        (code == Transaction::DuplicateIndex && refusetaken(buffer, row)))
        return 1;
    const QString explanation = of_explain(code, text, row);
    usemessage.stringparm = u"%1@@@出错行号=%2\r\n出错代号=%3\r\n出错信息=%4\r\n出错语句=%5\r\n出错缓冲区=%6"_s.arg(
        explanation, QString::number(row), QString::number(code), text, sql, f_buffername(buffer));
    openwindow(u"w_dberror"_s);
    if (buffer == Primary) {
        scrolltorow(row);
        setfocus();
    }
    return 1;
}

// --- a typed text -------------------------------------------------------------------

QString u_dw_base::of_explaininvalid(int column, const QString &data) const
{
    const ColType type = definition().column(column).coltype;
    if (type.kind == ColType::Char && data.size() > type.size)
        return u"数据 %1 太长，最多 %2 个字!"_s.arg(f_beginning(data), QString::number(type.size));
    return u"数据 %1 无效!"_s.arg(f_beginning(data));
}

QString u_dw::of_explaininvalid(int column, const QString &data) const
{
    return u_dw_base::of_explaininvalid(column, data) + u"如果要取消输入请按取消键(ESC)"_s;
}

// What helps the user on after a refused text, as a paragraph: how to type a date, what a number counts, or where a
// list gets its entries.
static QString advice(const GridObject &column, const QString &unit)
{
    const QString place = f_wherenew(column.text(Prop::DddwName));
    const bool isdate = column.coltype.ismoment() && column.coltype.kind != ColType::Time;
    return !place.isEmpty() ? u"\r\n\r\n请少输入几个字再找。新的请先录入："_s + place
        : isdate            ? u"\r\n\r\n日期请这样录入："_s + totext(today())
        : !unit.isEmpty()   ? u"\r\n\r\n请只输入数字，这里的单位是“%1”。"_s.arg(unit)
                            : QString();
}

int u_dw_base::itemerror(int row, const Item &dwo, const QString &data)
{
    const int answer = ask("pfc_itemerror", &u_dw_base::pfc_itemerror, row, dwo, data);
    const GridObject &column = definition().column(dwo.id);
    if (answer == 0)
        messagebox(u"数据有效性验证错误"_s, of_explaininvalid(dwo.id, data) + advice(column, unitof(column, row)),
                   Information, OK, 1, TypesOn);
    return answer == 2 || answer == 3 ? answer : 1;
}

// --- an expression --------------------------------------------------------------------

int u_dw_base::error(int number, const QString &text, const QString &object, const QString &script, int line, int)
{
    tell("pfc_error", &u_dw_base::pfc_error);
    return f_griderror(number, text, object, script, line);
}
