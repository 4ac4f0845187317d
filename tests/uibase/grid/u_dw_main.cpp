/*
 * Saves, moves, copies and deletes in a header grid whose two detail grids follow its current row,
 * and compares the grids and the SQL tables with literal expectations. A fresh fixture per test
 * stores the lookup rows, opens the window and calls fill(), which loops over cases call again to
 * get back to the same start. Changes go in through the grids as a user or script would make them,
 * then of_all_update(), scrolltorow() or deleterow() decides what becomes of them. Message boxes
 * are answered by a hook or an Answers object, which must be in place before the step that asks.
 * Results are mostly compared as text, from rows() for tables and grids and from screen() for
 * cells with row status.
 */
#include "uibase/grid/u_dw_main.h"
#include "tests/company.h"
#include "tests/uibase/grid/promotions.h"
#include "uibase/grid/u_dw_main_nonvisual.h"
#include "uibase/uibase.h"

#include "platform/ui/frame.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/opencontrol.h"

#include <QApplication>
#include <QTimer>

#include <random>

namespace
{
// Stands in for a window that may do the saving itself. With answer 0 the grids do their own
// update, with -1 the save counts as refused, and with 1 it counts as done, so the grids write
// nothing: a typed price of 5 is then left as 10 in the table.
struct SavingWindow : PromotionWindow {
    Q_OBJECT
public:
    // Q_INVOKABLE makes the method callable by name through Qt's meta-object system, without a
    // declaration in the base class.
    Q_INVOKABLE int pfc_full_update() { return answer; }
    int answer = 0; // as if it had no save of its own
};

// Holds the window and its three grids. Tests rely on the literal keys used here: headers 21 to
// 23, products 1 to 4 with codes A to D, and the single customer 7.
class Header : public CompanyTest
{
protected:
    Header()
    {
        run("insert into p_spxxb (spcode, spdm, spmc) values (1, 'A', '可乐'), (2, 'B', '雪碧'), (3, 'C', '果汁'),"
            " (4, 'D', '纸巾')");
        run("insert into p_khxxb (khcode, khdm, khmc, khlx) values (7, '007', '李四超市', '02')");
        // The key counter stands at 23, the highest header that fill() stores, so newly numbered
        // headers lie above it. Several queries find them by "fplsh > 23".
        run("insert into pubsequence (sequence, val) values (23, 1)");
        must(sqlca.commit());
        openwindow(window);
        idle();
        // Comes after the window is open, because fill() ends by making the main grid read again.
        fill();
    }
    ~Header() override { Lifecycle::deleteall(); }

    // Three promotions, of which the first is current.
    void fill()
    {
        // Empties the tables first so that the fixed keys can be inserted again in later rounds of
        // a loop. Header 21 gets three lines and two prices, 22 one line at 40, and 23 nothing, so
        // the first price on the screen tells which header the details belong to.
        for (const QString table : {"p_cx_kh", "p_cx_kh_detail", "p_khspxx"})
            run("delete from " + table);
        run("insert into p_cx_kh (fplsh, khcode, beginrq) values (21, 7, '2004-03-01'), (22, 7, '2004-02-01'),"
            " (23, 7, '2004-01-01')");
        run("insert into p_cx_kh_detail (fplsh, detailid, spcode, cxj) values (21, 1, 1, 10), (21, 2, 2, 20),"
            " (21, 3, 3, 30), (22, 1, 4, 40)");
        // The khcode of this table holds the header's number here, 21, and not the customer 7. The
        // prices grid is linked to the header through it.
        run("insert into p_khspxx (khcode, spcode, dj) values (21, 1, 11), (21, 2, 22)");
        must(sqlca.commit());
        // Follows the commit so that the new rows outlast the rollback. Afterwards the grids show
        // the stored rows and hold none of the changes of an earlier case.
        main.of_rollback();
        window.answer = 0;
    }

    // What is in the file, committed or not.
    static QString stored()
    {
        // Reads through the connection that also saves, so it sees pending writes as well. The key
        // counter is included because a refused save has to give back the number it took.
        return rows("select * from p_cx_kh order by fplsh") + "\n--\n" +
            rows("select * from p_cx_kh_detail order by fplsh, detailid") + "\n--\n" +
            rows("select * from p_khspxx order by spcode") + "\n--\n" + rows("select * from pubsequence");
    }

    // Every cell of all grids, and the status by which the next save treats its row.
    QString screen() const
    {
        QString text;
        for (const u_dw *grid : std::initializer_list<const u_dw *>{&main, &lines, &prices})
            for (int row = 1; row <= grid->rowcount(); row++) {
                // Column 0 asks for the status of the row as a whole, as the data columns are
                // counted from 1. Only the primary buffer is read, so a deleted row shows up by
                // its absence.
                text += QString::number(grid->getitemstatus(row, 0, Primary));
                for (int column = 1; column <= grid->definition().columncount(); column++)
                    text += ' ' + totext(grid->getcell(row, column));
                text += '\n';
            }
        return text;
    }

