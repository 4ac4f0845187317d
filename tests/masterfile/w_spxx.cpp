#include "masterfile/w_spxx.h"

#include "platform/ui/keyboard.h"
#include "templates/w_dict_edit.h"
#include "tests/masterfile/masterdata.h"
#include "vantor/n_cst_spec.h"

#include <QApplication>
#include <QClipboard>
#include <QMimeData>

using Products = MasterData;

TEST_F(Products, AreAddedWithoutTheMouse)
{
    auto &window = open<w_spxx>("w_spxx"); // at the first category with products
    u_dw &grid = window.dw_detail;
    enter(grid, grid.rowcount(), "spdm", "");
    for (int i = 1; i <= 20; i++) {
        press(grid, DownKey);
        type(grid, "\r乌龙茶" + QString::number(i));
    }
    enter(grid, grid.rowcount(), "spdm", "103\r"); // of another category
    {
        const Answers told{1};
        window.pfc_full_update();
        EXPECT_EQ(told.texts.join(""), "您输入了重复的商品编码！不能保存！");
    }
    EXPECT_EQ(grid.rowcount(), 22);
    EXPECT_EQ(rows("select count(*) from p_spxxb"), "3");
    type(grid, "A9"); // the cell at fault is current
    EXPECT_EQ(window.pfc_full_update(), 1);
    EXPECT_EQ(rows("select min(spdm), max(spdm), count(distinct spdm) from p_spxxb where spmc like '乌龙茶%'"),
              "104 A9 20");
    EXPECT_EQ(rows("select spdm, pycode, spdl, useit from p_spxxb where spmc = '乌龙茶19'"), "122 wlc19 01001 1");
}

TEST_F(Products, GetTheFirstCodeThatNobodyHas)
{
    run("insert into p_spxxb (spcode, spdm, spmc, spdl) with recursive n(i) as"
        " (select 98 union all select i + 1 from n where i < 1200)"
        " select 1000 + i, 'k' || i, '卷纸', '02' from n where i <> 1150");
    run("update p_spxxb set spdm = 'K99-1' where spcode = 13; commit");
    auto &window = open<w_spxx>("w_spxx");
    enter(window.dw_detail, 2, "spdm", "K97\r");
    press(window.dw_detail, DownKey);
    EXPECT_EQ(rows(window.dw_detail, "spdm"), "101\nK97\nK1150");

    enter(window.dw_detail, 3, "spdm", "6901234567892\r"); // the next barcode is that of other goods
    press(window.dw_detail, DownKey);
    EXPECT_EQ(rows(window.dw_detail, "spdm"), "101\nK97\n6901234567892\nK1150");
}

TEST_F(Products, AreShownAtOnceWhereverTheFirstOnesAre)
{
    const struct {
        QString change, category;
    } cases[] = {
        {"update p_spxxb set spdl = '02'", "02"},
        {"update p_spxxb set spdl = '01' where spcode = 13", "01"}, // a group may have its own
        {"update p_spxxb set useit = 0 where spdl = '01'", "02"},   // and they are hidden
        {"delete from p_spxxb", "01001"},                           // where the first ones will go
    };
    gnv_spec.of_setini("Local", "SP_Show_All", "0");
    for (const auto &c : cases) {
        run(c.change);
        must(sqlca.commit());
        auto &window = open<w_spxx>("w_spxx");
        EXPECT_EQ(window.tv_main.of_getdata(window.tv_main.of_currentitemhandle()).text(), c.category);
        click(window.uo_exit);
    }
}

TEST_F(Products, AreFoundByTheirInitialsHoweverTheyCame)
{
    auto &window = open<w_spxx>("w_spxx");
    click(window.uo_add);
    setclipboardtext("201\t花茶\t\t1L\r\n202\t白茶\tbai\t1L\r\n");
    window.dw_detail.pfc_pastefromexcel();
    click(window.uo_save);
    EXPECT_EQ(rows("select pycode from p_spxxb where spdm like '20_' order by spdm"), "hc\nbai");
}

