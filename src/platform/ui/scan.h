#pragma once

#include <QString>

#include <qpa/qwindowsysteminterface_p.h>

class Window;

using SystemKey = QWindowSystemInterfacePrivate::KeyEvent; // as it comes from the desktop

// A code that a scanner may be typing; the pace of its keys distinguishes it from typing by hand.
//
// Times are in milliseconds, by the desktop's clock: a busy program reads the keys later.
class Scan
{
public:
    static bool isletter(const SystemKey &key); // a character that may be part of a code
    static bool isend(const SystemKey &key);    // Enter or Tab

    bool add(const SystemKey &key); // adds the next key; false if the keys were typed by hand
    bool isended() const { return ended_; }
    // Whether it may have been typed by hand while the desktop hung: under Wayland all such keys get the same time.
    // Quick scanners type short labels like that, too. Nobody types a whole bar code.
    bool maybetyped() const;
    bool maybeamount() const; // such as 1200 or -200, typed into a field for numbers
    const QString &code() const { return code_; }
    ulong patience() const { return until() - now_; } // how long the next character may take

private:
    ulong until() const; // when the next character is due at the latest

    QString code_;
    ulong begun_ = 0, last_ = 0, now_ = 0; // when the first character, the last one and the last key came
    bool ended_ = false;
};

// The window in front, if it takes scans. A user who scans does not look where the cursor is, or whether there is one.
Window *scanwindow();
bool isintext(); // whether the cursor is in a field, but not one for numbers
// Raises `scanned` on the control with the cursor, which asks its window by default. False if the code is to be typed.
bool takescan(const Scan &scan);
