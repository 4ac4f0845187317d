// The progress bar, the scroll bars, the transparent picture, and the plain lists and texts.

#include "platform/ui/theme.h"
#include "platform/value/units.h"
#include "tests/uibase/chrome/place.h"
#include "uibase/chrome/u_custom_p.h"
#include "uibase/chrome/u_progressbar.h"
#include "uibase/chrome/wrappers.h"

#include <QComboBox>
#include <QTemporaryDir>

using PlainLists = OnWindow;
using PlainTexts = OnWindow;
using ProgressBar = OnWindow;
using ScrollBars = OnWindow;
using TransparentPicture = OnWindow;

TEST_F(ProgressBar, ShowsTheShareOfItsRange)
{
    auto &bar = place<u_progressbar>({.width = 914}); // 200 pixels
    bar.setmin(10);
    bar.setmax(60);
    // pixels is the first column after the filled part: 35 lies half way from 10 to 60, so of 200
    // columns number 99 has the accent colour and number 100 has not. -3 and 250 are held to the
    // ends of the range. 59.9 makes 99.8 percent, which is cut to 99 and not rounded up.
    const struct {
        Decimal value;
        QString text;
        int pixels;
    } cases[] = {{35, "50%", 100}, {-3, "0%", 1}, {250, "100%", 199}, {*Decimal::fromtext(u"59.9"), "99%", 199}};
    for (const auto &c : cases) {
        EXPECT_EQ(bar.setvalue(c.value), 1);
        EXPECT_EQ(bar.text(), c.text);
        // With pixels at 1 nothing is filled, so even column 0 must lack the accent colour.
        EXPECT_EQ(colourat(bar, c.pixels - 1, 1) == theme::accent, c.pixels > 1) << c.pixels;
        EXPECT_NE(colourat(bar, c.pixels, 1), theme::accent) << c.pixels;
    }
    bar.setvalue(35);
    bar.increase(5);
    EXPECT_EQ(bar.text(), "60%");
    EXPECT_EQ(bar.getvalue(), Decimal(40));

    // Minimum and maximum are now both 60, and an empty range makes setvalue() answer -2. A
    // negative maximum answers 0 and is stored as 0.
    EXPECT_EQ(bar.setmin(60), 1);
    EXPECT_EQ(bar.setvalue(60), -2);
    EXPECT_EQ(bar.setmax(-5), 0);
    EXPECT_EQ(bar.increase(1), -2);
    EXPECT_EQ(bar.getmax(), Decimal(0));
    EXPECT_EQ(colourat(bar, 5, 1), theme::base);
}

TEST_F(ScrollBars, StepOnceAndOnlyWhereTheClassSaysSo)
{
    auto &level = place<u_hsb>();
    level.oi_lineincrease = 3;
    level.oi_pageincrease = 45;
    const int end = level.width() - 15;
    // The arrows at both ends step by 3, the track beside the thumb by 45: 0 stays 0, then 3, 48,
    // 45, 90 and back to 45. Each row starts from the position the previous one left.
    const struct {
        int x, position;
    } clicks[] = {{15, 0}, {end, 3}, {end - 100, 48}, {15, 45}, {end - 100, 90}, {100, 45}};
    for (const auto &c : clicks) {
        click(level, c.x);
        EXPECT_EQ(level.position(), c.position);
    }

    auto &upright = place<u_vsb>({.y = 100});
    // No step is set for this bar, so its arrow moves nothing, while dragging the thumb still
    // works.
    click(upright, -1, upright.height() - 15);
    EXPECT_EQ(upright.position(), 0);
    drag(upright, {40, 120}, {40, 800});
    EXPECT_GT(upright.position(), 30);
}

TEST_F(TransparentPicture, PaintsOverWhatLooksLikeItsCorner)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("spot.bmp");
    QImage spot(4, 4, QImage::Format_RGB32);
    spot.fill(Qt::magenta);
    spot.setPixelColor(2, 2, Qt::green);
    ASSERT_TRUE(spot.save(file));

    auto &picture = place<u_ex_p>({.picturename = file});
    // A colour of -1 leaves the ground as it is, and 255 is red. The third row names no red
    // itself: it keeps that of the second, so the order of the rows matters. Colour 0 with the
    // button face takes the theme's surface.
    const struct {
        int colour;
        bool btnface;
        QColor ground;
    } cases[] = {{-1, false, Qt::magenta}, {255, true, Qt::red}, {0, false, Qt::red}, {0, true, theme::surface}};
    for (const auto &c : cases) {
        picture.i_l_transparentcolor = c.colour;
        picture.i_b_transparent_btnface = c.btnface;
        picture.of_setbmp(file);
        EXPECT_EQ(colourat(picture, 3, 3), c.ground) << &c - cases;
        EXPECT_EQ(colourat(picture, 2, 2), Qt::green);
    }
}

TEST_F(PlainLists, ReportAClickOnlyWherePressAndReleaseMeet)
{
    struct List : u_lv {
        using u_lv::u_lv;
        int clicked(int index) override { return clicks.append(index), 0; }
        QList<int> clicks;
    };
    auto &list = place<List>();
    list.setview(ListView::SmallIcon);
    list.additem("饮料", 1);
    list.additem("食品", 7); // no such picture
    // itemrect() is in pixels, while the mouse helpers take units.
    const auto on = [&list](int index) { return QPoint(100, ypixtounit(list.itemrect(index).center().y())); };
    // Pressing on item 1 selects it, but releasing on item 2 makes this no click. The right button
    // neither clicks nor selects.
    drag(list, on(1), on(2));
    click(list, on(2).x(), on(2).y(), Qt::RightButton);
    EXPECT_EQ(list.selectedindex(), 1);
    click(list, on(2).x(), on(2).y());
    // A click below the items reports index 0.
    click(list, -1, list.height() - 20);
    EXPECT_EQ(list.clicks, (QList{2, 0}));
    EXPECT_EQ(list.selectitem(3), -1);
    EXPECT_EQ(list.selectedindex(), 2);
}

TEST_F(PlainLists, GiveAnEntryItsPictureOrNone)
{
    auto &list = place<u_ddplb>();
    for (const int picture : {0, 1, 2}) {
        const int entry = list.additem("饮料", picture);
        // Entries count from 1 in the list and from 0 in Qt. Of the three numbers only 1 names a
        // picture.
        EXPECT_EQ(static_cast<QComboBox *>(list.widget())->itemIcon(entry - 1).isNull(), picture != 1) << picture;
    }
}

TEST_F(PlainTexts, KeepEnterAndMarkupAsTextAndLetTabMoveOn)
{
    auto &plain = place<u_mle>();
    auto &rich = place<u_rte>({.x = 1400, .taborder = 20, .text = "<b>"});
    EXPECT_EQ(rich.text(), "<b>");
    rich.settext("");
    // The first tab goes on to the rich text, the second comes back round to the plain one, and
    // neither is kept as text.
    type(plain, "a\rb\tc\rd\t");
    EXPECT_EQ(plain.text().remove('\r'), "a\nb");
    EXPECT_EQ(rich.text(), "c\nd");
    EXPECT_TRUE(plain.widget()->hasFocus());
}
