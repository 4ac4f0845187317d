#pragma once

#include "platform/value/value.h"

#include <QList>
#include <QObject>
#include <QString>

#include <functional>

class Window;

// Classes that others make by name. Each library registers its own in one
// function, which main calls.
void registerclass(const QString &name, std::function<QObject *()> make);
template <class T> void registerclass(const QString &name)
{
    registerclass(name, [] { return new T; });
}
QObject *createobject(const QString &name); // null for an unknown name

// True for null and deleted objects.
bool isinvalid(const QObject *object);

// Runs the function once after the current event and the control's own handling,
// in posting order, before the user's next stroke or click; never for a dead
// object, and not before the object's window has opened.
void post(QObject *object, std::function<void()> function);
void runposted(); // empties the queue inside an event, lets no user input in

// Calls an event by name; a missing one answers 0. The class declares it Q_INVOKABLE.
int raiseevent(QObject *object, const char *event, const QList<QString> &args = {});

// What openwindow and closewithreturn carry, and the number of an `other` event.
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

// The program. open gets the command line, close ends it; both may call quit().
class Application
{
public:
    virtual ~Application() = default;
    virtual int open(const QString & /*commandline*/) { return 0; }
    virtual int close() { return 0; }
};

// Raises open, then calls login inside the event loop. The program ends when the
// frame has closed or quit() was called; the last closed box does not end it.
int run(Application &application, const QString &commandline, std::function<void()> login = {});
void quit(bool withclose); // the code behind it still runs, but opens nothing more