TEST_F(Products, ArePastedUnderTheirHeadingsAndNoLongerThanTheirColumns)
{
    auto &window = open<w_spxx>("w_spxx");
    u_dw &products = window.dw_detail;
    click(window.uo_add);
    setclipboardtext("201\t花茶\thc\t1L\t瓶\t一二三四五六七八九十多\t12\t690\t1\t2\t3\t4\t13%\t100\t5\t0\r\n");
    {
        const Answers told{1};
        products.pfc_pastefromexcel();
        EXPECT_TRUE(told.texts.join("").endsWith("201  一二三四五六七八九十多"));
    }
    const Answers told{1};
    enter(products, products.getrow(), "txm", "12345678901234567890123\r12345678901234567890\r");
    EXPECT_EQ(told.texts.join('|'), "数据 12345678901234567890123 太长，最多 20 个字!如果要取消输入请按取消键(ESC)");
    click(window.uo_save);
    EXPECT_EQ(rows("select spbz, txm, dj, cbj, pfj, lsj, slv, kcsx, kcxx, useit from p_spxxb where spdm = '201'"),
              "null 12345678901234567890 1 1 3 4 13 100 5 0");
}

TEST_F(Products, TakeACellOfSeveralLinesAsOneAndOtherQuotesAsTheyAre)
{
    auto &window = open<w_spxx>("w_spxx");
    click(window.uo_add);
    setclipboardtext("201\t\"花茶\n\"\"浓\"\" 5\"\"\"\t\t1L\r\n"
                     "202\t\"\t\t\"\r\n203\t\"红茶\" 5\"\t\t1L\r\n"); // not every spreadsheet quotes
    window.dw_detail.pfc_pastefromexcel();
    EXPECT_EQ(rows(window.dw_detail, "spdm spmc spgg").section('\n', 2),
              "201 花茶 \"浓\" 5\" 1L\n202 \" \"\n203 \"红茶\" 5\" 1L");
}

// Their stock and documents belong to the codes.
TEST_F(Products, KeepTheirCodesWhenOthersArePasted)
{
    run("update p_spxxb set spdm = '0' || spdm where spdm = '103'"); // of another category
    must(sqlca.commit());
    const QString taken = "您输入了重复的商品编码！不能保存！";
    const struct {
        QString text, listed, asked = {}, refusal = {};
    } cases[] = {
        {"201\t花茶\n102\t滇红\n202\t白茶\n", "101 绿茶\n102 滇红\n201 花茶\n202 白茶", "102  红茶 → 滇红"},
        {"201\n\t\n202\n", "101 绿茶\n102 红茶\n201 null\n202 null"}, // codes alone, and a line without
        {" １０２\t滇红\n\t花茶\n", "101 绿茶\n102 滇红\n103 花茶", "102  红茶 → 滇红"},
        {"101\t龙井\n101\t毛峰\n", "101 龙井\n102 红茶\n101 毛峰", "101  绿茶 → 龙井", taken},
        {"103\t花茶\n201\t白茶\n", "101 绿茶\n102 红茶\n201 白茶", "0103  花茶"}, // spreadsheets cut the code
        {"101\t 绿 茶\n编码2\t花茶\n", "101  绿 茶\n102 红茶\n编码2 花茶"},
        {"编码\t名称\n茶一\t花茶\n", "101 绿茶\n102 红茶\n茶一 花茶"},
        {"名称\t拼音码\n3号龙井\tlj\n滇红\tdh\n", "101 绿茶\n102 红茶\n103 3号龙井\n104 滇红"},
        {"3号龙井\tlj\n滇红\t\n", "101 绿茶\n102 红茶\n103 3号龙井\n104 滇红"},
    };
    auto &window = open<w_spxx>("w_spxx");
    for (const auto &c : cases) {
        setclipboardtext(c.text);
        for (const QString pointedat : {"spdm", "spmc"}) {
            click(window.uo_rollback);
            window.dw_detail.setcolumn(pointedat);
            const Answers asked = c.asked.isEmpty() ? Answers{} : Answers{1};
            window.dw_detail.pfc_pastefromexcel();
            EXPECT_TRUE(asked.texts.join("").contains(c.asked));
            EXPECT_EQ(rows(window.dw_detail, "spdm spmc"), c.listed);
        }
        if (!c.refusal.isEmpty()) {
            const Answers told{1};
            click(window.uo_save);
            EXPECT_EQ(told.texts.join(""), c.refusal);
        }
    }
}

