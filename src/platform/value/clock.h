#pragma once

#include <QDateTime>

// The program's clock. Nothing else asks the computer for the time.
QDate today();
QDateTime now();

// Makes the program's clock follow the server's, so that all desks date their work alike. `server` is the time there
// now; an invalid one returns to the computer's clock.
void followclock(const QDateTime &server);
QDate owntoday(); // by the computer's clock, even while the program follows the server's

// Stops the clock at a moment, for tests; an invalid one lets it run again.
void setclock(const QDateTime &moment);
