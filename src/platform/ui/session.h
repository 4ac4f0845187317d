#pragma once

#include <QDBusConnection>

// The user's session on the desktop. Before a logout ends it, the desktop asks the program.
//
// With the protocol of X11 the program then closes as after a click on the frame's x, and 取消 stops the logout. GNOME
// since 49 asks by D-Bus alone. There a program may only object: GNOME's own box shows why, and if the user logs out
// all the same, or leaves that box alone for a minute, the program is not asked again.
class DesktopSession : public QObject
{
    Q_OBJECT
public:
    DesktopSession();

private slots:
    void asked();
    void ended();

private:
    void join();

    QDBusConnection bus_ = QDBusConnection::sessionBus();
    QString client_; // the program's path on the bus
};
