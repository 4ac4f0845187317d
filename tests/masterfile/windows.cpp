#include "masterfile/w_set_dj_paper.h"
#include "templates/w_frame.h"
#include "templates/w_mismdimain.h"
#include "tests/masterfile/masterdata.h"

#include <QMenuBar>

TEST_F(MasterData, IsStoredWhenTheUserSaysSo)
{
    const struct {
        QString window, item, grid, column, before, stored;
    } cases[] = {
        {"w_ckxx", "", "dw_main", "ckmc", "一号", "select ckmc from p_stock where ckcode = 31"},
        {"w_cx_kh", "21", "dw_detail", "p_cx_kh_detail_cxj", "1.5", "select cxj from p_cx_kh_detail"},
        {"w_dwxx", "", "dw_main", "dwmc", "本公司", "select dwmc from p_dwxxb"},
        {"w_gysxx", "", "dw_main", "khmc", "茶厂", "select khmc from p_khxxb where khcode = 23"},
        {"w_kh_xyed", "", "dw_main", "alert_line", "null", "select alert_line from p_khxxb where khcode = 21"},
        {"w_khxx", "", "dw_main", "khmc", "甲店", "select khmc from p_khxxb where khcode = 21"},
        {"w_khxx", "", "dw_detail", "p_khspxx_dj", "1.8", "select dj from p_khspxx where khcode = 21"},
        {"w_spxx", "01001", "dw_detail", "spmc", "绿茶", "select spmc from p_spxxb where spcode = 11"},
        {"w_yhxx", "01", "dw_detail", "yhmc", "王", "select yhmc from p_yhxxb where yhcode = 41"},
    };
    constexpr int yes = 1, no = 2, cancel = 3;
    for (const auto &c : cases) {
        SCOPED_TRACE((c.window + '.' + c.column).toStdString());
        const auto open = [&]() -> w_frame & {
            auto &window = MasterData::open<w_frame>(c.window);
            choose(window, c.item);
            return window;
        };
        const auto change = [&](w_frame &window) { enter(grid(window, c.grid), 1, c.column, "1"); };
        const auto shown = [&](w_frame &window) { return rows(grid(window, c.grid), c.column).section('\n', 0, 0); };

        w_frame &window = open();
        EXPECT_EQ(shown(window), c.before);
        change(window);
        click(window.uo_rollback);
        EXPECT_EQ(shown(window), c.before);
        change(window);
        {
            const Answers answers{cancel, no};
            click(window.uo_exit);
            EXPECT_EQ(shown(window), "1");
            click(window.uo_exit);
        }
        w_frame &again = open();
        EXPECT_EQ(shown(again), c.before);
        change(again);
        {
            const Answers answers{yes};
            click(again.uo_exit);
        }
        EXPECT_EQ(rows(c.stored), "1");
        w_frame &last = open();
        EXPECT_EQ(shown(last), "1");
        click(last.uo_exit); // nothing to ask
    }
}

// After 恢复 the user types on in the same cell, and must not change another customer's price.
TEST_F(MasterData, KeepsTheCursorInItsCellWhenReadAgain)
{
    run("insert into p_khspxx (khcode, spcode, dj) values (21, 12, 2.8), (22, 11, 1.7), (22, 12, 2.7)");
    must(sqlca.commit());
    const struct {
        QString window, item, grid, column, stored, after;
    } cases[] = {
        {"w_ckxx", "", "dw_main", "ckmc", "select ckmc from p_stock order by ckcode", "一号\n7"},
        {"w_khxx", "", "dw_detail", "p_khspxx_dj", "select dj from p_khspxx order by khcode, spcode",
         "1.8\n2.8\n1.7\n7"},
        {"w_spxx", "01001", "dw_detail", "pfj", "select pfj from p_spxxb order by spcode", "2\n7\n5"},
    };
    for (const auto &c : cases) {
        auto &window = open<w_frame>(c.window);
        choose(window, c.item);
        if (c.window == "w_khxx")
            grid(window, "dw_main").scrolltorow(2);
        enter(grid(window, c.grid), 2, c.column, "5");
        click(window.uo_rollback);
        type("7\t");
        click(window.uo_save);
        EXPECT_EQ(rows(c.stored), c.after);
    }

    auto &stores = open<w_frame>("w_ckxx");
    press(grid(stores, "dw_main"), 'N', WithCtrl);
    type("三号\t");
    for (int again = 0; again < 2; again++) {
        click(stores.uo_rollback);
        type("8\t"); // the row is gone, and the others keep their names
    }
    click(stores.uo_save);
    EXPECT_EQ(rows(cases[0].stored), cases[0].after);
}

