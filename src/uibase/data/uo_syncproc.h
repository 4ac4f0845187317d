#pragma once

#include "platform/value/decimal.h"

#include <QString>

// Starts another program, and can wait until it has ended. Settings apply to all further runs.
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

    // The wanted state of the program's window. Without effect: the desktop has no way to pass it on.
    struct os_startupinfo {
        int ul_flags = 0; // which of the fields below apply
        int ul_x = 0, ul_y = 0, ul_xsize = 0, ul_ysize = 0;
        int ui_showwindow = sw_hide;
    };

    int of_setcurrentdirectory(const QString &directory); // empty: this program's own
    int of_setpriority(int priority);                     // -1 for other values; above normal it needs privileges
    int of_settimeout(Decimal seconds);                   // after that the program is killed; -1 waits forever
    int of_setwindow(const QString &state);               // hide, normal, maximize, minimize or off; -1 for others
    int of_setposition(int x, int y);                     // 0, 0 = not set
    int of_setsize(int width, int height);                // 0, 0 = not set
    bool of_isenabled(int flag) const { return istr_startupinfo.ul_flags & flag; }

    // 1 if the program has started, however it ended; -1 after an error box.
    int of_run(const QString &command) { return start(command, false); }
    int of_runandwait(const QString &command) { return start(command, true); }

    os_startupinfo istr_startupinfo;

private:
    bool enable(Flag flag, bool on); // returns `on`
    int start(const QString &command, bool wait);

    QString is_directory;
    int iul_creationflags = normal_priority_class;
    int iul_timeout = infinite; // milliseconds
};
