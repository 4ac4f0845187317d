/*
 * Checks how a cell that stores a key shows, reads and offers the names behind it. The fixture
 * creates a stock table, registers a list and a grid that uses it, and connects a TypedGrid to the
 * database; the tests add the rows. Adding the first row reads the list into a child grid, and
 * getchild() hands out that same child, so a test can filter or change the list that typing, arrow
 * keys and accepttext() then work on.
 */
#include "tests/platform/database.h"
#include "tests/platform/grid/typist.h"

namespace
{

// Stock lines whose warehouse is chosen from a list.
class Lists : public DatabaseTest
{
protected:
    Lists()
    {
        run("create table p_stock (ckcode integer primary key, ckmc varchar(50), stat integer)");
        run("insert into p_stock values (1, '主仓库', 0), (2, 'East', 0), (3, 'East annex', 1)");
        registerdefinition("ddw_test_ck", R"(grid(processing=1)
            table(select="select ckcode, ckmc, stat from p_stock order by ckcode")
            column(name=ckcode coltype=long visible=0) column(name=ckmc coltype=char(50)) column(name=stat coltype=long))");
        // ckcode stores the key and ckmc supplies its text, while stat takes its texts from values
        // and has no child grid. The part of dj's format after the tab is an expression that picks
        // the pattern, so 12 shows as 12 and not as 12.00.
        registerdefinition("d_test_lines", R"(grid(processing=1) table()
            column(name=ckcode coltype=long tabsequence=10 dddw.name=ddw_test_ck
              dddw.datacolumn=ckcode dddw.displaycolumn=ckmc dddw.allowedit=yes)
            column(name=stat coltype=long tabsequence=20 values='未完成~t0/已完成~t100')
            column(name=sel coltype=long tabsequence=30 edit.style=checkbox checkbox.text=选)
            column(name=dj coltype=decimal(4) tabsequence=40 format='0.00~tif(dj = int(dj),"0","0.0###")')
            column(name=day coltype=datetime tabsequence=50 format='m月d，yyyy')
            column(name=yhmm coltype=char(20) edit.password=yes)
            compute(name=double expression='dj * 2' format='0.00%')
            compute(name=total band=summary expression='sum(dj)'))");
        grid.setdataobject("d_test_lines");
        grid.settransobject(sqlca);
    }

    QString shown(int row, const QString &column) { return grid.displaytext(*grid.definition().find(column), row); }

    TypedGrid grid;
};

} // namespace

TEST_F(Lists, AreFilledBeforeTheFirstRowUnlessCodeHasFilledThem)
{
    grid.insertrow(0);
    EXPECT_EQ(grid.getchild("ckcode")->rowcount(), 3);
    EXPECT_EQ(grid.getchild("stat"), nullptr);

    TypedGrid other;
    other.setdataobject("d_test_lines");
    // A row put in by code makes the list count as filled: it keeps this 1 row, and the 3 of the
    // table are not read.
    other.getchild("ckcode")->insertrow(0);
    other.settransobject(sqlca);
    other.insertrow(0);
    EXPECT_EQ(other.getchild("ckcode")->rowcount(), 1);
}

// In each case the list could not be read when the first row was added.
TEST_F(Lists, AreReadWhenTheyAreNeeded)
{
    const struct {
        const char *name;
        std::function<void(TypedGrid &)> need;
    } cases[] = {
        {"another row", [](auto &g) { g.insertrow(0); }},
        {"opened", [](auto &g) { EXPECT_EQ(g.openlist(), 1); }},
        {"typed", [](auto &g) { g.type("E"); }},
        {"accepted", [](auto &g) { EXPECT_EQ(g.accepttext(), 1); }},
        {"printed", [](auto &g) { EXPECT_TRUE(g.readlists()); }},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.name);
        TypedGrid other;
        other.setdataobject("d_test_lines");
        other.settransobject(sqlca);
        // With the table renamed the select fails, but the row is still added and takes key 2.
        run("alter table p_stock rename to away");
        other.insertrow(0);
        other.setitem(1, "ckcode", 2);
        EXPECT_EQ(other.openlist(), -1);
        other.type("east");
        EXPECT_EQ(other.accepttext(), -1);
        EXPECT_EQ(other.gettext(), "east") << "it is neither valid nor invalid";
        EXPECT_FALSE(other.readlists());
        run("alter table away rename to p_stock");
        // "another row" and "accepted" keep the typed text, so there the list is read while an
        // edit is pending, and accepttext() can at last match it. The other cases go on without an
        // edit.
        if (*c.name != 'a')
            other.canceledit();
        c.need(other);
        EXPECT_EQ(other.displaytext(*other.definition().find(u"ckcode"), 1), "East");
    }
}

