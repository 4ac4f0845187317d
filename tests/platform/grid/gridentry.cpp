/*
 * Checks what becomes of a text typed into a grid cell: whether it is stored, refused, replaced by
 * the old value or dropped. Typing leaves the text pending; accepttext() or an attempt to leave by
 * moveto() offers it to itemchanged, and a refusal or an unreadable text goes on to itemerror,
 * whose answer decides. The handlers answer from fields that a test sets, and a test can also run
 * code in the middle of itemchanged. The last test walks the tab order instead.
 */
#include "tests/platform/grid/typist.h"

#include <QRegularExpression>

namespace
{

// Columns for code, quantity and day; the handlers return what a test sets.
class Answers : public TypedGrid
{
public:
    Answers() :
        TypedGrid(R"(grid(processing=1) table()
            column(name=code coltype=char(10) tabsequence=10)
            column(name=qty coltype=decimal(2) tabsequence=20)
            column(name=day coltype=date tabsequence=30))")
    {
        addrow({"A1", 1, QDate(2004, 2, 10)});
        addrow({"A2", 2, {}});
        setcolumn("qty");
    }

    // What happened since the last call: the names of events, without their arguments.
    QString events()
    {
        // Matches one line at a time and keeps its first word; a line starting with = vanishes
        // because group 3 is then empty. Thus "itemchanged 1" followed by "= 0" becomes
        // "itemchanged".
        static const QRegularExpression arguments(R"((^|\n) *(= .*|(\w+).*))");
        return trace.take().replace(arguments, " \\3").simplified();
    }

    int itemchanged(int, const Item &, const QString &) override
    {
        if (inside)
            inside();
        return changedanswer;
    }
    int itemerror(int, const Item &, const QString &) override { return erroranswer; }

    int changedanswer = 0, erroranswer = 1;
    std::function<void()> inside;
    GridTrace trace{*this};
};

} // namespace

TEST(Entry, StoresOrRefusesAsTheHandlersDecide)
{
    // itemchanged answers 0 to store, 1 to refuse and 2 to put the old value back. After a 1, or a
    // text that is not a number, itemerror answers 0 to refuse with a message, 1 to refuse
    // silently, 2 to accept and 3 to restore the old value. A refusal gives -1 and keeps the typed
    // text in the editor.
    const struct {
        const char *typed;
        int itemchanged, itemerror;
        int answer;
        const char *value, *editor, *events;
    } cases[] = {
        {"3", 0, 1, 1, "3", "3", "itemchanged"},
        {"3", 2, 1, 1, "1", "1", "itemchanged"},
        {"3", 1, 0, -1, "1", "3", "itemchanged itemerror messagebox"},
        {"3", 1, 1, -1, "1", "3", "itemchanged itemerror"},
        {"3", 1, 2, 1, "3", "3", "itemchanged itemerror"},
        {"3", 1, 3, 1, "1", "1", "itemchanged itemerror"},
        {"3x", 0, 0, -1, "1", "3x", "itemerror messagebox"},
        {"3x", 0, 1, -1, "1", "3x", "itemerror"},
        {"3x", 0, 2, 1, "", "", "itemerror"}, // accepted, though it is not a number
        {"3x", 0, 3, 1, "1", "1", "itemerror"},
        {"3.145", 0, 1, 1, "3.15", "3.15", "itemchanged"},
        {"", 0, 1, 1, "", "", "itemchanged"},
        {"1", 0, 1, 1, "1", "1", ""}, // the text that the cell began with
    };
    for (const auto &c : cases) {
        const std::string told = QString("%1, %2, %3").arg(c.typed).arg(c.itemchanged).arg(c.itemerror).toStdString();
        Answers grid;
        grid.changedanswer = c.itemchanged;
        grid.erroranswer = c.itemerror;
        // Changes the cell first, so that typing "1" in the last case is a return to the old text
        // and not an untouched cell.
        grid.type("9");
        grid.type(c.typed);
        grid.events();

        EXPECT_EQ(grid.accepttext(), c.answer) << told;
        EXPECT_EQ(totext(grid.getcell(1, "qty")), c.value) << told;
        EXPECT_EQ(grid.gettext(), c.editor) << told;
        EXPECT_EQ(grid.events(), c.events) << told;

        // After a refusal the user stays in the cell; otherwise nothing is left to store.
        grid.changedanswer = 1;
        // The handler now refuses whatever it is offered, so a 1 here proves that no text was
        // pending.
        EXPECT_EQ(grid.moveto(2, 1), c.answer) << told;
    }
}

