/*
 * Makes database reads and writes fail while sales, purchases, payments and pick lists are at
 * work, and checks what is then stored and shown. The fixture prepares a customer whose prices
 * differ from the general one, so a price in a line tells where it came from. Tests commit their
 * own preparations before the action, drive the windows by keys and clicks, and read back the
 * tables or the grid. Sabotage::without makes the statement with the given text fail during one
 * action; the same step is then often repeated to show that it recovers.
 */
#include "business/w_kh_wl.h"
#include "business/w_thd.h"
#include "business/w_xsd_sel.h"
#include "tests/business/trade.h"
#include "tests/sabotage.h"

// 李四 owes 40, may owe 1000, gets A at his own price of 4, and B at 2 in a promotion.
class Failures : public TradeTest
{
protected:
    Failures()
    {
        // The general price 9 differs from the 4 and the 2 below, so a fallback to it cannot go
        // unnoticed.
        run("update p_spxxb set pfj = 9, cbj = 1");
        run("update p_khxxb set reject_line = 1000 where khcode = 21");
        run("insert into p_khspxx (khcode, spcode, dj) values (21, 1, 4)");
        // The promotion must include the day on which the tests trade, or B would cost 9.
        run("insert into p_cx_kh (fplsh, khcode, beginrq, endrq) values (1, 21, '2004-02-01', '2004-02-29')");
        run("insert into p_cx_kh_detail (fplsh, detailid, spcode, cxj) values (1, 1, 2, 2)");
        owe("XSD", 21, "40");
    }
};

TEST_F(Failures, InAnyStepOfASaleLeaveTheFileUnchanged)
{
    Sabotage sabotage;
    Document &sale = open("w_kh_wl_xsd");
    type("k1\r");
    enter(sale, "spdm=A sjsl=10 shtotal=10");
    // Takes the number that this window already shows, so the sale has to be stored under the next
    // one, 002.
    run("insert into p_spxs (fplsh, saletype, khcode, stat) values (?, 'XSD', 21, 0)", {sale.i_s_no}); // another desk
    must(sqlca.commit());
    // The action has succeeded when persist returns, as the rows read next show. The least count
    // keeps the test from passing on an action with hardly any steps to disturb.
    EXPECT_GT(sabotage.persist([&] { click(sale.uo_save); }), 5);
    EXPECT_EQ(rows("select fplsh, price from p_spxsdetail where shtotal = 10"), "XSD040210002 4");
    EXPECT_GT(sabotage.persist([&] { click(sale.uo_lock); }), 10);
    // Nothing was in stock, so the sale takes it to -10, at the cost of 1 from the fixture.
    EXPECT_EQ(stock() + ", " + rows("select costprice from p_spxsdetail where shtotal = 10"), "1 1 -10, 1");
    // Reopening brings the stock back to 0 but keeps its row.
    EXPECT_GT(sabotage.persist([&] { sale.of_reopen("p_spxsdetail_shtotal"); }), 10);
    EXPECT_EQ(stock(), "1 1 0");
}

TEST_F(Failures, InAnyStepOfAPurchaseOrItsPaymentLeaveTheFileUnchanged)
{
    Sabotage sabotage;
    // Stock at the old cost makes the average visible: 10 at 1 and 10 at 5 give a cost of 3. Had a
    // failed attempt been posted as well, both figures would differ.
    run("insert into p_spkcb (ckcode, spcode, sltotal) values (1, 1, 10)");
    must(sqlca.commit());
    Document &receipt = open("w_gys_wl_jhd");
    type("g1\r");
    enter(receipt, "spdm=A shtotal=10 spjj=5");
    EXPECT_GT(sabotage.persist([&] { click(receipt.uo_lock); }), 10);
    EXPECT_EQ(stock() + ", " + costs(), "1 1 20, 3 1 1");

    Document &payment = open("w_kx_jhk");
    type("g1\r");
    enter(payment, "bck=50");
    EXPECT_GT(sabotage.persist([&] { click(payment.uo_lock); }), 5);
    // 10 pieces at 5 make 50, so this payment settles the receipt and sets payend.
    EXPECT_EQ(rows("select payend, bck from p_sprkd m join p_paymentdetail on ywfplsh = m.fplsh"), "1 50");
}

