#pragma once

#include <QDBusConnection>

// The user's session on the desktop, while the program runs in it. It ends by a logout, about which the desktop asks.
//
// By X11's way the program then closes as by the frame's x, and a 取消 there stops the logout. GNOME since 49 asks by
// the session's bus alone. There a program may only object: GNOME's own box shows why, and who logs out all the same,
// or leaves that box alone for a minute, is not asked again.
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
    QString client_; // what the program is there
};
