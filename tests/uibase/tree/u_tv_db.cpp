/*
 * Tests a tree filled from the database and the detail grid that follows its selection. Form
 * supplies the queries and links the grid to the tree's master by code; the fixture creates the
 * tables, and open() shows a form with the chosen way of reading. The tree is read either as a
 * whole or level by level as items are opened. A change of selection then retrieves the remarks of
 * the new item, after asking about unsaved ones. Most checks compare shown(), a drawing of the
 * tree in text, or the rows of the grid.
 */
#include "uibase/tree/u_tv_db.h"

#include "platform/ui/opencontrol.h"
#include "tests/company.h"
#include "uibase/grid/u_dw_detail.h"
#include "uibase/uibase.h"

namespace
{
// One line for each item: " x" marks a ticked one, " +" one not yet read, " <" the selected one.
QString shown(const u_tv &tree, int parent = 0)
{
    QString text;
    for (int item = tree.finditem(ChildItem, parent); item > 0; item = tree.finditem(NextItem, item)) {
        TreeViewItem content;
        tree.getitem(item, content);
        text += QString(2 * (content.level - 1), ' ') + content.label;
        text += content.statepictureindex == 2 ? " x" : "";
        // An item that claims children while none are in the tree has not been read yet.
        text += content.children && tree.finditem(ChildItem, item) < 0 ? " +" : "";
        text += item == tree.of_currentitemhandle() ? " <\n" : "\n";
        text += shown(tree, item);
    }
    return text;
}

const QString definition = "grid(processing=1)"
                           "table(updatetable=t_remark arguments=\"code string\""
                           " select=\"select code, line, remark from t_remark where code = :code order by line\")"
                           "column(name=code coltype=char(20) key=yes)"
                           "column(name=line coltype=long key=yes)"
                           "column(name=remark coltype=char(20))";

// A tree of departments and their people, with remarks on each as details.
struct Form : Window {
    struct Tree : u_tv_db {
        using u_tv_db::u_tv_db;
        // Level 0 asks for the two-digit codes, level 1 for each longer code that starts with the
        // parent's. Read this way, 010101 hangs directly below 01, next to 0101, unlike in the
        // tree read as a whole. Deeper levels return no query and so have no children.
        tree_query pfc_need_data(int, int level, const QString &data) override
        {
            ++asked;
            if (level == 0)
                return {"select val, display from t_dict where dictid = 'TEST' and length(val) = 2"};
            if (level == 1)
                return {"select val, display from t_dict where dictid = 'TEST' and length(val) > 2 and val like ?",
                        {data + "%"}};
            return {};
        }
        tree_query pfc_need_all_data() override
        {
            // The order matters: a code is hung below a shorter one that comes before it, so 01
            // has to precede 0101, and 0101 precede 010101. Sorting by these display texts gives
            // that order.
            return {"select val, display from t_dict where dictid = 'TEST' order by display"};
        }
        int pfc_null_node() override { return empty = 1; }
        int asked = 0, empty = 0;
    };

    // The options are set here because the tree reads its data once the window opens. The link
    // columns pair val in the tree's master with code in the remarks, which supplies the :code
    // argument of the detail.
    explicit Form(bool all, int levelcount = 0, int retrievelevel = -1) : Window({.windowtype = WindowType::Popup})
    {
        tv_main.i_b_init_fill_all = all;
        tv_main.i_i_levelcount = levelcount;
        tv_main.i_i_begin_retrieve_level = retrievelevel;
        QString error;
        EXPECT_EQ(dw_detail.create(definition, error), 1) << error.toStdString();
        dw_detail.settransobject(sqlca);
        dw_detail.i_s_main_link_col_name = "val";
        dw_detail.i_s_detail_link_col_name = "code";
    }
    int open() override { return dw_detail.of_register(tv_main.of_get_dw_main()); }

