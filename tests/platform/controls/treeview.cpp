/*
 * Feeds a tree control with keys, clicks and method calls and compares the events it raises, in
 * their order, with a line of text. The fixture opens a window with a tree whose handlers log
 * short tokens: ? asks for leave to move the selection, ! tells that it has moved, + fills an
 * item. Taking the log empties it, so an expectation covers just what happened since the log was
 * last taken, and tests drop the events of their own preparations that way.
 */
#include "platform/controls/treeview.h"
#include "platform/ui/application.h"
#include "platform/ui/lifecycle.h"
#include "platform/ui/menu.h"
#include "platform/ui/testing.h"

#include <QMenu>
#include <QTimer>
#include <QTreeWidget>

#include <gtest/gtest.h>

namespace
{
// Records its events with the labels of the items concerned.
struct Tree : TreeView {
    using TreeView::TreeView;

    // A handle that getitem() cannot resolve reads as "-", so the first selection of A is logged
    // as "?-A !-A".
    QString name(int handle) const
    {
        TreeViewItem item;
        return getitem(handle, item) == 1 ? item.label : "-";
    }
    int tell(const QString &event) { return events.append(event), 0; }
    // A result of 1 refuses the move, and the question is then the last trace of it: with keeps
    // set, going from C to B logs "?CB" but no "!CB".
    int selectionchanging(int oldhandle, int newhandle) override
    {
        tell("?" + name(oldhandle) + name(newhandle));
        return keeps ? 1 : 0;
    }
    int selectionchanged(int oldhandle, int newhandle) override
    {
        return tell("!" + name(oldhandle) + name(newhandle));
    }
    int itempopulate(int handle) override
    {
        // Labels in lower case get no child, so opening B adds b, opening b adds nothing, and
        // expandall() comes to an end. The finditem() test keeps a second call from adding the
        // child twice.
        if (name(handle).isUpper() && finditem(ChildItem, handle) < 0)
            insertitemlast(handle, {.label = name(handle).toLower()});
        return tell("+" + name(handle));
    }
    int mousedown(int, int, int) override { return tell("down"); }
    int clicked(int handle) override { return tell("click" + name(handle)); }
    using TreeView::rbuttondown;
    int rbuttondown(int handle) override { return tell("menu" + name(handle)), menu ? menu->popmenu() : 0; }

    QStringList events;
    bool keeps = false;
    Menu *menu = nullptr;
};

struct Form : Window {
    Tree tv_1{this, {.width = 1000, .height = 1000, .taborder = 10}};
};

// The root items A, B and C, of which B can be expanded.
class Trees : public testing::Test
{
protected:
    void SetUp() override
    {
        registerclass("form", [] { return new Form; });
        tree = &static_cast<Form *>(opensheet("form"))->tv_1;
        for (const QString label : {"A", "B", "C"})
            items.append(tree->insertitemlast(0, {.label = label, .children = label == "B"}));
    }
    void TearDown() override { Lifecycle::deleteall(); }

    std::string happened() { return std::exchange(tree->events, {}).join(' ').toStdString(); }
    // The whole tree, with the children of an item in brackets after it.
    QString shape(int first)
    {
        QString text;
        // After the last sibling finditem() gives no positive handle, which ends the loop.
        for (int item = first; item > 0; item = tree->finditem(NextItem, item)) {
            const int child = tree->finditem(ChildItem, item);
            text += tree->name(item) + (child > 0 ? "(" + shape(child) + ")" : QString());
        }
        return text;
    }
    QString shape() { return shape(tree->finditem(RootItem, 0)); }

