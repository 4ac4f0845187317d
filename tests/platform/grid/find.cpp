/*
 * Checks finding, filtering and sorting in a DataStore whose rows the tests add themselves.
 * Searches are compared with fixed row numbers and, after random changes, with a plain walk
 * through the rows; filters and sorts are judged by the resulting order. New rows are appended, so
 * they stand in the order of the add() calls until something moves them. A filter or sort is set
 * first and takes effect with filter() or sort().
 */
#include "tests/platform/grids.h"

#include <random>

namespace
{
// Rows that the test adds itself, each with a number, a text and a date.
class Search : public testing::Test
{
protected:
    Search()
    {
        registerdefinition("d_search", R"(
            grid(processing=1)
            column(name=n coltype=long)
            column(name=t coltype=char(20))
            column(name=d coltype=date)
            compute(name=twice expression="n * 2"))");
        grid.setdataobject("d_search");
    }
    void add(const Value &n, const Value &t, const Value &d = {})
    {
        const int row = grid.insertrow(0);
        grid.setitem(row, "n", n);
        grid.setitem(row, "t", t);
        grid.setitem(row, "d", d);
    }

    DataStore grid;
};
}

TEST_F(Search, FindsTheFirstMatchOfARange)
{
    add(1, "a", "2004-02-10");
    add(2, "12", {});
    add({}, "b'\"~", "2004-02-11");
    add(2, "a", "2004-02-10");
    // The search runs from first towards last, so n = 2 from 4 to 1 finds row 4 before row 2.
    // Limits beyond the grid are tolerated, as in 0 to 99. A result of 0 means no match, -1 an
    // expression that is invalid or empty.
    const struct {
        QString expression;
        int first, last, found;
    } cases[] = {
        {"n = 2", 1, 4, 2},
        {"n = 2", 4, 1, 4},
        {"n = 2", 3, 4, 4},
        {"n = 2", 3, 3, 0},
        {"n = 2", 5, 4, 0}, // after a match in the last row the search does not turn back
        {"n = 2", 0, 99, 2},
        {"2 = n", 1, 4, 2},
        {"n = '2'", 1, 4, 2},
        {"t = 12", 1, 4, 2},
        {"d = '2004-02-11'", 1, 4, 3},
        {"t = " + quoted("b'\"~"), 1, 4, 3},
        {"n = 2 and t = 'a'", 1, 4, 4},
        {"isnull(n)", 1, 4, 3},
        {"n <> 7", 4, 1, 4},
        {"n = 7", 1, 4, 0},
        {"", 1, 4, -1},
        {"n = ", 1, 4, -1},
        {"x = 1", 1, 4, -1},
    };
    for (const auto &c : cases)
        EXPECT_EQ(grid.find(c.expression, c.first, c.last), c.found) << c.expression.toStdString() << ' ' << c.first;
    EXPECT_EQ(grid.findvalue("t", "b'\"~", 1, 4), 3);
    EXPECT_EQ(grid.findvalue("n", {}, 1, 4), 0) << "null equals nothing";
}

// Every change updates the index, so it must always agree with a search through all rows.
TEST_F(Search, AgreesWithTheRowsAfterAnyChanges)
{
    for (unsigned seed = 0; seed < 40; seed++) {
        std::mt19937 random(seed);
        // Gives 1 to n. Zero must not be passed, as the remainder would be undefined.
        const auto upto = [&](int n) { return int(random() % unsigned(n)) + 1; };
        grid.setdataobject("d_search");
        for (int step = 0; step < 300; step++) {
            const int count = grid.rowcount();
            // An empty grid takes the adding branch, because several others pick a row with
            // upto(count).
            switch (count ? random() % 9 : 0) {
            case 0:
            case 1:
            case 2:
                // The texts are digits too, so one wanted number serves for both columns.
                add(upto(6), QString::number(upto(6)));
                break;
            case 3:
            case 4:
                grid.setitem(upto(count), upto(2), upto(6));
                break;
            case 5:
                grid.deleterow(upto(count));
                break;
            case 6:
                grid.setfilter(random() % 2 ? "n <> 3" : "");
                grid.filter();
                break;
            case 7:
                grid.setsort(random() % 2 ? "n a" : "t d");
                grid.sort();
                break;
            case 8:
                grid.rowsmove(1, upto(count), Primary, upto(count), Primary);
                break;
            }
            if (grid.rowcount() == 0)
                continue;
            const int column = upto(2), wanted = upto(6);
            const int first = upto(grid.rowcount()), last = upto(grid.rowcount());
            int expected = 0;
            // Compares before testing for last, so both ends count and first == last still looks
            // at one row.
            for (int row = first; !expected; row += first <= last ? 1 : -1) {
                if (grid.getitemnumber(row, column) == wanted)
                    expected = row;
                if (row == last)
                    break;
            }
            ASSERT_EQ(grid.findvalue(column, wanted, first, last), expected) << "seed " << seed << ", step " << step;
        }
    }
}