    Tree tv_main{this, {.width = 1000, .height = 800, .checkboxes = true}};
    u_dw_detail dw_detail{this, {.name = "dw_detail", .x = 1000, .width = 1000, .height = 800, .taborder = 20}};
};

class DatabaseTree : public CompanyTest
{
protected:
    DatabaseTree()
    {
        registeruibase();
        run("create table t_remark (code char(20) not null, line integer not null, remark char(20), "
            "primary key (code, line))");
        run("insert into t_remark values ('01', 1, 'a'), ('0101', 1, 'b'), ('02', 1, 'c')");
        run("insert into t_dict (dictid, val, display) values ('TEST', '02', '二'), ('TEST', '0101', '一一'), "
            "('TEST', '01', '一'), ('TEST', '010101', '一一一'), ('TEST', '0102', '一二')");
    }
    ~DatabaseTree() override { Lifecycle::deleteall(); }

    // The arguments go to Form unchanged. Tests read the tree straight after this call, so idle()
    // lets work that is still queued finish first.
    template <class... Args> Form &open(Args... args)
    {
        auto *form = new Form(args...);
        openwindow(*form);
        idle();
        return *form;
    }
};
}

TEST_F(DatabaseTree, HangsEachCodeBelowTheShorterOneBeforeIt)
{
    EXPECT_EQ(shown(open(true).tv_main),
              "01 一 <\n"
              "  0101 一一\n"
              "    010101 一一一\n"
              "  0102 一二\n"
              "02 二\n");
    // With no rows at all the tree calls pfc_null_node, which the form records in empty.
    run("delete from t_dict where dictid = 'TEST'");
    const Form &form = open(true);
    EXPECT_TRUE(form.tv_main.empty);
}

TEST_F(DatabaseTree, ReadsALevelWhenItIsOpened)
{
    Form &form = open(false);
    EXPECT_EQ(shown(form.tv_main), "01 一 + <\n02 二 +\n");
    form.tv_main.expanditem(form.tv_main.of_getitem_by_data("01"));
    form.tv_main.expanditem(form.tv_main.of_getitem_by_data("02"));
    // Opening 01 a second time must not read it again. The three questions counted below are those
    // for the top level, 01 and 02. As 02 has nothing below it, it loses its mark once read.
    form.tv_main.expanditem(form.tv_main.of_getitem_by_data("01"));
    EXPECT_EQ(shown(form.tv_main), "01 一 <\n  0101 一一 +\n  010101 一一一 +\n  0102 一二 +\n02 二\n");
    EXPECT_EQ(form.tv_main.asked, 3);

    // With a level count of 1 the top items are the last level, so they are not marked as having
    // children.
    EXPECT_EQ(shown(open(false, 1).tv_main), "01 一 <\n02 二\n");
}

TEST_F(DatabaseTree, KeepsAnItemClosedIfItsLevelCannotBeRead)
{
    u_tv_db &tree = open(false).tv_main;
    // The temporary table is found before the real one and lacks its columns, so the query fails.
    run("create temp table t_dict (x)"); // hides the company's own
    {
        // One answer for the message of each failed attempt, the first by key and the second by
        // call. Once the table is gone the same key must work, which shows that a failure does not
        // mark the item as read.
        const Answers told{1, 1};
        press(tree, RightKey);
        tree.expanditem(tree.of_currentitemhandle());
    }
    run("drop table temp.t_dict");
    press(tree, RightKey);
    EXPECT_EQ(shown(tree), "01 一 <\n  0101 一一 +\n  010101 一一一 +\n  0102 一二 +\n02 二 +\n");
}

TEST_F(DatabaseTree, AsksBeforeUnsavedDetailsAreLeft)
{
    const struct {
        int answer;
        // Yes saves the edit and moves on, no drops it and moves on, and cancel keeps both the
        // selection and the edit while the database still has the old remark.
        QString selected, details, stored;
    } cases[] = {
        {1, "02", "c", "new"}, // yes
        {2, "02", "c", "a"},   // no
        {3, "01", "new", "a"}, // cancel
    };
    for (const auto &c : cases) {
        Form &form = open(true);
        EXPECT_EQ(rows(form.dw_detail, "remark"), "a");
        form.dw_detail.setitem(1, "remark", "new");

        const Answers answers{c.answer};
        form.tv_main.selectitem(form.tv_main.of_getitem_by_data("02"));
        EXPECT_EQ(form.tv_main.of_getdata(form.tv_main.of_currentitemhandle()).text(), c.selected);
        EXPECT_EQ(rows(form.dw_detail, "remark"), c.details);
        EXPECT_EQ(rows("select remark from t_remark where code = '01'"), c.stored);

        // Puts the stored remark back, as the first case has changed it and each case expects to
        // start from "a".
        run("update t_remark set remark = 'a' where code = '01'");
        must(sqlca.commit());
    }
}

