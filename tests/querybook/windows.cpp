/*
 * Drives the report windows the way a user does, with keys, clicks and list choices, and compares
 * the rows, titles and messages they show with expected text. The fixture fills the company with a
 * few sales, a return, a gift and two payments, small enough that the expected figures can be
 * added up by hand. Most tests open a window, set its panel, query by Enter, by button or through
 * query(), and then read the grid with rows(). Several go on to change the data and activate or
 * reopen the window, to see what is read again and what is kept. Changing a row of the fixture
 * therefore shifts expected values in many tests.
 */
#include "tests/querybook/reading.h"

#include "querybook/w_report_kh_test_row_selection.h"
#include "tests/printed.h"

#include "platform/value/units.h"

#include <QApplication>

namespace
{
// The period passed to query(). Both days count: XSD1 is dated on the first of them and XSD3 on
// the last, and both appear in the results.
const QDate first(2004, 2, 1), last(2004, 2, 10);

// Two customers with the same name and a third buy two products from two warehouses.
class ReportWindows : public ReportTest
{
protected:
    ReportWindows()
    {
        // The double quote in the name ends up in the title expressions, so a title that is not
        // escaped properly fails to evaluate. The refresh comes after the update because the
        // expected titles start with this name.
        run("update p_dwxxb set dwmc = '大\"发'");
        gnv_logininf.of_refresh();
        run("insert into p_khxxb (khcode, khdm, khmc, khlx) values"
            " (1, 'K1', '李四', '02'), (2, 'K2', '李四', '02'), (3, 'K3', '张记', '02')");
        // The code 7_ contains the wildcard that LIKE takes for any one character. Used as a
        // pattern it would also match 71; ShowStockByWarehouseAndCategory relies on this.
        run("insert into t_dict (dictid, val, display) values"
            " ('SPDL', '7_', '怪'), ('SPDL', '71', '饮料'), ('SPDL', '71001', '茶类')");
        // The second code is B followed by one apostrophe, doubled here for SQL. It breaks any
        // statement or filter that puts a code between quotes without escaping it.
        run("insert into p_spxxb (spcode, spdm, spmc, spdl, cbj, useit) values"
            " (11, 'A', '水', '71', 1.25, 1), (12, 'B''', '茶', '71001', 2.75, 1)");
        run("insert into p_stock (ckcode, ckmc) values (9, '一库'), (10, '二库')");
        // Product 12 has no row for warehouse 9, so its stock there reads as null and not as 0.
        // Product 11 adds up to 30 + 4 = 34.
        run("insert into p_spkcb (ckcode, spcode, sltotal) values (9, 11, 30), (10, 11, 4), (10, 12, 6)");
        // XSD0 is dated the day before the period. It counts only towards opening balances, longer
        // periods and lists without a period.
        run("insert into p_spxs (fplsh, saletype, khcode, shsj, stat) values ('XSD1', 'XSD', 1, '2004-02-01', 100),"
            " ('XSD2', 'XSD', 2, '2004-02-02', 100), ('XSD3', 'XSD', 1, '2004-02-10', 100),"
            " ('XTH1', 'XTH', 1, '2004-02-10', 100), ('XZP1', 'XZP', 3, '2004-02-10', 100),"
            " ('XSD0', 'XSD', 3, '2004-01-31', 100)");
        // Sales in the period are 10 * 2 = 20, 20 * 2 = 40 and 3 * 5 = 15, the return is 1 * 2 =
        // 2, and the earlier sale is 50 * 5 = 250. The gift has no price, so it adds to quantities
        // but not to amounts.
        run("insert into p_spxsdetail (fplsh, detailid, spcode, ckcode, shtotal, price) values"
            " ('XSD1', 1, 11, 9, 10, 2), ('XSD2', 1, 11, 10, 20, 2), ('XSD3', 1, 12, 10, 3, 5),"
            " ('XTH1', 1, 11, 9, 1, 2), ('XZP1', 1, 11, 9, 7, null), ('XSD0', 1, 12, 9, 50, 5)");
        // XSK2 has no account. It shows up in the account report while no account is chosen and
        // drops out once one is.
        run("insert into p_payment (fplsh, djtype, khcode, djtime, zhcode, stat) values"
            " ('XSK1', 'XSK', 1, '2004-02-05', '01', 100), ('XSK2', 'XSK', 2, '2004-02-05', null, 100)");
        run("insert into p_paymentdetail (fplsh, detailid, ywfplsh, bck) values"
            " ('XSK1', 1, 'XSD1', 8), ('XSK2', 1, 'XSD2', 9)");
        must(sqlca.commit());
    }

