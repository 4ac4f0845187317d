/*
 * Works supplier documents as a user would, through keys, cell values and clicks, and compares the
 * resulting rows, stock and costs as text. A typical test seeds products or earlier documents with
 * SQL and commits them, opens a document by its window name, fills the lines and completes it with
 * uo_lock; some then reopen it and complete it again. An Answers object has to exist before the
 * click or call that opens a message box.
 */
#include "business/w_gys_wl.h"

#include "tests/business/trade.h"
#include "tests/columns.h"

using SupplierDocuments = TradeTest;

TEST_F(SupplierDocuments, CanBeEnteredWithKeysAlone)
{
    Document &w = open("w_gys_wl_jhd");
    type("g1\rGH-7\r\r\r"); // supplier, its number, date, days to pay
    // Each round relies on the cursor standing on a fresh line when the previous one ends. If
    // saving moved it, the next product code would land in another cell.
    for (int line = 0; line < 4; line++) {
        type("a\r1\r\r\r\r\r"     // one package
             "雪\r\r5\r2.5\r\r\r" // five units at another price
             "c\r2\r\r\r\r\r");
        click(w.uo_save); // does not interrupt the typing
    }
    // Four rounds of three products make 12 lines; the thirteenth is the empty line opened by the
    // last Enter. The query below finds 12, so the empty one is not stored.
    EXPECT_EQ(w.dw_detail.rowcount(), 13);
    EXPECT_EQ(rows("select rkfplx, khcode, lhfph, dhrq, fktj, opname, stat from p_sprkd"),
              "JHD 11 GH-7 2004-02-10 00:00:00 30 系统管理员 0");
    // The placeholders are the line numbers of one round. A package holds 12 units, so one of A
    // gives 12 and two of C give 24, while B has 5 loose units. The delivered quantity stays null
    // because 自动核对 is not pressed.
    const QString three = "%1 1 1 12 null 1\n%2 2 1 5 null 2.5\n%3 3 1 24 null 3";
    QStringList lines;
    for (int line = 1; line <= 12; line += 3)
        lines << three.arg(line).arg(line + 1).arg(line + 2);
    EXPECT_EQ(rows("select detailid, spcode, ckcode, sltotal, shtotal, spjj from p_sprkddetail"), lines.join('\n'));
}

// The cost is the average of old and new stock: 30 pieces at 4 and 10 at 5 give 170 / 40 = 4.25.
// Gifts and returns change the stock but leave the cost at 4, and an opening balance moves no
// goods. Each case ends at 30 pieces and cost 4, from which the next one starts.
TEST_F(SupplierDocuments, PostTheirGoodsOnceAndUndoThatWhenReopened)
{
    const struct {
        QString window, line, stock, cost; // from a stock of 30 pieces at 4 each
    } cases[] = {
        {"w_gys_wl_jhd", "spdm=A sjsl=10 spjj=5 shtotal=10", "1 1 40", "4.25"},
        {"w_gys_wl_jzp", "spdm=A sjsl=10 shtotal=10", "1 1 40", "4"},
        {"w_gys_wl_jth", "spdm=A sjsl=10 spjj=5 shtotal=10", "1 1 20", "4"},
        {"w_gys_wl_jod", "spdm=期初 spjj=100", "1 1 30", "4"},
    };
    run("insert into p_spkcb (ckcode, spcode, sltotal) values (1, 1, 30)");
    run("update p_spxxb set cbj = 4, dj = 4 where spcode = 1");
    must(sqlca.commit());
    for (const auto &c : cases) {
        SCOPED_TRACE(c.window.toStdString());
        Document &w = open(c.window);
        w.dw_main.setitem(1, "p_sprkd_khcode", 11);
        enter(w, c.line);
        for (int time = 0; time < 2; time++) {
            click(w.uo_lock);
            // The second click must not post again; otherwise the first case would show 50 pieces
            // instead of 40.
            click(w.uo_lock);
            EXPECT_EQ(stock(), c.stock);
            EXPECT_EQ(costs().section(' ', 0, 0), c.cost);
            const Answers sure{1, 1};
            w.of_reopen("p_sprkddetail_shtotal");
            EXPECT_EQ(stock(), "1 1 30");
            EXPECT_EQ(costs().section(' ', 0, 0), "4");
        }
    }
}

