/*
 * Builds the temporary tables from which reports read. maketable replaces a whole table, while
 * fillcolumns keeps tmp_report_sp and renews only the columns it is given, so several preparations
 * can each contribute their own.
 */
#include "vantor/workdata.h"

using namespace Qt::StringLiterals;

namespace
{
// Columns are added when they are first filled, so that a report fails if its preparation
// never ran, rather than showing no stock.
SqlError addcolumns(const QStringList &columns)
{
    if (const SqlError failed =
            sqlca.exec(u"create temp table if not exists tmp_report_sp (spcode integer primary key)"_s))
        return failed;
    // A column left by an earlier run reports ObjectExists, which is no failure here; any other
    // error stops the work.
    for (const QString &column : columns)
        if (const SqlError failed = sqlca.exec(u"alter table tmp_report_sp add column %1 numeric(18,4)"_s.arg(column));
            failed && failed.code != Transaction::ObjectExists)
            return failed;
    // Runs on each call, so products added since the table was made get their row too.
    return sqlca.exec(u"insert into tmp_report_sp (spcode) select spcode from p_spxxb"
                      " where spcode > 0 and spcode not in (select spcode from tmp_report_sp)"_s);
}
}

SqlError maketable(const QString &table, const QString &select, const Arguments &args)
{
    if (const SqlError failed = sqlca.exec(u"drop table if exists "_s + table))
        return failed;
    return sqlca.exec(u"create temp table %1 as "_s.arg(table) + select, args);
}

SqlError fillcolumns(const QStringList &columns, const QString &select, const Arguments &args)
{
    // Columns a and b give "a = null, b = null" and "a = f.a, b = f.b".
    QStringList empty, filled;
    for (const QString &column : columns) {
        empty.append(column + u" = null"_s);
        filled.append(u"%1 = f.%1"_s.arg(column));
    }
    if (const SqlError failed = addcolumns(columns))
        return failed;
    // Clears the figures of the previous run first, since the update below does not touch products
    // that the SELECT lacks.
    if (const SqlError failed = sqlca.exec(u"update tmp_report_sp set "_s + empty.join(u", ")))
        return failed;
    return sqlca.exec(u"update tmp_report_sp set %1 from ("_s.arg(filled.join(u", ")) + select +
                          u") f where f.spcode = tmp_report_sp.spcode"_s,
                      args);
}
