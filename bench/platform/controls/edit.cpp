// The time that one keystroke takes, from the key to the painted text.
#include "platform/controls/edit.h"
#include "platform/ui/application.h"
#include "platform/ui/testing.h"
#include "platform/ui/theme.h"

#include <QApplication>

#include <benchmark/benchmark.h>

namespace
{
struct Form : Window {
    SingleLineEdit sle_1{this, {.width = 1500, .taborder = 10}};
};

void stroke(benchmark::State &state)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    // Both are static because the library calls this function several times, while a process may
    // have just one QApplication, which keeps a reference to argc.
    static int argc = 0;
    static QApplication application(argc, nullptr);
    theme::apply();
    registerclass("form", [] { return new Form; });
    SingleLineEdit &edit = static_cast<Form *>(opensheet("form"))->sle_1;
    int typed = 0;
    for (auto _ : state) {
        type(edit, "8");
        // Paints at once, while update() would leave it to the event loop, outside the
        // measurement.
        edit.widget()->repaint();
        // Keeps the text below 20 characters, so later strokes cost no more than early ones.
        if (++typed % 20 == 0)
            edit.settext({});
    }
}
BENCHMARK(stroke)->Unit(benchmark::kMicrosecond);
}