TEST_F(Lists, GiveCellsTheirText)
{
    // shown is the text of the cell at rest, edited the text once the column is current. Key 9 is
    // not in the list and 50 not among the values of stat, so the number itself appears.
    const struct {
        const char *column;
        Value value;
        const char *shown, *edited;
    } cases[] = {
        {"ckcode", 1, "主仓库", "主仓库"},
        {"ckcode", 3, "East annex", "East annex"}, // the filter hides it
        {"ckcode", 9, "9", "9"},
        {"ckcode", {}, "", ""},
        {"stat", 100, "已完成", "已完成"},
        {"stat", 50, "50", "50"},
        {"sel", 1, "选", "1"},
        {"dj", 12, "12", "12"},
        {"dj", "12.5", "12.5", "12.5"},
        {"day", QDate(2004, 2, 10), "2月10，2004", "2004-02-10 00:00:00"}, // edited in a form that can be read back
        {"yhmm", "abc", "***", "abc"},
    };
    grid.insertrow(0);
    // The search for a name must include rows that a filter has removed, or a cell with key 3
    // would show 3.
    grid.getchild("ckcode")->setfilter("stat = 0");
    grid.getchild("ckcode")->filter();
    for (const auto &c : cases) {
        grid.setitem(1, c.column, c.value);
        EXPECT_EQ(shown(1, c.column), c.shown) << c.column;
        if (grid.setcolumn(c.column) == 1) {
            EXPECT_EQ(grid.gettext(), c.edited) << c.column;
        }
    }
    // 0.25 * 2 = 0.5, which the percent format shows as 50.00%. Row 0 serves the summary, whose
    // sum runs over the single row.
    grid.setitem(1, "dj", "0.25");
    EXPECT_EQ(shown(1, "double"), "50.00%");
    EXPECT_EQ(shown(0, "total"), "0.25");
    EXPECT_SAME(grid.lookup("ckcode", 3, "stat"), 1);
}

TEST_F(Lists, ReadTypedTextsAndKeys)
{
    // happened is the data passed to itemchanged, empty if the event is not raised; value is what
    // the cell holds afterwards.
    const struct {
        const char *name;
        std::function<void(TypedGrid &)> act;
        const char *happened;
        Value value;
    } cases[] = {
        {"typed name",
         [](auto &g) {
             g.type("east");
             g.press(Tab);
         },
         "2", 2},
        {"typed nonsense",
         [](auto &g) {
             // No entry fits, so the event gets the typed text instead of a key and the cell stays
             // null.
             g.type("west");
             g.press(Tab);
         },
         "west",
         {}},
        {"opened and left",
         [](auto &g) {
             g.openlist();
             g.press(Tab);
         },
         "",
         {}},
        {"moved and picked",
         [](auto &g) {
             g.openlist();
             // The cell is empty, so the first Down takes entry 1 and the second entry 2.
             g.press(Down);
             g.press(Down);
             g.press(Enter);
         },
         "2", 2},
        {"moved and saved",
         [](auto &g) {
             // The text already fits entry 1, so a single Down reaches entry 2, which accepttext()
             // takes without Enter.
             g.type("主");
             g.openlist();
             g.press(Down);
             g.accepttext();
         },
         "2", 2},
        {"moved and closed",
         [](auto &g) {
             g.openlist();
             g.press(Down);
             g.press(Escape);
             g.press(Tab);
         },
         "",
         {}},
        {"clicked",
         [](auto &g) {
             g.openlist();
             g.picklistrow(3);
         },
         "3", 3},
    };
    grid.insertrow(0);
    for (const auto &c : cases) {
        // The cases share one grid, so the cell, the list's current row and the current column are
        // put back before tracing starts.
        grid.setitem(1, "ckcode", {});
        grid.getchild("ckcode")->scrolltorow(1);
        grid.setcolumn("ckcode");
        GridTrace trace(grid);
        c.act(grid);
        grid.canceledit();
        const QString data = trace.take().section("itemchanged(1, ckcode, \"", 1).section(u'"', 0, 0);
        EXPECT_EQ(data, c.happened) << c.name;
        EXPECT_SAME(grid.getcell(1, "ckcode"), c.value) << c.name;
        EXPECT_FALSE(grid.islistopen()) << c.name;
    }
}

