/*
 * Exercises customers' sales, returns, gifts and opening balances as a user with keyboard, mouse
 * or bar code scanner would, and checks cells, notices, message boxes, scrolling and stored rows.
 * The fixture seeds prices, a second customer and a salesperson; entered() opens a window and
 * types a customer and lines, from which many tests go on. uo_autocheck fills in the delivered
 * quantities, and uo_lock completes the document and books the stock. Expected boxes are announced
 * beforehand with Answers or a hook, and a test that sets a hook puts unexpectedbox back.
 */
#include "business/w_kh_wl.h"
#include "business/w_thd.h"
#include "business/w_xsd_sel.h"

#include "platform/value/units.h"
#include "tests/business/trade.h"

// A, B and C cost 5, 6 and 7 for the customers 李四 and 王五.
class CustomerDocuments : public TradeTest
{
protected:
    // The sales prices 5, 6 and 7 lie 4 above dj. Customer 21 gets the letters ls, a term of 30
    // days and salesperson 7, and customer 22 answers to ww, so that tests can choose either one
    // with two letters.
    CustomerDocuments()
    {
        run("update p_spxxb set pfj = dj + 4");
        run("update p_khxxb set pycode = 'ls', khdz = '东街', sktj = 30, handler = 7 where khcode = 21");
        run("insert into p_khxxb (khcode, khdm, khmc, khlx, pycode) values (22, 'K2', '王五', '02', 'ww')");
        run("insert into p_yhxxb (yhcode, yhdm, yhmc) values (7, '07', '林芳')");
        must(sqlca.commit());
    }
    // Hides the opener of the base class and casts its result without a check, so it suits just
    // the windows built on w_kh_wl. For a supplier's window TradeTest::open has to be called by
    // name.
    static w_kh_wl &open(const QString &window = "w_kh_wl_xsd")
    {
        return static_cast<w_kh_wl &>(TradeTest::open(window));
    }

    // A document for 李四 with these lines, each as "product packages".
    static w_kh_wl &entered(const QStringList &lines, const QString &window = "w_kh_wl_xsd")
    {
        // The customer comes first because the lines are priced for him. After the product's Enter
        // the cursor stands on the packages, and Tab accepts them. Down opens a new line before
        // each entry whose text differs from the first one, so a later entry should not repeat the
        // first.
        w_kh_wl &w = open(window);
        type(w.dw_main, "ls\r");
        for (const QString &line : lines) {
            if (line != lines.first())
                press(w.dw_detail, down);
            type(w.dw_detail, line.section(' ', 0, 0) + "\r" + line.section(' ', 1) + "\t");
        }
        return w;
    }
};

TEST_F(CustomerDocuments, TakeTheirLinesFromTheKeyboard)
{
    w_kh_wl &w = open();
    idle();
    click(w.uo_autocheck);
    EXPECT_FALSE(w.of_need_save()); // there is nothing yet
    type("ls\r\r\r\r\r");           // customer, day, number, term, salesperson
    for (int line = 1; line <= 12; line++) {
        type(QString(line % 2 ? "a" : "雪") + "\r" + QString::number(line));
        if (line % 3)
            press(w.dw_detail, down);
        else
            type("\r\r\r\r\r"); // to the end of the line
    }
    EXPECT_EQ(rows(w.dw_main, "khcode p_khxxb_khdz p_spxs_fktj p_spxs_handler"), "21 东街 30 7");
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spxsdetail_ckcode p_spxsdetail_sltotal zhje"),
              "A 1 12 60\nB 1 24 144\nA 1 36 180\nB 1 48 288\nA 1 60 300\nB 1 72 432\n"
              "A 1 84 420\nB 1 96 576\nA 1 108 540\nB 1 120 720\nA 1 132 660\nB 1 144 864\nnull 1 null null");
    click(w.uo_autocheck);
    click(w.uo_lock);
    // A has 1 + 3 + 5 + 7 + 9 + 11 = 36 packages, or 432 pieces, and B has 42 packages, or 504. No
    // stock was seeded, so both end up negative.
    EXPECT_EQ(rows("select spcode, sltotal from p_spkcb order by 1"), "1 -432\n2 -504");
}

TEST_F(CustomerDocuments, PutTheNextProductOnALineOfItsOwn)
{
    // Replaces the product dialog by a bare window, which the handler in InDialogs can close at
    // once.
    registerclass("w_spxx_tree_spec_customer", [] { return new Window({.windowtype = WindowType::Response}); });
    const auto in = [](w_kh_wl &w, int row, const char *column) {
        w.dw_detail.moveto(row, w.dw_detail.columnnumber(column));
    };
    const auto remove = [&](w_kh_wl &w, int row) {
        in(w, row, "p_spxsdetail_zjsl");
        click(w.uo_delete_detail);
    };
    // Tab in the last cell of the last line is one of the ways to open a new line.
    const auto tab = [&](w_kh_wl &w) {
        in(w, w.dw_detail.rowcount(), "zhje");
        press(w.dw_detail, TabKey);
    };
    // With two or three lines in the grid this click falls below them, where there is no row.
    const auto below = [](w_kh_wl &w) { click(w.dw_detail); };
    // The member lines holds the products expected after c is typed at the end of each way. Where
    // A and B are still there, C has to follow them on its own line. The exception is a click on
    // the headings, which asks for no line, so the c is not taken.
    const struct {
        const char *way;
        std::function<void(w_kh_wl &)> go;
        QString lines;
    } cases[] = {
        {"a wrong product taken out", [&](w_kh_wl &w) { remove(w, 1); }, "B\nC"},
        {"all taken out", [&](w_kh_wl &w) { remove(w, 2), remove(w, 1), remove(w, 1); }, "C"},
        {"a wrong product undone",
         [&](w_kh_wl &w) {
             below(w);
             type("b\r");
             click(w.uo_rollback);
         },
         "A\nB\nC"},
        {"a click below", below, "A\nB\nC"},
        {"a click on a total",
         [](w_kh_wl &w) {
             // The wide window brings the amount column into view, so that the click can reach the
             // total under it.
             w.setsize(xpixtounit(1440), w.height());
             idle();
             const int left = w.dw_detail.columnedges(w.dw_detail.columnnumber("zhje")).first;
             click(w.dw_detail, left + 50, w.dw_detail.height() - 100);
         },
         "A\nB\nC"},
        {"a click next to the cells of an empty line",
         [&](w_kh_wl &w) {
             below(w);
             in(w, 1, "p_spxsdetail_sjsl");
             const int height = w.dw_detail.describe("grid.detail.height").toInt();
             click(w.dw_detail, 20, w.dw_detail.describe("grid.header.height").toInt() + height * 5 / 2);
         },
         "A\nB\nC"},
        {"Down into an empty line",
         [&](w_kh_wl &w) {
             below(w);
             in(w, 2, "p_spxsdetail_zjsl");
             press(w.dw_detail, down);
         },
         "A\nB\nC"},
        {"Down into an empty line with a chosen warehouse",
         [&](w_kh_wl &w) {
             below(w);
             in(w, 3, "p_spxsdetail_ckcode");
             type("二\r");
             press(w.dw_detail, UpKey);
             press(w.dw_detail, down);
         },
         "A\nB\nC"},
        {"PageDown",
         [&](w_kh_wl &w) {
             below(w);
             in(w, 1, "p_spxsdetail_price");
             press(w.dw_detail, PageDownKey);
         },
         "A\nB\nC"},
        {"商品 with nothing new",
         [&](w_kh_wl &w) {
             const InDialogs dialogs([](Window &dialog) { closewithreturn(&dialog, "1"); });
             click(w.uo_add);
         },
         "A\nB\nC"},
        {"a click on the headings",
         [](w_kh_wl &w) { click(w.dw_detail, 20, w.dw_detail.describe("grid.header.height").toInt() - 10); }, "A\nB"},
        {"a double click",
         [](w_kh_wl &w) { doubleclick(w.dw_detail, w.dw_detail.width() / 2, w.dw_detail.height() / 2); }, "A\nB\nC"},
        {"Tab", tab, "A\nB\nC"},
        {"Tab and a click", [&](w_kh_wl &w) { tab(w), below(w); }, "A\nB\nC"},
        {"a click that is refused first",
         [&](w_kh_wl &w) {
             in(w, 2, "p_spxsdetail_price");
             type(w.dw_detail, "1234567890");
             const Answers told{1};
             below(w);
             EXPECT_EQ(w.dw_detail.getrow(), 2); // where the price has to be corrected
             type(w.dw_detail, "5\r");
             below(w);
         },
         "A\nB\nC"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.way);
        w_kh_wl &w = entered({"a 1", "b 1"});
        // Saving first gives the undo case a stored document to return to.
        click(w.uo_save);
        c.go(w);
        type("c\r");
        EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm"), c.lines);

        click(w.uo_save);
        below(w); // an empty line is not an unsaved change
        // The window closes without a question although an empty line was just opened. The count
        // of stored lines is the number of line breaks plus one, so that line is not stored
        // either.
        EXPECT_EQ(closewindow(&w), 1);
        EXPECT_EQ(rows("select count(*) from p_spxsdetail where fplsh = ?", {w.i_s_no}),
                  QString::number(c.lines.count('\n') + 1));
    }
}