// The stored GH-7 is found although gh-7 is typed. The notice depends on supplier and number
// together, so changing to g2 or blanking the number clears it.
TEST_F(SupplierDocuments, SayWhatTheirDiscountsAndNumbersMean)
{
    run("insert into p_sprkd (fplsh, rkfplx, khcode, lhfph) values ('JHD1', 'JHD', 11, 'GH-7')");
    must(sqlca.commit());
    Document &w = open("w_gys_wl_jhd");
    const auto told = [&w] { return static_cast<w_gys_wl &>(w).uo_notice.text(); };
    type("g1\rgh-7\r");
    const QString same = "这个供应商的 gh-7 已经录过：JHD1";
    EXPECT_EQ(told(), same);
    w.dw_main.setcolumn("p_sprkd_khcode");
    type("g2\r");
    EXPECT_EQ(told(), "");
    w.dw_main.setcolumn("p_sprkd_khcode");
    type("g1\r");
    EXPECT_EQ(told(), same);
    w.dw_main.setcolumn("p_sprkd_lhfph");
    type(" \r");
    EXPECT_EQ(told(), "");
    // A package of B costs 12 × 2 = 24. An amount of 23.9 leaves a difference of 0.1, which passes
    // as rounding; 18 leaves 6, and the notice gives the price that would include it, 18 / 12 =
    // 1.5.
    enter(w, "spdm=B zjsl=1 zhje=23.9");
    EXPECT_EQ(told(), "") << "rounded off";
    enter(w, "zhje=18");
    EXPECT_EQ(told(), "成本按单价算，不减折扣，要减的请改单价：第 1 行 1.5");
    enter(w, "spjj=1.5");
    EXPECT_EQ(told(), "") << "the price includes the discount now";
}

// Answer 2 declines, so the document stays open and the cursor goes to the missing price. The
// second round hides the price column first and expects the cursor there all the same.
TEST_F(SupplierDocuments, AskForThePriceThatSetsTheCost)
{
    run("update p_spxxb set dj = null");
    must(sqlca.commit());
    for (const bool hidden : {false, true}) {
        Document &w = open("w_gys_wl_jhd");
        w.dw_main.setitem(1, "p_sprkd_khcode", 11);
        enter(w, "spdm=A sjsl=10 shtotal=10 zhje=80"); // the amount alone sets no cost
        if (hidden)
            togglecolumn(w.dw_detail, "单价");
        const Answers asked{2};
        click(w.uo_lock);
        EXPECT_TRUE(asked.texts.join("").startsWith("有 1 行没有单价，按 0 计算"));
        EXPECT_FALSE(w.of_islocked());
        EXPECT_EQ(w.dw_detail.getcolumnname(), "p_sprkddetail_spjj");
    }
}

TEST_F(SupplierDocuments, KeepTheCostWhenReopenedAndCompletedAgain)
{
    // Reopens a completed document and completes it again, checking the cost after both steps. The
    // two answers belong to the reopening.
    const auto again = [](Document &w, const QString &cost) {
        const Answers sure{1, 1};
        w.of_reopen("p_sprkddetail_shtotal");
        EXPECT_EQ(costs().section(' ', 0, 0), cost);
        click(w.uo_lock);
        EXPECT_TRUE(w.of_islocked());
        EXPECT_EQ(costs().section(' ', 0, 0), cost);
    };
    const auto buy = [](const QString &line) -> Document & {
        Document &w = open("w_gys_wl_jhd");
        w.dw_main.setitem(1, "p_sprkd_khcode", 11);
        enter(w, line);
        click(w.uo_lock);
        return w;
    };
    run("update p_spxxb set dj = 4");
    must(sqlca.commit());
    Document &partlysold = buy("spdm=A sjsl=10 spjj=5 shtotal=10");
    // Half of the ten pieces leave, so reopening takes the stock to 5 - 10 = -5 for a while, and
    // the cost has to survive that.
    EXPECT_EQ(gnv_spec.of_addkc(1, 1, -5, today(), "XSD"), "");
    must(sqlca.commit());
    again(partlysold, "5");

    // A completed count of 1 March lies after the purchase of 10 February, whose goods are
    // therefore not posted: the cost stays 5 in spite of the price of 6.
    run("insert into p_sppd (fplsh, ckcode, pdtime, pdtype, stat) values ('PDD', 1, '2004-03-01', '01', 100)");
    run("insert into p_sppddetail (fplsh, detailid, spcode, pdtotal) values ('PDD', 1, 1, 5)");
    must(sqlca.commit());
    const auto late = [&buy]() -> Document & { // not posted because of the later count, to which the user agrees
        const Answers sure{1};
        return buy("spdm=A sjsl=10 spjj=6 shtotal=10");
    };
    again(late(), "5"); // without asking again
    EXPECT_EQ(stock(), "1 1 5");
}

