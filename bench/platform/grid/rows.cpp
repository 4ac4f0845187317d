// Grids of up to 100,000 rows, each compared with plain code that does the same: "ratio" says how many times as long
// the grid takes.

#include "bench/platform/copycells.h"
#include "bench/seconds.h"
#include "platform/grid/datastore.h"
#include "tests/must.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <sqlite3.h>

namespace
{
constexpr int allrows = 100000;
// The same statement as in d_line, so that the plain loop and the grid read the same rows in the
// same order.
const QString select = "select * from line order by id";

// Lines of documents with 15 columns: 3 texts, 8 decimals, 2 dates and 2 whole numbers.
class Company
{
public:
    // Fills the file through a plain SQLite connection and then opens it a second time through
    // sqlca. The plain code uses the first connection and the grid the second. d_line has to be
    // registered before setdataobject asks for it.
    Company()
    {
        sqlite3_open(file.toUtf8(), &database);
        // The insert is one statement and so one transaction for all rows. Row 10, for example,
        // gets fplsh XSD040200001, sl 2.5, dj 0.1 and je 0.375. As 7919 shares no factor with
        // 100,000, each row has a different number in spmc, and their order is far from that of
        // id, which gives the sort real work.
        execute(R"(
            create table line (id integer primary key, fplsh char(20), spmc char(100), remark char(100), spcode long,
                shsj datetime, rq date, sl decimal(4), dj decimal(4), je decimal(4), zk decimal(4),
                cb decimal(4), ml decimal(4), zjsl decimal(4), sjsl decimal(4));
            with recursive n(i) as (select 1 union all select i + 1 from n where i < 100000)
            insert into line select i, 'XSD0402' || printf('%05d', i / 9), substr('不镀黄', i % 3 + 1, 1) || '锈钢外六角螺丝 M' || (i * 7919 % 100000), '备注',
                i % 3000, '2004-02-10 08:30:00', '2004-02-10', i % 500 / 4.0, i % 700 / 100.0, i * 0.0375, 0,
                i % 600 / 100.0, i * 0.0012, i % 12, i % 100 / 8.0 from n;
            )");
        // A negative size counts KiB, so this is a cache of 64 MiB. It holds for this connection
        // only.
        execute("pragma cache_size = -65536");
        sqlca.connect(file);
        // The columns stand in the order in which select * returns them. id is the key by which an
        // update finds its row.
        registerdefinition("d_line", R"(
            grid(processing=1)
            table(updatetable=line select="select * from line order by id")
            column(name=id coltype=long key=yes)
            column(name=fplsh coltype=char(20)) column(name=spmc coltype=char(100)) column(name=remark coltype=char(100))
            column(name=spcode coltype=long) column(name=shsj coltype=datetime) column(name=rq coltype=date)
            column(name=sl coltype=decimal(4)) column(name=dj coltype=decimal(4)) column(name=je coltype=decimal(4))
            column(name=zk coltype=decimal(4)) column(name=cb coltype=decimal(4)) column(name=ml coltype=decimal(4))
            column(name=zjsl coltype=decimal(4)) column(name=sjsl coltype=decimal(4)))");
        grid.setdataobject("d_line");
        grid.settransobject(sqlca);
    }
    // sqlite3_close refuses while a prepared statement is left, so the benchmarks finalize theirs
    // before their Company goes.
    ~Company() { sqlite3_close(database); }

    void execute(const char *sql) { sqlite3_exec(database, sql, nullptr, nullptr, nullptr); }

