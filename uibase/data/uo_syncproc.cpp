/*
 * Keeps the settings for starting a program and passes them to run or runandwait. Both results go
 * through report, which shows the command unless the result is 1 and returns it unchanged.
 */
#include "uibase/data/uo_syncproc.h"

#include "platform/system/process.h"
#include "platform/ui/messagebox.h"

int uo_syncproc::of_setcurrentdirectory(const QString &directory)
{
    is_directory = directory;
    return 1;
}

int uo_syncproc::of_setwindow(const QString &state)
{
    const QString wanted = state.toLower();
    if (!QStringList{"off", "normal", "maximize", "minimize", "hide"}.contains(wanted))
        return -1;
    // Only "hide" has an effect; the other accepted words all mean not hidden.
    ib_hidden = wanted == "hide";
    return 1;
}

int uo_syncproc::of_settimeout(Decimal seconds)
{
    const Decimal milliseconds = seconds * Decimal(1000);
    // The limit is checked before the conversion to int. 2.5 seconds become 2500, and -0.5 waits
    // without end like -1.
    if (seconds < Decimal(-1) || milliseconds > Decimal(INT_MAX))
        return -1;
    ii_timeout = seconds < Decimal(0) ? -1 : milliseconds.whole();
    return 1;
}

int uo_syncproc::of_setpriority(int priority)
{
    return QList{32, 64, 128, 256}.contains(priority) ? 1 : -1; // normal, idle, high, real time
}

int uo_syncproc::report(const QString &command, int result)
{
    if (result != 1)
        messagebox("Create Process Failed", command);
    return result;
}

int uo_syncproc::of_run(const QString &command) { return report(command, run(command, is_directory, ib_hidden)); }

int uo_syncproc::of_runandwait(const QString &command)
{
    return report(command, runandwait(command, is_directory, ib_hidden, ii_timeout));
}
