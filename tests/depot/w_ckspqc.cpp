/*
 * Tests how opening quantities are typed into the sheet w_ckspqc and how the dialog w_ckinit turns
 * them into stock. A typical test puts rows into p_spqcb, opens the sheet, picks a category in its
 * tree, types into dw_detail and compares the sheet or the table with an expected text. setup()
 * goes on from there: it drives the dialog, after which the quantities are looked for in stock()
 * and p_kclog. Tests about several desks change the tables behind the open sheet and then make it
 * read them again.
 */
#include "depot/w_ckspqc.h"
#include "depot/w_ckinit.h"
#include "services/messages.h"
#include "tests/depot/warehouses.h"
#include "tests/printed.h"
#include "tests/sabotage.h"

class OpeningStock : public DepotTest
{
protected:
    // The cast is unchecked, so the name given to opensheet() has to stay that of the class.
    static w_ckspqc &open()
    {
        auto &w = *static_cast<w_ckspqc *>(opensheet("w_ckspqc"));
        idle();
        return w;
    }
    // Selects the first category of a warehouse.
    static void choose(w_ckspqc &w, int warehouse)
    {
        // Warehouses are found by their code as text, and the first child below is the first
        // category.
        const int root = w.tv_main.of_getitem_by_data(QString::number(warehouse));
        w.tv_main.expanditem(root);
        w.tv_main.selectitem(w.tv_main.finditem(ChildItem, root));
    }
    // 建账 of all warehouses that can be ticked; `meanwhile` runs while the dialog is open.
    static void setup(
        w_ckspqc &w, const std::function<void()> &meanwhile = [] {})
    {
        // The handler is only installed here and runs when the click on uo_make opens the dialog,
        // so `ticking` has to live until that click returns. It tries every row; a warehouse that
        // already has stock simply keeps its tick.
        const InDialogs ticking([&](Window &window) {
            auto &dialog = static_cast<w_ckinit &>(window);
            for (int row = 1; row <= dialog.dw_1.rowcount(); row++) {
                dialog.dw_1.moveto(row, 1);
                dialog.dw_1.tick();
            }
            meanwhile();
            click(dialog.cb_init);
            // Gives one pair for each warehouse: "1 0, 1 1" means that both were ticked but only
            // the second was set up.
            ticked = rows(dialog.dw_1, "sel inited").replace('\n', ", ");
            click(dialog.cb_exit);
        });
        click(w.uo_make);
    }
    static inline QString ticked;
};

TEST_F(OpeningStock, HasARowForEachProductOfTheCategory)
{
    run("update p_spxxb set spdl = '01001' where spcode = 3");
    // Product 9 does not exist, so its row has to go, while the row of 2003 is carried into 2004.
    // That leaves 3 products in 2 warehouses, which makes 6 rows with 3 as the highest code.
    run("insert into p_spqcb (synd, spcode, ckcode, qjxh, sltotal) values (2004, 9, 1, 0, 1), (2004, 2, 1, 0, 7),"
        " (2003, 1, 1, 0, 5)");
    must(sqlca.commit());
    w_ckspqc &w = open();
    EXPECT_EQ(rows("select count(*), max(spcode) from p_spqcb where synd = 2004"), "6 3");
    choose(w, 1);
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spqcb_sltotal p_spqcb_qcjg"), "A 5 null\nB 7 null");

    const int drinks = w.tv_main.of_currentitemhandle();
    w.tv_main.expanditem(drinks);
    const int below = w.tv_main.finditem(ChildItem, drinks);
    w.tv_main.selectitem(below);
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm"), "C");
    EXPECT_EQ(w.tv_main.finditem(NextItem, below), -1);

    run("insert into p_spxxb (spcode, spdm, spmc, spdl) values (4, 'D', '水', '01001')");
    must(sqlca.commit());
    w.of_activated();
    // The first press goes from C to D; the second finds no row below and must not add one.
    press(w.dw_detail, down);
    press(w.dw_detail, down);
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm"), "C\nD");
}

