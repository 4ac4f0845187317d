/*
 * Times nested waits as one through shared variables: the outermost starts the clock, step()
 * reports to the hook, and the end of the last sends Over if anything was reported.
 */
#include "platform/sql/serverwait.h"

#include <QElapsedTimer>

#include <utility>

namespace
{
constexpr int noticed = 200, boring = 2000; // milliseconds

int waits = 0; // one inside another
bool told = false;
QElapsedTimer since;
}

ServerWait::ServerWait()
{
    if (waits++ == 0)
        since.start();
}

ServerWait::~ServerWait()
{
    if (--waits == 0 && std::exchange(told, false))
        hook(Over);
}

int ServerWait::step() const
{
    if (const qint64 waited = since.elapsed(); waited >= noticed) {
        told = true;
        hook(waited < boring ? Short : Long);
    }
    return noticed;
}