    // The references below bind to members of this window, so it has to be declared before them:
    // members are initialised in order of declaration.
    SavingWindow &window = *new SavingWindow;
    u_dw_main &main = window.dw_main;
    u_dw_detail &lines = window.dw_detail, &prices = window.dw_prices;
};
}

// Pins the order of events across the three grids. In the traces, indentation marks an event
// raised inside another one, and "= n" is what the handler returned.
TEST_F(Header, RaisesItsEventsInOrder)
{
    GridTrace trace = tracegrid(main);
    trace.follow(lines, "lines");
    trace.follow(prices, "prices");

    // Header 22 has one line and no prices. The details are therefore read within the header's
    // rowfocuschanged, with prices reporting row 0 and pfc_zerorows, before the focus settles on a
    // column.
    main.scrolltorow(2);
    EXPECT_EQ(trace.take(), R"(rowfocuschanging(1, 2) = 0
rowfocuschanged(2)
  lines.retrievestart() = 0
  lines.retrieveend(1)
    lines.rowfocuschanged(1)
  prices.retrievestart() = 0
  prices.rowfocuschanged(0)
  prices.retrieveend(0)
    prices.pfc_zerorows()
itemfocuschanged(2, beginrq))");

    // Reading again puts the header on row 1 and loads its details, 3 lines and 2 prices, before
    // the header's own retrieveend.
    main.pfc_retrieve();
    EXPECT_EQ(trace.take(), R"(retrievestart() = 0
rowfocuschanged(1)
  lines.retrievestart() = 0
  lines.retrieveend(3)
    lines.rowfocuschanged(1)
  prices.retrievestart() = 0
  prices.retrieveend(2)
    prices.rowfocuschanged(1)
retrieveend(3))");

    main.setitem(2, "beginrq", "2004-02-02");
    lines.setitem(2, "p_cx_kh_detail_cxj", 21);
    prices.setitem(2, "p_khspxx_dj", 23);
    // Throws away the events of the three setitem calls, so that the next take() shows the save
    // alone.
    trace.take();
    // Only prices is refused. It is saved last, so header and lines have already been written when
    // the save fails.
    run("create trigger refuse before update on p_khspxx begin select raise(abort, 'refused'); end");
    must(sqlca.commit());
    EXPECT_EQ(main.of_all_update(), -1);
    // Both attempts begin with this text. The second one can only report one updated row again for
    // header and lines if the failed attempt left their rows marked as modified.
    const QString written = R"(pfc_beforeupdate(1, 0) = 1
updateend(0, 1, 0)
pfc_afterupdate()
lines.pfc_beforeupdate(1, 0) = 0
lines.updateend(0, 1, 0)
lines.pfc_afterupdate()
prices.pfc_beforeupdate(1, 0) = 0
)";
    // The last argument is the refused row, 2. The grid moves its focus there while dberror is
    // still running, which is why the focus events stand between pfc_dberror and the closing "=
    // 1".
    const QString refusal =
        R"((-1, "refused", "update p_khspxx set dj = ? where khcode = ? and spcode = ? and dj = ?", 0, 2))";
    EXPECT_EQ(trace.take(), written + "prices.dberror" + refusal + "\n  prices.pfc_dberror" + refusal + R"( = 0
  prices.rowfocuschanging(1, 2) = 0
  prices.rowfocuschanged(2)
  prices.itemfocuschanged(2, p_khspxx_khspcode)
  = 1)");

    run("drop trigger refuse");
    // The pfc_nomodified events come together at the end, after the last grid is written. Raised
    // grid by grid, they would clear changes that a later refusal takes back from the file.
    EXPECT_EQ(main.of_all_update(), 1);
    EXPECT_EQ(trace.take(), written + R"(prices.updateend(0, 1, 0)
prices.pfc_afterupdate()
pfc_nomodified()
lines.pfc_nomodified()
prices.pfc_nomodified())");

    const Answers answers{1};
    // Header 22 moves up to row 1, so the row number stays the same while the details still have
    // to be read anew: one line, no prices.
    EXPECT_EQ(main.deleterow(1), 1);
    EXPECT_EQ(trace.take(), R"(pfc_beforedeleterow(1) = 0
pfc_deleting(1) = 0
rowfocuschanged(1)
  lines.retrievestart() = 0
  lines.retrieveend(1)
    lines.rowfocuschanged(1)
  prices.retrievestart() = 0
  prices.retrieveend(0)
    prices.rowfocuschanged(0)
    prices.pfc_zerorows())");
}