TEST(Entry, TakesANumberWithItsUnit)
{
    Answers grid;
    grid.modify("qty.unit=\"~tif(code = 'A1','箱','/瓶')\"");
    // Row 1 has code A1 and expects 箱, row 2 expects 瓶 after a slash. Hence 12瓶 is refused in row
    // 1, and the 1200 from the case before stays.
    const std::tuple<int, const char *, int, const char *> cases[] = {
        {1, "12箱", 1, "12"}, {1, "1,200 箱", 1, "1200"}, {1, "12瓶", -1, "1200"}, {2, "0.95元/瓶", 1, "0.95"}};
    for (const auto &[row, typed, answer, value] : cases) {
        // Drops a refused text; with it still pending, moving to row 2 would be refused too.
        grid.canceledit();
        grid.moveto(row, 2);
        grid.type(typed);
        EXPECT_EQ(grid.accepttext(), answer) << typed;
        EXPECT_EQ(totext(grid.getcell(row, "qty")), value) << typed;
    }
}

TEST(Entry, UndoesWhatAHandlerStoredBeforeTheRefusal)
{
    for (const RowStatus status : {NotModified, New}) {
        Answers grid;
        grid.setitemstatus(1, 0, Primary, status);
        grid.changedanswer = 1;
        // This accept within the accept must not raise itemchanged again, or the handler would
        // call itself without end. What it stores is taken back by the refusal that follows.
        grid.inside = [&] { EXPECT_EQ(grid.accepttext(), 1); };
        grid.type("3");
        EXPECT_EQ(grid.accepttext(), -1);
        EXPECT_SAME(grid.getcell(1, "qty"), Decimal(1));
        EXPECT_EQ(grid.getitemstatus(1, 0, Primary), status);
        EXPECT_EQ(grid.gettext(), "3");

        // What it wrote into other cells stays, so the row still has to be saved.
        grid.inside = [&] { grid.setitem(1, "code", "B"); };
        EXPECT_EQ(grid.accepttext(), -1);
        EXPECT_EQ(grid.getitemstatus(1, "qty", Primary), NotModified);
        // The column qty is unmodified again, but the write to code turns a New row into
        // NewModified and a NotModified one into DataModified.
        EXPECT_EQ(grid.getitemstatus(1, 0, Primary), status == New ? NewModified : DataModified);
    }
}

TEST(Entry, ForgetsATextWhoseCellIsGoneOrSet)
{
    // After each act the typed 3 must be gone. In "set" the 5 stands; in "delete inside" the row
    // vanishes during its own accept, and the 3 must not land in the remaining row, which keeps
    // its 2.
    const struct {
        const char *name;
        std::function<void(Answers &)> act;
        const char *quantities;
    } cases[] = {
        {"delete", [](Answers &grid) { grid.deleterow(1); }, "2"},
        {"reset", [](Answers &grid) { grid.reset(); }, ""},
        {"set", [](Answers &grid) { grid.setitem(1, "qty", 5); }, "5 2"},
        {"cancel", [](Answers &grid) { grid.press(Escape); }, "1 2"},
        {"restore", [](Answers &grid) { grid.setfullstate(grid.getfullstate()); }, "1 2"},
        {"hide",
         [](Answers &grid) {
             for (const char *shown : {"qty > 9", ""}) {
                 grid.setfilter(shown);
                 grid.filter();
             }
         },
         "1 2"},
        {"delete inside",
         [](Answers &grid) {
             grid.inside = [&grid] { grid.deleterow(1); };
             EXPECT_EQ(grid.accepttext(), 1);
         },
         "2"},
    };
    for (const auto &c : cases) {
        Answers grid;
        grid.type("3");
        c.act(grid);
        grid.events();
        EXPECT_FALSE(grid.ispending()) << c.name;
        EXPECT_EQ(grid.accepttext(), 1) << c.name;
        EXPECT_EQ(grid.events(), "") << c.name;
        QStringList quantities;
        for (int row = 1; row <= grid.rowcount(); row++)
            quantities << totext(grid.getcell(row, "qty"));
        EXPECT_EQ(quantities.join(u' '), c.quantities) << c.name;
    }
}

