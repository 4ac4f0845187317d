/*
 * Tests the stock-taking sheets: w_sppd_sy for ordinary counts and w_sppd_wsy for opening ones. A
 * typical test books movements with move(), fills a sheet with write() and clicks uo_lock, which
 * either completes the sheet or refuses with a text. Completing sets the books of the sheet's date
 * to the count and carries the difference into later entries. Some refusals are errors that stay
 * until the sheet is corrected, such as a repeated product; others are doubts, raised once, after
 * which the next click goes through. Many tests run a table of cases, each with the text expected
 * from the first click.
 */
#include "depot/w_sppd.h"
#include "tests/depot/warehouses.h"
#include "tests/printed.h"
#include "tests/sabotage.h"

// Unless a test changes it, today is 10 February 2004, and move() without a day books on 1
// February. A, B and C are products 1, 2 and 3 with costs of 10, 20 and 30, and a package of A
// holds 12.
class StockTaking : public DepotTest
{
protected:
    // Gives product, count and book quantity of each line, sheet by sheet in the order of the
    // lines. A line without a count has null, which is not the same as a count of 0.
    static QString stored()
    {
        return rows("select spcode, pdtotal, zctotal from p_sppddetail order by fplsh, detailid");
    }
    // Sets the days on which a sheet was begun and its goods were counted.
    static void date(Document &w, int begun, int counted)
    {
        // The dates are set from code and not typed, so the book quantities have to be read again
        // by hand with wf_refresh_total(). The cast requires a sheet derived from w_sppd.
        w.dw_main.setitem(1, "optime", QDate(2004, 2, begun));
        w.dw_main.setitem(1, "pdtime", QDate(2004, 2, counted));
        static_cast<w_sppd &>(w).wf_refresh_total(0);
    }
    // Completes a sheet; if `told` is not empty, it is first refused once with a text that begins so.
    static void complete(Document &w, const QString &told)
    {
        // The check between the two clicks shows that the refusal has completed nothing. With an
        // empty `told` the first click has to succeed.
        if (!told.isEmpty()) {
            EXPECT_EQ(refusal(w.uo_lock).left(told.size()), told);
        }
        EXPECT_FALSE(w.of_islocked());
        click(w.uo_lock);
        EXPECT_TRUE(w.of_islocked());
    }
    static inline const QString moved = "帐存数已经改变!\r\n盘点时货还在、后来才送走的，请从盘点数里减去；"
                                        "盘点以后才到的，请加上。其他的不用改。\r\n\r\n";
};

TEST_F(StockTaking, SetsWhatWasCountedAndNothingElse)
{
    for (int product = 1; product <= 3; product++)
        move(1, product, 10);
    move(2, 1, 7);
    Document &w = write("w_sppd_sy", "spdm=A sjsl=8; spdm=B; spdm=C sjsl=0");
    // The total loss at cost is (8 - 10) * 10 for A and (0 - 10) * 30 for C, together -320. B has
    // no count and adds nothing.
    EXPECT_EQ(w.dw_detail.describe("evaluate('compute_3',1)"), "-320");
    move(1, 2, -1, 10); // sold while the window was open, but not counted
    move(2, 1, -1, 10); // sold from the other warehouse
    // The sale of B changes its books from 10 to 9 without a word about it, since a line without a
    // count posts nothing. Only the missing count is asked about.
    EXPECT_TRUE(refusal(w.uo_lock).startsWith("没有填盘点数，库存不变：B\r\n"));
    click(w.uo_lock);
    EXPECT_EQ(stock(), "1 1 8, 1 2 9, 1 3 0, 2 1 6");
    EXPECT_EQ(stored(), "1 8 10\n2 null 9\n3 0 10");
}

TEST_F(StockTaking, PostsNoLossThatItHasNotShown)
{
    move(1, 1, 99);
    Document &w = write("w_sppd_sy", "spdm=A sjsl=99");
    run("update p_spxxb set cbj = 11 where spcode = 1");
    move(1, 1, 100, 10);
    move(1, 2, 5, 10);
    w.of_activated(); // after the purchase in another window
    w.dw_detail.insertrow(0);
    enter(w, "spdm=B sjsl=5");
    // The new line for B gets the current 5, but A keeps the 99 that its count was compared with,
    // so that the change can be reported on completion.
    EXPECT_EQ(lines(w, "zctotal"), "A 99, B 5");

    // Completing at once would post a loss of 100 that nobody has seen on the sheet. The refusal
    // brings in the new book quantity and cost and stores nothing; the next click then accepts
    // them.
    EXPECT_EQ(refusal(w.uo_lock), moved + "A 可乐：99 → 199");
    EXPECT_EQ(lines(w, "pdtotal zctotal cbj"), "A 99 199 11, B 5 5 20");
    EXPECT_EQ(stock() + stored(), "1 1 199, 1 2 5");
    click(w.uo_lock);
    EXPECT_EQ(stored(), "1 99 199\n2 5 5");
}