TEST_F(OpeningStock, ThatWasTypedBeforeNewYearIsSetUpInJanuary)
{
    // A has 2 packages of 12 and 1 piece, 2 * 12 + 1 = 25, still under the old year. C has no row
    // at all and appears with zeros.
    run("insert into p_spqcb (synd, spcode, ckcode, qjxh, zjsl, sjsl, sltotal, qcjg)"
        " values (2003, 1, 1, 0, 2, 1, 25, 3), (2004, 2, 1, 0, 0, 7, 7, 4)");
    must(sqlca.commit());
    w_ckspqc &w = open();
    choose(w, 1);
    EXPECT_EQ(rows(w.dw_detail, "p_spqcb_zjsl p_spqcb_sjsl p_spqcb_sltotal p_spqcb_qcjg"),
              "2 1 25 3\n0 7 7 4\n0 0 0 3");
    const Answers agreed{1, 1};
    setup(w);
    EXPECT_EQ(stock(), "1 1 25, 1 2 7, 1 3 0, 2 1 0, 2 2 0, 2 3 0");
    // An empty text means success. The rows for the next year start at 0, since carrying the 25
    // and the 7 over would offer posted goods a second time.
    EXPECT_EQ(w.wf_refresh_sp(1, 2005, 0), "");
    EXPECT_EQ(rows("select sum(sltotal) from p_spqcb where synd = 2005"), "0"); // it has its stock now
}

TEST_F(OpeningStock, IsTheSameForDesksWithDatesOfTwoYears)
{
    w_ckspqc &w = open();
    choose(w, 1);
    // The first Enter leaves the packages at 0 and moves on to the pieces.
    type(w.dw_detail, "\r5\r");
    // Refreshing for 2003 pulls the rows back into the old year while the sheet still works in
    // 2004. The single value in the list fills both places of :sl.
    const auto december = [&](int quantity) { // at another desk
        EXPECT_EQ(w.wf_refresh_sp(1, 2003, 0), "");
        run("update p_spqcb set sjsl = :sl, sltotal = :sl where synd = 2003 and ckcode = 1 and spcode = 2", {quantity});
        must(sqlca.commit());
    };
    december(6);
    // The save has to find rows that now bear another year, and it must not overwrite the 6 from
    // the other desk.
    click(w.uo_save);
    w.tv_main.of_retrieve_dw_detail();
    EXPECT_EQ(rows(w.dw_detail, "p_spqcb_sltotal"), "5\n6\n0");
    const Answers agreed{1, 1};
    // B changes from 6 to 7 after the dialog was opened. The 7 is posted, so posting goes by the
    // table and not by what the sheet shows.
    setup(w, [&] { december(7); });
    EXPECT_EQ(stock(), "1 1 5, 1 2 7, 1 3 0, 2 1 0, 2 2 0, 2 3 0");
}

// The program used to keep an opening stock for each year.
TEST_F(OpeningStock, IsTheLatestOfSeveralYears)
{
    // The latest year wins, even one after the year asked for, and a single row is left: "2003 0,
    // 2004 5" asked for 2003 gives "2003 5". Years far ahead, such as 2040, are passed over.
    const struct {
        const char *years; // with the quantity of each
        int year;
        const char *left;
    } cases[] = {
        {"2002 1, 2003 5", 2005, "2005 5"},
        {"2003 5, 2004 0", 2004, "2004 0"}, // set to 0 in January
        {"2003 0, 2004 5", 2003, "2003 5"},
        {"2004 5, 2040 0, 2041 0", 2004, "2004 5"}, // opened with a mistyped date
    };
    w_ckspqc &w = open();
    for (const auto &c : cases) {
        run("delete from p_spqcb");
        for (const QString &each : QString(c.years).split(", "))
            run("insert into p_spqcb (synd, sltotal, spcode, ckcode, qjxh) values (?, ?, 1, 1, 0)",
                {each.section(' ', 0, 0).toInt(), each.section(' ', 1).toInt()});
        EXPECT_EQ(w.wf_refresh_sp(1, c.year, 0), "");
        EXPECT_EQ(rows("select synd, sltotal from p_spqcb where spcode = 1 and ckcode = 1"), c.left) << c.years;
    }
}