TEST_F(MasterData, NamesTheCompanyInTheStatusBar)
{
    auto &window = open<w_frame>("w_dwxx");
    enter(grid(window, "dw_main"), 1, "dwmc", "新公司");
    click(window.uo_save);
    EXPECT_EQ(static_cast<w_mismdimain *>(Frame::current())->uo_statusbar.of_gettext(4), "新公司");
}

TEST_F(MasterData, IsNotSavedInTheWrongCellsWithoutAQuestion)
{
    const struct {
        QString window, item, grid, typed, told;
    } cases[] = {
        {"w_spxx", "01001", "dw_detail", "花茶\r3.5", "花茶 3.5：编码 花茶 好像是名称"},
        {"w_spxx", "01001", "dw_detail", "201\r花茶\r550ml", "201 花茶：拼音码 550ml 不是拼音"},
        {"w_spxx", "01001", "dw_detail", "202\r花茶\rhuacha\r550ml", ""},
        {"w_spxx", "01001", "dw_detail", "203\r7喜\r7xi\r1L", ""},
        {"w_khxx", "", "dw_main", "老地方\r张三\r5553002",
         "老地方 张三：编码 老地方 好像是名称|老地方 张三：拼音码 5553002 不是拼音"},
        {"w_gysxx", "", "dw_main", "G2\r花厂\r李四", "G2 花厂：拼音码 李四 不是拼音"},
        {"w_yhxx", "01", "dw_detail", "王芳\r1380", "王芳 1380：编码 王芳 好像是名称"},
    };
    for (const auto &c : cases) {
        auto &window = open<w_frame>(c.window);
        choose(window, c.item);
        u_dw &records = grid(window, c.grid);
        records.scrolltorow(records.rowcount());
        press(records, DownKey);
        press(records, 'A', 2);
        type(c.typed + '\r');
        const Answers answers = c.told.isEmpty() ? Answers{} : Answers{1};
        EXPECT_EQ(window.pfc_full_update(), 1);
        EXPECT_EQ(answers.texts.join("").section("\r\n\r\n", 1, 1).replace("\r\n", "|"), c.told);
    }
}

TEST_F(MasterData, HasACodeFromTheFirstRecordOn)
{
    run("delete from p_spxxb; insert into p_yhxxb (yhcode, yhdm, yhmc, yhbm) values (43, '01', '周', '02')");
    must(sqlca.commit());
    const struct {
        QString window, item, saved, codes;
    } cases[] = {
        {"w_spxx", "01001", "select spdm, spmc from p_spxxb order by spdm", "000001 甲\n000002 乙"},
        {"w_yhxx", "03", "select yhdm, yhmc from p_yhxxb where yhbm = '03' order by yhdm", "02 甲\n03 乙"},
    };
    for (const auto &c : cases) {
        auto &window = open<w_frame>(c.window);
        choose(window, c.item);
        press(grid(window, "dw_detail"), InsertKey);
        type("\r甲");
        press(grid(window, "dw_detail"), DownKey);
        type("\r乙");
        EXPECT_EQ(window.pfc_full_update(), 1);
        EXPECT_EQ(rows(c.saved), c.codes);
    }
}

TEST_F(MasterData, HasNoSpecialPricesAboveTheUsualWithoutAQuestion)
{
    run("update p_spxxb set lsj = 3");
    must(sqlca.commit());
    const struct {
        QString window, item, column, told;
    } cases[] = {
        {"w_khxx", "", "p_khspxx_dj", "101 绿茶：客户价 20 高于零售价 3"},
        {"w_cx_kh", "21", "p_cx_kh_detail_cxj", "101 绿茶：促销价 20 高于批发价 2"},
    };
    for (const auto &c : cases) {
        auto &window = open<w_frame>(c.window);
        choose(window, c.item);
        enter(grid(window, "dw_detail"), 1, c.column, "20");
        const Answers declined{2};
        EXPECT_EQ(window.pfc_full_update(), -1);
        EXPECT_EQ(declined.texts.join("").section("\r\n\r\n", 1, 1), c.told);
        click(window.uo_rollback);
    }
}

