/*
 * Tests a tree of codes that is kept in a database table, through a window with product categories
 * on one side and the products of the chosen category on the other. The nested Tree supplies the
 * SQL for reading and changing, while the tests call the public operations of the tree and answer
 * its dialogs and boxes. The same codes exist three times, as tree items, as hidden rows and in
 * the table, and `codes` checks that they agree after a change. The tests rely on the four
 * categories and the one product that the fixture inserts.
 */
#include "uibase/tree/u_tv_db_ex.h"

#include "platform/ui/lifecycle.h"
#include "templates/templates.h"
#include "templates/w_dict_edit.h"
#include "tests/company.h"
#include "uibase/grid/u_dw_detail.h"
#include "uibase/uibase.h"

#include <QApplication>
#include <QMenu>
#include <QTimer>

namespace
{
// A window with the tree of product categories and the products of the chosen one.
struct Form : Window {
    struct Tree : u_tv_db_ex {
        using u_tv_db_ex::u_tv_db_ex;
        // Reads the whole tree in one go; the form uses it when it is built with `atonce`.
        tree_query pfc_need_all_data() override { return {"select val, display from t_dict where dictid = 'SPDL'"}; }
        tree_query pfc_need_data(int, int level, const QString &parent) override
        {
            // The length of a code tells its level: 2 characters at level 0, 5 at level 1 and 8 at
            // level 2. With parent "01" and level 1 this finds 01001 and 01007 but not 01001001.
            return {"select val, display from t_dict where dictid = 'SPDL' and length(val) = ? and val like ? "
                    "order by val",
                    {2 + 3 * level, parent + '%'}};
        }
        QString pfc_addbrother(const QString &code, const QString &name) override
        {
            return write("insert into t_dict (dictid, val, display) values ('SPDL', ?, ?)", {code, name});
        }
        // The code arrives complete with that of its parent, so a child is inserted just like a
        // brother.
        QString pfc_addchild(const QString &, const QString &, const QString &code, const QString &name) override
        {
            return pfc_addbrother(code, name);
        }
        QString pfc_modifyitem(const QString &old, const QString &, const QString &code, const QString &name) override
        {
            // The products move to the new code in the same transaction, so a refusal in `write`
            // takes back both changes.
            must(sqlca.exec("update p_spxxb set spdl = ? where spdl = ?", {code, old}));
            return write("update t_dict set val = ?, display = ? where dictid = 'SPDL' and val = ?", {code, name, old});
        }
        QString pfc_deleteitem(const QString &parent, const QString &, const QString &code, const QString &,
                               bool parentisend) override
        {
            // Keeps what the tree reported, so that a test can check whether the parent has lost
            // its last child.
            told = parent + (parentisend ? " is an end" : "");
            return write("delete from t_dict where dictid = 'SPDL' and val = ?", {code});
        }
        // Returns an empty text on success and does not commit. With `refuse` set the statement is
        // carried out first and then rolled back, so the tree meets a failure that comes after the
        // change.
        QString write(const QString &sql, const Arguments &args)
        {
            must(sqlca.exec(sql, args));
            if (!refuse)
                return {};
            sqlca.rollback();
            return "拒绝";
        }
        bool refuse = false;
        QString told;
    };

    explicit Form(bool atonce = true) : Window({.windowtype = WindowType::Popup})
    {
        tv_main.i_b_init_fill_all = atonce;
        QString error;
        EXPECT_EQ(dw_detail.create("grid(processing=1)"
                                   "table(updatetable=p_spxxb arguments=\"category string\""
                                   " select=\"select spcode, spmc, spdl from p_spxxb where spdl = :category\")"
                                   "column(name=spcode coltype=long key=yes) column(name=spmc coltype=char(100))"
                                   "column(name=spdl coltype=char(20))",
                                   error),
                  1);
        // The chosen row's "val" fills the "spdl" of the products, so the two columns are linked
        // under different names.
        dw_detail.i_s_main_link_col_name = "val";
        dw_detail.i_s_detail_link_col_name = "spdl";
    }
    int open() override
    {
        dw_detail.settransobject(sqlca);
        // The details are attached to the hidden rows of the tree, not to the tree itself; this is
        // what makes them follow the chosen item.
        return dw_detail.of_register(tv_main.of_get_dw_main());
    }

    Tree tv_main{this};
    u_dw_detail dw_detail{this, {.name = "dw_detail", .x = 1000, .taborder = 20}};
};

class CodeTree : public CompanyTest
{
protected:
    CodeTree()
    {
        registeruibase();
        registertemplates();
        run("delete from t_dict where dictid = 'SPDL'");
        // The gap between 01001 and 01007 is useful: a proposed 01008 shows that counting goes on
        // from the highest code and does not fill holes.
        run("insert into t_dict (dictid, val, display) values ('SPDL', '01', '饮料'), ('SPDL', '01001', '水'), "
            "('SPDL', '01007', '茶'), ('SPDL', '99', '杂')");
        run("insert into p_spxxb (spcode, spdm, spmc, spdl) values (1, '1', '绿茶', '01007')");
        must(sqlca.commit());
        openwindow(form);
        idle();
    }
    ~CodeTree() override { Lifecycle::deleteall(); }