// A user who corrects quantities from top to bottom may press Down once too often.
TEST_F(CustomerDocuments, ReturnToTheQuantityAfterALookAtTheEmptyLine)
{
    // Down leads from the quantity into the empty line, where a product code is expected. Up has
    // to lead back to the quantity; otherwise the 4 would be typed over B's code.
    for (const int key : {down, int(PageDownKey)}) {
        w_kh_wl &w = entered({"a 1", "b 1"});
        press(w.dw_detail, down);
        w.dw_detail.moveto(2, w.dw_detail.columnnumber("p_spxsdetail_zjsl"));
        press(w.dw_detail, key);
        press(w.dw_detail, UpKey);
        type("4\t");
        EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spxsdetail_zjsl"), "A 1\nB 4\nnull 0") << key;
    }

    w_kh_wl &w = entered({"a 1"});
    for (const int key : {down, down})
        press(w.dw_detail, key);
    type("b\r");
    w.dw_detail.moveto(1, w.dw_detail.columnnumber("p_spxsdetail_zjsl"));
    for (const int key : {down, down}) // through the empty line
        press(w.dw_detail, key);
    type("5\t");
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spxsdetail_zjsl"), "A 1\nnull 0\nB 5");
    press(w.dw_detail, UpKey);
    w.dw_detail.moveto(2, w.dw_detail.columnnumber("p_spxxb_spdm")); // a click on the code: Down stays in its column
    press(w.dw_detail, down);
    type("c\r");
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spxsdetail_zjsl"), "A 1\nnull 0\nC 5");
}

// A user who scans does not look where the cursor is.
TEST_F(CustomerDocuments, TakeAScanAsTheNextProduct)
{
    // The codes become 1001 to 1003 and the bar codes 6901234567891 to 6901234567893. The name of
    // warehouse 2 now begins with a digit, so a typed 1 can choose it as well as begin a code.
    run("update p_spxxb set spdm = '100' || spcode, txm = '690123456789' || spcode");
    run("update p_khxxb set khdm = 'KH' || khcode");
    run("update p_stock set ckmc = '1号库' where ckcode = 2");
    must(sqlca.commit());
    // Keys at a pace of 10 or 40 count as a scan and 150 as typing by hand, where a product code
    // in a quantity opens a box first. At 0 the pace tells nothing and the text decides: 1002 is a
    // product, while 1200 stays a quantity.
    constexpr int scanner = 10, slowscanner = 40, hand = 150, atonce = 0;
    const struct {
        QString column, typed, scanned;
        int pace;
        QString lines, told = {}; // product, warehouse, loose units, price
    } cases[] = {
        {"p_spxsdetail_ckcode", "", "1002\r", scanner, "1001 1 0 5\n1002 1 0 6"},
        {"p_spxsdetail_ckcode", "", "6901234567893\t", slowscanner, "1001 1 0 5\n1003 1 0 7"},
        {"p_spxsdetail_ckcode", "1", "1003\r", scanner, "1001 2 0 5\n1003 2 0 7"}, // 1号库, chosen just before
        {"p_spxsdetail_sjsl", "2", "1002\r", slowscanner, "1001 1 2 5\n1002 1 0 6"},
        {"p_spxsdetail_sjsl", "2\r", "1001\r", scanner, "1001 1 2 5\n1001 1 0 5"},
        {"p_spxsdetail_price", "30.5", "6901234567892\r", scanner, "1001 1 0 30.5\n1002 1 0 6"},
        {"p_spxsdetail_price", "\b", "1002\r", scanner, "1001 1 0 null\n1002 1 0 6"},
        {"p_spxsdetail_sjsl", "", "1001\r", scanner, "1001 1 0 5"}, // scanned twice
        {"p_spxsdetail_sjsl", "", "1002\r", hand, "1001 1 0 5\n1002 1 0 6", "“1002”是商品编码"},
        {"p_spxsdetail_sjsl", "2", "1002\r", atonce, "1001 1 2 5\n1002 1 0 6"}, // by a quick scanner
        {"p_spxsdetail_sjsl", "", "1200\r", atonce, "1001 1 1200 5"},           // while the desktop was frozen
        {"p_spxsdetail_sjsl", "", "6901234567892\r12\r", atonce, "1001 1 0 5\n1002 1 12 6"},
        {"p_spxsdetail_sjsl", "", "-200\r", atonce, "1001 1 -200 5"},
        {"p_spxsdetail_sjsl", "", "1999\r", scanner, "1001 1 0 5", "没有找到商品 1999！"},
        {"p_spxxb_spdm", "", "1234\r", scanner, "1001 1 0 5", "没有找到商品 1234！"}, // only part of a bar code
        {"shsj", "", "6901234567899\r", scanner, "1001 1 0 5", "没有找到商品 6901234567899！"},
        {"p_spxxb_spdm", "", "1002\r", scanner, "1001 1 0 5\n1002 1 0 6"}, // the cursor is there after 上一张
        {"shsj", "", "1002\r", scanner, "1001 1 0 5\n1002 1 0 6"},
        {"orderform", "PO-", "1002\r", scanner, "1001 1 0 5\n1002 1 0 6"},
        {"orderform", "", "2612281\r", scanner, "1001 1 0 5"},
    };
    // Each case begins with 1001 and no quantity. Scanning 1001 again then adds nothing, but once
    // 2 loose units are typed the same scan begins a second line. An unknown code in a quantity
    // cell must not be left there as a quantity of 1999.
    for (const auto &c : cases) {
        SCOPED_TRACE((c.column + ' ' + c.typed + c.scanned).toStdString());
        w_kh_wl &w = entered({"1001 0"});
        // A number above 0 means that the header has this column; otherwise it belongs to the
        // lines.
        const bool inheader = w.dw_main.columnnumber(c.column) > 0;
        u_dw &grid = inheader ? static_cast<u_dw &>(w.dw_main) : w.dw_detail;
        grid.setcolumn(c.column);
        type(grid, c.typed);
        // Constructed just for cases that expect a box, so that a box in another case is not
        // answered by it.
        std::optional<Answers> told;
        if (!c.told.isEmpty())
            told.emplace({1});
        typeahead(c.scanned, c.pace);
        idle();
        EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spxsdetail_ckcode p_spxsdetail_sjsl p_spxsdetail_price"), c.lines);
        EXPECT_TRUE(!told || told->texts.join("").contains(c.told));
    }

    u_dw &lines = entered({"1001 1"}).dw_detail;
    // After this click the scan replaces the product and keeps the package. In the cases above the
    // code column was current without a click, and there the scan added a line.
    click(lines, 250, lines.describe("grid.header.height").toInt() + 40); // on a wrong code
    typeahead(lines, "1003\r", scanner);
    EXPECT_EQ(rows(lines, "p_spxxb_spdm p_spxsdetail_zjsl"), "1003 1");

    w_kh_wl &w = entered({"1001 1"});
    w.dw_detail.setcolumn("p_spxsdetail_sjsl");
    // Lets the waiting second Enter arrive while the box is open and types one more. Neither may
    // move the cursor away from the quantity behind the box.
    setmessageboxhook([](const MessageBoxCall &) { return idle(), type("\r"), 0; });
    typeahead("1999\r\r", scanner); // the second Enter is still waiting when the box opens
    idle();
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(w.dw_detail.getcolumnname(), "p_spxsdetail_sjsl");
    w.dw_detail.setcolumn("p_spxsdetail_ckcode");
    for (int key : {F4Key, DownKey}) // the warehouse that these keys choose is kept
        press(w.dw_detail, key);
    typeahead("1002\r", scanner);
    idle();
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spxsdetail_ckcode"), "1001 2\n1002 2");
    // With the loose units hidden a scan still has to add its line, and the cursor has to reach
    // the packages, where the 4 goes.
    w.dw_detail.modify("p_spxsdetail_sjsl.visible=0");
    typeahead("1003\r", scanner);
    type("4\t");
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spxsdetail_zjsl"), "1001 1\n1002 0\n1003 4");
    // In the customer column a scanned customer code chooses the customer; it is not looked up as
    // a product.
    w.dw_main.setcolumn("khcode");
    typeahead(w.dw_main, "KH22\r", scanner);
    EXPECT_EQ(rows(w.dw_main, "khcode"), "22");

    run("update p_spxxb set spdm = 'ab-3\u200b' where spcode = 3"); // with an invisible character
    run("update p_spxxb set txm = '6901\u200b' where spcode = 1");
    run("update p_spxxb set txm = '6901' where spcode = 2"); // entered again, since no scan found the first one
    must(sqlca.commit());
    // The scan finds ab-3 in spite of capital letters and the invisible character. For 6901 two
    // products match if that character is ignored, and product 2, whose bar code matches exactly,
    // is taken.
    typeahead(w.dw_main, "AB-3\r", scanner);
    typeahead(w.dw_main, "6901\r", scanner);
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm"), "1001\n1002\n1003\nab-3\u200b\n1002");

    w_kh_wl &done = entered({"1001 1"});
    click(done.uo_autocheck);
    click(done.uo_lock);
    click(done.dw_detail, 250, lines.describe("grid.header.height").toInt() + 40);
    QInputMethodQueryEvent composes(Qt::ImEnabled);
    QCoreApplication::sendEvent(QGuiApplication::focusObject(), &composes);
    EXPECT_FALSE(composes.value(Qt::ImEnabled).toBool()) << "the input method would swallow letters";
    // One box for the whole scan, not one for each of its keys, and one for each of the two typed
    // digits make three.
    const Answers told{1, 1, 1};
    typeahead(done.dw_detail, "1002\r", scanner);
    type(done.dw_detail, "1");
    type(done.dw_main, "1");
    EXPECT_EQ(told.texts, QStringList(3, "当前单据已经完成，请先按“新单”！\r\n\r\n要修改这张单据，请按“取消完成”。"));
}

