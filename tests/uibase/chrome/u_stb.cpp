/*
 * Tests the status bar: its cells and their texts, clicks, scrolling captions and embedded
 * objects. Bar sets its cell count and texts in its constructor and records the clicks that cells
 * pass to pfc_cell_click(). Texts belong to the bar rather than to the cells, so they survive when
 * the number of cells falls and rises again. An object opened in a cell lives only as long as that
 * cell.
 */
#include "uibase/chrome/u_stb.h"

#include "platform/value/units.h"
#include "tests/uibase/chrome/place.h"
#include "uibase/chrome/u_progressbar.h"

#include <QAbstractEventDispatcher>

namespace
{
struct Bar : u_stb {
    Bar(ControlOwner *owner, const Design &design) : u_stb(owner, design)
    {
        ii_itemcount = 4;
        is_itemtext = "a#b";
        // The cells do not exist yet, so the text is only kept for later and the answer is 2
        // instead of 1.
        early = of_settext(4, "d");
    }
    int pfc_cell_click(int index, int style) override { return clicks.append(index * 10 + style), 0; }

    QString shown() const
    {
        QStringList texts;
        for (int index = 1; index <= of_getitemcount(); ++index)
            texts.append(of_gettext(index));
        return texts.join('|');
    }
    // The room right of the last cell. It must stay the same after every step, which shows that
    // the cells still fill the bar.
    int gap() const { return width() - of_getcell(ii_itemcount)->x() - of_getcell(ii_itemcount)->width(); }

    int early = 0;
    QList<int> clicks;
};

class StatusBar : public OnWindow
{
protected:
    // The bar is a member and so already placed here; idle() lets its pending events run before a
    // test looks at the cells.
    StatusBar() { idle(); }
    Bar &bar = place<Bar>({.width = 3600});
};
}

TEST_F(StatusBar, RestoresTheTextsOfCellsThatComeBack)
{
    EXPECT_EQ(bar.early, 2);
    EXPECT_EQ(bar.shown(), "a|b||d");
    const int grip = bar.gap();
    // of_getalltext() keeps the texts of removed cells and cuts empty ones at the end. Texts
    // beyond the fourth cell are dropped, and a count of 0 is refused. of_clear() leaves one cell
    // but all the texts.
    const struct {
        std::function<int()> step;
        int answer;
        QString shown, all;
    } steps[] = {
        {[&] { return bar.of_setitemcount(2); }, 2, "a|b", "a#b##d"},
        {[&] { return bar.of_setitemcount(4); }, 4, "a|b||d", "a#b##d"},
        {[&] { return bar.of_settext(4, ""); }, 1, "a|b||", "a#b"},
        {[&] { return bar.of_settext(5, "e"); }, -1, "a|b||", "a#b"},
        {[&] { return bar.of_setitemcount(0); }, -1, "a|b||", "a#b"},
        {[&] { return bar.of_setalltext("1#2#3#4#5"); }, 1, "1|2|3|4", "1#2#3#4"},
        {[&] { return bar.of_setalltext("x#y"); }, 1, "x|y||", "x#y"},
        {[&] { return bar.of_setwidth(3000); }, 1, "x|y||", "x#y"},
        {[&] { return bar.of_clear(); }, 1, "x", "x#y"},
    };
    for (const auto &s : steps) {
        EXPECT_EQ(s.step(), s.answer) << &s - steps;
        EXPECT_EQ(bar.shown(), s.shown) << &s - steps;
        EXPECT_EQ(bar.of_getalltext(), s.all) << &s - steps;
        EXPECT_EQ(bar.gap(), grip) << &s - steps;
    }
    EXPECT_EQ(window.controls().size(), 2) << "the bar and one cell";
}

