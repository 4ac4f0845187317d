/*
 * Drives three windows that pair a tree with the data belonging to its selected item: one edits
 * rows, one ticks grants in a second tree, and one returns chosen products. Each derives from a
 * template and supplies the queries of its tree and the columns that link tree and detail. The
 * fixture registers definitions and window classes under names, and the tests open them by those
 * names. Input goes through keys and clicks, and results are read from the data windows or
 * straight from the database. Answers lists the replies to message boxes in the order in which
 * they appear and keeps their texts.
 */
#include "platform/ui/lifecycle.h"
#include "templates/templates.h"
#include "templates/w_frame_main_tree_and_detail_dw_1_d_tree.h"
#include "templates/w_frame_main_tree_and_detail_dw_1_select.h"
#include "tests/company.h"
#include "uibase/uibase.h"

namespace
{
struct Departments : code_tree {
    using code_tree::code_tree;
    // Level 0 lists the departments, level 1 the people of the department whose code is passed in
    // and bound to the question mark. The first column becomes the data of the item, so
    // of_getitem_by_data("12") finds person 12.
    tree_query pfc_need_data(int, int level, const QString &department) override
    {
        if (level == 0)
            return {"select val, display from t_dict where dictid = 'YHBM' order by val"};
        if (level == 1)
            return {"select yhdm, yhmc from p_yhxxb where yhbm = ? order by yhdm", {department}};
        // People have nothing below them, so deeper levels get an empty query.
        return {};
    }
};

struct Staff : w_frame_main_tree_and_detail_dw_1 {
    Staff() : w_frame_main_tree_and_detail_dw_1({.tree = make<Departments>})
    {
        i_s_nullmsg = "没有部门";
        dw_detail.setdataobject("staff");
        // #1 is the first column of the tree's query, here the department code. It selects the
        // rows by yhbm and is also stored with a new one: 丙 is typed without a department and
        // still ends up in 01.
        dw_detail.i_s_main_link_col_name = "#1";
        dw_detail.i_s_detail_link_col_name = "yhbm";
    }
};

struct Grants : w_frame_main_tree_and_detail_dw_1_d_tree {
    struct Items : grant_tree {
        using grant_tree::grant_tree;
        // No parent column is read, so the nesting of 01, 0101 and 010102 has to come from the
        // codes themselves.
        tree_query pfc_need_all_data() override { return {"select itemid, itemtext from p_privilege"}; }
    };
    Grants() : w_frame_main_tree_and_detail_dw_1_d_tree({.tree = make<Departments>, .grants = make<Items>})
    {
        i_s_tv_detail_data_col_name = "itemid";
        dw_detail.setdataobject("grants");
        dw_detail.i_s_main_link_col_name = "#1";
        // The grants hang on a person, not on a department, so there is nobody to tick for until
        // an item of the second level is selected.
        dw_detail.i_s_detail_link_col_name = "yhdm";
    }
    // Picture 2 is the ticked one. The ids are asked in tree order, parents first, so that the
    // result can be compared with a plain string.
    QString ticked() const
    {
        QStringList ticked;
        for (const QString id : {"01", "0101", "010101", "010102", "0102"}) {
            TreeViewItem item;
            tv_detail.getitem(tv_detail.of_getitem_by_data(id), item);
            if (item.statepictureindex == 2)
                ticked.append(id);
        }
        return ticked.join(' ');
    }
    // Space toggles the selected item, so a second call with the same id takes the tick away
    // again.
    void tick(const QString &id)
    {
        tv_detail.selectitem(tv_detail.of_getitem_by_data(id));
        type(tv_detail, " ");
    }
};

struct Products : w_frame_main_tree_and_detail_dw_1_select {
    struct Categories : code_tree {
        using code_tree::code_tree;
        tree_query pfc_need_all_data() override { return {"select val, display from t_dict where dictid = 'SPDL'"}; }
    };
    Products() : w_frame_main_tree_and_detail_dw_1_select({.tree = make<Categories>})
    {
        // Categories overrides just the query for all items, so the tree has to be filled in one
        // go and not level by level.
        tv_main.i_b_init_fill_all = true;
        dw_detail.setdataobject("d_spxx_main_sel");
        dw_detail.i_s_main_link_col_name = "#1";
        dw_detail.i_s_detail_link_col_name = "spdl";
    }
};

// Two people in department 01, nobody in 02.
class Tree : public CompanyTest
{
protected:
    Tree()
    {
        registeruibase();
        registertemplates();
        registerdefinition("staff", R"(grid(processing=1) table(updatetable=p_yhxxb arguments="yhbm string"
            select="select yhdm, yhmc, yhcode, yhbm from p_yhxxb where yhbm = :yhbm order by yhdm")
            column(name=yhdm coltype=char(20) title="编码") column(name=yhmc coltype=char(20) title="姓名")
            column(name=yhcode coltype=long key=yes visible=0) column(name=yhbm coltype=char(20) visible=0))");
        registerdefinition("grants", R"(grid(processing=1) table(updatetable=p_user_privilege arguments="yhdm string"
            select="select yhdm, itemid from p_user_privilege where yhdm = :yhdm")
            column(name=yhdm coltype=char(20) key=yes) column(name=itemid coltype=char(20) key=yes))");
        registerclass("staff", [] { return new Staff; });
        registerclass("grants", [] { return new Grants; });
        registerclass("products", [] { return new Products; });
        run("delete from t_dict where dictid = 'YHBM' and val > '02'");
        run("insert into p_yhxxb (yhcode, yhdm, yhmc, yhbm) values (11, '11', '甲', '01'), (12, '12', '乙', '01')");
        // Without the commit, a rollback in one of the windows would take these rows away too.
        must(sqlca.commit());
    }
    ~Tree() override { Lifecycle::deleteall(); }

    // The cast is unchecked, so T must be the class registered under this name. The result of
    // opensheet is dereferenced at once, which is why tests of windows that close themselves call
    // opensheet directly.
    template <class T> static T &open(const QString &name)
    {
        T &window = static_cast<T &>(*opensheet(name));
        idle(); // the first item is selected
        return window;
    }
};
}