// Otherwise the quantity typed next would be taken as a product code.
TEST_F(CustomerDocuments, KeepAMistypedCodeAfterASecondEnter)
{
    w_kh_wl &w = entered({"a 1"});
    press(w.dw_detail, down);
    // Plays a user who types on without looking: the Enter, the quantity and the Tab must neither
    // close the box nor reach the grid behind it.
    setmessageboxhook([](const MessageBoxCall &) {
        idle();
        type("\r2\t");
        EXPECT_TRUE(QApplication::activeModalWidget());
        return 1;
    });
    type("x\r");
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(w.dw_detail.gettext(), "x");
    press(w.dw_detail, EscapeKey);
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spxsdetail_zjsl"), "A 1\nnull 0");
}

TEST_F(CustomerDocuments, GoOnWithTheWarehouseOfTheFirstLine)
{
    // Warehouse 1 is the preset, so a 2 on a new line has to come from the first line of the
    // document.
    gnv_spec.of_setdepot(1);
    registerclass("w_spxx_tree_spec_customer", [] { return new Window({.windowtype = WindowType::Response}); });
    const struct {
        const char *way;
        std::function<void(w_kh_wl &)> go;
        QString lines;
        bool waits = false; // an empty line was there before the warehouse was chosen
    } cases[] = {
        {"Down", [](w_kh_wl &w) { press(w.dw_detail, down), type("b\r"); }, "A 2\nB 2"},
        {"Down", [](w_kh_wl &w) { press(w.dw_detail, down), type("b\r"); }, "A 2\nB 2", true},
        {"删除商品", [](w_kh_wl &w) { click(w.uo_delete_detail), type("b\r"); }, "B 2"},
        {"商品", [](w_kh_wl &w) { click(w.uo_add); }, "C 2"},
        {"商品", [](w_kh_wl &w) { click(w.uo_add); }, "C 2", true},
    };
    for (const auto &c : cases) {
        w_kh_wl &w = entered({"a 1"});
        // Here the empty line exists before the warehouse is chosen, so it has to follow the later
        // choice.
        if (c.waits)
            press(w.dw_detail, down);
        w.dw_detail.moveto(1, w.dw_detail.columnnumber("p_spxsdetail_ckcode"));
        // No Enter follows, so each command has to accept the pending text before it fills another
        // line.
        type(w.dw_detail, "二");
        const InDialogs dialogs([&](Window &dialog) {
            w.dw_sel.reset(); // A is replaced by C
            w.dw_sel.setitem(w.dw_sel.insertrow(0), "spcode", 3);
            w.dw_sel.setitem(1, "spdm", "C");
            closewithreturn(&dialog, "1");
        });
        c.go(w);
        EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spxsdetail_ckcode"), c.lines) << c.way;
    }
}

// As at a till: code, quantity, next code, wherever the cursor is by then.
TEST_F(CustomerDocuments, TakeACodeTypedIntoAnotherCellForTheNextProduct)
{
    // Typing starts in the date, right after the customer. Where 1001 could also be an order
    // number or a quantity the user is asked: 1 makes it a product, 2 leaves it as typed. In the
    // last case 24 is the term, 12 the product, 1 the packages, 24 the loose units and 60 the
    // price; the numbers stay as they are although 24 and 60 are product codes too.
    const struct {
        QString codes, typed; // of the three products; after the customer
        std::initializer_list<int> answers;
        QString lines; // product, packages, loose units, price
    } cases[] = {
        {"010001 010002 110003", "010001\r2\r010002\r3\r110003\r4\r", {}, "010001 2 0 5\n010002 3 0 6\n110003 4 0 7"},
        {"010001 010002 110003",
         "\r\r010001\r2\r\r010002\r3\r\r\r\r110003\r",
         {},
         "010001 2 0 5\n010002 3 0 6\n110003 0 0 7"}, // from the term, a price and an amount
        {"1001 1002 1003", "\r\r1001\r2\r1002\r", {}, "1001 2 0 5\n1002 0 0 6"},
        {"1001 1002 1003", "\r\r1001\r2\r雪碧\r3\r", {}, "1001 2 0 5\n1002 3 0 6"},
        {"1001 1002 1003", "可乐\r2\r雪碧\r3\r", {}, "1001 2 0 5\n1002 3 0 6"}, // from the date
        {"1001 1002 1003", "\r1001\r", {1}, "1001 0 0 5"},                      // it may be the customer's number
        {"1001 1002 1003", "\r1001\r", {2}, "null 0 0 null"},
        {"010001 010002 110003", "\r010001\r", {2}, "null 0 0 null"},
        {"1001 1002 1003", "\r\r\r1001\r1002\r", {2}, "1001 1002 0 5"}, // a quantity
        {"01 02 03", "\r\r01\r2\r02\r3\r", {}, "01 2 0 5\n02 3 0 6"},
        {"12 24 60", "\r\r24\r\r12\r1\r24\r60\r", {}, "12 1 24 60"}, // short numbers stay: days, units, a price
    };
    for (const auto &c : cases) {
        SCOPED_TRACE((c.codes + ": " + c.typed).toStdString());
        for (int product = 1; product <= 3; product++)
            run("update p_spxxb set spdm = ? where spcode = ?",
                {c.codes.section(' ', product - 1, product - 1), product});
        must(sqlca.commit());
        w_kh_wl &w = open();
        type("ls\r");
        const Answers asked(c.answers);
        type(c.typed);
        EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spxsdetail_zjsl p_spxsdetail_sjsl p_spxsdetail_price"), c.lines);
    }
}

TEST_F(CustomerDocuments, AreNotCompletedWithoutAProductThatWasJustTyped)
{
    run("update p_spxxb set spdm = '01000' || spcode");
    must(sqlca.commit());
    w_kh_wl &w = entered({"010001 2"});
    click(w.uo_autocheck);
    w.dw_detail.setcolumn("p_spxsdetail_sjsl");
    type("010002");
    const Answers told{1};
    click(w.uo_lock);
    EXPECT_EQ(told.texts.join(""), " 第 2 行必须输入数量!");
}

TEST_F(CustomerDocuments, AskBeforeGoodsAreSoldForNothing)
{
    run("update p_spxxb set pfj = null where spcode = 2");
    must(sqlca.commit());
    const auto complete = [](const QString &window, const QString &price, std::initializer_list<int> answers) {
        w_kh_wl &w = entered({"a 1", "b 1"}, window);
        w.dw_detail.setcolumn("p_spxsdetail_price");
        type(w.dw_detail, price + "\t");
        click(w.uo_autocheck);
        const Answers asked(answers);
        click(w.uo_lock);
        return rows(w.dw_main, "stat") + ' ' + asked.texts.join("").section("\r\n", 0, 2) + ' ' +
            w.dw_detail.getcolumnname();
    };
    // Answer 2 leaves the status at 0 and puts the cursor on the price; answer 1 completes the
    // document with status 100. A typed 0, an amount of 24 without a price and a gift are not
    // asked about.
    const QString question = "有 1 行没有单价，按 0 计算：\r\n\r\n第 2 行  雪碧";
    EXPECT_EQ(complete("w_kh_wl_xsd", "", {2}), "0 " + question + " p_spxsdetail_price");
    EXPECT_TRUE(complete("w_kh_wl_xsd", "", {1}).startsWith("100 " + question)); // for users who may not change prices
    EXPECT_TRUE(complete("w_kh_wl_xsd", "0", {}).startsWith("100 "));            // a sample
    EXPECT_TRUE(complete("w_kh_wl_xsd", "\t\t24", {}).startsWith("100 "));       // as an amount
    EXPECT_TRUE(complete("w_kh_wl_xzp", "", {}).startsWith("100 "));             // a gift
}

