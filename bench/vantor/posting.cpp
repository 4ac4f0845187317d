// Posting stock: with a long ledger compared with a short one, and a whole document
// compared with a bare loop of the same statements. "ratio" says how many times as long
// it takes.

#include "bench/recorded.h"
#include "bench/seconds.h"
#include "tests/must.h"
#include "vantor/n_cst_spec.h"

#include "platform/system/files.h"

#include <QCoreApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace
{
const QDate workday(2004, 2, 10);

// 1000 products, a ledger of `ledger` rows over the previous five years, and a tenth as many
// lines of stock-takings.
class Company
{
public:
    explicit Company(int ledger)
    {
        copyfile(gnv_app.is_apppath() + "/" + g_s_tpl_file, file);
        open();
        run("with recursive n(i) as (select 1 union all select i + 1 from n where i < 1000)"
            " insert into p_spxxb (spcode, spdm, spmc, dj, cbj) select i, i, '螺丝', 5, 4.5 from n");
        run("insert into p_stock (ckcode, ckmc) values (1, '总仓')");
        run("insert into p_spkcb select 1, spcode, 100 from p_spxxb");
        run("with recursive n(i) as (select 0 union all select i + 1 from n where i < :rows - 1)"
            " insert into p_kclog (ckcode, spcode, sltotal, logtime, cb, remark) select 1, i % 1000 + 1, 100,"
            " date('1999-01-01', '+' || (i * 1800 / :rows) || ' days') || ' 00:00:00', 4.5, 'XSD040210001' from n",
            {ledger});
        run("with recursive n(i) as (select 1 union all select i + 1 from n where i < :count)"
            " insert into p_sppd (fplsh, ckcode, pdtime, pdtype, stat) select 'PDD' || i, 1, '2003-12-31', '02', 100 "
            "from n",
            {ledger / 10000});
        run("insert into p_sppddetail (fplsh, detailid, spcode) select fplsh, spcode, spcode from p_sppd, p_spxxb");
        must(sqlca.commit());
    }
    ~Company() { sqlca.disconnect(); }

    void open() const
    {
        sqlca.connect(file);
        must(sqlca.immediate("pragma synchronous = off")); // otherwise the disk hides the differences
    }
    static void run(const QString &sql, const Arguments &args = {}) { must(sqlca.exec(sql, args)); }

    QTemporaryDir folder;
    QString file = folder.filePath("company.vtd");
};

// A sale of 100 products that are far apart in the ledger, so that its length matters.
void post(int first)
{
    QList<n_cst_spec::movement> goods;
    for (int i = 0; i < 100; ++i)
        goods.append({1, (first + i * 617) % 1000 + 1, -1});
    if (!gnv_spec.of_addkc(goods, false, workday, "XSD040210001").isEmpty())
        qFatal("%s", qPrintable(sqlca.sqlerrtext));
}

void longledger(benchmark::State &state)
{
    const Company briefly(10000), forlong(1000000);
    int first = 0;
    const auto improve = [&](const Company &company, double &best) {
        company.open();
        for (int i = 0; i < 60; ++i) {
            best = std::min(best, seconds([&] { post(first += 31); }));
            must(sqlca.commit());
        }
        return best;
    };
    double shortbest = 1e9, best = 1e9;
    for (auto _ : state) {
        improve(briefly, shortbest);
        state.SetIterationTime(improve(forlong, best));
    }
    state.counters["ratio"] = best / shortbest;
}
BENCHMARK(longledger)->Iterations(10)->UseManualTime()->Unit(benchmark::kMicrosecond);

// What a customer of ten years owes: 5,000 sales of ten lines, all but the last 100 paid.
void debt(benchmark::State &state)
{
    const Company company(10000);
    Company::run("with recursive n(i) as (select 1 union all select i + 1 from n where i < 5000)"
                 " insert into p_spxs (fplsh, saletype, khcode, stat, payend)"
                 " select 'XSD' || i, 'XSD', 1, 100, case when i <= 4900 then '1' end from n");
    Company::run("insert into p_spxsdetail (fplsh, detailid, spcode, shtotal, price)"
                 " select fplsh, spcode, spcode, 2, 0.5 from p_spxs, p_spxxb where spcode between 1 and 10");
    Company::run("insert into p_payment (fplsh, djtype, khcode, stat)"
                 " select fplsh, 'XSK', 1, 100 from p_spxs where payend = '1'");
    Company::run(
        "insert into p_paymentdetail (fplsh, detailid, ywfplsh, bck) select fplsh, 1, fplsh, 10 from p_payment");
    must(sqlca.commit());
    for (auto _ : state)
        if (const Reading<Decimal> owed = gnv_spec.of_getkhqk(1); owed.failed() || *owed != 1000)
            state.SkipWithError("wrong debt");
}
BENCHMARK(debt)->Unit(benchmark::kMillisecond);

void document(benchmark::State &state)
{
    const Company company(100000);
    const QString copy = company.file + ".copy"; // on one file, program and loop would empty each other's cache
    copyfile(company.file, copy);
    const auto work = [] {
        post(0);
        must(sqlca.commit());
    };
    const QList<Recorded> statements = Recorder::during(work);
    BareLoop loop(copy, statements);
    double best = 1e9, barebest = 1e9;
    for (auto _ : state) {
        barebest = std::min(barebest, seconds([&] { loop.run(); }));
        const double time = seconds(work);
        best = std::min(best, time);
        state.SetIterationTime(time);
    }
    state.counters["statements"] = double(statements.size());
    state.counters["bare"] = barebest * 1e6;
    state.counters["ratio"] = best / barebest;
}
BENCHMARK(document)->UseManualTime()->Unit(benchmark::kMicrosecond);
}

int main(int argc, char **argv)
{
    Recorder::watch();
    const QCoreApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
