#pragma once

// What desks know about the keeper, apart from its commands.

#include <QFileInfo>
#include <QStandardPaths>

#include <unistd.h>

// The password of an installation until the user sets one. The keeper refuses to lend with it.
inline const QString deliveredpassword = QStringLiteral("kqz");

// The keeper's own folder. It is not next to the company file, which may be on a USB stick or get copied.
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
    QString notice() const { return path + "/notice"; }   // what the next login has to tell the user
    QString lock() const { return path + "/lock"; }
    QString log() const { return path + "/log"; }

    bool hasunfinished() const { return QFileInfo::exists(note()) || QFileInfo::exists(notice()); }
};
