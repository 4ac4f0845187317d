#pragma once

#include "platform/value/value.h"

#include <QList>
#include <QString>

#include <functional>

// A function of the application that expressions may call. It is called anew at each
// evaluation, also while a grid is painted, and gets nulls as they are.
struct OwnFunction {
    QString name; // in any letter case; the built-in functions go first
    int arguments = 0;
    char type = 't'; // as Expression::resulttype()
    std::function<Value(const QList<Value> &arguments)> call;
};

// For expressions that are compiled from now on; replaces one of the same name.
void registerfunction(const OwnFunction &function);
