#pragma once

#include "platform/value/value.h"

#include <QList>
#include <QString>

#include <functional>

// A function of the application that expressions may call. It is called at every evaluation, even while a grid is
// painted, and receives nulls as they are.
struct OwnFunction {
    QString name; // ignoring case; built-in functions take precedence
    int arguments = 0;
    char type = 't'; // as Expression::resulttype()
    std::function<Value(const QList<Value> &arguments)> call;
};

// For expressions that are compiled from now on; replaces one of the same name.
void registerfunction(const OwnFunction &function);