    // The main title and the lines below it.
    static QString titles(w_frame &window)
    {
        // The titles are expressions and not plain text. pfc_before_print() has to run first to
        // set them; each one that is not empty is then evaluated by a throwaway DataStore, whose
        // data object serves only to have something to evaluate in.
        u_dw_print_manager &print = window.uo_print_manager;
        print.pfc_before_print();
        DataStore any;
        any.setdataobject("d_kc");
        QStringList texts;
        for (const QString &title : {print.maintitle, print.lefttitle1, print.lefttitle2})
            if (!title.isEmpty())
                texts << any.describe("evaluate(" + quoted(title) + ",0)");
        return texts.join('|');
    }
    // Entries count from 1, and the first one often stands for everything: entry 2 of the accounts
    // is 现金. The handler is called explicitly after the selection, with the same index, so that
    // the window reacts to the choice.
    static void choose(u_ddlb &list, int entry)
    {
        list.selectitem(entry);
        list.selectionchanged(entry);
    }
    // Stands in for the object under the mouse when a test calls clicked() or doubleclicked()
    // directly, such as the column heading xssl_t.
    static Item part(const QString &name, const QString &type = "text")
    {
        Item item;
        item.name = name;
        item.type = type;
        return item;
    }
};
}

TEST_F(ReportWindows, TakeTheirRowsAndTitlesFromThePanel)
{
    // No case types a date, so this is the period the panels come up with by themselves.
    const QString month = "统计时间从 2004年02月01日 到 2004年02月10日";
    using Work = void (*)(w_report &);
    // Rows are separated by line breaks and columns by blanks. In w_zy_xs_total the second period
    // starts on 12 January and so takes in XSD0: 20 + 40 + 15 - 2 + 250 = 323. The opening balance
    // of K3 in w_report_khys is that same sale, 250. In w_wl_detail_report goods that leave the
    // warehouse are negative: -10 sold, 1 returned, -7 given away.
    const struct {
        QString window;
        // A plain function pointer, so the lambdas below cannot capture anything. An empty one
        // checks what the window shows right after opening.
        Work work; // Enter moves through the panel and queries at its end
        QString columns, rows, titles;
    } cases[] = {
        // Partners with the same name stay apart.
        {"w_report_kh_spxs_detail", [](w_report &) {}, "fplsh", "XSD1\nXSD3\nXTH1\nXSD2",
         "大\"发客户商品销售明细表|" + month},
        {"w_report_kh_spxs_detail", [](w_report &w) { type(*w.ddlb_kh, "k2"), type(*w.cb_query, "\r"); }, "fplsh",
         "XSD2", "大\"发客户商品销售明细表|" + month},
        // One code is a range; blanks are not a code, except in the report by warehouse.
        {"w_report_kh_spxs_total", [](w_report &w) { type(*w.sle_b_spdm, "b'\r\r\r"); }, "spmc sl", "茶 3",
         "大\"发客户商品销售汇总表|商品编号从 b' 到 b'|" + month},
        {"w_report_kh_spxs_total", [](w_report &w) { type(*w.sle_b_spdm, "ｂ＇\r\r\r"); }, "spmc sl", "茶 3",
         "大\"发客户商品销售汇总表|商品编号从 b' 到 b'|" + month},
        {"w_report_kh_spxs_total", [](w_report &w) { type(*w.sle_b_spdm, "MSLC-500ML-15-B\r\r\r"); }, "spmc", "",
         "大\"发客户商品销售汇总表|商品编号从 MSLC-500ML-15-B 到 MSLC-500ML-15-B|" + month},
        {"w_report_kh_spxs_total", [](w_report &w) { type(*w.sle_b_spdm, "%\r\r\r"); }, "spmc", "",
         "大\"发客户商品销售汇总表|商品编号从 % 到 %|" + month},
        {"w_zp_total", [](w_report &w) { type(*w.sle_b_spdm, " \r\r\r"); }, "spmc sl", "水 7",
         "大\"发赠品统计表|商品编号 所有商品|" + month},
        {"w_report_ck_spxs_detail", [](w_report &w) { type(*w.sle_b_spdm, " \r\r\r"); }, "fplsh", "",
         "大\"发仓库商品销售明细表|" + month},
        {"w_report_ck_spxs_detail", [](w_report &w) { choose(*w.ddlb_ck, 3), type(*w.cb_query, "\r"); }, "fplsh",
         "XSD2\nXSD3", "大\"发仓库商品销售明细表|" + month},
        {"w_zy_xs_total", [](w_report &w) { choose(*w.ddlb_1, 2); }, "je", "323",
         "大\"发业务人员销售业绩统计|统计时间：2004年01月12日-2004年02月10日"},
        {"w_report_kh_payment_detail", [](w_report &w) { type(*w.sle_fplsh, "xsd２ \r\r"); }, "fplsh", "XSK2",
         "大\"发客户单据款项流水账|" + month},
        {"w_zh_detail", [](w_report &) {}, "fplsh sr", "XSK2 9\nXSK1 8", "大\"发账户收支情况表|账户:<所有>|" + month},
        {"w_zh_detail", [](w_report &w) { choose(*w.ddlb_zh, 2), type(*w.cb_query, "\r"); }, "fplsh", "XSK1",
         "大\"发账户收支情况表|账户:现金|" + month},
        {"w_report_khys", [](w_report &w) { type(*w.ddlb_kh, "张"), type(*w.cb_query, "\r"); }, "khdm qcje", "K3 250",
         "大\"发客户应收账簿|" + month},
        // If opening the window runs no query, the focus starts in the panel.
        {"w_xsk_ws_query", [](w_report &) { type("张\r\r"); }, "fplsh", "XSD0", "销售未收款表|客户: 张记"},
        {"w_wl_detail_report", [](w_report &w) { type(*w.cb_query, "\r"); }, "spmc fplsh shtotal",
         "水 XSD1 -10\n水 XTH1 1\n水 XZP1 -7", "大\"发物流明细表|仓库:一库|统计时间: 2004年02月01日 - 2004年02月10日"},
        // Before the first query the titles follow the panel, afterwards the last query.
        {"w_jhk_ws_query", [](w_report &) {}, "yg", "", "进货未收款表|供应商: <所有>"},
        {"w_sy_query", [](w_report &w) { choose(*w.ddlb_ck, 2), choose(*w.ddlb_1, 2); }, "spdm", "",
         "大\"发商品盘点、损溢统计表|仓库：所有仓库|" + month},
        {"w_report_kh", [](w_report &w) { type(w.dw_main, "x\t"); }, "khdm", "K1\nK2\nK3", "客户资料"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.window.toStdString());
        w_report &window = open(c.window);
        c.work(window);
        EXPECT_EQ(rows(window.dw_main, c.columns), c.rows);
        EXPECT_EQ(titles(window), c.titles);
        // Opening a window that is still open brings back the same one with its panel as it was
        // left. Cases that share a window name need it closed in between to start from a fresh
        // panel.
        closewindow(&window);
        idle();
    }
}

