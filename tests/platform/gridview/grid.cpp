/*
 * Plays a user at a window: tests send clicks, keys, drags and input method events to a Document,
 * let waiting events run with idle(), and then look at the focus, the stored rows, the column
 * edges or the painted pixels. Cells passes the grid's events to a handler that a test may set,
 * and some of them to a log that happened() returns and empties. GridView opens a Document before
 * a test and Clicks gives its lines another definition. Points for click and drag are in units,
 * images and widgets in pixels, so a conversion stands wherever the two meet.
 */
#include "platform/gridview/grid.h"

#include "platform/ui/keyboard.h"
#include "platform/value/clock.h"
#include "platform/value/units.h"
#include "tests/platform/grids.h"
#include "tests/platform/ui/form.h"

#include <QAbstractScrollArea>

#include <private/qinputmethod_p.h>
#include <qpa/qwindowsysteminterface.h>

// What the user does to the grid of a window. The results of edits are tested by grid/gridtrace.cpp, which also types
// into a window.

namespace
{
// A grid that tells a test of its events. Most handlers go through in(), which calls onevent with
// the event's name; a pressed button goes to the log alone, and a drop goes to both.
struct Cells : Grid {
    Cells(ControlOwner *owner, const Design &design, const QString &definition) : Grid(owner, design)
    {
        QString error;
        EXPECT_EQ(create(definition, error), 1) << error.toStdString();
    }

    std::function<void(const QString &)> onevent; // gets the name of the event
    int refusal = 0, choice = 0, stays = 0;       // results of itemchanged, clicked and rowfocuschanging

    // Gives 0 whether a handler is set or not. The callers with a result of their own read it
    // after this call, so a handler may still change refusal, choice or stays for the event at
    // hand.
    int in(const QString &event) { return onevent ? (onevent(event), 0) : 0; }
    int editchanged(int, const Item &, const QString &) override { return in("editchanged"); }
    int itemchanged(int, const Item &, const QString &) override { return in("itemchanged"), refusal; }
    int rowfocuschanging(int, int) override { return in("rowfocuschanging"), stays; }
    int rowfocuschanged(int) override { return in("rowfocuschanged"); }
    int itemfocuschanged(int, const Item &) override { return in("itemfocuschanged"); }
    int dwndropdown() override { return in("dwndropdown"); }
    int clicked(int, int, int, const Item &) override { return in("clicked"), choice; }
    int doubleclicked(int, int, int, const Item &) override { return in("doubleclicked"); }
    int buttonclicked(int row, int, const Item &dwo) override { return told(dwo.name + QString::number(row)); }
    int dragdrop(Control *source, int row, const Item &dwo) override
    {
        // Logs the drop before the handler runs, so the entry names the target as it was even if
        // the handler then changes the grid.
        told(QString("%1 to %2 %3").arg(source->classname(), dwo.name).arg(row));
        return in("dragdrop");
    }
};

// The window of the tests: a form of one row above a table of three, then a field and a button.
// The taborder values from 10 to 40 lead from head through lines and after to total, and the tests
// of Tab and F6 rely on that order.
struct Document : Window {
    explicit Document(WindowType type = WindowType::Popup) : Window({.windowtype = type}) { }

    Cells head{this, {.name = "head", .width = 2400, .height = 200, .taborder = 10}, R"(grid(processing=0) table()
        column(name=number coltype=char(20) tabsequence=10 border=5)
        column(name=day coltype=date tabsequence=20 border=5) button(name=pay text="付款"))"};
    Cells lines{this,
                {.name = "lines", .y = 200, .width = 2400, .height = 800, .taborder = 20},
                R"(grid(processing=1) table()
        column(name=product coltype=char(20) tabsequence=10 title="商品")
        column(name=amount coltype=decimal(2) tabsequence=20 title="数量" format="0.00")
        column(name=gift coltype=long checkbox.on=1 tabsequence=30)
        column(name=kind coltype=char(1) values="甲~ta/乙~tb/丙~tc" tabsequence=40))"};
    Field after{this, {.name = "after", .y = 1000, .taborder = 30}};
    // Logs the amounts as they are stored at the moment of the click. A test can tell from this
    // whether a pending edit was stored before the button did its work, and whether the button
    // worked at all.
    Button total{this, {.x = 500, .y = 1000, .taborder = 40}, [this] { told(rows(lines, "amount")); }};

    int open() override
    {
        head.insertrow(0);
        head.setitem(1, 1, "XSD1");
        head.setitem(1, 2, QDate(2004, 2, 10));
        for (int row = 1; row <= 3; row++) {
            // insertrow(0) appends and returns the number of the new row, which equals the loop's
            // row as long as the grid starts empty. The result is 货1 to 货3 with 10, 20 and 30,
            // while gift and kind stay null; many expectations below count on these values.
            lines.setitem(lines.insertrow(0), 1, QString("货%1").arg(row));
            lines.setitem(row, 2, row * 10);
        }
        return 0;
    }
};

class GridView : public Windows
{
protected:
    void SetUp() override
    {
        // The order matters: idle() lets the events of opening run out before the log is cleared,
        // so that none of them turns up in what a test reads later.
        openwindow(window);
        idle();
        events.clear();
    }

    std::string place() const
    {
        const std::string where = focused();
        const Grid *grid = where == "head" ? &head : where == "lines" ? &lines : nullptr;
        return grid ? where + QString(" %1.%2").arg(grid->getrow()).arg(grid->getcolumn()).toStdString() : where;
    }
    // A point in a cell of the lines, in units.
    QPoint cell(int row, int column) const
    {
        // Goes down to the lower edge of the row and back by half its height: a header of 90 and
        // rows of 80 give 90 + 240 - 40 = 290 for row 3. The vertical scroll position does not
        // enter, so the point meets its row while the grid is scrolled to the top.
        const int height = lines.describe("grid.detail.height").toInt();
        return {lines.describe(QString("#%1.x").arg(column)).toInt() + 30,
                lines.describe("grid.header.height").toInt() + height * row - height / 2};
    }
    void clickcell(int row, int column) { click(lines, cell(row, column).x(), cell(row, column).y()); }
    QString amounts() const { return ::rows(lines, "amount"); }

    // Declared before head and lines, which are bound to its members and need it to exist.
    Document &window = *new Document;
    Cells &head = window.head, &lines = window.lines;
};

// Writes its letters when asked to finish: on a commit, like the ibus plug-in, or on a reset, like the one for fcitx.
class InputMethod : public QPlatformInputContext
{
public:
    enum Finishes : quint8 { OnCommit, OnReset };

    // Puts itself in the place where Qt looks for an input context in tests, and the destructor
    // empties that place again. Two of these must not live at once, since the end of either
    // removes the other.
    explicit InputMethod(Finishes when) : when_(when) { used_ = this; }
    ~InputMethod() override { used_ = nullptr; }

    // Letters start or change a composition; an empty text ends it and commits what was composed
    // so far. The commit string is taken before letters_ is overwritten, and letters_ is
    // overwritten before the event is sent: a grid that asks for the end while it handles the
    // event then finds nothing left to write a second time.
    void compose(const QString &letters)
    {
        QInputMethodEvent event(letters, {});
        event.setCommitString(letters.isEmpty() ? letters_ : QString());
        letters_ = letters;
        QApplication::sendEvent(QApplication::focusWidget(), &event);
    }

private:
    void told(Finishes what)
    {
        // Reacts to one of the two requests, according to when_, and stays silent if nothing is
        // being composed, so that repeated requests write nothing.
        if (what == when_ && !letters_.isEmpty())
            compose({});
    }
    void commit() override { told(OnCommit); }
    void reset() override { told(OnReset); }

    QPlatformInputContext *&used_ = QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext;
    Finishes when_;
    QString letters_;
};

// The dark pixels of a cell.
QImage letters(const Grid &grid, QPoint cell)
{
    // The point comes from cell(), which lies 30 units inside the column, so taking 30 away leads
    // back to its left edge. The piece cut out is 70 by 15 pixels around the middle of the row.
    // Reducing it to two colours lets cells compare as equal when just the shade behind the text
    // differs.
    const QRect inside(unittoxpix(cell.x() - 30) + 3, unittoypix(cell.y()) - 7, 70, 15);
    return grid.widget()->grab(inside).toImage().convertToFormat(QImage::Format_Mono, Qt::ThresholdDither);
}
}

