#pragma once

#include "platform/value/decimal.h"

#include <QString>

// Starts another program, and waits for its end if so wished. What is set stays for
// further runs.
//
//     uo_syncproc runner;
//     runner.of_setwindow("hide");
//     if (runner.of_runandwait("dbstop.exe vantor /y") != 1) …
class uo_syncproc
{
public:
    int of_setcurrentdirectory(const QString &directory); // empty: that of this program
    int of_setwindow(const QString &state);               // hide, normal, maximize, minimize or off; else -1
    int of_settimeout(Decimal seconds);                   // then it is ended by force; -1 waits for ever
    // Windows of other programs and their priority are the desktop's business: these
    // only check what they get.
    int of_setpriority(int priority);
    int of_setposition(int, int) { return 1; }
    int of_setsize(int, int) { return 1; }

    // 1 when the program has started, whatever came of it. Otherwise the user reads so.
    int of_run(const QString &command);
    int of_runandwait(const QString &command);

private:
    int report(const QString &command, int result);

    QString is_directory;
    bool ib_hidden = false;
    int ii_timeout = -1; // milliseconds
};
