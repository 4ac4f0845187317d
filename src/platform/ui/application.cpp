/*
 * Makes objects and controls by name, raises events and runs the program from start to quit.
 * Registration fills two tables, which the create functions look names up in. Events pass through
 * callevent(), which keeps exceptions out of Qt's event loop. run() queues open and login as the
 * loop's first work and cleans up once quit() has ended the loop.
 */
#include "platform/ui/application.h"

#include "platform/sql/longwait.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/messagebox.h"
#include "platform/ui/session.h"
#include "platform/ui/theme.h"
#include "platform/ui/waittext.h"

#include <QApplication>
#include <QLibraryInfo>
#include <QMetaMethod>
#include <QTimer>
#include <QTranslator>

namespace platform
{
Message message;
ErrorRecord error;
}

namespace
{
QHash<QString, std::function<QObject *()>> classes;
QHash<QString, std::function<Control *(ControlOwner *, const Design &)>> controlclasses;
// Set while run() is active and close is still due. quit() takes it away, so null means that there
// is nothing left to close.
Application *program = nullptr;

void report(const QString &text)
{
    static QSet<QString> reported;
    qCritical().noquote() << "An event ended with an exception:" << text;
    if (reported.contains(text))
        return;
    // Noted before the box opens, so that the same failure while the box is up does not open a
    // second one. Later repeats are only logged.
    reported.insert(text);
    messagebox("错误", text, StopSign);
}
}

void registerclass(const QString &name, std::function<QObject *()> make) { classes.insert(name, std::move(make)); }

void registercontrol(const QString &name, std::function<Control *(ControlOwner *, const Design &)> make)
{
    controlclasses.insert(name, std::move(make));
}

QObject *createobject(const QString &name)
{
    const auto make = classes.value(name);
    return make ? make() : nullptr;
}

bool isregistered(const QString &name) { return classes.contains(name); }

Control *createcontrol(const QString &name, ControlOwner *owner, const Design &design)
{
    const auto make = controlclasses.value(name);
    return make ? make(owner, design) : nullptr;
}

bool isinvalid(const QObject *object) { return !object || Lifecycle::isclosed(object); }

int callevent(const std::function<int()> &event)
{
    try {
        return event();
    } catch (const std::exception &exception) {
        report(QString::fromUtf8(exception.what()));
    } catch (...) {
        report("?");
    }
    return 0;
}

int raiseevent(QObject *object, const char *event, const QList<QString> &args)
{
    if (isinvalid(object))
        return 0;
    const QMetaObject *type = object->metaObject();
    // Qt numbers the methods of base classes first, so going backwards finds the most derived one.
    // A method may take fewer parameters than there are arguments; the rest are dropped.
    for (int i = type->methodCount(); i-- > 0;) {
        const QMetaMethod method = type->method(i);
        if (method.name() != event || method.parameterCount() > args.size())
            continue;
        // Ten is as many as invoke() takes. `given` only points into `values`, so both have to
        // live until the call is over.
        QVariant values[10];
        QGenericArgument given[10];
        for (int n = 0; n < method.parameterCount(); ++n) {
            values[n] = args[n];
            values[n].convert(method.parameterMetaType(n));
            given[n] = QGenericArgument(method.parameterMetaType(n).name(), values[n].constData());
        }
        return callevent([&] {
            int answer = 0;
            // Only an int is handed back; for a method with any other return type the answer stays
            // 0.
            const bool answers = method.returnMetaType() == QMetaType::fromType<int>();
            method.invoke(object, Qt::DirectConnection,
                          answers ? QGenericReturnArgument("int", &answer) : QGenericReturnArgument(), given[0],
                          given[1], given[2], given[3], given[4], given[5], given[6], given[7], given[8], given[9]);
            return answer;
        });
    }
    return 0;
}

int run(Application &application, const QString &commandline, std::function<void()> login)
{
    QApplication::setQuitOnLastWindowClosed(false);
    QCoreApplication::setAttribute(Qt::AA_DontUseNativeMenuBar); // maximised sheets put their buttons into ours
    // KDE's boxes cannot be answered with a letter, and some desktops' file dialogs match patterns case-sensitively.
    QCoreApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
    theme::apply();
    QTranslator chinese; // for Qt's own texts, as in the file dialog
    if (chinese.load("qtbase_zh_CN", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(&chinese);
    LongWait::hook = showlongwait;
    const DesktopSession session;
    program = &application;
    // Inside the event loop, since Qt ignores a quit from before it starts.
    QTimer::singleShot(0, qApp, [&] {
        // The frame is held back while open and login run. callevent() catches their exceptions,
        // so showframe() is reached even after a failure.
        Lifecycle::holdframe = true;
        callevent([&] { return application.open(commandline); });
        // open may already have called quit(), and then no login is wanted.
        if (login && !Lifecycle::ending)
            callevent([&] { return login(), 0; });
        Lifecycle::showframe();
    });
    const int result = QApplication::exec();
    Lifecycle::deleteall();
    // The loop can also end without quit(), and the pointer must not outlive the application.
    program = nullptr;
    return result;
}

void quit(bool withclose)
{
    Application *closing = std::exchange(program, nullptr); // once, even if close() calls quit()
    if (withclose && closing)
        callevent([&] { return closing->close(); });
    // Set only after close() has run, so the close event still finds the program in its normal
    // state.
    Lifecycle::ending = true;
    QCoreApplication::exit();
}