TEST_F(ReportWindows, PrintWhatThePanelAsksFor)
{
    const struct {
        QString window, typed, columns, printed;
    } cases[] = {
        {"w_report_kh_spxs_detail", "k2", "fplsh", "XSD2"},
        {"w_report_kh_spxs_total", "b'", "spmc", "茶"}, // Ctrl+P while the code is still being typed
        {"w_xsk_ws_query", "张", "fplsh", "XSD0"},      // opens without a query
    };
    for (const auto &c : cases) {
        w_report &window = open(c.window);
        // Windows that ask for products have no partner list, so ddlb_kh can be null. The cast
        // gives both branches one type. Inside this loop the name hides the date `first`, which is
        // used again below.
        Control &first = window.ddlb_kh ? static_cast<Control &>(*window.ddlb_kh) : *window.sle_b_spdm;
        type(first, c.typed);
        const Answers saved{1}; // as a file
        // Ctrl+P comes without a query before it, so the printing itself has to take over what was
        // typed and read the rows.
        press(first, 'P', 2);
        EXPECT_EQ(rows(window.dw_main, c.columns), c.printed);
    }

    w_report &window = open("w_spxs_daily_report_kh");
    // After a query the groups are closed; of_toggle(1) opens the one in row 1. A print that
    // queried again here would close it and change the row count.
    query(window, first, last).of_toggle(1);
    const int shown = window.dw_main.rowcount();
    const Answers saved{1};
    click(window.uo_print);
    EXPECT_EQ(window.dw_main.rowcount(), shown) << "the rows below a row are printed, too";
}

