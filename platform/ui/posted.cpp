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

    void wakeall() { wake(calls_.size()); }

    // The first one that may run; false when there is none.
    bool runone()
    {
        calls_.removeIf([](const Posted &call) { return dead(call.object); });
        for (qsizetype i = 0; i < calls_.size(); ++i) {
            const Window *window = Lifecycle::windowof(calls_[i].object);
            if (window && !Lifecycle::isopen(*window))
                continue;
            const Posted call = calls_.takeAt(i);
            callevent([&] { return call.function(), 0; });
            return true;
        }
        return false;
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
    while (queue().runone()) { }
}

void wakeposted() { queue().wakeall(); }