// What is typed after the first product, of which a box of 12 bottles is usually sold at 5 a bottle.
TEST_F(CustomerDocuments, AskAboutSlipsOnce)
{
    run("update p_spxxb set spdw = '瓶', spbz = '箱'");
    run("insert into p_spkcb (ckcode, spcode, sltotal) values (1, 1, 0), (1, 3, -5)"); // 3 is a service
    // The typed cells are packages, loose units, price, discount and amount, in this order. asked
    // is the part of the message after the product's name, and column is the cell where the cursor
    // ends up. An empty asked means that the document is completed without a box.
    const struct {
        QString typed, asked, column = {};
        int size = 12;
        double delivered = 0; // typed instead of 自动核对
    } cases[] = {
        {"2\r24\r", "散件数 24 瓶，整件数也有 2，一共 48 瓶", "p_spxsdetail_sjsl"},     // the same twice
        {"2\r4.8\r", "散件数 4.8 瓶，整件数也有 2，一共 28.8 瓶", "p_spxsdetail_sjsl"}, // the price
        {"20\r", "整件数 20 箱，就是 240 瓶，库存只有 120 瓶", "p_spxsdetail_zjsl"},    // bottles
        {"\r500\r", "散件数 500 瓶，库存只有 120 瓶", "p_spxsdetail_sjsl"},
        {"250.5\r", "整件数 250.5 瓶，库存只有 120 瓶", "p_spxsdetail_zjsl", 1}, // by weight
        {"1\r", "实送数 4 瓶，数量 12 瓶", "p_spxsdetail_shtotal", 12, 4},       // almost the price
        {"8\r", "实送数 7 瓶，数量 96 瓶", "p_spxsdetail_shtotal", 12, 7},       // boxes
        {"2\r10\r", "实送数 8 瓶，数量 34 瓶", "p_spxsdetail_shtotal", 12, 8},
        {"1\r\r60\r", "单价 60，平时一瓶 5；一箱 60 的，请填 5", "p_spxsdetail_price"},
        {"1\r\r\r8.5\r", "折扣 8.5，就是减 8.5 元，不是打折；打 8.5 折请填 9", "p_spxsdetail_zk"},
        {"1\r\r\r\r4.8\r", "金额 4.8，单价 × 数量是 60", "zhje"},
        {"2\r10\r2.5\r4\r", ""},    // half price for old stock, and 4 yuan off
        {"1\r\r4.955\r0.96\r", ""}, // 59.46 made 58.50
        {"1\r\r\r2.5\r", ""},       // 2.5 yuan off
        {"1\r\r\r9.2\r", ""},
        {"8\r", "", "", 12, 24},       // 2 of 8 boxes
        {"\r20\r", "", "", 12, 19.65}, // by weight
        {"1\r\r\r\r0\r", ""},          // a gift
        {"2\r3\r", "散件数 3 瓶，整件数也有 2，一共 5 瓶", "p_spxsdetail_sjsl", 1},
        {"2\r0.35\r", "", "", 1}, // by weight
    };
    // With 12 to a box, 2 boxes and 24 bottles make 48. A box at 5 comes to 60, so 8.5折 would take
    // off 60 × 0.15 = 9. The price 4.955 with 0.96 off gives 59.46 - 0.96 = 58.50 and raises no
    // question. With a size of 1 the two quantities are just added: 2 + 3 = 5.
    for (const auto &c : cases) {
        SCOPED_TRACE(c.typed.toStdString());
        // Completed cases take goods from the stock, so it is put back to 120 before each one.
        run("update p_spkcb set sltotal = 120 where spcode = 1");
        run("update p_spxxb set spbzs = ? where spcode = 1", {c.size});
        must(sqlca.commit());
        w_kh_wl &w = open();
        type(w.dw_main, "ls\r");
        type(w.dw_detail, "a\r" + c.typed);
        if (c.delivered)
            enter(w, "shtotal=" + QString::number(c.delivered));
        else
            click(w.uo_autocheck);
        const Answers asked = c.asked.isEmpty() ? Answers{} : Answers{2};
        click(w.uo_lock);
        EXPECT_EQ(w.of_islocked(), c.asked.isEmpty());
        // Cuts the message down to the rest of the line that names 可乐, so the heading and the
        // closing request need not be repeated in the cases.
        EXPECT_EQ(asked.texts.join("").section("可乐：", 1).section("\r", 0, 0), c.asked);
        EXPECT_EQ(c.asked.isEmpty() ? "" : w.dw_detail.getcolumnname(), c.column);
    }

    run("update p_spxxb set pfj = null where spcode = 2");
    must(sqlca.commit());
    w_kh_wl &w = entered({"a 2", "b 1"});
    w.dw_detail.setitem(1, "p_spxsdetail_sjsl", 24);
    click(w.uo_autocheck);
    const Answers asked{2}; // all in one box
    click(w.uo_lock);
    EXPECT_TRUE(asked.texts.join("").contains("第 2 行  雪碧\r\n\r\n请核对"));
}

TEST_F(CustomerDocuments, CompareWithTheLastPriceIfTheListHasNone)
{
    run("update p_spxxb set pfj = null, dj = 2");
    must(sqlca.commit());
    // The order of the cases matters. 11 is declined against the cost of 2; then 3 is sold and
    // becomes the price to compare with, so 16 is asked about, being more than five times as much,
    // while 14 is not. After the sale at 14, 15 passes as well.
    const std::pair<int, QString> cases[] = {
        {11, "平时 2"}, {3, ""}, {16, "平时 3"}, {14, ""}, {15, ""}}; // 2 = the cost
    for (const auto &[price, asked] : cases) {
        w_kh_wl &w = entered({"c 1"});
        enter(w, "price=" + QString::number(price));
        click(w.uo_autocheck);
        const Answers no = asked.isEmpty() ? Answers{} : Answers{2};
        click(w.uo_lock);
        EXPECT_TRUE(no.texts.join("").contains(asked)) << no.texts.join("").toStdString();
    }
}

TEST_F(CustomerDocuments, AskOnlyAboutOtherLinesAgain)
{
    w_kh_wl &w = entered({"a 1", "b 1"});
    // Completes the document, reopening it first if it is completed already. The number of answers
    // is the number of boxes that the whole round may open.
    const auto complete = [&](std::initializer_list<int> answers) {
        const Answers sure(answers);
        if (w.of_islocked())
            w.of_reopen("p_spxsdetail_shtotal");
        click(w.uo_autocheck);
        click(w.uo_lock);
        EXPECT_TRUE(w.of_islocked());
    };
    // 60 is far above the usual 5 and 6, so the first completion asks about both lines in one box,
    // and answer 1 accepts them.
    for (int row = 1; row <= 2; row++)
        w.dw_detail.setitem(row, "p_spxsdetail_price", 60);
    complete({1});
    complete({1, 1}); // both to the reopening
    {
        const Answers sure{1, 1};
        w.of_reopen("p_spxsdetail_shtotal");
    }
    w.dw_detail.setitem(1, "p_spxsdetail_price", 5);
    complete({});
}

TEST_F(CustomerDocuments, AreLeftWithoutAQuestionIfOnlyThePartnerIsChosen)
{
    // Choosing the partner alone leaves nothing worth saving; an order number does. The supplier's
    // window is not a w_kh_wl, so the base class opens both.
    for (const auto &[window, partner, column] :
         {std::tuple("w_kh_wl_xsd", "ls\r", "orderform"), {"w_gys_wl_jhd", "g1\r", "lhfph"}}) {
        auto &w = TradeTest::open(window);
        type(w.dw_main, partner);
        EXPECT_FALSE(w.of_need_save()) << window;
        w.dw_main.setitem(1, w.dw_main.of_getcolnamebyfieldname(column), "7");
        EXPECT_TRUE(w.of_need_save()) << window;
    }
}

TEST_F(CustomerDocuments, DeliverANewQuantityOnceItIsChecked)
{
    w_kh_wl &w = entered({"a 5"});
    // Of 5 boxes, or 60 pieces, 36 are delivered. When the order later falls to 4 boxes the 36 is
    // cleared instead of standing beside 48 pieces, and the amount follows the order: 48 × 5 =
    // 240.
    enter(w, "shtotal=36");
    click(w.uo_lock);
    {
        const Answers sure{1, 1};
        w.of_reopen("p_spxsdetail_shtotal");
    }
    enter(w, "zjsl=4");
    EXPECT_EQ(rows(w.dw_detail, "p_spxsdetail_sltotal p_spxsdetail_shtotal zhje"), "48 null 240");
    click(w.uo_autocheck);
    const Answers sure{1}; // the stock is 0
    click(w.uo_lock);
    EXPECT_EQ(rows("select sltotal from p_spkcb"), "-48");
}

TEST_F(CustomerDocuments, LetEnterLeadFromTheQuantityToThePrice)
{
    w_kh_wl &w = open();
    type(w.dw_main, "ls\r");
    // The two Enters after the packages lead across the loose units to the price. The delivered
    // quantity is passed over and stays null.
    type(w.dw_detail, "a\r1\r\r4.85\r");
    EXPECT_EQ(rows(w.dw_detail, "p_spxsdetail_shtotal p_spxsdetail_price"), "null 4.85");
    click(w.uo_autocheck);
    // Now that a delivered quantity is filled in, the same keys still have to reach the price, and
    // that quantity becomes 2 × 12 = 24.
    w.dw_detail.moveto(1, w.dw_detail.columnnumber("p_spxsdetail_zjsl"));
    type(w.dw_detail, "2\r\r4.75\r");
    EXPECT_EQ(rows(w.dw_detail, "p_spxsdetail_shtotal p_spxsdetail_price"), "24 4.75");
}

TEST_F(CustomerDocuments, KeepADeliveredQuantityThatWasTyped)
{
    w_kh_wl &w = entered({"a 1", "b 1", "c 1"});
    w.dw_detail.setitem(1, "p_spxsdetail_shtotal", 11);
    w.dw_detail.setitem(2, "p_spxsdetail_shtotal", 0);
    click(w.uo_autocheck);
    EXPECT_EQ(rows(w.dw_detail, "p_spxsdetail_shtotal"), "11\n0\n12");
    const Answers told{1};
    click(w.uo_lock);
    EXPECT_EQ(told.texts.join(""), " 第 2 行必须输入数量!\r\n\r\n“实送数”是 0：这一行不要了的，请按“删除商品”。");
}

TEST_F(CustomerDocuments, ShowWhichDiscountsANewQuantityHasDropped)
{
    w_kh_wl &w = entered({"a 1", "b 1"});
    enter(w, "zk=4");
    enter(w, "zjsl=2");
    const QString dropped = "折扣已取消，要的话请重新填，原来是：第 2 行 4";
    EXPECT_EQ(w.uo_notice.text(), dropped);
    {
        const Answers told{1};
        click(w.uo_lock); // is refused
    }
    EXPECT_EQ(w.uo_notice.text(), dropped);
    enter(w, "zk=3");
    EXPECT_EQ(w.uo_notice.text(), "");
}