TEST_F(ReportWindows, SayWhatToPressUntilTheyShowWhatIsChosen)
{
    w_report &window = open("w_report_khys");
    const auto told = [&window] { return window.uo_notice.text(); };
    EXPECT_EQ(told(), "请按“开始统计”");
    click(*window.cb_query);
    EXPECT_EQ(told(), "");
    // Changing the panel brings the notice back, because the rows no longer match what is chosen.
    // The same goes for the partner typed below.
    choose(*window.ddlb_1, 2);
    EXPECT_EQ(told(), "请按“开始统计”");
    click(*window.cb_query);
    type(*window.ddlb_kh, "k2\t");
    EXPECT_EQ(told(), "请按“开始统计”");

    run("update p_paymentdetail set bck = 10 where fplsh = 'XSK2'");
    must(sqlca.commit());
    // The panel still holds K2, so opening again has to query by itself: the payment is now 10
    // where it was 9. The notice is appended to the rows, so the comparison also demands that it
    // is empty.
    open("w_report_khys"); // again, from the menu
    EXPECT_EQ(rows(window.dw_main, "bqk") + told(), "10");
}

TEST_F(ReportWindows, SayWhenThereIsNoSuchProduct)
{
    // The barcode ends in an invisible zero-width space, as pasted text may. Typing it without
    // that character still has to find product 12.
    run("update p_spxxb set txm = '69012345678901234567\u200b' where spcode = 12");
    must(sqlca.commit());
    w_report &window = open("w_report_kh_spxs_total");
    // 茶 is a name and not a code, so nothing is found. Blanks, lower case and a zero-width space
    // around a code do not matter. The rows are sums by customer and product: K1 bought 10 of A
    // and returned 1, which leaves 9, and K2 bought 20.
    const struct {
        QString typed, rows, told;
    } cases[] = {
        {"茶", "", "没有找到指定的商品!"},
        {"69012345678901234567", "茶 3", ""}, // longer than the edit
        {" a \u200b", "水 9\n水 20", ""},
        {"", "水 9\n茶 3\n水 20", ""},
    };
    for (const auto &c : cases) {
        // An empty text would type nothing and leave the previous code in place, so the backspace
        // clears the field. The three Enters go on through the panel to the query.
        type(*window.sle_b_spdm, c.typed.isEmpty() ? "\b\r\r\r" : c.typed + "\r\r\r");
        EXPECT_EQ(rows(window.dw_main, "spmc sl"), c.rows) << c.typed.toStdString();
        EXPECT_EQ(window.st_inf.text(), c.told) << c.typed.toStdString();
    }
}

TEST_F(ReportWindows, AskForOneProductAfterAnother)
{
    w_report &window = open("w_report_kh_spxs_total");
    type(*window.sle_b_spdm, "b'\t");
    type(*window.sle_b_spdm, "a\t");
    // The end follows the start as long as it merely repeats it, so asking for a second product
    // does not leave a range from a to b'.
    EXPECT_EQ(window.sle_e_spdm->text(), "a");
    type(*window.sle_e_spdm, "b'\t");
    type(*window.sle_b_spdm, "a1\t");
    // Once an end of its own has been entered, a new start leaves it alone.
    EXPECT_EQ(window.sle_e_spdm->text(), "b'");
}

TEST_F(ReportWindows, CloseWhileACodeIsBeingTyped)
{
    // Neither Tab nor Enter follows, so the window goes away while the entry is still unfinished.
    type(*open("w_report_kh_spxs_total").sle_b_spdm, "a");
    Lifecycle::deleteall();
    EXPECT_TRUE(Lifecycle::windows().isEmpty());
}

