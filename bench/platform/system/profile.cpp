/*
 * Times the lookup of one entry in a settings file of 200 * 25 = 5,000. The settings folder is set
 * to a temporary one first, so that writebytes and profilestring mean the same dwCol.ini there.
 * The section asked for is the 191st, near the end.
 */
#include "platform/system/profile.h"
#include "platform/system/files.h"

#include <QCoreApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

// One column's width, read from a file with those of 200 grids of 25 columns.
static void columnwidth(benchmark::State &state)
{
    // A variable, because QCoreApplication keeps a reference to it.
    int count = 0;
    const QCoreApplication application(count, nullptr);
    const QTemporaryDir folder;
    setsettingsfolder(folder.path());
    QByteArray widths;
    for (int grid = 0; grid < 200; ++grid) {
        widths += "[w_window_" + QByteArray::number(grid) + ".dw_main]\n";
        for (int column = 0; column < 25; ++column)
            widths += "p_column_" + QByteArray::number(column) + "=350\n";
    }
    writebytes("dwCol.ini", widths);
    for (auto _ : state)
        benchmark::DoNotOptimize(profilestring("dwCol.ini", "w_window_190.dw_main", "p_column_20"));
}
BENCHMARK(columnwidth);