// A failed read must leave a gap and a message, not a plausible value. The steps build on one
// another in a single sale: number, price list, promotion, stock information, save.
TEST_F(Failures, InventNoPriceAndNoNumber)
{
    Sabotage sabotage;
    Document *sale = nullptr;
    // The window opens all the same, without a number; the save further down obtains 001.
    EXPECT_EQ(sabotage.without("substr(fplsh, 10)", [&] { sale = &open("w_kh_wl_xsd"); }), Sabotage::interrupted);
    const auto lines = [&] { return rows(sale->dw_detail, "p_spxxb_spdm p_spxsdetail_price"); };
    const QString unread = "取得该客户的信息出现错误\r\n" + Sabotage::interrupted;

    EXPECT_EQ(sabotage.without("from p_khspxx", [&] { type(sale->dw_main, "k1\r"); }), unread);
    enter(*sale, "spdm=A");
    EXPECT_EQ(lines(), "A 4") << "the list is read when it is needed";
    // The line stays empty instead of taking the general price 9, which would hide that the
    // promotion was not read. Entering the product again then gives 2.
    EXPECT_EQ(sabotage.without("max(cxj)", [&] { enter(*sale, "spdm=B"); }), unread);
    EXPECT_EQ(lines(), "null null");
    enter(*sale, "spdm=B");
    EXPECT_EQ(lines(), "B 2");

    sabotage.without("price from", [&] { static_cast<w_kh_wl *>(sale)->wf_showkcinf(1); });
    EXPECT_EQ(sale->st_main_inf.text(), "<雪碧> " + Sabotage::interrupted);
    const u_notice &notice = static_cast<w_kh_wl *>(sale)->uo_notice;
    // A new line, so that A does not replace B.
    sale->dw_detail.insertrow(0);
    sabotage.without("kcsx", [&] { enter(*sale, "spdm=A"); });
    EXPECT_EQ(notice.text(), Sabotage::interrupted);
    click(sale->uo_save);
    EXPECT_EQ(notice.text(), "") << "a save clears the notice";
    EXPECT_EQ(rows("select fplsh from p_spxs where stat = 0"), "XSD040210001");
    EXPECT_EQ(sabotage.without("min(fplsh)", [&] { click(sale->uo_next); }), Sabotage::interrupted);
}

// TEMP tables of the same names hide the company's own, so reading those fails.
TEST_F(Failures, LeaveNoListEmptyOnceItCanBeRead)
{
    const auto readable = [](bool on) {
        for (const QString table : {"p_khxxb", "p_stock", "t_dictlist"})
            run(on ? "drop table temp." + table : "create temp table " + table + " (x)");
        must(sqlca.commit());
    };
    // Each case names a window and the step after which its lists must be filled: coming back to
    // it, entering a customer and a line, or printing.
    const struct {
        QString window;
        std::function<void(Document &)> need;
    } cases[] = {
        {"w_kh_wl_xsd", [](Document &window) { window.of_activated(); }},
        {"w_kx_xsk", [](Document &window) { window.of_activated(); }},
        {"w_kh_wl_xsd",
         [](Document &window) {
             type(window.dw_main, "k1\r");
             window.dw_detail.insertrow(0);
         }},
        {"w_kh_wl_xsd",
         [](Document &window) {
             const Answers written{1};
             click(window.uo_print);
         }},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(&c - cases);
        readable(false);
        Document *window = nullptr;
        {
            const Answers once{1, 1};
            window = &open(c.window);
            click(window->uo_print);
            EXPECT_TRUE(once.texts.join("").startsWith("no such column")) << once.texts.join("").toStdString();
        }
        readable(true);
        c.need(*window);
        // Sets the bare code, so the name can appear only if the list behind the column has been
        // read.
        window->dw_main.setitem(1, "khcode", 21);
        EXPECT_EQ(window->dw_main.of_getdisplay(1, "khcode"), "李四");
        if (c.window == "w_kh_wl_xsd") {
            EXPECT_EQ(rows(window->dw_detail, "p_spxsdetail_ckcode").left(1), "1");
        } else {
            window->dw_main.setitem(1, "zhcode", "01");
            EXPECT_EQ(window->dw_main.of_getdisplay(1, "zhcode"), "现金");
        }
        // The next case must open a new window that has not read its lists yet.
        Lifecycle::deleteall();
    }
}