TEST_F(MasterData, IsInFrontWhenTheUserIsAskedToSaveIt)
{
    auto &stores = open<w_frame>("w_ckxx"), &customers = open<w_frame>("w_khxx"), &products = open<w_frame>("w_spxx");
    enter(grid(products, "dw_detail"), 1, "dj", "1\r");
    stores.bringtotop();
    enter(grid(stores, "dw_main"), 1, "ckmc", "总"); // without Enter
    customers.bringtotop();
    idle();

    constexpr int yes = 1, no = 2, cancel = 3;
    QStringList asked;
    QList<int> answers;
    setmessageboxhook([&](const MessageBoxCall &call) {
        asked.append(Frame::current()->activesheet()->title() + ": " + call.text);
        return answers.isEmpty() ? 1 : answers.takeFirst();
    });
    const auto leave = [&](const QList<int> &user) {
        answers = user;
        asked.clear();
        closewindow(Frame::current());
        return asked.join(", ");
    };
    const QString products_first = "商品基本信息: 数据是否需要保存?, 仓库信息: 数据是否需要保存?";
    EXPECT_EQ(leave({no, cancel}), products_first);
    EXPECT_EQ(Frame::current()->sheets().size(), 3);
    EXPECT_EQ(leave({cancel}), "仓库信息: 数据是否需要保存?") << "which is in front";

    products.bringtotop();
    grid(products, "dw_detail").setfocus();
    enter(grid(products, "dw_detail"), 1, "pfj", "1.2.3");
    customers.bringtotop();
    idle();
    EXPECT_EQ(leave({}), "商品基本信息: 数据 1.2.3 无效!如果要取消输入请按取消键(ESC)");
    idle();
    type("\x1b");
    EXPECT_EQ(leave({yes, cancel}), products_first);
    EXPECT_EQ(rows("select dj, pfj from p_spxxb where spcode = 11"), "1 2");
    setmessageboxhook(unexpectedbox);
}

TEST_F(MasterData, IsKeptWhileItIsNeededAndOtherwiseDeletedCompletely)
{
    const struct {
        QString window, item, grid, column, shown, refusal;
    } needed[] = {
        {"w_khxx", "", "dw_main", "khmc", "甲店", "该客户已经有单据，不能删除！"},
        {"w_gysxx", "", "dw_main", "khmc", "茶厂", "该供应商已经有单据，不能删除！"},
        {"w_spxx", "01001", "dw_detail", "spmc", "绿茶", "该商品已经有单据，不能删除！"},
        {"w_ckxx", "", "dw_main", "ckmc", "一号", "该仓库已经有单据，不能删除！"},
        {"w_yhxx", "01", "dw_detail", "yhmc", "王", "该职员已经有单据，不能删除！"},
    };
    run("insert into p_spxs (fplsh, saletype, khcode, handler) values ('XSD1', 'XSD', 21, 41)");
    run("insert into p_spxsdetail (fplsh, detailid, spcode, ckcode) values ('XSD1', 1, 11, 31)");
    run("insert into p_sprkd (fplsh, rkfplx, khcode) values ('JHD1', 'JHD', 23)");
    run("insert into p_spkcb (ckcode, spcode, sltotal) values (31, 11, 0)");
    run("insert into p_spqcb (synd, ckcode, spcode, qjxh, sltotal) values (2004, 31, 11, 0, 5)");
    run("insert into p_user_privilege (yhdm, itemid) values ('11', '01')");
    run("update p_khxxb set handler = 41 where khcode = 22");
    must(sqlca.commit());
    const QString belongings = "select (select count(*) from p_khspxx), (select count(*) from p_cx_kh),"
                               " (select count(*) from p_cx_kh_detail), (select count(*) from p_spkcb),"
                               " (select count(*) from p_spqcb), (select count(*) from p_user_privilege),"
                               " (select count(handler) from p_khxxb)";
    const auto remove = [&](const auto &c) -> w_frame & {
        auto &window = open<w_frame>(c.window);
        choose(window, c.item);
        u_dw &rows = grid(window, c.grid);
        rows.moveto(rows.findvalue(c.column, c.shown, 1, rows.rowcount()), 1);
        rows.deleterow(rows.getrow());
        return window;
    };
    for (const auto &c : needed) {
        const Answers told{1};
        remove(c);
        EXPECT_EQ(told.texts.join(""), c.refusal);
    }

    run("delete from p_spxs");
    run("delete from p_spxsdetail");
    run("delete from p_sprkd");
    must(sqlca.commit());
    EXPECT_EQ(rows(belongings), "1 1 1 1 1 1 1");
    for (const auto &c : needed) {
        const Answers sure = c.window == "w_khxx" ? Answers{1} : Answers{};
        click(remove(c).uo_save);
    }
    EXPECT_EQ(rows(belongings), "0 0 0 0 0 0 0");
    EXPECT_EQ(rows("select khmc from p_khxxb"), "乙店");
    EXPECT_EQ(rows("select spmc from p_spxxb"), "红茶\n卷纸");
    EXPECT_EQ(rows("select ckmc from p_stock"), "二号");
    EXPECT_EQ(rows("select yhdm from p_yhxxb"), "00\n12");
}