TEST_F(CustomerDocuments, SayThatTheirDateIsThatOfTheOrder)
{
    w_kh_wl &w = entered({"a 1"});
    const QString undone = "货还没有出库%1\n货送走了请按“自动核对”，再按“完成”";
    // The document is begun on 10 February, so that delivery date adds nothing to the text, while
    // the 5th is named.
    for (const auto &[day, told] : {std::pair(10, ""), {5, "，送货日期是2月5日"}}) {
        w.dw_main.setitem(1, "shsj", QDate(2004, 2, day));
        click(w.uo_save);
        EXPECT_EQ(w.of_undone(), undone.arg(told));
    }
}

TEST_F(CustomerDocuments, SayHowToTypeARateAsADiscount)
{
    w_kh_wl &w = entered({"b 1"}); // 72
    // 9折 means paying nine tenths of 72, which takes off 7.2, and 85 折 takes off 72 × 0.15 = 10.8.
    // A small rate such as 5% is read as the reduction, 3.6, but 90% as the part that is paid.
    const std::pair<QString, QString> cases[] = {{"9折", "打 9 折请填 7.2"},
                                                 {"85 折", "打 8.5 折请填 10.8"},
                                                 {"5%", "减 5% 请填 3.6"},
                                                 {"90%", "打 9 折请填 7.2"},
                                                 {"5箱", "单位是“元”。"}};
    for (const auto &[typed, advice] : cases) {
        w.dw_detail.setcolumn("p_spxsdetail_zk");
        const Answers told{1};
        type(w.dw_detail, typed + "\r");
        EXPECT_TRUE(told.texts.join("").contains(advice)) << told.texts.join("").toStdString();
        // Escape throws the refused text away; otherwise the next round could not leave the cell
        // without another box.
        type("\x1b");
    }
}

TEST_F(CustomerDocuments, ShowInReturnsWhatTheCustomerHasPaid)
{
    // This sale is saved but not completed, and its price of 4.5 already counts as the last one
    // for the customer.
    w_kh_wl &sale = entered({"a 1"});
    enter(sale, "price=4.5");
    click(sale.uo_save);
    w_kh_wl &w = entered({"a 1"}, "w_kh_wl_xth");
    EXPECT_EQ(w.uo_notice.text(), "上次卖给这个客户的单价不同：第 1 行 4.5");
    enter(w, "price=4.5");
    EXPECT_EQ(w.uo_notice.text(), "");
    enter(w, "price=3");
    // Going to 王五 and back prices the line anew, so the typed 3 is lost. The notice has to give it
    // beside the 4.5 of the last sale.
    for (const char *customer : {"ww\r", "ls\r"}) { // the first one was a slip
        w.dw_main.setcolumn("khcode");
        type(w.dw_main, customer);
    }
    EXPECT_EQ(w.uo_notice.text(), "上次卖给这个客户的单价不同：第 1 行 4.5；  价格已按客户重算，原来是：第 1 行 3");
}

TEST_F(CustomerDocuments, AskWhenMoreComesBackThanWasBought)
{
    w_kh_wl &sale = entered({"a 1"});
    click(sale.uo_autocheck);
    click(sale.uo_lock);
    w_kh_wl &w = entered({"a 2", "b 1"}, "w_kh_wl_xth");
    click(w.uo_autocheck);
    // The customer bought 12 of A, so 24 coming back is too many, and B was not sold to him. One
    // box names both lines.
    const Answers asked{1};
    click(w.uo_lock);
    EXPECT_TRUE(asked.texts.join("").contains(
        "第 1 行  可乐：退货 24 ，这个客户只买过 12 \r\n第 2 行  雪碧：退货 12 ，这个客户没有买过"));
}

TEST_F(CustomerDocuments, AskBeforeANegativeReturnSellsAgain)
{
    w_kh_wl &w = entered({"a 1", "b 1"}, "w_kh_wl_xth");
    // The second round works on the same document, so it sets the packages to 0 and makes the
    // loose units negative. The cursor has to go to whichever cell holds the minus.
    for (const auto &[cells, typed] : {std::pair("zjsl=-2", "zjsl"), {"zjsl=0 sjsl=-2", "sjsl"}}) {
        enter(w, cells);
        click(w.uo_autocheck);
        const Answers asked{2};
        click(w.uo_lock);
        EXPECT_TRUE(asked.texts.join("").startsWith("退货的数量应该是正数，有 1 行是负数：\r\n\r\n第 2 行  雪碧"));
        EXPECT_EQ(w.dw_detail.getcolumnname(), w.of_linecol(typed)); // from which 自动核对 takes the quantity
        EXPECT_FALSE(w.of_islocked());
    }
}

TEST_F(CustomerDocuments, PriceTheirLinesForTheCustomer)
{
    // The 0 for product 2 is a price agreed with the customer, while the null for product 3 means
    // that there is none.
    run("insert into p_khspxx (khcode, spcode, khspcode, dj) values"
        " (21, 1, 'K-1', 4.5), (21, 2, 'K-2', 0), (21, 3, 'K-3', null)");
    // On 10 February the first two periods apply, since both their first and last days count. The
    // third ended the day before, and the fourth belongs to customer 22.
    run("insert into p_cx_kh (fplsh, khcode, beginrq, endrq) values"
        " (1, 21, '2004-02-10', '2004-02-10'), (2, 21, '2004-02-01', '2004-02-10'), (3, 21, '2004-02-01', "
        "'2004-02-09'),"
        " (4, 22, '2004-02-01', '2004-02-29')");
    run("insert into p_cx_kh_detail (fplsh, detailid, spcode, cxj) values"
        " (1, 1, 1, 4), (2, 1, 1, null), (2, 2, 3, 2), (3, 1, 1, 1), (4, 1, 3, 6.5)");
    must(sqlca.commit());

    // Each row gives the customer's code for the product, the price and where it came from: 2 for
    // a promotion, 1 for the customer's own price, 0 for the list. For A the promotion's 4
    // replaces the customer's 4.5, and the promotion without a price is ignored. After the change
    // to 王五 his promotion sets 6.5 for C in sales and returns, and gifts keep to 7.
    const struct {
        QString window, first, second;
    } cases[] = {
        {"w_kh_wl_xsd", "K-1 4 2\nK-2 0 1\nK-3 2 2", "null 5 0\nnull 6 0\nnull 6.5 2"},
        {"w_kh_wl_xth", "K-1 4 2\nK-2 0 1\nK-3 2 2", "null 5 0\nnull 6 0\nnull 6.5 2"},
        {"w_kh_wl_xzp", "K-1 4.5 1\nK-2 0 1\nK-3 7 0", "null 5 0\nnull 6 0\nnull 7 0"}, // without promotions
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.window.toStdString());
        w_kh_wl &w = entered({"a 1", "b 1", "c 1"}, c.window);
        const QString columns = "p_khspxx_khspcode p_spxsdetail_price p_spxsdetail_khflag";
        EXPECT_EQ(rows(w.dw_detail, columns), c.first);
        w.dw_main.setcolumn("khcode");
        type(w.dw_main, "ww\r");
        EXPECT_EQ(rows(w.dw_detail, columns), c.second);
    }
}

TEST_F(CustomerDocuments, ShowTermsAgreedOnBeforeTheCustomerWasChanged)
{
    run("insert into p_khspxx (khcode, spcode, dj) values (21, 1, 4.5)");
    must(sqlca.commit());
    w_kh_wl &w = entered({"a 1", "b 1"});
    enter(w, "price=3 zk=1");
    for (const char *customer : {"ww\r", "ls\r"}) { // the first one was a slip
        w.dw_main.setcolumn("khcode");
        type(w.dw_main, customer);
        EXPECT_EQ(w.uo_notice.text(), "价格已按客户重算，原来是：第 2 行 3 折扣 1")
            << "the first line had the customer's own price";
    }
    w.dw_detail.deleterow(1);
    idle();
    EXPECT_EQ(w.uo_notice.text(), "价格已按客户重算，原来是：第 1 行 3 折扣 1");
    enter(w, "price=3 zk=1");
    EXPECT_EQ(w.uo_notice.text(), "");
}

TEST_F(CustomerDocuments, UseCurrentPricesForNewLines)
{
    run("insert into p_khspxx (khcode, spcode, dj) values (21, 1, 4), (21, 2, 4)");
    must(sqlca.commit());
    w_kh_wl &w = entered({"a 1"});
    run("update p_khspxx set dj = 3");
    must(sqlca.commit());
    // Has the new prices read again. The line that is already entered keeps its 4, and the next
    // one gets 3.
    w.of_activated(); // after work in the customer's window
    press(w.dw_detail, down);
    type(w.dw_detail, "b\r");
    EXPECT_EQ(rows(w.dw_detail, "p_spxsdetail_price"), "4\n3");
}