TEST_F(OpeningStock, TakesOneQuantityAfterAnother)
{
    w_ckspqc &w = open();
    choose(w, 1);
    // Enter goes from packages to pieces and then to the next product, passing by the price: 1 and
    // 2 belong to A, 3 and 4 to B.
    type(w.dw_detail, "1\r2\r3\r4\r");
    EXPECT_EQ(rows(w.dw_detail, "p_spqcb_zjsl p_spqcb_sjsl p_spqcb_qcjg"), "1 2 1\n3 4 2\n0 0 3");
}

TEST_F(OpeningStock, AsksAboutQuantitiesThatCannotBeMeant)
{
    // With 12 in a package, the totals are 48 * 12 = 576, 5 * 12 + 36 = 96 and 40 * 12 + 11 = 491.
    // The last one is saved without a question.
    const struct {
        QString typed, told;
    } cases[] = {
        {"48\r", "A 可乐：整件数量 48，一共就是 576"},  // pieces
        {"5\r36\r", "A 可乐：整件数量 5，一共就是 96"}, // the quantity of the next product
        {"40\r11\r", ""},
    };
    w_ckspqc &w = open();
    for (const auto &c : cases) {
        choose(w, 1);
        w.dw_detail.moveto(1, w.dw_detail.columnnumber("p_spqcb_zjsl"));
        type(w.dw_detail, c.typed);
        // Answer 2 declines the save, so the next case types over the same row. That is why 491 is
        // the only quantity stored in the end.
        const Answers no = c.told.isEmpty() ? Answers{} : Answers{2};
        click(w.uo_save);
        EXPECT_EQ(no.texts.join("").section("\r\n\r\n", 1, 1), c.told);
    }
    EXPECT_EQ(rows("select sltotal from p_spqcb where sltotal <> 0"), "491");
}

TEST_F(OpeningStock, TakesAWeightInsteadOfPackages)
{
    // With spbzs 1 the first number typed is already the total and may have a fraction.
    run("update p_spxxb set spbzs = 1 where spcode = 1");
    must(sqlca.commit());
    w_ckspqc &w = open();
    choose(w, 1);
    type(w.dw_detail, "42.5\r");
    EXPECT_EQ(rows(w.dw_detail, "p_spqcb_sltotal").section('\n', 0, 0), "42.5");
}

TEST_F(OpeningStock, AcceptsOnlyWholePackages)
{
    w_ckspqc &w = open();
    choose(w, 1);
    const Answers told{1};
    type(w.dw_detail, "2.5\r"); // a fraction of a package is refused
    EXPECT_EQ(rows(w.dw_detail, "p_spqcb_sltotal").section('\n', 0, 0), "0");
}

TEST_F(OpeningStock, IsTypedForTheSameProductAfterOthersWereAdded)
{
    w_ckspqc &w = open();
    choose(w, 1);
    // The cursor waits on B in row 2. AA sorts between A and B, so after the refresh the 9 has to
    // follow B into row 3.
    w.dw_detail.moveto(2, w.dw_detail.columnnumber("p_spqcb_sjsl"));
    type(w.dw_detail, "5");
    click(w.uo_save);
    run("insert into p_spxxb (spcode, spdm, spmc, spdl) values (4, 'AA', '水', '01')");
    must(sqlca.commit());
    w.of_activated(); // after a look at another window
    type(w.dw_detail, "9\r");
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spqcb_sjsl"), "A 0\nAA 0\nB 9\nC 0");
}

TEST_F(OpeningStock, IsCountedForTheProductThatIsScanned)
{
    run("update p_spxxb set spdm = '100' || spcode");
    must(sqlca.commit());
    w_ckspqc &w = open();
    choose(w, 1);
    // The scan begins while the tree has the focus. type() names no target, so the 2 lands
    // wherever the scan has moved the focus, which has to be the pieces of 1003.
    typeahead(w.tv_main, "1003\r", 10); // after a click on a category
    type("2");
    typeahead(w.dw_detail, "1002\r", 10);
    type("2");
    w.dw_detail.accepttext();
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spqcb_zjsl p_spqcb_sjsl"), "1001 0 0\n1002 0 2\n1003 0 2");
}