// Repeats the same save with the refusal one write further on each time, until nothing is refused.
// After each failure both the tables and the screen must be as they were, so the next attempt
// starts from the same unsaved work.
TEST_F(Header, LeavesFileAndScreenUnchangedWhicheverRowIsRefused)
{
    // Refuses the `at`-th row that is written, or the COMMIT if `at` is -1.
    must(sqlca.immediate("pragma foreign_keys = on"));
    run("create table refusal (written integer, at integer)");
    run("insert into refusal values (0, 0)");
    // A row with -1 has no match in p_stock, and the deferred constraint is checked only at
    // COMMIT. All statements of the save then succeed and the commit itself fails.
    run("create table checked (at integer references p_stock deferrable initially deferred)");
    // Twelve triggers, three for each of four tables, share one counter. With at = 3 the third
    // write aborts, whichever table it goes to. With at = 0 none does, since the counter is raised
    // before it is compared.
    for (const QString table : {"p_cx_kh", "p_cx_kh_detail", "p_khspxx", "pubsequence"})
        for (const QString action : {"insert", "update", "delete"})
            run("create trigger " + table + action + " before " + action + " on " + table +
                " begin update refusal set written = written + 1;"
                " select raise(abort, 'refused') from refusal where written = at;"
                " insert into checked select at from refusal where at = -1; end");

    // The expected texts hold the lines of the current header and all stored prices after the save
    // that succeeds. The cases build on each other: price row "2 23" from the first is still there
    // in the other two.
    const struct {
        const char *work;
        std::function<void()> act;
        QString lines, prices;
    } cases[] = {
        {"on a stored header",
         [&] {
             // Mixes all kinds of change in one save. Products 2 and 3 remain after the deletion
             // and D is put between them, so the lines are stored as products 2, 4, 3 under
             // detailid 1, 2, 3: the numbers follow the position on the screen.
             main.setitem(1, "endrq", "2004-03-31");
             main.setitem(3, "endrq", "2004-01-31");
             lines.deleterow(1);
             lines.insertrow(2);
             lines.setitem(2, "p_spxxb_spdm", "D");
             lines.setitem(3, "p_cx_kh_detail_cxj", 33);
             prices.deleterow(1);
             prices.setitem(1, "p_khspxx_dj", 23);
         },
         "1 2 20\n2 4 null\n3 3 33", "2 23"},
        {"on a new one",
         [&] {
             main.insertrow(0);
             // Each line is inserted before row 1, so A, entered last, is stored first.
             for (const QString product : {"B", "A"})
                 lines.setitem(lines.insertrow(1), "p_spxxb_spdm", product);
             prices.setitem(prices.insertrow(0), "p_khspxx_spcode", 4);
         },
         "1 1 null\n2 2 null", "2 23\n4 null"},
        {"on one whose key the table generates",
         [&] {
             // With no column to fill from the counter, the key is known only once the header is
             // inserted, and the line has to receive it afterwards. The line is set without an
             // insertrow, as a new header already shows an empty one.
             main.i_s_fillsequencecol.clear();
             main.insertrow(1);
             lines.setitem(1, "p_spxxb_spdm", "C");
         },
         "1 3 null", "2 23\n4 null"},
    };
    // Accepts boxes that merely inform, with OK as their only button. A question would be reported
    // as unexpected.
    setmessageboxhook([](const MessageBoxCall &call) { return call.buttons == OK ? 1 : unexpectedbox(call); });
    for (const auto &c : cases) {
        c.act();
        const QString typed = screen();
        // Runs through -1, 1, 2, 3 and so on, leaving out 0, which refuses nothing. The loop ends
        // when at exceeds the number of writes; the limit of 50 stops it if the save never
        // succeeds.
        for (int at = -1;; at = std::max(at, 0) + 1) {
            ASSERT_LT(at, 50) << c.work;
            // Another desk gets the key that this one was given and lost again.
            run("update refusal set at = 0");
            // These inserts fire the triggers too, so refusal is switched off before them and
            // armed with a zero counter after them. A save that reused its earlier number would
            // now meet an existing header.
            run("insert into pubsequence (val) values (2)");
            run("insert into p_cx_kh (fplsh, khcode) select max(sequence), 8 from pubsequence");
            run("update refusal set at = ?, written = 0", {at});
            must(sqlca.commit());
            // Taken after the other desk's rows are committed, so a difference can only come from
            // the save.
            const QString before = stored();
            if (main.of_all_update() == 1)
                break;
            EXPECT_EQ(stored(), before) << c.work << at;
            EXPECT_EQ(screen(), typed) << c.work << at;
        }
        const Value header = main.getitem(main.getrow(), "fplsh");
        EXPECT_EQ(rows("select detailid, spcode, cxj from p_cx_kh_detail where fplsh = ?", {header}), c.lines);
        EXPECT_EQ(rows("select spcode, dj from p_khspxx"), c.prices);
        EXPECT_FALSE(main.of_all_need_update());
    }
}

