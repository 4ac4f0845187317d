#include "fuzz/exported.h"

// Any text either is refused with a reason or makes a grid.
extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    DataStore grid;
    QString reason;
    if (grid.create(QString::fromUtf8(data, qsizetype(size)), reason) == 1)
        checkexport(grid);
    else if (reason.isEmpty())
        qFatal("no reason");
    return 0;
}
