#include "app/folders.h"
#include "services/globals.h"
#include "services/n_cst_network.h"
#include "syskit/w_login.h"
#include "vantor/vantor.h"

#include "platform/system/profile.h"
#include "platform/ui/inputmethod.h"
#include "platform/ui/picture.h"

#include <QApplication>
#include <QDBusConnection>
#include <QFileInfo>
#include <QLocale>
#include <QStandardPaths>

#include <fontconfig/fontconfig.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <future>
#include <iostream>

// Without a screen Qt aborts the program with a page of hints; this prints one line instead.
static void noscreen(QtMsgType type, const QMessageLogContext &, const QString &)
{
    if (type != QtFatalMsg)
        return;
    std::fputs("There is no screen to show the program on.\n", stderr);
    std::_Exit(1);
}

// Qt looks for screen readers on the session bus. If there is neither a bus nor a program that
// starts one, the search forks this whole process just to find that out.
static void sparebus()
{
    if (!qEnvironmentVariableIsSet("DBUS_SESSION_BUS_ADDRESS") &&
        !QFileInfo::exists(qEnvironmentVariable("XDG_RUNTIME_DIR") + "/bus") &&
        QStandardPaths::findExecutable("dbus-launch").isEmpty())
        qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:");
}

// In a Wayland session Qt uses Wayland by default. But then digits typed while a Chinese input method is on get lost,
// and closing a box can kill the program.
static void preferx11()
{
    const auto lacks = qEnvironmentVariableIsEmpty;
    if (lacks("DISPLAY") || lacks("WAYLAND_DISPLAY") || !lacks("QT_QPA_PLATFORM"))
        return;
    qputenv("QT_QPA_PLATFORM", "xcb;wayland");
    // A desktop that offers its input method through Wayland need not set this. Fcitx 5 also responds to the name
    // ibus, but if ibus is not installed, Qt's plug-in has to be told to look for it on the session bus.
    if (lacks("QT_IM_MODULE")) {
        qputenv("QT_IM_MODULE", "ibus");
        if (QStandardPaths::findExecutable("ibus-daemon").isEmpty())
            qputenv("IBUS_USE_PORTAL", "1");
    }
}

// The company file to open. The desktop's icon starts the program with --chosen, and with a file only if the user has
// double-clicked one; otherwise the last company made or chosen in the login is opened. A client has none of its own.
static QString commandline(const QStringList &arguments)
{
    const bool byicon = arguments.value(0) == "--chosen";
    const QString named = arguments.mid(byicon).join(' ');
    if (!byicon || !named.isEmpty() || gnv_app.of_getnetwork() == u"client")
        return named;
    return registryget(historypos, "LastFile");
}

// trade --network server|client|off [HOST[:PORT]], with the password on the standard input.
static int setupnetwork(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    std::string password;
    if (arguments.value(2) == "server" || arguments.value(2) == "client")
        std::getline(std::cin, password);
    const QString refusal =
        n_cst_network::of_setup(arguments.value(2), arguments.value(3), QString::fromStdString(password));
    if (!refusal.isEmpty())
        std::fprintf(stderr, "%s\n", qUtf8Printable(refusal));
    return refusal.isEmpty() ? 0 : 1;
}

int main(int argc, char **argv)
{
    if (argc > 1 && qstrcmp(argv[1], "--network") == 0)
        return setupnetwork(argc, argv);
    std::signal(SIGHUP, SIG_IGN); // the terminal in which it was started may be closed
    sparebus();
    preferx11();
    QLocale::setDefault(QLocale(QLocale::Chinese, QLocale::China)); // before any thread can read it
    InputMethod::waitforanswers();
    // Threads start early on tasks that Qt otherwise does one after the other before the login appears.
    const auto fonts = std::async(std::launch::async, FcInit); // reads a hundred files
    const QtMessageHandler handler = qInstallMessageHandler(noscreen);
    QApplication application(argc, argv);
    qInstallMessageHandler(handler);
    const auto bus = std::async(std::launch::async, QDBusConnection::sessionBus);
    readahead("program.bmp");
    readahead("pic\\vanlogo.bmp");

    registerfolders();

    fonts.wait();
    vantor program;
    return run(program, commandline(application.arguments().mid(1)), f_login);
}