TEST_F(ReportWindows, RefreshTheirListsWhenActivatedBeforeTheFirstQuery)
{
    w_report &window = open("w_xsk_ws_query");
    run("update p_khxxb set khdm = 'K4', khmc = '王记' where khcode = 3");
    must(sqlca.commit());
    // This window opens without a query, so activating it has only its lists to renew. K4 is
    // unknown to the list read at opening and could not be found otherwise.
    window.of_activated();
    type(*window.ddlb_kh, "k4\r\r");
    EXPECT_EQ(window.dw_main.of_getdisplay(1, "p_spxs_khcode"), "王记");

    w_report &stores = open("w_report_ck_spxs_detail");
    choose(*stores.ddlb_ck, 2);
    const QString chosen = stores.ddlb_ck->text();
    run("insert into p_stock (ckcode, ckmc) values (11, '三库')");
    must(sqlca.commit());
    stores.of_activated();
    // The list is read again underneath the choice, and the chosen warehouse has to survive that.
    // The new warehouse is then found by its first character.
    EXPECT_EQ(stores.ddlb_ck->text(), chosen);
    type(*stores.ddlb_ck, "三");
    EXPECT_EQ(stores.ddlb_ck->text(), "三库");
}

TEST_F(ReportWindows, RequireAKnownPartnerUntilTheyClose)
{
    w_report &window = open("w_report_khys");
    type(*window.ddlb_kh, "qq");
    {
        // Two answers are ready for the boxes that the unknown partner brings up. After the first,
        // the two characters of qq are selected, so that typing replaces them; after the second,
        // the focus is back in the partner field, although another list had been clicked.
        const Answers answers{1, 1};
        click(*window.cb_query);
        EXPECT_EQ(window.ddlb_kh->selectedlength(), 2);
        click(*window.ddlb_1);
        type("\r"); // in its list
        EXPECT_EQ(Lifecycle::controlof(QApplication::focusWidget()), window.ddlb_kh);
    }
    // The field still holds qq, yet this must not keep the window from closing.
    EXPECT_EQ(closewindow(&window), 1);
}

TEST_F(ReportWindows, ShowAPartnerWithoutACodeAlone)
{
    // Type 02 is listed in the first report and type 01 in the second. Two customers and a
    // supplier have no code, once as an empty string and otherwise as null; K31 and G11 begin with
    // the code of another partner.
    run("insert into p_khxxb (khcode, khdm, khmc, khlx) values"
        " (4, null, '王记', '02'), (5, '', '赵记', '02'), (6, 'K31', '张记分店', '02'),"
        " (7, null, '清源', '01'), (8, 'G1', '茗山', '01'), (9, 'G11', '茗山二厂', '01')");
    // A partner also brings in those whose codes begin with its own: K3 lists K31 as well. An
    // empty code is the beginning of every code, so a partner without one has to be picked by its
    // key or the whole list would appear. An empty value means no partner chosen.
    const struct {
        QString window;
        Value partner;
        QString listed;
    } cases[] = {
        {"w_report_khys", 4, "王记"},
        {"w_report_khys", 5, "赵记"},
        {"w_report_khys", 3, "张记\n张记分店"},
        {"w_report_gysyf", 7, "清源"},
        {"w_report_gysyf", 8, "茗山\n茗山二厂"},
        {"w_report_gysyf", {}, "清源\n茗山\n茗山二厂"},
    };
    for (const auto &c : cases) {
        w_report &window = open(c.window);
        // Puts the key straight into the list's own row, since a partner without a code cannot be
        // typed by code.
        window.ddlb_kh->setitem(1, 1, c.partner);
        EXPECT_EQ(rows(query(window, first, last), "khmc"), c.listed);
    }
}

