/*
 * Drives the depot windows as a user would and compares stock, ledger, message boxes and printed
 * paper with expected text. A test usually walks through a table of cases: write(), or open() with
 * typing, fills a document, uo_save stores it, and uo_lock completes it, which is what changes the
 * stock. Answers holds the buttons to press in message boxes and collects their texts, so it has
 * to exist before the click that brings them up. Where cases share one company, later ones build
 * on the stock that earlier ones left, unless the loop resets it.
 */
#include "masterfile/w_spxx_tree.h"
#include "tests/depot/warehouses.h"
#include "tests/printed.h"
#include "tests/sabotage.h"

// Adds nothing to DepotTest; it only gives these tests a suite of their own.
class DepotDocuments : public DepotTest
{
};

// The quantity is packages times package size plus loose pieces: 3 packages of 12 and 2.5 pieces
// make 38.5. When the packages are cleared again, only the loose pieces remain. With neither, a
// count stays null, which means not counted, while the other two kinds show 0.
TEST_F(DepotDocuments, CalculateTheQuantityOfALine)
{
    // B gets packages of 6, so 3 and 5 make 23. The case has no else, so C gets null and each
    // package counts as one piece: 3 and 5 make 8. A keeps its 12.
    run("update p_spxxb set spbzs = case spcode when 2 then 6 end where spcode > 1");
    must(sqlca.commit());
    const struct {
        QString cells, gain, transfer, count; // typed after the product A; then the quantity in each kind of document
        bool cleared = false;                 // the packages, at the end
    } cases[] = {
        {"", "0", "null", "null"},
        {"zjsl=3 sjsl=2.5", "38.5", "38.5", "38.5"},
        {"zjsl=-2 sjsl=3", "-21", "-21", "-21"},
        {"zjsl=3 sjsl=5", "5", "5", "5", true},
        {"zjsl=3", "0", "0", "null", true},
        {"zjsl=3 sjsl=5 spdm=B", "23", "23", "23"},
        {"zjsl=3 sjsl=5 spdm=C", "8", "8", "8"}, // without a package size
    };
    // The last argument picks the expected value for the kind of document, because the same typing
    // can end as 0 in one and null in another.
    const auto check = [&](const QString &window, auto total) {
        auto &w = static_cast<w_depot &>(open(window));
        for (const auto &c : cases) {
            // The window is reused, so what the previous case typed is dropped first. The first
            // case has nothing to drop and would leave the prepared answer unused.
            if (&c != cases) {
                const Answers dropped{2}; // no, do not save it
                click(w.uo_rollback);
            }
            enter(w, "spdm=A " + c.cells);
            if (c.cleared) {
                // Emptying goes through the editor and accepttext(), as when a user clears the
                // cell, so the total is calculated again.
                w.dw_detail.setcolumn(w.of_linecol("zjsl"));
                w.dw_detail.edittext("");
                w.dw_detail.accepttext();
            }
            EXPECT_EQ(rows(w.dw_detail, w.of_linecol(w.i_kind.total)), total(c))
                << (window + ' ' + c.cells).toStdString();
        }
        const Answers told{1}; // a fraction of a package is refused
        w.dw_detail.setcolumn(w.of_linecol("zjsl"));
        w.dw_detail.edittext("1.9");
        EXPECT_EQ(w.dw_detail.accepttext(), -1);
    };
    check("w_sy", [](const auto &c) { return c.gain; });
    check("w_spdb", [](const auto &c) { return c.transfer; });
    check("w_sppd_sy", [](const auto &c) { return c.count; });
}

