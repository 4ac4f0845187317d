#pragma once

#include <QObject>

// The user's session on the desktop, while the program runs in it. It ends by a logout, about which the desktop asks:
// the program then closes as by the frame's x, and a 取消 there stops the logout.
class DesktopSession : public QObject
{
    Q_OBJECT
public:
    DesktopSession();
};
