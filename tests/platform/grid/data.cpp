/*
 * Checks against a real SQLite database what a grid reads and what its saves write. The fixture
 * stores three lines and two stock names, commits them and retrieves the lines; the tests edit
 * grid rows, call update() and compare the tables with the result. update() leaves the transaction
 * open, so a rollback brings back the last committed rows, while the grid keeps its own account of
 * what is still to be saved. The last test does the same with random edits.
 */
#include "platform/grid/gridtrace.h"
#include "tests/platform/grids.h"

#include <random>

namespace
{
class Data : public GridTest
{
protected:
    Data()
    {
        // The arguments are declared in another order than the SELECT uses them. A :below that is
        // left out counts as null, and coalesce() then sets the limit to 99. stock_ckmc comes from
        // the joined table, and price is not selected at all.
        registerdefinition("d_line", R"(
            grid(processing=1)
            table(updatetable=line arguments="fplsh string, below long"
              select="select l.fplsh, l.detailid, l.spcode, l.sl, s.ckmc
                      from line l left join stock s on s.ckcode = l.spcode
                      where l.detailid < coalesce(:below, 99) and l.fplsh in (:fplsh) order by l.detailid")
            column(name=fplsh coltype=char(20) key=yes)
            column(name=detailid coltype=long key=yes)
            column(name=spcode coltype=long)
            column(name=sl coltype=decimal(4))
            column(name=stock_ckmc coltype=char(50) dbname=stock.ckmc))");
        registerdefinition("d_stock", R"(
            grid(processing=1)
            table(updatetable=stock select="select ckcode, ckmc from stock order by ckcode")
            column(name=ckcode coltype=long key=yes)
            column(name=ckmc coltype=char(50)))");
        // Product 13 has no stock row, so the left join gives the third line a null name.
        run("insert into line values ('A', 1, 11, 1, 7), ('A', 2, 12, 2, 8), ('A', 3, 13, 3, 9)");
        run("insert into stock values (11, '主仓库'), (12, '门市')");
        // Rollbacks in the tests return to this state.
        must(sqlca.commit());
        lines.setdataobject("d_line");
        lines.settransobject(sqlca);
        lines.retrieve({"A"});
    }

    // Reads price as well, which the grid does not know: it stays with its line only if a save
    // updates the row instead of deleting it and inserting it anew.
    QString stored() { return rows("select fplsh, detailid, spcode, sl, price from line order by 1, 2"); }

    DataStore lines;
};

// Reports refusals itself, as application grids do.
class Reporting : public DataStore
{
public:
    int dberror(int code, const QString &, const QString &, Buffer buffer, int row) override
    {
        reported << QString("%1 in buffer %2, row %3").arg(code).arg(buffer).arg(row);
        return 1;
    }
    QStringList reported;
};
}

TEST_F(Data, AreRetrievedByArgumentsInTheirDeclaredOrder)
{
    run("insert into line values ('B', 4, 11, 1, 7)");
    GridTrace trace(lines);
    // Number 4 is not below 4, so B's line is missing here and present in the next call.
    EXPECT_EQ(lines.retrieve({QStringList{"A", "B"}, 4}), 3);
    EXPECT_EQ(lines.retrieve({QStringList{"A", "B"}}), 4);
    EXPECT_EQ(rows(lines, "detailid stock_ckmc"), "1 主仓库\n2 门市\n3 null\n4 主仓库");
    trace.take();

    lines.setfilter("sl > 1");
    EXPECT_EQ(lines.retrieve({"A"}), 2);
    // Of the values 1, 2 and 3 the filter hides the first; retrieve() and retrieveend() count the
    // rows that are left.
    EXPECT_EQ(lines.filteredcount(), 1);
    EXPECT_EQ(trace.take(), "retrievestart() = 0\nretrieveend(2)");

    lines.setsqlselect("select fplsh, detailid from line where fplsh = 'B'"); // fewer columns, no arguments
    lines.setfilter("");
    EXPECT_EQ(lines.retrieve(), 1);
    EXPECT_EQ(rows(lines, "detailid sl"), "4 null");
}

TEST_F(Data, AreGoneAfterARefusedRetrieval)
{
    Reporting grid;
    grid.setdataobject("d_line");
    grid.settransobject(sqlca);
    // Three rows to begin with, so that their disappearance can be seen.
    grid.retrieve({"A"});
    grid.setsqlselect("select missing from line");
    GridTrace trace(grid);
    EXPECT_EQ(grid.retrieve(), -1);
    EXPECT_EQ(grid.rowcount(), 0);
    EXPECT_EQ(grid.reported.join('\n'), "904 in buffer 0, row 0");
    EXPECT_TRUE(trace.take().endsWith("rowfocuschanged(0)\nretrieveend(0)"));
}

TEST_F(Data, TakeKeysFromEachOther)
{
    const struct {
        const char *what;
        std::function<void()> edit;
        QString stored;
    } cases[] = {
        {"two lines swap numbers",
         [&] {
             lines.setitem(1, "detailid", 2);
             lines.setitem(2, "detailid", 1);
         },
         "A 1 12 2 8\nA 2 11 1 7\nA 3 13 3 9"},
        {"a line is deleted and the others move up, a new one follows",
         [&] {
             lines.deleterow(1);
             lines.setitem(1, "detailid", 1);
             lines.setitem(2, "detailid", 2);
             const int row = lines.insertrow(0);
             lines.setitem(row, "fplsh", "A");
             lines.setitem(row, "detailid", 3);
         },
         "A 1 12 2 8\nA 2 13 3 9\nA 3 null null null"},
        {"both key columns change, into negative numbers too",
         [&] {
             lines.setitem(1, "fplsh", "B");
             lines.setitem(1, "detailid", -1);
             lines.setitem(2, "fplsh", "B");
             lines.setitem(2, "detailid", -2);
             lines.setitem(3, "detailid", 1);
         },
         "A 1 13 3 9\nB -2 12 2 8\nB -1 11 1 7"},
        {"a key goes there and back",
         [&] {
             lines.setitem(1, "detailid", 3);
             lines.setitem(1, "detailid", 1);
             lines.setitem(1, "sl", 5);
             lines.setitem(2, "detailid", 4);
         },
         "A 1 11 5 7\nA 3 13 3 9\nA 4 12 2 8"},
        {"a renumbered line is deleted",
         [&] {
             lines.setitem(1, "detailid", 2);
             lines.setitem(2, "detailid", 1);
             // The row has to be deleted by its stored key 1. By the number it shows, 2, the other
             // line would be hit.
             lines.deleterow(1);
         },
         "A 1 12 2 8\nA 3 13 3 9"},
    };
    for (const auto &c : cases) {
        lines.retrieve({"A"});
        c.edit();
        EXPECT_EQ(lines.update(), 1) << c.what;
        EXPECT_EQ(stored(), c.stored) << c.what;
        EXPECT_EQ(lines.modifiedcount() + lines.deletedcount(), 0);
        // Takes the saved changes back, so that the next case starts from the same three lines.
        sqlca.rollback();
    }
}

TEST_F(Data, StayPendingAfterARefusedSave)
{
    Reporting grid;
    grid.setdataobject("d_line");
    grid.settransobject(sqlca);
    grid.retrieve({"A"});
    // Makes the new line below fail: product 12 moves to number 1, and the new line wants it too.
    run("create unique index one_product on line (fplsh, spcode)");
    must(sqlca.commit());
    const QString before = stored();

    grid.deleterow(1);
    grid.setitem(1, "detailid", 1);
    grid.setitem(2, "detailid", 2);
    const int row = grid.insertrow(0);
    grid.setitem(row, "fplsh", "A");
    grid.setitem(row, "detailid", 3);
    grid.setitem(row, "spcode", 12);
    GridTrace trace(grid);
    EXPECT_EQ(grid.update(true, false), -1);
    EXPECT_EQ(grid.reported.join('\n'), "-196 in buffer 0, row 3");
    EXPECT_FALSE(trace.take().contains("updateend"));
    sqlca.rollback();
    EXPECT_EQ(stored(), before);

    grid.setitem(row, "spcode", 14);
    for (int again = 0; again < 2; again++) { // without the reset the same changes are written again
        sqlca.rollback();
        EXPECT_EQ(grid.update(true, false), 1);
        EXPECT_EQ(trace.take(), "updateend(1, 2, 1)");
        EXPECT_EQ(stored(), "A 1 12 2 8\nA 2 13 3 9\nA 3 14 null null");
    }
    grid.resetupdate();
    EXPECT_EQ(grid.update(), 1);
    EXPECT_EQ(trace.take(), "updateend(0, 0, 0)");

    grid.setitem(1, "sl", 1);
    grid.setitem(2, "spcode", 14); // which the third row has
    EXPECT_EQ(grid.update(), -1);
    EXPECT_EQ(grid.reported.last(), "-196 in buffer 0, row 2");
    sqlca.rollback();

    // An update that finds no row is no error to SQL, but the grid has to treat it as a refusal
    // and keep the edit pending.
    run("delete from line where detailid = 2");
    grid.setitem(2, "sl", 1);
    EXPECT_EQ(grid.update(), -1);
    EXPECT_EQ(grid.reported.last(), "-3 in buffer 0, row 2");
    EXPECT_EQ(sqlca.sqldbcode, -3);
    EXPECT_EQ(grid.getitemstatus(2, "sl", Primary), DataModified);
}

TEST_F(Data, TakeGeneratedKeysAndLeaveUneditedRowsOut)
{
    DataStore grid;
    grid.setdataobject("d_stock");
    grid.settransobject(sqlca);
    grid.retrieve();
    // Row 3 stays unedited, row 4 is good and row 5 repeats a name.
    grid.insertrow(0);
    grid.setitem(grid.insertrow(0), "ckmc", "分店");
    grid.setitem(grid.insertrow(0), "ckmc", "主仓库"); // exists already
    EXPECT_EQ(grid.update(), -1);
    sqlca.rollback();
    // After the rollback row 4 is not stored, so it must not keep a key from the failed attempt.
    EXPECT_EQ(rows(grid, "ckcode"), "11\n12\nnull\nnull\nnull");
    grid.setitem(5, "ckmc", "北店");
    EXPECT_EQ(grid.update(), 1);
    EXPECT_EQ(grid.getitemstatus(3, 0, Primary), New);
    EXPECT_EQ(rows("select ckcode, ckmc from stock order by 1"),
              "11 主仓库\n12 门市\n" + rows(grid, "ckcode ckmc").section('\n', 3));

    grid.setitem(1, "ckmc", "x");
    grid.deleterow(2);
    EXPECT_EQ(grid.updatedeleted(), 1);
    EXPECT_EQ(grid.deletedcount(), 0);
    EXPECT_EQ(grid.modifiedcount(), 1) << "all else stays pending";
}

// Whatever the user does to the lines, a save stores what the screen shows, and one refused halfway changes nothing.
TEST_F(Data, EqualTheScreenAfterAnyEditsAndASave)
{
    run("pragma synchronous = off"); // hundreds of commits
    // The check lets a save fail on demand. Marks are unique regardless of case unless they are
    // null or empty, and rest is a column that the grid does not select.
    run("create table product (code char(20), line long, name char(20) check (name <> 'bad'), "
        "mark char(20) collate nocase, place long unique, rest long, primary key (code, line));"
        "create unique index product_mark on product (mark) where mark <> ''");
    registerdefinition("d_product", R"(
        grid(processing=1)
        table(updatetable=product select="select code, line, name, mark, place from product order by code, line")
        column(name=code coltype=char(20) key=yes)
        column(name=line coltype=long key=yes)
        column(name=name coltype=char(20))
        column(name=mark coltype=char(20) unique=yes)
        column(name=place coltype=long unique=yes))");
    const QString select = "select code, line, name, mark, place from product order by code, line";

    for (unsigned seed = 0; seed < 150; seed++) {
        // The standard fixes the numbers that mt19937 gives for a seed, so the seed in a message
        // is enough to repeat a failure.
        std::mt19937 random(seed);
        const auto upto = [&](int n) { return int(random() % unsigned(n)) + 1; };
        // Gives b, c or d, as upto(3) starts at 1; the filter below hides the b.
        const auto letter = [&] { return QString(QChar('a' + upto(3))); };
        run("delete from product");
        for (int line = 1; line <= 8; line++)
            run("insert into product values (?, ?, ?, ?, ?, ?)",
                {letter(), line, "old", line < 3 ? QString() : "m" + QString::number(line), line, line});
        must(sqlca.commit());

        Reporting grid;
        grid.setdataobject("d_product");
        grid.settransobject(sqlca);
        grid.retrieve();
        for (int save = 0; save < 3; save++) {
            for (int step = 0; step < 25; step++) {
                const int count = grid.rowcount(), row = count ? upto(count) : 0, other = count ? upto(count) : 0;
                const auto exchange = [&](const char *column) {
                    // Both values are read before one is written. In between, two rows hold the
                    // same value, which must not matter until a save.
                    const Value mine = grid.getitem(row, column), its = grid.getitem(other, column);
                    grid.setitem(row, column, its);
                    grid.setitem(other, column, mine);
                };
                // An empty grid can only be added to: row and other are 0 then and stand for no
                // row.
                switch (count ? random() % 10 : 0) {
                case 0: {
                    const int added = grid.insertrow(upto(count + 1)), line = 100 + 100 * save + step;
                    grid.setitem(added, "code", letter());
                    grid.setitem(added, "line", line);
                    grid.setitem(added, "mark", "M" + QString::number(line));
                    grid.setitem(added, "place", line);
                    break;
                }
                case 1:
                    grid.setitem(row, "name", letter());
                    break;
                case 2:
                    grid.deleterow(row);
                    break;
                case 3:
                    grid.rowsmove(row, row, Primary, other, Primary);
                    break;
                case 4:
                    grid.setfilter(random() % 2 ? "code <> 'b'" : "");
                    grid.filter();
                    break;
                case 5:
                    grid.setsort("name a, line d");
                    grid.sort();
                    break;
                case 6:
                    exchange("mark");
                    break;
                case 7:
                    exchange("place");
                    break;
                default: // their keys
                    exchange("code");
                    exchange("line");
                }
            }
            const QString before = rows(select);
            if (grid.rowcount()) {
                // One bad name must fail the save with all the edits around it. The old name is
                // then put back, and the next update() has to write those same edits, so they must
                // have outlived the failure.
                const int bad = upto(grid.rowcount());
                const Value name = grid.getitem(bad, "name");
                grid.setitem(bad, "name", "bad");
                ASSERT_EQ(grid.update(), -1) << "seed " << seed;
                sqlca.rollback();
                ASSERT_EQ(rows(select), before) << "seed " << seed;
                grid.setitem(bad, "name", name);
            }
            ASSERT_EQ(grid.update(), 1) << "seed " << seed << ": " << grid.reported.last().toStdString();
            must(sqlca.commit());
            grid.setfilter(""); // filtered rows are saved too
            grid.filter();
            // The order of the SELECT, however the rows were sorted or moved before.
            grid.setsort("code a, line a");
            grid.sort();
            ASSERT_EQ(rows(select), rows(grid, "code line name mark place")) << "seed " << seed;
        }
    }
}