TEST_F(GridView, TabWalksThroughTheCellsAndOn)
{
    for (const std::string stop :
         {"head 1.1", "head 1.2", "lines 1.1", "lines 1.2", "lines 1.3", "lines 1.4", "lines 2.1"}) {
        EXPECT_EQ(place(), stop);
        // Asks anew which control has the focus, because the walk passes from head to lines on the
        // way.
        press(*Lifecycle::controlof(QApplication::focusWidget()), 9);
    }
    EXPECT_EQ(lines.selectedlength(), 5) << "the whole text of the cell entered";
    press(lines, TabKey, WithShift);
    press(lines, TabKey, WithShift);
    EXPECT_EQ(place(), "lines 1.4");
    // The last cell of the last row: from here Tab has no cell left and goes to the next control,
    // whereas F6 does so from the first cell as well.
    clickcell(3, 4);
    press(lines, TabKey);
    EXPECT_EQ(place(), "after");
    clickcell(1, 1);
    press(lines, F6Key);
    EXPECT_EQ(place(), "after");
}

TEST_F(GridView, ShowsNoPartOfANumber)
{
    const auto width = [this] { return lines.columnedges(2).second - lines.columnedges(2).first; };
    // Designed too narrow on purpose. The column must grow on the screen until the number fits
    // with its two decimals, while describe() goes on reporting the designed 200.
    lines.modify("amount.width=200");
    lines.setitem(2, 2, "123456789012.5");
    idle();
    EXPECT_GT(unittoxpix(width()), lines.widget()->fontMetrics().horizontalAdvance("123456789012.50"));
    EXPECT_EQ(lines.describe("amount.width"), "200");

    // The edge of the grid cuts the number off: other digits look the same.
    lines.setwidth(lines.columnedges(2).second - 150);
    idle();
    // Both numbers have twelve digits before the point, so the column keeps its width and a
    // difference in the pictures could come only from digits that are painted.
    const QImage before = lines.widget()->grab().toImage();
    lines.setitem(2, 2, "987654321098.5");
    idle();
    EXPECT_EQ(lines.widget()->grab().toImage(), before);
}

TEST_F(GridView, SpareWidthGoesToTextsThatAreCut)
{
    const QString codes = "KH001 KH002 KH003 KH";
    // The codes do not fit into 200 units, and gift stretches over the room that is left. What
    // product gains must therefore come from gift, and the edges of kind, the column after it,
    // show that nothing else moves.
    lines.modify("product.width=200 gift.stretch=yes");
    const auto width = [this] { return idle(), lines.columnedges(1).second - lines.columnedges(1).first; };
    const int designed = width();
    const auto behind = lines.columnedges(4);
    EXPECT_NEAR(designed, 200, 5);
    clickcell(2, 1);
    // Text typed by the user must not widen the column at once. The same text in a row added after
    // reset() does, because widths may be shared out again for new rows.
    type(codes + '\t');
    EXPECT_EQ(width(), designed) << "the next click is aimed already";
    lines.reset();
    lines.setitem(lines.insertrow(0), 1, codes);
    EXPECT_GT(unittoxpix(width()), lines.widget()->fontMetrics().horizontalAdvance(codes));
    EXPECT_EQ(lines.columnedges(4), behind) << "stays in place";
    lines.modify("product.fixed=yes");
    EXPECT_EQ(width(), designed) << "as the user wants it";
    lines.modify("product.fixed=no gift.stretch=no");
    // Ends the grid where its last column would end with product at its designed width. If product
    // had grown from 200 to 500 and the last column ended at 2300, the grid would become 2000
    // wide.
    lines.setwidth(lines.columnedges(4).second - width() + designed);
    EXPECT_EQ(width(), designed) << "none is left";
}

TEST_F(GridView, NoOtherColumnStretchesInPlaceOfOneThatWasSized)
{
    const auto width = [this] { return idle(), lines.columnedges(4).second - lines.columnedges(4).first; };
    lines.modify("product.stretch=yes");
    const int designed = width();
    // Fixing product stops it from stretching. The spare width must then stay unused instead of
    // going to kind, even after reset() and a new row, when the widths are worked out again.
    lines.modify("product.width=300 product.fixed=yes");
    lines.reset();
    lines.insertrow(0);
    EXPECT_NEAR(width(), designed, 5);
}

TEST_F(GridView, AnAsideColumnStretchesEvenIfTheNamesWereSized)
{
    const auto next = [this] { // the next document, whose texts come after the width is shared out
        lines.reset();
        lines.insertrow(0);
        idle();
        return lines.columnedges(3);
    };
    lines.modify("product.width=200 product.stretch=yes gift.width=100");
    // The right edge of gift while product alone stretches. With both stretching, the two may
    // divide the width differently, but gift has to end at the same place.
    const int end = next().second;
    lines.modify("gift.aside=yes gift.stretch=yes");
    EXPECT_NEAR(next().second, end, 5) << "the next column stays in place";
    lines.modify("product.fixed=yes");
    const auto [left, right] = next();
    // gift was designed at 100, so a width above 250 shows that it has taken the room that the
    // fixed product no longer uses.
    EXPECT_GT(right - left, 250);
}

TEST_F(GridView, WidthTakenFromOneColumnGoesToNoOther)
{
    const QString name = QString(60, u'货');
    // Fills the grid anew, since that is when widths are shared out, and returns the left edge of
    // amount, which tells how wide product has become.
    const auto show = [&] {
        lines.reset();
        for (int row = 1; row <= 2; row++)
            lines.setitem(lines.insertrow(0), 1, name);
        idle();
        return lines.columnedges(2).first;
    };
    lines.modify("product.width=200 amount.width=600");
    // The declarations run from left to right, so show() has filled and laid out the grid by the
    // time the edge is measured.
    const int before = show(), edge = lines.columnedges(2).second;
    // Pulls the edge of amount 300 units to the left in the heading. The names of 60 wide
    // characters are still cut off, so product would take the freed width if it were offered.
    drag(lines, {edge, 30}, {edge - 300, 30});
    EXPECT_LT(lines.columnedges(2).second, edge - 200);
    EXPECT_EQ(show(), before);
}

TEST_F(GridView, AColumnOfFiguresCanBeMadeNarrowerThanItsHeading)
{
    // The heading is longer than 200 units can show, and the column must keep to 200 all the same:
    // a heading does not widen a column that is fixed.
    lines.modify("amount.width=200 amount.fixed=yes amount_t.text='数量（含赠送的）'");
    idle();
    const auto width = [this] { return idle(), lines.columnedges(2).second - lines.columnedges(2).first; };
    EXPECT_NEAR(width(), 200, 5);
    // Two narrow widths with opposite results: 100 is raised to more than 120 so that 10.00 can be
    // read, but 73 is kept. The limit that separates a narrow column from a shut one lies between
    // them.
    lines.modify("amount.width=100");
    EXPECT_GT(width(), 120) << "its figures stay readable";
    lines.modify("amount.width=73");
    EXPECT_NEAR(width(), 73, 5) << "a column that the user has shut stays shut";
}

TEST_F(GridView, AStretchedColumnKeepsTheWidthThatItsTextsNeed)
{
    auto &other = *new Document; // its first rows are there before it is painted
    // Changed before the window opens, because open() inserts the rows and the initial value a
    // gives them the long text of kind right away. The long heading makes product want width too,
    // and kind must still get what its text needs.
    other.lines.modify("kind.width=200 kind.stretch=yes kind.initial=a kind.values='KH001 KH002 KH~ta'"
                       " product.width=200 product_t.text='KH001 KH002 KH003 KH004 KH005 KH006'");
    openwindow(other);
    idle();
    const auto [left, right] = other.lines.columnedges(4);
    EXPECT_GT(unittoxpix(right - left), other.lines.widget()->fontMetrics().horizontalAdvance("KH001 KH002 KH"));
}

