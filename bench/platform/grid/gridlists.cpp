/*
 * Times how a grid turns its cells into display texts, above all a column that looks its text up
 * in a long list. Lines is a GridCore without a window: its constructor fills the list and forty
 * document lines, and show asks for the texts of one column on all of them. ShowColumn repeats
 * that for one kind of column at a time, while TypeAhead filters the list first.
 */
#include "platform/grid/datastore.h"
#include "platform/value/convert.h"

#include <benchmark/benchmark.h>

// A screen of document lines whose products come from a list of 20,000.
namespace
{
constexpr int products = 20000, lines = 40;

class Lines : public GridCore
{
public:
    Lines()
    {
        // Registered before create, which refers to it by name. The order of the columns matters:
        // setitem below and #2 to #4 in the filter of TypeAhead address them by number.
        registerdefinition("d_bench_products", R"(grid(processing=1) table() column(name=spcode coltype=long)
            column(name=spdm coltype=char(20)) column(name=spmc coltype=char(100)) column(name=pycode coltype=char(20)))");
        QString error;
        create(R"(grid(processing=1) table()
            column(name=spcode coltype=long tabsequence=10
              dddw.name=d_bench_products dddw.datacolumn=spcode dddw.displaycolumn=spdm dddw.allowedit=yes)
            column(name=price coltype=decimal(4) format='#~tif(price = int(price),"0","0.0###")')
            column(name=shsj coltype=datetime format='yyyy年mm月dd日')
            column(name=sltotal coltype=decimal(4))
            compute(name=je expression='price * sltotal' format='0.00'))",
               error);
        GridCore &list = *getchild("spcode");
        for (int product = 1; product <= products; product++) {
            list.insertrow(0);
            list.setitem(product, 1, product);
            // Padded to six digits: product 400 becomes SP000400.
            list.setitem(product, 2, QString("SP%1").arg(product, 6, 10, QChar(u'0')));
            list.setitem(product, 3, QString("商品%1").arg(product));
            list.setitem(product, 4, "sp");
        }
        for (int line = 1; line <= lines; line++) {
            insertrow(0);
            // The lines refer to products 400, 800 and so on to 16,000, so each has a different
            // one and all of them are in the list.
            setitem(line, 1, line * 400);
            setitem(line, 2, number("12.5"));
            setitem(line, 3, QDate(2004, 2, 10));
            setitem(line, 4, line);
        }
    }

    void show(const QString &name)
    {
        // The pointer is used unchecked, so the name must be one of the definition.
        const GridObject &object = *definition().find(name);
        for (int line = 1; line <= lines; line++)
            benchmark::DoNotOptimize(displaytext(object, line));
    }
};

void ShowColumn(benchmark::State &state, const QString &name)
{
    Lines grid;
    for (auto _ : state)
        grid.show(name);
    state.SetItemsProcessed(state.iterations() * lines);
}
BENCHMARK_CAPTURE(ShowColumn, list, "spcode");
BENCHMARK_CAPTURE(ShowColumn, format_by_expression, "price");
BENCHMARK_CAPTURE(ShowColumn, date, "shsj");
BENCHMARK_CAPTURE(ShowColumn, plain, "sltotal");
BENCHMARK_CAPTURE(ShowColumn, computed, "je");

// One keystroke: the list is filtered by the text, and the column is painted again.
void TypeAhead(benchmark::State &state)
{
    Lines grid;
    GridCore &list = *grid.getchild("spcode");
    int stroke = 0;
    for (auto _ : state) {
        // Runs through sp000 to sp0099 and starts again. At stroke 12 the text is sp0012, which
        // fits the 100 products SP001200 to SP001299. It is in lower case because the filter
        // compares it with lower().
        const QString typed = QString("sp00%1").arg(stroke++ % 100);
        grid.edittext(typed);
        const QString like = " like " + quoted(u'%' + typed + u'%');
        list.setfilter("lower(#2)" + like + " or lower(#3)" + like + " or lower(#4)" + like);
        list.filter();
        grid.show("spcode");
    }
}
BENCHMARK(TypeAhead)->Unit(benchmark::kMillisecond);
} // namespace