TEST_F(Failures, OmitNoGoodsFromThePickList)
{
    // An open sale of 7 pieces, the goods that the list must show in the end.
    run("insert into p_spxs (fplsh, saletype, stat) values ('XSD040210009', 'XSD', 0)");
    run("insert into p_spxsdetail (fplsh, detailid, spcode, sltotal) values ('XSD040210009', 1, 1, 7)");
    must(sqlca.commit());
    Sabotage sabotage;
    auto &w = *static_cast<w_thd *>(opensheet("w_thd"));
    // Reading fails at three points in turn: the list of documents, the lines of the ticked one,
    // and the attempt to make up for those lines.
    EXPECT_NE(sabotage.without("'XZP'", [&] { w.of_activated(); }), "");
    w.of_activated(); // after a look at another window
    EXPECT_NE(sabotage.without("d.ckcode, d.fplsh", [&] { w.dw_main.tick(), idle(); }), "");
    bool prints = true;
    // wf_catchup reads what the tick could not, and returns false while that is still missing, so
    // that no incomplete list is printed.
    sabotage.without("d.ckcode, d.fplsh", [&] { prints = w.wf_catchup(); });
    EXPECT_FALSE(prints);
    EXPECT_TRUE(w.wf_catchup());
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm sltotal"), "A 7");
}

// If the new customer's prices cannot be read, the next step tries again, but keeps a price typed meanwhile.
TEST_F(Failures, CauseNoSaleAtAnotherCustomersPrice)
{
    // Has neither prices of his own nor a promotion, so he pays 9 for everything.
    run("insert into p_khxxb (khcode, khdm, khmc, khlx) values (22, 'K2', '王五', '02')");
    must(sqlca.commit());
    // Each case pairs the read that fails with the step that must try it again: saving,
    // completing, or coming back to the window.
    const std::pair<QString, std::function<void(Document &)>> cases[] = {
        {"from p_khspxx", [](Document &sale) { click(sale.uo_save); }},
        {"max(cxj)", [](Document &sale) { click(sale.uo_lock); }},
        {"max(cxj)", [](Document &sale) { sale.of_activated(); }},
    };
    for (const auto &[unread, need] : cases) {
        SCOPED_TRACE(unread.toStdString());
        Sabotage sabotage;
        Document &sale = open("w_kh_wl_xsd");
        type("k2\r");
        // A comes twice, so that one line can take the new customer's price while the other keeps
        // a typed one.
        for (const char *product : {"A", "B", "A"}) {
            enter(sale, QString("spdm=%1 sjsl=1 shtotal=1").arg(product));
            sale.dw_detail.insertrow(0);
        }
        // Only the first three lines, without the empty one that the loop leaves at the end.
        const auto prices = [&] { return rows(sale.dw_detail, "p_spxsdetail_price").section('\n', 0, 2); };
        EXPECT_EQ(prices(), "9\n9\n9");
        sale.dw_main.setcolumn("khcode");
        sabotage.without(unread, [&] { type(sale.dw_main, "k1\r"); });
        // The customer has changed but the old prices stand, until the next step can read the new
        // ones.
        EXPECT_EQ(prices(), "9\n9\n9");
        sale.dw_detail.moveto(3, sale.dw_detail.columnnumber("p_spxsdetail_price"));
        type(sale.dw_detail, "7\t");
        need(sale);
        // A at his own price, B in the promotion, and the typed 7 where A would otherwise cost 4.
        EXPECT_EQ(prices(), "4\n2\n7");
    }
}

