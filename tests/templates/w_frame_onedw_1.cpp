/*
 * Tests a window with a single editable grid, using a small warehouse list: saving, refusing,
 * undoing, filtering and closing. The fixture fills the table with three rows, numbers the new
 * ones from a sequence and opens the window. The tests then compare what the grid shows with what
 * stored() reads from the database, since a refused save must leave the two different. Several
 * tests change the table with run() to act as another user or to make the database fail.
 */
#include "templates/w_frame_onedw_1.h"

#include "platform/ui/lifecycle.h"
#include "templates/templates.h"
#include "tests/company.h"
#include "uibase/data/n_custom_message.h"
#include "uibase/uibase.h"

namespace
{
// The warehouses, of which none may be called 禁.
struct Warehouses : w_frame_onedw_1 {
    Warehouses()
    {
        dw_main.setdataobject("warehouses");
        // The code column is hidden, so nobody can type it. New rows get it from the sequence when
        // they are saved.
        dw_main.i_s_fillsequencecol = "ckcode";
        dw_main.i_s_sequence = "pubsequence";
        dw_main.i_i_sequencefilltype = 3;
    }
    // A result of -1 refuses the save. The text set here is the one that the message box then
    // shows, as the first test checks.
    int pfc_validate() override
    {
        usemessage.stringparm = "不允许";
        return dw_main.findvalue("ckmc", "禁", 1, dw_main.rowcount()) > 0 ? -1 : 0;
    }
};

class OneGrid : public CompanyTest
{
protected:
    OneGrid()
    {
        registeruibase();
        registertemplates();
        registerdefinition("warehouses", R"(grid(processing=1)
            table(updatetable=p_stock select="select ckmc, lxr, ckcode from p_stock order by ckcode")
            column(name=ckmc coltype=char(50) title="仓库")
            column(name=lxr coltype=char(20) title="联系人")
            column(name=ckcode coltype=long key=yes visible=0))");
        run("delete from p_stock");
        run("insert into p_stock (ckcode, ckmc, lxr) values (1, '东', '甲'), (2, '西', '乙'), (3, '东二', null)");
        // The sequence lags behind the codes 1 to 3 that are already used. The first new row is
        // still expected to get 4, not a duplicate.
        run("insert into pubsequence (sequence, val) values (3, 1)");
        registerclass("warehouses", [] { return new Warehouses; });
        openwindow("w_mismdimain");
        window = static_cast<Warehouses *>(opensheet("warehouses"));
    }
    ~OneGrid() override { Lifecycle::deleteall(); }

    static QString stored() { return rows("select ckmc, lxr from p_stock order by ckcode"); }

    Warehouses *window;
};
}

TEST_F(OneGrid, KeepsWhatTheUserTypesAfterTheSave)
{
    auto &w = *window;
    idle();
    type("南\t丁"); // into the first cell, replacing its text
    constexpr int ctrl = 2;
    // Ctrl+N adds a row and Ctrl+S saves, including the text in the cell that is still being
    // edited.
    press(w.dw_main, 'N', ctrl);
    type("北\t丙");
    press(w.dw_main, 'S', ctrl);
    EXPECT_EQ(stored(), "南 丁\n西 乙\n东二 null\n北 丙");

    w.dw_main.moveto(1, 1);
    click(w.uo_delete);
    // With the first row deleted, this goes into the one that moved up, 西. The refusal must hold
    // back the deletion as well as the new name.
    type("禁");
    {
        const Answers told{1};
        click(w.uo_save);
        EXPECT_EQ(told.texts.join(""), "不允许");
    }
    EXPECT_EQ(stored(), "南 丁\n西 乙\n东二 null\n北 丙");

    w.dw_main.setitem(1, "ckmc", "重");
    // The trigger stops inserts alone, so the deletion and the changed name get through before the
    // new row fails. All of it must be undone together, and the new row must lose the number it
    // was given, so that the next save can start afresh.
    run("create temp trigger refuse before insert on p_stock begin select raise(abort, 'full'); end");
    click(w.uo_new);
    type("新");
    click(w.uo_save);
    EXPECT_EQ(closewindow(findwindow("w_dberror")), 1); // the only message
    EXPECT_EQ(rows(w.dw_main, "ckmc ckcode"), "重 2\n东二 3\n北 4\n新 null");
    click(w.uo_rollback);
    EXPECT_EQ(rows(w.dw_main, "ckmc lxr"), stored());
}

