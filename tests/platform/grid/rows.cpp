/*
 * Exercises the rows behind a grid without a screen: their statuses and original values, the
 * current row, the buffers, sharing between grids and a saved state. The fixture stores three
 * lines of document A and retrieves them into a DataStore, so the tests start with unmodified rows
 * and row 1 current. Results are mostly compared as text, where rows() gives the values and
 * statuses() the state of the rows.
 */
#include "platform/grid/gridtrace.h"
#include "tests/platform/grids.h"

namespace
{
// Three rows read from a table, in a grid without a screen.
class Rows : public GridTest
{
protected:
    Rows()
    {
        registerdefinition("d_line", R"(
            grid(processing=1)
            table(updatetable=line arguments="fplsh string"
              select="select fplsh, detailid, spcode, sl, price from line where fplsh = :fplsh order by detailid")
            column(name=fplsh coltype=char(20) key=yes)
            column(name=detailid coltype=long key=yes)
            column(name=spcode coltype=long)
            column(name=sl coltype=decimal(4) initial=1)
            column(name=price coltype=decimal(4))
            compute(name=total expression="sl * price"))");
        run("insert into line values ('A', 1, 11, 3, 1.5), ('A', 2, 12, 1, 9), ('A', 3, 13, 2, 2.25)");
        EXPECT_EQ(grid.setdataobject("d_line"), 1);
        grid.settransobject(sqlca);
        EXPECT_EQ(grid.retrieve({"A"}), 3);
    }

    // Statuses of all shown rows, each with its changed columns: "0 1:sl,price 3:sl".
    QString statuses(Buffer buffer = Primary) const
    {
        // In the result 0 is NotModified, 1 DataModified, 2 New and 3 NewModified. Column 0 asks
        // for the status of the whole row.
        const int count = buffer == Delete ? grid.deletedcount() : grid.rowcount();
        QStringList result;
        for (int row = 1; row <= count; row++) {
            QStringList changed;
            for (const char *column : {"detailid", "spcode", "sl", "price"})
                if (grid.getitemstatus(row, column, buffer) != NotModified)
                    changed << column;
            result << QString::number(grid.getitemstatus(row, 0, buffer)) +
                    (changed.isEmpty() ? "" : ":" + changed.join(','));
        }
        return result.join(' ');
    }

    DataStore grid;
};
}

TEST_F(Rows, KeepStatusesAndOriginals)
{
    grid.setitem(1, "sl", 3); // the same value counts as an edit
    // Two edits in a row must leave the original at 1, the value read from the table, and not at
    // 2.50.
    grid.setitem(2, "sl", "2.50");
    grid.setitem(2, "sl", 7);
    EXPECT_EQ(grid.insertrow(0), 4);
    EXPECT_EQ(grid.insertrow(0), 5);
    grid.setitem(5, "sl", 2);
    EXPECT_EQ(grid.setitem(3, "sl", "viel"), -1);
    EXPECT_EQ(grid.setitem(6, "sl", 1), -1);
    EXPECT_EQ(grid.setitem(3, "nothing", 1), -1);
    EXPECT_EQ(statuses(), "1:sl 1:sl 0 2 3:sl");
    EXPECT_EQ(grid.getitemstatus(1, "nothing", Primary), NotModified);
    // Rows 1, 2 and 5; row 4 is New without edits and does not count.
    EXPECT_EQ(grid.modifiedcount(), 3);
    EXPECT_SAME(grid.getitem(2, "sl", Primary, true), Decimal(1));
    EXPECT_SAME(grid.getitem(4, "sl"), Decimal(1)) << "initial value";

    // A cell or row set to NotModified takes its present value as the original.
    grid.setitem(2, "price", 8);
    // price is still changed, so the row stays at 1 until that cell is reset too.
    grid.setitemstatus(2, "sl", Primary, NotModified);
    EXPECT_EQ(statuses(), "1:sl 1:price 0 2 3:sl");
    EXPECT_SAME(grid.getitem(2, "sl", Primary, true), Decimal(7));
    grid.setitemstatus(2, "price", Primary, NotModified);
    grid.setitemstatus(3, 0, Primary, DataModified);
    grid.setitemstatus(5, 0, Primary, New);
    EXPECT_EQ(statuses(), "1:sl 0 1 2 2");

    grid.setitem(1, "spcode", 99);
    grid.restorerow(1);
    EXPECT_EQ(rows(grid, "spcode sl"), "11 3\n12 7\n13 2\nnull 1\nnull 2");
    grid.setitem(5, "sl", 4);
    grid.deleterow(2);
    // Edited rows become 0, the added one included, while the untouched new row keeps 2. Deleted
    // rows are forgotten.
    grid.resetupdate();
    EXPECT_EQ(statuses(), "0 0 2 0");
    EXPECT_EQ(grid.deletedcount(), 0);
}