// A blank cell says nothing, and what has no meaning in its column is told.
TEST_F(Products, KeepWhatPastedCellsDoNotChange)
{
    run("update p_spxxb set txm = '690', dj = 1");
    run("update p_spxxb set spdm = '0101' where spdm = '101'");
    must(sqlca.commit());
    const QString below = "<tr><td align=\"left\"><br></td></tr><tr><td><b>7</b></td></tr>",
                  beside = "<tr><td align=\"left\"><br></td><td><b>7</b></td></tr>";
    const struct {
        QString pointedat, text, listed, told = {}, html = {};
    } cases[] = {
        {"spdm", "101\t\t\t3L\t\t\t\t\t￥1,280.5\n", "0101 绿茶 3L 690 1280.5\n102 红茶 null 690 1"},
        {"spdm", "101\t\t\t\t\t\t\t6.9E+12\t2.64元\n", "0101 绿茶 null 690 2.64\n102 红茶 null 690 1", "0101  6.9E+12"},
        {"spgg", "2L\t\t\t\t#N/A\t面议\n", "0101 绿茶 2L 690 1\n102 红茶 null 690 1", "0101  #N/A\r\n0101  面议"},
        {"spmc", "龙井\n滇红\n", "0101 龙井 null 690 1\n102 滇红 null 690 1", "102  红茶 → 滇红\r\n\r\n要粘贴吗?"},
        {"spmc", "一月价目表\t\n厂家编码\t商品编码\t规格\t进价(2026年)\t条码\n1\t102\t2L\t0.85\t691\n",
         "0101 绿茶 null 690 1\n102 红茶 2L 691 0.85", "：\r\n\r\n“厂家编码”列"},
        {"spgg", "规格\t单价\t2026年单价\n2L\t2\t3\n", "0101 绿茶 2L 690 2\n102 红茶 null 690 1", "“2026年单价”列"},
        {"dj", "单价\n2\n3\n", "0101 绿茶 null 690 2\n102 红茶 null 690 3"},
        {"dj", "2026年新价\n2\n3\n", "0101 绿茶 null 690 2\n102 红茶 null 690 3"},
        {"txm", "新条码\n7\n8\n", "0101 绿茶 null 7 1\n102 红茶 null 8 1"},
        {"dj", "面议\n3\n", "0101 绿茶 null 690 1\n102 红茶 null 690 3", "0101  面议"},
        {"dj", "\n7\n", "0101 绿茶 null 690 1\n102 红茶 null 690 7"},
        // LibreOffice leaves blank cells before the first filled one out of its text, but not always behind a filter.
        {"dj", "7\n", "0101 绿茶 null 690 1\n102 红茶 null 690 7", {}, below},
        {"dj", "\n7\n", "0101 绿茶 null 690 1\n102 红茶 null 690 7", {}, below},
        {"txm", "7\n", "0101 绿茶 null 690 7\n102 红茶 null 690 1", {}, beside},
    };
    auto &window = open<w_spxx>("w_spxx");
    for (const auto &c : cases) {
        click(window.uo_rollback);
        window.dw_detail.setcolumn(c.pointedat);
        auto *marked = new QMimeData;
        marked->setText(c.text);
        marked->setHtml("<meta name=\"generator\" content=\"LibreOffice 7.4.7.2 (Linux)\"/><table>" + c.html);
        QApplication::clipboard()->setMimeData(marked);
        const Answers told = c.told.isEmpty() ? Answers{} : Answers{1};
        window.dw_detail.pfc_pastefromexcel();
        EXPECT_TRUE(told.texts.join("").endsWith(c.told)) << told.texts.join("").toStdString();
        EXPECT_EQ(rows(window.dw_detail, "spdm spmc spgg txm dj"), c.listed) << c.text.toStdString();
    }
}

TEST_F(Products, OutOfUseAreListedUnlessTheMachineHidesThem)
{
    run("update p_spxxb set useit = 0 where spdm = '102'");
    must(sqlca.commit());
    auto &window = open<w_spxx>("w_spxx");
    EXPECT_EQ(rows(window.dw_detail, "spdm"), "101\n102");
    gnv_spec.of_setini("Local", "SP_Show_All", "0");
    click(window.uo_rollback); // reads again
    EXPECT_EQ(rows(window.dw_detail, "spdm"), "101");
}

TEST_F(Products, KeepTheirLimitsApart)
{
    const struct {
        QString column, text, upper, lower;
        bool refused;
    } cases[] = {
        {"kcsx", "1", "", "", false},     {"kcsx", "0", "", "0", true},  {"kcsx", "1", "", "0", false},
        {"kcxx", "5", "5", "", true},     {"kcxx", "", "5", "2", false}, {"kcxx", "4.99", "5", "", false},
        {"kcsx", "10", "20", "9", false}, // as numbers, not as texts
    };
    auto &window = open<w_spxx>("w_spxx");
    u_dw &grid = window.dw_detail;
    for (const auto &c : cases) {
        grid.setcell(1, "kcsx", c.upper);
        grid.setcell(1, "kcxx", c.lower);
        const Answers told = c.refused ? Answers{1} : Answers{};
        enter(grid, 1, c.column, (c.text.isEmpty() ? "\b" : c.text) + '\r');
        EXPECT_EQ(grid.getcolumnname() == c.column, c.refused) << c.column.toStdString() << c.text.toStdString();
        type(grid, "\x1b");
    }
}

