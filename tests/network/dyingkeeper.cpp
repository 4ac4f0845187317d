// The keeper, killed when it has done the step that KILL_AT names. With KILL_SERVER, the
// cluster's folder, its server is killed there instead; with STOP it only stands still. With
// NO_FOLDER_SYNC it finds a file system that syncs no folders. With PAUSE it rests for so many
// milliseconds whenever it is at work.

#include "dbserver/commands.h"

#include <QThread>

#include <sys/stat.h>
#include <sys/syscall.h>

#include <csignal>
#include <fstream>

extern "C" int fsync(int file)
{
    if (struct stat kind;
        qEnvironmentVariableIsSet("NO_FOLDER_SYNC") && fstat(file, &kind) == 0 && S_ISDIR(kind.st_mode))
        return errno = EINVAL, -1;
    return int(syscall(SYS_fsync, file));
}

extern "C" int fdatasync(int file) { return fsync(file); }

int main(int argc, char **argv)
{
    return runcommand(argc, argv, [fatal = qgetenv("KILL_AT")](const char *step) mutable {
        if (qstrcmp(step, "at work") == 0)
            QThread::msleep(qEnvironmentVariableIntValue("PAUSE"));
        if (fatal != step)
            return;
        fatal.clear();
        pid_t victim = getpid();
        if (qEnvironmentVariableIsSet("KILL_SERVER") &&
            !(std::ifstream(qgetenv("KILL_SERVER") + "/postmaster.pid") >> victim))
            return;
        // With its sessions, which would go on for a moment.
        std::ifstream children("/proc/" + std::to_string(victim) + "/task/" + std::to_string(victim) + "/children");
        for (pid_t child; victim != getpid() && children >> child;)
            kill(child, SIGKILL);
        kill(victim, qEnvironmentVariableIsSet("STOP") ? SIGSTOP : SIGKILL);
    });
}
