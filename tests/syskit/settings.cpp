/*
 * Drives the administration windows with simulated clicks and keys and checks what they leave in
 * the company, the ini files and the registry. Most tests prepare rows, work in a modal dialog
 * through in() or insettings(), and read the tables afterwards. As in() rolls back once the dialog
 * has closed, those queries see what was really committed, so a test commits its own rows first if
 * they must last. Upgrade files pass through offer(), which answers the file dialog, and
 * upgrade(), which returns the log.
 */
#include "syskit/syskit.h"
#include "syskit/w_default.h"
#include "syskit/w_delete_jh_xs.h"
#include "syskit/w_sys_set.h"
#include "syskit/w_upgrade_db.h"

#include "platform/system/profile.h"
#include "platform/ui/lifecycle.h"
#include "services/colwidth.h"
#include "services/sequence.h"
#include "tests/company.h"

#include <QDir>
#include <QStringEncoder>

class Administration : public CompanyTest
{
protected:
    Administration() { registersyskit(); }
    ~Administration() override
    {
        // The hook set by offer() captures this fixture, so it must not outlive it.
        setfiledialoghook(unexpectedfiledialog);
        Lifecycle::deleteall();
    }

    // Opens the dialog, works in it and leaves it with Esc. Then rolls back what it did not commit.
    template <class T> void in(const QString &name, const std::function<void(T &)> &work)
    {
        // Without this flag a dialog that never opened would go unnoticed, because the checks
        // inside work would simply not run.
        bool stood = false;
        const InDialogs dialogs([&](Window &window) {
            stood = true;
            idle();
            // The cast is not checked: T has to be the class that name opens.
            work(static_cast<T &>(window));
            type("\x1b");
        });
        // Returns only when the dialog has closed; the callback above runs in the meantime.
        openwindow(name);
        EXPECT_TRUE(stood);
        sqlca.rollback();
    }
    // Works on one page of w_sys_set: 1 has the key counter and the initials, 2 the parameters and
    // 3 the upgrade.
    void insettings(int page, const std::function<void(w_sys_set &)> &work)
    {
        in<w_sys_set>("w_sys_set", [&](w_sys_set &window) {
            window.tab_1.selecttab(page);
            work(window);
        });
    }

    // Only prepares the file and the answer to the file dialog; the upgrade starts when a window
    // asks for the file.
    void offer(const QByteArray &upgradefile)
    {
        writebytes(folder.filePath("new.VUP"), upgradefile);
        setfiledialoghook([this](const FileDialogCall &) { return folder.filePath("new.VUP"); });
    }
    // Returns the log with bare line feeds, or an empty text if the file was refused before its
    // first statement. The log is copied inside the callback, while the window still exists.
    QString upgrade(const QByteArray &upgradefile)
    {
        QString log;
        offer(upgradefile);
        insettings(3, [&](w_sys_set &window) {
            click(window.cb_4);
            log = window.mle_1.text().remove('\r');
        });
        return log;
    }
    // Runs the upgrade files of the folder data on a company that has had none of them.
    void upgradefromdata()
    {
        run("update p_basicarg set csz = '20261226' where csmc = 'DBVER'");
        must(sqlca.commit());
        const QDir data(":/data");
        // The order matters, as a file that is not newer than DBVER is refused.
        for (const QString &name : data.entryList({"*.VUP"}, QDir::Files, QDir::Name)) {
            QFile each(data.filePath(name));
            EXPECT_TRUE(each.open(QIODevice::ReadOnly));
            const QString log = upgrade(each.readAll());
            // Only the last line is checked, because an upgrade may succeed with harmless errors
            // in its log.
            EXPECT_TRUE(log.endsWith("恭喜升级成功！")) << name.toStdString() << '\n' << log.toStdString();
        }
    }
    static QString parameter(const QString &name) { return rows("select csz from p_basicarg where csmc = ?", {name}); }
};

TEST_F(Administration, IsForTheAdministratorAlone)
{
    gnv_logininf.of_setuser("01", "张三");
    // Each number answers one message box in turn, and texts collects what the boxes said.
    Answers answers{1, 1};
    // This window refuses at once, so it is not opened through in(), which expects a dialog to
    // stand. w_upgrade_db does open and refuses only when its button is clicked.
    openwindow("w_sys_set");
    in<w_upgrade_db>("w_upgrade_db", [](w_upgrade_db &window) { click(window.cb_4); });
    EXPECT_EQ(answers.texts, QStringList(2, "本模块仅有管理员可以使用!"));
}

