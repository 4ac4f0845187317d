#pragma once

#include "platform/value/value.h"

#include <QList>
#include <QObject>
#include <QString>

#include <functional>
#include <type_traits>

class Control;
class ControlOwner;
struct Design;

// Classes that are made by name. Each library registers its own in one function, which main calls.
void registerclass(const QString &name, std::function<QObject *()> make);
// Controls are made on their owner, see Window::openuserobject.
void registercontrol(const QString &name, std::function<Control *(ControlOwner *, const Design &)> make);
template <class T> void registerclass(const QString &name)
{
    if constexpr (std::is_constructible_v<T, ControlOwner *, const Design &>)
        registercontrol(name,
                        [](ControlOwner *owner, const Design &design) -> Control * { return new T(owner, design); });
    else
        registerclass(name, [] { return new T; });
}
QObject *createobject(const QString &name); // null for an unknown name
bool isregistered(const QString &name);
Control *createcontrol(const QString &name, ControlOwner *owner, const Design &design);

// True for null, and so for a QPointer to a deleted object; also for closed objects that are about to be deleted.
bool isinvalid(const QObject *object);

// Runs the function once after the current event and the control's own handling, in posting order, before the user's
// next key or click; never for a dead object, and not before the object's window has opened.
void post(QObject *object, std::function<void()> function);
void runposted(); // runs the waiting calls now, with no user input between them

// Calls an event by name; returns 0 if there is none. The class declares it Q_INVOKABLE.
int raiseevent(QObject *object, const char *event, const QList<QString> &args = {});

// How the layer raises every event: callevent([&] { return clicked(); }). An exception ends here: it is logged and
// shown once, and callevent returns 0.
int callevent(const std::function<int()> &event);

// What openwindow and closewithreturn pass, and the number of an `other` event.
struct Message {
    int number = 0;
    QString stringparm;
    Decimal doubleparm;
    qint64 longparm = 0;
    QObject *powerobjectparm = nullptr;
};
struct ErrorRecord {
    int number = 0;
    QString text, windowmenu, object, event;
    int line = 0;
};
namespace platform
{
extern Message message;
extern ErrorRecord error; // in a namespace, because the C library has a function of that name
}
using platform::error;
using platform::message;

// The program. open gets the command line, close is run by quit(true); both may call quit().
class Application
{
public:
    virtual ~Application() = default;
    virtual int open(const QString & /*commandline*/) { return 0; }
    virtual int close() { return 0; }
};

// Raises open, then calls login, both inside the event loop. The program quits when the frame has closed or quit() was
// called, not when the last box closes.
int run(Application &application, const QString &commandline, std::function<void()> login = {});
void quit(bool withclose); // the code after it still runs, but opens nothing more
