/*
 * Counts nested waits in variables shared by the whole program, so that the outermost one sets the
 * start time and the text, and its end sends Over.
 */
#include "platform/sql/longwait.h"

#include <QElapsedTimer>

#include <utility>

namespace
{
constexpr int noticed = 200, boring = 2000; // milliseconds

int waits = 0; // how deeply they are nested
bool told = false;
QElapsedTimer since;
QString waitsfor;
}

LongWait::LongWait(const QString &text)
{
    if (waits++ > 0)
        return;
    since.start();
    waitsfor = text;
}

LongWait::~LongWait()
{
    // Over follows only if step() has called the hook before, so a short wait stays unseen.
    if (--waits == 0 && std::exchange(told, false))
        hook(Over, {});
}

int LongWait::step() const
{
    if (since.elapsed() >= noticed) {
        told = true;
        hook(islong() ? Long : Short, waitsfor);
    }
    return noticed;
}

bool LongWait::islong() const { return since.elapsed() >= boring; }