TEST_F(MasterData, NamesACodeThatAnotherDeskHasTaken)
{
    run("insert into p_user_privilege (yhdm, itemid) values ('12', '01')");
    const struct {
        QString window, grid, column, meanwhile, refusal = "编码 N9 已经存在！";
    } cases[] = {
        {"w_khxx", "dw_main", "khdm", "insert into p_khxxb (khcode, khdm, khmc, khlx) values (91, 'n9', '丁店', '02')"},
        {"w_gysxx", "dw_main", "khdm",
         "insert into p_khxxb (khcode, khdm, khmc, khlx) values (92, 'n9', '茶园', '01')"},
        {"w_yhxx", "dw_detail", "yhdm",
         "insert into p_yhxxb (yhcode, yhdm, yhmc) values (93, 'N9', '赵');"
         "insert into p_user_privilege (yhdm, itemid) values ('N9', '01')"},
        {"w_spxx", "dw_detail", "spdm", "insert into p_spxxb (spcode, spdm, spmc, spdl) values (94, 'N9', '笔', '02')",
         "您输入了重复的商品编码！不能保存！"},
    };
    for (const auto &c : cases) {
        auto &window = open<w_frame>(c.window);
        u_dw &rows = grid(window, c.grid);
        enter(rows, rows.rowcount(), c.column, "N9\r");
        run(c.meanwhile + "; commit");
        {
            const Answers told{1};
            EXPECT_EQ(window.pfc_full_update(), -1);
            EXPECT_EQ(told.texts.join(""), c.refusal);
        }
        idle();
        type("N8"); // the cell at fault has the focus
        EXPECT_EQ(window.pfc_full_update(), 1);
        EXPECT_EQ(rows.getitem(rows.rowcount(), c.column), "N8") << c.window.toStdString();
    }
}

TEST_F(MasterData, KeepsAnUnfinishedEntryDuringALookAtTheMenu)
{
    const auto alt = [] {
        for (const QEvent::Type each : {QEvent::ShortcutOverride, QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent event(each, Qt::Key_Alt, each == QEvent::KeyRelease ? Qt::NoModifier : Qt::AltModifier);
            QApplication::sendEvent(QApplication::focusWidget(), &event);
        }
        idle();
    };
    auto &window = open<w_frame>("w_ckxx");
    type("总");
    alt();
    EXPECT_TRUE(Frame::current()->menubar()->hasFocus());
    alt();
    type("仓\r");
    EXPECT_EQ(rows(grid(window, "dw_main"), "ckmc"), "总仓\n二号");
}

TEST_F(MasterData, IncludesThePaperSizeOfDocuments)
{
    for (const bool save : {false, true}) {
        const InDialogs dialogs([&](Window &window) {
            auto &dialog = static_cast<w_set_dj_paper &>(window);
            type(dialog.dw_1, "210\r99\r5");
            if (save)
                click(dialog.cb_1);
            click(dialog.cb_2);
        });
        openwindow("w_set_dj_paper");
        EXPECT_EQ(rows("select paperwidth, paperheight, rowsofpage from t_user_paper"),
                  save ? "210 99 5" : "241 140 8");
    }

    const InDialogs dialogs([](Window &window) {
        auto &dialog = static_cast<w_set_dj_paper &>(window);
        dialog.dw_1.setitem(1, "useit", "1");
        dialog.dw_1.setitem(1, "rowsofpage", Value());
        {
            const Answers told{1};
            click(dialog.cb_1);
        }
        type("6");
        click(dialog.cb_1);
        click(dialog.cb_2);
    });
    openwindow("w_set_dj_paper");
    EXPECT_EQ(rows("select rowsofpage, useit from t_user_paper"), "6 1");
}

TEST_F(MasterData, KeepsTheTypedPaperSizeWhenTheCommitFails)
{
    run("pragma foreign_keys = on");
    run("create table checked (at integer references p_stock deferrable initially deferred)");
    run("create trigger spoil after update on t_user_paper begin insert into checked values (77); end");
    must(sqlca.commit());
    const QString stored = "select paperwidth from t_user_paper";
    const InDialogs dialogs([&](Window &window) {
        auto &dialog = static_cast<w_set_dj_paper &>(window);
        type(dialog.dw_1, "210");
        Answers answers{1};
        click(dialog.cb_1);
        EXPECT_EQ(answers.texts, QStringList{"FOREIGN KEY constraint failed"});
        EXPECT_EQ(rows(stored), "241");
        run("drop trigger spoil");
        click(dialog.cb_1);
        click(dialog.cb_2);
    });
    openwindow("w_set_dj_paper");
    EXPECT_EQ(rows(stored), "210");
}
