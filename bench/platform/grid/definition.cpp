/*
 * Times what is done with a grid's definition: opening it by its registered name, exporting it and
 * creating another grid from the export, changing it with a long text of statements, and reading
 * one property for a cell. The benchmarks share widegrid as their input and build it before the
 * timed loop.
 */
#include "platform/grid/datastore.h"

#include <benchmark/benchmark.h>

// A grid of a hundred objects: fifty columns and their headings.
static QString widegrid(int processing)
{
    QString text = QString("grid(processing=%1) table(updatetable=t)").arg(processing);
    // arg puts the number in at each %1, so the seventh column is c7 with the title "7" and the
    // expression if(#1 = 7,1,0). The tab divides the fixed value 0 from the expression.
    for (int i = 1; i <= 50; ++i)
        text += QString("column(name=c%1 title=\"%1\" protect='0\tif(#1 = %1,1,0)')").arg(i);
    return text;
}

static void opengrid(benchmark::State &state)
{
    registerdefinition("d_wide", widegrid(1));
    for (auto _ : state) {
        // A new DataStore in each pass, so its construction and destruction are timed too.
        DataStore grid;
        benchmark::DoNotOptimize(grid.setdataobject("d_wide"));
    }
}
BENCHMARK(opengrid)->Unit(benchmark::kMicrosecond);

static void exportandcreate(benchmark::State &state)
{
    QString error;
    DataStore grid, copy;
    grid.create(widegrid(1), error);
    for (auto _ : state)
        benchmark::DoNotOptimize(copy.create(grid.describe("grid.syntax"), error));
}
BENCHMARK(exportandcreate)->Unit(benchmark::kMicrosecond);

// Three hundred statements in one text, as the print engine sends them.
static void modifygrid(benchmark::State &state, int processing, const char *form)
{
    QString error, statements;
    DataStore grid;
    grid.create(widegrid(processing), error);
    // Goes through the 50 columns six times: i = 57 gives column 8 and the value 57. The last
    // value for c1 is 250 and the first is 0, so each pass has something to change again.
    for (int i = 0; i < 300; ++i)
        statements += QString(form).arg(i % 50 + 1).arg(i);
    for (auto _ : state)
        benchmark::DoNotOptimize(grid.modify(statements));
}
BENCHMARK_CAPTURE(modifygrid, colours, 1, " c%1.color='0\tif(getrow() = %2,255,0)'")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(modifygrid, widths, 1, " c%1.width=%2")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(modifygrid, titles, 0, " destroy c%1_t create compute(band=header name=c%1_t expression='~\"%2~\"')")
    ->Unit(benchmark::kMicrosecond);

static void paintedcell(benchmark::State &state, Prop property)
{
    QString error;
    DataStore grid;
    grid.create(widegrid(1), error);
    // The protect expression reads #1, so it needs a row.
    grid.insertrow(0);
    const GridObject &column = grid.definition().column(7);
    for (auto _ : state)
        benchmark::DoNotOptimize(grid.property(column, property, 1));
}
BENCHMARK_CAPTURE(paintedcell, plain, Prop::Color);
BENCHMARK_CAPTURE(paintedcell, expression, Prop::Protect);
