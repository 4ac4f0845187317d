// A stock-taking of 2,000 products: choosing them, opening it, typing a count, completing it.

#include "depot/depot.h"
#include "depot/w_depot.h"
#include "masterfile/masterfile.h"
#include "masterfile/w_spxx_tree.h"
#include "platform/system/files.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/testing.h"
#include "templates/templates.h"
#include "tests/must.h"
#include "uibase/uibase.h"

#include <QApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace
{
// A company with one stock-taking of 2,000 lines, open in its window. The benchmarks share this
// setup, but each run builds its own.
class Count
{
public:
    Count()
    {
        setsettingsfolder(folder_.path());
        copyfile(gnv_app.is_apppath() + "/" + g_s_tpl_file, folder_.filePath("company.vtd"));
        sqlca.connect(folder_.filePath("company.vtd"));
        // Each line counts 8 packages of 12 and 3 pieces, 99, where the books say 100. So every
        // line has a difference, and completing has to correct all 2,000 products.
        must(sqlca.immediate(R"(
            insert into p_stock (ckcode, ckmc) values (1, '一号仓库');
            insert into t_dict (dictid, val, display) values ('SPDL', '01', '商品');
            with recursive n(i) as (select 1 union all select i + 1 from n where i < 2000)
            insert into p_spxxb (spcode, spdm, spmc, spbzs, cbj, spdl, useit)
            select i, printf('%05d', i), '商品' || i, 12, 3, '01', 1 from n;
            insert into p_sppd (fplsh, ckcode, pdtime, pdtype) values ('PDD040210001', 1, '2004-02-10 00:00:00', '02');
            insert into p_sppddetail (fplsh, detailid, spcode, zjsl, sjsl, pdtotal, zctotal, cbj)
            select 'PDD040210001', spcode, spcode, 8, 3, 99, 100, 3 from p_spxxb)"));
        window = static_cast<w_depot *>(opensheet("w_sppd_sy"));
        // Stock and log are first filled here, so the first round starts from the same data as the
        // later ones.
        restore();
    }
    // Windows first, since they may still use the connection.
    ~Count()
    {
        Lifecycle::deleteall();
        sqlca.disconnect();
    }

    // Undoes the completion.
    void restore()
    {
        // The log entry matches the stock of 100 and is older than the sheet's date, so the books
        // show 100 on that day too.
        must(sqlca.immediate("update p_sppd set stat = 0; delete from p_kclog; delete from p_spkcb;"
                             " insert into p_spkcb (ckcode, spcode, sltotal) select 1, spcode, 100 from p_spxxb;"
                             " insert into p_kclog (ckcode, spcode, sltotal, logtime)"
                             " select 1, spcode, 100, '2004-01-01 00:00:00' from p_spxxb"));
        must(sqlca.commit());
        // Only after the commit, so that the window shows the sheet as open again.
        show();
    }
    void show()
    {
        window->wf_goto_no("PDD040210001");
        idle();
    }

    w_depot *window;

private:
    QTemporaryDir folder_;
};

// Loads the same sheet again in each round; the time includes what idle() waits for.
void open(benchmark::State &state)
{
    Count count;
    for (auto _ : state)
        count.show();
}
BENCHMARK(open)->Unit(benchmark::kMillisecond);

// Typing a count, until the next line has been painted.
void typeacount(benchmark::State &state)
{
    Count count;
    u_dw &lines = count.window->dw_detail;
    // Chosen once, as the Down key changes the line and not the column.
    lines.setcolumn("p_sppddetail_sjsl");
    for (auto _ : state) {
        type(lines, "7");
        press(lines, DownKey);
    }
}
// A fixed number, well below the 2,000 lines, so there is a next line to go to each time.
BENCHMARK(typeacount)->Unit(benchmark::kMillisecond)->Iterations(500);

// The user clicks 商品 and 确定 when all products are already on the sheet.
void choose(benchmark::State &state)
{
    Count count;
    // Takes the user's place in the picker, which would otherwise wait for a click. The cast is
    // unchecked, so no other dialog may open during this benchmark.
    setdialoghook([](Window &picker) {
        idle();
        click(static_cast<w_spxx_tree &>(picker).uo_new);
    });
    for (auto _ : state)
        click(count.window->uo_add);
}
BENCHMARK(choose)->Unit(benchmark::kMillisecond);

void complete(benchmark::State &state)
{
    Count count;
    for (auto _ : state) {
        click(count.window->uo_lock);
        // The check and the restoring are not part of completing. Without restoring, the next
        // click would meet a sheet that is already completed.
        state.PauseTiming();
        // A refused completion would measure only the refusal, so it is reported as an error
        // instead of a time.
        if (!count.window->of_islocked())
            state.SkipWithError("it stays open");
        count.restore();
        state.ResumeTiming();
    }
}
BENCHMARK(complete)->Unit(benchmark::kMillisecond);
}

int main(int argc, char **argv)
{
    // Must be set before QApplication is made, which chooses its platform then.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    registeruibase();
    registertemplates();
    registermasterfile();
    registerdepot();
    // A box would stop the run, so each is answered with 1 and its text printed.
    setmessageboxhook([](const MessageBoxCall &call) { return qInfo("%s", qPrintable(call.text)), 1; });
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
