/*
 * Tests the toolbar and its buttons in a window of four buttons. of_register() sorts the buttons
 * into groups, and of_arrange() places them and gives up gaps and captions when the window is
 * narrow; Form::shown() writes the result as text. The other tests send mouse events to single
 * buttons and check clicks, colours and tooltips.
 */
#include "uibase/chrome/u_tb.h"

#include "platform/ui/lifecycle.h"
#include "tests/user.h"

#include <QToolTip>
#include <QWindow>

namespace
{
struct Button : u_tbbr {
    Button(ControlOwner *owner, const QString &caption) :
        u_tbbr(owner, {.text = caption, .picturename = "pic\\32\\save.bmp"})
    {
    }
    int clicked() override { return ++clicks; }
    int clicks = 0;
};

struct Form : Window {
    Form() : Window({.width = 2000, .height = 800, .windowtype = WindowType::Popup})
    {
        // The number decides the group, not the order of the calls: 3, 1, 2 still puts the exit
        // button last. uo_new joins the group of uo_save, in front of it.
        uo_toolbar.of_register(uo_exit, 3);
        uo_toolbar.of_register(uo_save, 1);
        uo_toolbar.of_register(uo_check, 2);
        uo_toolbar.of_registerbefore(uo_new, uo_save);
    }

    // The captions from left to right, "*" for a hidden one, and " | " where a group begins.
    QString shown() const
    {
        QString text;
        int end = 0;
        for (const u_tbb *button : uo_toolbar.of_getbuttons()) {
            if (!button->visible())
                continue;
            // A gap of more than 20 units starts a group, a smaller one parts neighbours, and none
            // at all is reported as an overlap.
            text += !end ? "" : button->x() - end > 20 ? " | " : button->x() > end ? " " : " overlaps ";
            text += button->ii_style == u_tbb::ici_righttext ? button->is_text : "*";
            end = button->x() + button->width();
        }
        return text;
    }

    u_tb uo_toolbar{this};
    Button uo_save{this, "保存"}, uo_new{this, "新单"}, uo_check{this, "自动核对"}, uo_exit{this, "退出"};
};

class Toolbar : public testing::Test
{
protected:
    Toolbar()
    {
        openwindow(form);
        idle();
    }
    ~Toolbar() override { Lifecycle::deleteall(); }

    Form &form = *new Form;
};
}

TEST_F(Toolbar, LaysItsButtonsSideBySideInGroups)
{
    EXPECT_EQ(form.shown(), "新单 保存 | 自动核对 | 退出");
    EXPECT_GT(form.uo_check.width(), form.uo_save.width());

    form.uo_check.setvisible(false);
    // is_text is a plain field, so the button has to be refreshed and the bar arranged again after
    // the change.
    form.uo_save.is_text = "确定";
    form.uo_save.of_refresh();
    form.uo_toolbar.of_arrange();
    EXPECT_EQ(form.shown(), "新单 确定 | 退出");

    // Being 20 units short must cost no caption: the exit button keeps its text and still ends
    // inside the window.
    form.setsize(form.uo_toolbar.of_arrange() - 20, 800); // the gaps shrink first
    idle();
    EXPECT_EQ(form.uo_exit.ii_style, u_tbb::ici_righttext);
    EXPECT_LE(form.uo_exit.x() + form.uo_exit.width(), form.width());
    // At 700 units the captions go but the group gap stays, and they return once there is room.
    form.setsize(700, 800);
    idle();
    EXPECT_EQ(form.shown(), "* * | *");
    form.setsize(2000, 800);
    idle();
    EXPECT_EQ(form.shown(), "新单 确定 | 退出");
}

TEST_F(Toolbar, ButtonsAreClickedByPressAndReleaseOnThem)
{
    click(form.uo_save);
    EXPECT_EQ(form.uo_save.clicks, 1);

    const int outside = form.uo_save.width() + 1;
    form.uo_save.mousedown(1, 10, 10);
    form.uo_save.mouseup(0, outside, 10);
    // A click may arrive late, so idle() comes before the count is checked.
    idle();
    form.uo_save.mouseup(0, 10, 10); // the previous press is forgotten
    idle();
    EXPECT_EQ(form.uo_save.clicks, 1);

    form.uo_save.mousedown(1, 10, 10);
    // Disabling forgets the press, so the release after enabling again is no click.
    form.uo_save.setenabled(false);
    form.uo_save.setenabled(true);
    form.uo_save.mouseup(0, 10, 10);
    idle();
    form.uo_save.setenabled(false);
    click(form.uo_save);
    EXPECT_EQ(form.uo_save.clicks, 1);

    doubleclick(form.uo_check, 100, 50);
    EXPECT_EQ(form.uo_check.clicks, 1) << "a double click prints one copy, deletes one line";
    // With repeats on, both presses of a double click count: 1 + 2 = 3.
    form.uo_check.i_b_repeats = true;
    doubleclick(form.uo_check, 100, 50);
    EXPECT_EQ(form.uo_check.clicks, 3);
}

TEST_F(Toolbar, ButtonsShowTheirHoverColourAndAnyHiddenCaption)
{
    u_tbb &button = form.uo_save;
    const auto ground = [&button] { return button.widget()->grab().toImage().pixelColor(4, 4); };
    // Calls the timer by hand instead of waiting for the tooltip's delay.
    const auto tip = [&button] { return button.timer(), QToolTip::text(); };
    // 255 is red, the colour that ground() looks for.
    button.i_l_mouseover_color = 255;
    button.is_tiptext = "写入";
    button.mouseenter();
    EXPECT_EQ(ground(), Qt::red);
    EXPECT_EQ(tip(), "写入");
    const auto catchesclicks = [](const QWindow *window) {
        return window->type() == Qt::ToolTip && !(window->flags() & Qt::WindowTransparentForInput);
    };
    EXPECT_TRUE(std::ranges::none_of(QGuiApplication::allWindows(), catchesclicks))
        << "a tooltip takes clicks meant for what it covers";
    // Without a visible caption the tooltip puts it in front of its own text.
    button.ii_style = u_tbb::ici_nonetext;
    EXPECT_EQ(tip(), "保存:写入");
    button.of_setenabled(false);
    EXPECT_NE(ground(), Qt::red);

    button.picwidth = 16;
    button.of_setenabled(true);
    // Enabling the button again does not bring back the hover colour that disabling removed.
    EXPECT_NE(ground(), Qt::red);
    // With no caption the button is only as wide as its picture.
    EXPECT_EQ(button.widget()->width(), 16);
}