TEST_F(StockTaking, GoesByTheBooksOfItsDay)
{
    move(1, 1, 10);
    move(1, 1, -2, 9);
    move(1, 1, -5, 11); // sold for tomorrow, but still there
    Document &today = write("w_sppd_sy", "spdm=A sjsl=8");
    // The books of the 10th are 10 - 2 = 8. The sale dated the 11th is left out, and after the
    // count it still takes 5 away, which leaves 3.
    EXPECT_EQ(lines(today, "zctotal"), "A 8");
    click(today.uo_lock);
    EXPECT_EQ(stock(), "1 1 3");

    Document &earlier = write("w_sppd_sy", "spdm=A sjsl=9");
    earlier.dw_main.setcolumn("pdtime");
    type(earlier.dw_main, "2004-02-05\r");
    EXPECT_EQ(lines(earlier, "zctotal"), "A 10");
    // On the 5th the books had 10, so a count of 9 is a loss of 1. It lowers the later entries
    // too, among them the count of the 10th from 8 to 7, which is why the sheet asks first.
    EXPECT_TRUE(refusal(earlier.uo_lock).startsWith("盘点日期以后又盘过：A\r\n"));
    click(earlier.uo_lock);
    EXPECT_EQ(ledger(), "1 1 02-01 10, 1 1 02-05 9, 1 1 02-09 7, 1 1 02-10 7, 1 1 02-11 2");
    EXPECT_EQ(stock(), "1 1 2");
    EXPECT_EQ(stored(), "1 8 8\n1 9 10");
}

TEST_F(StockTaking, AsksOnceWhetherItIncludesSalesAfterItsDate)
{
    // A has 10 until 2 are sold on the 10th. A count of 8 dated the 9th fits only the books after
    // that sale, so the date is in doubt; 10 on the 9th and 8 on the 10th both fit their own day.
    // B did not move, so its missing 2 raise no question.
    const struct {
        QString lines;
        int begun, counted; // days
        bool told;
    } cases[] = {
        {"spdm=A sjsl=8", 9, 9, true},    // sold on the 10th
        {"spdm=B sjsl=8", 9, 9, false},   // not moved
        {"spdm=A sjsl=8", 9, 10, false},  // redated
        {"spdm=A sjsl=8", 10, 9, true},   // counted today and backdated
        {"spdm=A sjsl=10", 10, 9, false}, // yesterday's list
        {"spdm=A sjsl=8", 10, 10, false},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE((c.lines + QString(" %1 %2").arg(c.begun).arg(c.counted)).toStdString());
        run("delete from p_kclog");
        run("delete from p_spkcb");
        run("delete from p_sppddetail");
        run("delete from p_sppd");
        for (int product : {1, 2})
            move(1, product, 10);
        move(1, 1, -2, 10);
        // The sheet is saved while the working day is still the one on which it was begun. The day
        // is set back before completion, so that a sheet of the 9th is completed on the 10th.
        gnv_logininf.of_setworkdate(QDate(2004, 2, c.begun));
        Document &begun = write("w_sppd_sy", c.lines);
        date(begun, c.begun, c.counted);
        click(begun.uo_save);
        gnv_logininf.of_setworkdate(today());
        complete(begun,
                 c.told ? "看来盘点时货已经送走或者到了，送货或到货的日期却比盘点日期晚：A\r\n"
                          "如果是这样，请把盘点日期改成今天"
                        : "");
    }
}

// Completing them later would move the goods a second time.
TEST_F(StockTaking, AsksOnceAboutOpenDocumentsWhoseGoodsHaveMoved)
{
    // An open document is named if its quantity explains the whole difference of each of its
    // products, in the right direction. With 10 in the books, a sale of 3 fits a count of 7 but
    // not one of 10 or 13. A sale of A, B and C is not named when only A is short.
    const struct {
        QString window, lines;
        int counted; // of 10 each
        bool named = true;
        int dated = 10;
    } cases[] = {
        {"w_kh_wl_xsd", "spdm=A sjsl=3", 7},
        {"w_kh_wl_xsd", "spdm=A sjsl=3", 7, true, 11},                            // loaded the evening before
        {"w_kh_wl_xsd", "spdm=A sjsl=3", 10, false},                              // not delivered yet
        {"w_kh_wl_xsd", "spdm=A sjsl=8", 9, false},                               // 1 is missing for another reason
        {"w_kh_wl_xsd", "spdm=A sjsl=3; spdm=B sjsl=3; spdm=C sjsl=3", 7, false}, // the others are still there
        {"w_kh_wl_xsd", "spdm=A sjsl=3", 13, false},
        {"w_kh_wl_xsd", "spdm=B sjsl=3", 7, false},
        {"w_kh_wl_xth", "spdm=A sjsl=3", 13},
        {"w_gys_wl_jhd", "spdm=A sjsl=3", 13},
        {"w_gys_wl_jhd", "spdm=A sjsl=-3", 7}, // turned into other goods
        {"w_gys_wl_jth", "spdm=A sjsl=3", 7},
        {"w_spdb", "spdm=A sjsl=3", 7},
        {"w_sy", "spdm=A sjsl=-3", 7},
    };
    for (const char *sheet : {"w_sppd_sy", "w_sppd_wsy"})
        for (const auto &c : cases) {
            SCOPED_TRACE((sheet + (' ' + c.window) + ' ' + c.lines).toStdString());
            for (const QString table : {"p_spxs", "p_sprkd", "p_spdb", "p_profitloss", "p_sppd"}) {
                run("delete from " + table);
                run("delete from " + table + "detail");
            }
            run("delete from p_kclog");
            run("delete from p_spkcb");
            move(1, 1, 10);
            Document &moved = write(c.window, c.lines);
            moved.dw_main.setitem(1, moved.i_s_main_date_fieldname, QDate(2004, 2, c.dated));
            // Saved but not completed, so the books do not contain the document.
            click(moved.uo_save);
            Document &w = write(sheet, QString("spdm=A sjsl=%1; spdm=B sjsl=0; spdm=C sjsl=0").arg(c.counted));
            complete(w, c.named ? "还没有完成的单据：" + moved.i_s_no + "\r\n" : "");
            // Whether a document is named or not, the stock ends at the count.
            EXPECT_EQ(stock(), QString("1 1 %1, 1 2 0, 1 3 0").arg(c.counted));
        }
}

