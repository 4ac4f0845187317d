/*
 * Keeps functions that are to run later on behalf of an object, and runs them from Qt's event loop
 * or at once through runposted(). An event is not tied to a call: it runs the first one that may
 * run. Calls for a window that is not open yet wait while others overtake them, and those whose
 * object or window is gone are dropped.
 */
#include "platform/ui/application.h"
#include "platform/ui/lifecycle.h"

#include <QCoreApplication>

namespace
{
struct Posted {
    QPointer<QObject> object;
    std::function<void()> function;
};

// Each call has an event of its own in Qt's queue, so that an event loop inside a
// posted call goes on with the next one.
class Queue : public QObject
{
public:
    void add(QObject *object, std::function<void()> function)
    {
        calls_.append({object, std::move(function)});
        wake(1);
    }

    void wake(qsizetype times)
    {
        for (; times > 0; --times)
            QCoreApplication::postEvent(this, new QEvent(QEvent::User));
    }

    // A waiting call may have spent its event while it was held back, so it needs a new one. A
    // surplus event finds nothing to run.
    void wakeall() { wake(calls_.size()); }

    // The first one that may run, -1 for none.
    qsizetype next()
    {
        calls_.removeIf([](const Posted &call) { return dead(call.object); });
        for (qsizetype i = 0; i < calls_.size(); ++i)
            if (const Window *window = Lifecycle::windowof(calls_[i].object); !window || Lifecycle::isopen(*window))
                return i;
        return -1;
    }

    bool runone()
    {
        const qsizetype at = next();
        if (at < 0)
            return false;
        // Taken out before it runs, as the function may post more or start an event loop that
        // changes the list.
        const Posted call = calls_.takeAt(at);
        callevent([&] { return call.function(), 0; });
        return true;
    }

private:
    static bool dead(const QObject *object)
    {
        return isinvalid(object) || Lifecycle::isclosed(Lifecycle::windowof(object));
    }

    bool event(QEvent *event) override
    {
        if (event->type() != QEvent::User)
            return QObject::event(event);
        runone();
        return true;
    }

    QList<Posted> calls_;
};

Queue &queue()
{
    static Queue queue;
    return queue;
}
}

void post(QObject *object, std::function<void()> function) { queue().add(object, std::move(function)); }

void runposted()
{
    // Also runs what these calls post meanwhile, but leaves those that still wait for their
    // window.
    while (queue().runone()) { }
}

bool postedwaiting() { return queue().next() >= 0; }

void wakeposted() { queue().wakeall(); }