TEST_F(ReportWindows, KeepTheirRowsWhenThePreparationFails)
{
    w_report &window = open("w_report_khys");
    // Rows and titles are remembered together, because after a failed query both still have to
    // describe the last one that worked, even though another period has been chosen since.
    const QString before = rows(query(window, first, last), "khdm bqys"), entitled = titles(window);
    run("drop table p_paymentdetail");
    choose(*window.ddlb_1, 2);
    QStringList told;
    setmessageboxhook([&told](const MessageBoxCall &call) {
        // The wait cursor has to be gone before the box appears, not just after the query has
        // returned.
        EXPECT_FALSE(QGuiApplication::overrideCursor()) << "nothing to wait for any more";
        return told.append(call.text), 1;
    });
    type(*window.cb_query, "\r");
    // The hook refers to the local list `told`, so it must be replaced before that goes out of
    // scope.
    setmessageboxhook(unexpectedbox);
    // One failure, one message: the error must not be reported a second time on its way up.
    EXPECT_EQ(told.filter("p_paymentdetail").size(), 1);
    EXPECT_EQ(rows(window.dw_main, "khdm bqys"), before);
    EXPECT_EQ(titles(window), entitled);
}

TEST_F(ReportWindows, OpenAndCloseTheRowsUnderARow)
{
    w_report &window = open("w_spxs_daily_report_kh");
    report_rows &grid = query(window, first, last);
    // The last column tells the state of a row: 1 is a closed group, 2 an open group and 3 a row
    // inside a group.
    const auto shown = [&grid] { return rows(grid, "p_spxxb_spdm xssl thsl p_spxxb_flag").replace('\n', ", "); };
    choose(*window.ddlb_1, 7); // has no effect without a query

    // Row 2 is B' while both groups are closed. Opening it first shows that opening A above it
    // leaves it open although its row number changes.
    grid.doubleclicked(0, 0, 2, {});
    grid.clicked(0, 0, 1, part("b_tree_1"));
    EXPECT_EQ(shown(), "A 30 1 2, K1 10 1 3, K2 20 0 3, K3 0 0 3, B' 3 0 2, K1 3 0 3");
    // Only the groups are added up, 30 + 3. Counting the rows inside them as well would give 66.
    EXPECT_EQ(figure(grid, "total_xssl"), 33);
    // Row 2 is now K1 inside A and not a group. Afterwards b_tree_2 closes A, and B' further down
    // stays open.
    grid.doubleclicked(0, 0, 2, {});
    grid.clicked(0, 0, 1, part("b_tree_2"));
    EXPECT_EQ(shown(), "A 30 1 1, B' 3 0 2, K1 3 0 3");
    // Row 0 with a heading sorts by that column, 3 before 30, and closes the open groups.
    grid.doubleclicked(0, 0, 0, part("xssl_t"));
    EXPECT_EQ(shown(), "B' 3 0 1, A 30 1 1");

    report_rows &days = query(open("w_spxs_daily_report_rq"), first, last);
    days.of_toggle(1);
    // The amount covers sales only: 20 + 40 = 60 for A. The last day is listed with 0 because it
    // has just a return and a gift of this product.
    EXPECT_EQ(rows(days, "p_spxxb_spdm xsje"), "A 60\n2004年02月01日 20\n2004年02月02日 40\n2004年02月10日 0\nB' 15");

    w_report &customers = open("w_spxs_daily_report_kh_total");
    type(*customers.sle_b_spdm, "B'\t");
    query(customers, first, last).of_toggle(1);
    EXPECT_EQ(rows(customers.dw_main, "p_khxxb_khdm xsje"), "K1 15\nB' 15");
}