// The moment at which the books match most of its counts.
TEST_F(StockTaking, FindsTheMomentAtWhichItWasCounted)
{
    // Six products are needed for the case in which three match the morning and three the evening.
    for (const char *more : {"4, 'D'", "5, 'E'", "6, 'F'"})
        run(QString("insert into p_spxxb (spcode, spdm, spmc, dj, useit) values (%1, '红茶', 4, 1)").arg(more));
    const QString sold = "10B-4 10A-2 10A-3", redated = "\r\n如果是这样，请把盘点日期改成",
                  since = "看来盘点以后又有进出：",
                  seen = "看来盘点时货已经送走或者到了，送货或到货的日期却比盘点日期晚：";
    // The books are followed movement by movement to find the moment that most counts match. For
    // "10C-1 10B-4 10D-1 10A-2" that is right after the sale of C: B 10, C 9 and D 10 fit, against
    // only A and C at the end of the day. A, B and D moved after it and are named. If the moment
    // is the end of a day, a new date is proposed; within a day the counts have to be adjusted.
    const struct {
        QString moved; // day, product, quantity; = is a count; 10 of each at the start
        // A day after today cannot be proposed as the new date, so for a match on the 11th the
        // text asks for a separate sheet instead.
        int dated;
        QString counted, told;
        int begun = 10;
    } cases[] = {
        {sold, 10, "spdm=A sjsl=5; spdm=B sjsl=6", ""},
        {sold, 10, "spdm=A sjsl=10; spdm=B sjsl=9; spdm=C sjsl=10", since + "A、B" + redated + "2月9日"},
        {"08A-2 08B-2", 10, "spdm=A sjsl=10; spdm=B sjsl=10", since + "A、B" + redated + "2月7日"}, // over a weekend
        {sold, 10, "spdm=A sjsl=8; spdm=B sjsl=6", since + "A\r\n盘点数请减去"},
        {sold, 10, "spdm=A sjsl=7; spdm=B sjsl=9; spdm=C sjsl=11", ""}, // goods were found
        // Goods were lost before the count: of most products, or as many as were sold after it.
        {"10A-2 10B-2 10C-2", 10, "spdm=A sjsl=10; spdm=B sjsl=9; spdm=C sjsl=9",
         since + "A、B、C" + redated + "2月9日"},
        {"10C-1 10B-4 10D-1 10A-2", 10, "spdm=A sjsl=8; spdm=B sjsl=10; spdm=C sjsl=9; spdm=D sjsl=10",
         since + "A、B、D\r\n盘点数请减去"},
        {"08A-1 09A-2 09B-3 10A-4", 8, "spdm=A sjsl=7; spdm=B sjsl=7", seen + "A、B" + redated + "2月9日"},
        {"09A-1 11A-2 11B-2", 10, "spdm=A sjsl=7; spdm=B sjsl=8",
         seen + "A、B\r\n请删掉这几行，2月11日另开一张盘点单"}, // a van loaded the evening before
        // Counted in two parts: at noon and in the evening, or in the evening and today.
        {"10A-1 10B-1 10C-1 10D-1 10E-1 10F-1", 10,
         "spdm=A sjsl=10; spdm=B sjsl=10; spdm=C sjsl=10; spdm=D sjsl=9; spdm=E sjsl=9; spdm=F sjsl=9",
         since + "A、B、C\r\n盘点数请减去"},
        {"10A-1 10B-2", 9, "spdm=A sjsl=10; spdm=B sjsl=8", seen + "B\r\n请删掉这几行，今天", 9},
        {"10A-1 10B-2", 9, "spdm=A sjsl=10; spdm=B sjsl=8", ""}, // goods were lost
        // Also counted on the 9th.
        {"08A-1 08B-1 09A=5 09B=5 10A-1 10A-1 10B-1", 10, "spdm=A sjsl=4; spdm=B sjsl=5",
         since + "A、B\r\n盘点数请减去"},
        {"09A=5 10A-1", 10, "spdm=A sjsl=5", ""}, // counted again because a late document has moved it
    };
    for (const auto &c : cases) {
        SCOPED_TRACE((c.moved + " / " + c.counted).toStdString());
        empty();
        for (const int product : {1, 2, 3, 4, 5, 6})
            move(1, product, 10);
        for (const QString &each : c.moved.split(' ')) {
            const bool counted = each[3] == '=';
            // The letter gives the product number, A being 1. For a sale the text from the fourth
            // character on keeps its minus sign; for a count the = is skipped and the number is
            // the new balance. So "10B-4" takes 4 of product 2 away on the 10th, and "09A=5" sets
            // product 1 to 5 on the 9th.
            EXPECT_EQ(gnv_spec.of_addkc(1, each[2].unicode() - 'A' + 1, each.mid(counted ? 4 : 3).toInt(), counted,
                                        QDate(2004, 2, each.left(2).toInt()), counted ? "PDD" : "XSD"),
                      "");
        }
        must(sqlca.commit());
        Document &w = write("w_sppd_sy", c.counted);
        date(w, c.begun, c.dated);
        complete(w, c.told);
    }
}

