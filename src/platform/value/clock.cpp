#include "platform/value/clock.h"

static QDateTime stopped;

QDate today() { return now().date(); }

QDateTime now() { return stopped.isValid() ? stopped : QDateTime::currentDateTime(); }

void setclock(const QDateTime &moment) { stopped = moment; }