TEST_F(StatusBar, ReportsClicksOnThePictureOfACell)
{
    u_stb_cell &cell = *bar.of_getcell(2);
    cell.of_set_bmp("pic\\16\\book.bmp");
    cell.of_set_cell_style(u_stb_cell::csbmp);
    cell.of_setwidth(700);
    EXPECT_GT(cell.st_caption.x(), cell.p_bmp.x() + cell.p_bmp.width());
    // Only the click on the picture counts, so the list holds a single 22: cell 2, style 2.
    click(cell.st_caption);
    click(cell.p_bmp);
    EXPECT_EQ(bar.clicks, QList{22});
}

TEST_F(StatusBar, LetsACellHandleItsOwnClick)
{
    struct Cell : u_stb_cell {
        using u_stb_cell::u_stb_cell;
        int clicked() override { return ++clicks; }
        int clicks = 0;
    };
    auto &cell = place<Cell>({.y = 200, .width = 700});
    click(cell, 5, 4);
    // Releasing outside the cell makes no click, and neither does a click on the caption, so the
    // count stays at 1.
    drag(cell, {5, 4}, {5, 200});
    click(cell.st_caption);
    EXPECT_EQ(cell.clicks, 1);
}

TEST_F(StatusBar, ScrollsALongCaptionToItsEnd)
{
    u_stb_cell &cell = *bar.of_getcell(1);
    bar.of_settext(1, QString(30, u'长'));
    const int home = cell.st_caption.x(),
              length = cell.st_caption.widget()->fontMetrics().horizontalAdvance(bar.of_gettext(1));
    int ticks = 0;
    // The cap of 1000 ends the loop if the caption never comes round.
    for (; cell.st_caption.x() <= home && ticks < 1000; ++ticks)
        cell.timer();
    // Each tick moves the caption one pixel to the left. After the pixels of home plus its length
    // it is wholly out of sight, and one tick more puts it at the right edge.
    EXPECT_EQ(ticks, unittoxpix(home) + length + 1);
    EXPECT_EQ(cell.st_caption.x(), cell.width());

    const auto running = [&cell] { return !QAbstractEventDispatcher::instance()->registeredTimers(&cell).isEmpty(); };
    QString states;
    // of_pausemove() stops a running caption and resumes a paused one, but does nothing before the
    // first start. of_beginmove() leaves a paused caption paused, hence the two dashes in the
    // middle.
    for (auto step : {&u_stb_cell::of_pausemove, &u_stb_cell::of_beginmove, &u_stb_cell::of_pausemove,
                      &u_stb_cell::of_beginmove, &u_stb_cell::of_pausemove, &u_stb_cell::of_stopmove}) {
        (cell.*step)();
        states += running() ? '>' : '-';
    }
    EXPECT_EQ(states, "->-->-");
    EXPECT_EQ(cell.st_caption.x(), home);

    cell.of_beginmove();
    // QPointer becomes null when the cell is destroyed, here while its timer is still running.
    const QPointer<u_stb_cell> left = &cell;
    window.closeuserobject(&bar);
    idle();
    EXPECT_FALSE(left) << "the cell outlives its bar";
}

TEST_F(StatusBar, HoldsOneObjectInACell)
{
    registerclass<u_progressbar>("u_progressbar");
    EXPECT_EQ(bar.of_closeobject(4), -1);
    EXPECT_EQ(bar.of_openobject("u_nothing", 4), -1);
    EXPECT_EQ(bar.of_openobject<u_progressbar>(5), -1);
    EXPECT_EQ(bar.of_openobject<u_progressbar>(4), 1);
    const QPointer<Control> first = bar.of_getcell(4)->of_getobject();
    // Opening a second object in the same cell closes the first.
    EXPECT_EQ(bar.of_openobject<u_progressbar>(4), 1);
    EXPECT_TRUE(isinvalid(first));
    const QPointer<Control> second = bar.of_getcell(4)->of_getobject();
    EXPECT_TRUE(second->widget()->isVisible() && bar.widget()->isAncestorOf(second->widget()));
    bar.of_setitemcount(3);
    EXPECT_TRUE(isinvalid(second));
}