TEST_F(ReportWindows, SortAndLimitCodesByTheirNumbers)
{
    run("update p_spxxb set spdm = case spcode when 11 then '10' else '2' end; commit");
    w_report &window = open("w_report_kh_spxs_total");
    // Compared as text, 10 comes before 2, so the range from 3 to 10 would be empty and the one
    // from 2 to 9 would be right only by chance. The members `first` and `last` are reached
    // through c; the query below still takes the dates.
    const struct {
        QString first, last, rows;
    } cases[] = {{"2", "9", "2"}, {"3", "10", "10\n10"}, {"1", "20", "2\n10\n10"}};
    for (const auto &c : cases) {
        window.sle_b_spdm->settext(c.first);
        window.sle_e_spdm->settext(c.last);
        query(window, first, last);
        EXPECT_EQ(rows(window.dw_main, "spdm"), c.rows) << c.last.toStdString();
    }
    // The range from 1 to 20 is still in effect. Sorting by another column first makes the next
    // click on the code heading start in ascending order; a second click on it reverses the order.
    window.dw_main.doubleclicked(0, 0, 0, part("khmc_t"));
    window.dw_main.doubleclicked(0, 0, 0, part("spdm_t"));
    EXPECT_EQ(rows(window.dw_main, "spdm"), "2\n10\n10");
    window.dw_main.doubleclicked(0, 0, 0, part("spdm_t"));
    EXPECT_EQ(rows(window.dw_main, "spdm"), "10\n10\n2");

    w_report &customers = open("w_spxs_daily_report_kh_total");
    customers.sle_b_spdm->settext("1");
    customers.sle_e_spdm->settext("9");
    query(customers, first, last).of_toggle(1);
    EXPECT_EQ(rows(customers.dw_main, "p_khxxb_khdm xsje"), "K1 15\n2 15");

    report_rows &products = query(open("w_spxs_daily_report_kh"), first, last);
    products.doubleclicked(0, 0, 0, part("code_t"));
    EXPECT_EQ(rows(products, "p_spxxb_spdm"), "2\n10");
}

TEST_F(ReportWindows, ShowStockByWarehouseAndCategory)
{
    auto &window = open<w_kc_query>("w_kc_query");
    code_tree &tree = window.tv_main;
    // The path holds the labels from the root of the tree down. Choosing a category shows the
    // products filed directly under it: 饮料 leaves out 茶, which belongs to 茶类 one level below.
    const struct {
        QStringList path;
        QString rows, title;
    } cases[] = {
        {{" <所有> "}, "水 34\n茶 6", " <所有> "},
        {{"一库"}, "水 30\n茶 null", "一库"},
        {{"二库", "饮料"}, "水 4", "二库"}, // its own products only
        {{" <所有> ", "饮料", "茶类"}, "茶 6", " <所有> "},
        {{"一库", "怪"}, "", "一库"},
    };
    EXPECT_EQ(rows(window.dw_detail, "p_spxxb_spmc slsum"), cases[0].rows);
    EXPECT_EQ(tree.of_getlabel(tree.finditem(NextItem, tree.of_currentitemhandle())), "一库") << "9 before 10";
    int item = 0;
    for (const auto &c : cases) {
        // Declared outside the loop because the check after it needs the item of the last case,
        // the category 7_. For each label the search starts with the first child, or the first
        // root, and goes on through its neighbours; a label that is missing ends it with a value
        // that is not positive.
        item = 0;
        for (const QString &label : c.path) {
            item = tree.finditem(item ? ChildItem : RootItem, item);
            while (item > 0 && tree.of_getlabel(item) != label)
                item = tree.finditem(NextItem, item);
            tree.expanditem(item);
        }
        tree.selectitem(item);
        EXPECT_EQ(rows(window.dw_detail, "p_spxxb_spmc slsum"), c.rows);
        EXPECT_EQ(titles(window), c.title);
    }
    // Taken as a pattern, 7_ would match 71 and get it as a child.
    EXPECT_LT(tree.finditem(ChildItem, item), 0) << "7_ is not a pattern";
}

TEST_F(ReportWindows, WithoutAQueryButtonAreReadAgainWhenActivated)
{
    auto &stock = open<w_kc_query>("w_kc_query");
    w_report &partners = open("w_report_kh");
    // Sorted by quantity, 茶 6 comes before 水 34, so row 2 is 水. After the changes 水 is in row 2
    // again, between the new product without stock and 茶 with 90, which shows that the order was
    // kept.
    stock.dw_detail.doubleclicked(0, 0, 0, part("slsum_t"));
    stock.dw_detail.scrolltorow(2);
    partners.dw_main.scrolltorow(3);
    run("update p_spkcb set sltotal = 90 where spcode = 12");
    run("insert into p_spxxb (spcode, spdm, spmc, spdl, useit) values (13, 'A1', '米', '71', 1)");
    run("delete from p_khxxb where khcode = 1");
    must(sqlca.commit());
    stock.of_activated();
    partners.of_activated();
    EXPECT_EQ(rows(stock.dw_detail, "p_spxxb_spmc slsum"), "米 null\n水 34\n茶 90");
    EXPECT_EQ(stock.dw_detail.getrow(), 2);
    EXPECT_EQ(rows(partners.dw_main, "khdm"), "K2\nK3");
    // K3 was current in row 3. With K1 gone it moves up to row 2, so the current row follows the
    // partner and not the number.
    EXPECT_EQ(partners.dw_main.getrow(), 2);
}