TEST_F(Products, CostWhatTheyAreBoughtForUntilThereIsStock)
{
    const struct {
        QString stock, cost;
    } cases[] = {{"", "9"}, {"0", "9"}, {"-1", "9"}, {"0.4", "7"}};
    for (const auto &c : cases) {
        run("update p_spxxb set dj = 7, cbj = 7 where spcode = 11");
        run("delete from p_spkcb");
        if (!c.stock.isEmpty())
            run("insert into p_spkcb (ckcode, spcode, sltotal) values (31, 11, ?)", {c.stock});
        must(sqlca.commit());
        auto &window = open<w_spxx>("w_spxx");
        enter(window.dw_detail, 1, "dj", "9\r");
        window.pfc_full_update();
        EXPECT_EQ(rows("select dj, cbj from p_spxxb where spcode = 11"), "9 " + c.cost) << c.stock.toStdString();
        click(window.uo_exit);
    }
}

TEST_F(Products, ThatWereSetUpWithoutAPriceTakeALaterOne)
{
    run("insert into p_spqcb (synd, spcode, ckcode, qjxh, sltotal) values (2004, 11, 31, 0, 5), (2004, 12, 31, 0, 5)");
    EXPECT_EQ(gnv_spec.of_init_depot(2004, 31), "");
    run("insert into p_spxsdetail (fplsh, detailid, spcode, costprice) values ('XSD', 1, 11, 0), ('XSD', 2, 12, 0)");
    must(sqlca.commit());
    auto &window = open<w_spxx>("w_spxx");
    for (const char *price : {"9\r", "8\r"}) { // the second finds a cost
        enter(window.dw_detail, 1, "dj", price);
        click(window.uo_save);
    }
    EXPECT_EQ(rows("select dj, cbj, cb, costprice from p_spxxb p join p_kclog l on l.spcode = p.spcode"
                   " join p_spxsdetail d on d.spcode = p.spcode order by spdm"),
              "8 9 9 9\nnull null 0 0");
}

TEST_F(Products, KeepTheirCostWhenTheStockCannotBeRead)
{
    const QString before = rows("select dj, cbj from p_spxxb where spcode = 11");
    auto &window = open<w_spxx>("w_spxx");
    enter(window.dw_detail, 1, "dj", "9\r");
    run("alter table p_spkcb rename to elsewhere");
    must(sqlca.commit());
    const Answers told{1};
    EXPECT_EQ(window.pfc_full_update(), -1);
    EXPECT_EQ(told.texts.size(), 1);
    EXPECT_EQ(rows("select dj, cbj from p_spxxb where spcode = 11"), before);
    window.pfc_rollback();
}

TEST_F(Products, FollowTheirCategory)
{
    const QString categories = "select val, display, theend from t_dict where dictid = 'SPDL' order by val";
    auto &window = open<w_spxx>("w_spxx");
    const auto current = [&] { return window.tv_main.of_currentitemhandle(); };
    QString code, name;
    const InDialogs dialogs([&](Window &dialog) {
        auto &edit = static_cast<w_dict_edit &>(dialog);
        edit.sle_code.settext(code);
        edit.sle_name.settext(name);
        click(edit.cb_ok);
    });

    code = "007", name = "热饮";
    window.tv_main.of_modify(current());
    EXPECT_EQ(rows(categories), "01 饮料 0\n01007 热饮 1\n02 纸品 1");
    EXPECT_EQ(rows("select spdm from p_spxxb where spdl = '01007'"), "101\n102");
    EXPECT_EQ(rows(window.dw_detail, "spdm"), "101\n102");

    run("update p_spxxb set useit = 0");
    must(sqlca.commit());
    {
        const Answers answers{1, 1};
        window.tv_main.of_deleteitem(current());
        EXPECT_EQ(answers.texts.last(), "删除数据出现错误!\r\n\r\n已经有属于本类别的商品，不能删除！");
    }
    choose(window, "02");
    code = "001", name = "抽纸";
    window.tv_main.of_addchild(current());
    EXPECT_EQ(rows(categories), "01 饮料 0\n01007 热饮 1\n02 纸品 0\n02001 抽纸 1");
    choose(window, "02001");
    const Answers sure{1};
    window.tv_main.of_deleteitem(current());
    EXPECT_EQ(rows(categories), "01 饮料 0\n01007 热饮 1\n02 纸品 1");
}

