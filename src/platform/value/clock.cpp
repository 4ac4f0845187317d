#include "platform/value/clock.h"

#include <ctime>

namespace
{
QDateTime stopped;
QDateTime started; // when this computer was started, by the server's clock; invalid without one

// Milliseconds since the computer was started. Unlike the computer's clock, this count is never set; unlike a
// QElapsedTimer, it goes on during sleep.
qint64 uptime()
{
    timespec time;
    clock_gettime(CLOCK_BOOTTIME, &time);
    return time.tv_sec * 1000 + time.tv_nsec / 1000000;
}
}

QDate today() { return now().date(); }

QDateTime now()
{
    if (stopped.isValid())
        return stopped;
    return started.isValid() ? started.addMSecs(uptime()) : QDateTime::currentDateTime();
}

QDate owntoday() { return (stopped.isValid() ? stopped : QDateTime::currentDateTime()).date(); }

void followclock(const QDateTime &server) { started = server.addMSecs(-uptime()); }

void setclock(const QDateTime &moment) { stopped = moment; }