// The documents of these numbers were purged, one before the sale was begun and one while it was open.
TEST_F(CustomerDocuments, TakeNoNumberThatAnInvoiceStillNames)
{
    // Writes an invoice line that names a sale for which there is no document row. The parameter
    // appears twice in the statement but is given once.
    const auto invoiced = [](const QString &number) {
        run("insert into p_fpdetail (fplsh, detailid, djfplsh) values (:number, 1, :number)", {number});
        must(sqlca.commit());
    };
    invoiced("XSD040210004");
    // The invoice names 004, so this sale begins as 005. When 005 is named as well before the
    // first save, saving has to move on to 006.
    w_kh_wl &w = entered({"a 1"});
    EXPECT_EQ(w.i_s_no, "XSD040210005");
    invoiced(w.i_s_no);
    click(w.uo_save);
    EXPECT_EQ(w.i_s_no, "XSD040210006");
}

TEST_F(CustomerDocuments, SayWhatIsMissingAndMoveTheCursorThere)
{
    const QString goods = "w_kh_wl_xsd", balances = "w_kh_wl_xod";
    // The text in typed is split into document lines, spoil damages the document after the typing,
    // and cell gives the column and row where the cursor has to end up.
    const struct {
        QString window, typed;                // one text line for each line of the document
        std::function<void(w_kh_wl &)> spoil; // what is wrong
        QString text, cell;
    } cases[] = {
        {goods, "a\r1", [](w_kh_wl &w) { w.dw_main.setitem(1, "khcode", Value()); }, "请指定客户!", "khcode 1"},
        {goods, "", {}, "没有指定明细数据!", "p_spxxb_spdm 1"},
        {goods, "", {}, "没有输入明细数据!不能保存!", "p_spxxb_spdm 1"},
        {goods,
         "a\r1",
         {},
         " 第 1 行必须输入数量!\r\n\r\n缺的是“实送数”：按“自动核对”就会填好。",
         "p_spxsdetail_shtotal 1"},
        {goods, "a", {}, " 第 1 行必须输入数量!", "p_spxsdetail_sjsl 1"}, // from which 自动核对 takes the quantity
        {goods, "a\r1\nb\r1", [](w_kh_wl &w) { w.dw_detail.setitem(2, "p_spxsdetail_ckcode", Value()); },
         "销售明细数据第 2 行没有指定出货仓库!", "p_spxsdetail_ckcode 2"},
        {goods, "a\r1\n\r\r1", {}, " 第 2 行没有指定商品!", "p_spxxb_spdm 2"},
        {goods, "a\r1",
         [](w_kh_wl &w) {
             click(w.uo_autocheck);
             w.dw_main.setitem(1, "shsj", Value());
         },
         "请指定单据日期!", "shsj 1"},
        {balances, "\r5", {}, " 第 1 行没有指定商品!\r\n\r\n请先选择“项目”。", "p_spxxb_spdm 1"},
        {balances, "期初\r-5", {}, "期初请输入正数!", "p_spxsdetail_price 1"},
        {balances, "期初\r5\n预付款\r5", {}, "预付款请输入负数!", "p_spxsdetail_price 2"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.text.toStdString());
        w_kh_wl &w = open(c.window);
        type(w.dw_main, "ls\r");
        // An empty text still yields one empty entry, so those cases go through the loop once
        // without pressing a key.
        const QStringList lines = c.typed.split('\n');
        for (const QString &line : lines) {
            // Compares addresses instead of texts, since two lines of a document may hold the same
            // text.
            if (&line != &lines.first())
                press(w.dw_detail, down);
            type(w.dw_detail, line + (line.isEmpty() ? "" : "\t"));
        }
        if (c.spoil)
            c.spoil(w);
        const Answers told{1};
        // This ending belongs to the refusal to save; in the other cases the document is to be
        // completed.
        click(c.text.endsWith("不能保存!") ? w.uo_save : w.uo_lock);
        EXPECT_EQ(told.texts.join(""), c.text);
        // The focus is checked beside the cell, because the right cell in a grid without the focus
        // would not receive what is typed next.
        const Control *focus = Lifecycle::controlof(QApplication::focusWidget());
        const u_dw &grid = focus == &w.dw_main ? static_cast<u_dw &>(w.dw_main) : w.dw_detail;
        EXPECT_EQ(focus, &grid);
        EXPECT_EQ(grid.getcolumnname() + ' ' + QString::number(grid.getrow()), c.cell);
    }
}

TEST_F(CustomerDocuments, ObeyTheSettingsOfCompanyAndMachine)
{
    gnv_spec.of_setini("Local", "Depot", "2");
    // Returns one mark each for price, discount and amount, x if the cell can be edited and - if
    // not. On the way it checks that warehouse 2 is preset and that a new line takes over the 1
    // chosen on the first line.
    const auto open_cells = [](const QString &window) {
        w_kh_wl &w = open(window);
        EXPECT_EQ(rows(w.dw_detail, "p_spxsdetail_ckcode"), "2");
        w.dw_detail.setitem(1, "p_spxsdetail_ckcode", 1); // chosen for this sale
        EXPECT_EQ(w.dw_detail.getitem(w.dw_detail.insertrow(0), "p_spxsdetail_ckcode"), 1);
        QString cells;
        for (const char *column : {"p_spxsdetail_price", "p_spxsdetail_zk", "zhje"})
            cells += w.dw_detail.iseditable(1, w.dw_detail.columnnumber(column)) ? 'x' : '-';
        return cells;
    };
    const struct {
        // The xs_ settings act on sales and the xt_ settings on returns. Forbidding a discount
        // locks the amount as well, while forbidding the price leaves the amount open.
        QString forbidden, sale, giveback;
    } cases[] = {
        {"xs_price", "-xx", "xxx"}, {"xs_zk", "x--", "xxx"}, {"xt_price", "xxx", "-xx"}, {"xt_zk", "xxx", "x--"}};
    for (const auto &c : cases) {
        // Sets every argument anew, so that what the previous case has forbidden is allowed again.
        run("update p_basicarg set csz = case csmc when ? then 'FALSE' else 'true' end", {c.forbidden});
        must(sqlca.commit());
        EXPECT_EQ(open_cells("w_kh_wl_xsd"), c.sale) << c.forbidden.toStdString();
        EXPECT_EQ(open_cells("w_kh_wl_xth"), c.giveback) << c.forbidden.toStdString();
    }
}

TEST_F(CustomerDocuments, StayWithinTheCreditLimit)
{
    w_kh_wl &owed = entered({"b 10"}); // 720
    click(owed.uo_autocheck);
    click(owed.uo_lock);

    // The debt of 720 and the new 72 make 792. That exceeds a limit of 791 but not one of 792, and
    // 0 stands for no limit. A return is stored without a box even at limits of 1.
    const struct {
        QString window;
        int reject, alert;
        QString text, stored;
    } cases[] = {
        {"w_kh_wl_xsd", 791, 0,
         "客户欠款加上本单金额将超过该客户的信用额度拒绝线!所以本单不能够保存!\r\n\r\n  客户欠款:\t720.00\r\n"
         "  本单金额:\t72.00\r\n  信用拒绝线:\t791.00",
         "0"},
        {"w_kh_wl_xsd", 792, 791,
         "请注意,该客户欠款已经达到预设的信用额度!\r\n\r\n  客户欠款:\t720.00\r\n"
         "  本单金额:\t72.00\r\n  信用警报线:\t791.00",
         "1"},
        {"w_kh_wl_xsd", 0, 0, "", "1"},
        {"w_kh_wl_xth", 1, 1, "", "1"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.text.toStdString());
        run("update p_khxxb set reject_line = ?, alert_line = ? where khcode = 21", {c.reject, c.alert});
        must(sqlca.commit());
        w_kh_wl &w = entered({"b 1"}, c.window);
        const Answers told = c.text.isEmpty() ? Answers{} : Answers{1};
        click(w.uo_save);
        EXPECT_EQ(told.texts.join(""), c.text);
        EXPECT_EQ(rows("select count(*) from p_spxs where fplsh = ?", {w.i_s_no}), c.stored);
    }

    run("update p_khxxb set reject_line = 792, alert_line = 1 where khcode = 21");
    must(sqlca.commit());
    {
        w_kh_wl &w = entered({"b 1"});
        // The line now comes to 12 × 72 = 864, far over the limit, and the refusal has to point at
        // the price as well.
        enter(w, "price=72"); // of a box
        const Answers told{1};
        click(w.uo_save);
        EXPECT_TRUE(told.texts.join("").contains("第 1 行  雪碧：单价 72")) << told.texts.join("").toStdString();
    }

    // Another desk uses up the credit while the warning is open.
    w_kh_wl &w = entered({"b 1"});
    QStringList told;
    // The first box is the warning, since 792 does not exceed the limit of 792. While it is open
    // the older sale rises by 120 × 1 to 840. The limits therefore have to be checked again after
    // the answer, and the second box refuses.
    setmessageboxhook([&](const MessageBoxCall &call) {
        if (told.isEmpty()) {
            run("update p_spxsdetail set price = price + 1 where fplsh = ?", {owed.i_s_no});
            must(sqlca.commit());
        }
        told += call.text.left(10);
        return 1;
    });
    click(w.uo_save);
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(told.join('|'), "请注意,该客户欠款已|客户欠款加上本单金额");
    EXPECT_EQ(rows("select count(*) from p_spxs where fplsh = ?", {w.i_s_no}), "0");
}