TEST_F(ReportWindows, DoNotReadCostsForUsersWhoMayNotSeeThem)
{
    // User 00 sees costs whatever the setting says. For user 01 only an explicit false allows it;
    // a missing setting counts as restricted.
    const struct {
        QString user, restricted;
        bool sees;
    } cases[] = {{"00", "true", true}, {"01", "false", true}, {"01", "true", false}, {"01", "", false}};
    for (const auto &c : cases) {
        gnv_logininf.of_setuser(c.user, "");
        run("delete from p_basicarg where csmc = 'kc_query_cbj'");
        if (!c.restricted.isEmpty())
            run("insert into p_basicarg (csmc, csz) values ('kc_query_cbj', ?)", {c.restricted});
        auto &window = open<w_kc_query>("w_kc_query");
        EXPECT_EQ(rows(window.dw_detail, "p_spxxb_cbj"), c.sees ? "1.25\n2.75" : "null\nnull");
        // 34 * 1.25 + 6 * 2.75 = 42.50 + 16.50 = 59. Without the right the costs are null and the
        // total is 0, so they are withheld from the data and not just hidden on the screen.
        EXPECT_EQ(figure(window.dw_detail, "total_compute_2"), c.sees ? 59 : 0);
        for (const QString column : {"p_spxxb_cbj", "compute_2"})
            EXPECT_EQ(window.dw_detail.describe(column + ".visible"), c.sees ? "1" : "0");
        const QString paper = printed(window.uo_print_manager).join('\n');
        // Makes sure that the rows were printed at all; on an empty page the costs would be
        // missing for the wrong reason.
        EXPECT_TRUE(paper.contains("|34|")) << paper.toStdString();
        for (const QString cost : {"商品成本", "库存金额", "1.25", "42.50", "59.00"})
            EXPECT_EQ(paper.contains(cost), c.sees) << cost.toStdString();
        closewindow(&window);
        idle();
    }
}

TEST_F(ReportWindows, SayWhyTheyHideCostsWhenTheRightCannotBeRead)
{
    gnv_logininf.of_setuser("01", "");
    run("drop table p_basicarg");
    const Answers answers{1};
    auto &window = open<w_kc_query>("w_kc_query");
    EXPECT_EQ(answers.texts.filter("p_basicarg").size(), 1);
    // A right that cannot be read counts as not granted: the stock still appears, with the costs
    // left out, and the user is told once.
    EXPECT_EQ(rows(window.dw_detail, "slsum p_spxxb_cbj"), "34 null\n6 null");
}

TEST_F(ReportWindows, SelectRangesInTheTrialListOnceItsButtonIsPressed)
{
    auto &window = open<w_report_kh_test_row_selection>("w_report_kh_test_row_selection");
    report_rows &grid = window.dw_main;
    const auto selected = [&grid] {
        return QString("%1%2%3").arg(grid.isselected(1)).arg(grid.isselected(2)).arg(grid.isselected(3));
    };
    // The middle of a row, 24 pixels high and below a heading of the same height: row 1 is at 24 +
    // 12 = 36 pixels, converted to units.
    const auto at = [](int row) { return QPoint(100, ypixtounit(24 * row + 12)); };
    drag(grid, at(1), at(2));
    EXPECT_EQ(selected(), "000");
    EXPECT_EQ(grid.getrow(), 1);

    click(window.cb_1);
    grid.scrolltorow(2);
    drag(grid, at(2), at(3));
    EXPECT_EQ(selected(), "011");
    // The drag started in row 2, which stays the anchor, so the click on row 1 selects rows 1 to 2
    // and releases row 3.
    click(grid, at(1).x(), at(1).y()); // from the same anchor
    EXPECT_EQ(selected(), "110");
}
