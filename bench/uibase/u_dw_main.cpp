// A document of 500 lines, every one of them changed.
#include "bench/seconds.h"
#include "tests/must.h"
#include "tests/uibase/grid/promotions.h"

#include "platform/system/files.h"
#include "platform/ui/application.h"
#include "platform/ui/testing.h"
#include "services/globals.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>
#include <sqlite3.h>

namespace
{
// "ratio" compares the save with a bare loop over one prepared statement. On a disk both wait most of the time;
// TMPDIR=/dev/shm shows the program's own part.
void savedocument(benchmark::State &state)
{
    // The insert below creates as many lines with a 500 of its own.
    constexpr int count = 500;
    const QTemporaryDir folder;
    const QString file = folder.filePath("company.vtd");
    setsettingsfolder(folder.path());
    copyfile(gnv_app.is_apppath() + "/" + g_s_tpl_file, file);
    sqlca.connect(file);
    must(sqlca.immediate(R"(
        insert into p_cx_kh (fplsh, khcode) values (21, 7);
        with recursive n(i) as (select 1 union all select i + 1 from n where i < 500)
        insert into p_cx_kh_detail (fplsh, detailid, spcode, cxj) select 21, i, i, 1 from n)"));
    must(sqlca.commit());
    auto &window = *new PromotionWindow;
    openwindow(window);
    idle();

    // The bare loop has a connection of its own, beside the one of the program, on the same file.
    sqlite3 *database = nullptr;
    sqlite3_open(file.toUtf8(), &database);
    sqlite3_stmt *statement = nullptr;
    sqlite3_prepare_v2(database, "update p_cx_kh_detail set cxj = ? where fplsh = ? and detailid = ?", -1, &statement,
                       nullptr);
    int price = 0;
    const auto bareloop = [&] {
        // One transaction for all 500 updates; without it, each would be committed by itself and
        // the loop would be far too slow to compare with.
        sqlite3_exec(database, "begin immediate", nullptr, nullptr, nullptr);
        for (int row = 1; row <= count; row++) {
            // The half keeps the two sides apart. In the first pass the loop stores 1.5 and the
            // program then sets 1, so every line the program has just read really changes.
            sqlite3_bind_double(statement, 1, price + 0.5);
            sqlite3_bind_int(statement, 2, 21);
            sqlite3_bind_int(statement, 3, row);
            sqlite3_step(statement);
            sqlite3_reset(statement);
        }
        sqlite3_exec(database, "commit", nullptr, nullptr, nullptr);
    };

    // Each side keeps its own fastest pass, so a disturbance in one pass hardly moves the ratio.
    double best = 1e9, barebest = 1e9;
    for (auto _ : state) {
        price++;
        barebest = std::min(barebest, seconds(bareloop));
        window.dw_detail.retrieve({21, 7}); // otherwise the save refuses to overwrite what the loop has stored
        for (int row = 1; row <= count; row++)
            window.dw_detail.setitem(row, "p_cx_kh_detail_cxj", price);
        // Only the save is timed, not the reading and the changing of the lines before it.
        const double time = seconds([&] { window.dw_main.of_all_update(); });
        // Changes that are still waiting after the save mean that it did not go through, and its
        // time would be worthless.
        if (window.dw_main.of_all_need_update())
            state.SkipWithError("the save was refused");
        best = std::min(best, time);
        // The time is given in seconds; without this call, UseManualTime() would have nothing to
        // report.
        state.SetIterationTime(time);
    }
    state.counters["ratio"] = best / barebest;

    // The statement has to go before its connection, or the close is refused.
    sqlite3_finalize(statement);
    sqlite3_close(database);
    closewindow(&window);
    idle();
    sqlca.disconnect();
}
BENCHMARK(savedocument)->Unit(benchmark::kMillisecond)->UseManualTime();
}
