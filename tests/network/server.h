#pragma once

#include "dbserver/keeperfolder.h"
#include "platform/sql/serveraddress.h"
#include "platform/sql/serverlink.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QDir>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include <arpa/inet.h>
#include <fcntl.h>
#include <sys/stat.h>

// Polls for up to a minute until the condition is true, since other processes send no signal.
inline bool eventually(const std::function<bool()> &condition)
{
    for (const QDeadlineTimer deadline(60000); !deadline.hasExpired(); QThread::msleep(10))
        if (condition())
            return true;
    return false;
}

// Reserves a port of 127.0.0.1 by binding a socket to it. A server can listen on that port nevertheless.
class Port
{
public:
    Port()
    {
        const int yes = 1;
        sockaddr_in address = loopback(0);
        socklen_t size = sizeof address;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        if (bind(socket, reinterpret_cast<sockaddr *>(&address), size) == 0 &&
            getsockname(socket, reinterpret_cast<sockaddr *>(&address), &size) == 0)
            number = ntohs(address.sin_port);
    }
    ~Port() { close(socket); }
    Port(const Port &) = delete;

    static sockaddr_in loopback(int port) { return {AF_INET, htons(uint16_t(port)), {htonl(INADDR_LOOPBACK)}, {}}; }

    const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int number = 0;
};

// A keeper with a folder and a port of its own, and its commands. They return the reason for
// a failure, or "".
class Server
{
public:
    explicit Server(const QString &place = QDir::tempPath()) : home_(place + "/server-XXXXXX")
    {
        chmod(QFile::encodeName(home_.path()), 0711); // under root the server runs as another user
    }
    ~Server() { stop(); }

    QString command(const QStringList &arguments)
    {
        QProcess process;
        process.setProcessEnvironment(environment);
        process.setChildProcessModifier(beforehand);
        process.start(program, QStringList{"--folder", folder.path} + arguments);
        process.write(address.password.toUtf8() + '\n');
        process.closeWriteChannel();
        const bool done = process.waitForFinished(-1) && process.exitStatus() == QProcess::NormalExit;
        printed = QString::fromUtf8(process.readAllStandardOutput()).trimmed();
        return done ? QString::fromUtf8(process.readAllStandardError()).trimmed() : process.errorString();
    }
    // The keeper waits a minute for desks, so that it stays while a test has none connected.
    QString lend(const QString &file, const QStringList &options = {})
    {
        return command(QStringList{"--listen", address.text(), "--linger", "60000"} + options + QStringList{file});
    }
    QString stop() { return command({"--stop"}); }

    // Returns the process id of the running keeper, 0 without one.
    pid_t keeper() const
    {
        struct flock holder = {};
        holder.l_type = F_WRLCK;
        const int lock = open(QFile::encodeName(folder.lock()), O_RDWR | O_CLOEXEC);
        fcntl(lock, F_GETLK, &holder);
        close(lock);
        return holder.l_pid;
    }
    bool ends() const
    {
        return eventually([this] { return keeper() == 0; });
    }

    // Connects as a desk, so that a test can send what the program never sends.
    SqlError intrude(ServerLink &link, const ServerLink::Settings &settings = {}) const
    {
        return link.open(ServerLink::Settings{{"host", "127.0.0.1"},
                                              {"port", QByteArray::number(address.port)},
                                              {"dbname", "company"},
                                              {"user", "desk"},
                                              {"password", address.password.toUtf8()}} +
                         settings);
    }

private:
    QTemporaryDir home_;
    Port port_;

public:
    const KeeperFolder folder{home_.filePath("server")};
    ServerAddress address{.host = "127.0.0.1", .port = port_.number, .password = "芝麻开门 sesame's"};
    QString program = QCoreApplication::applicationDirPath() + "/dbsupport/dbserver";
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    std::function<void()> beforehand; // called in the process of each command
    QString printed;                  // by the last command
};
