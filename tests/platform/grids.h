#pragma once

#include "platform/grid/datastore.h"
#include "tests/platform/database.h"

// The rows of a grid as one text: a line for each row, blanks between the cells.
//
//     EXPECT_EQ(rows(dw_main, "spmc sltotal"), "螺丝 105\n扳手 18");
inline QString rows(const GridCore &grid, const QString &columns, Buffer buffer = Primary)
{
    const int count = buffer == Primary ? grid.rowcount()
        : buffer == Delete              ? grid.deletedcount()
                                        : grid.filteredcount();
    QStringList lines;
    for (int row = 1; row <= count; row++) {
        QStringList cells;
        for (const QString &column : columns.split(' ')) {
            const Value value = grid.getitem(row, column, buffer);
            cells << (value.isnull() ? "null" : totext(value));
        }
        lines << cells.join(' ');
    }
    return lines.join('\n');
}

// A company file and grids on it.
class GridTest : public DatabaseTest
{
protected:
    using DatabaseTest::rows;
    static QString rows(const GridCore &grid, const QString &columns, Buffer buffer = Primary)
    {
        return ::rows(grid, columns, buffer);
    }
};