    Tree *tree = nullptr;
    QList<int> items;
};

TEST_F(Trees, AskBeforeTheSelectionMovesForAnyReason)
{
    // This leaves no event behind: the log below begins with the selection of A.
    EXPECT_EQ(tree->selectitem(-1), -1);
    tree->selectitem(items[0]);
    EXPECT_EQ(happened(), "?-A !-A");
    press(*tree, DownKey);
    EXPECT_EQ(happened(), "?AB !AB");
    click(*tree, 300, 200); // the third row
    EXPECT_EQ(happened(), "down clickC ?BC !BC");
    tree->selectitem(items[2]); // it is there already
    EXPECT_EQ(happened(), "");

    // Key, mouse and method are refused alike, and the method returns -1 to say so.
    tree->keeps = true;
    press(*tree, UpKey);
    click(*tree, 300, 40);
    EXPECT_EQ(tree->selectitem(items[0]), -1);
    EXPECT_EQ(happened(), "?CB down clickA ?CA ?CA");
    EXPECT_EQ(tree->finditem(CurrentItem, 0), items[2]);
}

TEST_F(Trees, FillAnItemWhenItOpensForTheFirstTime)
{
    tree->selectitem(items[1]);
    happened();
    press(*tree, RightKey);
    press(*tree, LeftKey);
    press(*tree, RightKey);
    // The second opening is silent, for B was filled by the first.
    EXPECT_EQ(happened(), "+B");
    EXPECT_EQ(shape(), "AB(b)C");
    tree->expandall(items[0]);
    EXPECT_EQ(happened(), "+A +a");
    EXPECT_EQ(shape(), "A(a)B(b)C");
}

TEST_F(Trees, SelectANeighbourOfTheDeletedItem)
{
    tree->selectitem(items[1]);
    happened();
    tree->deleteitem(items[0]);
    EXPECT_EQ(happened(), ""); // not the selected one
    tree->deleteitem(items[1]);
    // The removed item already reads as "-" in both events.
    EXPECT_EQ(happened(), "?-C !-C");
    const int child = tree->insertitemlast(items[2], {.label = "c"});
    tree->selectitem(child);
    happened();
    tree->deleteitem(child);
    EXPECT_EQ(happened(), "?-C !-C"); // the parent
    tree->deleteitem(items[2]);
    EXPECT_EQ(happened(), "");
    EXPECT_EQ(tree->finditem(CurrentItem, 0), -1);
    EXPECT_GT(tree->insertitemlast(0, {.label = "D"}), child); // handles are never used again
}

TEST_F(Trees, KeepSortedChildren)
{
    for (const QString label : {"3", "1", "2"})
        tree->insertitemsort(items[2], {.label = label});
    EXPECT_EQ(shape(), "ABC(123)");
    // Added at the end, this makes 1230, so that sort() has something to do.
    tree->insertitemlast(items[2], {.label = "0"});
    tree->sort(items[2]);
    EXPECT_EQ(shape(), "ABC(0123)");
}

TEST_F(Trees, OpenTheirMenuAtTheCurrentItemFromTheKeyboard)
{
    Menu menu;
    menu.additem(new MenuItem({.text = "grey", .enabled = false}));
    menu.additem(new MenuItem({.text = "usable"}));
    tree->menu = &menu;
    tree->selectitem(items[1]);
    happened();

    QPoint place;
    QString marked;
    QTimer user;
    // Runs while the menu is open: notes its place and the marked item, then closes it.
    QObject::connect(&user, &QTimer::timeout, [&] {
        if (auto *shown = qobject_cast<QMenu *>(QApplication::activePopupWidget())) {
            place = shown->pos();
            marked = shown->activeAction() ? shown->activeAction()->text() : "";
            shown->close();
        }
    });
    user.start(0);
    press(*tree, F10Key, WithShift);
    EXPECT_EQ(happened(), "menuB");
    const auto &shown = *static_cast<QTreeWidget *>(tree->widget());
    const QPoint corner = shown.mapToGlobal(shown.visualItemRect(shown.currentItem()).bottomLeft());
    EXPECT_LE((place - corner).manhattanLength(), 4);
    EXPECT_EQ(marked.toStdString(), "usable");

    // Away from the item, so that a menu at the pointer cannot pass for one at the current row.
    QCursor::setPos(corner + QPoint(70, 50));
    click(*tree, 300, 200, Qt::RightButton);
    EXPECT_EQ(happened(), "menuC");
    EXPECT_LE((place - QCursor::pos()).manhattanLength(), 4);
}

TEST_F(Trees, TickAfterTheEvent)
{
    tree->setcheckboxes(true);
    const int box = tree->insertitemlast(0, {.label = "D"});
    const auto state = [&] {
        TreeViewItem item;
        tree->getitem(box, item);
        return item.statepictureindex;
    };
    EXPECT_EQ(state(), 1);
    click(*tree, 120, 280); // the box of the fourth row
    // The state goes from 1, not ticked, to 2, ticked.
    EXPECT_EQ(state(), 2);
    EXPECT_EQ(happened(), "down clickD"); // the selection stays
    tree->selectitem(box);
    press(*tree, SpaceKey);
    EXPECT_EQ(state(), 1);
    // Two changes would bring the state back to 1, so a 2 at the end stands for a single one.
    doubleclick(*tree, 120, 280);
    clickagain();
    EXPECT_EQ(state(), 2) << "once";
}
}
