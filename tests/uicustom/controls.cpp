/*
 * Tests small input controls on a real window: how they move with the edge they are anchored to,
 * and how Enter and the arrow keys pass the focus between them. The fixture opens one Form with a
 * row of controls, and the order in which Form declares them is the order the focus follows.
 */
#include "platform/ui/lifecycle.h"
#include "tests/user.h"
#include "uicustom/u_custom_cb.h"
#include "uicustom/u_custom_cbx.h"
#include "uicustom/u_custom_ddlb.h"
#include "uicustom/u_custom_sle.h"
#include "uicustom/u_custom_st.h"

namespace
{
// Controls side by side at the lower edge.
struct Form : Window {
    Form() : Window({.width = 2400, .height = 800, .windowtype = WindowType::Popup})
    {
        for (Control *control : controls()) {
            // The cast to a reference throws for a control without anchor_edges, so a control
            // added to Form must derive from it.
            auto &edges = dynamic_cast<anchor_edges &>(*control);
            edges.aktop = false;
            edges.akbottom = true;
        }
    }
    u_custom_st st_1{this, {.x = 10, .y = 700, .text = "从："}};
    u_custom_sle sle_1{this, {.x = 300, .y = 704, .width = 400}}, sle_2{this, {.x = 710, .y = 704, .text = "XSD"}};
    u_custom_ddlb ddlb_1{this, {.x = 1300, .y = 700, .width = 400}};
    u_custom_cbx cbx_1{this, {.x = 1710, .y = 706}};
    u_custom_cb cb_1{this, {.x = 2000, .y = 700}};
};

class PlacedControls : public testing::Test
{
protected:
    PlacedControls() { openwindow(form), idle(); }
    ~PlacedControls() override { Lifecycle::deleteall(); }

    static const Control *focused() { return Lifecycle::controlof(QApplication::focusWidget()); }

    Form &form = *new Form;
};
}

TEST_F(PlacedControls, FollowTheEdgeThatTheyAreAnchoredTo)
{
    QList<int> places;
    for (const Control *control : form.controls())
        places.append(control->y());
    form.setsize(form.width() + 300, form.height() + 200);
    idle();
    for (int i = 0; i < places.size(); ++i)
        EXPECT_EQ(form.controls()[i]->y(), places[i] + 200) << form.controls()[i]->classname().toStdString();
}

TEST_F(PlacedControls, LetEnterMoveToTheNextTextAndSelectIt)
{
    // Enter selects the XSD in sle_2, so the 3 replaces it instead of being added to it.
    type(form.sle_1, "12\r3");
    EXPECT_EQ(form.sle_1.text(), "12");
    EXPECT_EQ(form.sle_2.text(), "3");
    form.sle_2.settext("XTH");
    // Takes the focus away from sle_2 first, so that the next click enters it anew and selects
    // XTH.
    click(form.sle_1);
    click(form.sle_2);
    type("4");
    EXPECT_EQ(form.sle_2.text(), "4");
}

TEST_F(PlacedControls, LetArrowKeysLeaveAButton)
{
    constexpr int Shift = 1;
    // cb_1 is the last control: going forward wraps to sle_1 and passes over the text st_1, going
    // back reaches cbx_1. Shift changes nothing.
    const struct {
        int key, flags;
        const Control &next;
    } cases[] = {
        {37, 0, form.cbx_1}, {38, 0, form.cbx_1},     {39, 0, form.sle_1},
        {40, 0, form.sle_1}, {39, Shift, form.sle_1}, {37, Shift, form.cbx_1},
    };
    for (const auto &c : cases) {
        press(form.cb_1, c.key, c.flags);
        EXPECT_EQ(focused(), &c.next) << c.key << " " << c.flags;
    }
}
