// A keeper that is killed after the step that KILL_AT names. If KILL_SERVER names the cluster's
// folder, its server is killed instead; with STOP the process is only stopped. With NO_FOLDER_SYNC
// it runs as on a file system that cannot sync folders. With PAUSE it sleeps for that many
// milliseconds whenever it reports "at work".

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
        // Kill the server's sessions too, which otherwise go on for a moment.
        std::ifstream children("/proc/" + std::to_string(victim) + "/task/" + std::to_string(victim) + "/children");
        for (pid_t child; victim != getpid() && children >> child;)
            kill(child, SIGKILL);
        kill(victim, qEnvironmentVariableIsSet("STOP") ? SIGSTOP : SIGKILL);
    });
}