// Row 2 is given the key of header 23, which the table refuses as a duplicate. The grid moves to
// that row, and its details show one empty line. With an unsaved price in the lines, moving would
// discard it, so row 1 stays current.
TEST_F(Header, ShowsTheRowThatIsRefused)
{
    for (const bool unsavedlines : {false, true}) {
        fill();
        main.setitem(2, "fplsh", 23);
        if (unsavedlines)
            lines.setitem(1, "p_cx_kh_detail_cxj", 5);
        EXPECT_EQ(main.of_all_update(), -1);
        EXPECT_EQ(main.getrow(), unsavedlines ? 1 : 2);
        EXPECT_EQ(rows(lines, "p_cx_kh_detail_cxj"), unsavedlines ? "5\n20\n30" : "null");
    }
}

// Moving to another header replaces the rows of the details, so only their changes are at stake. A
// change to the header itself stays in the main grid and asks nothing.
TEST_F(Header, AsksOnlyWhenSomethingWouldBeLost)
{
    enum { Yes = 1, No, Cancel };
    // Leaves the text in the edit field without accepting it, so the check has to take account of
    // input that has not reached the row yet.
    const auto price = [&](const QString &text) {
        lines.scrolltorow(1);
        lines.setcolumn("p_cx_kh_detail_cxj");
        type(lines, text);
    };
    const auto leave = [&] { main.scrolltorow(2); };
    const auto add = [&] { main.insertrow(0); };
    // An empty answers list means that no question may appear. For example, deleting the first
    // line and answering Cancel keeps header 21 current with 20 as its first price, while the
    // table still has 10.
    const struct {
        const char *work;
        std::function<void()> act, go;
        QList<int> answers;
        QString header, screen, stored; // afterwards: current header, its first price, the stored price of header 21
    } cases[] = {
        {"nothing", [] {}, leave, {}, "22", "40", "10"},
        {"a look around", [&] { price("\t\t"); }, leave, {}, "22", "40", "10"},
        {"an empty line", [&] { lines.insertrow(0); }, leave, {}, "22", "40", "10"},
        {"a key pressed in vain", [&] { price("5\x1b"); }, leave, {}, "22", "40", "10"},
        {"the header alone", [&] { main.setitem(1, "endrq", "2004-03-31"); }, leave, {}, "22", "40", "10"},
        {"a price still being typed", [&] { price("5"); }, leave, {Yes}, "22", "40", "5"},
        {"", [&] { price("5"); }, leave, {No}, "22", "40", "10"},
        {"", [&] { price("5"); }, leave, {Cancel}, "21", "5", "10"},
        {"", [&] { price("5"); }, add, {Yes}, "null", "null", "5"},
        {"", [&] { price("5"); }, add, {No}, "null", "null", "10"},
        {"", [&] { price("5"); }, add, {Cancel}, "21", "5", "10"},
        {"a price that the window refuses", [&] { price("5"), window.answer = -1; }, leave, {Yes}, "21", "5", "10"},
        {"a price that the window saves", [&] { price("5"), window.answer = 1; }, leave, {Yes}, "22", "40", "10"},
        {"a new header with lines, which goes before the row that is aimed at",
         [&] {
             // The new header makes 22 row 3. Answering No removes the new one, so 22 becomes row
             // 2 and must be the current row, although row 3 was asked for.
             main.insertrow(1);
             lines.setitem(1, "p_spxxb_spdm", "A");
         },
         [&] { main.scrolltorow(3); },
         {No},
         "22",
         "40",
         "10"},
        {"a deleted line", [&] { lines.deleterow(1); }, leave, {Cancel}, "21", "20", "10"},
        {"a price in the other list", [&] { prices.setitem(1, "p_khspxx_dj", 5); }, leave, {No}, "22", "40", "10"},
    };
    for (const auto &c : cases) {
        fill();
        c.act();
        QList<int> answers = c.answers;
        setmessageboxhook(
            [&](const MessageBoxCall &call) { return answers.isEmpty() ? unexpectedbox(call) : answers.takeFirst(); });
        c.go();
        EXPECT_TRUE(answers.isEmpty());
        // rows() gives one line of text per row and section() counts from 0, hence the row number
        // less one.
        EXPECT_EQ(rows(main, "fplsh").section('\n', main.getrow() - 1, main.getrow() - 1), c.header) << c.work;
        EXPECT_EQ(rows(lines, "p_cx_kh_detail_cxj").section('\n', 0, 0), c.screen) << c.work;
        EXPECT_EQ(rows("select cxj from p_cx_kh_detail where fplsh = 21 and detailid = 1"), c.stored) << c.work;
    }
}

