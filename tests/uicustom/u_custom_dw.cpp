/*
 * Tests a grid on a small table: the hooks it calls for inserted, changed and deleted rows, the
 * keys that leave a cell, and the messages for a refused save. Things overrides the hooks to log
 * them, and told() hands out the log and empties it, so each comparison covers the events since
 * the last one. The fixture commits its table before the grid reads it.
 */
#include "uicustom/u_custom_dw.h"

#include "platform/ui/opencontrol.h"
#include "tests/company.h"
#include "uibase/data/n_custom_message.h"

namespace
{
struct Things : u_custom_dw {
    using u_custom_dw::u_custom_dw;
    int pfc_modified() override { return note("modified"); }
    int pfc_nomodified() override { return note("clean"); }
    int pfc_zerorows() override { return note("empty"); }
    int pfc_afterinsertrow(int row) override { return note(QString("+%1").arg(row)); }
    // A result other than 0 keeps the row, so the row numbered kept survives a deletion.
    int pfc_beforedeleterow(int row) override { return note(QString("-%1").arg(row)), row == kept; }
    int keyup(int key, int) override { return note(QString("key%1").arg(key)); }

    int note(const QString &event) { return events.append(event), 0; }
    QString told() { return std::exchange(events, {}).join(' '); }
    QStringList events;
    int kept = 0;
};

class PlainGrid : public CompanyTest
{
protected:
    PlainGrid()
    {
        run("create table t_thing (id integer primary key, name char(10) not null, code char(10) unique)");
        run("insert into t_thing values (1, 'abc', 'x'), (2, 'b', 'y'), (3, 'c', 'z')");
        // Gives the column name the caption 名称, which the message for a missing value then uses.
        run("insert into t_sql_manage_field (tname, fname, fcname) values ('t_thing', 'name', '名称')");
        // The refused saves below are followed by a rollback, which would otherwise take the table
        // away too.
        must(sqlca.commit());
        openwindow(window);
        grid = opencontrol<Things>(window, {.width = 2000});
        EXPECT_EQ(grid->told(), "clean");
        QString error;
        EXPECT_TRUE(grid->of_getdatafromsql("select id, name, code from t_thing order by id", error));
        idle();
    }
    ~PlainGrid() override { Lifecycle::deleteall(); }

    Window &window = *new Window({.windowtype = WindowType::Popup});
    Things *grid;
};
}

TEST_F(PlainGrid, WorksOnAllRowsWithTheirHooks)
{
    // Text does not fit the integer id, and there is no column 9. Neither call raises an event, as
    // the next told() shows.
    EXPECT_EQ(grid->of_set_col_item(1, "no number"), -1);
    EXPECT_EQ(grid->of_set_col_item(9, 1), -1);
    grid->of_insertrows(2, 2);
    EXPECT_EQ(grid->told(), "+2 +2");
    EXPECT_EQ(grid->of_set_col_item(2, "n"), 1);
    EXPECT_EQ(grid->told(), "modified");

    // After two rows went in before row 2, the record with id 2 stands in row 4. Rows are deleted
    // from 5 down to 1, so the numbers of those still to come stay valid.
    grid->kept = 4;
    EXPECT_EQ(grid->of_delete_all_row(), 4);
    EXPECT_EQ(rows(*grid, "id name"), "2 n");
    EXPECT_EQ(grid->update(), 1);
    EXPECT_EQ(grid->told(), "-5 -4 -3 -2 -1 clean");
    EXPECT_EQ(rows("select id, name from t_thing"), "2 n");
}

TEST_F(PlainGrid, LeavesACellWithArrowsAndEnterAndAddsNoRow)
{
    // For the text abc the caret runs from 1, before the a, to 4, after the c. An arrow leaves the
    // cell at its end or when the whole text is selected; otherwise it moves inside the text.
    const struct {
        int caret, selected, key, column;
        bool leftover; // for keyup
    } cases[] = {{1, 0, LeftKey, 1, false},  {2, 0, LeftKey, 2, true},   {2, 0, RightKey, 2, true},
                 {4, 0, RightKey, 3, false}, {1, 3, RightKey, 3, false}, {2, 0, EnterKey, 3, false}};
    grid->setfocus();
    for (const auto &c : cases) {
        grid->setcolumn(2);
        grid->selecttext(c.caret, c.selected);
        press(*grid, c.key);
        EXPECT_EQ(grid->getcolumn(), c.column) << &c - cases;
        EXPECT_EQ(grid->told().contains(QString("key%1").arg(c.key)), c.leftover) << &c - cases;
    }
    // Six Enters lead from column 3 of row 1 to the last cell of row 3, so eight try to go beyond
    // it.
    type(QString(8, '\r'));
    EXPECT_EQ(grid->rowcount(), 3);

    grid->of_setentertotab(false);
    EXPECT_EQ(grid->keydown(EnterKey, 0), 0);
    EXPECT_FALSE(grid->told().contains("key13"));
}

TEST_F(PlainGrid, SaysWhyASaveIsRefused)
{
    const struct {
        QString before, column;
        Value value;
        QString explanation;
    } cases[] = {
        {"", "id", 1, "不允许重复的项目，出现重复值!"},
        {"", "code", "x", "不允许重复的项目，出现重复值!"},
        {"", "name", {}, "名称必须输入，请仔细检查!"},
        {"delete from t_sql_manage_field", "name", {}, "有些项目必须输入，请仔细检查!"},
        {"alter table t_thing rename column name to label", "name", "n",
         "表结构和程序中使用的不一致，可能是程序版本不一致，请联系软件开发商!"},
        {"drop table t_thing", "name", "n", "无法找到需要的表，可能是数据库遭到意外的破坏，请联系软件开发商!"},
        {"delete from t_thing", "name", "n",
         "这条记录已经在别处被修改或删除，不能保存！请按“恢复”或重新打开本窗口后再试。"},
    };
    for (const auto &c : cases) {
        grid->retrieve();
        // Runs after the retrieve, so the grid still holds row 3 when its record, column or table
        // is gone.
        if (!c.before.isEmpty())
            run(c.before);
        grid->setitem(3, c.column, c.value);
        EXPECT_EQ(grid->update(), -1);
        EXPECT_EQ(usemessage.stringparm.section("\r\n", 0, 0), c.explanation + "@@@出错行号=3");
        EXPECT_EQ(grid->getrow(), 3);
        // SQLite takes back schema changes as well, so the next case starts from the committed
        // table.
        sqlca.rollback();
    }
}

TEST_F(PlainGrid, SavesNothingWhileATypedTextIsRefused)
{
    grid->setitem(2, "name", "n");
    // Column 1 is the integer id, so the x cannot be accepted; the valid change in row 2 then
    // stays unsaved too.
    grid->setcolumn(1);
    type(*grid, "x");
    const Answers answers{1, 1};
    EXPECT_EQ(grid->update(), -1);
    EXPECT_EQ(rows("select name from t_thing where id = 2"), "b");
    type("\x1b");
    grid->setenabled(false);
    grid->setenabled(false);
    // Two boxes in the whole test: the refusal of x, and one reading false although setenabled
    // runs twice.
    EXPECT_EQ(answers.texts, QStringList({"数据 x 无效!", "false"}));
}