TEST_F(Administration, ShowsParametersAsTheProgramReadsThem)
{
    run("delete from p_basicarg where csmc = 'xs_price'");
    // Only "false", in any letter case, clears a tick. A missing row, an empty value and "no" all
    // count as true.
    for (const auto &[name, value] : {std::pair("xs_zk", "FALSE"), {"xt_price", ""}, {"xt_zk", "no"}})
        run("update p_basicarg set csz = ? where csmc = ?", {value, name});
    must(sqlca.commit());
    insettings(2, [](w_sys_set &w) {
        QString ticks;
        for (CheckBox *box : {&w.cbx_xs_price, &w.cbx_xs_zk, &w.cbx_xt_price, &w.cbx_xt_zk, &w.cbx_kc_query_cbj}) {
            ticks += box->checked() ? 'x' : '-';
            // A blank flips the box, so each value stored below is the opposite of the tick seen
            // here.
            type(*box, " ");
        }
        EXPECT_EQ(ticks, "x-xxx");
    });
    // The row that was deleted above is back, and the values are now written in lower case.
    EXPECT_EQ(rows("select csmc, csz from p_basicarg where csz in ('true', 'false') order by csmc"),
              "kc_query_cbj false\nxs_price false\nxs_zk true\nxt_price false\nxt_zk false");
}

TEST_F(Administration, StoresAnyFirstPasswordButAnEmptyOne)
{
    insettings(2, [](w_sys_set &window) {
        const Answers refusal{1};
        press(window.sle_default_pwd, 'A', WithCtrl);
        press(window.sle_default_pwd, BackspaceKey);
        // Leaving the emptied field brings up one message, and the old value stays.
        type("\t");
        EXPECT_EQ(parameter("default_pwd"), "brevak");
        type(window.sle_default_pwd, "welcome"); // and leaves without Enter
    });
    EXPECT_EQ(parameter("default_pwd"), "welcome");
}

TEST_F(Administration, MovesTheCounterBeyondKeysThatWereRolledBack)
{
    // Drawing a key raises the stored counter, and the rollback below takes it back although 2 to
    // 6 have been handed out.
    for (int key = 2; key <= 6; ++key)
        EXPECT_EQ(f_drawkey("pubsequence"), key);
    sqlca.rollback();
    Answers answers{1};
    insettings(1, [](w_sys_set &window) { click(window.cb_6); });
    // 106 is 100 above 6, the last key drawn. Counting from the stored value after the rollback
    // would give a lower number.
    EXPECT_EQ(answers.texts.value(0), "成功!目前序列值为:106");
    EXPECT_EQ(rows("select max(sequence) from pubsequence"), "106");
}

TEST_F(Administration, FillsMissingInitialsOfBothTablesEvenIfOneFails)
{
    // Null and blanks both count as missing, while 'tea' is an entry to be kept although it is not
    // what the name would give.
    run("insert into p_spxxb (spcode, spdm, spmc, pycode) values (1, '1', '螺丝', null), (2, '2', '扳手', '  '),"
        " (3, '3', '红茶', 'tea')");
    run("insert into p_khxxb (khcode, khlx, khmc) values (4, '02', '张三')");
    run("create trigger stop before update on p_spxxb when new.spcode = 2 begin select raise(abort, 'no'); end");
    must(sqlca.commit());
    const QString codes = "select pycode from p_spxxb union all select pycode from p_khxxb";
    Answers answers{1, 1, 1};
    insettings(1, [](w_sys_set &window) { click(window.cb_8); });
    // The trigger stops only the second row, yet the first stays null too: a table is filled
    // completely or not at all. The customers are filled regardless.
    EXPECT_EQ(rows(codes), "null\n  \ntea\nzs");
    run("drop trigger stop");
    insettings(1, [](w_sys_set &window) { click(window.cb_8); });
    EXPECT_EQ(rows(codes), "ls\nbs\ntea\nzs");
    // The first run shows the text of the trigger and still reports its end; the second run only
    // reports its end.
    EXPECT_EQ(answers.texts.join(' '), "no 刷新结束！ 刷新结束！");
}