TEST_F(Header, IsDeletedWithItsLinesOrNotAtAll)
{
    enum { Sure = 1, Cancel };
    // The trigger is committed so that the rollback after a refused deletion does not remove it.
    // The loop drops it before the next case.
    const auto refuse = [](const QString &table) {
        run("create trigger refuse before delete on " + table + " begin select raise(abort, 'refused'); end");
        must(sqlca.commit());
    };
    // Deleting the current header needs no question about its unsaved lines, as they go with it.
    // Deleting another one means leaving the current header first, so that case has two answers:
    // save, then confirm. Lines hidden by a filter must be deleted too.
    const struct {
        const char *work;
        std::function<void()> act;
        int row;
        QList<int> answers;
        QString headers, lines; // in the file afterwards
    } cases[] = {
        {"no row", [] {}, 0, {}, "21 22 23", "10 20 30 40"},
        {"on second thoughts", [] {}, 1, {Cancel}, "21 22 23", "10 20 30 40"},
        {"refused", [&] { refuse("p_cx_kh"); }, 1, {Sure}, "21 22 23", "10 20 30 40"},
        {"refused lines", [&] { refuse("p_cx_kh_detail"); }, 1, {Sure}, "21 22 23", "10 20 30 40"},
        {"new", [&] { main.insertrow(2); }, 2, {Sure}, "21 22 23", "10 20 30 40"},
        {"with unsaved lines", [&] { lines.setitem(1, "p_cx_kh_detail_cxj", 5); }, 1, {Sure}, "22 23", "40"},
        {"another, after saving", [&] { lines.setitem(1, "p_cx_kh_detail_cxj", 5); }, 2, {1, Sure}, "21 23", "5 20 30"},
        {"with hidden lines", [&] { lines.setfilter("1 = 2"), lines.filter(); }, 1, {Sure}, "22 23", "40"},
    };
    for (const auto &c : cases) {
        fill();
        c.act();
        // The last row is not the one deleted in any of the cases, so its change shows whether
        // other headers keep their unsaved state.
        main.setitem(main.rowcount(), "khcode", 8); // stays unsaved, unless the deletion asks to save
        const QString before = screen();
        QList<int> answers = c.answers;
        setmessageboxhook(
            [&](const MessageBoxCall &call) { return answers.isEmpty() ? unexpectedbox(call) : answers.takeFirst(); });
        const bool deleted = main.deleterow(c.row) == c.row;
        EXPECT_TRUE(answers.isEmpty()) << c.work;
        EXPECT_EQ(deleted, screen() != before) << c.work;
        EXPECT_EQ(rows("select fplsh from p_cx_kh").replace('\n', ' '), c.headers) << c.work;
        EXPECT_EQ(rows("select cxj from p_cx_kh_detail").replace('\n', ' '), c.lines) << c.work;
        // One row remains modified, the last, unless there were two answers. In that case saving
        // the lines saved it as well and the count is 0.
        EXPECT_EQ(main.modifiedcount(), c.answers.size() < 2) << c.work;
        run("drop trigger if exists refuse");
    }
}

// Applies random edits and checks after each save that the stored lines, in order of detailid,
// match the rows on the screen. The fixed seed lets a failure be repeated.
TEST_F(Header, StoresItsLinesAsTheScreenShowsThem)
{
    std::mt19937 random(7);
    // Gives a number from 1 to count, in keeping with row numbers. The count must be above 0, as
    // it is used as a divisor.
    const auto any = [&](int count) { return int(random() % unsigned(count)) + 1; };
    // Exchanges one column of two rows. For products, each row then needs the code that the other
    // still has in the file, so the order of the writes matters.
    const auto swap = [&](u_dw_detail &grid, const QString &column, int a, int b) {
        if (grid.rowcount() < std::max(a, b))
            return;
        const Value value = grid.getcell(a, column);
        grid.setitem(a, column, grid.getcell(b, column));
        grid.setitem(b, column, value);
    };
    const std::pair<QString, std::function<void(int, int)>> works[] = {
        {"delete", [&](int row, int) { lines.deleterow(row); }},
        {"insert",
         [&](int row, int) { lines.setitem(lines.insertrow(row), "p_spxxb_spdm", QString(QChar('A' + row % 4))); }},
        {"insert an empty one", [&](int row, int) { lines.insertrow(row); }},
        {"swap products", [&](int row, int to) { swap(lines, "p_spxxb_spdm", row, to); }},
        {"drag",
         [&](int row, int to) {
             // The click picks the line to be dragged, and the drop gives its destination.
             lines.clicked(0, 0, row, {});
             lines.dragdrop(&lines, to, {});
         }},
        {"type",
         [&](int row, int to) {
             lines.scrolltorow(row);
             lines.setcolumn("p_cx_kh_detail_cxj");
             type(lines, QString::number(to));
         }},
        {"swap the products of prices", [&](int, int) { swap(prices, "p_khspxx_spcode", 1, 2); }},
        {"new header", [&](int, int) { main.insertrow(0); }},
    };
    setmessageboxhook([](const MessageBoxCall &) { return 1; }); // saves before the header is left
    QStringList done;
    for (int round = 0; round < 30 && !HasFailure(); round++) {
        for (int i = any(5); i > 0; i--) {
            const auto &[name, work] = works[any(std::size(works)) - 1];
            done.append(name);
            work(any(lines.rowcount()), any(lines.rowcount()));
        }
        EXPECT_EQ(main.of_all_update(), 1);
        // Rows with status New were inserted but never filled in. They stay on the screen and are
        // not stored, so they are left out of the comparison.
        QStringList shown;
        for (int row = 1; row <= lines.rowcount(); row++)
            if (lines.getitemstatus(row, 0, Primary) != New)
                shown << rows(lines, "p_cx_kh_detail_spcode p_cx_kh_detail_cxj").section('\n', row - 1, row - 1);
        EXPECT_EQ(rows("select spcode, cxj from p_cx_kh_detail where fplsh = ? order by detailid",
                       {main.getitem(main.getrow(), "fplsh")}),
                  shown.join('\n'))
            << done.join(", ").toStdString();
    }
}