TEST_F(Products, KeepTheirInputWhileTheCategoriesChange)
{
    auto &window = open<w_spxx>("w_spxx");
    enter(window.dw_detail, 1, "spmc", "青茶"); // still being typed
    run("update t_dict set val = '01002' where val = '01001'; update p_spxxb set spdl = '01002' where spdl = '01001';"
        "update t_dict set display = '纸' where dictid = 'SPDL' and val = '02';"
        "insert into t_dict (dictid, val, display) values ('SPDL', '02001', '抽纸'), ('SPDL', '03', '酒')");
    must(sqlca.commit());
    window.of_activated();
    EXPECT_EQ(outline(window.tv_main), "01 饮料(01001 茶 01002 茶) 02 纸(02001 抽纸) 03 酒");
    EXPECT_EQ(window.pfc_full_update(), 1);
    click(window.uo_rollback);
    EXPECT_EQ(outline(window.tv_main), "01 饮料(01002 茶) 02 纸(02001 抽纸) 03 酒");
    EXPECT_EQ(rows(window.dw_detail, "spmc"), "青茶\n红茶");
}

TEST_F(Products, GetCategoriesFromTwoDesksAtATime)
{
    const auto elsewhere = [](const QString &code) {
        run("insert into t_dict (dictid, val, display) values ('SPDL', ?, '茶具'); commit", {code});
    };
    auto &window = open<w_spxx>("w_spxx"); // at 01001
    elsewhere("01002");
    QStringList offered;
    const InDialogs dialogs([&](Window &dialog) {
        auto &edit = static_cast<w_dict_edit &>(dialog);
        offered.append(edit.sle_code.text());
        if (offered.size() == 1)
            elsewhere("01003");
        type(edit.sle_name, "花茶\r");
    });
    {
        const Answers told{1};
        window.tv_main.of_addbrother(window.tv_main.of_currentitemhandle());
        EXPECT_EQ(told.texts.join(""), "增加数据出现错误!\r\n\r\n编码 01003 已经存在！");
    }
    window.tv_main.of_addbrother(window.tv_main.of_currentitemhandle());
    EXPECT_EQ(offered.join(' '), "003 004");
    EXPECT_EQ(outline(window.tv_main), "01 饮料(01001 茶 01002 茶具 01003 茶具 01004 花茶) 02 纸品");
}

TEST_F(Products, LoseNoCategoryThatChangedWhileADialogStood)
{
    const QString categories = "select val, display from t_dict where dictid = 'SPDL' order by val";
    const QString gone = "delete from t_dict where dictid = 'SPDL' and val = '03'",
                  renamed = "update t_dict set display = '白酒' where dictid = 'SPDL' and val = '03'",
                  parent = "insert into t_dict (dictid, val, display) values ('SPDL', '03009', '啤酒')";
    const struct {
        void (u_tv_db_ex::*action)(int);
        QString meanwhile;
    } cases[] = {{&u_tv_db_ex::of_addchild, gone},
                 {&u_tv_db_ex::of_modify, renamed},
                 {&u_tv_db_ex::of_modify, parent},
                 {&u_tv_db_ex::of_deleteitem, parent}};
    auto &window = open<w_spxx>("w_spxx");
    u_tv_db_ex &tree = window.tv_main;
    const InDialogs dialogs([](Window &dialog) {
        auto &edit = static_cast<w_dict_edit &>(dialog);
        edit.sle_code.settext(edit.sle_code.text().size() == 2 ? "07" : "007");
        type(edit.sle_name, "新\r");
    });
    for (const auto &c : cases) {
        run("delete from t_dict where dictid = 'SPDL' and val >= '03';"
            "insert into t_dict (dictid, val, display) values ('SPDL', '03', '酒'); commit");
        click(window.uo_rollback);
        run(c.meanwhile + "; commit");
        const QString before = rows(categories);
        const Answers told = c.action == &u_tv_db_ex::of_deleteitem ? Answers{1, 1} : Answers{1};
        (tree.*c.action)(tree.of_getitem_by_data("03"));
        EXPECT_EQ(rows(categories), before) << c.meanwhile.toStdString();
    }
}
