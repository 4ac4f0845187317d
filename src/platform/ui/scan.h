#pragma once

#include <QString>

#include <qpa/qwindowsysteminterface_p.h>

class Window;

using SystemKey = QWindowSystemInterfacePrivate::KeyEvent; // as it comes from the desktop

// A code that a scanner may be typing, told from what a hand types by the pace of its keys.
//
// Times are in milliseconds, by the desktop's clock: a busy program reads the keys later.
class Scan
{
public:
    static bool isletter(const SystemKey &key); // with which a code may begin or go on
    static bool isend(const SystemKey &key);    // Enter or Tab

    bool add(const SystemKey &key); // the next one; false when a hand has typed them all
    bool isended() const { return ended_; }
    // By a hand, while the desktop stood still: within Wayland all of that has one time. Quick scanners type short
    // labels like that, too. Nobody types a bar code.
    bool maybetyped() const;
    bool maybeamount() const; // such as 1200 or -200, typed into a number
    const QString &code() const { return code_; }
    ulong patience() const { return until() - now_; } // how long the next letter may take

private:
    ulong until() const; // when it has to come

    QString code_;
    ulong begun_ = 0, last_ = 0, now_ = 0; // the first letter, the last one and the last key
    bool ended_ = false;
};

// The window in front, if it takes scans. Whoever scans does not look where the cursor stands; it may stand nowhere.
Window *scanwindow();
bool isintext(); // the cursor, not in a number
// Tells what has the cursor there, which asks the window. False when the code is to be typed.
bool takescan(const Scan &scan);