TEST_F(GridView, CellsStayInPlaceWhenAChoiceFillsInText)
{
    auto &other = *new Document; // the column stretches to three times its width, and room is left after the last
    // With a tabsequence of 0 the user cannot enter product; its text comes from the program, like
    // a name looked up after a code was typed.
    other.lines.modify("product.width=150 product.stretch=yes product.tabsequence=0");
    other.lines.setvscrollbar(true);
    openwindow(other);
    idle();
    // Puts the user into amount of the first row. Filling in the name then happens beside the cell
    // in use, whose edges must not move.
    click(other.lines, other.lines.columnedges(2).first + 30, other.lines.describe("grid.header.height").toInt() + 30);
    const auto behind = other.lines.columnedges(2);
    other.lines.setitem(1, 1, QString(20, u'货'));
    idle();
    EXPECT_EQ(other.lines.columnedges(2), behind) << "the next click is aimed already";
    // Forty rows are more than fit, so the vertical scroll bar is needed now and must not take its
    // width from the columns.
    while (other.lines.rowcount() < 40)
        other.lines.insertrow(0);
    idle();
    EXPECT_EQ(other.lines.columnedges(2), behind) << "a scroll bar has room of its own";
}

TEST_F(GridView, ADoubleClickOnAListChoosesOnceInADialogToo)
{
    // What the user does is handed over before the dialog opens, and runs on the window that is
    // shown.
    const InDialogs user([](Window &shown) {
        Cells &list = static_cast<Document &>(shown).lines;
        const int height = list.describe("grid.detail.height").toInt();
        // One and a half rows below the heading is the middle of row 2. Up then moves to row 1
        // while the mouse stays, so the list opened there covers the point of the next clicks.
        click(list, list.columnedges(4).first + 30, list.describe("grid.header.height").toInt() + height * 3 / 2);
        press(list, UpKey);
        press(list, F4Key);
        // Two clicks at the same point, the second 200 milliseconds after the first. The first
        // takes the entry a and closes the list; the second now meets row 2, but belongs to the
        // choice and must not move the grid there.
        clickagain(2000);
        clickagain(200);
        EXPECT_EQ(rows(list, "kind").section('\n', 0, 0), "a");
        EXPECT_EQ(list.getrow(), 1) << "not what lies below";
        closewindow(&shown);
    });
    openwindow(*new Document(WindowType::Response));
}

TEST_F(GridView, ColumnsStayInPlaceWhenTheFirstRowIsDeleted)
{
    lines.reset();
    // Only the first row has the long name that makes the column wide. Deleting it leaves short
    // names, and the width must stay until reset() starts the rows afresh.
    for (const int length : {30, 3, 3})
        lines.setitem(lines.insertrow(0), "product", QString(length, u'货'));
    idle();
    const auto behind = lines.columnedges(2);
    lines.deleterow(1);
    idle();
    EXPECT_EQ(lines.columnedges(2), behind);
    lines.reset();
    lines.insertrow(0);
    idle();
    // Pairs compare by their first member, so this says that the left edge of amount has moved
    // back.
    EXPECT_LT(lines.columnedges(2), behind) << "the rows are new";
}

TEST_F(GridView, TheSecondOfTwoQuickClicksFollowsACellThatMoves)
{
    clickcell(2, 2);
    type("123456789.25");
    const int left = lines.columnedges(4).first;
    // Aims ten units inside kind. The first click stores the long number, amount grows, and kind
    // slides to the right, so the second click at the same point would meet another column. It has
    // to count for kind nevertheless.
    doubleclick(lines, left + 10, cell(2, 1).y());
    idle();
    EXPECT_GT(lines.columnedges(4).first, left + 10);
    EXPECT_EQ(place(), "lines 2.4");
}

TEST_F(GridView, ColumnsBeforeTheSplitStayInPlace)
{
    QString error;
    lines.create(R"(grid(processing=1) table()
        column(name=code width=500 tabsequence=10) column(name=name width=400 tabsequence=20)
        column(name=size width=900 tabsequence=30) column(name=kind width=2000 tabsequence=40 values="甲~ta/乙~tb"))",
                 error);
    for (int row = 1; row <= 3; row++)
        lines.setitem(lines.insertrow(0), "size", "550ml");
    lines.sethscrollbar(true);
    lines.sethsplitscroll(true, {"code", "name"});
    const auto scroll = [this](int units) {
        lines.modify(QString("grid.horizontalscrollposition=%1").arg(units));
        idle();
    };
    // Scrolls to the far end and lists the columns whose shown part is not empty and equals the
    // whole column. "12" thus means that code and name are held in place, since they would have
    // scrolled away otherwise.
    const auto staying = [&] { // the columns fully visible at the far end
        scroll(9999);
        QString columns;
        for (int column = 1; column <= 4; column++)
            if (lines.shownedges(column).second && lines.shownedges(column) == lines.columnedges(column))
                columns += QString::number(column);
        return columns;
    };
    const int split = lines.columnedges(2).second;
    // The part left of the split, less one pixel for the border, as it looks at the moment of the
    // call.
    const auto picture = [&] { return lines.widget()->grab({0, 0, unittoxpix(split) - 1, 150}).toImage(); };

    // Cells and an editor that scroll behind these columns do not show there.
    clickcell(1, 3);
    // Opens an editor in the third column, which then scrolls towards the split together with its
    // cell. An unchanged picture shows that neither is painted over the first two columns.
    type(lines, "7");
    const QImage before = picture();
    scroll(600);
    EXPECT_TRUE(picture() == before);
    EXPECT_EQ(staying(), "12");

    // A column that is out of sight has an empty shown part, with both edges equal.
    const auto isaway = [this] { return lines.shownedges(3).first == lines.shownedges(3).second; };
    press(lines, ShiftKey); // with which the wheel scrolls sideways
    EXPECT_TRUE(isaway());
    clickcell(2, 2);
    EXPECT_EQ(place(), "lines 2.2");
    EXPECT_TRUE(isaway());
    press(lines, TabKey);
    EXPECT_EQ(lines.shownedges(3), lines.columnedges(3)) << "the cell entered has come clear";
    press(lines, TabKey);
    scroll(9999);
    // The cell of kind now begins far to the left of what is visible, and its list must not start
    // there but at the split or to the right of it.
    press(lines, F4Key);
    EXPECT_GE(lines.listplace().x(), lines.widget()->mapToGlobal(QPoint(unittoxpix(split), 0)).x());
    press(lines, EscapeKey);

    // The rest of a text that is cut off must not look like the whole.
    const auto cut = [&](const QString &text) {
        // The texts differ in their first digit alone, and the scrolling by seven pixels cuts into
        // it. Equal pictures show that the digit is not painted in part, so nobody can take .5L
        // for the amount.
        lines.setitem(3, "size", text);
        scroll(xpixtounit(7));
        return lines.widget()->grab().toImage();
    };
    EXPECT_TRUE(cut("1.5L") == cut("2.5L"));

    const int bar = lines.height() - 28;
    scroll(9999);
    // Drags the mark of the split from just behind name to 450, which is inside code. One column
    // is the least that stays, hence "1".
    drag(lines, {split + 10, bar}, {450, bar});
    EXPECT_EQ(staying(), "1");
    // The grid is 2400 wide, so its middle is at 1200. Code and name end at 900 and may stay; size
    // would end at 1800 and may not, however far the mark is dragged.
    drag(lines, {lines.columnedges(1).second + 10, bar}, {2300, bar});
    EXPECT_EQ(staying(), "12") << "not beyond the middle";
    // Code and name would now take 500 + 900 = 1400 units, more than half of the grid, so name
    // scrolls again. Once code is hidden, name with its 900 fits and stays alone.
    lines.modify("name.width=900");
    EXPECT_EQ(staying(), "1");
    lines.modify("code.visible=0");
    EXPECT_EQ(staying(), "2");
}

