#pragma once

#include <QDateTime>

// The program's clock. Nothing else asks the computer for the time.
QDate today();
QDateTime now();

// Stops the clock at a moment, for tests; an invalid one lets it run again.
void setclock(const QDateTime &moment);