TEST_F(Search, ShowsFilteredRowsAgainInTheirOldPlaces)
{
    for (int n = 1; n <= 6; n++)
        add(n, "x");
    EXPECT_EQ(grid.setfilter("mod(n, 2) = "), -1);
    EXPECT_EQ(grid.setfilter("mod(n, 2) = 0"), 1);
    grid.filter();
    EXPECT_EQ(rows(grid, "n"), "2\n4\n6");
    EXPECT_EQ(grid.filteredcount(), 3);
    // These changes are made while 1, 3 and 5 are hidden: 40 goes in before 4, 70 at the end, and
    // 2 is deleted. That leaves 40, 4, 6, 70 in view, and the hidden rows must come back around
    // them.
    const int row = grid.insertrow(2);
    grid.setitem(row, "n", 40);
    add(70, "x");
    grid.deleterow(1);

    grid.setfilter("n <> 5");
    grid.filter();
    EXPECT_EQ(rows(grid, "n"), "1\n3\n40\n4\n6\n70");
    grid.setfilter("");
    grid.filter();
    EXPECT_EQ(rows(grid, "n"), "1\n3\n40\n4\n5\n6\n70");
}

TEST_F(Search, SortsByColumnsAndKeepsTheRecord)
{
    add(2, "b");
    add(10, "乙");
    add({}, "B");
    add(2, "a");
    add(-1, {});
    // Sorting renumbers the rows, so the current one is followed by its id.
    const qint64 record = grid.getrowidfromrow(grid.getrow());
    // Each case starts from the order that the one before left. Nulls come first ascending and
    // last descending, and B precedes a by code point. In the last case both 2s give twice = 4, so
    // #2 d decides and puts b before a.
    const struct {
        QString sort, order;
    } cases[] = {
        {"n a, t a", "null B\n-1 null\n2 a\n2 b\n10 乙"},
        {"t", "-1 null\nnull B\n2 a\n2 b\n10 乙"},
        {"#1 D", "10 乙\n2 a\n2 b\n-1 null\nnull B"}, // stable
        {"twice a, #2 d", "null B\n-1 null\n2 b\n2 a\n10 乙"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(grid.setsort(c.sort), 1);
        EXPECT_EQ(grid.sort(), 1);
        EXPECT_EQ(rows(grid, "n t"), c.order) << c.sort.toStdString();
        EXPECT_EQ(grid.getrowidfromrow(grid.getrow()), record);
    }
    EXPECT_EQ(grid.setsort("nothing a"), -1);
}

TEST_F(Search, SortsTextsByCodePointAfterLongCommonBeginnings)
{
    // U+1F529 is above U+FF11 as a code point, but its first UTF-16 unit, D83D, is below FF11, so
    // comparing units would reverse the two. The empty part yields texts that are the beginning of
    // others.
    const QString parts[] = {"不锈钢六角螺丝", "M", "\U0001F529", "\uFF11", "0", ""};
    std::mt19937 random(1);
    std::vector<std::pair<QString, int>> expected; // with the numbers, since equal texts keep their order
    for (int n = 1; n <= 500; n++) {
        QString text = parts[0] + parts[1];
        for (int part = 0; part < 4; part++)
            text += parts[random() % std::size(parts)];
        add(n, text);
        expected.emplace_back(text, n);
    }
    for (const bool descending : {false, true}) {
        // Swapping the comparison instead of reversing the list keeps equal texts in the order of
        // their numbers in both directions.
        std::ranges::stable_sort(expected, [&](const auto &a, const auto &b) {
            return descending ? comparetexts(a.first, b.first) > 0 : comparetexts(a.first, b.first) < 0;
        });
        QStringList numbers;
        for (const auto &[text, n] : expected)
            numbers << QString::number(n);
        grid.setsort(descending ? "t d" : "t a");
        grid.sort();
        EXPECT_EQ(rows(grid, "n"), numbers.join('\n'));
    }
}