// Such as <所有> at the top of a list of partners: its key is null, like the empty cell.
TEST_F(Lists, LetKeysPassTheEntryThatTheCellHolds)
{
    grid.insertrow(0);
    grid.getchild("ckcode")->setitem(1, "ckcode", {});
    grid.setcolumn("ckcode");
    grid.openlist();
    // Three times Down ends on entry 3 and twice Up on entry 1. The last Down must leave it for
    // entry 2, although its key equals the cell's value.
    for (int key : {Down, Down, Down, Up, Up, Down})
        grid.press(key);
    grid.press(Enter);
    EXPECT_SAME(grid.getcell(1, "ckcode"), 2);
}

TEST_F(Lists, OfferARefusedPickAgain)
{
    struct Refusing : TypedGrid {
        int itemchanged(int, const Item &, const QString &data) override
        {
            offered << data;
            return offered.size() == 1;
        }
        int itemerror(int, const Item &, const QString &) override { return 1; }
        QStringList offered;
    } refusing;
    run("insert into p_stock values (4, 'East', 0)"); // the second of that name
    refusing.setdataobject("d_test_lines");
    refusing.settransobject(sqlca);
    refusing.insertrow(0);
    EXPECT_EQ(refusing.picklistrow(4), -1);
    EXPECT_EQ(refusing.gettext(), "East");
    // Keys 2 and 4 remain, both named East. The picked entry must stay current, though the text
    // alone would fit row 1 first.
    refusing.getchild("ckcode")->setfilter("ckmc = 'East'");
    refusing.getchild("ckcode")->filter();
    EXPECT_EQ(refusing.getchild("ckcode")->getrow(), 2);
    EXPECT_TRUE(refusing.getcell(1, "ckcode").isnull());
    // Offers key 4 again; matching by name could give 2.
    EXPECT_EQ(refusing.accepttext(), 1);
    EXPECT_EQ(refusing.offered.join(u' '), "4 4");
}

TEST_F(Lists, FollowTheTextOfTheirCellWhenFiltered)
{
    grid.insertrow(0);
    GridCore &list = *grid.getchild("ckcode");
    // current is counted after filtering. East% leaves East and East annex, and the full name in
    // capitals fits the second. Ea fits both, so the first is taken. The last filter leaves no
    // row, hence 0.
    const struct {
        const char *typed, *filter;
        int current;
    } cases[] = {
        {"EAST ANNEX", "ckmc like 'East%'", 2},
        {"2", "", 2}, // a key
        {"Ea", "ckmc like 'Ea%'", 1},
        {"x", "ckcode > 5", 0},
    };
    for (const auto &c : cases) {
        grid.type(c.typed);
        list.setfilter(c.filter);
        list.filter();
        EXPECT_EQ(list.getrow(), c.current) << c.typed;
    }
}