TEST_F(OneGrid, KeepsVisibleRowsInPlaceWhenTheyAreReadAgain)
{
    auto &list = window->dw_main;
    list.deleterow(1);
    click(window->uo_rollback);
    idle();
    EXPECT_EQ(list.describe("grid.firstrowonpage") + ' ' + list.describe("grid.lastrowonpage"), "1 3");
    // Row numbers equal codes from here on, 99 rows in all.
    for (int key = 4; key <= 99; key++)
        run("insert into p_stock (ckcode, ckmc) values (?, ?)", {key, QString("库%1").arg(key)});
    must(sqlca.commit());
    click(window->uo_rollback);
    idle();
    list.moveto(60, 1);
    list.showagain(55, 0);
    // Every later row moves up by one, so 库55 is now row 54. The expected names show that the
    // place is found again by row, not by number.
    run("delete from p_stock where ckcode = 2"); // on another desk
    must(sqlca.commit());
    click(window->uo_rollback);
    idle();
    const auto name = [&](int row) { return list.getitem(row, "ckmc").text(); };
    const auto shown = [&] { return name(list.describe("grid.firstrowonpage").toInt()) + name(list.getrow()); };
    EXPECT_EQ(shown(), "库55库60");
    // Since code 2 is gone, row 20 is 库21. Moving code 10 to the end makes it row 19, and it must
    // still be the first visible one.
    list.showagain(20, 0);
    run("update p_stock set ckcode = 200 where ckcode = 10"); // above the visible rows
    must(sqlca.commit());
    click(window->uo_rollback);
    idle();
    EXPECT_EQ(shown(), "库21库60");
}

TEST_F(OneGrid, AsksBeforeChangesAreLost)
{
    const struct {
        QString name;
        int answer;
        bool closes;
        QString stored;
    } cases[] = {
        {"南", 3, false, "东"},
        {"禁", 1, false, "东"}, // refused
        {"南", 2, true, "东"},
        {"南", 1, true, "南"},
    };
    for (const auto &c : cases) {
        // The window is opened anew by name, since the one from the fixture no longer exists after
        // a case that closes it.
        auto &w = *static_cast<Warehouses *>(opensheet("warehouses"));
        w.dw_main.setitem(1, "ckmc", c.name);
        // A refused save shows a second box after the question.
        const Answers asked = c.name == "禁" ? Answers{c.answer, 1} : Answers{c.answer};
        click(w.uo_exit);
        EXPECT_EQ(isinvalid(findwindow("warehouses")), c.closes);
        EXPECT_EQ(rows("select ckmc from p_stock where ckcode = 1"), c.stored);
    }
}

TEST_F(OneGrid, DropsMoreThanAFewChangesOnlyOnceTheUserAgrees)
{
    const struct {
        int added, answer; // 0 = nothing is asked
        QString left;
    } cases[] = {
        {1, 0, ""}, // may be just the mistake
        {3, 2, "南 丁\n南 丁\n南 丁"},
        {3, 1, ""},
    };
    for (const auto &c : cases) {
        // Called directly, because the button would ask about the rows left over from the case
        // before.
        window->pfc_rollback();
        for (int row = 0; row < c.added; row++) {
            click(window->uo_new);
            type("南\t丁");
        }
        const Answers asked = c.answer ? Answers{c.answer} : Answers{};
        click(window->uo_rollback);
        EXPECT_TRUE(!c.answer || asked.texts.value(0).startsWith("有 3 行修改还没有保存"));
        // Takes over the text of the cell still being edited, which rows() would otherwise miss.
        window->of_accept();
        // Skips the three stored warehouses, leaving the added rows.
        EXPECT_EQ(rows(window->dw_main, "ckmc lxr").section('\n', 3), c.left);
    }
}

TEST_F(OneGrid, ShowsRowsThatContainTheTypedText)
{
    auto &w = *window;
    click(w.uo_filter);
    type("东");
    EXPECT_EQ(rows(w.dw_main, "ckmc"), "东\n东二");
    // Quote, tilde and percent are to be searched for as plain text and not to break the filter.
    // Nothing contains them, so the list is empty.
    type("\"~%");
    EXPECT_EQ(rows(w.dw_main, "ckmc"), "");
    click(w.uo_new); // shows all again
    EXPECT_EQ(rows(w.dw_main, "ckmc"), "东\n西\n东二\nnull");
    w.dw_main.setitem(4, "ckmc", "南");
    w.dw_main.setitem(2, "ckmc", "西1（大）");
    click(w.uo_filter);
    // The full-width １ finds the ordinary 1. The unsaved row 南 stays visible although it does not
    // match.
    type("西１（");
    EXPECT_EQ(rows(w.dw_main, "ckmc"), "西1（大）\n南");
    w.dw_main.setfocus();
    click(w.uo_filter);
    type("东");
    EXPECT_EQ(rows(w.dw_main, "ckmc"), "东\n东二\n南") << "the row found before keeps its name";
    click(w.uo_filter); // starts a new search
    type("二");
    EXPECT_EQ(rows(w.dw_main, "ckmc"), "东二\n南");
}