TEST_F(StockTaking, AsksOnceAboutCountsFarFromTheBooks)
{
    // 12 packages make 144 where 14 are booked, as if bottles had been typed as packages. A count
    // of 2 is short by exactly one package of 12. A count of 0 is taken as sold out, and one that
    // equals negative books raises no question.
    const struct {
        QString typed, named;
        int booked = 14;
    } cases[] = {
        {"zjsl=12", "A（盘点 144，帐存 14）"}, // bottles
        {"sjsl=2", "A（盘点 2，帐存 14）"},    // missing
        {"sjsl=-2", "A（盘点 -2，帐存 14）"},  // the same
        {"sjsl=0", ""},                        // sold out
        {"sjsl=5", ""},
        {"zjsl=2", ""},
        {"sjsl=-5", "", -5}, // sold before the purchase was entered
    };
    // The binding goes by position, so its names have to follow the order of the members above.
    for (const auto &[typed, named, booked] : cases) {
        SCOPED_TRACE(typed.toStdString());
        empty();
        move(1, 1, booked);
        complete(write("w_sppd_sy", "spdm=A " + typed),
                 named.isEmpty() ? "" : "盘点数和帐存数差得太多：" + named + "\r\n");
    }
}

TEST_F(StockTaking, AsksWhetherTheWarehouseIsRight)
{
    for (const int product : {1, 2, 3}) {
        move(1, product, 10 * product);
        move(2, product, 15 * product);
    }
    Document &w = write("w_sppd_sy", "spdm=A sjsl=15; spdm=B sjsl=30; spdm=C sjsl=45");
    // The counts 15, 30 and 45 match warehouse 2 line by line, while warehouse 1 has 10, 20 and
    // 30. Once the warehouse is changed nothing is in doubt and one click completes the sheet.
    EXPECT_TRUE(refusal(w.uo_lock).startsWith("盘点数和这个仓库的库存一样：二库\r\n"));
    w.dw_main.setcolumn("ckcode");
    type(w.dw_main, "二\r");
    click(w.uo_lock);
    EXPECT_TRUE(w.of_islocked());
}

// Otherwise the reports show the whole stock of a new firm as a gain.
TEST_F(StockTaking, SaysWhereTheFirstCountOfAWarehouseBelongs)
{
    move(1, 1, 10);
    Document &w = open("w_sppd_sy");
    // Returns the hint that the sheet shows for the chosen warehouse, which is empty if there is
    // nothing to say.
    const auto choose = [&w](const QString &warehouse) {
        w.dw_main.setcolumn("ckcode");
        type(w.dw_main, warehouse + '\r');
        return w.of_undone();
    };
    EXPECT_EQ(w.of_undone(), "");
    EXPECT_TRUE(choose("二").contains("“仓库 → 期初商品盘点”"));
    EXPECT_EQ(choose("一"), "");

    // The setting makes new sheets propose warehouse 2, so the hint has to appear although nothing
    // has been typed.
    gnv_spec.of_setini("Local", "Depot", "2");
    Document &proposed = open("w_sppd_sy");
    EXPECT_TRUE(proposed.of_undone().contains("“仓库 → 期初商品盘点”"));
    EXPECT_EQ(open("w_sppd_wsy").of_undone(), "");
    // With an opening quantity typed for warehouse 2, sending the user to the opening count would
    // be wrong; the hint goes at the next activation.
    run("insert into p_spqcb (synd, spcode, ckcode, qjxh, sltotal) values (2004, 1, 2, 0, 5)");
    proposed.of_activated();
    EXPECT_EQ(proposed.of_undone(), "") << "its opening stock only has to be posted";
}