TEST_F(Tree, KeepsRowsWithTheItemThatTheyWereTypedFor)
{
    Staff &w = open<Staff>("staff");
    EXPECT_EQ(rows(w.dw_detail, "yhmc"), "甲\n乙");
    click(w.uo_add);
    type("13\t丙");
    {
        // 3 cancels, so the first key press leaves both the selection and the typed row alone. 1
        // saves, and the second press moves on to department 02, which is empty.
        const Answers asked{3, 1};
        press(w.tv_main, DownKey);
        EXPECT_EQ(rows(w.dw_detail, "yhmc"), "甲\n乙\n丙"); // still there
        press(w.tv_main, DownKey);
    }
    EXPECT_EQ(rows(w.dw_detail, "yhmc"), "");
    EXPECT_EQ(rows("select yhmc, yhbm from p_yhxxb where yhcode <> 0 and yhbm is not null"), "甲 01\n乙 01\n丙 01");
}

TEST_F(Tree, GivesWayInANarrowWindow)
{
    Staff &w = open<Staff>("staff");
    const auto tree = [&w](int width) { // in a window of this width
        w.setsize(width, 1000);
        idle();
        EXPECT_LT(w.dw_detail.x(), w.width()) << "the splitter is out of reach";
        return w.tv_main.width();
    };
    EXPECT_EQ(tree(3200), 900);
    // Giving way is temporary: the tree shrinks with the window, and its 900 come back as soon as
    // there is room.
    EXPECT_LT(tree(800), 800);
    EXPECT_EQ(tree(3200), 900);
    tree(800);
    // A width that the user drags replaces the 900, even when it is chosen in a narrow window, and
    // must survive the widening.
    drag(w.splitbar, {10, 100}, {-300, 100});
    const int chosen = w.tv_main.width();
    EXPECT_LT(chosen, 500);
    EXPECT_EQ(tree(3200), chosen);
}

TEST_F(Tree, ClosesItsWindowWhenItIsEmpty)
{
    run("delete from t_dict where dictid = 'YHBM'");
    const Answers told{1};
    opensheet("staff");
    idle();
    EXPECT_EQ(told.texts.join(""), "没有部门");
    EXPECT_EQ(findwindow("staff"), nullptr);
}

// Temporary tables hide the company's own, as if the file could not be read.
TEST_F(Tree, ClosesItsWindowWhenItCannotBeRead)
{
    for (const QString table : {"t_dict", "p_privilege"})
        run("create temp table " + table + " (x)");
    for (const QString window : {"staff", "grants", "products"}) {
        // Both trees of the grants window lose their table, yet one answer is prepared: the user
        // is to be told once per window.
        const Answers once{1};
        openwindow(window);
        idle();
        EXPECT_TRUE(once.texts.join("").startsWith("无法取得数据 ")) << once.texts.join("").toStdString();
        EXPECT_EQ(findwindow(window), nullptr);
    }
}

