/*
 * Starts other programs from a command line, or calls a function registered under the program's
 * name instead. read() splits the line into program and arguments, launch() carries it out, and
 * run() and runandwait() reduce the outcome to 1 or -1. alreadyrunning() is separate and uses a
 * locked file to tell whether another process holds the same name.
 */
#include "platform/system/process.h"

#include "platform/system/files.h"

#include <QDir>
#include <QFileInfo>
#include <QHash>
#include <QProcess>
#include <QStandardPaths>

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/resource.h>
#include <unistd.h>

using Function = std::function<int(const QStringList &)>;

namespace
{
struct Command {
    Function function; // when the application answers for the program
    QString program;
    QStringList arguments;
};

// Built at the first call, so it can be filled during static initialisation in any order.
QHash<QString, Function> &functions()
{
    static QHash<QString, Function> all;
    return all;
}

QString findprogram(const QString &name)
{
    // Only a bare name is looked up in the search path; one with a slash or backslash is taken as
    // a path.
    const bool bare = !name.contains(u'/') && !name.contains(u'\\');
    const QFileInfo file(bare ? QStandardPaths::findExecutable(name) : resolvepath(name));
    return file.isFile() && file.isExecutable() ? file.filePath() : QString();
}

// A path without quotes may hold blanks: the first stretch of words that names a
// program is the program.
Command read(const QString &text)
{
    const QString line = text.trimmed();
    const bool quoted = line.startsWith(u'"');
    for (qsizetype end = quoted ? 0 : -1; end < line.size();) {
        // For "/opt/my app/run -x" the first try is "/opt/my", the second "/opt/my app/run"; if
        // that is a program, "-x" is left as arguments. A quoted name gets one try, up to the
        // closing quote.
        end = line.indexOf(quoted ? u'"' : u' ', end + 1);
        if (end < 0)
            end = line.size();
        const QString name = line.sliced(quoted, end - quoted);
        const QString bare = name.sliced(std::max(name.lastIndexOf(u'/'), name.lastIndexOf(u'\\')) + 1).toLower();
        Command command{functions().value(bare), findprogram(name), {}};
        if (command.function || !command.program.isEmpty()) {
            // Steps over the closing quote; the minimum keeps the start within the line when that
            // quote is missing.
            command.arguments = QProcess::splitCommand(line.sliced(std::min(end + quoted, line.size())));
            return command;
        }
        if (quoted)
            break;
    }
    return {};
}
}

Launched launch(const Launch &wanted)
{
    const Command command = read(wanted.command);
    // The function runs inside this process and is finished on return, so directory, niceness,
    // wait and timeout play no part. An answer other than 1 counts as a failed start.
    if (command.function)
        return {.starterror = command.function(command.arguments) == 1 ? 0 : ECANCELED};
    if (command.program.isEmpty() || (!wanted.directory.isEmpty() && !QFileInfo(wanted.directory).isDir()))
        return {.starterror = ENOENT};

    QProcess process;
    process.setProgram(command.program);
    process.setArguments(command.arguments);
    process.setProcessChannelMode(QProcess::ForwardedChannels);
    process.setWorkingDirectory(wanted.directory);
    // Runs in the child before the program is loaded, where 0 means the calling process; our own
    // priority stays as it is.
    if (wanted.niceness)
        process.setChildProcessModifier([&] { setpriority(PRIO_PROCESS, 0, wanted.niceness); });
    if (!wanted.wait)
        return {.starterror = process.startDetached() ? 0 : ENOEXEC};
    process.start();
    if (!process.waitForStarted(-1))
        return {.starterror = ENOEXEC};
    // waitForFinished() also returns false when the program had already ended, hence the look at
    // the state.
    if (process.waitForFinished(wanted.timeout) || process.state() == QProcess::NotRunning)
        return {};
    if (process.error() != QProcess::Timedout)
        return {.waiterror = errno ? errno : ECHILD};
    // A program that exceeds its time is killed and reported without an error, so runandwait()
    // still answers 1. The second wait reaps it.
    process.kill();
    process.waitForFinished(-1);
    return {};
}

int run(const QString &command, const QString &directory, bool)
{
    return launch({command, directory}).starterror ? -1 : 1;
}

int runandwait(const QString &command, const QString &directory, bool, int timeout)
{
    return launch({.command = command, .directory = directory, .wait = true, .timeout = timeout}).starterror ? -1 : 1;
}

// Lower case, because read() looks names up that way.
void registerprogram(const QString &name, Function function) { functions()[name.toLower()] = std::move(function); }

bool alreadyrunning(const QString &name)
{
    // The system frees the lock with the process, however that ends.
    static QHash<QString, int> mine;
    // A second attempt through a new descriptor would collide with our own lock and look like
    // another process.
    if (mine.contains(name))
        return false;
    QDir().mkpath(settingsfolder());
    const QByteArray path = QFile::encodeName(settingsfolder() + u'/' + name + ".lock");
    // Launched programs must not inherit the descriptor, or they would hold the lock after we have
    // ended.
    const int file = open(path.constData(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
    if (file >= 0 && flock(file, LOCK_EX | LOCK_NB) != 0) {
        close(file);
        return true;
    }
    // The descriptor stays open on purpose, since closing it would free the lock. If the file
    // could not be opened, the answer is false too.
    mine[name] = file;
    return false;
}
