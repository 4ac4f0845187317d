// From the start of the program to its login window, beside a program that does nothing
// but show a window, and one that shows a Chinese word in it. Best with --benchmark_enable_random_interleaving=true
// --benchmark_repetitions=9, and on a real screen when there is one.
#include <QCoreApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>

static double cpuofchildren()
{
    rusage usage;
    getrusage(RUSAGE_CHILDREN, &usage);
    const auto seconds = [](timeval time) { return double(time.tv_sec) + double(time.tv_usec) / 1e6; };
    return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

static void start(benchmark::State &state, const char *name, const char *argument)
{
    const QByteArray program = QCoreApplication::applicationDirPath().toUtf8() + '/' + name;
    char *const arguments[] = {const_cast<char *>(program.constData()), const_cast<char *>(argument), nullptr};
    const double before = cpuofchildren();
    for (auto _ : state) {
        pid_t child = 0;
        int result = -1;
        if (posix_spawn(&child, program, nullptr, nullptr, arguments, environ) == 0)
            waitpid(child, &result, 0);
        if (result != 0)
            state.SkipWithError("the program did not get to its window");
    }
    state.counters["cpu"] = benchmark::Counter(cpuofchildren() - before, benchmark::Counter::kAvgIterations);
}

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    const QTemporaryDir settings;
    qputenv("XDG_CONFIG_HOME", settings.path().toUtf8());
    if (!qEnvironmentVariableIsSet("DISPLAY") && !qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    const struct {
        const char *title, *program, *argument;
    } starts[] = {
        {"empty", "start_empty", nullptr},
        {"word", "start_empty", "密码"},
        {"login", "start_login", nullptr},
    };
    for (const auto &each : starts)
        benchmark::RegisterBenchmark(each.title, start, each.program, each.argument)
            ->UseRealTime()
            ->Unit(benchmark::kMillisecond);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