TEST_F(Tree, GrantsWhatIsTicked)
{
    run("delete from p_privilege");
    for (const QString id : {"01", "0101", "010101", "010102", "0102"})
        run("insert into p_privilege (itemid, rootitemid, itemname, itemtext) values (?, '01', ?, ?)", {id, id, id});
    run("insert into p_user_privilege (yhdm, itemid) values ('12', '0102')");
    Grants &w = open<Grants>("grants");
    const int department = w.tv_main.of_currentitemhandle();
    w.tick("0102"); // no user is chosen
    EXPECT_EQ(w.ticked(), "");

    // People are read level by level, so person 12 cannot be found by its data before the
    // department is expanded.
    w.tv_main.expanditem(department);
    w.tv_main.selectitem(w.tv_main.of_getitem_by_data("12"));
    EXPECT_EQ(w.ticked(), "0102");
    w.tick("010102"); // and the items above it
    // This one was ticked from the start, so it is now unticked. 01 stays ticked because 010102
    // below it still is.
    w.tick("0102");
    EXPECT_EQ(w.ticked(), "01 0101 010102");
    click(w.uo_save);
    EXPECT_EQ(rows("select yhdm, itemid from p_user_privilege order by 2"), "12 01\n12 0101\n12 010102");

    w.tick("0101"); // and the items below it
    click(w.uo_rollback);
    EXPECT_EQ(w.ticked(), "01 0101 010102");
    // Changing the person asks nothing here, since the rollback has left no changes behind.
    w.tv_main.selectitem(w.tv_main.of_getitem_by_data("11"));
    EXPECT_EQ(w.ticked(), "");
}

TEST_F(Tree, ReturnsTheChosenProducts)
{
    run("delete from t_dict where dictid = 'SPDL'");
    run("insert into t_dict (dictid, val, display) values ('SPDL', '01', '饮料'), ('SPDL', '02', '食品')");
    run("insert into p_spxxb (spcode, spdm, spmc, spdl, useit) values (1, 'A', '可乐', '01', 1),"
        " (2, 'B', '雪碧', '01', 1), (3, 'C', '饼干', '02', 1), (4, 'D', '停用', '01', 0)");
    // Products 1 and 4 go in with nothing but their codes. Escape returns them untouched and an
    // empty answer. Enter fills in the name of 1, while 4, which is no longer in use, keeps its
    // row without a name instead of being dropped.
    const struct {
        QString keys, answer, chosen;
    } cases[] = {
        {"\x1b", "", "1 null\n4 null"},
        {"\r", "1", "1 可乐\n4 null"},
        {"\t \r", "1", "4 null"},            // unticks the first one
        {"\t\t\t\r", "1", "1 可乐\n4 null"}, // back to the tree
    };
    for (const auto &c : cases) {
        n_ds chosen;
        chosen.setdataobject("d_spxx_main_sel");
        for (int product : {1, 4})
            chosen.setitem(chosen.insertrow(0), "spcode", product);
        // openwindow comes back once the dialog is closed, so the keys have to be sent from this
        // callback, and the last one must close the dialog.
        const InDialogs dialogs([&](Window &window) {
            idle();
            type(static_cast<Products &>(window).tv_main, c.keys);
        });
        openwindow("products", &chosen);
        EXPECT_EQ(message.stringparm, c.answer);
        EXPECT_EQ(rows(chosen, "spcode spmc"), c.chosen);
    }

    n_ds chosen;
    chosen.setdataobject("d_spxx_main_sel");
    const InDialogs dialogs([&](Window &window) {
        auto &w = static_cast<Products &>(window);
        idle();
        // Row 2 of category 01 is 雪碧. The Down key then shows category 02, where 饼干 is the current
        // row.
        w.dw_detail.scrolltorow(2);
        click(w.uo_r_arrow);
        press(w.tv_main, DownKey);
        click(w.uo_r_arrow);
        EXPECT_EQ(rows(w.dw_selected_tmp, "spmc"), "雪碧\n饼干");
        // This takes back 雪碧, although its category is not the one on display, and so 饼干 keeps its
        // mark.
        click(w.uo_l_arrow);
        EXPECT_EQ(rows(w.dw_detail, "spmc sel"), "饼干 1");
        click(w.uo_new);
    });
    openwindow("products", &chosen);
    EXPECT_EQ(rows(chosen, "spmc"), "饼干");
}
