// The edit with a button, buttons for the commands of a menu, and the text that follows the mouse.

#include "tests/uibase/chrome/place.h"
#include "uiextend/u_custom_sle_elipsis.h"
#include "uiextend/u_custom_st_mouseinout.h"
#include "uiextend/u_m_custom.h"

namespace
{
struct Edit : u_custom_sle_elipsis {
    using u_custom_sle_elipsis::u_custom_sle_elipsis;
    int pfc_elipsis_click() override { return ++clicks; }
    int clicks = 0;
};

struct Command : MenuItem {
    using MenuItem::MenuItem;
    int clicked() override { return ++runs; }
    int runs = 0;
};

// Logs > and < and then calls the base, which does the change of colour that the test looks at.
struct Hover : u_custom_st_mouseinout {
    using u_custom_st_mouseinout::u_custom_st_mouseinout;
    int mousein() override { return events += '>', u_custom_st_mouseinout::mousein(); }
    int mouseout() override { return events += '<', u_custom_st_mouseinout::mouseout(); }
    QString events;
};

using EditWithButton = OnWindow;
using LinkedButtons = OnWindow;
using HoverText = OnWindow;
}

TEST_F(EditWithButton, KeepsItsButtonAtTheEndAndItsTextBeforeIt)
{
    auto &edit = place<Edit>({.y = 40, .width = 400, .text = ""});
    // The button was placed for a width of 400 and has to follow the new end of the edit.
    edit.setwidth(800);
    const QPointer<Control> button = edit.uo_elipsis_btn.data();
    const QRect inside = button->widget()->geometry();
    EXPECT_TRUE(edit.widget()->rect().contains(inside));
    EXPECT_LE(edit.widget()->rect().right() - inside.right(), 4);

    // Forty digits are more than fit. The edit has to stop taking them before the text reaches the
    // button, but with less than 20 pixels left over.
    type(edit, QString(40, '8'));
    const int length = edit.widget()->fontMetrics().horizontalAdvance(edit.text());
    EXPECT_LT(length, inside.left());
    EXPECT_GT(length, inside.left() - 20);

    click(*button);
    // A press that is released outside the button is no click, and neither are the keys typed
    // after it, so the count stays at 1.
    drag(*button, {20, 20}, {-200, 20});
    type("\t \r");
    EXPECT_EQ(edit.clicks, 1);

    // Closing the edit has to take its button along, or the window would still list a control.
    window.closeuserobject(&edit);
    EXPECT_TRUE(window.controls().isEmpty());
}

TEST_F(LinkedButtons, RunAndFollowTheirCommand)
{
    auto menu = std::make_unique<u_m_custom>();
    auto *group = new MenuItem({.name = "m_file"});
    auto *save = new Command({.name = "m_save"});
    group->additem(new MenuItem({.name = "m_open"}));
    menu->additem(group);
    menu->additem(save); // after a group
    auto &first = place<u_custom_cb_link_menu>(), &second = place<u_custom_cb_link_menu>({.x = 300});
    EXPECT_FALSE(menu->of_registercmd(nullptr, "m_save"));
    // The name is found regardless of case.
    menu->of_registercmd(&first, "M_Save");
    // An empty name does not keep the button from being linked by the next call.
    menu->of_registercmd(&second, "");
    menu->of_registercmd(&second, "m_save");
    click(first);
    click(second);
    EXPECT_EQ(save->runs, 2);

    EXPECT_FALSE(menu->of_setenabled("m_file", false));
    // Disabling through one button disables the command and the other button linked to it. The
    // button used stays enabled itself, but its click no longer runs the command.
    second.of_setenabled(false);
    EXPECT_FALSE(save->enabled() || first.enabled());
    EXPECT_TRUE(second.enabled());
    click(second);
    EXPECT_EQ(save->runs, 2);

    window.closeuserobject(&first);
    idle();
    // One of the two linked buttons is gone, and the call has to cope with that; it answers false.
    EXPECT_FALSE(menu->of_setenabled("m_save", true));
    // The menu goes before its button. The click then finds no command, and of_setenabled, which
    // left the button enabled while it was linked, now disables the button itself.
    menu.reset();
    click(second);
    second.of_setenabled(false);
    EXPECT_FALSE(second.enabled());
}

TEST_F(HoverText, RaisesEachEventOnceAndEndsWhenDisabled)
{
    auto &text = place<Hover>({.x = 500, .y = 500, .text = "帮助", .textcolor = 255});
    text.mouseenter();
    text.mousemove(0, 10, 10);
    EXPECT_EQ(text.textcolor(), 16777215);
    // The point at x = -5 is outside, so this move already ends the hover and the mouseleave after
    // it adds nothing.
    text.mousemove(1, -5, 10);
    text.mouseleave();
    text.mouseenter();
    // Disabling under the mouse raises the second < and brings back colour 255; entering and
    // moving afterwards raise nothing.
    text.setenabled(false);
    text.mouseenter();
    text.mousemove(0, 10, 10);
    EXPECT_EQ(text.events, "><><");
    EXPECT_EQ(text.textcolor(), 255);
}
