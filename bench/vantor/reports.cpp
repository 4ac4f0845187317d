// The preparations of the goods-flow reports with 1,000,000 ledger rows and 300,000
// document lines. "ratio" says how many times as long each takes as one grouped sum over
// the ledger or the lines.

#include "bench/seconds.h"
#include "tests/must.h"
#include "vantor/n_cst_spec.h"

#include "platform/system/files.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace
{
// The preparations below work up to the end of this year; of_makekc1 gets the day after it,
// 2005-01-01.
const QDate first(2004, 1, 1), last(2004, 12, 31);

// 5000 products, 4 warehouses, and five years of documents up to the end of the last day.
class Company
{
public:
    // The order matters: the rows are committed before the preparations run over them.
    Company()
    {
        const QString file = folder.filePath("company.vtd");
        copyfile(gnv_app.is_apppath() + "/" + g_s_tpl_file, file);
        sqlca.connect(file);
        run("insert into p_spxxb (spcode, spdm, spmc, useit) select i, i, '螺丝', 1 from (%1)", 5000);
        // The factors scatter warehouses and products over the ledger, while the time rises with i
        // over 1,826 days. Row 1 falls on warehouse 4, product 1183, a quantity of 0.25 and
        // 2000-01-01 00:00:31.
        run("insert into p_kclog (ckcode, spcode, sltotal, logtime, cb, remark)"
            " select i * 7919 % 4 + 1, i * 104729 / 4 % 5000 + 1, i % 100 / 4.0,"
            " datetime('2000-01-01', '+' || (i * 1826 / 1000000) || ' days', '+' || (i * 31 % 86400) || ' seconds'),"
            " 4.5, 'XSD040210001' from (%1)",
            1000000);
        // Of 20 documents, one is of the first type, one of the second and 18 of the third. The
        // three calls make 30,000 documents, hence 300,000 lines.
        documents("p_spxs", "saletype, shsj", "case i % 20 when 0 then 'XZP' when 1 then 'XTH' else 'XSD' end", 18000);
        documents("p_sprkd", "rkfplx, dhrq", "case i % 20 when 0 then 'JZP' when 1 then 'JTH' else 'JHD' end", 9000);
        documents("p_spdb", "dcckcode, drckcode, dbtime", "i % 4 + 1, (i + 1) % 4 + 1", 3000);
        must(sqlca.commit());
        gnv_spec.of_makekc(first, {}); // the other preparations build on these two
        gnv_spec.of_makekc1(last.addDays(1), {});
    }
    ~Company() { sqlca.disconnect(); }

private:
    static void run(const QString &sql, int count)
    {
        // The query stands in for %1 and yields i from 0 to count - 1. A plain replace leaves the
        // %06d of printf and the modulo signs alone.
        const QString numbers = "with recursive n(i) as (select 0 union all select i + 1 from n where i < %1 - 1)"
                                " select i from n";
        must(sqlca.exec(QString(sql).replace("%1", numbers.arg(count))));
    }

    // Ten lines each.
    static void documents(const QString &table, const QString &columns, const QString &values, int count)
    {
        // The date is added here as the last value, so the columns must end with the one for the
        // date, and the values must have one fewer.
        run("insert into " + table + " (fplsh, stat, " + columns + ") select printf('DOC%06d', i), 100, " + values +
                ", date('2000-01-01', '+' || (i * 1826 / " + QString::number(count) +
                ") || ' days') || ' 00:00:00' from (%1)",
            count);
        // A transfer names its two warehouses in the head, so its lines have none.
        const bool istransfer = table == "p_spdb";
        run("insert into " + table + "detail (fplsh, detailid, spcode, shtotal" + (istransfer ? "" : ", ckcode") +
                ") select printf('DOC%06d', i / 10), i % 10 + 1, i * 104729 % 5000 + 1, i % 100 / 4.0" +
                (istransfer ? "" : ", i % 4 + 1") + " from (%1)",
            count * 10);
    }

    QTemporaryDir folder;
};

// Times the plain sum and the preparation in turn within each pass, reports only the preparation,
// and divides the best of the one by the best of the other.
void compare(benchmark::State &state, const QString &sum, const std::function<QString()> &prepare)
{
    // Filling the tables takes long, so the first call does it once for all four benchmarks; the
    // company lasts until the program ends.
    static const Company company;
    int products = 0;
    // The count leaves a single row to fetch, however many products the sum has.
    const auto add = [&] { return sqlca.read("select count(*) from (" + sum + ")", {}, {&products}).text; };
    double best = 1e9, bestsum = 1e9;
    for (auto _ : state) {
        bestsum = std::min(bestsum, seconds(add));
        const double time = seconds(prepare);
        best = std::min(best, time);
        state.SetIterationTime(time);
    }
    state.counters["ratio"] = best / bestsum;
}

const QString ledger = "select spcode, sum(sltotal) from p_kclog group by spcode";
// "union all" keeps lines that are equal, which a plain "union" would drop before they are added
// up.
const QString lines = "select spcode, sum(shtotal) from (select spcode, shtotal from p_spxsdetail"
                      " union all select spcode, shtotal from p_sprkddetail"
                      " union all select spcode, shtotal from p_spdbdetail) group by spcode";

void makekc(benchmark::State &state)
{
    compare(state, ledger, [] { return gnv_spec.of_makekc(first, {}); });
}
BENCHMARK(makekc)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

void makekc1(benchmark::State &state)
{
    compare(state, ledger, [] { return gnv_spec.of_makekc1(last.addDays(1), {}); });
}
BENCHMARK(makekc1)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

void total(benchmark::State &state)
{
    // The range starts with the first document, because the sum it is compared with has no limit
    // of dates either.
    compare(state, lines, [] { return gnv_spec.of_total({2000, 1, 1}, last, {}); });
}
BENCHMARK(total)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

void totaldetail(benchmark::State &state)
{
    compare(state, lines, [] { return gnv_spec.of_total_detail({2000, 1, 1}, last, {}); });
}
BENCHMARK(totaldetail)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);
}