TEST_F(Rows, KeepTheCurrentRecordAndRaiseEvents)
{
    GridTrace trace(grid);
    // The steps build on one another. An insertion or deletion above the current row changes its
    // number without rowfocuschanged, as the record is the same. Row 0 means the current row for
    // deleterow() and the end for insertrow().
    const struct {
        std::function<void()> action;
        int current;
        QString events;
    } steps[] = {
        {[&] { grid.insertrow(1); }, 2, ""},
        {[&] { grid.insertrow(2); }, 3, ""},
        {[&] { grid.deleterow(1); }, 2, ""},
        {[&] { grid.deleterow(0); }, 2, ""}, // the next row takes its number
        {[&] { grid.deleterow(3); }, 2, ""},
        {[&] { grid.deleterow(0); }, 1, "rowfocuschanged(1)"},
        {[&] { grid.deleterow(0); }, 0, "rowfocuschanged(0)"},
        {[&] { grid.insertrow(0); }, 1, "rowfocuschanged(1)"},
        {[&] { grid.reset(); }, 0, "rowfocuschanged(0)"},
        {[&] { grid.reset(); }, 0, ""},
        {[&] { grid.retrieve({"A"}); }, 1, "retrievestart() = 0\nretrieveend(3)"},
        {[&] { EXPECT_EQ(grid.setitem(1, "prise", 2), -1); },
         1,
         "error(0, \"no cell prise in row 1\", \"d_line\", \"\", 0, 0) = 0"},
    };
    for (const auto &step : steps) {
        trace.take();
        step.action();
        QStringList events = trace.take().split('\n');
        events.removeIf([](const QString &line) { return line.startsWith("itemfocuschanged"); });
        EXPECT_EQ(events.join('\n'), step.events) << "step " << &step - steps;
        EXPECT_EQ(grid.getrow(), step.current) << "step " << &step - steps;
    }
}

TEST_F(Rows, MoveBetweenBuffersWithTheirStatuses)
{
    grid.setitem(1, "sl", 9);
    grid.insertrow(0);
    grid.setitem(4, "detailid", 4);
    // Before row 5 means behind the last of the four rows, so 3 and 4 come to stand in front of 1
    // and 2.
    EXPECT_EQ(grid.rowsmove(1, 2, Primary, 5, Primary), 1);
    EXPECT_EQ(rows(grid, "detailid"), "3\n4\n1\n2");
    EXPECT_EQ(grid.getrow(), 3) << "the current record moved";
    EXPECT_EQ(grid.rowsmove(2, 3, Primary, 1, Delete), 1);
    EXPECT_EQ(statuses(Delete), "3:detailid 1:sl");
    // Row 2 of the Delete buffer is detailid 1, which returns with its changed sl and its status.
    EXPECT_EQ(grid.rowsmove(2, 2, Delete, 1, Primary), 1);
    EXPECT_EQ(rows(grid, "detailid sl"), "1 9\n3 2\n2 1");
    EXPECT_EQ(statuses(), "1:sl 0 0");
    EXPECT_EQ(grid.rowsmove(1, 0, Primary, 1, Filter), 1) << "an empty range";
    // Three rows are left, so a range that reaches to row 4 is refused.
    EXPECT_EQ(grid.rowsmove(3, 4, Primary, 1, Filter), -1);

    DataStore other;
    other.setdataobject("d_line");
    EXPECT_EQ(grid.rowscopy(1, 2, Primary, other, 1, Primary), 1);
    // Goes in front of the two rows copied before, so detailid 2 comes first. A copy is
    // NewModified in its new grid, as row 2 shows, whose source was DataModified.
    EXPECT_EQ(grid.rowscopy(3, 3, Primary, other, 1, Primary), 1);
    EXPECT_EQ(rows(other, "detailid sl"), "2 1\n1 9\n3 2");
    EXPECT_EQ(other.getitemstatus(2, 0, Primary), NewModified);
}

TEST_F(Rows, AreSharedByGridsThatKeepTheirOwnCurrentRow)
{
    DataStore other, third;
    other.setdataobject("d_line");
    EXPECT_EQ(grid.sharedata(other), 1);
    EXPECT_EQ(grid.sharedata(third), -1) << "it has no definition";
    grid.insertrow(1); // both current rows follow their record
    // After the insertion row 2 is detailid 1. It is deleted through other, and grid counts the
    // deletion as well.
    other.deleterow(2);
    other.setitem(1, "sl", 5);
    EXPECT_EQ(rows(grid, "detailid sl"), "null 5\n2 1\n3 2");
    EXPECT_EQ(grid.getrow(), 2);
    EXPECT_EQ(grid.deletedcount(), 1);

    GridTrace trace(other);
    // Emptying the shared rows through one grid makes the other raise its own event.
    grid.reset();
    EXPECT_EQ(trace.take(), "rowfocuschanged(0)");
    grid.retrieve({"A"});
    EXPECT_EQ(other.rowcount(), 3);
    EXPECT_EQ(other.getrow(), 1);

    // Setting a definition, even the same one, ends the sharing: other is empty and grid keeps its
    // rows.
    other.setdataobject("d_line");
    EXPECT_EQ(other.rowcount(), 0);
    EXPECT_EQ(grid.rowcount(), 3);
}

TEST_F(Rows, ComeBackFromASavedState)
{
    grid.setitem(2, "sl", 8);
    grid.deleterow(1);
    // Spreads the rows over the buffers: detailid 3 stays shown, 2 with price 9 is filtered out
    // and 1 is deleted.
    grid.setfilter("price < 9");
    grid.filter();
    const qint64 record = grid.getrowidfromrow(1);
    const auto state = grid.getfullstate();

    // Disturbs filter, values, statuses and buffers, so that the checks below depend on what the
    // state brings back.
    grid.setfilter("");
    grid.filter();
    grid.setitem(1, "sl", 20);
    grid.setitem(2, "price", 20);
    grid.resetupdate();
    grid.deleterow(2);
    EXPECT_EQ(grid.setfullstate(state), 1);
    EXPECT_EQ(rows(grid, "detailid sl price"), "3 2 2.25");
    EXPECT_EQ(rows(grid, "detailid sl price", Filter), "2 8 9");
    EXPECT_EQ(rows(grid, "detailid", Delete), "1");
    // The original comes from the state too, although resetupdate() had replaced it.
    EXPECT_SAME(grid.getitem(1, "sl", Filter, true), Decimal(1));
    EXPECT_EQ(grid.getrowfromrowid(record), 1);
}