TEST_F(GridView, StripesReachTheEdge)
{
    // Colours have red in the lowest byte: 255 is red, 65280 green and 16777215 white. The
    // expression makes row 2 white and the others red in all four columns.
    for (const QString column : {"product", "amount", "gift", "kind"})
        lines.modify(column + ".background.mode=0 " + column + ".background.color='0\tif(getrow()=2,16777215,255)'");
    const auto colour = [this](int row, int x) {
        return lines.widget()->grab().toImage().pixelColor(x, unittoypix(cell(row, 1).y()) + 8).name();
    };
    // A point just inside the right edge of the grid. The assertion makes sure that it lies behind
    // the last column, where no cell gives the colour.
    const int edge = lines.widget()->width() - 4;
    ASSERT_GT(edge, unittoxpix(lines.columnedges(4).second));
    EXPECT_EQ(colour(2, edge), "#ffffff");
    EXPECT_EQ(colour(3, edge), "#ff0000");
    // The cells of row 3 no longer agree on a colour, so the area behind them falls back to white.
    lines.modify("gift.background.color=65280");
    EXPECT_EQ(colour(3, edge), "#ffffff") << "a cell of its own colour makes no stripe";
}

TEST_F(GridView, CellsWithoutInputLookDifferentIfOthersAreTypedInto)
{
    // The changes add up from case to case: kind stays protected to the end, and the third case
    // takes back the readonly of the second before it protects the other columns.
    const struct {
        QString change;
        bool different;
    } cases[] = {
        {"kind.protect=1", true},
        {"grid.readonly=yes", false},
        {"grid.readonly=no product.protect=1 amount.protect=1", false}, // only boxes to tick are left
    };
    for (const auto &c : cases) {
        lines.modify(c.change);
        const QImage image = lines.widget()->grab().toImage();
        // Takes a pixel near the left edge of the cell, level with the middle of the row. The
        // comparison is between kind, which is protected throughout, and gift, which is still
        // there to be ticked.
        const auto colour = [&](int row, int column) {
            return image.pixel(unittoxpix(lines.columnedges(column).first) + 3, unittoypix(cell(row, 1).y()));
        };
        for (const int row : {1, 2}) // the chosen one, and another
            EXPECT_EQ(colour(row, 4) != colour(row, 3), c.different) << c.change.toStdString() << row;
    }
}

TEST_F(GridView, TextDoesNotMoveWhenItsCellIsEntered)
{
    lines.modify("grid.readonly=yes"); // without a caret
    for (const QString unit : {"", "箱"})
        for (int column = 1; column <= 2; column++) {
            lines.modify("amount.unit='" + unit + "'");
            // Row 2 for the first column and row 3 for the second. The first picture is taken
            // while row 1 of the same column is chosen, the second after a click into the cell
            // itself.
            const int row = column + 1;
            clickcell(1, column);
            const QImage before = letters(lines, cell(row, column));
            clickcell(row, column);
            // Selects nothing, since a marked text would change the picture without having moved.
            lines.selecttext(1, 0);
            EXPECT_EQ(before, letters(lines, cell(row, column))) << "column " << column << unit.toStdString();
        }
}

TEST_F(GridView, ARefusedTextKeepsTheFocus)
{
    clickcell(1, 2);
    // Ways to leave a cell whose text is no number: by a key, to another cell, to a control, to a
    // button, to the other grid, and by storing without any move.
    const std::function<void()> departures[] = {
        [] { type("\t"); },
        [this] { clickcell(2, 2); },
        [this] { click(window.after); },
        [this] { click(window.total); },
        [this] { click(head); },
        [this] { lines.accepttext(); }, // as a save does
    };
    for (const auto &leave : departures) {
        // Made anew in each round, so that its list holds the messages of one departure. Exactly
        // one is expected, even where the click would both leave the cell and start something
        // else.
        Answers answers{1};
        type("yz"); // replaces the refused text
        leave();
        idle();
        EXPECT_EQ(answers.texts, QStringList("输入的内容不正确：yz"));
        EXPECT_EQ(place(), "lines 1.2");
        // The refused text is selected as a whole, which is why the next round can type over it
        // without clearing the cell.
        EXPECT_EQ(lines.selectedlength(), 2);
    }
    // The button was clicked in one of the rounds, but it must not have run while the text was
    // refused.
    EXPECT_EQ(happened(), "");

    // The user can go on in another window, and the text waits.
    Form &other = form();
    EXPECT_EQ(focused(), "b");
    window.bringtotop();
    idle();
    EXPECT_EQ(place(), "lines 1.2");
    EXPECT_EQ(lines.selectedlength(), 2);
    closewindow(&other);
    // Empties the log, which the other window may have written to, so that later checks see the
    // button alone.
    happened();

    type("\x1b");
    EXPECT_EQ(lines.gettext(), "10.00");
    type(lines, "7");
    {
        // The box appears while the 7 is typed but not stored. Neither the box nor the return from
        // it may store or discard the text.
        Answers answers{1};
        messagebox("", "删除吗？");
        idle();
    }
    EXPECT_TRUE(lines.ispending()) << "a question about something else ends no edit";
    click(window.total);
    EXPECT_EQ(happened(), "7\n20\n30") << "stored before the button does its work";

    // With total as the cancel button, a click on it drops the x without checking it. The amounts
    // logged are those stored before.
    window.setcancelbutton(&window.total);
    type(lines, "x");
    click(window.total);
    EXPECT_EQ(happened(), "7\n20\n30") << "and no message where everything is discarded";
}

// Menu bars and sheets return the focus to the widget that had it.
TEST_F(GridView, TakesTheFocusBack)
{
    clickcell(2, 2);
    // A guarded pointer, since the grid may delete its editor once the focus has left. The focus
    // is then given to this very widget and not to the grid, which has to find its way back to the
    // cell.
    const QPointer<QWidget> had = QApplication::focusWidget();
    window.after.setfocus();
    idle();
    had->setFocus(Qt::MenuBarFocusReason);
    EXPECT_EQ(place(), "lines 2.2");
    type(lines, "5\t");
    EXPECT_EQ(amounts(), "10\n5\n30");

    // A disabled grid cannot keep the focus, so the focus moves to the next control.
    lines.setenabled(false);
    EXPECT_EQ(place(), "after");
}

TEST_F(GridView, KeysTypedAheadLandInTheirCells)
{
    clickcell(2, 1);
    // Two rows without a pause: P and 5 are text, the blank ticks gift, and 丙 chooses the entry
    // stored as c. The Tab after it leads to the next row, where Q and 6 land, so row 2 becomes P
    // 5 1 c.
    typeahead(lines, "P\t5\t \t丙\tQ\t6\t");
    EXPECT_EQ(::rows(lines, "product amount gift kind"), "货1 10 null null\nP 5 1 c\nQ 6 null null");
}

TEST_F(GridView, AListServesTheCellThatHasTheFocus)
{
    // Finds the open list among the top-level windows by its type, and gives null if there is
    // none. The cast gives both returns the same type, as the lambda needs.
    const auto list = [] {
        for (QWidget *window : QApplication::topLevelWidgets())
            if (window->isVisible() && window->windowType() == Qt::ToolTip)
                return window;
        return static_cast<QWidget *>(nullptr);
    };
    clickcell(1, 4);
    // Starts after the click, so the trace begins with the opening of the list.
    GridTrace trace = tracegrid(lines);
    press(lines, F4Key);
    ASSERT_TRUE(list());
    EXPECT_TRUE(list()->screen()->availableGeometry().contains(list()->frameGeometry()));
    press(lines, DownKey);
    press(lines, DownKey);
    press(lines, TabKey);
    // The arrows pass a and reach b, yet one itemchanged with the final value is all that is
    // reported, and it comes before the key that leaves the cell.
    EXPECT_EQ(trace.take(), R"(dwndropdown()
itemchanged(1, kind, "b") = 0
keydown(9) = 0
rowfocuschanging(1, 2) = 0
rowfocuschanged(2)
itemfocuschanged(2, product))");
    EXPECT_FALSE(list());

    clickcell(2, 4);
    press(lines, F4Key);
    press(lines, DownKey);
    press(lines, EscapeKey);
    EXPECT_FALSE(list());
    // Both ways close the list: a click on another control, and one on row 9, which does not
    // exist. No arrow is pressed in between, so row 2 keeps its null.
    for (const std::function<void()> &elsewhere :
         std::initializer_list<std::function<void()>>{[&] { click(window.after); }, [&] { clickcell(9, 1); }}) {
        press(lines, F4Key);
        EXPECT_TRUE(list());
        elsewhere();
        EXPECT_FALSE(list());
    }
    EXPECT_EQ(::rows(lines, "kind"), "b\nnull\nnull");
}

