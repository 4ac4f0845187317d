// bench_network [COMPANY]: compares the file with a server on the same machine, using a copy of the
// company, by default the demo. It measures typing and saving a sale of ten lines; completing short
// and long documents, as far as there are goods for them; reading lists again; the last month of
// each report; lending the file and returning it; and opening 商品期初 for the first time in a work
// year, with at least 10,000 products. "trips" are round trips; on a network, each adds its delay.

#include "tests/network/server.h"
#include "business/business.h"
#include "depot/depot.h"
#include "masterfile/masterfile.h"
#include "querybook/querybook.h"
#include "querybook/w_report.h"
#include "templates/templates.h"
#include "templates/w_frame_twodw_md_3_inf_dj_with_check.h"
#include "tests/must.h"
#include "uibase/uibase.h"
#include "vantor/n_cst_spec.h"

#include "platform/system/files.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/testing.h"

#include <QApplication>

#include <benchmark/benchmark.h>

namespace
{
void must(const QString &failure)
{
    if (!failure.isEmpty())
        qFatal("%s", qUtf8Printable(failure));
}

using document = w_frame_twodw_md_3_inf_dj_with_check;

enum Place { OnFile, AtServer };

struct Company {
    QTemporaryDir folder;
    QString file = folder.filePath("company.vtd");
    Server server;
    Place place = OnFile;

