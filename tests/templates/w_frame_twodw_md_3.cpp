/*
 * Tests how of_pick merges the answer of a product dialog into the lines of a document. Lines
 * whose product stays chosen keep their quantity, the others go, and new products are appended
 * without one. Lines are written as product and quantity, with 0 for none.
 */
#include "tests/templates/deliveries.h"

using Picking = DeliveriesTest;

// `found` is what the dialog gets as already chosen, `chosen` what it returns.
TEST_F(Picking, KeepsTheLinesOfProductsThatStayChosen)
{
    const struct {
        QString before, found, chosen;
        bool keep_twice, drop_empty;
        QString after;
    } cases[] = {
        {"0 0", "", "1 2", true, false, "1 null, 2 null"},
        {"1 5, 2 3", "1 2", "2 3", true, false, "2 3, 3 null"},
        {"1 5, 2 3, 1 4", "1 2", "1", true, false, "1 5, 1 4"},
        {"1 5, 2 3, 1 4", "1 2", "1", false, false, "1 4"},
        {"1 5, 0 7", "1", "1 2", true, false, "1 5, null 7, 2 null"},
        {"1 5, 0 7", "1", "1 2", true, true, "1 5, 2 null"},
        {"1 5", "1", "", true, false, "null null"},
        {"1 5, 2 3", "1 2", "cancel", true, false, "1 5, 2 3"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE((c.before + " / " + c.chosen).toStdString());
        enter(*window, c.before);
        registerclass("picker", [] { return new Window({.windowtype = WindowType::Response}); });
        const InDialogs dialogs([&](Window &dialog) {
            GridCore &chosen = window->dw_sel;
            EXPECT_EQ(rows(chosen, "spcode").replace('\n', ' '), c.found);
            // Closing without a return value means cancelled, which is not the same as returning
            // an empty choice: that one removes the lines.
            if (c.chosen == "cancel")
                return void(closewindow(&dialog));
            chosen.reset();
            for (const QString &product : c.chosen.split(' ', Qt::SkipEmptyParts))
                chosen.setitem(chosen.insertrow(0), "spcode", product);
            closewithreturn(&dialog, "1");
        });
        window->of_pick({.picker = "picker",
                         .key = "spcode",
                         .columns = {{"spcode", "spcode"}},
                         .keep_twice = c.keep_twice,
                         .drop_empty = c.drop_empty});
        EXPECT_EQ(entered(*window), c.after);
    }
}