// A new firm often sells before it has completed its first count.
TEST_F(StockTaking, AsksWhenItsFirstCountWasMade)
{
    const QString before =
                      "盘点日期当天或者以前有进出：A\r\n货是盘点以后才卖掉或者才到的，请把盘点日期改成盘点的前一天",
                  later = "盘点日期以后有进出：A\r\n货是盘点以前就卖掉或者到了的，请删掉这几行，另开一张盘点单",
                  open = "还没有完成的单据：XSD040210001\r\n";
    // The date decides whether a movement comes on top of the first count. With 20 counted and 7
    // sold on the 10th, a count dated the 10th leaves 20, but one dated the 9th leaves 20 - 7 =
    // 13. In the same way 48 counted on the 9th and 240 bought on the 10th make 288. A count close
    // to the books, 16 against 24 - 7 = 17, raises no question.
    const struct {
        QList<std::pair<int, int>> moved; // day, quantity
        int begun, dated, counted;
        QString told;
        int stock;
        bool ordered = false;
        QString sheet = "w_sppd_wsy";
    } cases[] = {
        {{}, 10, 10, 20, "", 20},
        {{{10, -7}}, 10, 10, 20, before, 20},
        {{{10, -7}}, 10, 9, 20, "", 13}, // redated as the box says
        {{{10, -7}}, 9, 9, 20, later, 13},
        {{{9, 24}, {10, -7}}, 10, 10, 60, before, 60},
        {{{9, 24}, {10, -7}}, 10, 10, 16, "", 16}, // a new product, of which one is missing
        {{{10, 240}}, 10, 10, 48, before, 48},     // bought while the sheet was waiting
        {{{10, 240}}, 10, 9, 48, "", 288},
        {{{9, 240}, {10, -72}}, 10, 10, 192, before, 192},
        {{}, 10, 10, 20, open, 20, true},
        {{{10, -7}}, 10, 10, 20, before, 20, false, "w_sppd_sy"},
    };
    for (const auto &c : cases) {
        // `c` has to stay a reference, since the number of the case is worked out from its
        // address.
        SCOPED_TRACE(&c - cases);
        run("delete from p_spxs; delete from p_spxsdetail");
        empty();
        for (const auto &[day, quantity] : c.moved)
            move(1, 1, quantity, day);
        if (c.ordered)
            click(write("w_kh_wl_xsd", "spdm=A sjsl=3").uo_save);
        Document &w = write(c.sheet, QString("spdm=A sjsl=%1").arg(c.counted));
        date(w, c.begun, c.dated);
        complete(w, c.told);
        EXPECT_EQ(stock(), QString("1 1 %1").arg(c.stock));
    }
}

TEST_F(StockTaking, AsksNothingMoreOnceAFirstCountIsAdjusted)
{
    Document &w = write("w_sppd_sy", "spdm=A sjsl=20");
    move(1, 1, -7, 10);
    // The sale booked after the sheet was written takes the books from 0 to -7. The count is then
    // lowered to 20 - 7 = 13, and the question about the date of a first count must not follow.
    EXPECT_EQ(refusal(w.uo_lock), moved + "A 可乐：0 → -7");
    enter(w, "sjsl=13");
    click(w.uo_lock);
    EXPECT_EQ(stock(), "1 1 13");
}

TEST_F(StockTaking, NamesNoOpenDocumentWhereTheBooksExplainTheCount)
{
    move(1, 1, 10);
    move(1, 1, -2, 10);
    // The open return of 2 would explain 8 + 2 = 10 just as well as the sale on the 10th does. The
    // books take precedence, so the document is not named.
    click(write("w_kh_wl_xth", "spdm=A sjsl=2").uo_save); // fits by chance
    const QString told = refusal(write("w_sppd_sy", "spdm=A sjsl=10").uo_lock);
    EXPECT_TRUE(told.startsWith("看来盘点以后又有进出：A\r\n"));
    EXPECT_FALSE(told.contains("还没有完成的单据"));
}

TEST_F(StockTaking, AsksAgainWhenThereAreNewDoubts)
{
    QStringList sold;
    for (const char *line : {"spdm=A sjsl=3", "spdm=B sjsl=4"}) {
        // The size of the list is 0 and then 1, which books stock for A and then for B.
        move(1, 1 + int(sold.size()), 10);
        Document &sale = write("w_kh_wl_xsd", line);
        click(sale.uo_save);
        sold.append(sale.i_s_no);
    }
    Document &w = write("w_sppd_sy", "spdm=C sjsl=0; spdm=A sjsl=7");
    EXPECT_TRUE(refusal(w.uo_lock).contains(sold[0]));
    // The cursor goes to the line in doubt, A in row 2.
    EXPECT_EQ(w.dw_detail.getrow(), 2);
    w.dw_detail.insertrow(0);
    enter(w, "spdm=B sjsl=6");
    // Having asked about the first sale does not cover the second: B brings a new document, so
    // there is one more refusal.
    EXPECT_TRUE(refusal(w.uo_lock).contains(sold[1]));
    click(w.uo_lock);
    EXPECT_TRUE(w.of_islocked());
}

TEST_F(StockTaking, AsksNothingWhenFewerDoubtsAreLeft)
{
    move(1, 1, 10);
    move(1, 2, 10);
    Document &w = write("w_sppd_sy", "spdm=B; spdm=A");
    // The products are named in the order of their codes, although B was entered first.
    EXPECT_TRUE(refusal(w.uo_lock).startsWith("没有填盘点数，库存不变：A、B\r\n"));
    // The count goes into the current line, A. B is still without one, but that has been asked
    // already, so no new question comes up.
    enter(w, "sjsl=10");
    click(w.uo_lock);
    EXPECT_TRUE(w.of_islocked());
}

