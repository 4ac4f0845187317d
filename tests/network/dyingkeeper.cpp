// The keeper, killed when it has done the step that KILL_AT names. With KILL_SERVER, the
// cluster's folder, its server is killed there instead.

#include "dbserver/commands.h"

#include <csignal>
#include <fstream>

int main(int argc, char **argv)
{
    return runcommand(argc, argv, [fatal = qgetenv("KILL_AT")](const char *step) mutable {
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
        kill(victim, SIGKILL);
    });
}