    // The order of the members matters: file is made from folder, and destruction runs backwards,
    // so the grid goes before the transaction it uses and the folder is removed last.
    QTemporaryDir folder;
    QString file = folder.filePath("company.vtd");
    sqlite3 *database = nullptr;
    Transaction sqlca;
    DataStore grid;
};

// Runs both in turn, so that they meet the same conditions, and compares the best times.
template <typename Grid, typename Plain> void compare(benchmark::State &state, Grid &&grid, Plain &&plain)
{
    // Both callables return the seconds of their timed part only, so each can prepare and clean up
    // outside it. Any real time is below the start value of 1e9.
    double best = 1e9, plainbest = 1e9;
    for (auto _ : state) {
        plainbest = std::min(plainbest, plain());
        const double time = grid();
        best = std::min(best, time);
        // Reports the grid's time alone. This takes effect only with UseManualTime, which each
        // benchmark that calls compare needs.
        state.SetIterationTime(time);
    }
    // A best time of 0.3 s against 0.1 s gives 3.
    state.counters["ratio"] = best / plainbest;
}

void retrieve(benchmark::State &state)
{
    Company company;
    sqlite3_stmt *statement = nullptr;
    sqlite3_prepare_v2(company.database, select.toUtf8(), -1, &statement, nullptr);
    // Can run again and again, because copycells resets the statement when it has read the last
    // row.
    const auto plain = [&] { copycells(statement); };
    // Bytes in use on the heap plus those in blocks that malloc has mapped separately, in
    // millions. Large arrays are often in the second group and would be missed without it.
    const auto allocated = [] { return double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6; };
    must(company.sqlca.immediate("select count(*) from line where remark = ''")); // fills the page cache
    const double before = allocated();
    // The first retrieve fills an empty grid, so the growth in memory is what the rows take. The
    // timed ones below replace rows that are already there.
    company.grid.retrieve();
    state.counters["MB"] = allocated() - before;
    compare(
        state, [&] { return seconds([&] { company.grid.retrieve(); }); }, [&] { return seconds(plain); });
    sqlite3_finalize(statement);
}
BENCHMARK(retrieve)->Unit(benchmark::kMillisecond)->UseManualTime();

// Writes a new dj to the first 10,000 rows, by the grid and by a prepared update. Both roll back
// after the clock has stopped, so each pass finds the stored values again.
void save(benchmark::State &state)
{
    constexpr int changed = 10000;
    Company company;
    company.grid.retrieve();
    const auto grid = [&] {
        for (int row = 1; row <= changed; ++row)
            company.grid.setitem(row, "dj", Decimal(row) + Decimal::fromunits(25000000));
        // Only the update is timed; setting the cells and the rollback stay outside.
        const double time = seconds([&] { company.grid.update(true, false); });
        company.sqlca.rollback();
        return time;
    };
    sqlite3_stmt *statement = nullptr;
    sqlite3_prepare_v2(company.database, "update line set dj = ? where id = ?", -1, &statement, nullptr);
    const auto plain = [&] {
        const double time = seconds([&] {
            // Without a transaction each update would commit on its own, and the comparison would
            // measure the disk. The immediate form takes the write lock at once.
            company.execute("begin immediate");
            for (int row = 1; row <= changed; ++row) {
                sqlite3_bind_double(statement, 1, row + 0.25);
                sqlite3_bind_int64(statement, 2, row);
                sqlite3_step(statement);
                // A statement that has been stepped takes no new bindings until it is reset.
                sqlite3_reset(statement);
            }
        });
        company.execute("rollback");
        return time;
    };
    compare(state, grid, plain);
    sqlite3_finalize(statement);
}
BENCHMARK(save)->Unit(benchmark::kMillisecond)->UseManualTime();

void sort(benchmark::State &state)
{
    Company company;
    company.grid.retrieve();
    // The texts in the order of id, which is also the order the grid is put back to before each
    // timed sort.
    std::vector<QString> texts;
    for (int row = 1; row <= company.grid.rowcount(); ++row)
        texts.push_back(company.grid.getitem(row, "spmc").text());
    const auto grid = [&] {
        // Sorts by id first, so that the timed sort meets the rows unsorted in every pass, not in
        // the order the last pass left.
        company.grid.setsort("id a");
        company.grid.sort();
        company.grid.setsort("spmc a");
        return seconds([&] { company.grid.sort(); });
    };
    const auto plain = [&] {
        // texts stays unsorted for the next pass; making the copy is not timed.
        std::vector<QString> copy = texts;
        return seconds([&] { std::stable_sort(copy.begin(), copy.end()); });
    };
    compare(state, grid, plain);
}
BENCHMARK(sort)->Unit(benchmark::kMillisecond)->UseManualTime();

// The user types into a list: each letter shows all rows again and filters them.
void filter(benchmark::State &state)
{
    Company company;
    company.grid.retrieve();
    company.grid.setfilter("spmc like '%123%'");
    // Taken before the first filter, while all rows are still shown. Restoring it in each pass is
    // part of the measured time.
    const auto full = company.grid.getfullstate();
    for (auto _ : state) {
        company.grid.setfullstate(full);
        company.grid.filter();
    }
}
BENCHMARK(filter)->Unit(benchmark::kMillisecond);

// --- searches, whose time must not grow with the rows ---------------------------

class Products
{
public:
    // Adds rows until there are count of them. As each gets the next number as its code, code and
    // row number are the same.
    explicit Products(int count)
    {
        registerdefinition("d_product", R"(
            grid(processing=1)
            column(name=spcode coltype=long) column(name=spdm coltype=char(20)) column(name=sl coltype=decimal(4)))");
        grid.setdataobject("d_product");
        while (grid.rowcount() < count)
            add(grid.rowcount() + 1);
    }
    void add(int code)
    {
        // insertrow returns the number of the new row, which the two setitem calls need. sl stays
        // unset.
        const int row = grid.insertrow(0);
        grid.setitem(row, "spcode", code);
        grid.setitem(row, "spdm", QString::number(code));
    }

