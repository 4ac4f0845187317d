// bench_querybook [COMPANY]: how long 开始统计 takes in each report, for the last month of sales of a company, by
// default the demo. This should depend on what that month holds, not on the years before it.

#include "masterfile/masterfile.h"
#include "querybook/querybook.h"
#include "querybook/w_kc_query.h"
#include "querybook/w_report.h"
#include "uibase/uibase.h"

#include "platform/system/files.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/testing.h"

#include <QApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace
{
// Opens the window of a report and sets its period. The cast relies on each row of reports()
// naming a w_report.
w_report &openreport(const report &row)
{
    auto &window = *static_cast<w_report *>(opensheet(row.window));
    // Not every report has this field. The period begins 30 days before the work date, which main
    // sets to the day of the last sale: 2004-03-31 gives 2004-03-01.
    if (window.ddlb_1)
        window.ddlb_1->i_d_begin_date = gnv_logininf.of_getworkdate().addDays(-30);
    idle();
    return window;
}

void query(benchmark::State &state, const report &row)
{
    w_report &window = openreport(row);
    for (auto _ : state)
        state.counters["rows"] = window.pfc_dw_main_retrieve();
    // The library may call the function again with more passes, so each call removes its windows.
    Lifecycle::deleteall();
}

void openrow(benchmark::State &state, const report &row)
{
    w_report &window = openreport(row);
    // The number of rows while all are closed. The counter is what opening row 1 adds: 20 rows
    // after 12 give 8.
    const int closed = window.pfc_dw_main_retrieve();
    for (auto _ : state) {
        window.dw_main.of_toggle(1);
        state.counters["rows"] = window.dw_main.rowcount() - closed;
        // Closes the row again, so that the next pass opens it too. Both steps are timed.
        window.dw_main.of_toggle(1);
    }
    Lifecycle::deleteall();
}

void stock(benchmark::State &state)
{
    auto &window = *static_cast<w_kc_query *>(opensheet("w_kc_query"));
    // Lets the events of opening finish before the loop starts.
    idle();
    for (auto _ : state)
        window.tv_main.of_retrieve_dw_detail();
    state.counters["rows"] = window.dw_detail.rowcount();
    Lifecycle::deleteall();
}
BENCHMARK(stock);
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    benchmark::SetDefaultTimeUnit(benchmark::kMillisecond);
    // Takes the library's own options out of argv, so that what is left in argv[1] is the company.
    benchmark::Initialize(&argc, argv);
    registeruibase();
    registermasterfile();
    registerquerybook();

    // An empty folder, so that the runs neither read nor change the user's settings.
    const QTemporaryDir settings;
    setsettingsfolder(settings.path());
    QDate last;
    // The date is read only if the connection was made; a failure of either ends the program with
    // the error text.
    if (sqlca.connect(argc > 1 ? argv[1] : gnv_app.is_apppath() + "/" + g_s_demo_file) != 0 ||
        sqlca.read("select max(date(shsj)) from p_spxs", {}, {&last}))
        qFatal("%s", qPrintable(sqlca.sqlerrtext));
    gnv_logininf.of_setworkdate(last);

    // Registered at run time because the reports come from a list. Those with a query for the rows
    // below get a second benchmark, named after the window with "/row" added.
    for (const report &row : reports()) {
        benchmark::RegisterBenchmark(row.window, query, row);
        if (row.below.query)
            benchmark::RegisterBenchmark(QByteArray(row.window).append("/row").constData(), openrow, row);
    }
    benchmark::RunSpecifiedBenchmarks();
    sqlca.disconnect();
}