TEST_F(Administration, LogsEachStatementOfAnUpgrade)
{
    const QString good = "升级结束 ， 恭喜升级成功！", bad = "升级结束 ， 升级没有成功！";
    // Logged when a statement creates what exists or drops what is missing. It does not keep the
    // upgrade from succeeding.
    const QString harmless = "出现错误，但是并不会影响升级效果!\n";
    const QString named = "20040102insert into extra values ('螺丝 a');";
    // A file starts with its version in eight digits, followed by statements separated by
    // semicolons. Each one is numbered in the log, even an empty one, so a bare version gives
    // entry 01. After an error the rest still runs and earlier inserts stay, but the version does
    // not advance. Rollbacks are refused, also within an insert. One more entry follows only if
    // storing the version fails, as in the last case.
    const struct {
        QByteArray file;
        // The statements run in upper case, including their literals, which is why 'a' arrives as
        // 'A' and gone is reported as GONE. The Chinese text must survive UTF-8, with or without a
        // byte order mark, and GB18030.
        QString log, version, extra;
    } cases[] = {
        {"20040102", "01 升级成功!\n" + good, "20040102", ""},
        {"99999999;insert into extra values (1);\r\n", "01 升级成功!\n02 升级成功!\n" + good, "20040101", "1"},
        {"20040102\r\ncreate table extra (a); drop view gone; insert into extra values (2)",
         "01 " + harmless + "02 " + harmless + "03 升级成功!\n" + good, "20040102", "2"},
        {"20040102insert into extra values (1); delete from gone; insert into extra values (3);",
         "01 升级成功!\n02 错误，错误信息为：-141no such table: GONE\n03 升级成功!\n" + bad, "20040101", "1\n3"},
        {"20040102insert into extra values (1); rollback;",
         "01 升级成功!\n02 错误，错误信息为：-1升级文件不能使用这种语句！\n" + bad, "20040101", "1"},
        {"20040102insert into extra values (1); insert or rollback into p_basicarg (csmc) values ('DBVER'); commit",
         "01 升级成功!\n02 错误，错误信息为：-1升级文件不能使用这种语句！\n03 升级成功!\n" + bad, "20040101", "1"},
        {named.toUtf8(), "01 升级成功!\n" + good, "20040102", "螺丝 A"},
        {"\xef\xbb\xbf" + named.toUtf8(), "01 升级成功!\n" + good, "20040102", "螺丝 A"},
        {QStringEncoder("GB18030")(named), "01 升级成功!\n" + good, "20040102", "螺丝 A"},
        {"20040102alter table p_basicarg delete xym; delete from p_basicarg;",
         "01 升级成功!\n02 升级成功!\n03 错误，错误信息为：904table p_basicarg has no column named xym\n" + bad, "",
         ""},
    };
    run("create table extra (a char(20))");
    for (const auto &c : cases) {
        // An older version than those in the files, as they would be refused otherwise.
        run("update p_basicarg set csz = '20040101' where csmc = 'DBVER'");
        run("delete from extra");
        must(sqlca.commit());
        EXPECT_EQ(upgrade(c.file), c.log);
        EXPECT_EQ(parameter("DBVER"), c.version) << c.file.toStdString();
        EXPECT_EQ(rows("select a from extra"), c.extra) << c.file.toStdString();
    }
}

// If this fails, data/views.sql or DBVER has been changed without an upgrade file.
TEST_F(Administration, GivesOldCompaniesTheViewsOfNewOnes)
{
    const auto views = [] {
        // Blanks, line feeds and letter case are ignored, since an upgrade runs its statements in
        // upper case.
        return rows("select lower(replace(replace(sql, char(10), ''), ' ', '')) from sqlite_schema where type = 'view'"
                    " order by lower(name)")
            .toStdString(); // of which a failure shows only the lines that differ
    };
    const std::string made = views();
    const QString version = parameter("DBVER");
    // Every view is replaced under its own name, so one that the upgrade files forget to rebuild
    // shows up as a difference.
    for (const QString &view : rows("select name from sqlite_schema where type = 'view'").split('\n'))
        run("drop view " + view + "; create view " + view + " as select 'outdated'");
    upgradefromdata();
    EXPECT_EQ(views(), made);
    // The last upgrade file has to end at the version that new companies start with.
    EXPECT_EQ(parameter("DBVER"), version);
}