TEST_F(StockTaking, AsksOnceAboutASecondPileOnAnotherSheet)
{
    // Fills and completes a sheet dated `day`. If `told` names products, the first click has to be
    // refused because they were counted before.
    const auto count = [](const QString &sheet, const QString &lines, const QString &told = {}, int day = 10) {
        Document &w = write(sheet, lines);
        w.dw_main.setitem(1, "pdtime", QDate(2004, 2, day));
        static_cast<w_sppd &>(w).wf_refresh_total(0);
        if (!told.isEmpty()) {
            EXPECT_TRUE(refusal(w.uo_lock).startsWith("已经盘过，库存会改成这次的数：" + told + "\r\n"));
        }
        EXPECT_FALSE(w.of_islocked());
        click(w.uo_lock);
        EXPECT_TRUE(w.of_islocked());
    };
    for (const char *sheet : {"w_sppd_sy", "w_sppd_wsy"}) { // of either type
        run("delete from p_sppd");
        run("delete from p_sppddetail");
        run("delete from p_spkcb");
        run("delete from p_kclog");
        count(sheet, "spdm=A sjsl=8; spdm=B sjsl=0; spdm=C");
        // Only A has two counts that may be two piles. B had been set to 0 and C had not been
        // counted, so neither of them is named.
        count(sheet, "spdm=A sjsl=2; spdm=B sjsl=5; spdm=C sjsl=1", "A"); // B was set to 0 for a new cost
    }
    count("w_sppd_sy", "spdm=A sjsl=3"); // corrects the opening count
    EXPECT_EQ(stock(), "1 1 3, 1 2 5, 1 3 1");

    run("delete from p_sppd");
    // The purchases make 3 + 8 = 11 of A and 5 + 5 = 10 of B. Counted on two days, A falls from 7
    // to 3 and is named, while B only goes from 9 to 8.
    move(1, 1, 8, 10);
    move(1, 2, 5, 10);
    gnv_logininf.of_setworkdate(QDate(2004, 2, 12));
    setclock(QDateTime(QDate(2004, 2, 12), QTime(18, 0)));
    count("w_sppd_sy", "spdm=A sjsl=7; spdm=B sjsl=9", {}, 11);
    count("w_sppd_sy", "spdm=A sjsl=3; spdm=B sjsl=8", "A", 12); // nothing says that B had another pile
}

TEST_F(StockTaking, RaisesEachDoubtAboutTheSameGoods)
{
    move(1, 1, 10);
    click(write("w_sppd_sy", "spdm=A sjsl=8").uo_lock);
    Document &w = write("w_sppd_sy", "spdm=A");
    EXPECT_TRUE(refusal(w.uo_lock).startsWith("没有填盘点数"));
    enter(w, "sjsl=2");
    // The same product raises a different doubt with each date: counted already on the 10th,
    // counted again later when dated the 9th. An earlier answer must not silence either of them.
    for (const auto &[day, told] : {std::pair("2004-02-10\r", "已经盘过"), {"2004-02-09\r", "盘点日期以后又盘过"}}) {
        w.dw_main.setcolumn("pdtime");
        type(w.dw_main, day);
        EXPECT_TRUE(refusal(w.uo_lock).startsWith(told)) << day;
    }
}

TEST_F(StockTaking, AsksBeforeItShiftsALaterCount)
{
    move(1, 1, 10);
    move(1, 2, 10);
    // On the 9th the books have 10 of each. The later count of 12 for A would shift this 0 by 2,
    // so A is asked about; 10 for B makes no difference and leaves the 7 alone.
    click(write("w_sppd_sy", "spdm=A sjsl=0; spdm=B sjsl=7").uo_lock);
    Document &w = write("w_sppd_sy", "spdm=A sjsl=12; spdm=B sjsl=10"); // all 10 of B were there
    w.dw_main.setcolumn("pdtime");
    type(w.dw_main, "2004-02-09\r");
    EXPECT_TRUE(refusal(w.uo_lock).startsWith("盘点日期以后又盘过：A\r\n"));
}

TEST_F(StockTaking, ReportsWhatWasSoldSinceItsSheetWasSaved)
{
    move(1, 1, 10);
    move(1, 2, 10);
    Document &w = write("w_sppd_sy", "spdm=A; spdm=B");
    click(w.uo_save);
    move(1, 1, -2, 10);
    move(1, 2, -3, 10);
    w.wf_goto_no(w.i_s_no);
    // Saving must not replace the book quantity of a line without a count. Otherwise the sales
    // would be forgotten before anybody types the count, and the message below could not say 10 →
    // 8.
    click(w.uo_save); // as after typing other lines
    w.wf_goto_no(w.i_s_no);
    const QString told[] = {"A 可乐：10 → 8", "B 雪碧：10 → 7"};
    for (const int row : {1, 2}) {
        w.dw_detail.scrolltorow(row);
        w.dw_detail.setcolumn("p_sppddetail_sjsl");
        type(w.dw_detail, "10\r");
        EXPECT_EQ(refusal(w.uo_lock), moved + told[row - 1]);
        click(w.uo_save);
        w.wf_goto_no(w.i_s_no);
    }
    // With both lines counted, 10 and 10 match the books before the sales of the 10th, so the 9th
    // is proposed. The next click keeps the date, and the counts become the stock.
    EXPECT_TRUE(refusal(w.uo_lock).startsWith("看来盘点以后又有进出：A、B\r\n如果是这样，请把盘点日期改成2月9日"));
    click(w.uo_lock);
    EXPECT_EQ(stock(), "1 1 10, 1 2 10");
}

TEST_F(StockTaking, FillsThePreparedLineOfAScannedProduct)
{
    run("update p_spxxb set spdm = '100' || spcode");
    must(sqlca.commit());
    Document &w = write("w_sppd_sy", "spdm=1001; spdm=1002; spdm=1003");
    // The scans come in another order than the lines. A scanned product goes to its line as long
    // as that has no count; the second scan of 1002 finds it filled and starts a new line, so that
    // the first 7 is kept.
    for (const char *scan : {"1002\r", "1001\r", "1002\r"}) { // the last is a second pile
        typeahead(w.dw_detail, scan, 10);
        type("7");
    }
    w.dw_detail.accepttext();
    EXPECT_EQ(lines(w, "sjsl"), "1001 7, 1002 7, 1003 null, 1002 7");
}

