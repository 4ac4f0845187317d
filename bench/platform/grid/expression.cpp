/*
 * Times expressions over the rows of Products: evaluating a compiled one for each row, and
 * compiling one. evaluaterows compiles before its loop, so its times hold evaluation only, while
 * compile measures the other part.
 */
#include "tests/platform/grid/products.h"

#include <benchmark/benchmark.h>

// One expression over all rows of a large list, as in a filter.
static void evaluaterows(benchmark::State &state, const char *text)
{
    Products products;
    // A copy, because a container must not be given a range of itself to insert. Whole copies are
    // appended, so the list may end a little above 100,000 rows.
    const auto few = products.rows;
    while (products.rowcount() < 100000)
        products.rows.insert(products.rows.end(), few.begin(), few.end());
    const auto expression = Expression::compile(text, products);

    for (auto _ : state) {
        // The counter differs in each pass, so that a result kept for an earlier count, such as a
        // sum over all rows, does not serve for this one.
        ++products.changes;
        for (int row = 1; row <= products.rowcount(); ++row)
            benchmark::DoNotOptimize(expression->istrue(products, row));
    }
    // Counts rows, not passes, so that the report gives rows per second.
    state.SetItemsProcessed(state.iterations() * products.rowcount());
}

BENCHMARK_CAPTURE(evaluaterows, key, "sold = 4")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(evaluaterows, text, "name like '%t%' or remark = '7'")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(evaluaterows, amount, "price * sold > 20 and price / sold < 100")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(evaluaterows, share, "amount / sum(amount) > 0.01")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(
    evaluaterows, colour,
    "if(  (price <> price.Original and not(isnull(price) or isnull(price.Original)) )  or "
    "( (isnull(price) and not isnull(price.Original)) or (isnull(price.Original) and not isnull(price) )  "
    ")  or (isRowNew()) ,16711680,0)")
    ->Unit(benchmark::kMillisecond);

// What a search with a new text costs before it looks at the first row.
static void compile(benchmark::State &state)
{
    const Products products;
    for (auto _ : state)
        benchmark::DoNotOptimize(Expression::compile("name = \"螺丝\" and sold > 4", products));
}
BENCHMARK(compile);