TEST_F(DatabaseTree, EmptiesTheDetailsOfUpperLevels)
{
    // Details are read from level 2 on. The selected 01 is on level 1, so its remark "a" is not
    // shown, whereas 0101 on level 2 shows its "b".
    Form &form = open(true, 0, 2);
    EXPECT_EQ(rows(form.dw_detail, "remark"), "");
    form.tv_main.selectitem(form.tv_main.of_getitem_by_data("0101"));
    EXPECT_EQ(rows(form.dw_detail, "remark"), "b");
    form.dw_detail.setitem(1, "remark", "new");
    // Rolling back drops the edit and brings the stored remark back into the grid.
    form.tv_main.of_rollback();
    EXPECT_EQ(rows(form.dw_detail, "remark"), "b");
}

TEST_F(DatabaseTree, SpreadsTicksDownAndUp)
{
    Form &form = open(true);
    u_tv_db &tree = form.tv_main;
    tree.selectitem(tree.of_getitem_by_data("0101"));
    // A tick spreads to the items below and to the parents above, but not to the sibling 0102.
    press(tree, SpaceKey);
    EXPECT_EQ(shown(tree), "01 一 x\n  0101 一一 x <\n    010101 一一一 x\n  0102 一二\n02 二\n");
    // Taking a tick away goes down only: 01 stays ticked although nothing below it is.
    press(tree, SpaceKey);
    EXPECT_EQ(shown(tree), "01 一 x\n  0101 一一 <\n    010101 一一一\n  0102 一二\n02 二\n");
    click(tree, 120, 40);
    EXPECT_EQ(shown(tree), "01 一 <\n  0101 一一\n    010101 一一一\n  0102 一二\n02 二\n");
    click(tree, 120, 40);
    EXPECT_EQ(shown(tree), "01 一 x <\n  0101 一一 x\n    010101 一一一 x\n  0102 一二 x\n02 二\n");
}

TEST_F(DatabaseTree, FindsACodeInWhatItHasRead)
{
    const u_tv_db &whole = open(true).tv_main;
    // The result is the row in the order read: 01, 0101, 010101, then 0102 as the fourth. The
    // quotes in the next code belong to the text searched for and must not become part of the
    // condition.
    EXPECT_EQ(whole.of_find("0102"), 4);
    EXPECT_EQ(whole.of_find("0' or '1"), 0);

    u_tv_db &levels = open(false).tv_main;
    levels.expanditem(levels.finditem(RootItem, 0));
    EXPECT_GT(levels.of_find("0102"), 0);
    // Three codes were read below 01, so a row number within that level cannot exceed 3. 02
    // belongs to the level above and is not found.
    EXPECT_LE(levels.of_find("0102"), 3) << "counted within its level";
    EXPECT_EQ(levels.of_find("02"), 0);
}

TEST_F(DatabaseTree, ReadsADetailWithoutLinksAtEachChoice)
{
    Form &form = open(true);
    auto &all = *opencontrol<u_dw_detail>(form);
    QString error;
    // This grid has no link columns, so its argument stays null and the changed condition holds
    // for each row. A choice in the tree therefore reads all three remarks, whichever item it is.
    ASSERT_EQ(all.create(QString(definition).replace("code = :code", ":code is null"), error), 1);
    all.settransobject(sqlca);
    form.tv_main.of_register(nullptr);
    form.tv_main.of_register(&all);
    form.tv_main.selectitem(form.tv_main.of_getitem_by_data("02"));
    EXPECT_EQ(all.rowcount(), 3);
}

TEST_F(DatabaseTree, ClosesItsMasterWhenItCloses)
{
    Form &form = open(true);
    // The tree places a master grid of its own on the window; closing the tree must remove both,
    // or the count would grow.
    const qsizetype placed = form.controls().size();
    form.closeuserobject(opencontrol<u_tv_db>(form));
    EXPECT_EQ(form.controls().size(), placed);
}