// 139.998 and 2 * 10.004 were paid in full; now they are 140.00 and 20.00.
TEST_F(Administration, SettlesFractionsOfAFenInOldCompanies)
{
    run("insert into p_spxs (fplsh, saletype, stat, payend) values"
        " ('XSD1', 'XSD', 100, '1'), ('XSD2', 'XSD', 100, '0')");
    // Each sale comes to 10 * 13.9998 = 139.998. Only XSD1 is marked as paid in full by payend, so
    // XSD2 must stay as it is.
    run("insert into p_spxsdetail (fplsh, detailid, shtotal, price) values"
        " ('XSD1', 1, 10, 13.9998), ('XSD2', 1, 10, 13.9998)");
    run("insert into p_sprkd (fplsh, rkfplx, stat, payend) values ('JHD1', 'JHD', 100, '1')");
    run("insert into p_sprkddetail (fplsh, detailid, shtotal, spjj) values"
        " ('JHD1', 1, 2, 5.002), ('JHD1', 2, 2, 5.002)");
    run("insert into p_payment (fplsh, djtype, stat) values"
        " ('JHK1', 'JHK', 100), ('JHK2', 'JHK', 100), ('XSK1', 'XSK', 100)");
    // JHD1 was paid in two parts: 15 + 5 + 0.008 = 20.008. Only the later row changes: with a
    // total of 20 it needs 5, and its bczk falls from 0.008 to 0. For XSD1 the total rises to 140,
    // so bczk takes up the missing 0.002.
    run("insert into p_paymentdetail (fplsh, detailid, ywfplsh, yg, needmoney, bck, bczk) values"
        " ('JHK1', 1, 'JHD1', 20.008, 20.008, 15, null), ('JHK2', 1, 'JHD1', 20.008, 5.008, 5, 0.008),"
        " ('XSK1', 1, 'XSD1', 139.998, 139.998, 139.998, null), ('XSK1', 2, 'XSD2', 139.998, 139.998, 139.99, null)");
    // upgradefromdata() sets the version back, so the files run twice; the second run must not
    // settle anything again.
    for (const char *time : {"first", "again"}) {
        upgradefromdata();
        EXPECT_EQ(rows("select ywfplsh, yg, needmoney, bck, bczk from p_paymentdetail order by fplsh, detailid"),
                  "JHD1 20.008 20.008 15 null\nJHD1 20 5 5 0\n"
                  "XSD1 140 140 139.998 0.002\nXSD2 139.998 139.998 139.99 null")
            << time;
    }
}

TEST_F(Administration, RefusesInvalidAndOldUpgradeFiles)
{
    const QString unreadable = "无法打开指定的升级文件！";
    // Empty files, binary files and files with a null byte are unreadable. A readable file is then
    // compared with DBVER and refused if it is older or the same.
    const struct {
        QByteArray file;
        QString message;
    } cases[] = {
        {"", unreadable},
        {"\x7f\x45LF\x02\x01\x01\xff\xfe", unreadable},
        {QByteArray("30000101") + '\0' + "delete from p_yhxxb;", unreadable},
        {"20030101delete from p_yhxxb;", "当前数据库版本比指定的升级文件更新，没有必要升级！"},
        {parameter("DBVER").toUtf8() + "delete from p_yhxxb;", "当前数据库版本就是指定的升级文件版本，没有必要升级！"},
    };
    for (const auto &c : cases) {
        Answers answers{1};
        EXPECT_EQ(upgrade(c.file), "");
        EXPECT_EQ(answers.texts.value(0), c.message);
    }
    // Each file carried a delete for this table, so the remaining user shows that none of them
    // ran.
    EXPECT_EQ(rows("select count(*) from p_yhxxb"), "1");
}

TEST_F(Administration, ReportsAnUpgradeAsFailedIfItsCommitFails)
{
    // SQLite checks references only when this is on. As the reference is deferred, the insert of
    // 77 passes and the error appears at the commit, which the log counts as entry 03.
    run("pragma foreign_keys = on");
    const QString version = parameter("DBVER");
    const QString log = upgrade("30000101create table extra (a references p_stock deferrable initially deferred);"
                                "insert into extra values (77);");
    EXPECT_TRUE(log.contains("02 升级成功!\n03 错误") && log.endsWith("升级没有成功！")) << log.toStdString();
    EXPECT_EQ(parameter("DBVER"), version);
}