// For the desktop the list is still open while the program catches up.
TEST_F(GridView, AClickGoesThroughAListThatEarlierKeysClose)
{
    clickcell(1, 4);
    press(lines, F4Key);
    const QPoint below = cell(2, 4),
                 at = lines.widget()->mapToGlobal(QPoint(unittoxpix(below.x()), unittoypix(below.y())));
    // The list opened in row 1 covers the same column of row 2, so the desktop would deliver a
    // click at this point to the list.
    QWindow *list = QGuiApplication::topLevelAt(at);
    ASSERT_EQ(list->type(), Qt::ToolTip);
    post(&window, [] {});
    // The Tab is on its way before the mouse events, and it closes the list. The click is still
    // addressed to the list's window and has to reach the cell that lies under it.
    pressin(QGuiApplication::focusWindow(), '\t');
    // The first round, with the button held, is the press and the second the release.
    for (const Qt::MouseButtons held : {Qt::LeftButton, Qt::NoButton})
        QWindowSystemInterface::handleMouseEvent(list, list->mapFromGlobal(at), at, held, Qt::LeftButton,
                                                 held ? QEvent::MouseButtonPress : QEvent::MouseButtonRelease);
    idle();
    EXPECT_EQ(place(), "lines 2.4");
}

TEST_F(GridView, AnExceptionInAnEventIsShownOnce)
{
    // Throws at every event, and two clicks cause several of them. One message is expected in all,
    // and the grid must still arrive at row 3.
    lines.onevent = [](const QString &) { throw std::runtime_error("no such product"); };
    const Answers answers{1};
    clickcell(2, 1);
    clickcell(3, 1);
    EXPECT_EQ(answers.texts.join('|'), "no such product");
    EXPECT_EQ(lines.getrow(), 3);
}

TEST_F(GridView, TypingAfterAClickReplacesTheText)
{
    // An entry is a text and its stored value with a tab between them, and allowedit lets the user
    // type other texts as well.
    lines.modify("kind.ddlb.allowedit=yes kind.values='7\t7/8\t8'");
    clickcell(1, 4);
    type("x");
    press(lines, F4Key);
    press(lines, DownKey);
    // The cell has the focus already and holds the 7 just chosen. A click on it must again select
    // the whole text, so that y replaces the 7 instead of joining it.
    clickcell(1, 4);
    type("y");
    EXPECT_EQ(lines.gettext(), "y");
}

TEST_F(GridView, DatesArePickedFromACalendar)
{
    // Starts from 2004-02-10: Down adds a week and gives the 17th, Right a day and gives the 18th.
    // Shift changes nothing, and Enter stores the date.
    press(head, TabKey);
    press(head, F4Key);
    press(head, DownKey);
    press(head, RightKey);
    press(head, ShiftKey);
    press(head, EnterKey);
    EXPECT_EQ(::rows(head, "day"), "2004-02-18");

    // Ways to end with the calendar open one week on, at the 25th. The first two store that day;
    // the third presses Esc first and keeps the 18th.
    const std::function<void()> ends[] = {[&] { head.accepttext(); }, [&] { click(window.after); },
                                          [&] { type("\x1b"), click(window.after); }};
    for (const auto &end : ends) {
        head.setitem(1, "day", QDate(2004, 2, 18));
        head.setfocus();
        press(head, F4Key);
        press(head, DownKey);
        end();
        EXPECT_EQ(::rows(head, "day"), &end == &ends[2] ? "2004-02-18" : "2004-02-25") << &end - ends;
    }
}

TEST_F(GridView, TheMouseTicksSizesDragsAndPresses)
{
    // The right edge of product at the height of the headings, where the mouse can take hold of
    // it.
    const QPoint gift = cell(1, 3),
                 width(lines.describe("product.x").toInt() + lines.describe("product.width").toInt(), 40);
    click(lines, gift.x() + 120, gift.y());
    EXPECT_EQ(::rows(lines, "gift"), "1\nnull\nnull");

    drag(lines, width, width + QPoint(200, 0));
    // The definition gives product no width, and it starts at 720. The tolerance allows for
    // rounding between units and pixels.
    EXPECT_NEAR(lines.describe("product.width").toInt(), 720 + 200, 10);

    // Dragging starts inside the clicked event, as a program would do it; without this the mouse
    // would merely click.
    lines.onevent = [this](const QString &event) {
        if (event == "clicked")
            lines.drag();
    };
    events.clear();
    drag(lines, cell(1, 1), cell(3, 2));
    // The entry names the source, then the column and the row of the drop. The current row remains
    // the one where the drag began.
    EXPECT_EQ(happened(), "lines to amount 3");
    EXPECT_EQ(lines.getrow(), 1);

    click(head, head.describe("pay.x").toInt() + 50, 40);
    EXPECT_EQ(happened(), "pay1");
}

// Cells of a product: code, name, price, a total that takes no text, a depot.
class Clicks : public GridView
{
protected:
    void SetUp() override
    {
        // The window is open with its usual rows at this point. Creating the new definition
        // discards them, and addrows() fills in three equal ones. total has no tabsequence, so it
        // cannot be entered.
        GridView::SetUp();
        QString error;
        ASSERT_EQ(lines.create(R"(grid(processing=1) table()
            column(name=code coltype=char(20) width=400 tabsequence=10)
            column(name=name coltype=char(20) width=400 tabsequence=20)
            column(name=price coltype=decimal(4) width=400 tabsequence=30 format="0.00")
            column(name=total coltype=long width=300)
            column(name=depot coltype=char(1) width=400 values="1号仓~ta/2号仓~tb/6号仓~tc" tabsequence=40)
            column(name=sel coltype=long width=100 checkbox.on=1 tabsequence=50))",
                               error),
                  1);
        addrows(3);
    }
    void addrows(int count)
    {
        while (count-- > 0) {
            const int row = lines.insertrow(0);
            lines.setitem(row, "code", "KH001");
            lines.setitem(row, "name", "茶");
            lines.setitem(row, "price", "12.5");
            lines.setitem(row, "total", 5);
            lines.setitem(row, "depot", "b");
        }
        // Lets the layout settle, because cell() measures the columns and a test clicks right
        // after this.
        idle();
    }
    std::string row(int number) const
    {
        // value() gives an empty text for a row that does not exist, so a missing row fails the
        // comparison instead of ending the program.
        return ::rows(lines, "code name price total depot").split('\n').value(number - 1).toStdString();
    }
    // Moves the mouse by three pixels with the button down, as an unsteady hand does. This must
    // still count as a click.
    void tremble(int row, int column) { drag(lines, cell(row, column), cell(row, column) + QPoint(xpixtounit(3), 0)); }
    // Selects the second digit with the mouse.
    void dragadigit(int row, int column)
    {
        clickcell(row, column);
        // The cast is not checked: the click before it must have opened an editor with a line of
        // text, which the columns for codes, names and numbers do.
        auto &line = *static_cast<QLineEdit *>(QApplication::focusWidget());
        // Walks to the right pixel by pixel until the caret would stand at the given place, then
        // translates the point from the editor to the grid and into units. Dragging from place 1
        // to 2 in 12.50 selects the 2, and typing 7 makes it 17.50.
        const auto before = [&](int place) {
            QPoint at(0, line.height() / 2);
            while (line.cursorPositionAt(at) < place)
                ++at.rx();
            at = line.mapTo(lines.widget(), at);
            return QPoint(xpixtounit(at.x()), ypixtounit(at.y()));
        };
        drag(lines, before(1), before(2));
    }
    void doubleclickcell(int row, int column) { doubleclick(lines, cell(row, column).x(), cell(row, column).y()); }
    QScrollBar &bar() const { return *static_cast<QAbstractScrollArea *>(lines.widget())->verticalScrollBar(); }
};

