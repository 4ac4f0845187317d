/*
 * Helpers that work on a GridCore, so that different kinds of grid can share them. They build and
 * test computed columns, create a grid from a SELECT, and record errors.
 */
#include "uibase/data/anygrid.h"

#include "platform/ui/application.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

QString f_mk_jsl(const QString &name, const QString &expression)
{
    // Tildes are doubled first, or those added before quotes would be doubled too: x='a' becomes
    // x=~'a~'. Both values are inserted in one pass, so a %1 inside the expression survives.
    return u"create compute(band=Detail  Visible='0' alignment='0' border='0'"
           " x='0' y='0' height='68' width='100' format='[general]'  name=%1  expression='%2'"
           "  background.mode='1' background.color='16777215')"_s.arg(
               name, QString(expression).replace(u'~', u"~~"_s).replace(u'\'', u"~'"_s));
}

int f_c_jsl(GridCore &grid, const QString &name, const QString &expression)
{
    static const QRegularExpression plain(uR"(\A[\p{L}_][\p{L}\d_]*\z)"_s);
    if (!plain.match(name).hasMatch() || grid.definition().find(name) ||
        !grid.modify(f_mk_jsl(name, expression)).isEmpty())
        return -1;
    // The grid may accept a column that it cannot evaluate. A trial evaluation then gives "!", and
    // the column is removed again.
    if (grid.describe(u"evaluate('isnull(%1)',0)"_s.arg(name)) != u"!")
        return 1;
    grid.modify(u"destroy "_s + name);
    return -1;
}

bool f_gridfromsql(GridCore &grid, const QString &select, QString &reason, Transaction &transaction)
{
    const QString definition = transaction.syntaxfromsql(select, u"style(type=grid)"_s, reason);
    if (!reason.isEmpty() || grid.create(definition, reason) < 0)
        return false;
    grid.settransobject(transaction);
    return true;
}

int f_griderror(int number, const QString &text, const QString &object, const QString &script, int line)
{
    platform::error = {number, text, {}, object, script, line};
    return message.stringparm == u"ExceptionIgnore!";
}

QString f_buffername(Buffer buffer)
{
    return buffer == Primary ? u"Primary"_s : buffer == Delete ? u"Delete"_s : u"Filter"_s;
}
