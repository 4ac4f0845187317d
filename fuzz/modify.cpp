/*
 * Runs random statements on a small grid, then evaluates a property of each object left and checks
 * that the exported definition makes the same grid again. The two registered definitions differ in
 * their processing value alone.
 */
#include "fuzz/exported.h"

#include <QLoggingCategory>

static const QString definition =
    "grid(processing=%1) table(updatetable=t) group(level=1 by=('d')) column(name=a coltype=long title=a) "
    "column(name=b) column(name=c coltype=date visible=0) compute(name=d expression='a + 1' title=d) "
    "compute(name=e band=summary under=b expression='sum(d)') text(name=f x=400) line(name=g)";

extern "C" int LLVMFuzzerInitialize(int *, char ***)
{
    registerdefinition("d_0", definition.arg(0));
    registerdefinition("d_1", definition.arg(1));
    QLoggingCategory::setFilterRules("modify=false"); // nearly all statements are wrong
    return 0;
}

// Any statements leave a grid that can be shown. The first character chooses its style.
extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    if (size == 0)
        return 0;
    DataStore grid;
    // The lowest bit decides: 'a' is 97 and takes d_1, 'b' is 98 and takes d_0. The remaining
    // bytes are the statements.
    grid.setdataobject(data[0] & 1 ? "d_1" : "d_0");
    grid.insertrow(0);
    grid.modify(QString::fromUtf8(data + 1, qsizetype(size - 1)));
    for (const auto &object : grid.definition().objects())
        grid.property(*object, Prop::Color, 1);
    checkexport(grid);
    return 0;
}