TEST_F(Clicks, DecideWhereTypedTextGoes)
{
    // Each case acts on row 1 and names what the row holds afterwards. A second click in a name
    // sets a caret, so 红 joins 茶 to 红茶; in a code or a number the typed text replaces the whole.
    // Text typed after a click on a cell that takes none is dropped, not put into the cell used
    // before.
    const struct {
        const char *name;
        std::function<void()> act;
        const char *stored;
    } cases[] = {
        {"a name is corrected", [this] { clickcell(1, 2), clickcell(1, 2), type("红\t"); }, "KH001 红茶 12.5 5 b"},
        {"a code", [this] { clickcell(1, 1), clickcell(1, 1), type("KH002\t"); }, "KH002 茶 12.5 5 b"},
        {"a number that has the focus", [this] { clickcell(1, 3), clickcell(1, 3), type("7\t"); }, "KH001 茶 7 5 b"},
        {"one just typed", [this] { clickcell(1, 3), type("8"), clickcell(1, 3), type("7\t"); }, "KH001 茶 7 5 b"},
        {"a double click on 12.50", [this] { doubleclickcell(1, 3), type("13\t"); }, "KH001 茶 13 5 b"},
        {"a click that slips", [this] { clickcell(1, 3), tremble(1, 3), type("7\t"); }, "KH001 茶 7 5 b"},
        {"a digit is corrected", [this] { dragadigit(1, 3), type("7\t"); }, "KH001 茶 17.5 5 b"},
        {"by keys a number too", [this] { clickcell(1, 3), press(lines, EndKey), type("1\t"); }, "KH001 茶 12.501 5 b"},
        {"a cell that takes nothing", [this] { clickcell(1, 3), clickcell(1, 4), type("48\r6\t7 \b"); },
         "KH001 茶 12.5 5 b"},
        {"a row that a question has kept the user from",
         [this] {
             clickcell(1, 3);
             // The row change is refused, so the focus remains in row 1 though the user clicked
             // row 2. The 48 was meant for row 2 and must not land in row 1.
             lines.stays = 1;
             clickcell(2, 1);
             lines.stays = 0;
             type("48\r");
         },
         "KH001 茶 12.5 5 b"},
        {"a cell that needs correcting first",
         [this] {
             clickcell(1, 3);
             lines.stays = 1;
             // Here the handler itself sets the focus to the grid, which means that the user is to
             // correct this cell. The 48 therefore goes into it.
             lines.onevent = [this](const QString &event) { event == "rowfocuschanging" ? lines.setfocus() : 0; };
             clickcell(2, 1);
             lines.onevent = nullptr;
             lines.stays = 0;
             type("48\r");
         },
         "KH001 茶 48 5 b"},
        {"Num Lock moves nothing",
         [this] { clickcell(1, 3), clickcell(1, 4), press(lines, Qt::Key_NumLock), type("48\r"); },
         "KH001 茶 12.5 5 b"},
        {"the edit ends", [this] { clickcell(1, 3), type("7"), clickcell(1, 4), type("\x1b"); }, "KH001 茶 7 5 b"},
        {"below the last line", [this] { clickcell(1, 3), clickcell(6, 1), type("6901\r"); }, "KH001 茶 12.5 5 b"},
        {"twice", [this] { clickcell(1, 3), doubleclickcell(6, 1), type("6901\r"); }, "KH001 茶 12.5 5 b"},
        {"a depot, after a click beside it", [this] { clickcell(1, 5), clickcell(1, 4), type("1"); },
         "KH001 茶 12.5 5 b"},
    };
    for (const auto &c : cases) {
        lines.reset();
        addrows(3);
        c.act();
        // Stores what a case has left in the editor, so that the rows can be compared.
        lines.accepttext();
        EXPECT_EQ(row(1), c.stored) << c.name;
        // The neighbouring rows must be untouched in every case, which shows that lost text has
        // not gone astray into them.
        EXPECT_EQ(row(2) + row(3), "KH001 茶 12.5 5 bKH001 茶 12.5 5 b") << c.name;
    }
    // Three quick clicks on one box, each of which turns it over: on, off and on again.
    doubleclickcell(1, 6);
    clickagain();
    clickcell(2, 4);
    type(" ");
    EXPECT_EQ(rows(lines, "sel"), "1\n1\nnull") << "keys still tick rows";

    // Row 4 is new and empty. After a click on its total, the typed 6901 goes into its code,
    // unlike in the filled rows above.
    lines.insertrow(0);
    clickcell(4, 1);
    clickcell(4, 4);
    type("6901\t");
    EXPECT_EQ(row(4), "6901 null null null null") << "a new row still takes text";
}

// A cell's list covers the next cell, which a quick user may mean by a click right after the choice.
TEST_F(Clicks, RightAfterAChoiceWaitForTheNextKey)
{
    // The click in the list takes the entry a for row 1, and the 6 typed later shows where the
    // user has ended up: "c\nb\nb" means still in row 1, "a\nc\nb" means in the cell below.
    const struct {
        const char *name;
        std::vector<int> pauses; // before each click after the choice, in milliseconds
        QString keys, stored;
        int pace = 200;     // of the keys
        QString typed = {}; // before the choice
        int choice = 2000;  // pause before it
    } cases[] = {
        {"a double click", {200}, "6\t", "c\nb\nb"},
        {"the cell below", {300}, "6\t", "a\nc\nb"},
        {"by a user who looks at the paper first", {300}, "6\t", "a\nc\nb", 10000},
        {"the same, double-clicked", {300, 100}, "6\t", "a\nc\nb"},
        {"a slow double click", {300}, "\t6\t", "a\nb\nb"},
        {"an ordinary click", {1000}, "6\t", "a\nc\nb"},
        {"what was typed", {}, "6\t", "a\nc\nb", 200, "1", 300},
        {"the same, by a user who has read the list", {}, "6\t", "c\nb\nb", 200, "1"},
        {"another entry", {}, "6\t", "c\nb\nb", 200, "2", 300},
    };
    for (const auto &c : cases) {
        lines.reset();
        addrows(3);
        clickcell(2, 5);
        // Moves to row 1 while the mouse stays over row 2, so that the opened list lies under the
        // pointer and clickagain() meets its first entry.
        press(lines, UpKey);
        press(lines, F4Key);
        // A typed 1 has already found the entry that is clicked next. If the click follows after
        // 300 milliseconds, it is taken for one on row 2; after 2000 it is a choice in the list. A
        // typed 2 has found another entry, so the click is a choice even after 300.
        type(c.typed);
        clickagain(c.choice);
        for (const int pause : c.pauses)
            clickagain(pause);
        typeahead(lines, c.keys, c.pace);
        lines.accepttext();
        EXPECT_EQ(rows(lines, "depot"), c.stored) << c.name;
    }
}

TEST_F(Clicks, OnNothingStopTypingUntilACellIsChosenAgain)
{
    // The last click before each lead goes to total, which takes no text, so typing is lost until
    // something chooses a cell again. Each lead is one such thing, and the place is where the 7
    // must arrive.
    const struct {
        const char *name;
        std::function<void()> lead;
        const char *place;
    } cases[] = {
        {"a click on it", [this] { clickcell(2, 3); }, "lines 2.3"},
        {"one with the right button", [this] { click(lines, cell(2, 3).x(), cell(2, 3).y(), Qt::RightButton); },
         "lines 2.3"},
        {"an event that chooses it", [this] { lines.choice = 1, clickcell(6, 1); }, "lines 2.3"},
        {"a double click that begins so", [this] { lines.choice = 1, doubleclickcell(6, 1); }, "lines 2.3"},
        {"one that ends on a new cell", [this] { lines.choice = 1, doubleclickcell(3, 1); }, "lines 2.3"},
        {"Enter", [this] { press(lines, EnterKey); }, "lines 3.3"},
        {"an arrow after lost letters", [this] { type("48\r"), press(lines, UpKey); }, "lines 1.3"},
        {"a second Enter", [this] { type("48\r\r"); }, "lines 3.3"},
        {"the program moves", [this] { lines.moveto(3, 1); }, "lines 3.1"},
        {"or sets the focus there", [this] { lines.setfocus(); }, "lines 2.3"},
        {"the focus comes back", [this] { press(lines, F6Key), press(window.after, TabKey, WithShift); }, "lines 2.3"},
        {"the row is deleted", [this] { lines.deleterow(2); }, "lines 2.3"},
    };
    for (const auto &c : cases) {
        lines.reset();
        addrows(3);
        clickcell(2, 3);
        clickcell(2, 4);
        c.lead();
        // Some leads make clicked return 1, which holds a click back. It is set to 0 before the
        // next case, whose first clicks have to work.
        lines.choice = 0;
        idle();
        EXPECT_EQ(place(), c.place) << c.name;
        type("7");
        EXPECT_EQ(lines.gettext(), "7") << c.name;
    }
}