    int item(const QString &code) const { return form.tv_main.of_getitem_by_data(code); }
    // The codes and names in the tree, which have to agree with its hidden rows and the table.
    QString codes()
    {
        sqlca.rollback(); // only what was committed is compared
        QStringList shown;
        collect(form.tv_main.finditem(RootItem, 0), shown);
        u_dw_main &master = *form.tv_main.of_get_dw_main();
        // The hidden rows may stand in the order in which they were added, so they are sorted by
        // code before they are compared.
        master.setsort("#1");
        master.GridCore::sort();
        EXPECT_EQ(shown.join('\n'), rows(master, "#1 #2"));
        EXPECT_EQ(shown.join('\n'), rows("select val, display from t_dict where dictid = 'SPDL' order by val"));
        // Rows still marked as changed would be written once more by a later update.
        EXPECT_EQ(master.modifiedcount() + master.deletedcount(), 0);
        return shown.join(", ");
    }
    // Goes along the brothers in the loop and down to the children by recursion, with a parent
    // before its children. As the code of a child begins with that of its parent, the result is in
    // plain code order, such as 01, 01001, 01007, 99.
    void collect(int item, QStringList &shown)
    {
        for (; item > 0; item = form.tv_main.finditem(NextItem, item)) {
            shown.append(form.tv_main.u_tv::of_getlabel(item));
            collect(form.tv_main.finditem(ChildItem, item), shown);
        }
    }

    // Built before the body of the constructor runs, but opened only there, when the data is in
    // place. It is left to Lifecycle::deleteall to delete it.
    Form &form = *new Form;
};
}

TEST_F(CodeTree, OffersNoChangeWhileACellIsBeingEdited)
{
    const auto offered = [this] {
        bool enabled = false;
        // The open menu holds up the caller, so the look at it is arranged beforehand and happens
        // while it waits. Closing the menu lets `rbuttondown` return.
        QTimer::singleShot(0, [&enabled] {
            enabled = QApplication::activePopupWidget()->actions().at(2)->isEnabled(); // 修改
            QApplication::activePopupWidget()->close();
        });
        form.tv_main.rbuttondown(0);
        return enabled;
    };
    form.tv_main.i_b_canedit = true;
    form.tv_main.selectitem(item("01007"));
    EXPECT_TRUE(offered());
    form.dw_detail.edittext("5");
    // Makes sure that the typed text is really still unaccepted, as the last check would mean
    // nothing otherwise.
    ASSERT_TRUE(form.dw_detail.ispending());
    EXPECT_FALSE(offered());
}

TEST_F(CodeTree, OpensItsMenuForTheItemUnderThePointer)
{
    int opened = 0;
    QTimer user;
    // Keeps firing for the rest of the test, counting and closing whatever menu comes up; without
    // it an open menu would hold up the test.
    QObject::connect(&user, &QTimer::timeout, [&opened] {
        if (QWidget *menu = QApplication::activePopupWidget())
            opened += menu->close();
    });
    user.start(0);
    form.tv_main.i_b_canedit = true;
    form.tv_main.selectitem(item("01007"));
    form.dw_detail.setitem(1, "spmc", "红茶");
    // Used up in order: with 3 the selection stays on 01007 and the change is kept, with 2 the
    // change is dropped and the selection moves to 99.
    const Answers staythendrop{3, 2};
    for (const QString chosen : {"01007", "99"}) {
        form.tv_main.rbuttondown(item("99"));
        EXPECT_EQ(form.tv_main.of_currentitemhandle(), item(chosen));
        EXPECT_EQ(opened, 0) << "the pointer is elsewhere by now";
    }
    // Nothing is unsaved any more, so no question comes between the click and the menu.
    form.tv_main.rbuttondown(item("01"));
    EXPECT_EQ(form.tv_main.of_currentitemhandle(), item("01"));
    EXPECT_EQ(opened, 1);
}

