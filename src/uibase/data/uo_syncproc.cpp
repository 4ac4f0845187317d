#include "uibase/data/uo_syncproc.h"

#include "platform/system/process.h"
#include "platform/ui/messagebox.h"

static const QHash<int, int> niceness = {{uo_syncproc::normal_priority_class, 0},
                                         {uo_syncproc::idle_priority_class, 19},
                                         {uo_syncproc::high_priority_class, -10},
                                         {uo_syncproc::realtime_priority_class, -20}};

int uo_syncproc::of_setcurrentdirectory(const QString &directory)
{
    is_directory = directory;
    return 1;
}

int uo_syncproc::of_setpriority(int priority)
{
    if (!niceness.contains(priority))
        return -1;
    iul_creationflags = priority;
    return 1;
}

int uo_syncproc::of_settimeout(Decimal seconds)
{
    const Decimal milliseconds = seconds * Decimal(1000);
    if (seconds < Decimal(-1) || milliseconds > Decimal(INT_MAX))
        return -1;
    iul_timeout = seconds < Decimal(0) ? infinite : milliseconds.whole();
    return 1;
}

bool uo_syncproc::enable(Flag flag, bool on)
{
    istr_startupinfo.ul_flags = (istr_startupinfo.ul_flags & ~flag) | (on ? flag : 0);
    return on;
}

int uo_syncproc::of_setwindow(const QString &state)
{
    static const QHash<QString, Show> states = {
        {"normal", sw_normal}, {"maximize", sw_maximize}, {"minimize", sw_minimize}, {"hide", sw_hide}};
    const QString wanted = state.toLower();
    if (!enable(startf_useshowwindow, wanted != "off"))
        return 1;
    if (!states.contains(wanted))
        return -1;
    istr_startupinfo.ui_showwindow = states[wanted];
    return 1;
}

int uo_syncproc::of_setposition(int x, int y)
{
    if (enable(startf_useposition, x || y)) {
        istr_startupinfo.ul_x = x;
        istr_startupinfo.ul_y = y;
    }
    return 1;
}

int uo_syncproc::of_setsize(int width, int height)
{
    if (enable(startf_usesize, width || height)) {
        istr_startupinfo.ul_xsize = width;
        istr_startupinfo.ul_ysize = height;
    }
    return 1;
}

int uo_syncproc::start(const QString &command, bool wait)
{
    const Launched result = launch({command, is_directory, niceness[iul_creationflags], wait, iul_timeout});
    if (result.starterror)
        messagebox("Create Process Failed", QString::number(result.starterror));
    if (result.waiterror)
        messagebox("Wait Failed", QString::number(result.waiterror));
    return result.starterror ? -1 : 1;
}
