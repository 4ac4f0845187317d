#include "dbserver/cluster.h"

#include "dbserver/failure.h"

#include <QDir>

#include <csignal>
#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/prctl.h>
#include <sys/stat.h>

using namespace Qt::StringLiterals;

namespace
{
const QString programs = u"/usr/lib/postgresql/%1/bin/%2"_s; // version, program

// Returns the newest version whose server is installed, not only its tools.
QString newestversion()
{
    int newest = 0;
    for (const QString &version : QDir(u"/usr/lib/postgresql"_s).entryList(QDir::Dirs))
        if (QFileInfo::exists(programs.arg(version, u"postgres"_s)))
            newest = std::max(newest, version.toInt());
    if (newest == 0)
        throw Failure{u"本机没有安装数据库服务器，请先运行 ./run --network server！"_s};
    return QString::number(newest);
}

// Desks connect from this machine's own networks, with TLS and the password; the keeper locally, as its system user.
constexpr char accessrules[] = "local all keeper peer map=keeper\n"
                               "hostssl company desk samenet scram-sha-256\n";

const char *const settings[] = {
    "ssl=on",
    "search_path=public",
    "restart_after_crash=off", // the keeper returns the company instead
    "tcp_keepalives_idle=5",   // a silent connection is closed after 20 s
    "tcp_keepalives_interval=5",
    "tcp_keepalives_count=3",
    "tcp_user_timeout=20000",
    "wal_level=minimal", // so that loading writes everything only once
    "max_wal_senders=0",
    "work_mem=64MB",
    "temp_buffers=64MB",
    "random_page_cost=1.1",
    "jit=off", // costs more than it saves on one firm's data
    "max_parallel_workers=0",
    "dynamic_shared_memory_type=mmap", // in the cluster, so that a crash leaves nothing elsewhere
    "log_checkpoints=off",
    "log_error_verbosity=terse", // log neither statements nor their values
    "log_min_error_statement=panic",
};

struct User {
    uid_t id = geteuid();
    gid_t group = getegid();
};

User serveruser()
{
    if (geteuid() != 0)
        return {};
    const passwd *const user = getpwnam("postgres");
    if (!user)
        throw Failure{u"系统中没有用户 postgres！"_s};
    return {user->pw_uid, user->pw_gid};
}

void writerules(const QString &name, const QByteArray &text)
{
    QFile file(name);
    must(file.open(QIODevice::WriteOnly) && file.write(text) == text.size() && file.flush() &&
             fchmod(file.handle(), 0644) == 0,
         name);
}
}

// Waits until no process of the server is left, whatever became of their parents: each of them
// inherits a lock on the folder. Returns the descriptor that now holds this lock.
int Cluster::awaitprocesses() const
{
    const int folder = open(QFile::encodeName(folder_.path), O_RDONLY | O_CLOEXEC);
    while (flock(folder, LOCK_EX) != 0 && errno == EINTR) { }
    return folder;
}

void Cluster::launch(QProcess &process, const QString &program, const QStringList &arguments)
{
    const User user = serveruser();
    const pid_t keeper = getpid();
    const int lock = awaitprocesses();
    process.setChildProcessModifier([=] {
        sigset_t none;
        sigemptyset(&none);
        sigprocmask(SIG_SETMASK, &none, nullptr);
        fcntl(lock, F_SETFD, 0);
        if (user.id != geteuid() && (setgroups(0, nullptr) != 0 || setgid(user.group) != 0 || setuid(user.id) != 0))
            _exit(1);
        // Not earlier: changing the user clears this setting.
        if (prctl(PR_SET_PDEATHSIG, SIGQUIT) != 0 || getppid() != keeper)
            _exit(1);
    });
    QProcessEnvironment environment; // without the user's own settings for PostgreSQL
    environment.insert(u"PATH"_s, u"/usr/bin:/bin"_s);
    process.setProcessEnvironment(environment);
    process.setWorkingDirectory(folder_.cluster());
    process.setStandardInputFile(QProcess::nullDevice());
    process.setStandardOutputFile(QProcess::nullDevice());
    process.setStandardErrorFile(folder_.log(), QIODevice::Append);
    process.start(program, arguments);
    const bool started = process.waitForStarted(-1);
    close(lock);
    if (!started)
        throw Failure{program + u": "_s + process.errorString()};
}

void Cluster::run(const QString &program, const QStringList &arguments)
{
    QProcess process;
    launch(process, program, arguments);
    if (!process.waitForFinished(-1) || process.exitStatus() != QProcess::NormalExit || process.exitCode() != 0)
        throw Failure{complaint()};
}