// Either key, pressed in endrq of the last row, adds a header and goes to its beginrq. Two keys
// turn three rows into five.
TEST_F(Header, GetsNewRowsFromTheKeyboardToo)
{
    for (const int key : {13, 40}) {
        main.scrolltorow(main.rowcount());
        main.setcolumn("endrq");
        press(main, key);
        EXPECT_EQ(main.getrow(), main.rowcount());
        EXPECT_EQ(main.getcolumnname(), "beginrq");
    }
    EXPECT_EQ(main.rowcount(), 5);
}

// A linked value is kept equal in both directions: a key set in the header goes to all its detail
// rows, and one set in a single line goes up to the header and from there to the other rows of
// both details.
TEST_F(Header, SharesItsLinkedValuesWithItsLines)
{
    const auto keys = [&] {
        return rows(main, "fplsh").section('\n', 0, 0) + ": " + rows(lines, "p_cx_kh_detail_fplsh").replace('\n', ' ') +
            ", " + rows(prices, "p_khspxx_khcode").replace('\n', ' ');
    };
    main.setitem(1, "fplsh", 31);
    EXPECT_EQ(keys(), "31: 31 31 31, 31 31");
    lines.setitem(2, "p_cx_kh_detail_fplsh", 32);
    EXPECT_EQ(keys(), "32: 32 32 32, 32 32");
    main.setitem(2, "fplsh", 33); // not the one whose lines are shown
    EXPECT_EQ(keys(), "32: 32 32 32, 32 32");

    // The default of a new line is the first entry of a list, here header 0.
    registerdefinition("d_headers",
                       "grid(processing=1) table(select=\"select 0 union select 32\")"
                       " column(name=code coltype=long)");
    // The list offers 0 first, so a new price row would start with 0. The row must take 32 from
    // the header instead of passing its default up.
    prices.modify("p_khspxx_khcode.dddw.name=d_headers p_khspxx_khcode.dddw.datacolumn=code"
                  " p_khspxx_khcode.dddw.displaycolumn=code");
    prices.settransobject(sqlca);
    // The qualified call runs GridCore's own version even if a derived class overrides it, so the
    // grid is emptied without the behaviour added there.
    prices.GridCore::reset();
    prices.insertrow(0);
    EXPECT_EQ(keys(), "32: 32 32 32, 32");
}

// Replaces the links by refresh columns of unlike types and registers the details again with these
// settings. "12" can become the number in stat, while "A-12" cannot, so stat keeps 12 and a
// message names the type. A date meant for a decimal price likewise leaves 10 in place.
TEST_F(Header, ReportsAValueThatALinkedColumnCannotHold)
{
    prices.i_s_main_link_col_name = prices.i_s_detail_link_col_name = {};
    prices.i_s_main_refresh_col_name = "stat";
    prices.i_s_detail_refresh_col_name = "p_khspxx_khspcode";
    lines.i_s_main_link_col_name = lines.i_s_detail_link_col_name = {};
    lines.i_s_main_refresh_col_name = "endrq";
    lines.i_s_detail_refresh_col_name = "p_cx_kh_detail_cxj";
    prices.of_register(&main);
    lines.of_register(&main);

    const Answers told{1, 1};
    prices.setitem(1, "p_khspxx_khspcode", "12");
    prices.setitem(1, "p_khspxx_khspcode", "A-12");
    EXPECT_EQ(main.getitem(1, "stat"), Value(12));
    EXPECT_EQ(main.of_refresh_data_to_detail(1, 1, 1, main.columnnumber("endrq"), today()), 1);
    EXPECT_EQ(lines.getitem(1, "p_cx_kh_detail_cxj"), Value(10));
    EXPECT_EQ(told.texts.join('|'),
              "出现程序没有处理的数据类型 long ，请增加处理!|出现程序没有处理的数据类型 decimal(4) ，请增加处理!");
}

