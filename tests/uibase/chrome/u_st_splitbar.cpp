/*
 * Drags a split bar between two texts and checks how it shares the width between them. The bar
 * moves its neighbours only after of_register() has told it which object lies on which side. The
 * tests call the mouse methods directly, without a real pointer, and also cover the limits,
 * colours and pointers of the bar.
 */
#include "uibase/chrome/u_st_splitbar.h"

#include "platform/controls/label.h"
#include "platform/ui/lifecycle.h"
#include "tests/user.h"

namespace
{
struct Form : Window {
    Form() : Window({.width = 1000, .height = 800, .windowtype = WindowType::Popup}) { }

    // The three touch: left ends at 10 + 300 = 310, the bar at 316 and right at 716. The expected
    // places follow from these numbers.
    StaticText left{this, {.x = 10, .y = 0, .width = 300, .height = 500}};
    u_st_splitbar bar{this, {.x = 310, .y = 0, .width = 6, .height = 500}};
    StaticText right{this, {.x = 316, .y = 0, .width = 400, .height = 500}};
};

void drag(u_st_splitbar &bar, int x)
{
    bar.mousedown(1, 0, 0);
    bar.mousemove(1, 2, 0);
    // Mouse positions count from the bar's own edge, so bar.x() is read only now, after the first
    // move may have shifted it.
    bar.mousemove(1, x - bar.x(), 0);
    bar.mouseup(0, 0, 0);
}
}

TEST(Splitter, SharesTheSpaceBetweenItsSides)
{
    // At 400, left gets 400 - 10 = 390 and right 716 - 406 = 310. Each side keeps at least 20
    // units, so the bar stops at 10 + 20 = 30 and at 716 - 20 - 6 = 690.
    const struct {
        int to;
        QString places;
    } cases[] = {
        {400, "bar 400, left 10+390, right 406+310"},
        {5, "bar 30, left 10+20, right 36+680"},
        {800, "bar 690, left 10+680, right 696+20"},
    };
    for (const auto &c : cases) {
        auto &form = *new Form;
        openwindow(form);
        drag(form.bar, c.to);
        EXPECT_EQ(form.bar.x(), 310) << "moved although nothing is registered";

        EXPECT_EQ(form.bar.of_register(&form.left, u_st_splitbar::above), -1);
        EXPECT_EQ(form.bar.of_register(&form.left, u_st_splitbar::left), 1);
        // An object can be registered once only, even for another side.
        EXPECT_EQ(form.bar.of_register(&form.left, u_st_splitbar::right), -1);
        EXPECT_EQ(form.bar.of_register(&form.right, u_st_splitbar::right), 1);
        drag(form.bar, c.to);
        EXPECT_EQ(QString("bar %1, left %2+%3, right %4+%5")
                      .arg(form.bar.x())
                      .arg(form.left.x())
                      .arg(form.left.width())
                      .arg(form.right.x())
                      .arg(form.right.width()),
                  c.places);
        Lifecycle::deleteall();
    }
}

TEST(Splitter, HidesWhereItIsNotSupported)
{
    struct Unwanted : u_st_splitbar {
        using u_st_splitbar::u_st_splitbar;
        bool of_issupported() const override { return false; }
    };
    auto &form = *new Form;
    auto &bar = *new Unwanted(&form);
    openwindow(form);
    EXPECT_FALSE(bar.visible());
    EXPECT_EQ(bar.of_register(&form.left, u_st_splitbar::above), -1);
    Lifecycle::deleteall();
}

TEST(Splitter, KeepsToItsSettings)
{
    auto &form = *new Form;
    openwindow(form);
    u_st_splitbar &bar = form.bar;
    bar.of_register(&form.left, u_st_splitbar::left);
    EXPECT_EQ(bar.of_getextremepoint(u_st_splitbar::rightmost), -1);
    bar.of_register(&form.right, u_st_splitbar::right);
    EXPECT_EQ(bar.of_setminobjectsize(100), 1);
    EXPECT_EQ(bar.of_setminobjectsize(-5), -1);
    QList<int> limits;
    for (int kind = 0; kind <= 5; ++kind)
        limits.append(bar.of_getextremepoint(kind));
    // With a minimum of 100 the bar can go from 10 + 100 = 110 to 716 - 100 - 6 = 610, and
    // vertically from 100 to 500 - 100 - 6 = 394. Kinds outside 1 to 4 answer -1.
    EXPECT_EQ(limits, QList({-1, 110, 610, 100, 394, -1}));

    bar.of_setbarcolor(0);
    bar.of_setbarmovecolor(255);
    bar.mousemove(1, -500, 0);
    EXPECT_EQ(bar.backcolor(), 255);
    bar.mouseup(0, 0, 0);
    EXPECT_EQ(bar.backcolor(), 0);
    EXPECT_EQ(form.left.width(), 100);

    // Two sides of 400 and the bar need 806 units but have 706, so the bar stays at 110.
    bar.of_setminobjectsize(400); // more than both can have
    drag(bar, 300);
    EXPECT_EQ(bar.x(), 110);

    // The bar is upright and so keeps its vertical pointer: the horizontal one is stored without
    // showing, the blank one refused.
    EXPECT_EQ(bar.of_sethorizontalpointer("Cross!"), 1);
    EXPECT_EQ(bar.of_setverticalpointer(" "), -1);
    EXPECT_EQ(bar.pointer(), "SizeWE!");
    Lifecycle::deleteall();
}
