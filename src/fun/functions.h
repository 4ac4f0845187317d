#pragma once

#include "platform/sql/reading.h"
#include "platform/value/decimal.h"

#include <QString>

void registerfun(); // lets the expressions of grids call these four

QString f_qymc(); // the name of the user's company
QString f_yhmc(); // the user's name

// What a partner of that name owes; 0 when there is none, or several.
Reading<Decimal> f_khqk(const QString &askhmc);

// Returns a value of the login: for "coname" the name of the company, otherwise "".
QString f_getgvar(const QString &asgvar);