// The echo query returns its own arguments, which shows what each one received. Values arrive in
// the order of the link list, arguments without a link are null, and a list of six reads no row at
// all.
TEST_F(Header, ReadsADetailByUpToFiveOfItsValues)
{
    registerdefinition("d_echo", R"(grid(processing=1) table(select="select :a, :b, :c, :d, :e")
        column(name=a) column(name=b) column(name=c) column(name=d) column(name=e))");
    main.setitem(1, "stat", 9);
    const std::pair<QString, QString> cases[] = {
        {"", "null null null null null"},
        {"fplsh, khcode,stat", "21 7 9 null null"},
        {"endrq,fplsh,khcode,stat", "null 21 7 9 null"},
        {"stat,khcode,endrq,fplsh,khcode", "9 7 null 21 7"},
        {"#1,#2,#3,#4,#5,#1", ""},
    };
    // Lines and prices are already registered as details 1 and 2, so the first echo grid is number
    // 3.
    int index = 2;
    for (const auto &[links, read] : cases) {
        auto &echo = *new u_dw_detail(&window);
        echo.setdataobject("d_echo");
        echo.settransobject(sqlca);
        echo.i_s_main_link_col_name = links;
        // Builds a list as long as the header's, because the two are paired entry by entry.
        echo.i_s_detail_link_col_name = QStringList(links.split(',', Qt::SkipEmptyParts).size(), "a").join(',');
        echo.of_register(&main);
        main.of_dw_detail_retrieve(++index, 1);
        EXPECT_EQ(rows(echo, "a b c d e"), read);
    }
}

// Switching the questions off holds for one operation only. The price of 5 is dropped silently,
// but after the next edit to 6 the move asks again, and Cancel makes it return -1.
TEST_F(Header, AsksAgainAfterReadingInsertingOrDeletingWithoutQuestions)
{
    const std::function<void()> works[] = {[&] { main.pfc_retrieve(); }, [&] { main.insertrow(1); },
                                           [&] { main.deleterow(1); }};
    for (const auto &work : works) {
        fill();
        lines.setitem(1, "p_cx_kh_detail_cxj", 5);
        main.of_set_nocheck_option(true);
        work();
        lines.setitem(1, "p_cx_kh_detail_cxj", 6);
        const Answers cancel{3};
        EXPECT_EQ(main.scrolltorow(2), -1);
    }
}

TEST_F(Header, OpensNoMenuAfterAQuestion)
{
    const auto frame = std::make_unique<Frame>();
    int opened = 0;
    QTimer user;
    // A timer without an interval fires on every pass of the event loop, including the one an open
    // menu runs. It closes the menu so that rbuttonup() can return, and counts it.
    QObject::connect(&user, &QTimer::timeout, [&opened] {
        if (QWidget *menu = QApplication::activePopupWidget())
            opened += menu->close();
    });
    user.start();
    lines.setitem(1, "p_cx_kh_detail_cxj", 5);
    const Answers no{2};
    // Going to row 2 asks about the unsaved price, and after that no menu opens, so the count is
    // 0. Going to row 3 asks nothing and opens one, so it is 1.
    for (const int pointed : {2, 3}) { // the second time nothing is asked
        main.rbuttonup(0, 0, pointed, {});
        EXPECT_EQ(main.getrow(), pointed);
        EXPECT_EQ(opened, pointed - 2) << "the pointer is elsewhere by now";
    }
}

TEST_F(Header, BeginsARowInAnEmptyGridOnlyIfSetTo)
{
    main.reset();
    // The second pass with true finds the row added by the first and must not add another.
    for (const bool keeps : {false, true, true}) {
        main.i_b_if_zerorow_then_addrow = keeps;
        main.of_addrow_if_need();
        EXPECT_EQ(rows(main, "khcode"), keeps ? "7" : "");
    }
}

// Copies header 21, pastes it into a new row and saves. The three lines must appear under the new
// key with their numbers and prices, which takes the copy setting on both grids.
TEST_F(Header, IsCopiedWithItsLines)
{
    main.i_b_can_copy = lines.i_b_can_copy = true;
    main.pfc_copy();
    main.insertrow(0);
    main.pfc_pastewithdetail();
    EXPECT_EQ(main.of_all_update(), 1);
    EXPECT_EQ(rows("select h.beginrq, d.detailid, d.spcode, d.cxj from p_cx_kh h join p_cx_kh_detail d"
                   " on d.fplsh = h.fplsh where h.fplsh > 23 order by d.detailid"),
              "2004-03-01 00:00:00 1 1 10\n2004-03-01 00:00:00 2 2 20\n2004-03-01 00:00:00 3 3 30");
}