// Five pieces leave before there is a purchase, so they have no cost yet. Correcting the first
// purchase from 50 to 5 has to reach the product, the earlier sale and the log. The second one
// averages with the 5 pieces left: (5 × 5 + 10 × 9) / 15 = 7.6667, and the sold goods keep their
// 5.
TEST_F(SupplierDocuments, CorrectTheCostOfGoodsThatNoOtherPurchaseBrought)
{
    run("update p_spxxb set dj = null");
    run("insert into p_spxsdetail (fplsh, detailid, spcode, costprice) values ('XSD', 1, 1, 0)");
    EXPECT_EQ(gnv_spec.of_addkc(1, 1, -5, today(), "XSD"), "");
    must(sqlca.commit());
    const struct {
        QString bought, corrected, cost, sold; // 10 pieces at two prices, and the costs that follow
    } purchases[] = {{"50", "5", "5", "5 5 5 5"}, {"8", "9", "7.6667", "5 5 5 5"}};
    for (const auto &p : purchases) {
        Document &w = open("w_gys_wl_jhd");
        w.dw_main.setitem(1, "p_sprkd_khcode", 11);
        enter(w, "spdm=A sjsl=10 shtotal=10 spjj=" + p.bought);
        click(w.uo_lock);
        const Answers sure{1, 1};
        w.of_reopen("p_sprkddetail_shtotal");
        w.dw_detail.setitem(1, "p_sprkddetail_spjj", p.corrected);
        click(w.uo_lock);
        EXPECT_EQ(costs().section(' ', 0, 0), p.cost);
        EXPECT_EQ(rows("select costprice from p_spxsdetail") + ' ' +
                      rows("select cb from p_kclog order by id limit 3").replace('\n', ' '),
                  p.sold);
    }
}

// A mixes 100 pieces at 5 with 10 at 8: 580 / 110 = 5.2727. After the reopening B's new price has
// no effect because of the later count, and C averages its two lines of 10: (4 + 8) / 2 = 6.
TEST_F(SupplierDocuments, CorrectNoCostThatHasOtherSources)
{
    run("update p_spxxb set dj = null");
    run("update p_spxxb set cbj = 5 where spcode = 1"); // the cost of its opening stock
    run("insert into p_spkcb (ckcode, spcode, sltotal) values (1, 1, 100)");
    run("insert into p_kclog (ckcode, spcode, sltotal, logtime, cb) values (1, 1, 100, '2003-12-31', 5)");
    must(sqlca.commit());
    Document &w = open("w_gys_wl_jhd");
    w.dw_main.setitem(1, "p_sprkd_khcode", 11);
    for (const char *line : {"spdm=A sjsl=10 shtotal=10 spjj=8", "spdm=B sjsl=10 shtotal=10 spjj=8",
                             "spdm=C sjsl=10 shtotal=10 spjj=8", "spdm=C sjsl=10 shtotal=10 spjj=8"}) {
        enter(w, line);
        w.dw_detail.insertrow(0);
    }
    click(w.uo_lock);
    EXPECT_EQ(costs(), "5.2727 8 8");

    run("insert into p_sppd (fplsh, ckcode, pdtime, pdtype, stat) values ('PDD', 1, '2004-03-01', '01', 100)");
    run("insert into p_sppddetail (fplsh, detailid, spcode, pdtotal) values ('PDD', 1, 2, 5)"); // B is no longer posted
    must(sqlca.commit());
    const Answers sure{1, 1};
    w.of_reopen("p_sprkddetail_shtotal");
    w.dw_detail.setitem(2, "p_sprkddetail_spjj", 4);
    w.dw_detail.setitem(3, "p_sprkddetail_spjj", 4);
    click(w.uo_lock);
    EXPECT_EQ(costs(), "5.2727 8 6") << "C has both prices of its only purchase";
}

