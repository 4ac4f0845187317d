/*
 * Tests a tree with check boxes: which clicks and keys change a tick, what the tree reports about
 * it, and what its queries return for items that do not exist. Ticks fills itself with a parent
 * and a child and overrides the two tick events, one to give a chosen answer before a change and
 * one to write down each change made. The tests set the answer, act on the tree and read the
 * record.
 */
#include "uibase/tree/u_tv.h"

#include "platform/ui/lifecycle.h"
#include "tests/user.h"

namespace
{
struct Ticks : u_tv {
    Ticks(ControlOwner *owner, const Design &design) : u_tv(owner, design)
    {
        item = insertitemlast(0, {.label = "客户", .data = "01"});
        below = insertitemlast(item, {.label = "开单", .data = "0101"});
    }
    // Of the answers tried here only 1 stops the change; 0 and 2 let it through.
    int pfc_checkchanging(int, int, int) override { return refuse; }
    int pfc_checkchanged(int handle, int oldstate, int newstate) override
    {
        told += QString("%1 %2>%3 ").arg(of_getlabel(handle)).arg(oldstate).arg(newstate);
        return 0;
    }

    int item, below, refuse = 0;
    QString told;
};

struct Form : Window {
    Form() : Window({.windowtype = WindowType::Popup}) { }
    Ticks tree{this, {.width = 1000, .height = 800, .checkboxes = true}};
};

class Tree : public testing::Test
{
protected:
    Tree() { openwindow(form); }
    ~Tree() override { Lifecycle::deleteall(); }

    Form &form = *new Form;
    Ticks &tree = form.tree;
};
}

TEST_F(Tree, ReportsTicks)
{
    // Places in the first row: box lies on its check box and text on its label.
    const int box = 120, text = 260, top = 40;
    const struct {
        int x, refuse;
        // State 1 is unticked and 2 ticked. The clicks share one tree: the refused third click
        // leaves the item ticked, which is why the fourth reports 2>1.
        QString told;
    } clicks[] = {
        {text, 0, ""},
        {box, 0, "客户 1>2 "},
        {box, 1, ""},
        {box, 2, "客户 2>1 "},
    };
    for (const auto &c : clicks) {
        tree.told.clear();
        tree.refuse = c.refuse;
        click(tree, c.x, top);
        EXPECT_EQ(tree.told, c.told) << c.x << ", answer " << c.refuse;
        // The clicked item is selected even if its tick is refused.
        EXPECT_EQ(tree.of_currentitemhandle(), tree.item);
    }

    tree.told.clear();
    tree.refuse = 1; // only affects the mouse
    press(tree, SpaceKey);
    press(tree, SpaceKey);
    EXPECT_EQ(tree.told, "客户 1>2 客户 2>1 ");
}

TEST_F(Tree, ReturnsFixedValuesForMissingItems)
{
    EXPECT_EQ(tree.of_getroothandle(tree.below), tree.item);
    EXPECT_EQ(tree.of_getparentdata(tree.below).text(), "01");
    // A negative handle, zero and one never given out are treated alike. The data of a missing
    // parent is an empty text, not null.
    for (int none : {-1, 0, 99}) {
        EXPECT_EQ(tree.of_getlevel(none), 0);
        EXPECT_EQ(tree.of_getroothandle(none), -1);
        EXPECT_TRUE(tree.of_getparentdata(none) == Value(""));
    }
    tree.selectitem(tree.below);
    EXPECT_EQ(tree.deleteitems(), 1);
    // Deleting the items also clears the selection, which was on the child.
    EXPECT_EQ(tree.of_currentitemhandle(), -1);
}