TEST(Entry, StoresWhatIsTickedSpunOrChosenAtOnce)
{
    TypedGrid grid(R"(grid(processing=0) table()
        column(name=sel coltype=long tabsequence=10 edit.style=checkbox)
        column(name=qty coltype=decimal(2) tabsequence=20 editmask.mask='0.00')
        column(name=day coltype=date tabsequence=30 editmask.mask='yyyy年mm月dd日')
        column(name=stat coltype=long tabsequence=40 values='未完成~t0/已完成~t100/已作废~t200'))");
    grid.addrow({{}, "1.5", QDate(2004, 2, 28), 0});
    // The cases share one row and build on each other: sel goes from null to 1 and then to 0, and
    // Up from 已作废 (200) reaches 已完成 (100). Typing the beginning 已作 is enough to choose its entry.
    const struct {
        const char *column;
        std::function<int(TypedGrid &)> act;
        const char *value, *editor;
    } cases[] = {
        {"sel", [](auto &g) { return g.press(Space) == GridCore::Key::Used; }, "1", "1"},
        {"sel", [](auto &g) { return g.tick(); }, "0", "0"},
        {"qty", [](auto &g) { return g.type("x"), g.pickvalue("2.5"); }, "2.5", "2.50"},
        {"day", [](auto &g) { return g.pickvalue("2004-03-01"); }, "2004-03-01", "2004年03月01日"},
        {"stat", [](auto &g) { return g.pickvalue("100"); }, "100", "已完成"},
        {"stat", [](auto &g) { return g.type("已作"), g.accepttext(); }, "200", "已作废"},
        {"stat", [](auto &g) { return g.openlist(), g.press(Up), g.press(Enter), 1; }, "100", "已完成"},
    };
    for (const auto &c : cases) {
        grid.setcolumn(c.column);
        EXPECT_EQ(c.act(grid), 1) << c.column;
        EXPECT_FALSE(grid.ispending()) << c.column;
        EXPECT_EQ(totext(grid.getcell(1, c.column)), c.value) << c.column;
        // Entering the column again shows the stored value in its mask, 2.5 as 2.50.
        grid.setcolumn(c.column);
        EXPECT_EQ(grid.gettext(), c.editor) << c.column;
    }
}

TEST(Entry, MovesWithItsRecordWhenOthersAreAddedAndDeleted)
{
    Answers grid;
    grid.moveto(2, 2);
    grid.type("3");
    grid.deleterow(1);
    grid.insertrow(1);
    grid.insertrow(1);
    // The edited record moves from row 2 to 1 by the deletion, then to 3 by two insertions before
    // it; the pending text must follow.
    EXPECT_EQ(grid.getrow(), 3);
    EXPECT_EQ(grid.accepttext(), 1);
    EXPECT_SAME(grid.getcell(3, "qty"), Decimal(3));
}

TEST(Entry, StaysInItsRowWhenTheTargetRowIsDeleted)
{
    Answers grid;
    // Runs while moveto(2, 1) is storing the text, so the row it is heading for no longer exists
    // afterwards.
    grid.inside = [&grid] { grid.deleterow(2); };
    grid.type("3");
    grid.events();
    EXPECT_EQ(grid.moveto(2, 1), -1);
    EXPECT_EQ(grid.events(), "itemchanged");
    EXPECT_EQ(grid.getrow(), 1);
}

TEST(Entry, TabReachesWhatCanBeEntered)
{
    TypedGrid grid(R"(grid(processing=1) table()
        column(name=last coltype=char(10) tabsequence=30)
        column(name=never coltype=char(10) tabsequence=0)
        column(name=hidden coltype=char(10) tabsequence=10 visible=0)
        column(name=first coltype=char(10) tabsequence=10)
        column(name=locked coltype=char(10) tabsequence=20 protect='0~tif(getrow() = 1,1,0)'))");
    for (int row = 1; row <= 2; row++)
        grid.addrow({});

    QStringList forward, back;
    // Column 0 stands for the edge of a row: forward the walk begins before the first cell,
    // backward behind the last. A returned row of 0 ends it.
    GridCore::Cell cell{1, 0};
    while ((cell = grid.nextcell(cell, true)).row)
        forward << QString::number(cell.row) + grid.definition().column(cell.column).name;
    cell = {2, 0};
    while ((cell = grid.nextcell(cell, false)).row)
        back << QString::number(cell.row) + grid.definition().column(cell.column).name;
    // The order follows tabsequence, not the definition. A sequence of 0 and an invisible column
    // are left out, and locked is protected only in row 1, so it appears just as 2locked.
    EXPECT_EQ(forward.join(u' '), "1first 1last 2first 2locked 2last");
    EXPECT_EQ(back.join(u' '), "2last 2locked 2first 1last 1first");

    EXPECT_EQ(grid.getcolumnname(), "first");
    // Row 1 is still current, where locked is protected.
    EXPECT_EQ(grid.setcolumn("locked"), -1);
    EXPECT_EQ(grid.moveto(2, 2), 1); // a click on a cell that takes no focus moves only the row
    EXPECT_EQ(grid.getcolumnname(), "first");
}
