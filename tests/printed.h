#pragma once

// What a window or a grid would put on paper.

#include "platform/print/printout.h"
#include "tests/platform/print.h"
#include "uibase/print/u_dw_print_manager.h"

#include <gtest/gtest.h>

// One string for each page, with a line for each printed line and | between its texts. Empty cells are left out. Fails
// the test if a text crosses the margins or overlaps another.
inline QStringList printed(const Grid &grid)
{
    const Printout printout(grid);
    const PageLayout &layout = printout.layout();
    const QRectF room({-1, -1}, layout.size().shrunkBy(layout.margins) * pixelspermm / layout.scale + QSizeF(2, 2));
    QStringList pages;
    for (int page = 1; page <= printout.pagecount(); page++) {
        QMap<int, QMap<double, Printout::Text>> places;
        for (const Printout::Text &text : printout.content(page).texts) {
            EXPECT_TRUE(room.contains(text.box)) << "beyond the margins: " << text.fit.text().toStdString();
            auto &line = places[qRound(text.box.center().y())];
            for (const Printout::Text &other : std::as_const(line))
                EXPECT_FALSE(other.box.intersects(text.box)) << "overprinted: " << text.fit.text().toStdString();
            line.insert(text.box.x(), text);
        }
        QStringList lines;
        for (const auto &line : std::as_const(places)) {
            QStringList texts;
            for (const Printout::Text &text : line)
                texts += text.fit.text();
            lines += texts.join('|');
        }
        pages += lines.join('\n');
    }
    return pages;
}

// As after a click on 打印: EXPECT_EQ(printed(window.uo_print_manager), QStringList{"…"})
inline QStringList printed(u_dw_print_manager &manager)
{
    QString reason;
    EXPECT_NE(manager.pfc_before_print(), -1);
    EXPECT_TRUE(manager.of_makeprint(manager.dw_output, reason)) << reason.toStdString();
    return printed(manager.dw_output);
}
