#pragma once

#include "platform/sql/arguments.h"
#include "platform/value/coltype.h"

#include <QByteArray>
#include <QList>
#include <QStringList>

#include <functional>

// A parameter as the database sees it: one value of one argument, and the column
// that it is stored into or compared with.
struct SqlVariable {
    int argument = 0; // from 0, in the order of first appearance
    int element = 0;  // of a list
    QString table;    // as written before the column, perhaps an alias
    QString column;   // "" when the value goes into an expression
    bool stored = false;
    bool tested = false; // as in ":p is null", from which a server cannot infer its type
    ColType type{ColType::Any};

    bool operator==(const SqlVariable &) const = default;
};

// The first statement of a text, rewritten for the database: its parameters are numbered as both engines read them,
// lists are expanded, divisions keep their fraction, and what an UPDATE or INSERT calculates for a decimal column is
// rounded to the places of that column.
struct SqlText {
    QByteArray text; // with whatever follows the first statement
    QList<SqlVariable> variables;
    QStringList names; // of the parameters, one for each argument; "" for "?"
};

// A column of a table with its declared type.
struct SqlColumn {
    QString name;
    ColType type;
    int key = 0; // place in the primary key, from 1
};
using SqlColumnsOf = std::function<QList<SqlColumn>(const QString &table)>;

SqlText sqltext(const QString &sql, const Arguments &args, const SqlColumnsOf &columnsof);