TEST_F(Clicks, ScrollNothing)
{
    addrows(40);
    const int height = lines.describe("grid.detail.height").toInt();
    // The last row that is drawn in full; a row cut off by the lower edge does not count.
    const int last = lines.describe("grid.lastrowonpage").toInt();
    int opened = 0;
    lines.onevent = [&](const QString &event) { opened += event == "doubleclicked"; };
    // Aims at the row that the lower edge cuts off. The click is given to the last whole row
    // instead, and since that is not the row under the mouse, no double click is reported.
    doubleclick(lines, cell(1, 3).x(), lines.height() - 20);
    EXPECT_EQ(lines.getrow(), last) << "the next one is not drawn: a key would scroll it, and the next click miss it";
    EXPECT_EQ(opened, 0) << "for the same reason";
    doubleclickcell(last, 3);
    EXPECT_EQ(opened, 1);

    // A notice that takes room below does not scroll back to a cell that a click is leaving.
    clickcell(last, 3);
    // Leaves an edit to be stored by the next click, so that itemchanged comes while the user is
    // on the way to row 2. The handler then makes the grid two rows lower and hides the cell being
    // left.
    type("7");
    lines.onevent = [&](const QString &event) {
        if (event == "itemchanged")
            lines.setheight(lines.height() - 2 * height);
    };
    clickcell(2, 3);
    lines.onevent = nullptr;
    EXPECT_EQ(bar().value(), 0) << "the next click is aimed already";

    // Nor to one that the user has scrolled away from.
    bar().setValue(20);
    idle();
    lines.setheight(lines.height() - 2 * height);
    idle();
    EXPECT_EQ(bar().value(), 20);

    // Nor do rows move when one at the end is deleted.
    lines.moveto(lines.rowcount() - 1, 3);
    // The current row is the last but one, and the grid is scrolled to its end, so deleting the
    // row leaves fewer rows than the scroll position needs.
    bar().setValue(bar().maximum());
    idle();
    const int end = bar().value();
    lines.deleterow(0);
    idle();
    // The position is kept with a gap below, as the rows would jump under the mouse otherwise.
    EXPECT_EQ(bar().value(), end);
    bar().setValue(end - 3);
    idle();
    // Scrolling up by three rows gives up the gap: the range of the bar then matches the rows
    // again, which are one fewer.
    EXPECT_EQ(bar().maximum(), end - 1) << "no room is left below after scrolling";
}

// Storing text at the first of two quick clicks may show a notice where the cell was.
TEST_F(Clicks, OfOneDoubleClickGoToTheSameCell)
{
    addrows(40);
    const int height = lines.describe("grid.detail.height").toInt();
    // Makes the totals two rows high, as much as the grid loses in the handler below, so that they
    // come to lie over the row clicked.
    lines.modify(QString("grid.summary.height=%1").arg(2 * height));
    clickcell(1, 3);
    type("8");
    lines.onevent = [&](const QString &event) {
        if (event == "itemchanged")
            lines.setheight(lines.height() - 2 * height); // puts the totals where the cell was
    };
    // The first click stores the 8 and shrinks the grid; the second falls on the totals at the
    // same point. Both have to count for row 4, and its price must be ready to be replaced by the
    // 7.
    doubleclickcell(4, 3);
    EXPECT_EQ(place(), "lines 4.3");
    type("7");
    // Removed before the Tab stores the 7, which would shrink the grid once more.
    lines.onevent = nullptr;
    type("\t");
    EXPECT_EQ(row(1) + row(4), "KH001 茶 8 5 bKH001 茶 7 5 b");
}

TEST_F(Clicks, ChooseADepotOrTheUserIsToldWhyNot)
{
    // Every case starts at b in row 1. The beginning of an entry is enough, so 6 chooses 6号仓,
    // stored as c. Text that begins no entry leaves b and is reported once, unless an arrow, Esc
    // or a correction replaces it first. Where told is left out, no message may appear.
    const struct {
        const char *name;
        std::function<void()> act;
        const char *depot;
        const char *told = "";
    } cases[] = {
        {"a beginning", [this] { type(lines, "6\t"); }, "c"},
        {"one after a click into the text", [this] { press(lines, EndKey), clickcell(1, 5), type("6\t"); }, "c"},
        {"one that is corrected", [this] { type(lines, "1\b6\t"); }, "c"},
        {"a barcode", [this] { type(lines, "6901234567892\t"); }, "b", "输入的内容不正确：6901234567892"},
        {"the same in an open list", [this] { press(lines, F4Key), type("6901234567892\t"); }, "b",
         "输入的内容不正确：6901234567892"},
        {"letters, and then an entry", [this] { type(lines, "ms1\t"), type("6\t"); }, "c", "输入的内容不正确：ms1"},
        {"and then a save", [this] { type(lines, "ms"), lines.accepttext(); }, "b", "输入的内容不正确：ms"},
        {"and then a click", [this] { type(lines, "ms"), clickcell(2, 1); }, "b", "输入的内容不正确：ms"},
        {"on another control", [this] { type(lines, "ms"), click(window.after); }, "b", "输入的内容不正确：ms"},
        {"and then an arrow", [this] { type(lines, "ms"), press(lines, F4Key), press(lines, DownKey), type("\t"); },
         "a"},
        {"and then Esc", [this] { type(lines, "ms"), type("\x1b\t"); }, "b"},
        {"a blank", [this] { type(lines, " \t"); }, "b"},
        {"nothing", [this] { type(lines, "\b\t"); }, "b"},
        {"an arrow, and a click elsewhere", [this] { press(lines, F4Key), press(lines, DownKey), clickcell(2, 1); },
         "c"},
        {"on another control", [this] { press(lines, F4Key), press(lines, DownKey), click(window.after); }, "c"},
        {"and a save", [this] { press(lines, F4Key), press(lines, DownKey), lines.accepttext(); }, "c"},
        {"and the key that has opened the list",
         [this] { press(lines, F4Key), press(lines, DownKey), press(lines, F4Key), type("\t"); }, "c"},
        {"and Esc", [this] { press(lines, F4Key), press(lines, DownKey), type("\x1b"), clickcell(2, 1); }, "b"},
        {"a beginning in an open list, and a click elsewhere",
         [this] { press(lines, F4Key), type("6"), clickcell(2, 1); }, "c"},
        {"an arrow moves on in it", [this] { press(lines, F4Key), type("1"), press(lines, DownKey), type("\t"); }, "b"},
    };
    for (const auto &c : cases) {
        lines.reset();
        addrows(2);
        clickcell(1, 5);
        QStringList told;
        // Collects the texts and answers with 1, so a case may cause none, one or several boxes;
        // joined with a bar, a second message would show up in the comparison.
        setmessageboxhook([&](const MessageBoxCall &call) { return told.append(call.text), 1; });
        c.act();
        // Put back before the checks, so that a box outside the case is unexpected again.
        setmessageboxhook(unexpectedbox);
        EXPECT_EQ(told.join('|'), c.told) << c.name;
        EXPECT_EQ(rows(lines, "depot").toStdString(), std::string(c.depot) + "\nb") << c.name;
    }
}

TEST_F(Clicks, ASpaceTicksEvenBetweenLetters)
{
    clickcell(1, 6); // the click ticks the cell, too
    // The click has made it 1 and the blank turns it to 0. The letters do nothing and do not keep
    // the blank from working.
    type("a b");
    EXPECT_EQ(rows(lines, "sel"), "0\nnull\nnull");
}

