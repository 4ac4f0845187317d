#pragma once

#include "dbserver/keeperfolder.h"
#include "platform/sql/serveraddress.h"
#include "platform/sql/serverlink.h"

#include <QProcess>

// The keeper's PostgreSQL server with its data, made anew for each loan.
//
// The server is the keeper's child and ends when that dies. Under root it runs as "postgres".
class Cluster
{
public:
    explicit Cluster(const KeeperFolder &folder) : folder_(folder) { }
    ~Cluster() { stop(); }

    void make();
    // Returns when it answers. It listens on the host of the address, "*" for all of this
    // machine's; without a host nobody but the keeper reaches it.
    void start(const ServerAddress &address);
    SqlError connect(ServerLink &link, int port, const char *database = "company") const; // as its superuser
    void stop(); // at once; what was committed is in its log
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