TEST_F(CodeTree, AddsRenamesAndDeletesItemsInItsTable)
{
    u_tv_db_ex &tree = form.tv_main;
    {
        // Only the name is typed, so the proposed code is accepted. The hook lasts until the end
        // of the block, where another way of answering takes over.
        const InDialogs name([](Window &dialog) { type(static_cast<w_dict_edit &>(dialog).sle_name, "汁\r"); });
        tree.of_addbrother(item("01001"));
        EXPECT_EQ(codes(), "01 饮料, 01001 水, 01007 茶, 01008 汁, 99 杂");
        EXPECT_EQ(tree.of_currentitemhandle(), item("01008"));
        tree.of_addchild(item("01001"));
        EXPECT_EQ(codes(), "01 饮料, 01001 水, 01001001 汁, 01007 茶, 01008 汁, 99 杂");
        // After adding a child the parent stays chosen, whereas a new brother is chosen itself.
        EXPECT_EQ(tree.of_currentitemhandle(), item("01001"));
    }
    {
        // Only the last three digits are typed: "002" under 01 makes 01002, and the item moves up
        // to its place before 01007.
        const InDialogs code([](Window &dialog) { type(static_cast<w_dict_edit &>(dialog).sle_code, "002\r新\r"); });
        tree.of_modify(item("01008"));
        EXPECT_EQ(codes(), "01 饮料, 01001 水, 01001001 汁, 01002 新, 01007 茶, 99 杂");
    }
    // Two deletions are confirmed and the third is declined, which is why 01007 is still there at
    // the end.
    const Answers answers{1, 1, 2};
    tree.of_deleteitem(item("01001001"));
    // 01001001 was the only child of 01001, so its parent becomes an end again. The next item, 99,
    // stands at the top and has no parent to report.
    EXPECT_EQ(form.tv_main.told, "01001 is an end");
    tree.of_deleteitem(item("99"));
    EXPECT_EQ(form.tv_main.told, "");
    tree.of_deleteitem(item("01007"));
    EXPECT_EQ(codes(), "01 饮料, 01001 水, 01002 新, 01007 茶");
}

TEST_F(CodeTree, StaysAsItWasWhenAWriteFails)
{
    u_tv_db_ex &tree = form.tv_main;
    form.tv_main.refuse = true;
    const InDialogs name([](Window &dialog) { type(static_cast<w_dict_edit &>(dialog).sle_name, "新\r"); });
    const QString before = codes();
    // The deletion needs two of these, one for its question and one for the error that follows.
    const Answers answers{1, 1, 1, 1, 1};
    tree.of_addbrother(item("01001"));
    tree.of_addchild(item("01"));
    tree.of_modify(item("01"));
    tree.of_deleteitem(item("99"));
    EXPECT_EQ(codes(), before);
    EXPECT_EQ(answers.texts.last(), "删除数据出现错误!\r\n\r\n拒绝");
}

TEST_F(CodeTree, OpensItsMenuWithTheKeyboardToo)
{
    QString marked;
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [&marked] {
        if (auto *menu = qobject_cast<QMenu *>(QApplication::activePopupWidget())) {
            // An empty text means that a menu opened with no entry marked, which would leave the
            // arrow keys and Enter without a starting point.
            marked = menu->activeAction() ? menu->activeAction()->text() : "";
            menu->close();
        }
    });
    user.start(0);
    form.tv_main.i_b_canedit = true;
    press(form.tv_main, F10Key, WithShift);
    EXPECT_EQ(marked, "增加同级");
}

TEST_F(CodeTree, ReadsALevelBeforeItAddsToIt)
{
    // This form reads its levels one at a time, so the children of 01 have not been fetched when
    // the new one is asked for.
    Form &unopened = *new Form(false);
    openwindow(unopened);
    idle();
    u_tv_db_ex &tree = unopened.tv_main;
    const InDialogs name([](Window &dialog) { type(static_cast<w_dict_edit &>(dialog).sle_name, "汁\r"); });
    tree.of_addchild(tree.of_getitem_by_data("01"));
    // The old children have to be in the tree as well, and the new code has to be 01008: without
    // reading first, the level would seem empty.
    for (const QString code : {"01001", "01007", "01008"})
        EXPECT_EQ(tree.of_getparentdata(tree.of_getitem_by_data(code)).text(), "01") << code.toStdString();
}

// The details are products: they follow a new code, and the user is first asked about unsaved ones.
TEST_F(CodeTree, KeepsItsDetailsInStep)
{
    const auto products = [this] { return rows(form.dw_detail, "spmc spdl"); };
    u_tv_db_ex &tree = form.tv_main;
    tree.selectitem(item("01007"));
    EXPECT_EQ(products(), "绿茶 01007");
    {
        // Changes the code and leaves the name as it is; the second Enter accepts the dialog.
        const InDialogs code([](Window &dialog) { type(static_cast<w_dict_edit &>(dialog).sle_code, "009\r\r"); });
        tree.of_modify(item("01007"));
        EXPECT_EQ(products(), "绿茶 01009");
        EXPECT_EQ(rows("select spdl from p_spxxb"), "01009");
    }
    const QString before = codes();
    form.dw_detail.setitem(1, "spmc", "红茶");
    {
        // Each of the four operations asks about the unsaved product first, and 3 calls it off
        // before anything happens.
        const Answers stay{3, 3, 3, 3};
        tree.of_addbrother(item("01009"));
        tree.of_addchild(item("01009"));
        tree.of_modify(item("01009"));
        tree.of_deleteitem(item("01009"));
        EXPECT_EQ(products(), "红茶 01009");
    }
    // The first answer gives up the unsaved name, the second confirms the deletion.
    const Answers drop{2, 1};
    tree.of_deleteitem(item("01009"));
    EXPECT_NE(codes(), before);
    EXPECT_EQ(products(), "");
    // Deleting a category does not delete its products, and the name that was given up has not
    // reached the table.
    EXPECT_EQ(rows("select spmc from p_spxxb"), "绿茶");
}