TEST_F(StockTaking, KeepsTwoPilesApartUntilItIsCompleted)
{
    Document &w = write("w_sppd_sy", "spdm=A sjsl=5; spdm=B sjsl=1; spdm=A sjsl=2");
    click(w.uo_save);
    EXPECT_EQ(stored(), "1 5 0\n2 1 0\n1 2 0");
    // This is an error and not a doubt: one product can have only one count when the sheet is
    // posted. Deleting the current line, the second pile, leaves an empty line in its place.
    EXPECT_EQ(refusal(w.uo_lock), "商品 A 重复，请检查!");
    click(w.uo_delete_detail);
    EXPECT_EQ(lines(w, "sjsl"), "A 5, B 1, null null");
}

TEST_F(StockTaking, TakesOverANewCostWithoutAsking)
{
    move(1, 1, 8);
    Document &w = write("w_sppd_sy", "spdm=A sjsl=7; spdm=B");
    run("update p_spxxb set cbj = cbj + 1");
    must(sqlca.commit());
    // One click is enough, since a changed cost is taken over without a message and the posting
    // uses the new 11. B has neither a count nor stock, so it raises no question either.
    click(w.uo_lock);
    EXPECT_EQ(lines(w, "cbj"), "A 11, B 21");
    EXPECT_EQ(rows("select cb from p_kclog where remark = ?", {w.i_s_no}), "11");
}

TEST_F(StockTaking, KeepsTheOldCostOfGoodsThatHaveLostIt)
{
    Document &w = write("w_sppd_sy", "spdm=A sjsl=7; spdm=B sjsl=1");
    click(w.uo_save);
    run("update p_spxxb set cbj = null");
    must(sqlca.commit());
    // Reading the sheet again normally brings in the current cost. Where the product has none, the
    // cost stored with the line stays; C is new on the sheet and has nothing to fall back on.
    click(w.uo_rollback);
    EXPECT_EQ(lines(w, "cbj"), "A 10, B 20");
    enter(w, "spdm=C"); // replaces B
    EXPECT_EQ(lines(w, "cbj"), "A 10, C null");
}

TEST_F(StockTaking, FollowsTheBooksUntilItIsCompleted)
{
    move(1, 1, 10);
    move(2, 1, 7);
    // B is typed first and replaced by A in the same line, so the book quantity and cost have to
    // be those of A.
    Document &w = write("w_sppd_sy", "spdm=B spdm=A sjsl=8");
    EXPECT_EQ(lines(w, "zctotal cbj"), "A 10 10");
    w.dw_main.setcolumn("ckcode");
    type(w.dw_main, "二\r");
    EXPECT_EQ(lines(w, "zctotal cbj"), "A 7 10");
    click(w.uo_save);
    click(w.uo_rollback);
    // Book quantities that are read anew do not count as changes by the user.
    EXPECT_FALSE(w.of_need_save());

    const auto change = [&](int cost) {
        run("update p_spxxb set cbj = ?", {cost});
        move(2, 1, 2);
        click(w.uo_rollback);
        return lines(w, "zctotal cbj");
    };
    EXPECT_EQ(change(11), "A 9 11");
    // The books are compared with the 7 that was stored on saving, not with the 9 already on
    // display.
    EXPECT_EQ(refusal(w.uo_lock), moved + "A 可乐：7 → 9");
    click(w.uo_lock);
    // A completed sheet is a record: neither the new cost of 12 nor the further movement may reach
    // it.
    EXPECT_EQ(change(12), "A 9 11");
}

TEST_F(StockTaking, ReportsOnceWhatMovedWhileItWasClosed)
{
    for (int product = 1; product <= 3; product++)
        move(1, product, 10);
    Document &w = write("w_sppd_sy", "spdm=B; spdm=A sjsl=10; spdm=C sjsl=10");
    click(w.uo_save);
    const QString number = w.i_s_no;
    // Leaves the sheet, moves 2 of a product and opens the sheet again by its number.
    const auto openagain = [&](int product) {
        click(w.uo_new); // asks nothing, since nothing was typed
        move(1, product, -2);
        w.wf_goto_no(number);
    };
    openagain(1);
    EXPECT_EQ(lines(w, "pdtotal zctotal"), "B null 10, A 10 8, C 10 10");
    move(1, 3, -1);
    EXPECT_EQ(refusal(w.uo_lock), moved + "A 可乐：10 → 8\r\nC 果汁：10 → 9");
    EXPECT_EQ(w.dw_detail.getrow(), 2);
    openagain(1);
    // The refused completion stored nothing, so A is reported from 10 again. Saving reports the
    // change and also stores the new quantities, which is why the next message starts at 6 and no
    // longer names C.
    EXPECT_EQ(refusal(w.uo_save), moved + "A 可乐：10 → 6\r\nC 果汁：10 → 9");
    openagain(1);
    EXPECT_EQ(refusal(w.uo_save), moved + "A 可乐：6 → 4");
    openagain(2); // not counted
    EXPECT_TRUE(refusal(w.uo_lock).startsWith("没有填盘点数，库存不变：B\r\n"));
    click(w.uo_lock);
    EXPECT_EQ(stock(), "1 1 10, 1 2 8, 1 3 10");
    EXPECT_EQ(stored(), "2 null 8\n1 10 4\n3 10 9");
}

