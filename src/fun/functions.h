#pragma once

#include "platform/sql/reading.h"
#include "platform/value/decimal.h"

#include <QString>

void registerfun(); // from then on the expressions of grids can call these four

QString f_qymc(); // the own company's name
QString f_yhmc(); // the user's name

// What a partner of that name owes; 0 when there is none, or several.
Reading<Decimal> f_khqk(const QString &askhmc);

// A value of the login by its name: "coname" is the company's. "" for every other name.
QString f_getgvar(const QString &asgvar);
