/*
 * Opens a window with three controls anchored to different edges and checks their places after the
 * window or a control has changed its size. Each control owns an n_cst_resize: it registers itself
 * there in constructor(), renews the rules when it is resized itself, and hands on the new size of
 * its parent when wm_parentresize arrives.
 */
#include "services/n_cst_resize.h"

#include "platform/controls/label.h"
#include "platform/ui/lifecycle.h"
#include "services/globals.h"
#include "tests/user.h"

namespace
{
struct Anchored : StaticText {
    Anchored(ControlOwner *owner, const Design &design, bool left, bool top, bool right, bool bottom) :
        StaticText(owner, design), edges{left, top, right, bottom}
    {
    }

    int constructor() override
    {
        // The edges go in the order left, top, right, bottom.
        anchors.of_register(this, edges[0], edges[1], edges[2], edges[3]);
        return 0;
    }
    int resize(int, int, int) override
    {
        anchors.of_update_anchor_rules();
        return 0;
    }
    int other(int width, int height) override
    {
        if (message.number == wm_parentresize)
            anchors.pfc_parent_resize(width, height);
        return 0;
    }
    QString place() const { return QString("%1 %2 %3 %4").arg(x()).arg(y()).arg(width()).arg(height()); }

    bool edges[4];
    n_cst_resize anchors;
};

struct Form : Window {
    Form() : Window({.width = 1000, .height = 800, .windowtype = WindowType::Popup}) { }

    Anchored fixed{this, {.x = 100, .y = 100, .width = 200, .height = 100}, true, true, false, false};
    Anchored corner{this, {.x = 700, .y = 600, .width = 200, .height = 100}, false, false, true, true};
    Anchored all{this, {.x = 100, .y = 100, .width = 800, .height = 600}, true, true, true, true};
};
}

TEST(Anchors, HoldControlsAtTheirEdges)
{
    auto *form = new Form;
    openwindow(*form);
    idle();
    const int width = form->workspacewidth(), height = form->workspaceheight();
    const QString corner = form->corner.place(), all = form->all.place();

    // The window grows by 300 and 200. The corner control moves by that much, from 700 600 to 1000
    // 800, and the one held at all edges grows from 800 600 to 1100 800.
    form->setsize(width + 300, height + 200);
    idle();
    EXPECT_EQ(form->fixed.place(), "100 100 200 100");
    EXPECT_EQ(form->corner.place(), "1000 800 200 100");
    EXPECT_EQ(form->all.place(), "100 100 1100 800");

    // Controls recover from a window that was too small for them.
    form->setsize(50, 50);
    idle();
    form->setsize(width, height);
    idle();
    EXPECT_EQ(form->corner.place(), corner);
    EXPECT_EQ(form->all.place(), all);

    // A size that the code sets becomes the new starting point.
    form->all.setsize(500, 600);
    form->setsize(width + 300, height);
    idle();
    // 500 set by the code plus 300 of growth gives 800; the first width of 800 no longer counts.
    EXPECT_EQ(form->all.place(), "100 100 800 600");
    Lifecycle::deleteall();
}