TEST_F(StockTaking, OfOpeningStockHoldsBackEarlierMovementsOfItsGoods)
{
    move(1, 1, 10);
    Document &w = write("w_sppd_wsy", "spdm=A sjsl=8; spdm=B");
    click(w.uo_lock);
    EXPECT_EQ(stored(), "1 8 10\n2 null 0") << "the flow of goods goes by the difference";
    // A movement dated before the opening count is already contained in it, so A stays at 8. B was
    // not counted and takes its 5.
    move(1, 1, 5, 9);
    move(1, 2, 5, 9);
    EXPECT_EQ(stock(), "1 1 8, 1 2 5");

    Answers answers{1};
    EXPECT_EQ(open("w_sppd_sy").wf_goto_no(w.i_s_no), -1) << "it is of the other kind";
}

TEST_F(StockTaking, IsRefusedOnADayThatWouldSpoilTheBooks)
{
    const QString heldback = "商品 A 已经有更晚的期初盘点!";
    const struct {
        QString window, lines;
        QDate day;
        QString refusal;
        int warehouse = 1;
    } cases[] = {
        {"w_sppd_wsy", "spdm=A sjsl=8", today().addDays(1), "请输入正确的日期！"},
        {"w_sppd_sy", "spdm=A sjsl=8", today().addDays(1), "请输入正确的日期！"},
        {"w_sppd_wsy", "spdm=A sjsl=8; spdm=C", today(), ""},
        {"w_sppd_wsy", "spdm=B sjsl=1; spdm=A sjsl=1", today().addDays(-1), heldback},
        {"w_sppd_sy", "spdm=A sjsl=1", today().addDays(-1), heldback},
        {"w_sppd_sy", "spdm=A; spdm=C sjsl=2", today().addDays(-1), ""}, // neither is counted on both sheets
        {"w_sppd_sy", "spdm=A sjsl=3", today().addDays(-1), "", 2},
        {"w_sppd_sy", "spdm=B sjsl=7", today(), ""},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE((c.window + ' ' + c.lines).toStdString());
        Document &w = write(c.window, c.lines);
        w.dw_main.setitem(1, "ckcode", c.warehouse);
        w.dw_main.setitem(1, "pdtime", c.day);
        static_cast<w_sppd &>(w).wf_refresh_total(0);
        const Answers told = c.refusal.isEmpty() ? Answers{} : Answers{1};
        click(w.uo_lock);
        EXPECT_EQ(told.texts.join(""), c.refusal);
    }
    EXPECT_EQ(stock(), "1 1 8, 1 2 7, 1 3 2, 2 1 3");
}

TEST_F(StockTaking, NeedsAnExistingWarehouseAndItsStock)
{
    // There is no warehouse 9, so the sheet opens with none chosen instead of an invalid code.
    gnv_spec.of_setini("Local", "Depot", "9");
    EXPECT_EQ(rows(open("w_sppd_sy").dw_main, "fplsh ckcode pdtype"), "PDD040210001 null 02");
    gnv_spec.of_setini("Local", "Depot", "2");
    for (const char *window : {"w_sppd_sy", "w_sy"})
        EXPECT_EQ(rows(open(window).dw_main, "ckcode"), "2") << window;

    // Without the table the stock cannot be read, and the sheet must not stay open with wrong or
    // empty books.
    run("alter table p_spkcb rename to gone");
    must(sqlca.commit());
    Answers answers{1};
    opensheet("w_sppd_wsy");
    idle();
    EXPECT_TRUE(answers.texts.value(0).startsWith("取库存数据出错!"));
    EXPECT_EQ(findwindow("w_sppd_wsy"), nullptr);
}

TEST_F(StockTaking, IsNotCompletedAgainstBooksThatItCouldNotRead)
{
    move(1, 1, 10);
    Document &w = open("w_sppd_sy");
    Sabotage sabotage;
    const QString told = sabotage.without("from p_kclog", [&] { enter(w, "spdm=A sjsl=8"); });
    EXPECT_EQ(told, "取库存数据出错!\r\n\r\n" + Sabotage::interrupted);
    // The book quantity stays null and does not become 0, which would look like a real value.
    EXPECT_EQ(lines(w, "zctotal"), "A null");
    // This click only fetches the missing 10. The stock is still 10 and not 8, because the user
    // has not yet seen the difference.
    click(w.uo_lock);
    EXPECT_EQ(lines(w, "zctotal") + "; " + stock(), "A 10; 1 1 10");
}

TEST_F(StockTaking, HidesTheBooksOnASheetPrintedForCounting)
{
    Document &w = write("w_sppd_sy", "spdm=A; spdm=B");
    // Without any count the sheet is a list to take along, and the book quantities would tempt
    // people to copy them. A single count, even of 0, brings the column back.
    EXPECT_FALSE(printed(w.uo_print_manager).join("").contains("帐存数"));
    enter(w, "sjsl=0");
    EXPECT_TRUE(printed(w.uo_print_manager).join("").contains("帐存数"));
}