QString Cluster::log() const
{
    QFile file(folder_.log());
    return QString::fromUtf8(file.open(QIODevice::ReadOnly) ? file.readAll() : "");
}

QString Cluster::complaint() const
{
    const QStringList lines = log().trimmed().split(u'\n');
    return u"数据库服务器无法运行：\r\n"_s + lines.last(std::min<qsizetype>(4, lines.size())).join(u"\r\n");
}

void Cluster::make()
{
    const QString initdb = programs.arg(newestversion(), u"initdb"_s);
    const QByteArray path = QFile::encodeName(folder_.cluster());
    const User user = serveruser();
    must(mkdir(path, 0700) == 0 && chown(path, user.id, user.group) == 0, folder_.cluster());
    // Texts sort by their bytes, as in a file.
    run(initdb, {u"-D"_s, u"."_s, u"-U"_s, u"keeper"_s, u"-A"_s, u"reject"_s, u"-E"_s, u"UTF8"_s, u"--locale=C"_s});
    run(u"/usr/bin/openssl"_s,
        u"req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -subj /CN=company -days 3650"
        " -keyout server.key -out server.crt"_s.split(u' '));
}

void Cluster::start(const ServerAddress &address)
{
    // Only the version that made the cluster can read it.
    QFile made(folder_.cluster() + u"/PG_VERSION"_s);
    must(made.open(QIODevice::ReadOnly), made.fileName());
    const QString version = QString::fromUtf8(made.readAll()).trimmed();
    const QString server = programs.arg(version, u"postgres"_s);
    if (!QFileInfo::exists(server))
        throw Failure{u"网络上录入的数据由 PostgreSQL %1 保存，而本机已经没有这个版本。"
                      "请安装软件包 postgresql-%1，再启动程序！"_s.arg(version)};

    stop();
    QFile::remove(folder_.cluster() + u"/postmaster.pid"_s); // its process id may belong to another program by now
    QFile::remove(folder_.cluster() + u"/.s.PGSQL.%1.lock"_s.arg(address.port));
    const passwd *const me = getpwuid(geteuid());
    writerules(folder_.path + u"/access"_s, accessrules);
    writerules(folder_.path + u"/users"_s, "keeper \"" + QByteArray(me ? me->pw_name : "") + "\" keeper\n");

    QStringList arguments{u"-D"_s,
                          u"."_s,
                          u"-p"_s,
                          QString::number(address.port),
                          u"-h"_s,
                          address.host,
                          u"--unix_socket_directories=."_s,
                          u"--hba_file=%1/access"_s.arg(folder_.path),
                          u"--ident_file=%1/users"_s.arg(folder_.path)};
    for (const char *setting : settings)
        arguments.append(u"--"_s + QLatin1StringView(setting));
    if (address.host.isEmpty())
        arguments.append(u"--ssl=off"_s); // a power failure may have destroyed the certificate
    launch(server_, server, arguments);

    const QString noport = u"无法使用端口 %1！\r\n"_s.arg(address.port);
    const Failure occupied{noport + u"本机的其他程序正在使用它。请关闭其他程序，过一分钟再试！"_s};
    // After a crash the server first replays its log, however long that takes.
    ServerLink link;
    while (const SqlError refused = connect(link, address.port, "postgres")) {
        if (refused.text.contains(u"authentication"))
            must(refused);
        if (!server_.waitForFinished(10) && server_.state() != QProcess::NotRunning)
            continue;
        const QString reason = complaint();
        if (reason.contains(u"Address already in use"))
            throw occupied;
        throw Failure{reason.contains(u"TCP/IP") ? noport + reason : reason};
    }
    // With "*" the server also starts if it gets the port for IPv6 only, where no desk would find it.
    if (address.host == u"*" && log().contains(u"could not bind IPv4"))
        throw occupied;
}

SqlError Cluster::connect(ServerLink &link, int port, const char *database) const
{
    // Through a descriptor, since the path of a socket is limited to about 100 bytes.
    const int folder = open(QFile::encodeName(folder_.cluster()), O_PATH | O_CLOEXEC);
    const SqlError error = link.open({{"host", "/proc/self/fd/" + QByteArray::number(folder)},
                                      {"port", QByteArray::number(port)},
                                      {"dbname", database},
                                      {"user", "keeper"}});
    close(folder);
    return error;
}

void Cluster::stop()
{
    if (server_.state() == QProcess::NotRunning)
        return;
    kill(pid_t(server_.processId()), SIGQUIT);
    server_.waitForFinished(-1);
}

void Cluster::remove()
{
    stop();
    close(awaitprocesses());
    must(QDir(folder_.cluster()).removeRecursively(), folder_.cluster());
}
