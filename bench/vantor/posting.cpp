// Posting stock: with a long ledger beside a short one, and a whole document beside a
// bare loop of the same statements. "ratio" says how many times as long it takes.

#include "bench/seconds.h"
#include "tests/must.h"
#include "vantor/n_cst_spec.h"

#include "platform/system/files.h"

#include <QCoreApplication>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>
#include <sqlite3.h>

namespace
{
const QDate workday(2004, 2, 10);

// 1000 products, and a ledger of so many rows over the five years before, a tenth of
// them from stock-takings.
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
        must(sqlca.immediate("pragma synchronous = off")); // the disk would hide the differences
    }
    static void run(const QString &sql, const Arguments &args = {}) { must(sqlca.exec(sql, args)); }

    QTemporaryDir folder;
    QString file = folder.filePath("company.vtd");
};

// A sale of 100 products. They are not neighbours, so that the ledger's length counts.
void post(int first)
{
    for (int i = 0; i < 100; ++i)
        if (!gnv_spec.of_addkc(1, (first + i * 617) % 1000 + 1, -1, workday, "XSD040210001").isEmpty())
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
            state.SkipWithError("another debt");
}
BENCHMARK(debt)->Unit(benchmark::kMillisecond);

// The same work without anything between it and the database.
class BareLoop
{
public:
    explicit BareLoop(const QString &file)
    {
        sqlite3_open(file.toUtf8(), &database_);
        sqlite3_exec(database_, "pragma synchronous = off; pragma cache_size = -65536", nullptr, nullptr, nullptr);
        for (const char *sql : {
                 "update p_spkcb set sltotal = coalesce(sltotal, 0) where ckcode = ?1 and spcode = ?2",
                 "select count(*) from p_spxxb p, p_stock c where p.spcode = ?2 and c.ckcode = ?1",
                 "select count(*) from p_sppd m"
                 " where m.pdtype = '01' and m.stat = 100 and m.ckcode = ?1 and date(m.pdtime) > ?3"
                 " and exists (select * from p_sppddetail d where d.spcode = ?2 and d.fplsh = m.fplsh)",
                 "select sltotal from p_kclog where ckcode = ?1 and spcode = ?2 and date(logtime) <= ?3"
                 " order by date(logtime) desc, id desc limit 1",
                 "update p_kclog set sltotal = sltotal + -1 where ckcode = ?1 and spcode = ?2 and date(logtime) > ?3",
                 "select cbj, dj from p_spxxb where spcode = ?2",
                 "insert into p_kclog (ckcode, spcode, sltotal, logtime, cb, remark)"
                 " values (?1, ?2, 99, ?3, 4.5, 'XSD040210001')",
                 "select sltotal from p_spkcb where ckcode = ?1 and spcode = ?2",
                 "update p_spkcb set sltotal = 99 where ckcode = ?1 and spcode = ?2",
             }) {
            statements_.append(nullptr);
            if (sqlite3_prepare_v2(database_, sql, -1, &statements_.last(), nullptr) != SQLITE_OK)
                qFatal("%s", sqlite3_errmsg(database_));
        }
    }
    ~BareLoop()
    {
        for (sqlite3_stmt *statement : statements_)
            sqlite3_finalize(statement);
        sqlite3_close(database_);
    }

    void post(int first)
    {
        sqlite3_exec(database_, "begin immediate", nullptr, nullptr, nullptr);
        for (int i = 0; i < 100; ++i)
            for (sqlite3_stmt *statement : statements_) {
                sqlite3_bind_int(statement, 1, 1);
                sqlite3_bind_int(statement, 2, (first + i * 617) % 1000 + 1);
                if (sqlite3_bind_parameter_count(statement) == 3)
                    sqlite3_bind_text(statement, 3, "2004-02-10", -1, SQLITE_STATIC);
                while (sqlite3_step(statement) == SQLITE_ROW)
                    benchmark::DoNotOptimize(sqlite3_column_double(statement, 0));
                sqlite3_reset(statement);
            }
        sqlite3_exec(database_, "commit", nullptr, nullptr, nullptr);
    }

private:
    sqlite3 *database_ = nullptr;
    QList<sqlite3_stmt *> statements_;
};

void document(benchmark::State &state)
{
    const Company company(100000);
    copyfile(company.file, company.file + ".copy"); // on one file they would empty each other's cache
    BareLoop loop(company.file + ".copy");
    double best = 1e9, barebest = 1e9;
    int first = 0;
    for (auto _ : state) {
        barebest = std::min(barebest, seconds([&] { loop.post(first); }));
        const double time = seconds([&] {
            post(first++);
            must(sqlca.commit());
        });
        best = std::min(best, time);
        state.SetIterationTime(time);
    }
    state.counters["ratio"] = best / barebest;
}
BENCHMARK(document)->UseManualTime()->Unit(benchmark::kMicrosecond);
}

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
