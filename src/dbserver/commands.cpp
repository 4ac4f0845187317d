#include "dbserver/commands.h"

#include "dbserver/failure.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QLibraryInfo>
#include <QProcess>
#include <QTranslator>

#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <sys/stat.h>

#include <iostream>

using namespace Qt::StringLiterals;

namespace
{
void say(int file, const QString &text)
{
    const QByteArray line = text.toUtf8() + '\n';
    std::ignore = write(file, line.constData(), size_t(line.size()));
}

constexpr char sign = '\a';

// Forks, and returns only in the child: the descriptor to which it writes the outcome, a line that
// is empty on success. The parent waits for this line and exits accordingly. Before it, the child
// writes a `sign` whenever it makes progress. It is killed if nothing follows a sign for `patience`
// ms; the first sign may take any time, as after a crash the server has to replay its log before it.
int detach(int patience)
{
    int word[2];
    must(pipe2(word, O_CLOEXEC) == 0, u"pipe"_s);
    const pid_t child = fork();
    must(child >= 0, u"fork"_s);
    if (child == 0) {
        setsid();
        close(word[0]);
        const int nothing = open("/dev/null", O_RDWR | O_CLOEXEC);
        for (const int standard : {0, 1, 2})
            dup2(nothing, standard);
        return word[1];
    }
    close(word[1]);
    QByteArray answer;
    pollfd wanted{.fd = word[0], .events = POLLIN, .revents = 0};
    while (poll(&wanted, 1, answer.isEmpty() ? -1 : patience) > 0) {
        char part[256];
        const ssize_t size = read(word[0], part, sizeof part);
        if (size <= 0)
            break;
        answer.append(part, size);
    }
    if (wanted.revents == 0) {
        kill(child, SIGKILL);
        answer = "网络服务没有及时应答！";
    }
    answer.replace(sign, "");
    if (answer != "\n")
        say(STDERR_FILENO, answer.isEmpty() ? u"网络服务意外地结束了！"_s : QString::fromUtf8(answer).trimmed());
    std::_Exit(answer != "\n");
}

// Returns what went wrong, "" on success.
QString attempt(const std::function<void()> &work)
try {
    work();
    return {};
} catch (const Failure &failure) {
    return failure.text;
}

// Keeps the machine awake while this object exists. GNOME and KDE suspend an idle machine, which would stop all other
// desks. KDE heeds logind, GNOME on Debian 12 only its own session. Separate programs ask them, since a call over D-Bus
// may never return. Each runs `cat`, which exits when its input closes, and so when the keeper dies, however it dies.
class StayAwake
{
public:
    StayAwake()
    {
        const QString why = u"其他电脑正在使用本机的数据文件"_s;
        gnome_.start(u"gnome-session-inhibit"_s, {u"--inhibit"_s, u"suspend"_s, u"--reason"_s, why, u"cat"_s});
        logind_.start(u"systemd-inhibit"_s, {u"--what=sleep"_s, u"--who=Vantorel"_s, u"--why="_s + why, u"cat"_s});
    }

private:
    QProcess gnome_, logind_;
};

int keep(Keeper &keeper, int &word, const QString &file, const ServerAddress &address, const Keeper::Times &times)
{
    bool placed = false;
    const QString refusal = attempt([&] {
        if (!(placed = keeper.takeplace()))
            throw Failure{u"网络服务已经在运行！"_s};
        keeper.lend(file, address);
    });
    if (placed && !refusal.isEmpty())
        attempt([&] { keeper.giveback(); });
    say(word, refusal);
    close(std::exchange(word, -1));
    if (!refusal.isEmpty())
        return 1;

    const StayAwake awake;
    attempt([&] { keeper.serve(times); });
    // Tried twice, in case the server died meanwhile. After that, the next keeper tries again and reports the reason.
    const auto giveback = [&] { return attempt([&] { keeper.giveback(); }).isEmpty(); };
    return giveback() || giveback() ? 0 : 1;
}

void recover(Keeper &keeper, const KeeperFolder &folder)
{
    if (keeper.takeplace())
        keeper.giveback();
    if (QFile notice(folder.notice()); notice.open(QIODevice::ReadOnly))
        say(STDOUT_FILENO, QString::fromUtf8(notice.readAll()));
}
}

int runcommand(int argc, char **argv, const Keeper::Progress &progress)
try {
    QStringList arguments;
    for (int i = 0; i < argc; ++i)
        arguments.append(QString::fromUtf8(argv[i]));
    const Keeper::Times usual;
    QCommandLineParser line;
    line.addOptions({QCommandLineOption(u"stop"_s),
                     QCommandLineOption(u"recover"_s),
                     QCommandLineOption(u"status"_s),
                     {u"folder"_s, {}, u"FOLDER"_s, KeeperFolder::usual()},
                     {u"listen"_s, {}, u"HOST:PORT"_s, u"*"_s},
                     {u"refresh"_s, {}, u"MS"_s, QString::number(usual.refresh)},
                     {u"linger"_s, {}, u"MS"_s, QString::number(usual.linger)},
                     {u"patience"_s, {}, u"MS"_s, u"300000"_s}});
    const bool understood = line.parse(arguments), lends = line.positionalArguments().size() == 1;
    if (!understood || lends + line.isSet(u"stop"_s) + line.isSet(u"recover"_s) + line.isSet(u"status"_s) != 1)
        throw Failure{u"dbserver [--folder FOLDER] --stop | --recover | --status |\n"
                      "         [--listen HOST:PORT] [--refresh MS] [--linger MS] [--patience MS] FILE"_s};

    umask(077);
    const KeeperFolder folder{QFileInfo(line.value(u"folder"_s)).absoluteFilePath()};
    std::string password;
    if (lends)
        std::getline(std::cin, password);
    int word = lends ? detach(line.value(u"patience"_s).toInt()) : -1; // before anything starts a thread
    const QCoreApplication application(argc, argv);
    QTranslator chinese; // for the system's error texts, such as that for a missing folder
    if (chinese.load(u"qtbase_zh_CN"_s, QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(&chinese);
    Keeper keeper(folder, [&](const char *step) {
        if (word >= 0)
            std::ignore = write(word, &sign, 1);
        if (progress)
            progress(step);
    });
    if (lends) {
        ServerAddress address = ServerAddress::fromtext(line.value(u"listen"_s));
        address.password = QString::fromStdString(password);
        return keep(keeper, word, line.positionalArguments().first(), address,
                    {.refresh = line.value(u"refresh"_s).toInt(), .linger = line.value(u"linger"_s).toInt()});
    }
    if (line.isSet(u"recover"_s)) {
        recover(keeper, folder);
    } else if (line.isSet(u"stop"_s)) {
        keeper.displace();
        keeper.giveback();
    } else if (const auto status = keeper.status()) {
        say(STDOUT_FILENO, QString::number(status->desks) + u'\n' + status->file);
    }
    return 0;
} catch (const Failure &failure) {
    say(STDERR_FILENO, failure.text);
    return 1;
}