    void moveto(Place wanted)
    {
        if (place == wanted && sqlca.isconnected())
            return;
        sqlca.disconnect();
        place = wanted;
        must(place == AtServer ? server.lend(file) : server.stop());
        place == AtServer ? sqlca.Transaction::connect(server.address) : sqlca.connect(file);
        must(sqlca.sqlerrtext);
    }
} * company;

QStringList codes; // of ten products

// Statements that store a document: `header` takes its number and day, `lines` its number and how many lines to store.
const struct stored_kind {
    const char *name, *window, *code, *header, *lines;
} kinds[] = {
    {"sale", "w_kh_wl_xsd", "XSD",
     "insert into p_spxs (fplsh, saletype, shsj, stat, khcode) select :no, 'XSD', :day, 0, max(khcode)"
     " from p_khxxb where khlx = '02'",
     "insert into p_spxsdetail (fplsh, detailid, spcode, ckcode, zjsl, sjsl, sltotal, shtotal, price, zk)"
     " select ?, row_number() over (order by spcode, ckcode), spcode, ckcode, 0, 1, 1, 1, pfj, 0"
     " from p_spkcb join p_spxxb using (spcode) order by spcode, ckcode limit ?"},
    {"purchase", "w_gys_wl_jhd", "JHD",
     "insert into p_sprkd (fplsh, rkfplx, dhrq, stat, khcode) select :no, 'JHD', :day, 0, max(khcode)"
     " from p_khxxb where khlx = '01'",
     "insert into p_sprkddetail (fplsh, detailid, spcode, ckcode, zjsl, sjsl, sltotal, shtotal, spjj, zk)"
     " select ?, row_number() over (order by spcode, ckcode), spcode, ckcode, 0, 1, 1, 1, dj, 0"
     " from p_spkcb join p_spxxb using (spcode) order by spcode, ckcode limit ?"},
    {"transfer", "w_spdb", "DBD",
     "insert into p_spdb (fplsh, dbtime, stat, dcckcode, drckcode) select :no, :day, 0, min(ckcode), max(ckcode)"
     " from p_stock",
     "insert into p_spdbdetail (fplsh, detailid, spcode, zjsl, sjsl, sltotal, shtotal)"
     " select ?, row_number() over (order by spcode), spcode, 0, 1, 1, 1 from p_spxxb where spcode > 0"
     " order by spcode limit ?"},
    {"count", "w_sppd_sy", "PDD", // finds what the books show
     "insert into p_sppd (fplsh, pdtime, pdtype, stat, ckcode) select :no, :day, '02', 0, min(ckcode) from p_spkcb",
     "insert into p_sppddetail (fplsh, detailid, spcode, zjsl, sjsl, pdtotal, zctotal)"
     " select ?, row_number() over (order by spcode), spcode, 0, sltotal, sltotal, sltotal"
     " from p_spkcb where ckcode = (select min(ckcode) from p_spkcb) order by spcode limit ?"},
};

QString write(const stored_kind &kind, int lines)
{
    const QString number = gnv_spec.of_getnextval(kind.code);
    must(sqlca.exec(kind.header, {number, gnv_logininf.of_getworkdate()}));
    must(sqlca.exec(kind.lines, {number, lines}));
    must(sqlca.commit());
    return number;
}

// Measures `work` in a document's window, after `prepare` has made the window ready for it.
void step(benchmark::State &state, Place place, const char *name, const std::function<void(document &)> &prepare,
          const std::function<void(document &)> &work)
{
    company->moveto(place);
    for (auto _ : state) {
        state.PauseTiming();
        auto &window = *static_cast<document *>(opensheet(name));
        idle();
        prepare(window);
        idle();
        const qint64 before = ServerLink::roundtrips;
        state.ResumeTiming();
        work(window);
        state.PauseTiming();
        state.counters["trips"] = double(ServerLink::roundtrips - before);
        state.counters["lines"] = window.dw_detail.rowcount();
        Lifecycle::deleteall();
        state.ResumeTiming();
    }
}

void choosecustomer(document &window)
{
    Value customer;
    must(sqlca.read("select max(khcode) from p_khxxb where khlx = '02'", {}, {&customer}));
    window.dw_main.setitem(1, "khcode", customer);
}

// Types code, packages and pieces of ten products, as a clerk does.
void typelines(document &window)
{
    u_dw &lines = window.dw_detail;
    for (int line = 1; line <= 10; line++) {
        if (line > 1)
            lines.insertrow(0);
        lines.moveto(line, lines.columnnumber("p_spxxb_spdm"));
        type(lines, codes[line - 1] + "\r");
        lines.setcolumn("p_spxsdetail_zjsl");
        type(lines, "1\r2\r");
    }
}

void save(document &window)
{
    window.uo_save.clicked();
    must(window.of_need_save() ? "The sale was not saved." : "");
}

void complete(document &window)
{
    window.uo_lock.clicked();
    must(window.of_islocked() ? "" : "The document was not completed.");
}

// Reads the lists again, as a desk does for a new document and for a product that it does not know.
void lists(benchmark::State &state, Place place)
{
    company->moveto(place);
    auto &window = *static_cast<document *>(opensheet("w_kh_wl_xsd"));
    idle();
    for (auto _ : state)
        window.dw_detail.of_refreshdddw();
    Lifecycle::deleteall();
}

void month(benchmark::State &state, Place place, const char *name)
{
    company->moveto(place);
    auto &window = *static_cast<w_report *>(opensheet(name));
    if (window.ddlb_1)
        window.ddlb_1->i_d_begin_date = gnv_logininf.of_getworkdate().addDays(-30);
    idle();
    for (auto _ : state)
        state.counters["rows"] = window.pfc_dw_main_retrieve();
    Lifecycle::deleteall();
}

void move(benchmark::State &state, Place from, Place to)
{
    for (auto _ : state) {
        state.PauseTiming();
        company->moveto(from);
        must(sqlca.immediate("update p_stock set ckmc = ckmc; commit")); // otherwise there is nothing to write back
        state.ResumeTiming();
        company->moveto(to);
    }
}

// When first opened in a work year, the window makes a row for each product and warehouse.
void opening(benchmark::State &state, Place place)
{
    company->moveto(place);
    must(sqlca.exec("insert into p_spxxb (spcode, spdm, spmc) with recursive n(i) as"
                    " (select 1000000 union all select i + 1 from n where i < 1009999)"
                    " select i, cast(i as varchar(20)), '螺丝' from n where (select count(*) from p_spxxb) < 10000;"
                    "commit"));
    for (auto _ : state) {
        gnv_logininf.of_setworkdate(gnv_logininf.of_getworkdate().addYears(1));
        opensheet("w_ckspqc");
        state.PauseTiming();
        Lifecycle::deleteall();
        state.ResumeTiming();
    }
    int rows = 0;
    must(sqlca.read("select count(*) from p_spqcb where synd = ?", {gnv_logininf.of_getworkyear()}, {&rows}));
    state.counters["rows"] = rows;
}
}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    benchmark::SetDefaultTimeUnit(benchmark::kMillisecond);
    benchmark::Initialize(&argc, argv);
    for (const auto &add :
         {registeruibase, registertemplates, registermasterfile, registerbusiness, registerdepot, registerquerybook})
        add();
    setmessageboxhook([](const MessageBoxCall &call) { return qInfo("%s", qUtf8Printable(call.text)), 1; });

    Company copy;
    company = &copy;
    setsettingsfolder(copy.folder.path());
    copyfile(argc > 1 ? QFileInfo(argv[1]).absoluteFilePath() : gnv_app.is_apppath() + "/" + g_s_demo_file, copy.file);
    copy.moveto(OnFile);
    must(sqlca.immediate("update p_khxxb set reject_line = null, alert_line = null; commit")); // no sale is refused
    must(sqlca.readrows("select spdm from p_spxxb where spcode > 0 order by spcode limit 10", {},
                        [](const Value *code) { codes << code->text(); }));
    QDate last;
    must(sqlca.read("select max(date(shsj)) from p_spxs", {}, {&last}));
    gnv_logininf.of_setworkdate(last);

    for (const Place place : {OnFile, AtServer}) {
        const QByteArray where = place == OnFile ? "file/" : "server/";
        for (const report &row : reports())
            benchmark::RegisterBenchmark(QByteArray(where + row.window).constData(), month, place, row.window)
                ->UseRealTime()
                ->MinTime(0.1);
        benchmark::RegisterBenchmark(QByteArray(where + "lists").constData(), lists, place)->UseRealTime();
    }
    // After the reports, which would otherwise have more to read on the server.
    for (const Place place : {OnFile, AtServer}) {
        const auto add = [&](const QByteArray &name, const auto &prepare, const auto &work,
                             const char *window = "w_kh_wl_xsd") {
            const QByteArray where = place == OnFile ? "file/" : "server/";
            benchmark::RegisterBenchmark((where + name).constData(), step, place, window, prepare, work)
                ->UseRealTime()
                ->Iterations(10);
        };
        add("type/10", choosecustomer, typelines);
        add(
            "save/10", [](document &window) { choosecustomer(window), typelines(window); }, save);
        for (const stored_kind &kind : kinds)
            for (const int lines : {10, 100, 1000})
                add(
                    QString("complete/%1/%2").arg(kind.name).arg(lines).toUtf8(),
                    [&kind, lines](document &window) { window.wf_goto_no(write(kind, lines)); }, complete, kind.window);
    }
    benchmark::RegisterBenchmark("return", move, AtServer, OnFile)->UseRealTime()->Iterations(1);
    benchmark::RegisterBenchmark("lend", move, OnFile, AtServer)->UseRealTime()->Iterations(1);
    benchmark::RegisterBenchmark("server/opening", opening, AtServer)->UseRealTime()->Iterations(1);
    benchmark::RegisterBenchmark("file/opening", opening, OnFile)->UseRealTime()->Iterations(1);
    benchmark::RunSpecifiedBenchmarks();
    sqlca.disconnect();
}
