/*
 * Builds the text of a grid definition from a SELECT that is prepared but not run here. The
 * statement supplies its columns and tables, and keyof() the key of the first table. From these
 * updatetable() decides whether the grid can be saved, and each column gets a line with a name
 * unlike those before it. A failure on the way reaches err through answer().
 */
#include "platform/sql/connection.h"
#include "platform/value/convert.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace
{
// The table that the rows can be saved to, if the SELECT reads no other and returns its whole key; otherwise "".
QString updatetable(const QStringList &tables, const QList<Transaction::Column> &columns, const QStringList &key)
{
    // Without the test for an empty key, all_of would be true for a table that has none.
    if (tables.size() != 1 || key.isEmpty())
        return {};
    const bool complete = std::all_of(key.begin(), key.end(), [&](const QString &name) {
        return std::any_of(columns.begin(), columns.end(), [&](const auto &column) { return column.origin == name; });
    });
    return complete ? tables.first() : QString();
}

// The wanted name if it is an identifier, else "field_…"; numbered if it is already taken.
QString columnname(const QString &wanted, const QStringList &taken)
{
    static const QRegularExpression name(uR"(^(?!null$)[\p{L}_][\p{L}\d_]*$)"_s,
                                         QRegularExpression::CaseInsensitiveOption);
    const QString first = name.match(wanted).hasMatch() ? wanted.toLower() : u"field_%1"_s.arg(taken.size() + 1);
    QString result = first;
    // The number is added to the first name, not to the last attempt: three columns called khmc
    // become khmc, khmc_2 and khmc_3.
    for (int n = 2; taken.contains(result); ++n)
        result = u"%1_%2"_s.arg(first).arg(n);
    return result;
}
}

QString Transaction::syntaxfromsql(const QString &select, const QString &style, QString &err)
{
    err.clear();
    std::unique_ptr<Statement> statement;
    SqlError error = connection_ ? connection_->prepare(select, {}, statement) : notconnected();
    const QList<Column> columns = statement ? statement->columns() : QList<Column>();
    if (!error && columns.isEmpty())
        error = refusal(u"这不是查询语句！"_s);
    const QStringList tables = statement ? statement->traits().tables : QStringList();
    // An earlier error is carried along in key, so the one check below covers all steps.
    const Reading<TableKey> key = error ? Reading<TableKey>(error) : keyof(tables.value(0));
    if (key.failed()) {
        err = answer(key.error()).text;
        return {};
    }

    const QString table = updatetable(tables, columns, key->columns);
    QString text = u"grid(processing=%1)\ntable("_s.arg(style.contains(u"form"_s, Qt::CaseInsensitive) ? 0 : 1);
    if (!table.isEmpty())
        text += u"updatetable=%1 "_s.arg(table);
    text += u"select=%1)\n"_s.arg(quoted(select));

    QStringList names;
    for (const Column &column : columns) {
        names.append(columnname(column.name, names));
        text += u"column(name=%1 coltype=%2 title=%3"_s.arg(names.last(), column.type.text(), quoted(column.name));
        // An alias needs its source: "khmc as name" from p_khxxb gives name=name and
        // dbname=p_khxxb.khmc. It is left out when the name equals the origin and updatetable
        // gives the table.
        if (column.origin.isEmpty())
            text += u" update=no"_s;
        else if (table.isEmpty() || column.origin != names.last())
            text += u" dbname=%1.%2"_s.arg(column.table, column.origin);
        if (!table.isEmpty() && key->columns.contains(column.origin))
            text += u" key=yes"_s;
        text += u")\n"_s;
    }
    return text;
}
