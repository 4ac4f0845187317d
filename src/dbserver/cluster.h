#pragma once

#include "dbserver/keeperfolder.h"
#include "platform/sql/serveraddress.h"
#include "platform/sql/serverlink.h"

#include <QProcess>

// The keeper's PostgreSQL server with its data, made anew for each loan.
//
// The server is a child process of the keeper and dies with it. Under root it runs as "postgres".
class Cluster
{
public:
    explicit Cluster(const KeeperFolder &folder) : folder_(folder) { }
    ~Cluster() { stop(); }

    void make();
    // Returns when the server accepts connections. It listens on the address's host, "*" for all
    // addresses of this machine; without a host only the keeper can reach it.
    void start(const ServerAddress &address);
    SqlError connect(ServerLink &link, int port, const char *database = "company") const; // as its superuser
    void stop(); // immediately: committed work is safe in the server's log
    void remove();

private:
    void launch(QProcess &process, const QString &program, const QStringList &arguments);
    void run(const QString &program, const QStringList &arguments);
    int awaitprocesses() const;
    QString log() const; // of the keeper and its server since the loan began
    QString complaint() const;

    KeeperFolder folder_;
    QProcess server_;
};
