#pragma once

// What desks know of the keeper beside its commands.

#include <QFileInfo>
#include <QStandardPaths>

#include <unistd.h>

// What an installation has until somebody sets another. No server listens with it.
inline const QString deliveredpassword = QStringLiteral("kqz");

// The keeper's own folder: never beside the company file, which may lie on a stick or be copied about.
struct KeeperFolder {
    QString path = usual();

    // The server does not run as root, and its user cannot look into root's home.
    static QString usual()
    {
        return geteuid() == 0 ? QStringLiteral("/var/lib/trade-server")
                              : QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/trade/server";
    }

    QString cluster() const { return path + "/cluster"; } // the server's data
    QString note() const { return path + "/note"; }       // which file the cluster has on loan
    QString notice() const { return path + "/notice"; }   // what the next login has to tell
    QString lock() const { return path + "/lock"; }
    QString log() const { return path + "/log"; }

    bool hasunfinished() const { return QFileInfo::exists(note()) || QFileInfo::exists(notice()); }
};