// The new document has no number, since that could not be read.
TEST_F(Failures, HideNoDocumentFromThePicker)
{
    run("insert into p_spxs (fplsh, saletype, khcode, stat) values ('XSD002', 'XSD', 21, 0)");
    must(sqlca.commit());
    Sabotage sabotage;
    Document *sale = nullptr;
    // In SQL a comparison with null holds for no row, so a missing number must not empty the
    // picker.
    sabotage.without("substr(fplsh, 10)", [&] { sale = &open("w_kh_wl_xsd"); });
    QString listed;
    // Runs while the click on uo_query is still waiting for the dialog, so `listed` is filled when
    // that returns.
    const InDialogs choose([&](Window &dialog) {
        auto &picker = static_cast<w_xsd_sel &>(dialog);
        listed = rows(picker.dw_1, "fplsh khmc") + " of";
        for (int entry = 1; entry <= picker.ddlb_kh.totalitems(); entry++)
            listed += " " + picker.ddlb_kh.text(entry);
        picker.cb_2.clicked();
    });
    click(sale->uo_query);
    EXPECT_EQ(listed, "XSD002 李四 of <所有> 李四");
    EXPECT_EQ(sabotage.without("'<所有>'", [&] { click(sale->uo_query); }), Sabotage::interrupted);
    // The documents are still listed; only the choice of customers is empty.
    EXPECT_EQ(listed, "XSD002 李四 of");
}

TEST_F(Failures, NameWhatWasDeletedMeanwhile)
{
    // The deletions add up: in the second case the product is gone too, but the missing supplier
    // is reported first.
    const struct {
        QString deleted, refusal;
    } cases[] = {
        {"p_spxxb where spcode = 1", "该商品已经不存在，请重新选择!"},
        {"p_khxxb where khcode = 11", "请指定供货商!"},
    };
    Document &receipt = open("w_gys_wl_jhd");
    type("g1\r");
    enter(receipt, "spdm=A shtotal=10");
    for (const auto &c : cases) {
        run("delete from " + c.deleted);
        must(sqlca.commit());
        const Answers told{1};
        click(receipt.uo_lock);
        EXPECT_EQ(told.texts.join(""), c.refusal);
        // A refusal leaves neither stock nor a receipt behind.
        EXPECT_EQ(stock() + rows("select fplsh from p_sprkd"), "");
    }
}

TEST_F(Failures, DoNotResultFromANumberTakenAtTheLastMoment)
{
    // The customer already owes 40, so a line of 1 is sure to bring up the warning.
    run("update p_khxxb set alert_line = 1");
    must(sqlca.commit());
    Document &sale = open("w_kh_wl_xsd");
    type("k1\r");
    enter(sale, "spdm=A shtotal=10");
    // The box interrupts the completion, and another sale takes the number at that very moment.
    // The ledger must then name the next one, 002.
    setmessageboxhook([&](const MessageBoxCall &) { // the credit warning
        run("insert into p_spxs (fplsh, saletype) values (?, 'XSD')", {sale.i_s_no}), sqlca.commit();
        return 1;
    });
    click(sale.uo_lock);
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(rows("select remark from p_kclog"), "XSD040210002");
}

TEST_F(Failures, ReportNoScannedCodeAsUnknown)
{
    Document &sale = open("w_kh_wl_xsd");
    Sabotage sabotage;
    // The code arrives while the keyboard is in the head of the document, once in each of two
    // columns.
    for (const QString column : {"shsj", "orderform"}) {
        sale.dw_main.setcolumn(column);
        const QString told =
            sabotage.without("from p_spxxb", [&] { typeahead(sale.dw_main, "6901234567892\r", 10), idle(); });
        // The message must be that of the failed read, since whether the code exists is not known.
        EXPECT_EQ(told, Sabotage::interrupted) << column.toStdString();
        // The digits must not stay behind as text in the column either.
        EXPECT_EQ(rows(sale.dw_main, "orderform"), "null");
    }
}

TEST_F(Failures, KeepABarCodeOutOfTheQuantity)
{
    Document &sale = open("w_kh_wl_xsd");
    enter(sale, "spdm=A");
    const Answers told{1};
    sale.dw_detail.setcolumn("p_spxsdetail_sjsl");
    // Thirteen digits are no quantity: the box is answered and the field keeps its 0.
    type(sale.dw_detail, "4000000000351\r");
    EXPECT_EQ(rows(sale.dw_detail, "p_spxsdetail_sjsl"), "0");
}
