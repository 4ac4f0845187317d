// Reading 100,000 rows of 15 columns, compared with a bare loop that copies the same cells.

#include "bench/platform/copycells.h"
#include "platform/sql/transaction.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>
#include <sqlite3.h>

namespace
{
const QString everything = "select * from line";

// The file that all measurements read: created at its first use, deleted at the end.
const QString &file()
{
    // Has to stand before path, whose initializer uses it.
    static const QTemporaryDir folder;
    static const QString path = [] {
        const QString name = folder.filePath("company.vtd");
        sqlite3 *database = nullptr;
        sqlite3_open(name.toUtf8(), &database);
        // Row 10, for example, gets fplsh XSD040200001, spcode 10 and detailid 1. The names repeat
        // after 3,000 rows. All rows carry the same date, on which the count in period relies.
        sqlite3_exec(database, R"(
            create table line (fplsh char(20), spmc char(100), remark char(100), spcode long, detailid long,
                shsj datetime, rq date, sl decimal(4), dj decimal(4), je decimal(4), zk decimal(4),
                cb decimal(4), ml decimal(4), zjsl decimal(4), sjsl decimal(4));
            with recursive n(i) as (select 1 union all select i + 1 from n where i < 100000)
            insert into line select 'XSD0402' || printf('%05d', i / 9), '不锈钢六角螺丝 M' || i % 3000, '备注', i % 3000, i % 9,
                '2004-02-10 08:30:00', '2004-02-10', i % 500 / 4.0, i % 700 / 100.0, i * 0.0375, 0,
                i % 600 / 100.0, i * 0.0012, i % 12, i % 100 / 8.0 from n;
            )",
                     nullptr, nullptr, nullptr);
        sqlite3_close(database);
        return name;
    }();
    return path;
}

// The measure for query: SQLite's own calls with nothing around them but the copying of cells. The
// statement is prepared once, and copycells resets it for the next pass.
void bareloop(benchmark::State &state)
{
    sqlite3 *database = nullptr;
    // NOMUTEX spares the loop SQLite's locking of the connection, which is enough as one thread
    // uses it.
    sqlite3_open_v2(file().toUtf8(), &database, SQLITE_OPEN_READONLY | SQLITE_OPEN_NOMUTEX, nullptr);
    // A negative size counts KiB: 64 MiB of cache.
    sqlite3_exec(database, "pragma cache_size = -65536", nullptr, nullptr, nullptr);
    sqlite3_stmt *statement = nullptr;
    sqlite3_prepare_v2(database, everything.toUtf8(), -1, &statement, nullptr);
    for (auto _ : state)
        copycells(statement);
    sqlite3_finalize(statement);
    sqlite3_close(database);
}
BENCHMARK(bareloop)->Unit(benchmark::kMillisecond);

// Reads the same rows through Transaction, which hands each one to the callback as an array of
// Value. A result other than zero ends the loop.
void query(benchmark::State &state)
{
    Transaction sqlca;
    sqlca.connect(file());
    for (auto _ : state)
        if (sqlca.readrows(everything, {}, [](Value *values) { benchmark::DoNotOptimize(values); }))
            break;
    // A read that fails or brings too few rows must not pass for a fast one, so the run is
    // reported as an error.
    if (sqlca.sqlnrows != 100000)
        state.SkipWithError(qPrintable(sqlca.sqlerrtext));
}
BENCHMARK(query)->Unit(benchmark::kMillisecond);

// How reports choose the documents of a period.
void period(benchmark::State &state)
{
    Transaction sqlca;
    sqlca.connect(file());
    // The condition formats the date of each row and compares texts. That gives the order of the
    // dates because year, month and day have fixed widths: 2004年02月10日 lies between the two
    // limits, so all 100,000 rows must be counted.
    int count = 0;
    for (auto _ : state)
        if (sqlca.read("select count(*) from line where dateformat(shsj, 'yyyy年mm月dd日') between ? and ?",
                       {"2004年02月01日", "2004年02月29日"}, {&count}))
            break;
    if (count != 100000)
        state.SkipWithError(qPrintable(sqlca.sqlerrtext));
}
BENCHMARK(period)->Unit(benchmark::kMillisecond);
}
