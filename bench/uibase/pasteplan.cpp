// A supplier's list of 3,000 lines, pasted into 20,000 products.
#include "uibase/grid/pasteplan.h"
#include "tests/must.h"
#include "uibase/grid/u_dw.h"

#include "platform/system/files.h"
#include "platform/ui/application.h"
#include "platform/ui/testing.h"
#include "platform/ui/window.h"
#include "services/globals.h"

#include <QTemporaryDir>

#include <benchmark/benchmark.h>

namespace
{
// A popup around a single grid. The grid is a member, so it exists before the constructor body
// sets its data object and column names.
struct Products : Window {
    Products() : Window({.width = 3100, .height = 2500, .windowtype = WindowType::Popup})
    {
        dw.setdataobject("d_spxx_main");
        dw.i_s_sizecol = "spgg";
        dw.i_s_barcodecol = "txm";
    }

    u_dw dw{this, {.width = 3000, .height = 2000}};
};

// New names are compared with all existing ones, which all begin with the same characters.
void planpaste(benchmark::State &state, const QString &name)
{
    // The folder vanishes with its database at the end of the function, after the disconnect.
    const QTemporaryDir folder;
    const QString file = folder.filePath("company.vtd");
    setsettingsfolder(folder.path());
    copyfile(gnv_app.is_apppath() + "/" + g_s_tpl_file, file);
    sqlca.connect(file);
    // The multiplier gives every product its own txm: product 1 has 6900000007919, product 2 has
    // 6900000015838.
    must(sqlca.immediate(R"(
        with recursive n(i) as (select 1 union all select i + 1 from n where i < 20000)
        insert into p_spxxb (spcode, spdm, spmc, spgg, txm, dj, spdl)
        select i, printf('SP%06d', i), '不锈钢外六角螺丝' || i, 'M6*20', 6900000000000 + i * 7919, 1, '01' from n)"));
    must(sqlca.commit());
    auto &window = *new Products;
    openwindow(window);
    window.dw.settransobject(sqlca);
    window.dw.retrieve({"01", 1});
    idle();

    // The first row holds the headings, so 3,001 rows must yield 3,000 lines.
    QList<QStringList> table{{"品名", "规格", "进价"}};
    for (int line = 1; line <= 3000; line++)
        table.append({name + QString::number(line), "M6×20", "2"});
    // The window stays as it is between passes, as only the plan is made. Without the count, a
    // plan that loses lines would pass for a fast one.
    for (auto _ : state)
        if (f_planpaste(window.dw, table, 1, 1, {}).lines.size() != 3000)
            state.SkipWithError("lines are missing");
    closewindow(&window);
    idle();
    sqlca.disconnect();
}
BENCHMARK_CAPTURE(planpaste, known, "不锈钢外六角螺丝")->Unit(benchmark::kMillisecond);
// These differ from the existing names in the fourth character, so no line finds its exact name.
BENCHMARK_CAPTURE(planpaste, new, "不锈钢内六角螺丝")->Unit(benchmark::kMillisecond);
}