TEST_F(OpeningStock, HasItsCategoriesOnceTheyCanBeRead)
{
    Sabotage sabotage;
    w_ckspqc *w = nullptr;
    // The window is assigned inside the lambda because it has to open while its categories cannot
    // be read.
    EXPECT_NE(sabotage.without("levellen", [&] { w = &open(); }), "");
    choose(*w, 1);
    EXPECT_EQ(w->tv_main.of_getlabel(w->tv_main.of_currentitemhandle()), "饮料");
}

TEST_F(OpeningStock, KeepsWhatIsTypedWhenItsRefreshFails)
{
    Sabotage sabotage;
    w_ckspqc &w = open();
    choose(w, 1);
    type(w.dw_detail, "8\r");
    run("update p_stock set ckmc = '三库' where ckcode = 2"); // a change, otherwise nothing is read
    must(sqlca.commit());
    EXPECT_EQ(sabotage.without("from p_stock w", [&] { w.of_activated(); }), Sabotage::interrupted);
    // A failed refresh may neither close the window nor drop the 8 that is typed but not saved.
    ASSERT_EQ(findwindow("w_ckspqc"), &w);
    EXPECT_TRUE(w.of_need_save());
}

TEST_F(OpeningStock, NamesItsWarehouseOnPaper)
{
    w_ckspqc &w = open();
    choose(w, 2);
    const QString page = printed(w.uo_print_manager).value(0);
    EXPECT_EQ(page.section('\n', 0, 1), "本公司商品期初\n仓库：二库|类别：饮料|年度：2004");
}

TEST_F(OpeningStock, BecomesTheStockWithItsUnsavedEntries)
{
    // Warehouse 2 has stock from the start, so setting up leaves its 4 alone and adds no rows for
    // B and C.
    move(2, 1, 4);
    w_ckspqc &w = open();
    choose(w, 1);
    EXPECT_EQ(w.st_inf.text().section("，", 0, 0), "本仓库还未建帐");
    // 8 packages of 12 and 4 pieces make 100. No Enter follows the 4, and it has to be saved all
    // the same.
    type(w.dw_detail, "8\r4");
    run("insert into p_stock (ckcode, ckmc) values (3, '三库')");
    must(sqlca.commit());
    {
        Answers answers{1, 1, 1}; // save, set up, done
        setup(w);
    }
    EXPECT_EQ(ticked, "1 1, 1 1, 1 1");
    EXPECT_EQ(stock(), "1 1 100, 1 2 0, 1 3 0, 2 1 4, 3 1 0, 3 2 0, 3 3 0");
    EXPECT_EQ(w.st_inf.text().section("，", 0, 0), "本仓库已经建帐");
    EXPECT_FALSE(w.dw_detail.iseditable(1, w.dw_detail.getcolumn()));

    // The opening entry is dated on the last day of the year before, so that movements of the new
    // year follow it: 100, then 100 - 5 = 95.
    move(1, 1, -5);
    EXPECT_EQ(rows("select date(logtime), sltotal, cb from p_kclog where ckcode <> 2 order by id"),
              "2003-12-31 100 10\n2004-02-01 95 10");
    EXPECT_EQ(costs(), "10 20 30");
}

