// Opening and completing a sales document of 500 lines, compared with the bare SQL statements ("ratio"), and moving
// from cell to cell.

#include "bench/recorded.h"
#include "bench/seconds.h"
#include "business/business.h"
#include "business/w_kh_wl.h"
#include "platform/system/files.h"
#include "platform/ui/application.h"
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
// A new company in a temporary folder, with a window open on its one sale of 500 lines. One object
// serves a whole run of a benchmark, and restore() brings back the same starting point.
class Delivery
{
public:
    Delivery()
    {
        setsettingsfolder(folder_.path());
        copyfile(gnv_app.is_apppath() + "/" + g_s_tpl_file, file);
        sqlca.connect(file);
        // With synchronous off, a commit does not wait for the disk, which would hide the
        // differences in computing. Line i sells product i * 4, so the 500 lines name 500
        // different products up to number 2000; each line takes one package of 12 from a stock of
        // 1000.
        must(sqlca.immediate(R"(pragma synchronous = off;
            insert into p_stock (ckcode, ckmc) values (1, '1号仓库');
            insert into p_khxxb (khcode, khdm, khmc, khlx) values (21, 'K1', '李四', '02');
            with recursive n(i) as (select 1 union all select i + 1 from n where i < 2000)
            insert into p_spxxb (spcode, spdm, spmc, spbzs, dj, pfj, useit)
            select i, i, '商品' || i, 12, 3, 5, 1 from n;
            insert into p_spkcb (ckcode, spcode, sltotal) select 1, spcode, 1000 from p_spxxb where spcode > 0;
            insert into p_spxs (fplsh, saletype, khcode, shsj, stat) values
                ('XSD040210001', 'XSD', 21, '2004-02-10 00:00:00', 0);
            with recursive n(i) as (select 1 union all select i + 1 from n where i < 500)
            insert into p_spxsdetail (fplsh, detailid, spcode, ckcode, zjsl, sjsl, sltotal, shtotal, price, zk)
            select 'XSD040210001', i, i * 4, 1, 1, 0, 12, 12, 5, 0 from n)"));
        must(sqlca.commit());
        window = static_cast<w_kh_wl *>(opensheet("w_kh_wl_xsd", Another));
        window->wf_goto_no("XSD040210001");
        idle();
    }
    // The windows go before the connection that they read from, and the folder goes last, as a
    // member, when the file is no longer open.
    ~Delivery()
    {
        Lifecycle::deleteall();
        sqlca.disconnect();
    }

    // Undoes the completion.
    void restore()
    {
        // These values must agree with what the constructor stored, such as the stock of 1000. The
        // window is loaded again afterwards, because it still shows the completed document.
        must(sqlca.immediate("update p_spxs set stat = 0; delete from p_kclog; update p_spkcb set sltotal = 1000;"
                             " update p_spxsdetail set costprice = null"));
        must(sqlca.commit());
        window->wf_goto_no("XSD040210001");
        idle();
    }

    // Measures the work, and its bare statements on a copy of the company.
    void compare(benchmark::State &state, const std::function<void()> &work)
    {
        QList<Recorded> statements;
        double best = 1e9, barebest = 1e9;
        for (auto _ : state) {
            // Restoring comes before copying, so the bare statements find the same data in the
            // copy as the work finds in the company.
            restore();
            const QString copy = file + ".copy";
            copyfile(file, copy);
            // The statements are recorded in the first round only. That round's time is left out
            // of `best`, since recording could slow it.
            const bool first = statements.isEmpty();
            double time = 0;
            const auto timed = [&] { time = seconds(work); };
            if (first)
                statements = Recorder::during(timed);
            else
                timed();
            BareLoop loop(copy, statements);
            // Only run() is timed, not the making of the loop. The fastest round counts on both
            // sides, as disturbances can only add time.
            barebest = std::min(barebest, seconds([&] { loop.run(); }));
            best = first ? best : std::min(best, time);
            // Restoring, copying and the bare run stay out of the reported time.
            state.SetIterationTime(time);
        }
        state.counters["statements"] = double(statements.size());
        state.counters["bare"] = barebest * 1000;
        // If the best round took 0.030 s and the bare statements 0.020 s, this is 1.5 and "bare"
        // is 20, in milliseconds.
        state.counters["ratio"] = best / barebest;
    }

    w_kh_wl *window;

private:
    // Must be declared before `file`, whose initial value asks it for the path.
    QTemporaryDir folder_;
    QString file = folder_.filePath("company.vtd");
};

void open(benchmark::State &state)
{
    Delivery delivery;
    delivery.compare(state, [&] { delivery.window->wf_goto_no("XSD040210001"); });
}
BENCHMARK(open)->UseManualTime()->Unit(benchmark::kMillisecond)->MinTime(2);

// Works in every round because compare() opens the document again before it.
void complete(benchmark::State &state)
{
    Delivery delivery;
    delivery.compare(state, [&] { delivery.window->uo_lock.clicked(); });
}
BENCHMARK(complete)->UseManualTime()->Unit(benchmark::kMillisecond)->MinTime(2);

// From typing a value and Enter until the next cell has been painted.
void nextcell(benchmark::State &state)
{
    Delivery delivery;
    u_dw &lines = delivery.window->dw_detail;
    double longest = 0;
    for (auto _ : state) {
        const double time = seconds([&] { type(lines, "1\r"); });
        // Going back to the first line is not timed, and keeps the typing within the 500 lines
        // however many rounds there are.
        if (lines.getrow() == lines.rowcount())
            lines.scrolltorow(1);
        longest = std::max(longest, time);
        state.SetIterationTime(time);
    }
    // One slow cell would vanish in the mean, but a user notices it.
    state.counters["longest"] = longest * 1000;
}
BENCHMARK(nextcell)->UseManualTime()->Unit(benchmark::kMillisecond);
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    Recorder::watch();
    const QApplication application(argc, argv);
    registeruibase();
    registertemplates();
    registerbusiness();
    // Nobody is there to answer a box, so its text is printed and the answer is 1.
    setmessageboxhook([](const MessageBoxCall &call) { return qInfo("%s", qPrintable(call.text)), 1; });
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