TEST_F(CustomerDocuments, WarnOfStockLimitsWithoutInterruptingTheTyping)
{
    run("update p_spxxb set kcxx = 100");
    // The lower limit is 100. A falls from 90 by 12 + 36 to 42 and B from 113 by 24 to 89, so both
    // are named; C keeps 476.
    run("insert into p_spkcb (ckcode, spcode, sltotal) values (1, 1, 90), (1, 2, 113), (1, 3, 500)");
    must(sqlca.commit());
    const QString cola = "可乐的库存已经低于库存下限", sprite = "雪碧的库存已经低于库存下限";
    w_kh_wl &w = entered({"a 1", "c 2", "a 3", "b 2"});
    EXPECT_EQ(rows(w.dw_detail, "p_spxsdetail_sltotal"), "12\n24\n36\n24");
    EXPECT_EQ(w.uo_notice.text(), sprite + "；  " + cola);
    EXPECT_EQ(w.uo_notice.y(), w.dw_detail.y() + w.dw_detail.height());

    enter(w, "price=9");
    EXPECT_TRUE(w.uo_notice.text().contains(sprite)) << "its quantity is still too much";
    // 12 taken from 113 leave 101, which is not below the limit, so the warning about B goes.
    enter(w, "zjsl=1");
    EXPECT_EQ(w.uo_notice.text(), cola);
    // Row 3 is A's larger line; without it the other still leaves 90 - 12 = 78, so the warning
    // stays. It goes when row 1 is deleted too.
    for (const auto &[row, left] : {std::pair(3, cola), std::pair(1, QString())}) {
        w.dw_detail.deleterow(row);
        idle();
        EXPECT_EQ(w.uo_notice.text(), left);
    }

    // The delivered quantity counts once it is entered: 14 leaves 99 of 113 and warns, 12 leaves
    // 101 and does not.
    enter(w, "shtotal=14");
    EXPECT_EQ(w.uo_notice.text(), sprite);
    enter(w, "shtotal=12");
    EXPECT_EQ(w.uo_notice.text(), "");
    // With 110 in stock, 13 pieces leave 97. From the former 113 they would leave exactly 100,
    // which is not below the limit, so the warning proves that the stock was read again.
    run("update p_spkcb set sltotal = 110 where spcode = 2"); // by a sale in another window
    must(sqlca.commit());
    w.of_activated();
    enter(w, "shtotal=13");
    EXPECT_EQ(w.uo_notice.text(), sprite);

    enter(w, "zjsl=2");
    EXPECT_TRUE(w.uo_notice.visible());
    const Answers unsaved{2};
    click(w.uo_new);
    EXPECT_FALSE(w.uo_notice.visible());
}

TEST_F(CustomerDocuments, KeepTheirLinesInPlaceWhileTheNoticeChanges)
{
    // The long names make the warnings wrap, so the notice grows while lines are entered.
    run("update p_spxxb set kcxx = 100, spmc = spmc || '加厚防滑耐磨乳胶涂层劳保手套'");
    run("insert into p_spkcb (ckcode, spcode, sltotal) values (1, 1, 90), (1, 2, 90), (1, 3, 90)");
    must(sqlca.commit());
    w_kh_wl &w = open();
    w.setsize(xpixtounit(700), w.height()); // so narrow that the third warning begins a new line
    const int line = w.uo_notice.of_heightfor(w.width());
    const auto first = [&] { return w.dw_detail.describe("grid.firstrowonpage").toInt(); };
    for (int count = 2; count <= 12; count++) { // wherever the last line is on the screen
        while (w.dw_detail.rowcount() < count)
            w.dw_detail.insertrow(0);
        idle();
        w.dw_detail.scrolltorow(count);
        // Noted before the warnings appear. The notice takes its height from the grid, yet typing
        // on the last two lines and removing the notice must not change which line is at the top.
        const int before = first();
        for (const auto &[row, product] : {std::pair(count, "a"), std::pair(count - 1, "b"), std::pair(count, "c")}) {
            w.dw_detail.scrolltorow(row);
            w.dw_detail.setcolumn("p_spxxb_spdm");
            type(w.dw_detail, product + QString("\r1\t"));
            EXPECT_GE(w.uo_notice.height(), line);
            EXPECT_EQ(first(), before) << "the lines must stay under the next click";
        }
        w.of_notice("", false);
        EXPECT_EQ(first(), before);
        const Answers unsaved{2};
        click(w.uo_new);
        idle();
        EXPECT_EQ(w.dw_detail.y() + w.dw_detail.height(), w.height()) << "a new document has no notice";
    }
}

TEST_F(CustomerDocuments, KeepLinesVisibleWhenTheirWindowShrinks)
{
    w_kh_wl &w = open();
    while (w.dw_detail.rowcount() < 40)
        w.dw_detail.insertrow(0);
    idle();
    w.dw_detail.scrolltorow(40);
    idle();
    // A notice this long could fill the window. It has to give way when the space below the top of
    // the grid is halved, so that the grid remains the taller of the two.
    w.of_notice(QString(2000, u'货'));
    w.setsize(w.width(), w.dw_detail.y() + (w.height() - w.dw_detail.y()) / 2);
    idle();
    EXPECT_GT(w.dw_detail.height(), w.uo_notice.height());
}

TEST_F(CustomerDocuments, TakeWhatIsTypedAfterAClickOnTheFieldUnderAnOpenList)
{
    w_kh_wl &w = open();
    const auto [left, right] = w.dw_main.columnedges(w.dw_main.columnnumber("orderform"));
    // Makes sure that these coordinates hit the order number. The same spot is clicked again below
    // while the list of customers is open, and that click has to accept 王五 as well as move the
    // cursor.
    click(w.dw_main, (left + right) / 2, w.dw_main.describe("orderform.y").toInt() + 50);
    EXPECT_EQ(w.dw_main.getcolumnname(), "orderform");
    w.dw_main.setcolumn("khcode");
    type("ww");
    clickagain(300);
    type("AB12\r");
    EXPECT_EQ(rows(w.dw_main, "khcode orderform"), "22 AB12");
}

// Enter takes the first of them.
TEST_F(CustomerDocuments, LetTheUserChooseAmongMatchingProductsBeforeAClickElsewhere)
{
    run("update p_spxxb set spmc = '可乐' where spdm = 'C'");
    must(sqlca.commit());
    w_kh_wl &w = open();
    type(w.dw_main, "ls\r");
    const auto clickloose = [&] {
        const auto [left, right] = w.dw_detail.columnedges(w.dw_detail.columnnumber("p_spxsdetail_sjsl"));
        click(w.dw_detail, (left + right) / 2, w.dw_detail.describe("grid.header.height").toInt() + 40);
    };
    type(w.dw_detail, "可乐");
    // Two products are now named 可乐, so neither click may choose for the user or leave the cell.
    // Down picks the second one, C, and after that the click goes through to the loose units.
    clickloose();
    clickagain();
    EXPECT_EQ(w.dw_detail.gettext(), "可乐");
    press(w.dw_detail, down);
    clickloose();
    type("5\r");
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spxsdetail_sjsl"), "C 5");
}

TEST_F(CustomerDocuments, KeepTheirLinesInPlaceAfterACommand)
{
    // With this limit the savings below open the credit box, which gives the hook a moment to look
    // at the grid in the middle of a command.
    run("update p_khxxb set alert_line = 1 where khcode = 21");
    must(sqlca.commit());
    w_kh_wl &w = entered(QString("a 1,b 1,c 1,a 2,b 2,c 2,a 3,b 3,c 3,a 4,b 4,c 4").split(','));
    press(w.dw_detail, down);
    const auto first = [&] { return w.dw_detail.describe("grid.firstrowonpage").toInt(); };
    const int end = first();
    // If the lines all fitted on the page, the comparisons below would prove nothing.
    ASSERT_GT(end, 3);
    setmessageboxhook([&](const MessageBoxCall &) { // about the customer's credit
        idle();
        EXPECT_EQ(first(), end) << "dropping the empty line must not scroll the others";
        return 1;
    });
    click(w.uo_save);
    EXPECT_EQ(first(), end);
    click(w.uo_rollback);
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(first(), end);

    w.setsize(xpixtounit(600), w.height());
    w.dw_detail.moveto(1, 1);
    w.dw_detail.moveto(2, 1);
    w.dw_detail.modify("grid.horizontalscrollposition=900");
    const auto across = [&] { return w.dw_detail.describe("grid.horizontalscrollposition").toInt(); };
    for (auto *command : {&w.uo_delete_detail, &w.uo_rollback, &w.uo_delete_detail}) {
        click(*command);
        EXPECT_EQ(first(), 1) << "the lines must stay under the next click";
        // The sideways position may be off by a few units, but the columns must not jump back to
        // the left.
        EXPECT_NEAR(across(), 900, 5);
    }
    {
        const Answers credit{1};
        click(w.uo_save);
    }
    EXPECT_EQ(first(), 1);
    // The next product goes to a new line at the end, so here the grid has to scroll down to it.
    type("b\r7\t");
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm p_spxsdetail_zjsl").section('\n', -1), "B 7");
    EXPECT_GT(first(), 1);
}

TEST_F(CustomerDocuments, ShowAllRemainingLinesAfterManyAreDropped)
{
    w_kh_wl &w = entered({"a 1", "b 1"});
    click(w.uo_save);
    // The 38 empty lines push the two saved ones out of view. When undoing drops them, the grid
    // must not stay scrolled past the lines that remain.
    while (w.dw_detail.rowcount() < 40)
        w.dw_detail.insertrow(0);
    w.dw_detail.scrolltorow(40);
    idle();
    click(w.uo_rollback);
    EXPECT_EQ(w.dw_detail.describe("grid.firstrowonpage"), "1");
}