TEST_F(OpeningStock, RefusesDocumentsUntilItIsSetUp)
{
    const struct {
        QString window, line, party = {};
    } documents[] = {
        {"w_gys_wl_jhd", "spdm=A sjsl=5 shtotal=5", "p_sprkd_khcode"},
        {"w_kh_wl_xsd", "spdm=A sjsl=5 shtotal=5", "khcode"},
        {"w_sppd_sy", "spdm=A sjsl=5"},
        {"w_sppd_wsy", "spdm=A sjsl=5"},
        {"w_spdb", "spdm=A sjsl=5 shtotal=5"},
        {"w_sy", "spdm=A sjsl=-5"},
    };
    const auto complete = [](const auto &each) {
        Document &w = write(each.window, each.line);
        if (!each.party.isEmpty())
            w.dw_main.setitem(1, each.party, each.window.contains("gys") ? 11 : 21);
        return refusal(w.uo_lock);
    };
    // Opening stock was typed for warehouse 1 in December, and only looked at for 2.
    run("insert into p_spqcb (synd, spcode, ckcode, qjxh, sltotal) values"
        " (2004, 1, 2, 0, 0), (2004, 2, 2, 0, null), (2003, 2, 1, 0, 7)");
    must(sqlca.commit());
    for (const auto &each : documents)
        EXPECT_EQ(complete(each), "期初库存还没有建账，请先在“商品期初”里建账!") << each.window.toStdString();
    // Stock and ledger have to be empty, so that only the unchanged cost of 10 is left in the
    // joined text.
    EXPECT_EQ(stock() + ledger() + rows("select cbj from p_spxxb where spcode = 1"), "10");
    // Rows with 0 or null do not count as typed opening stock, so warehouse 2 takes movements at
    // once.
    move(2, 1, 5);
    EXPECT_EQ(stock(), "2 1 5");
}

TEST_F(OpeningStock, IsNotSetUpWithoutAWarehouse)
{
    move(2, 1, 4); // ticked from the start, and locked
    const InDialogs hasty([](Window &window) {
        auto &dialog = static_cast<w_ckinit &>(window);
        click(dialog.cb_init);
        click(dialog.cb_exit);
    });
    EXPECT_EQ(refusal(open().uo_make), "请选择仓库!");
}

TEST_F(OpeningStock, DoesNotReplaceStockPostedWhileTheDialogWasOpen)
{
    Answers answers{1, 1, 1};
    // The movement gives warehouse 1 stock after it was ticked. It is refused, yet warehouse 2 is
    // set up: one failure does not stop the others.
    setup(open(), [] { move(1, 2, 5); });
    EXPECT_EQ(answers.texts.value(1), "一库建账失败!\r\n本仓库已经建帐");
    EXPECT_EQ(ticked, "1 0, 1 1");
    EXPECT_EQ(stock(), "1 2 5, 2 1 0, 2 2 0, 2 3 0");
}

TEST_F(OpeningStock, StaysDeletedWithItsWarehouse)
{
    w_ckspqc &w = open();
    choose(w, 2);
    Answers answers{1, 1, 1};
    setup(w, [] {
        run("delete from p_spqcb where ckcode = 2");
        run("delete from p_stock where ckcode = 2");
        must(sqlca.commit());
    });
    EXPECT_EQ(answers.texts.value(1), "二库建账失败!\r\n该仓库已经不存在，请重新选择!");
    EXPECT_EQ(ticked, "1 1, 1 0");
    EXPECT_EQ(w.tv_main.of_getitem_by_data("2"), -1);
    // The call succeeds but must not bring back rows for a warehouse that is gone.
    EXPECT_EQ(w.wf_refresh_sp(2, 2004, 0), ""); // by a desk that had read the warehouses before
    EXPECT_EQ(rows("select distinct ckcode from p_spqcb"), "1");
}

TEST_F(OpeningStock, IsSetUpWhollyOrNotAtAll)
{
    run("insert into p_spqcb (synd, spcode, ckcode, qjxh, sltotal) values (2004, 2, 1, 0, 7)");
    must(sqlca.commit());
    Sabotage sabotage;
    const auto init = [] {
        if (const QString error = gnv_spec.of_init_depot(2004, 1); !error.isEmpty())
            f_msgerr(error);
    };
    EXPECT_GT(sabotage.persist(init), 2);
    // Anything left from an interrupted attempt would show as a second entry. No sheet was opened,
    // so A and C have no rows here and are not posted.
    EXPECT_EQ(ledger() + "; " + stock(), "1 2 12-31 7; 1 2 7");
}
