/*
 * Tests the window in which lists of codes are maintained, above all what happens when an entry is
 * in use or another desk changes the table at the same time. Each test opens the window on the
 * lists it names, clicks the buttons and answers the dialogs through hooks that last as long as
 * their objects. Results are read from the grid and from the table, since the two can differ once
 * somebody else has written.
 */
#include "templates/w_dict_manage.h"

#include "platform/ui/lifecycle.h"
#include "templates/templates.h"
#include "templates/w_dict_edit.h"
#include "tests/company.h"
#include "uibase/uibase.h"

namespace
{
struct Lists : w_dict_manage {
    // The text goes into an SQL condition, so the names come with their quotes and commas.
    explicit Lists(const QString &shown) { i_s_wherelist = shown; }
};
}

class CodeLists : public CompanyTest
{
protected:
    CodeLists()
    {
        registeruibase();
        registertemplates();
    }
    ~CodeLists() override { Lifecycle::deleteall(); }

    static Lists &open(const QString &shown = "'areas','yhbm'")
    {
        // Registered anew at each call, with its own copy of `shown`, because the factory runs
        // only when the sheet is opened.
        registerclass("lists", [shown] { return new Lists(shown); });
        auto &w = *static_cast<Lists *>(opensheet("lists"));
        idle();
        return w;
    }
};

TEST_F(CodeLists, ChangeEntryByEntry)
{
    // Two levels of one and two digits: the first entry is 1, and those below it are 101 and 102.
    run("insert into t_dictlist (dictid, cname, levelcount, levellen, orderid) values ('AREAS', '地区', 2, '12', 0)");
    run("delete from t_dict where dictid = 'YHBM' and val > '02'");
    must(sqlca.commit());
    Lists &w = open();
    const auto stored = [](const QString &list) {
        return rows("select val, display, theend from t_dict where dictid = ? order by val", {list});
    };
    const InDialogs dialogs([](Window &window) { type(static_cast<w_dict_edit &>(window).sle_name, "新\r"); });
    click(w.uo_addbrother);
    click(w.uo_addchild);
    EXPECT_FALSE(w.uo_addchild.enabled()); // there is no third level
    click(w.uo_addbrother);
    EXPECT_EQ(stored("AREAS"), "1 新 0\n101 新 1\n102 新 1");
    {
        // Four boxes: the question for 102, question and refusal for 1, and the question for 101.
        const Answers sure{1, 1, 1, 1};
        click(w.uo_delete); // 102
        w.dw_dict_manage.scrolltorow(1);
        click(w.uo_delete); // 101 is below it
        EXPECT_EQ(sure.texts.last(), "该数据已经被使用，不能删除！");
        w.dw_dict_manage.scrolltorow(2);
        click(w.uo_delete);
    }
    // With its last child gone, the entry counts as an end again.
    EXPECT_EQ(stored("AREAS"), "1 新 1");

    run("insert into p_yhxxb (yhcode, yhdm, yhmc, yhbm) values (11, '11', '甲', '02')");
    press(w.tv_dictlist, DownKey);
    click(w.uo_edit);
    w.dw_dict_manage.scrolltorow(2);
    const Answers sure{1, 1};
    click(w.uo_delete); // somebody works there
    EXPECT_EQ(stored("YHBM"), "01 新 1\n02 财务部 1");
}

TEST_F(CodeLists, KeepEntriesThatPaymentsUse)
{
    // Each record is completed below with the lowest code of its list, which is the entry in the
    // first row. Incomes and expenses share the column kxxm, so djtype decides which list a
    // payment uses.
    const struct {
        QString list, record;
    } uses[] = {{"'sfkfs'", "p_payment (fplsh, djtype, zhcode) select '1', 'XSK'"},
                {"'sfkfs'", "p_paymentother (djtype, zhcode) select 'SK'"},
                {"'srxm'", "p_paymentother (djtype, kxxm) select 'SK'"},
                {"'zcxm'", "p_paymentother (djtype, kxxm) select 'FK'"}};
    for (const auto &c : uses) {
        // Leaves only the record of this case as a reason to refuse.
        run("delete from p_payment; delete from p_paymentother");
        run("insert into " + c.record + ", min(val) from t_dict where dictid = " + c.list);
        must(sqlca.commit());
        Lists &w = open(c.list);
        const Answers sure{1, 1};
        click(w.uo_delete);
        EXPECT_EQ(sure.texts.last(), "该数据已经被使用，不能删除！") << c.record.toStdString();
        // The next case needs a window that shows another list.
        closewindow(&w);
        idle();
    }
}

TEST_F(CodeLists, KeepAnEntryThatWasUsedOrChangedWhileTheDialogWasOpen)
{
    // The second case builds on the first: the name 市场部 has stayed, and now a user belongs to the
    // department.
    const struct {
        QString meanwhile, refusal, stored;
    } cases[] = {
        {"update t_dict set display = '市场部' where dictid = 'YHBM' and val = '01'",
         "该数据已经在别处被修改或删除，不能保存！", "01 市场部"},
        {"update p_yhxxb set yhbm = '01'", "该数据已经被使用，不能修改编码！", "01 市场部"},
    };
    Lists &w = open();
    for (const auto &c : cases) {
        const InDialogs dialogs([&](Window &window) {
            // Runs while the dialog is open, so the window has already read the old state when it
            // comes to saving.
            run(c.meanwhile + "; commit");
            auto &edit = static_cast<w_dict_edit &>(window);
            edit.sle_code.settext("00");
            click(edit.cb_ok);
        });
        const Answers told{1};
        click(w.uo_edit);
        EXPECT_EQ(told.texts.join(""), c.refusal);
        // After a refusal the grid shows what is stored now, not what the user saw before.
        EXPECT_EQ(rows(w.dw_dict_manage, "val display").section('\n', 0, 0), c.stored);
    }
}

TEST_F(CodeLists, TakeEntriesFromTwoDesksAtOnce)
{
    const auto elsewhere = [](const QString &code) {
        run("insert into t_dict (dictid, val, display) values ('YHBM', ?, '仓库'); commit", {code});
    };
    run("delete from t_dict where dictid = 'YHBM' and val > '01'; commit");
    Lists &w = open();
    // Comes after the window has read its rows. That the dialog still offers 03 shows that the
    // next code is taken from the table.
    elsewhere("02");
    QStringList offered;
    const InDialogs dialogs([&](Window &window) {
        auto &edit = static_cast<w_dict_edit &>(window);
        offered.append(edit.sle_code.text());
        // Only the first dialog loses its code to the other desk; the second attempt, with 04,
        // goes through.
        if (offered.size() == 1)
            elsewhere("03");
        type(edit.sle_name, "新\r");
    });
    {
        const Answers told{1};
        click(w.uo_addbrother);
        EXPECT_EQ(told.texts.join(""), "编码 03 已经存在！");
    }
    click(w.uo_addbrother);
    EXPECT_EQ(offered.join(' '), "03 04");
    // The grid has also picked up the two entries that were made elsewhere.
    EXPECT_EQ(rows(w.dw_dict_manage, "val"), "01\n02\n03\n04");
}