// Saving must leave the ledger alone; only completing posts. The transfer is completed first
// although the loss has the earlier date, which shows that a late posting is sorted in by its day
// and the balances after it are corrected.
TEST_F(DepotDocuments, PostOnTheirDayWhenCompletedAndNotBefore)
{
    move(1, 1, 50);
    Document &loss = write("w_sy", "spdm=A sjsl=-3; spdm=B sjsl=3");
    loss.dw_main.setitem(1, "djtime", QDate(2004, 2, 5));
    Document &transfer = write("w_spdb", "spdm=A sjsl=10 shtotal=8; spdm=C zjsl=1 shtotal=0");
    // The moved quantities 8 and 0 differ from the 10 and 12 of the lines, and the automatic check
    // must not overwrite them; even the 0 counts as typed.
    click(transfer.uo_autocheck); // keeps what was typed
    click(loss.uo_save);
    click(transfer.uo_save);
    EXPECT_EQ(ledger(), "1 1 02-01 50");

    click(transfer.uo_lock);
    {
        const Answers gained{1};
        click(loss.uo_lock);
    }
    EXPECT_EQ(stock(), "1 1 39, 1 2 3, 1 3 0, 2 1 8, 2 3 0");
    // In order of day the balance runs 50, then 50 - 3 = 47 on the 5th, then 47 - 8 = 39 on the
    // 10th, although the 39 was posted before the 47 existed.
    EXPECT_EQ(rows("select date(logtime), sltotal, remark from p_kclog where ckcode = 1 and spcode = 1 order by 1"),
              "2004-02-01 50 XSD\n2004-02-05 47 SYD040210001\n2004-02-10 39 DBD040210001");
    EXPECT_EQ(rows("select spcode, sltotal, shtotal, cbj from p_spdbdetail order by detailid"), "1 10 8 10\n3 12 0 30");
    EXPECT_EQ(rows("select opcode, opname, stat from p_spdb"), "0 系统管理员 100");
    EXPECT_EQ(rows("select spcode, price from p_profitlossdetail order by detailid"), "1 10\n2 20");
    EXPECT_EQ(costs(), "10 20 30");
}

// Broken bottles are typed without a minus, or into the packages.
TEST_F(DepotDocuments, AskWhetherTheStockChangesAsMeant)
{
    // The codes become 01, 02 and 03, so that they can be typed. Product 3 gets a package size of
    // 1, which the last case needs: its -3 in the package cell is simply three pieces and raises
    // no question.
    run("update p_spxxb set spdm = '0' || spcode, spdw = '瓶', spbzs = case spcode when 3 then 1 else 12 end");
    must(sqlca.commit());
    const struct {
        QString typed, told;
        int proposed = 1; // the button that Enter presses
    } cases[] = {
        {"01\r5\r02\r\r3\r", "第 1 行  可乐：整件数 5，库存增加 60 瓶\r\n第 2 行  雪碧：散件数 3，库存增加 3 瓶", 2},
        {"01\r\r-5\r02\r-3\r", "第 2 行  雪碧：整件数 -3，库存减少 36 瓶，现在只有 3 瓶", 2},
        {"01\r-3\r", "第 1 行  可乐：整件数 -3，库存减少 36 瓶"},
        {"01\r\r-5\r02\r-1\r-3\r03\r-3\r", ""}, // 03 has no packages
    };
    // The cases share one stock, so their order matters. A goes 60, 55, 19, 14, and B goes 3, -33,
    // -33, -48. That is why the second case can say that only 3 bottles are left, and why the
    // third, taking 36 from 55, proposes yes.
    for (const auto &c : cases) {
        Document &w = open("w_sy");
        w.dw_detail.setfocus();
        type(w.dw_detail, c.typed);
        if (!c.told.isEmpty()) {
            // The second paragraph of the box names the doubtful lines. Button 2 declines, so the
            // document must stay open with the cursor on the packages; the click further down then
            // accepts the same lines.
            setmessageboxhook([&](const MessageBoxCall &call) {
                EXPECT_EQ(call.text.section("\r\n\r\n", 1, 1), c.told);
                EXPECT_EQ(call.defaultbutton, c.proposed);
                return 2;
            });
            click(w.uo_lock);
            EXPECT_EQ(w.dw_detail.getcolumnname(), w.of_linecol("zjsl"));
        }
        EXPECT_FALSE(w.of_islocked());
        const Answers yes = c.told.isEmpty() ? Answers{} : Answers{1};
        click(w.uo_lock);
        EXPECT_TRUE(w.of_islocked());
    }
    EXPECT_EQ(stock(), "1 1 14, 1 2 -48, 1 3 -3");
}

