#include "platform/system/process.h"

#include "platform/system/files.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QFileInfo>
#include <QHash>
#include <QProcess>
#include <QStandardPaths>

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using Function = std::function<int(const QStringList &)>;

namespace
{
struct Command {
    Function function; // set if the application stands in for the program
    QString program;
    QStringList arguments;
};

QHash<QString, Function> &functions()
{
    static QHash<QString, Function> all;
    return all;
}

QString findprogram(const QString &name)
{
    const bool bare = !name.contains(u'/') && !name.contains(u'\\');
    const QFileInfo file(bare ? QStandardPaths::findExecutable(name) : resolvepath(name));
    return file.isFile() ? file.filePath() : QString();
}

// A path without quotes may contain blanks: the program is the first sequence of words that names one.
Command read(const QString &text)
{
    const QString line = text.trimmed();
    const bool quoted = line.startsWith(u'"');
    for (qsizetype end = quoted ? 0 : -1; end < line.size();) {
        end = line.indexOf(quoted ? u'"' : u' ', end + 1);
        if (end < 0)
            end = line.size();
        const QString name = line.sliced(quoted, end - quoted);
        const QString bare = name.sliced(std::max(name.lastIndexOf(u'/'), name.lastIndexOf(u'\\')) + 1).toLower();
        Command command{functions().value(bare), findprogram(name), {}};
        if (command.function || !command.program.isEmpty()) {
            command.arguments = QProcess::splitCommand(line.sliced(std::min(end + quoted, line.size())));
            return command;
        }
        if (quoted)
            break;
    }
    return {};
}

// Runs in the new process, where nothing may allocate or lock. Returns only on failure.
void become(char *const *words, const char *directory, const Launch &wanted)
{
    if (!wanted.wait) { // a grandchild, for which nobody has to wait
        const pid_t grandchild = fork();
        if (grandchild > 0)
            _exit(0);
        if (grandchild < 0 || setsid() < 0)
            return;
    }
    signal(SIGPIPE, SIG_DFL);
    if (wanted.niceness)
        setpriority(PRIO_PROCESS, 0, wanted.niceness);
    if (!*directory || chdir(directory) == 0)
        execv(words[0], words);
}

// Returns 0, or the errno if the program did not start; QProcess does not reveal it.
int start(const Command &command, const Launch &wanted, pid_t &child)
{
    QByteArrayList texts{QFile::encodeName(command.program)};
    for (const QString &argument : command.arguments)
        texts.append(QFile::encodeName(argument));
    QList<char *> words;
    for (QByteArray &text : texts)
        words.append(text.data());
    words.append(nullptr);
    const QByteArray directory = QFile::encodeName(wanted.directory);

    int report[2]; // closed without a message if the program starts
    if (pipe2(report, O_CLOEXEC) != 0)
        return errno;
    child = fork();
    if (child == 0) {
        become(words.constData(), directory.constData(), wanted);
        _exit(write(report[1], &errno, sizeof errno) < 0 ? 126 : 127);
    }
    int reason = child < 0 ? errno : 0;
    close(report[1]);
    TEMP_FAILURE_RETRY(::read(report[0], &reason, sizeof reason));
    close(report[0]);
    return reason;
}

// Kills the process after the time-out, if that is not below 0. Returns 0, or the errno if waiting failed.
int await(pid_t child, int timeout)
{
    for (const QDeadlineTimer end(timeout); timeout >= 0; usleep(2000)) {
        if (const pid_t ended = waitpid(child, nullptr, WNOHANG))
            return ended < 0 ? errno : 0;
        if (end.hasExpired()) {
            if (kill(child, SIGKILL) != 0)
                return errno;
            break;
        }
    }
    return TEMP_FAILURE_RETRY(waitpid(child, nullptr, 0)) < 0 ? errno : 0;
}
}

Launched launch(const Launch &wanted)
{
    const Command command = read(wanted.command);
    if (command.function)
        return {.starterror = command.function(command.arguments) == 1 ? 0 : ECANCELED};
    if (command.program.isEmpty())
        return {.starterror = ENOENT};

    pid_t child = -1;
    const int starterror = start(command, wanted, child);
    const bool runs = wanted.wait && !starterror; // otherwise the child is about to end
    const int waiterror = child > 0 ? await(child, runs ? wanted.timeout : -1) : 0;
    return {starterror, runs ? waiterror : 0};
}

int run(const QString &command, const QString &directory, bool)
{
    return launch({command, directory}).starterror ? -1 : 1;
}

int runandwait(const QString &command, const QString &directory, bool, int timeout)
{
    return launch({.command = command, .directory = directory, .wait = true, .timeout = timeout}).starterror ? -1 : 1;
}

void registerprogram(const QString &name, Function function) { functions()[name.toLower()] = std::move(function); }

bool alreadyrunning(const QString &name)
{
    // The system releases the lock when the process ends, whatever ends it.
    static QHash<QString, int> mine;
    if (mine.contains(name))
        return false;
    QDir().mkpath(settingsfolder());
    const QByteArray path = QFile::encodeName(settingsfolder() + u'/' + name + ".lock");
    const int file = open(path.constData(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
    if (file >= 0 && flock(file, LOCK_EX | LOCK_NB) != 0) {
        close(file);
        return true;
    }
    mine[name] = file;
    return false;
}
