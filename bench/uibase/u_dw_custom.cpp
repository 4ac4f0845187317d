// A sales document of 500 lines in a firm with 20,000 products.
#include "bench/seconds.h"
#include "tests/must.h"
#include "tests/uibase/grid/saleslines.h"

#include "platform/system/files.h"
#include "platform/ui/application.h"
#include "platform/ui/testing.h"
#include "platform/ui/theme.h"

#include <QApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace
{
// The insert into p_spxsdetail below has its own 500, which must change together with this one.
constexpr int lines = 500;

// Keeps the database, the window and its grid for one benchmark. The members depend on each other
// in the order of their declaration: the file lies in the folder and the grid in the window.
class Document
{
public:
    Document()
    {
        setsettingsfolder(folder.path());
        copyfile(gnv_app.is_apppath() + "/" + g_s_tpl_file, file);
        sqlca.connect(file);
        must(sqlca.immediate(R"(
            with recursive n(i) as (select 1 union all select i + 1 from n where i < 20000)
            insert into p_spxxb (spcode, spdm, spmc, pycode, txm, spbzs)
            select i, printf('SP%06d', i), '不锈钢外六角螺丝 M' || i, 'bxgwljlsm' || i, 6900000000000 + i * 7919, 12 from n)"));
        // Line i sells product i * 40, so the 500 lines reach from product 40 to product 20,000.
        must(sqlca.immediate(R"(
            with recursive n(i) as (select 1 union all select i + 1 from n where i < 500)
            insert into p_spxsdetail (fplsh, detailid, spcode, ckcode, zjsl, sltotal) select 'X', i, i * 40, 2, 1, 12 from n)"));
        must(sqlca.commit());
        openwindow(window);
        dw.retrieve({"X"});
        idle();
    }
    // The window closes while the connection is still open, and the folder is removed only after
    // this body, when nothing uses the file.
    ~Document()
    {
        closewindow(&window);
        idle();
        sqlca.disconnect();
    }

    QTemporaryDir folder;
    QString file = folder.filePath("company.vtd");
    LinesWindow &window = *new LinesWindow;
    SalesLines &dw = window.dw_detail;
};

// Types a product's code or name, and times each letter from the key press to the painted list.
void typeproduct(benchmark::State &state, const QString &typed)
{
    Document document;
    SalesLines &dw = document.dw;
    dw.scrolltorow(lines / 2);
    double worst = 0;
    for (auto _ : state) {
        dw.setcolumn("spdm");
        for (const QChar letter : typed) {
            // repaint() paints at once, where update() would leave it to the event loop and
            // outside the measured time. The slowest letter of all passes is kept, in
            // milliseconds.
            worst = std::max(worst, 1000 * seconds([&] {
                                        type(dw, letter);
                                        dw.widget()->repaint();
                                    }));
        }
        // Leaving the entry is not part of typing, so the clock stands still until the next pass
        // can start afresh.
        state.PauseTiming();
        press(dw, EscapeKey);
        press(dw, EscapeKey);
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * typed.size());
    state.counters["worst_ms"] = worst;
}
// SP0123 begins 100 of the codes, SP012300 to SP012399.
BENCHMARK_CAPTURE(typeproduct, code, "sp0123")->Unit(benchmark::kMillisecond);
// "螺丝 M12" occurs in 1,111 names: M12, M120 to M129, M1200 to M1299 and M12000 to M12999.
BENCHMARK_CAPTURE(typeproduct, name, "螺丝 m12")->Unit(benchmark::kMillisecond);
}

int main(int argc, char **argv)
{
    // Qt chooses its platform when the application is constructed, so this has to come first.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    theme::apply();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