// Here a detail shows further columns of the header's own record. It writes stat, while khcode is
// marked update=no and reaches the table through the main grid, to which the refresh column passes
// it: 8 and 5 end up in one row.
TEST_F(Header, HasTheRestOfItsRecordInADetail)
{
    registerdefinition("d_stat", R"(grid(processing=0) table(updatetable=p_cx_kh arguments="fplsh long"
        select="select stat, fplsh, khcode from p_cx_kh where fplsh = :fplsh")
        column(name=stat coltype=long) column(name=fplsh coltype=long key=yes)
        column(name=khcode coltype=long update=no))");
    auto &rest = *new u_dw_detail(&window);
    rest.setdataobject("d_stat");
    rest.settransobject(sqlca);
    rest.i_s_main_link_col_name = rest.i_s_detail_link_col_name = "fplsh";
    rest.i_s_main_refresh_col_name = rest.i_s_detail_refresh_col_name = "khcode";
    rest.i_b_onebyone = true;
    rest.of_register(&main);
    // The one refresh column is third in d_stat, and asking the header for a second one gives 0.
    EXPECT_EQ(rest.of_get_detail_refresh_col_num(1), 3);
    EXPECT_EQ(rest.of_get_main_refresh_col_num(2), 0);

    main.insertrow(0);
    EXPECT_EQ(rows(rest, "stat fplsh khcode"), "null null 7");
    rest.setitem(1, "stat", 5);
    rest.setitem(1, "khcode", 8);
    EXPECT_EQ(main.of_all_update(), 1);
    EXPECT_EQ(rows("select khcode, stat from p_cx_kh where fplsh > 23"), "8 5");

    main.i_b_prompt_before_delete = false;
    EXPECT_EQ(main.deleterow(4), 4);
    EXPECT_EQ(rows("select count(*) from p_cx_kh"), "3");
    EXPECT_EQ(rows(rest, "fplsh khcode"), "23 7");
}

// Prices marked as not to be deleted outlive their header, and their unsaved change to 12 is even
// stored. The lines of 21 go with it, leaving only the one of 22.
TEST_F(Header, LeavesDetailsThatAreNotItsOwn)
{
    main.i_b_prompt_before_delete = false;
    prices.i_b_dont_del_when_main_del = true;
    prices.setitem(1, "p_khspxx_dj", 12);
    EXPECT_EQ(main.deleterow(1), 1);
    EXPECT_EQ(rows("select dj from p_khspxx order by spcode"), "12\n22");
    EXPECT_EQ(rows("select fplsh from p_cx_kh_detail"), "22");

    // Lines that were read for a new header are not deleted with it.
    prices.i_b_dont_del_when_main_del = false;
    prices.i_b_always_need_retrieve = true;
    // Gives new headers the key 21, whose prices are still in the table, so the unsaved header
    // shows two stored rows. Deleting it must leave them there.
    main.modify("fplsh.initial=21");
    EXPECT_EQ(main.insertrow(0), 3);
    EXPECT_EQ(prices.rowcount(), 2);
    EXPECT_EQ(main.deleterow(3), 3);
    EXPECT_EQ(rows("select count(*) from p_khspxx"), "2");
}

TEST_F(Header, ForgetsADetailThatCloses)
{
    auto *closing = opencontrol<u_dw_detail>(window);
    closing->of_register(&main);
    window.closeuserobject(closing);
    // Lets pending events finish, so the closed detail is gone before the header moves and reads
    // its remaining details.
    idle();
    EXPECT_EQ(main.scrolltorow(2), 1);
    EXPECT_EQ(rows(lines, "p_spxxb_spdm"), "D");
}

// After the answer No, the line's price is discarded but the header's stat stays changed in the
// grid. The later save therefore stores 9 beside the old price of 10.
TEST_F(Header, KeepsItsOwnChangesIfSetNotToRestoreThem)
{
    main.i_b_auto_restore = false;
    main.setitem(1, "stat", 9);
    lines.setitem(1, "p_cx_kh_detail_cxj", 1);
    const Answers no{2};
    EXPECT_EQ(main.scrolltorow(2), 1);
    EXPECT_EQ(main.of_all_update(), 1);
    EXPECT_EQ(rows("select stat, cxj from p_cx_kh h join p_cx_kh_detail d on d.fplsh = h.fplsh where spcode = 1"),
              "9 10");
}

// Before of_init() the pool hands out an empty entry. Initialising it with no window brings up one
// message and leaves it usable: it then gives two different hidden grids, and freeing them returns
// the window to its earlier number of controls.
TEST_F(Header, WorksHiddenAndInAnyNumberOnOneWindow)
{
    registeruibase();
    const qsizetype placed = window.controls().size();
    u_dw_main_nonvisual_array pool;
    EXPECT_FALSE(pool.of_get_next_data().dw_main);
    pool.of_init(&window);
    const Answers refusal{1};
    pool.of_init(nullptr);
    const s_tv_db_data first = pool.of_get_next_data(), second = pool.of_get_next_data();
    EXPECT_NE(first.dw_main, second.dw_main);
    EXPECT_FALSE(first.dw_main->visible());
    pool.of_free_all_dw_main();
    EXPECT_EQ(window.controls().size(), placed);
}

#include "u_dw_main.moc"
