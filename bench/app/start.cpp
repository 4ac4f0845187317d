// How long a program takes from its start to its painted window, compared with one that
// does nothing but show a window: `ratio` says how many times as long.
// Best run on a real screen.
#include <QCoreApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <chrono>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// In seconds; 0 if no window was painted.
static double start(const char *name, const char *argument = nullptr)
{
    // The measured programs must lie in the same folder as this one.
    const QByteArray program = QCoreApplication::applicationDirPath().toUtf8() + '/' + name;
    // The list ends at the first null pointer, so without an argument the child gets just its own
    // name.
    char *const arguments[] = {const_cast<char *>(program.constData()), const_cast<char *>(argument), nullptr};
    int painted[2];
    if (pipe(painted) != 0)
        return 0;
    posix_spawn_file_actions_t output;
    posix_spawn_file_actions_init(&output);
    // In the child, standard output becomes the pipe. The copy has to be made before both original
    // ends are closed.
    posix_spawn_file_actions_adddup2(&output, painted[1], STDOUT_FILENO);
    posix_spawn_file_actions_addclose(&output, painted[0]);
    posix_spawn_file_actions_addclose(&output, painted[1]);

    const auto begin = std::chrono::steady_clock::now();
    pid_t child = 0;
    const bool started = posix_spawn(&child, program, &output, nullptr, arguments, environ) == 0;
    // The child must hold the last writing end. If the parent kept its own open, a child that dies
    // before painting would leave the read below waiting forever; so it ends with 0 bytes, and the
    // result is 0.
    close(painted[1]);
    char sign;
    const bool shown = read(painted[0], &sign, 1) == 1;
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - begin;

    posix_spawn_file_actions_destroy(&output);
    close(painted[0]);
    // Without a started child there is no process number to wait for.
    if (started)
        waitpid(child, nullptr, 0);
    std::this_thread::sleep_for(std::chrono::milliseconds(50)); // until the desktop has removed the window
    return shown ? time.count() : 0;
}

static void compare(benchmark::State &state, const char *program, const char *argument)
{
    double whole = 0, wholeempty = 0;
    for (auto _ : state) {
        // The empty program runs right before the measured one in each round, so a busy machine
        // slows both and the ratio changes little.
        const double empty = start("start_empty"), time = start(program, argument);
        if (empty == 0 || time == 0)
            return state.SkipWithError("a program did not get to its window");
        state.SetIterationTime(time);
        whole += time;
        wholeempty += empty;
    }
    // The sum is divided by the rounds: 5 empty starts of 0.4 s in all give 0.08. If the program
    // took 1.2 s in all, the ratio is 3.
    state.counters["empty"] = benchmark::Counter(wholeempty, benchmark::Counter::kAvgIterations);
    state.counters["ratio"] = whole / wholeempty;
}

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    const QTemporaryDir settings;
    // The children inherit this environment, so they start without the user's settings, and the
    // folder goes away with the benchmark.
    qputenv("XDG_CONFIG_HOME", settings.path().toUtf8());
    if (!qEnvironmentVariableIsSet("XDG_RUNTIME_DIR"))
        qputenv("XDG_RUNTIME_DIR", settings.path().toUtf8());
    if (!qEnvironmentVariableIsSet("DISPLAY") && !qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    const struct {
        const char *title, *program, *argument;
    } starts[] = {
        {"login", "start_login", nullptr}, {"word", "start_empty", "密码"}, // what any Chinese text costs
    };
    // Each title gets 9 repetitions of 5 rounds, and only their mean, median and deviation are
    // printed.
    for (const auto &each : starts)
        benchmark::RegisterBenchmark(each.title, compare, each.program, each.argument)
            ->UseManualTime()
            ->Unit(benchmark::kMillisecond)
            ->Iterations(5)
            ->Repetitions(9)
            ->ReportAggregatesOnly();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