TEST_F(CustomerDocuments, KeepAmountsVisibleOnEveryScreen)
{
    w_kh_wl &w = entered({"a 1"});
    const auto edges = [&](const char *column) { return w.dw_detail.columnedges(w.dw_detail.columnnumber(column)); };
    for (const int pixels : {800, 1024, 1440}) {
        w.setsize(xpixtounit(pixels), w.height());
        idle();
        EXPECT_LE(edges("zhje").second, w.width()) << pixels;
        // This column stands before the amount at 1440 pixels. In the narrower windows it comes
        // after it, which keeps the amount inside the window.
        EXPECT_EQ(edges("p_khspxx_khsptxm").first < edges("zhje").first, pixels == 1440);
    }
    // The window still has its last size, 1440 pixels, where the name column is widened by spare
    // room.
    EXPECT_GT(edges("p_spxxb_spmc").second - edges("p_spxxb_spmc").first,
              w.dw_detail.describe("p_spxxb_spmc.width").toInt() + 100);
}

TEST_F(CustomerDocuments, ShowTheStockOfTheProduct)
{
    run("insert into p_spkcb (ckcode, spcode, sltotal) values (1, 1, 120), (2, 1, null)");
    must(sqlca.commit());
    w_kh_wl &w = entered({"a 1", "a 2"});
    EXPECT_EQ(w.st_main_inf.text(), "<可乐> 库存数 一库:120 二库:0  在定量:0 上次售价:<无>");
    w.dw_detail.setitem(2, "p_spxsdetail_price", "4.5");
    click(w.uo_save);
    EXPECT_EQ(w.st_main_inf.text(), "<可乐> 库存数 一库:120 二库:0  在定量:36 上次售价:4.5");
    press(w.dw_detail, down);
    EXPECT_EQ(w.st_main_inf.text(), "商品清单");
    type(w.dw_detail, "a\r");
    EXPECT_EQ(w.st_main_inf.text(), "<可乐> 库存数 一库:120 二库:0  在定量:36 上次售价:4.5");
    w.dw_main.setcolumn("khcode");
    type(w.dw_main, "ww\r");
    // The ordered quantity does not depend on the customer, but the last price does, and 王五 has
    // bought nothing yet.
    EXPECT_EQ(w.st_main_inf.text(), "<可乐> 库存数 一库:120 二库:0  在定量:36 上次售价:<无>");

    w_kh_wl &other = open();
    type(other.dw_main, "ww\r");
    type(other.dw_detail, "a\r1\t");
    click(other.uo_save);
    click(other.uo_prior);
    // The 12 pieces for 王五 raise the ordered quantity from 36 to 48. Going back shows the document
    // of 李四 and with it his last price of 4.5.
    EXPECT_EQ(other.st_main_inf.text(), "<可乐> 库存数 一库:120 二库:0  在定量:48 上次售价:4.5");

    run("update p_stock set ckmc = '' where ckcode = 2");
    must(sqlca.commit());
    registerclass("w_spxx_tree_spec_customer", [] { return new Window({.windowtype = WindowType::Response}); });
    w_kh_wl &chosen = open();
    const InDialogs dialogs([&](Window &dialog) {
        chosen.dw_sel.setitem(chosen.dw_sel.insertrow(0), "spcode", 1);
        chosen.dw_sel.setitem(1, "spmc", "可乐");
        closewithreturn(&dialog, "1");
    });
    click(chosen.uo_add);
    // No customer is chosen here, so the text ends without a last price, and the warehouse with
    // the empty name gets a substitute.
    EXPECT_EQ(chosen.st_main_inf.text(), "<可乐> 库存数 一库:120 未知仓库:0  在定量:48");
}

TEST_F(CustomerDocuments, AreFoundByTheirNumberInAList)
{
    run("insert into p_khxxb (khcode, khdm, khmc, khlx) values (23, 'K3', '赵六', '02')");
    run("insert into p_spxs (fplsh, saletype, khcode, shsj, stat) values"
        " ('XSD040131001', 'XSD', 21, '2004-01-31', 0), ('XSD040201001', 'XSD', 22, '2004-02-01', 0),"
        " ('XSD040209001', 'XSD', 21, '2004-02-09', 100), ('XTH040209001', 'XTH', 21, '2004-02-09', 0)");
    must(sqlca.commit());
    // At first the list shows the open sales with the newest on top, without the completed one and
    // the return. Enter opens the first or selected one, a typed number opens a sale that is not
    // listed, and Escape keeps the new document. In an empty list Enter opens nothing, so that
    // case needs Escape as well.
    const struct {
        std::function<void(w_xsd_sel &)> choice;
        QString listed, typed, shown;
    } cases[] = {
        {{}, "XSD040201001\nXSD040131001", "\r", "XSD040201001"},
        {{}, "XSD040201001\nXSD040131001", "XSD040209001\r", "XSD040209001"},
        {{}, "XSD040201001\nXSD040131001", "\x1b", "XSD040210001"},
        {[](w_xsd_sel &w) { press(w.sle_dh, down); }, "XSD040201001\nXSD040131001", "\r", "XSD040131001"},
        {[](w_xsd_sel &w) { click(w.rb_daterange); }, "XSD040209001\nXSD040201001", "\r", "XSD040209001"},
        {[](w_xsd_sel &w) { w.ddlb_kh.selectitem(2), w.ddlb_kh.selectionchanged(2); }, "XSD040131001", "\r",
         "XSD040131001"},
        {[](w_xsd_sel &w) { w.ddlb_kh.selectitem(4), w.ddlb_kh.selectionchanged(4); }, "", "\r\x1b",
         "XSD040210001"}, // not another customer's newest one
    };
    for (const auto &c : cases) {
        w_kh_wl &w = open();
        const InDialogs user([&](Window &window) {
            auto &dialog = static_cast<w_xsd_sel &>(window);
            idle();
            if (c.choice)
                c.choice(dialog);
            EXPECT_EQ(rows(dialog.dw_1, "fplsh"), c.listed);
            type(dialog.sle_dh, c.typed);
        });
        click(w.uo_query);
        EXPECT_EQ(w.i_s_no, c.shown);
    }
    w_kh_wl &last = open();
    last.wf_goto_no("XSD040209001");
    const Answers told{1};
    click(last.uo_next); // a return has a window of its own
    EXPECT_EQ(told.texts.join(""), "已经是最后一张单据！");
}

TEST_F(CustomerDocuments, AreFoundByTheCustomersOrderNumber)
{
    w_kh_wl &w = entered({"a 1"});
    w.dw_main.setcolumn("orderform");
    // The full-width characters become ordinary ones and the blank at the end is dropped before
    // storing, while the capital P stays.
    type(w.dw_main, "Po－１２ \r");
    click(w.uo_save);
    EXPECT_EQ(rows("select orderform from p_spxs"), "Po-12");
    run("insert into p_spxs (fplsh, saletype, orderform) values" // as they used to be stored
        " ('XSD040131001', 'XSD', '７－８　\u200b'), ('XSD040131002', 'XSD', ' b9 '),"
        " ('XSD040131003', 'XSD', 'Po－9')");
    must(sqlca.commit());
    // Typed and stored numbers have to match in spite of differences in width, blanks, invisible
    // characters and letter case, whichever side has them.
    const struct {
        QString typed, shown;
    } cases[] = {
        {"7-8", "XSD040131001"}, {"Ｂ９ ", "XSD040131002"}, {"Po－9", "XSD040131003"}, {"po-12", "XSD040210001"}};
    for (const auto &c : cases) {
        w.wf_goto_no(c.typed);
        EXPECT_EQ(w.i_s_no, c.shown);
    }
}

TEST_F(CustomerDocuments, ListTheGoodsToFetch)
{
    // Saves three separate sales, so the list shows the one with C on row 1 and the one with A on
    // row 3.
    for (const QString line : {"a 1", "b 2", "c 3"})
        click(entered({line}).uo_save);
    auto &w = *static_cast<w_thd *>(opensheet("w_thd")); // the newest first
    // The blank toggles the mark of the row, so a second tick on the same document takes it off
    // again.
    const auto tick = [&](int row) {
        w.dw_main.moveto(row, 1);
        type(w.dw_main, " ");
    };
    tick(1);
    tick(3);
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm sltotal"), "A 12\nC 36");
    w.dw_detail.scrolltorow(2);

    run("update p_spxsdetail set sltotal = 13 where spcode = 1");
    run("insert into p_spxs (fplsh, saletype, shsj, stat) values ('XSD040211001', 'XSD', '2004-02-11', 0),"
        " ('XSD040211002', 'XSD', '2004-02-11', 100)"); // whose goods have left already
    must(sqlca.commit());
    w.of_activated(); // after work in other windows
    // The new open sale comes first and pushes the others down, so the marks move with their
    // documents from rows 1 and 3 to 2 and 4. The completed sale is not listed.
    EXPECT_EQ(rows(w.dw_main, "sel"), "0\n1\n0\n1");
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm sltotal"), "A 13\nC 36");
    EXPECT_EQ(std::pair(w.dw_main.getrow(), w.dw_detail.getrow()), std::pair(4, 2)) << "where the cursors were";
    tick(2);
    EXPECT_EQ(rows(w.dw_detail, "p_spxxb_spdm sltotal"), "A 13");
    tick(4);
    EXPECT_EQ(w.dw_detail.rowcount(), 0);
    EXPECT_EQ(w.closequestion(), 0);
}