// The second document has to be completed although the first has used the proposed number. The 6
// pieces left at 5 and 10 new ones at 7 cost (30 + 70) / 16 = 6.25.
TEST_F(SupplierDocuments, BegunAtTheSameTimeShareTheCost)
{
    run("update p_spxxb set dj = null");
    must(sqlca.commit());
    Document *const both[] = {&open("w_gys_wl_jhd"), &open("w_gys_wl_jhd")}; // both propose the same number
    for (Document *w : both) {
        w->dw_main.setitem(1, "p_sprkd_khcode", 11);
        enter(*w, w == both[0] ? "spdm=A sjsl=10 shtotal=10 spjj=5" : "spdm=A sjsl=10 shtotal=10 spjj=7");
    }
    click(both[0]->uo_lock);
    EXPECT_EQ(gnv_spec.of_addkc(1, 1, -4, today(), "XSD"), "");
    must(sqlca.commit());
    click(both[1]->uo_lock);
    EXPECT_EQ(costs().section(' ', 0, 0), "6.25");
    EXPECT_EQ(rows("select cb from p_kclog where remark = 'XSD'"), "5");
}

TEST_F(SupplierDocuments, StayOpenWhenALineCannotBePosted)
{
    Document &w = open("w_gys_wl_jhd");
    w.dw_main.setitem(1, "p_sprkd_khcode", 11);
    for (const QString product : {"A", "B", "C"}) {
        enter(w, "spdm=" + product + " zjsl=1 zk=2");
        w.dw_detail.insertrow(0);
    }
    click(w.uo_autocheck);
    const QString columns = "p_spxxb_spdm p_sprkddetail_shtotal p_sprkddetail_zk zhje";
    const QString entered = rows(w.dw_detail, columns);
    // Fails on the third product, when A and B may already be written. SQLite's abort undoes just
    // the failing statement, so the program has to roll back the rest itself.
    run("create temp trigger full before insert on p_kclog when new.spcode = 3"
        " begin select raise(abort, 'disk full'); end");
    // Committed now, so that rolling back the failed completion does not remove the trigger as
    // well.
    must(sqlca.commit());
    {
        const Answers told{1};
        click(w.uo_lock);
        EXPECT_EQ(told.texts, QStringList("disk full"));
    }
    // No stock, three products without a cost and no document row: nothing remains of the failed
    // attempt.
    EXPECT_EQ(stock() + costs() + rows("select stat from p_sprkd"), "null null null");
    EXPECT_EQ(rows(w.dw_detail, columns), entered);
    run("drop trigger full");
    must(sqlca.commit());
    click(w.uo_lock);
    EXPECT_EQ(stock(), "1 1 12, 1 2 12, 1 3 12");
    EXPECT_EQ(rows("select stat from p_sprkd"), "100");
}

// The correction is typed wherever the cursor stands, without choosing a column. That the document
// can then be completed shows that the refusal put the cursor into the faulty cell.
TEST_F(SupplierDocuments, ShowWhatHasToBeCorrected)
{
    const struct {
        QString window, header, lines, refusal, mended; // mended: what is typed next
    } cases[] = {
        {"w_gys_wl_jhd", "p_sprkd_khcode", "spdm=A shtotal=5", "请指定供货商!", "g1\r"},
        {"w_gys_wl_jhd", "p_sprkd_dhrq", "spdm=A shtotal=5", "请指定单据日期!", "20040210\r"},
        {"w_gys_wl_jhd", "", "spdm=A shtotal=5 ckcode=", "进货明细数据第 1 行没有指定收货仓库!", "二\r"},
        {"w_gys_wl_jhd", "", "spdm=A sjsl=5", " 第 1 行必须输入数量!\r\n\r\n缺的是“实收数”：按“自动核对”就会填好。",
         "5\r"},
        {"w_gys_wl_jhd", "", "shtotal=5", " 第 1 行没有指定商品!", "a\r"},
        {"w_gys_wl_jhd", "", "", "没有指定明细数据!", "a\r\r5\r"},
        {"w_gys_wl_jod", "", "spdm=预付款 spjj=100", "预付款请输入负数!", "-100\r"},
        {"w_gys_wl_jod", "", "spdm=期初 spjj=-100", "期初请输入正数!", "100\r"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.refusal.toStdString());
        Document &w = open(c.window);
        w.dw_main.setitem(1, "p_sprkd_khcode", 11);
        if (!c.header.isEmpty())
            w.dw_main.setitem(1, c.header, Value());
        enter(w, c.lines);
        {
            const Answers told{1};
            click(w.uo_lock);
            EXPECT_EQ(told.texts, QStringList(c.refusal));
        }
        type(c.mended);
        // Cases that entered no delivered quantity get it filled in here; the others keep theirs.
        if (w.dw_detail.getitem(1, "p_sprkddetail_shtotal").isnull())
            click(w.uo_autocheck);
        click(w.uo_lock);
        EXPECT_EQ(rows("select stat from p_sprkd where fplsh = ?", {w.i_s_no}), "100");
    }
}