TEST_F(GridView, ComposedTextBelongsToTheCellItWasTypedIn)
{
    clickcell(1, 1);
    // Text that is shown as being composed but not yet committed. The grid does not count it as a
    // pending edit, and yet leaving the cell must store it.
    QInputMethodEvent composing("扳手", {});
    QApplication::sendEvent(QApplication::focusWidget(), &composing);
    EXPECT_FALSE(lines.ispending());
    clickcell(2, 1);
    EXPECT_EQ(::rows(lines, "product"), "扳手\n货2\n货3");
    // The new cell shows its own text: the composition has ended with the old cell and is not
    // carried along.
    EXPECT_EQ(lines.gettext(), "货2");
    QApplication::sendEvent(QApplication::focusWidget(), &composing);
    // Leaving the grid altogether must store the text just like a move to another cell.
    click(window.after);
    EXPECT_EQ(::rows(lines, "product"), "扳手\n扳手\n货3");
}

TEST_F(GridView, TheCandidatesOfAnInputMethodAppearAtTheCell)
{
    // The point of the window where the input item begins, from which an input method places its
    // candidates.
    const auto place = [] { return QGuiApplication::inputMethod()->inputItemTransform().map(QPoint()); };
    clickcell(1, 2);
    const QPoint clicked = place();
    window.after.setfocus();
    lines.setfocus();
    EXPECT_EQ(place(), clicked);

    for (int row = 0; row < 30; row++)
        lines.insertrow(0);
    idle();
    // Scrolls the current cell out of sight, so the place must differ from the one noted at first.
    static_cast<QAbstractScrollArea *>(lines.widget())->verticalScrollBar()->setValue(20);
    idle();
    EXPECT_NE(place(), clicked);
    // The object lives for this statement alone. Composing has to scroll the cell back into view,
    // which returns the candidates to the first place.
    InputMethod(InputMethod::OnCommit).compose("ni");
    idle();
    EXPECT_EQ(place(), clicked);
}

TEST_F(GridView, ComposedTextIsWrittenOnce)
{
    // The two kinds finish at different requests, and the grid may make both when a cell is left.
    // Whichever the method obeys, the text must arrive once: written twice it would read "nini".
    for (const auto finishes : {InputMethod::OnCommit, InputMethod::OnReset}) {
        InputMethod method(finishes);
        // Gives row 1 its first text back, so the second round cannot pass on what the first has
        // stored there.
        lines.setitem(1, 1, "货1");
        clickcell(1, 1);
        // Three compositions, ended by a click on another cell, a click on another control and a
        // call that stores without moving.
        method.compose("bei jing");
        clickcell(2, 1);
        method.compose("ni");
        click(window.after);
        clickcell(3, 1);
        method.compose("hao");
        lines.accepttext();
        EXPECT_EQ(::rows(lines, "product"), "bei jing\nni\nhao");
    }
}

TEST_F(GridView, PastedTextBecomesAValue)
{
    clickcell(1, 2);
    setclipboardtext("12.5\u200b\r\n"); // with an invisible character
    press(lines, 'V', 2);
    press(lines, TabKey);
    EXPECT_EQ(amounts(), "12.5\n20\n30");

    // Joiners hold the three signs together as one picture and have to survive. The invisible
    // marks around them, at the start and the end of the pasted text, are removed.
    const QString family = "👨\u200d👩\u200d👧";
    clickcell(1, 1);
    setclipboardtext("\ufeff" + family + "\u202c");
    press(lines, 'V', 2);
    press(lines, TabKey);
    EXPECT_EQ(lines.getitem(1, 1), family);

    clickcell(1, 1);
    // These are 21 characters for a column of 20. The value is refused, and the editor keeps the
    // whole text for the user to see.
    setclipboardtext("690123456789012345678\r\n"); // too long, and not to be cut
    press(lines, 'V', 2);
    const Answers refused{1};
    press(lines, TabKey);
    EXPECT_EQ(lines.gettext(), "690123456789012345678");
    // Drops the refused text, so that no further message comes when the window closes.
    lines.canceledit();
}

TEST_F(GridView, TypingReplacesANumberOnceItIsStored)
{
    clickcell(1, 2);
    type("12");
    lines.accepttext(); // as a save does, after which the user types on
    // After storing, the cell still has the focus and shows the 12. The next key must replace it:
    // 3 is expected, not 123.
    type("3\t");
    EXPECT_EQ(amounts(), "3\n20\n30");
}

// Users wake the screen with the space bar.
TEST_F(GridView, ASpaceReplacesNoNumber)
{
    clickcell(1, 2);
    // A blank alone must not wipe out the number, so leaving the cell stores nothing new.
    type(" \t");
    EXPECT_EQ(amounts(), "10\n20\n30");

    clickcell(1, 2);
    const Answers refused{1};
    // Inside a number the blank is kept, so the text is refused as it stands and not stored as 12.
    type("1 2\t"); // like a label read by a scanner
    EXPECT_EQ(lines.gettext(), "1 2");
    lines.canceledit();
}

// A warning appears at every cell, and the user has typed on before seeing it.
TEST_F(GridView, TypingGoesOnAfterAMessageBox)
{
    // Two values are typed in each of the three rows, and each one stored raises a box: six in
    // all.
    int boxes = 0;
    setmessageboxhook([&](const MessageBoxCall &) { return boxes++, 1; });
    lines.onevent = [this](const QString &event) {
        post(&lines, [] {}); // so that the program falls behind
        if (event == "itemchanged")
            messagebox("", "库存已经低于库存下限");
    };
    clickcell(1, 1);
    typeahead(lines, "a\t1\t\t\tb\t2\t\t\tc\t3\t");
    // Waits until the six boxes have come, but for no more than 200 rounds, so a lost box fails
    // the check below instead of hanging the test.
    for (int round = 0; boxes < 6 && round < 200; ++round)
        idle();
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(::rows(lines, "product amount"), "a 1\nb 2\nc 3");
    EXPECT_EQ(boxes, 6);
}

// A handler may do anything to the grid while the user types, chooses or drags.
TEST_F(GridView, OutlivesWhatHandlersDoToIt)
{
    // What a handler may do in the middle of an event. Each deed is combined with each event of
    // the loop below, on a window of its own.
    const struct {
        const char *name;
        void (*act)(Document &);
    } deeds[] = {
        {"close", [](Document &document) { closewindow(&document); }},
        {"delete", [](Document &document) { document.lines.deleterow(0); }},
        {"empty", [](Document &document) { document.lines.reset(); }},
        {"recreate", [](Document &document) { document.lines.setdataobject(""); }},
        {"box", [](Document &) { messagebox("", "?"); }},
        {"leave", [](Document &document) { document.after.setfocus(); }},
    };
    for (const QString event :
         {"editchanged", "itemchanged", "rowfocuschanged", "itemfocuschanged", "dwndropdown", "clicked", "dragdrop"})
        for (const auto &[name, act] : deeds) {
            SCOPED_TRACE(event.toStdString() + ' ' + name);
            setmessageboxhook([](const MessageBoxCall &) { return 1; });
            // The pointer turns null when the window is deleted, which the deed "close" brings
            // about halfway and closewindow() at the end.
            const QPointer<Document> document = new Document;
            openwindow(*document);
            idle();
            // act is copied under its own name because it is part of a structured binding, which
            // older rules of the language do not allow a lambda to capture directly. Starting a
            // drag at each click is what lets the dragdrop event occur.
            document->lines.onevent = [&, act = act](const QString &happening) {
                if (happening == "clicked")
                    document->lines.drag();
                if (happening == event)
                    act(*document);
            };
            // Asked before each step, since any step may have set off the deed that closes the
            // window. The steps go on for as long as it exists, also on a grid that has been
            // emptied or has lost its definition.
            const auto alive = [&] { return !isinvalid(document); };
            if (alive())
                click(document->lines, 300, 150);
            if (alive())
                type(document->lines, "x\t5\t \t");
            if (alive())
                press(document->lines, F4Key);
            if (alive())
                press(document->lines, DownKey);
            if (alive())
                press(document->lines, EnterKey);
            if (alive())
                drag(document->lines, {300, 150}, {300, 250});
            if (alive())
                closewindow(document);
            idle();
            // The window must be gone in the end whatever the handler did; a document that is
            // still there would mean that a deed has kept it from closing.
            EXPECT_FALSE(document);
            setmessageboxhook(unexpectedbox);
        }
}
