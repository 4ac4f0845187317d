#pragma once

#include <QDateTime>

// The program's clock. Nothing else asks the computer for the time.
QDate today();
QDateTime now();

// At a server its clock counts, so that all desks date their work alike: this is what it shows at the
// moment, and from there on it goes by itself. An invalid one lets the computer's count again.
void followclock(const QDateTime &server);
QDate owntoday(); // by the computer's clock, also while the server's counts

// Stops the clock at a moment, for tests; an invalid one lets it run again.
void setclock(const QDateTime &moment);
