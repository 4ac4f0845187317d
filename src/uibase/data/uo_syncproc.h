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
    enum Priority {
        normal_priority_class = 32,
        idle_priority_class = 64,
        high_priority_class = 128,
        realtime_priority_class = 256,
    };
    enum Flag { startf_useshowwindow = 1, startf_usesize = 2, startf_useposition = 4 };
    enum Show { sw_hide = 0, sw_normal = 1, sw_maximize = 3, sw_minimize = 6 };
    static constexpr int infinite = -1;

    // What is wished for the program's window. The desktop has no way to tell it that.
    struct os_startupinfo {
        int ul_flags = 0; // which of the others count
        int ul_x = 0, ul_y = 0, ul_xsize = 0, ul_ysize = 0;
        int ui_showwindow = sw_hide;
    };

    int of_setcurrentdirectory(const QString &directory); // empty: that of this program
    int of_setpriority(int priority);                     // -1 for none of the four; a high one needs the right to it
    int of_settimeout(Decimal seconds);                   // then it is ended by force; -1 waits for ever
    int of_setwindow(const QString &state);               // hide, normal, maximize, minimize or off; else -1
    int of_setposition(int x, int y);                     // 0, 0 = wherever
    int of_setsize(int width, int height);                // 0, 0 = whatever
    bool of_isenabled(int flag) const { return istr_startupinfo.ul_flags & flag; }

    // 1 when the program has started, whatever came of it. Otherwise the user reads why.
    int of_run(const QString &command) { return start(command, false); }
    int of_runandwait(const QString &command) { return start(command, true); }

    os_startupinfo istr_startupinfo;

private:
    bool enable(Flag flag, bool on); // answers on
    int start(const QString &command, bool wait);

    QString is_directory;
    int iul_creationflags = normal_priority_class;
    int iul_timeout = infinite; // milliseconds
};