TEST_F(Administration, PurgesOnlyWithValidDatesAndAfterAQuestion)
{
    run("insert into p_spxs (fplsh, saletype, shsj, stat) values ('XSD1', 'XSD', '2004-02-10', 100)");
    run("insert into p_spxsdetail (fplsh, detailid, shtotal, price) values ('XSD1', 1, 1, 5)");
    run("insert into p_payment (fplsh, djtype, stat) values ('XSK1', 'XSK', 100)");
    run("insert into p_paymentdetail (fplsh, detailid, ywfplsh, bck) values ('XSK1', 1, 'XSD1', 5)");
    must(sqlca.commit());
    // The answers belong to the five texts below: the missing choice, the invalid date, the
    // question declined with 2, the question accepted with 1, and the final report.
    Answers answers{1, 1, 2, 1, 1};
    in<w_delete_jh_xs>("w_delete_jh_xs", [](w_delete_jh_xs &window) {
        click(window.cb_1);
        type(window.cbx_xs, " \r"); // Enter purges nothing
        const QString begin = window.em_1.text();
        window.em_1.settext("");
        click(window.cb_1);
        window.em_1.settext(begin);
        click(window.cb_1);
        // Declining the question must leave the sale in place.
        EXPECT_EQ(rows("select fplsh from p_spxs"), "XSD1");
        click(window.cb_1);
    });
    const QString question = "请您确认如下操作：\r\n\r\n时间范围：2004年01月01日 - 2004年02月10日\r\n\r\n"
                             "*** 您需要清理所有已经结款的销售单及其款项数据\r\n\r\n";
    EXPECT_EQ(
        answers.texts,
        QStringList({"您没有选择需要清理的数据！", "请输入正确的日期！", question, question, "数据已经成功清理！"}));
    // The payment goes together with the sale that it settled.
    EXPECT_EQ(rows("select fplsh from p_spxs union all select fplsh from p_payment"), "");
}

TEST_F(Administration, StoresTheSettingsOfTheMachineWhenTheyChange)
{
    run("delete from p_stock");
    run("insert into p_stock (ckcode, ckmc) values (7, '乙仓'), (3, '甲仓')");
    must(sqlca.commit());
    // An empty part means that the setting has never been stored.
    const auto stored = [] {
        return QString::number(gnv_spec.of_getdepot()) + ',' + gnv_spec.of_getini("Local", "SP_Show_All") + ',' +
            gnv_spec.of_getini("Local", "FastToExcel");
    };
    in<w_default>("w_default", [&](w_default &window) {
        EXPECT_EQ(window.ddlb_ck.text(), "甲仓");
        // The list shows a depot, but merely opening the window stores nothing.
        EXPECT_EQ(stored(), "0,,");
        press(window.ddlb_ck, DownKey);
        window.tab_1.selecttab(2);
        type(window.cbx_show_all_sp, " ");
        // Each change is stored at once, while the window is still open, and the untouched
        // FastToExcel stays empty.
        EXPECT_EQ(stored(), "7,0,");
    });
    in<w_default>("w_default", [&](w_default &window) {
        EXPECT_EQ(window.ddlb_ck.text(), "乙仓");
        // FastToExcel has no entry yet and shows as ticked, so that is its default.
        EXPECT_TRUE(window.cbx_fasttoexcel.checked() && !window.cbx_show_all_sp.checked());
    });

    run("alter table p_stock rename to gone");
    Answers answers{1};
    in<w_default>("w_default", [](w_default &) {});
    EXPECT_EQ(answers.texts.value(0), "no such table: p_stock");
}

TEST_F(Administration, PermanentlyForgetsWhatTheMachineRemembers)
{
    const QString definition = "grid(processing=1) table() column(name=ckmc width=600)";
    const auto remembered = [] {
        return registryget(dwmargin + "\\id", "left") + ',' + registryget(dwprinter, "id") + ',' +
            profilestring("dwCol.ini", "id", "ckmc") + ',' + registryget(splitbarsavepos, "id");
    };
    registryset(dwmargin + "\\id", "left", "1");
    registryset(dwprinter, "id", "2");
    setprofilestring("dwCol.ini", "id", "ckmc", "300");
    registryset(splitbarsavepos, "id", "4");
    // Stands for a grid that stays open during the reset: it loads its stored width before and is
    // saved after.
    DataStore open;
    QString error;
    open.create(definition, error);
    f_loadcolwidth("id", open);
    open.modify("ckmc.width=900");

    in<w_default>("w_default", [&](w_default &window) {
        // The first question is declined and the second accepted, so cb_3 changes nothing and cb_1
        // clears the first two entries.
        const Answers answers{2, 1};
        window.tab_1.selecttab(2);
        click(window.uo_resets.cb_3);
        click(window.uo_resets.cb_1);
    });
    EXPECT_EQ(remembered(), ",,300,4");
    // The same buttons in this window clear the rest without asking.
    in<w_upgrade_db>("w_upgrade_db", [](w_upgrade_db &window) {
        click(window.uo_resets.cb_2);
        click(window.uo_resets.cb_3);
    });
    // Saving the open grid must not bring back the width that was just forgotten.
    f_savecolwidth("id", open);
    EXPECT_EQ(remembered(), ",,,");
}
