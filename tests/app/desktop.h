#pragma once

#include <QDeadlineTimer>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QThread>

#include <csignal>
#include <stdexcept>

// A desktop on a virtual screen, and a user with a home folder who presses real keys on it.
// A wait that takes more than a minute throws.
class Desktop
{
public:
    Desktop()
    {
        // -r turns off auto-repeat, since a busy machine may release a key too late.
        screen_.start("Xvfb", {"-displayfd", "1", "-screen", "0", "1024x768x24", "-nolisten", "tcp", "-noreset", "-r"});
        await("a screen", [this] { return screen_.waitForReadyRead(20), screen_.canReadLine(); });
        environment_.insert("DISPLAY", ':' + screen_.readLine().trimmed());
        environment_.insert("HOME", home.path());
        environment_.insert("XDG_RUNTIME_DIR", home.path());
        environment_.insert("LANG", "C.UTF-8");
        environment_.insert("PATH", qEnvironmentVariable("PATH"));
        environment_.insert("CUPS_SERVER", "/dev/null"); // no printer
        // No bus either: otherwise dbus-launch, if installed, starts one by a fork that can hang with the sanitizers.
        environment_.insert("DBUS_SESSION_BUS_ADDRESS", "disabled:");
        manager_.setProcessEnvironment(environment_);
        manager_.start("openbox", {"--startup", "touch " + home.filePath("managed")});
        await("a window manager", [this] { return QFile::exists(home.filePath("managed")); });
    }
    ~Desktop()
    {
        for (QProcess *process : {&program_, &manager_, &screen_}) {
            process->terminate();
            process->waitForFinished();
        }
    }

    void start(const QString &program, const QStringList &arguments = {})
    {
        program_.setProcessEnvironment(environment_);
        program_.setProcessChannelMode(QProcess::ForwardedChannels);
        program_.start(program, arguments);
    }
    void hangup() { kill(pid_t(program_.processId()), SIGHUP); } // its terminal is closed
    void halt(bool on) { kill(pid_t(program_.processId()), on ? SIGSTOP : SIGCONT); }
    bool endswell()
    {
        return program_.waitForFinished(patience) && program_.exitStatus() == QProcess::NormalExit &&
            program_.exitCode() == 0;
    }

    void press(QString keys) // "alt+d Down Return"
    {
        // F keys go by code: given their names, xdotool also presses Alt on newer keyboard tables.
        for (int f = 1; f <= 10; ++f)
            keys.replace(QRegularExpression(QString("\\bF%1\\b").arg(f)), QString::number(66 + f));
        tool("xdotool", QStringList("key") + keys.split(' '));
    }
    // Slowly, or the program takes it for a barcode scanner. \r is Enter.
    void type(const QString &text) { tool("xdotool", {"type", "--delay", "120", text}); }
    // The title of the window that has the keyboard; see() waits until it is `title`.
    QString front() { return tool("xdotool", {"getactivewindow", "getwindowname"}); }
    void see(const QString &title)
    {
        await(title, [&] { return front() == title; });
    }
    // Brings another window to the front. Searches repeatedly, as xdotool finds none if any window closes meanwhile.
    void activate(const QString &title)
    {
        QString windows;
        await(title, [&] { return !(windows = tool("xdotool", {"search", "--name", title})).isEmpty(); });
        tool("xdotool", {"windowactivate", windows.section('\n', 0, 0)});
    }
    void await(const QString &what, const std::function<bool()> &done)
    {
        for (const QDeadlineTimer deadline(patience); !done(); QThread::msleep(20), QCoreApplication::processEvents())
            if (deadline.hasExpired())
                throw std::runtime_error(QString("waited in vain for %1, in %2").arg(what, front()).toStdString());
    }

    QString tool(const QString &program, const QStringList &arguments) // what it prints
    {
        QProcess process;
        process.setProcessEnvironment(environment_);
        process.start(program, arguments);
        if (!process.waitForFinished(patience))
            throw std::runtime_error((program + ": " + process.errorString()).toStdString());
        return QString::fromUtf8(process.readAll()).trimmed();
    }

    QTemporaryDir home;

private:
    static constexpr int patience = 60000;

    QProcessEnvironment environment_;
    QProcess screen_, manager_, program_;
};