// Completing asks when a quantity looks typed twice or into the wrong cell. 60 loose pieces beside
// 5 packages of 12 are the same 60 again, and 12 packages are 144 bottles where the stock is 14.
// One package with 12 moved raises no question, so that case completes.
TEST_F(DepotDocuments, AskAboutQuantitiesThatCannotBeMeant)
{
    run("update p_spxxb set spdw = '瓶', spbz = '箱'");
    must(sqlca.commit());
    const QString twice = "第 1 行  可乐：散件数 60 瓶，整件数也有 5，一共 120 瓶",
                  bottles = "第 1 行  可乐：整件数 12 箱，就是 144 瓶，库存只有 14 瓶";
    const struct {
        QString window, line, told;
    } cases[] = {
        {"w_spdb", "zjsl=12 shtotal=144", bottles},
        {"w_spdb", "zjsl=1 shtotal=12", ""},
        {"w_spdb", "zjsl=1 shtotal=1", "第 1 行  可乐：实调数 1 瓶，数量 12 瓶"},
        {"w_spdb", "zjsl=5 sjsl=60 shtotal=120", twice},
        {"w_sppd_sy", "zjsl=5 sjsl=60", twice},
        {"w_sppd_wsy", "zjsl=5 sjsl=60", twice},
        {"w_sppd_wsy", "zjsl=24", "第 1 行  可乐：整件数 24 箱，就是 288 瓶"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE((c.window + ' ' + c.line).toStdString());
        // Each case starts from 14 pieces of A. Without the reset, the transfer that completes
        // would leave only 2 for the next case and change the text of its box.
        run("delete from p_kclog");
        run("delete from p_spkcb");
        move(1, 1, 14);
        Document &w = write(c.window, "spdm=A " + c.line);
        const Answers no = c.told.isEmpty() ? Answers{} : Answers{2};
        click(w.uo_lock);
        // Without a box the joined text is empty, and so is its second section, so one comparison
        // covers both the asked and the unasked cases.
        EXPECT_EQ(no.texts.join("").section("\r\n\r\n", 1, 1), c.told);
        EXPECT_EQ(w.of_islocked(), c.told.isEmpty());
    }
}

TEST_F(DepotDocuments, AskWhetherTheWarehousesAreReversed)
{
    // The goods lie in warehouse 2 while the document takes them from 1, so both lines lack stock
    // at the source and have it at the target.
    move(2, 1, 50);
    move(2, 2, 50);
    Document &w = write("w_spdb", "spdm=A zjsl=1 shtotal=12; spdm=B zjsl=2 shtotal=24");
    {
        const Answers no{2};
        click(w.uo_lock);
        EXPECT_TRUE(no.texts.value(0).startsWith("调出仓库里没有这么多，调入仓库里却有，这 2 行都是这样：\r\n"));
    }
    // After the refusal the cursor waits on the source warehouse, so typing the two names in turn
    // swaps them. The repeated completion asks nothing and leaves 50 - 12 = 38 and 50 - 24 = 26 in
    // warehouse 2.
    EXPECT_EQ(w.dw_main.getcolumnname(), "dcckcode");
    type(w.dw_main, "二\r一\r");
    click(w.uo_lock);
    EXPECT_EQ(stock(), "1 1 12, 1 2 24, 2 1 38, 2 2 26");
}

// 12 loose pieces may be meant, 1002 beside packages may not.
TEST_F(DepotDocuments, TakeACodeTypedIntoAQuantityForTheNextProduct)
{
    run("update p_spxxb set spdm = 1000 + spcode");
    must(sqlca.commit());
    const struct {
        QString typed, quantities;
        bool asked = false;
    } cases[] = {
        {"1001\r5\r1002\r3\r", "1001 60, 1002 36"},
        {"1001\r5\r12\r", "1001 72"},
        {"1001\r\r1002\r", "1001 1002", true},       // as many may have been counted
        {"1001\r\r5\r1002\r3\r", "1001 5, 1002 36"}, // into the price, or into what was really moved
    };
    for (const char *window : {"w_sy", "w_spdb", "w_sppd_sy"})
        for (const auto &c : cases) {
            SCOPED_TRACE((window + c.typed).toStdString());
            auto &w = static_cast<w_depot &>(open(window));
            w.dw_detail.setfocus();
            const Answers number = c.asked ? Answers{2} : Answers{};
            type(w.dw_detail, c.typed);
            // Only as many lines are compared as the case expects, since an empty line may follow
            // at the end.
            EXPECT_EQ(lines(w, w.i_kind.total).section(", ", 0, c.quantities.count(',')), c.quantities);
        }
}

// Goods without packages are weighed; half a box of bottles is a slip.
TEST_F(DepotDocuments, TakeAWeightAlsoInTheCellOfThePackages)
{
    run("update p_spxxb set spbzs = 1 where spcode = 1");
    must(sqlca.commit());
    for (const char *window : {"w_sy", "w_spdb", "w_sppd_sy", "w_gys_wl_jhd", "w_kh_wl_xsd"}) {
        SCOPED_TRACE(window);
        Document &w = open(window);
        w.dw_detail.setfocus();
        type(w.dw_detail, "a\r2.35\r");
        // The first name in i_s_line_qty is the quantity column of that kind of document, so one
        // check serves both depot and trade windows.
        const QString total = w.i_s_line_qty.section(',', 0, 0);
        EXPECT_EQ(rows(w.dw_detail, w.of_linecol("zjsl") + ' ' + total), "2.35 2.35");
        press(w.dw_detail, down);
        const Answers refused{1};
        type(w.dw_detail, "b\r2.5\r");
    }
}

// The goods of an older document may have arrived or left only after the count.
TEST_F(DepotDocuments, AskBeforeAnOpeningCountHoldsThemBack)
{
    // The count is inserted as already completed, with stat 100, because it has to appear behind
    // the back of a document that is still being written.
    run("insert into p_sppd (fplsh, ckcode, pdtime, pdtype, stat) values ('PDD', 1, '2004-02-09', '01', 100)");
    run("insert into p_sppddetail (fplsh, detailid, spcode, pdtotal) values ('PDD', 1, 1, 5)");
    must(sqlca.commit());
    const struct {
        QString window, lines;
        int written = 5, dated = 5;
        bool told = true;
    } cases[] = {
        {"w_gys_wl_jhd", "spdm=B sjsl=1 shtotal=1; spdm=A sjsl=3 shtotal=3"},
        {"w_kh_wl_xsd", "spdm=B sjsl=1 shtotal=1; spdm=A sjsl=3 shtotal=3"},
        {"w_spdb", "spdm=B shtotal=1; spdm=A shtotal=3"},
        {"w_sy", "spdm=B sjsl=-1; spdm=A sjsl=-3"},
        {"w_sy", "spdm=B sjsl=-1", 5, 5, false},
        {"w_sy", "spdm=A sjsl=-3", 10, 5, false}, // entered late
        {"w_sy", "spdm=A sjsl=-3", 5, 9, false},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(QString("%1 %2 %3 %4").arg(c.window, c.lines).arg(c.written).arg(c.dated).toStdString());
        gnv_logininf.of_setworkdate(QDate(2004, 2, c.written));
        Document &w = write(c.window, c.lines);
        // The date is changed after writing, so that the day of entry and the day of the document
        // can differ.
        w.dw_main.setitem(1, w.i_s_main_date_fieldname, QDate(2004, 2, c.dated));
        if (c.told) {
            // Declining leads the cursor to the date, the field to change if the goods moved after
            // the count. Accepting below completes the same document.
            const Answers waits{2};
            click(w.uo_lock);
            EXPECT_TRUE(waits.texts.join("").startsWith(
                "开单以后又做了期初盘点，盘点过的仓库里，这 1 行商品的库存不会变：\r\n\r\n第 2 行  可乐\r\n"));
            EXPECT_EQ(w.dw_main.getcolumnname(), w.i_s_main_date_fieldname);
            EXPECT_FALSE(w.of_islocked());
        }
        const Answers sure = c.told ? Answers{1} : Answers{};
        click(w.uo_lock);
        EXPECT_TRUE(w.of_islocked());
    }
}

// The count may already include a loss that is entered later. Of 10 pieces 7 were counted, which
// fits the loss of 3; posting it again gives 4, so a recount is proposed. A count of 10, or of
// 8.5, does not show the whole loss and raises no question. The stock is always the counted
// quantity less 3, asked or not.
TEST_F(DepotDocuments, AskForARecountWhenEnteredAfterTheCount)
{
    const struct {
        int login, dated;
        double counted; // of 10
        bool told;
        QString others = "";
    } cases[] = {
        {10, 5, 7, true},
        {5, 5, 7, true}, // logged in with the older date
        {10, 9, 7, true},
        {10, 5, 10, false},                                  // the goods were still there
        {10, 5, 8.5, false},                                 // the count does not show that they were gone
        {10, 5, 7, false, "; spdm=B sjsl=0; spdm=C sjsl=0"}, // the counts of B and C say the opposite
        {10, 10, 7, false},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(QString("%1 %2 %3").arg(c.login).arg(c.dated).arg(c.counted).toStdString());
        // The count, the loss and their dates must not carry over, since each case compares a new
        // count with a new loss.
        empty();
        move(1, 1, 10);
        gnv_logininf.of_setworkdate(QDate(2004, 2, 9));
        click(write("w_sppd_sy", QString("spdm=A sjsl=%1").arg(c.counted) + c.others).uo_lock);
        gnv_logininf.of_setworkdate(QDate(2004, 2, c.login));
        Document &w = write("w_sy", "spdm=B sjsl=-1; spdm=C sjsl=-1; spdm=A sjsl=-3");
        w.dw_main.setitem(1, w.i_s_main_date_fieldname, QDate(2004, 2, c.dated));
        const Answers anew = c.told ? Answers{1} : Answers{};
        click(w.uo_lock);
        EXPECT_EQ(anew.texts.join("").section("\r\n\r\n", 1, 1), c.told ? "A 可乐（一库）" : "");
        EXPECT_EQ(stock(), QString("1 1 %1, 1 2 -1, 1 3 -1").arg(c.counted - 3));
    }
}

// A correction matters to the count only if it changes quantities: a new price asks nothing, while
// another quantity, another product or deletion does. The corrections are made one after the other
// to the same sale.
TEST_F(DepotDocuments, AskForARecountWhenCorrectedAfterTheCount)
{
    const struct {
        QString corrected;
        bool told = true;
    } cases[] = {
        {"price=3", false}, {"sjsl=3"}, {"spdm=B sjsl=1 shtotal=1"}, {""}, // deleted
    };
    for (const int day : {9, 10}) { // the count is of the 10th
        move(1, 1, 10);
        gnv_logininf.of_setworkdate(QDate(2004, 2, day));
        Document &sale = write("w_kh_wl_xsd", "spdm=A sjsl=1 shtotal=1");
        click(sale.uo_lock);
        gnv_logininf.of_setworkdate(today());
        click(write("w_sppd_sy", "spdm=A sjsl=7; spdm=B sjsl=0").uo_lock);
        // The count was opened on top of the sale, so the sale is brought forward and pending
        // messages are handled before its button is pressed.
        sale.bringtotop();
        idle();
        for (const auto &c : cases) {
            SCOPED_TRACE((QString::number(day) + ' ' + c.corrected).toStdString());
            {
                const Answers sure{1, 1};
                static_cast<document_header &>(sale.dw_main).of_press("b_unlock");
            }
            const bool deleted = c.corrected.isEmpty();
            if (!deleted)
                enter(sale, c.corrected);
            const Answers anew = deleted ? Answers{1, 1} : c.told ? Answers{1} : Answers{};
            click(deleted ? sale.uo_delete_main : sale.uo_lock);
            // Deleting brings up two boxes, and the recount is in the second. The flag serves as
            // the index: 0 for a correction, 1 for a deletion.
            EXPECT_EQ(anew.texts.value(deleted).section("\r\n\r\n", 1, 1), c.told ? "A 可乐（一库）" : "");
        }
        // Whatever the corrections did in between, deleting the sale gives back its first piece:
        // the counted 7 becomes 8, and B returns to 0.
        EXPECT_EQ(stock(), "1 1 8, 1 2 0");
        // No answers are prepared for these two: a new count and a new sale must not be taken for
        // corrections of the old one.
        click(write("w_sppd_sy", "spdm=A sjsl=7").uo_lock);
        click(write("w_kh_wl_xsd", "spdm=A sjsl=1 shtotal=1").uo_lock); // it may have the number of the deleted one
        empty();
    }
}

TEST_F(DepotDocuments, TakeBothWarehousesOfATransferInOneGo)
{
    Document &w = open("w_spdb");
    // Enter leads from one warehouse to the other, and neither name may end up in the wrong
    // column.
    type(w.dw_main, "一\r二\r");
    EXPECT_EQ(rows(w.dw_main, "dcckcode drckcode"), "1 2");
}

// Each case leaves out one thing and expects exactly its message. Lines that cancel out, such as 5
// and -5, count as no quantity. The hint is added only where packages or pieces were typed but the
// moved quantity is missing, because the automatic check can fill that in.
TEST_F(DepotDocuments, AreRefusedWhenSomethingIsMissing)
{
    const QString hint = "\r\n\r\n缺的是“实调数”：按“自动核对”就会填好。";
    const struct {
        QString window, lines, emptied, text;
        bool saving = false;
    } cases[] = {
        {"w_sy", "spdm=A sjsl=1", "ckcode", "请指定仓库!"},
        {"w_sy", "spdm=A sjsl=1", "djtime", "请指定单据日期!"},
        {"w_sy", "", "", "没有指定具体商品!"},
        {"w_sy", "", "", "没有输入商品数据!不能保存!", true},
        {"w_sy", "spdm=A; spdm=B", "", "没有指定数量!"},
        {"w_sy", "spdm=A sjsl=1; spdm=B sltotal=", "", " 第 2 行必须输入数量!"},
        {"w_sy", "spdm=A sjsl=1; spdm=B; spdm=A", "", "商品 A 重复，请检查!", true},
        {"w_spdb", "spdm=A shtotal=1", "dcckcode", "请指定调出仓库!"},
        {"w_spdb", "spdm=A shtotal=1", "drckcode", "请指定调入仓库!"},
        {"w_spdb", "", "", "没有指定调拨商品!"},
        {"w_spdb", "spdm=A sjsl=5", "", "没有指定调拨数量!" + hint},
        {"w_spdb", "spdm=A shtotal=5; spdm=B shtotal=-5", "", "没有指定调拨数量!"},
        {"w_spdb", "spdm=A shtotal=1; shtotal=1", "", " 第 2 行没有指定商品!"},
        {"w_spdb", "spdm=A shtotal=1; spdm=B zjsl=1", "", " 第 2 行必须输入数量!" + hint}, // added after 自动核对
        {"w_spdb", "spdm=A shtotal=1; spdm=B", "", " 第 2 行必须输入数量!"},
        {"w_spdb", "spdm=B shtotal=1; spdm=B shtotal=1", "", "商品 B 重复，请检查!"},
        {"w_sppd_sy", "spdm=A sjsl=1", "ckcode", "请指定盘点仓库!"},
        {"w_sppd_sy", "", "", "没有指定盘点商品!"},
        {"w_sppd_sy", "spdm=A; spdm=A", "", "商品 A 重复，请检查!"},
        {"w_sppd_wsy", "", "", "没有输入进货的商品数据!不能保存!", true},
    };
    for (const auto &c : cases) {
        Document &w = write(c.window, c.lines);
        // Emptying the header after the lines are written leaves the missing field as the only
        // reason for the refusal.
        if (!c.emptied.isEmpty())
            w.dw_main.setitem(1, c.emptied, Value());
        EXPECT_EQ(refusal(c.saving ? w.uo_save : w.uo_lock), c.text);
    }
    Document &w = write("w_spdb", "spdm=A shtotal=1");
    w.dw_main.setitem(1, "drckcode", 1);
    EXPECT_EQ(refusal(w.uo_lock), "调出仓库和调入仓库为同一个仓库！");
    // A refused document must leave no trace: neither a header in the three tables nor a line in
    // the ledger.
    EXPECT_EQ(rows("select fplsh from p_sppd union select fplsh from p_spdb union select fplsh from p_profitloss"), "");
    EXPECT_EQ(ledger(), "");
}

TEST_F(DepotDocuments, SayWhereMissingWarehousesAreEntered)
{
    // f_wherenew is global, so the former function is kept and put back at the end; otherwise the
    // next tests would see this one.
    const auto former = std::exchange(f_wherenew, [](const QString &list) {
        return list == "ddw_ck" ? QString("基础数据 → 仓库基础信息") : QString();
    });
    const QString none = "还没有仓库", one = "只有一个仓库", how = "请先在“基础数据 → 仓库基础信息”里新增";
    const struct {
        QString window, line, refusal, missing;
        int warehouses = 0;
    } cases[] = {
        {"w_sppd_sy", "spdm=A sjsl=1", "请指定盘点仓库!", none},
        {"w_sppd_wsy", "spdm=A sjsl=1", "请指定盘点仓库!", none},
        {"w_sy", "spdm=A sjsl=1", "请指定仓库!", none},
        {"w_spdb", "spdm=A shtotal=1", "请指定调出仓库!", none},
        {"w_spdb", "spdm=A shtotal=1", "调出仓库和调入仓库为同一个仓库！", one, 1},
        {"w_kh_wl_xsd", "spdm=A shtotal=1", "销售明细数据第 1 行没有指定出货仓库!", none},
        {"w_gys_wl_jhd", "spdm=A shtotal=1", "进货明细数据第 1 行没有指定收货仓库!", none},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE((c.window + ' ' + c.missing).toStdString());
        // The end of each round adds warehouses 3 and 4, so the list is emptied again before the
        // next case.
        run("delete from p_stock");
        if (c.warehouses)
            run("insert into p_stock (ckcode, ckmc) values (1, '一库')");
        must(sqlca.commit());
        Document &untouched = open(c.window);
        EXPECT_EQ(untouched.of_undone(), c.missing + '\n' + how);
        Document &w = open(c.window);
        // Only the trade windows have a partner column. It is filled so that the missing warehouse
        // is what the refusal is about.
        for (const char *partner : {"khcode", "p_sprkd_khcode"})
            if (w.dw_main.columnnumber(partner) > 0)
                w.dw_main.setitem(1, partner, 21);
        enter(w, c.line);
        EXPECT_EQ(refusal(w.uo_lock), c.refusal + "\r\n\r\n" + c.missing + "，" + how + "。");

        // The warehouses arrive while the first window is already open. Activating it must read
        // them again and drop the hint, and the sale takes the first of them, 3, into its line.
        run("insert into p_stock (ckcode, ckmc) values (3, '三库'), (4, '四库')");
        must(sqlca.commit());
        untouched.of_activated();
        EXPECT_FALSE(untouched.of_undone().contains(how));
        if (c.window == "w_kh_wl_xsd") {
            EXPECT_EQ(rows(untouched.dw_detail, "p_spxsdetail_ckcode"), "3");
        }
    }
    f_wherenew = former;
}

TEST_F(DepotDocuments, ChangeNothingWhenTheLastPostingFails)
{
    move(1, 1, 50);
    // The trigger fails only for product C in warehouse 1, the last line, so the postings of A
    // have gone through by then and must be rolled back. Being temporary, it exists only on this
    // connection.
    run("create temp trigger full before insert on p_kclog when new.ckcode = 1 and new.spcode = 3"
        " begin select raise(abort, 'disk full'); end");
    must(sqlca.commit());
    for (const char *window : {"w_sy", "w_spdb", "w_sppd_sy"}) {
        // The text is written with minus signs for the loss; for the other kinds they are removed,
        // so a transfer moves 40 and a count finds 40.
        const QString sign = window == QString("w_sy") ? "-" : "";
        Document &w =
            write(window, QString("spdm=A sjsl=-40; spdm=B sjsl=-1 sjsl=0; spdm=C sjsl=-3").replace("-", sign));
        if (w.uo_autocheck.visible())
            click(w.uo_autocheck);
        const auto screen = [&] { return lines(w, window == QString("w_spdb") ? "shtotal" : "sjsl"); };
        // The screen is compared as well as the tables: after the failure the user must find the
        // typed quantities and an open document, ready for another try.
        const QString before = screen();
        EXPECT_TRUE(refusal(w.uo_lock).contains("disk full")) << window;
        EXPECT_EQ(screen(), before);
        EXPECT_EQ(rows(w.dw_main, "stat"), "0");
        EXPECT_EQ(ledger() + "; " + stock(), "1 1 02-01 50; 1 1 50") << window;
    }
}

// The third window shows the saved first document while the first window completes it. Completing
// it there again must be refused and must leave the ledger alone.
TEST_F(DepotDocuments, ArePostedOnceAndGetANumberEach)
{
    const std::pair<QString, QString> cases[] = {
        {"w_sppd_sy", " sjsl=5"}, {"w_sy", " sjsl=-1"}, {"w_spdb", " shtotal=1"}};
    for (const auto &[window, one] : cases) {
        Document &first = write(window, "spdm=A" + one), &second = write(window, "spdm=B" + one), &third = open(window);
        click(first.uo_save);
        third.wf_goto_no(first.i_s_no);
        click(first.uo_lock);
        const QString posted = ledger();
        EXPECT_EQ(refusal(third.uo_lock), "单据状态已经改变，请重新打开本单据!");
        EXPECT_EQ(ledger(), posted);

        // The second document was written before the first was saved but must still get the next
        // number: after one ending in 001 comes 002.
        const QString next = first.i_s_no.chopped(1) + '2';
        click(second.uo_lock);
        EXPECT_EQ(rows("select remark from p_kclog order by id desc limit 1"), next);
    }
}

TEST_F(DepotDocuments, SayHowToCorrectThemOnceTheyAreCompleted)
{
    const std::tuple<QString, QString, QString> cases[] = {
        {"w_sppd_sy", "spdm=A sjsl=5", "重新盘。"},
        {"w_sy", "spdm=A sjsl=-1", "负数改成正数。"},
        {"w_spdb", "spdm=A shtotal=1", "把调出仓库和调入仓库对调。"},
    };
    for (const auto &[window, line, correction] : cases) {
        Document &w = write(window, line);
        click(w.uo_lock);
        // Typing into a completed document is answered with a box that must end with the
        // correction for that kind.
        const Answers told{1};
        type(w.dw_detail, "3");
        EXPECT_TRUE(told.texts.join("").endsWith(correction)) << window.toStdString();
    }
}

// The picker opens with the lines of the document ticked. A transfer offers only A and C, as B has
// stock in warehouse 2 alone, yet the line of B stays in the document.
TEST_F(DepotDocuments, TakeProductsFromThePicker)
{
    move(1, 1, 5);
    move(1, 3, 40);
    move(2, 2, 7);
    const struct {
        QString window, offered, columns, lines;
    } cases[] = {
        {"w_sy", "A\nB\nC", "sltotal price", "B 2 20, C 0 30"},
        {"w_spdb", "A\nC", "sltotal cbj", "B 2 20, C null 30"},
        {"w_sppd_sy", "A\nB\nC", "pdtotal zctotal cbj", "B 2 0 20, C null 40 30"},
    };
    for (const auto &c : cases) {
        Document &w = write(c.window, "spdm=A sjsl=1; spdm=B sjsl=2");
        // The handler is in place before uo_add opens the picker. Ticking row 1 takes A out, and
        // ticking the last row brings C in without a quantity.
        const InDialogs choosing([&](Window &window) {
            auto &picker = static_cast<w_spxx_tree &>(window);
            idle();
            EXPECT_EQ(rows(picker.dw_detail, "spdm"), c.offered);
            for (const int row : {1, picker.dw_detail.rowcount()}) { // removes A, adds C
                picker.dw_detail.scrolltorow(row);
                picker.dw_detail.tick();
            }
            click(picker.uo_new);
        });
        click(w.uo_add);
        EXPECT_EQ(lines(w, c.columns), c.lines);
    }
}

// From the package cell Enter moves on to the pieces and then to the next line: 1 package and 2
// pieces give 14, 3 packages give 36, and 4 pieces stay 4. The loss has one more stop on each
// line, hence its longer input. The last b is still in the editor, so the new line has no product
// yet.
TEST_F(DepotDocuments, TakeOneQuantityAfterAnother)
{
    const struct {
        QString window, typed, lines;
    } cases[] = {
        {"w_sy", "1\r2\r\r3\t\t\t\r4\r\rb", "A 14, B 36, C 4, null 0"},
        {"w_spdb", "1\r2\r3\t\t\r4\rb", "A 14, B 36, C 4, null null"},
        {"w_sppd_sy", "1\r2\r3\t\t\r4\rb", "A 14, B 36, C 4, null null"},
    };
    for (const auto &c : cases) {
        Document &w = write(c.window, "spdm=A; spdm=B; spdm=C");
        w.dw_detail.moveto(1, w.dw_detail.columnnumber(static_cast<w_depot &>(w).of_linecol("zjsl")));
        type(w.dw_detail, c.typed);
        EXPECT_EQ(lines(w, static_cast<w_depot &>(w).i_kind.total), c.lines) << c.window.toStdString();
        EXPECT_EQ(w.dw_detail.gettext(), "b");
    }
}

TEST_F(DepotDocuments, PrintTheirTitles)
{
    gnv_logininf.of_refresh();
    const struct {
        QString window, remark, texts; // texts: those around the table
    } cases[] = {
        {"w_sy", "", "本公司损溢单\n单号:SYD040210001|仓库:一库|日期:2004年02月10日\n合计：|20.00"},
        {"w_spdb", "",
         "商品调拨单\n调拨单号：DBD040210001|调出仓库：一库\n调拨时间：2004年02月10日|调入仓库：二库\n"
         "开单时间：2004年02月10日|制单：系统管理员"},
        {"w_sppd_sy", "5\" 架~上",
         "本公司商品盘点单\n单 据 号：PDD040210001\n盘点时间：2004年02月10日|盘点仓库：一库\n"
         "备    注：5\" 架~上\n合计：|20.00"},
    };
    for (const auto &c : cases) {
        Document &w = write(c.window, "spdm=A sjsl=2");
        if (!c.remark.isEmpty())
            w.dw_main.setitem(1, "remark", c.remark);
        QStringList paper = printed(w.uo_print_manager).join('\n').split('\n');
        // Exactly the heading of the table and its one line are removed, so that the rest can be
        // compared as the text around the table. The quote and the tilde in a remark must reach
        // the paper unchanged.
        EXPECT_EQ(
            paper.removeIf([](const QString &line) { return line.startsWith("商品编码|") || line.startsWith("A|"); }),
            2);
        EXPECT_EQ(paper.join('\n'), c.texts);
    }
}

TEST_F(DepotTest, ReportsEachFailingStepAndLeavesTheFileUnchanged)
{
    const struct {
        QString window, line, stock;
    } cases[] = {
        {"w_spdb", "spdm=A sjsl=3 shtotal=3", "1 1 7, 2 1 3"},
        {"w_sppd_sy", "spdm=A sjsl=5", "1 1 5, 2 1 3"},
    };
    // The cases share this stock: the transfer leaves 10 - 3 = 7, the books that the following
    // count must show. If a failed attempt had left part of its work behind, these figures would
    // be off.
    move(1, 1, 10);
    Sabotage sabotage;
    for (const auto &c : cases) {
        Document &w = write(c.window, c.line);
        // The number must exceed 10, to show that many separate steps of the completion were made
        // to fail.
        EXPECT_GT(sabotage.persist([&] { click(w.uo_lock); }), 10);
        EXPECT_EQ(stock(), c.stock);
    }
    EXPECT_EQ(rows("select zctotal from p_sppddetail"), "7");
}