    DataStore grid;
};

// The same 500 searches over grids of all sizes, so that only the number of rows differs.
int nextsearched(int code, int rows) { return code + rows / 500 > rows ? 1 : code + rows / 500; }

void find_setitem(benchmark::State &state)
{
    const int rows = int(state.range(0));
    Products products(rows);
    int code = 1;
    for (auto _ : state) {
        // Steps by rows / 500 and goes back to 1 at the end: 1, 3, 5 to 999 with 1,000 rows, or 1,
        // 201, 401 to 99,801 with 100,000. These codes all exist, so the search always has a row
        // to find.
        code = nextsearched(code, rows);
        const int row = products.grid.find(QString("spcode = %1").arg(code), 1, rows);
        // Changes a column that the search does not look at, between one search and the next.
        products.grid.setitem(row, "sl", 1);
    }
}
// Range puts powers of 8 between the limits, so the sizes are 1,000, 4,096, 32,768 and 100,000.
BENCHMARK(find_setitem)->Range(1000, allrows);

void findvalue(benchmark::State &state)
{
    const int rows = int(state.range(0));
    const Products products(rows);
    int code = 1;
    for (auto _ : state) {
        code = nextsearched(code, rows);
        benchmark::DoNotOptimize(products.grid.findvalue("spcode", code, 1, rows));
    }
}
BENCHMARK(findvalue)->Range(1000, allrows);

void findvalue_insertrow_setitem(benchmark::State &state)
{
    Products products(int(state.range(0)));
    // The first code searched is 100,001, which no size of grid contains. So each search fails and
    // each pass adds a row.
    int code = allrows;
    for (auto _ : state)
        if (!products.grid.findvalue("spdm", QString::number(++code), 1, products.grid.rowcount()))
            products.add(code);
}
// The fixed number of passes makes each grid grow by the same 100,000 rows, the smallest from
// 1,000 to 101,000.
BENCHMARK(findvalue_insertrow_setitem)->Range(1000, allrows)->Iterations(100000);

// A mark that many rows carry: the next one is close by.
void find_next_mark(benchmark::State &state)
{
    Products products(int(state.range(0)));
    // Marks the odd rows. A search that starts behind the last hit needs to look at two rows at
    // most: after row 1 it starts at 2 and finds 3.
    for (int row = 1; row <= products.grid.rowcount(); row += 2)
        products.grid.setitem(row, "sl", 1);
    int row = 0;
    for (auto _ : state)
        row = products.grid.find("sl = 1", row + 1, products.grid.rowcount());
}
BENCHMARK(find_next_mark)->Range(1000, allrows);

void current_record(benchmark::State &state)
{
    Products products(int(state.range(0)));
    for (auto _ : state) {
        // Writes to the current row, then turns the middle row into its id and back, without any
        // search by value.
        products.grid.setitem(products.grid.getrow(), "sl", 1);
        benchmark::DoNotOptimize(
            products.grid.getrowfromrowid(products.grid.getrowidfromrow(products.grid.rowcount() / 2)));
    }
}
BENCHMARK(current_record)->Range(1000, allrows);
}
