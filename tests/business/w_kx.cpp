/*
 * Drives the payment windows as a user would, by typing, clicking and pressing keys, and then
 * compares the grid lines, the message texts and the database rows with expected values. A test
 * usually books debts, opens a payment for the partner, fills in amounts and discounts, and
 * completes it with uo_lock, which is what settles the documents paid in full. Seeded data has to
 * be committed before a window reads it. Keystrokes sent without a target go to whatever has the
 * focus, so the order of opening, clicking and typing is part of what is tested.
 */
#include "business/w_kx.h"

#include "templates/w_frame_onedw_1.h"
#include "tests/business/trade.h"

#include <random>

// Holds the shortcuts shared by the tests below. The expected strings depend on their formats:
// columns are separated by a space and rows by a line break or by a comma and a space.
class Payments : public TradeTest
{
protected:
    // A new payment to supplier 11, or by customer 21, with a line for each outstanding document.
    static Document &pay(const QString &window)
    {
        Document &w = open(window);
        // The prefix w_kx_x marks the customer side, so k1 picks customer 21 there and g1 picks
        // supplier 11 in the other windows. The Enter makes the window load the partner's lines.
        type(window.startsWith("w_kx_x") ? "k1\r" : "g1\r");
        return w;
    }
    static QString lines(const Document &w)
    {
        // The order is document, amount due, discount, amount paid, so "JHD001 7 0 0" is a
        // document of 7 with nothing entered yet.
        return rows(w.dw_detail, "ywfplsh needmoney bczk bck").replace('\n', ", ");
    }
    static Decimal ledger(int supplier) // what we owe according to the accounts
    {
        // This call has to come first, because it prepares what the view read below returns. An
        // empty text means that it succeeded.
        EXPECT_EQ(gnv_spec.of_gys_yf(today().addDays(1), today().addDays(1), ""), "");
        Decimal owed;
        EXPECT_FALSE(sqlca.read("select qcje from v_tmp_gys_yf where khcode = ?", {supplier}, {&owed}));
        return owed;
    }
    // Follows the refusal of an amount that is too high. %1 takes the verb for paying or
    // receiving, and %2 the menu path where an advance is entered.
    static inline const QString surplus =
        "\r\n\r\n找的零钱不算。多%1的，请填在其他单据那一行，或者录在“%2”里，选“预付款”。";
    static constexpr int f8 = F1Key + 7; // 结算, 分配
    // Looks at p_sprkd alone, so it shows settled purchase documents but not those in p_spxs.
    static QString settled() { return rows("select fplsh from p_sprkd where payend = '1' order by fplsh"); }
};

TEST_F(Payments, StartFromTheButtonOfADocument)
{
    owe("JHD", 11, "7 8");
    // The receipt takes its price from here: 10 pieces at 5 less the discount of 0.5 give the 49.5
    // expected below.
    run("update p_spxxb set dj = 5");
    must(sqlca.commit());
    Document &receipt = open("w_gys_wl_jhd");
    receipt.dw_main.setitem(1, "p_sprkd_khcode", 11);
    // Entered but not completed, so the first F8 has to be refused. After uo_lock the same key
    // opens the payment.
    enter(receipt, "spdm=A shtotal=10 zk=0.5");
    {
        const Answers told{1};
        press(receipt.dw_detail, f8);
        EXPECT_EQ(told.texts.last(), "本单据还没有完成，不能结算！");
    }
    click(receipt.uo_lock);
    press(receipt.dw_detail, f8);
    auto &payment = *static_cast<Document *>(findwindow("w_kx_jhk"));
    // The older debts are listed with nothing entered, while the document the payment was started
    // from has its full amount proposed.
    EXPECT_EQ(lines(payment), "JHD001 7 0 0, JHD002 8 0 0, JHD040210001 49.5 0 49.5");
    EXPECT_FALSE(payment.of_need_save()); // a proposal, not an edit
    click(payment.uo_lock);
    // Completing drops the lines without an amount or discount, so JHD001 and JHD002 stay open for
    // another payment.
    EXPECT_EQ(lines(payment), "JHD040210001 49.5 0 49.5");
    EXPECT_EQ(rows("select m.djtype, m.khcode, m.stat, d.ywfplsh, d.bck from p_payment m join p_paymentdetail d"
                   " on d.fplsh = m.fplsh"),
              "JHK 11 100 JHD040210001 49.5");
    EXPECT_EQ(rows("select payend, payendtime from p_sprkd where fplsh = 'JHD040210001'"), "1 2004-02-10 00:00:00");

    // Two refusals are expected, one for reopening the receipt and one for paying it again. Both
    // end with the same advice.
    const Answers told{1, 1};
    receipt.of_reopen("p_sprkddetail_shtotal");
    // The payment window was opened last, so the receipt has to come to the front before it gets
    // the key.
    receipt.bringtotop();
    press(receipt.dw_detail, f8);
    const QString undo = "款项录错了：打开“进货 → 供应商其他往来”，供应商不变，“项目”选“期初”，“金额”填 0，按“完成”，"
                         "再按“结算”，账户不变，“本次付款”填录错的数，前面加负号，按“完成”。";
    EXPECT_EQ(told.texts,
              QStringList({"本单据已经发生款项数据，所以不能再修改了！\r\n\r\n"
                           "单据开错了：多开的用退货单退回，少开的再开一张。\r\n\r\n" +
                               undo,
                           "该单据已经结算完毕！\r\n\r\n" + undo}));
}

// As the refusals above tell the user to do.
TEST_F(Payments, CanBeUndoneByOtherDealings)
{
    owe("XSD", 21, "100");
    // A document of 0 stands for the entry that the advice tells the user to make. It gives the
    // correcting payment a line to be entered in.
    owe("XOD", 21, "0");
    // The first payment brings the debt from 100 to 0. The second enters -100 against the document
    // of 0, and the customer owes 100 again.
    const QStringList payments{"w_kx_xsk 100 0", "w_kx_xok -100 100"}; // window, amount, then owed
    for (const QString &each : payments) {
        Document &w = pay(each.section(' ', 0, 0));
        enter(w, "bck=" + each.section(' ', 1, 1));
        click(w.uo_lock);
        EXPECT_EQ(got(gnv_spec.of_getkhqk(21)).text(), each.section(' ', 2));
    }
    // The correction leaves XOD001 open with 100 due, so the money can still be collected on that
    // line.
    EXPECT_EQ(lines(pay("w_kx_xok")), "XOD001 100 0 0");
}

// Many notice only then that they chose another customer's document.
TEST_F(Payments, SayHowToCorrectACompletedOne)
{
    // The advice depends on the window and the direction of the money. A sale that was paid is
    // corrected by a negative receipt, while money given back to a customer or received from a
    // supplier is treated as another advance.
    const struct {
        QString window, settles, paid, advice;
    } cases[] = {
        {"w_kx_xsk", "XSD", "100",
         "款项录错了：打开“销售 → 客户其他往来”，客户不变，“项目”选“期初”，“金额”填 0，按“完成”，再按“结算”，"
         "账户不变，“本次收款”填录错的数，前面加负号，按“完成”。\r\n\r\n这样他又欠这笔钱了，"
         "收到的用“销售 → 客户其他往来收款”录。是别的客户付的，就在他的单子上按“结算”。"},
        {"w_kx_xtk", "XTH", "100",
         "款项录错了：当作又预付了一次，先录在“销售 → 客户其他往来”里，选“预付款”，填负数，再录在“款项 → "
         "其他收入登记”里，账户不变。"},
        {"w_kx_jhk", "JHD", "-100",
         "款项录错了：当作又预付了一次，先录在“进货 → 供应商其他往来”里，选“预付款”，填负数，再录在“款项 → "
         "其他支出”里，账户不变。"},
    };
    for (const auto &c : cases) {
        owe(c.settles, c.window.startsWith("w_kx_x") ? 21 : 11, c.paid);
        Document &w = pay(c.window);
        enter(w, "bck=" + c.paid);
        click(w.uo_lock);
        // One answer for each attempt to change the completed payment: typing in the lines, typing
        // in the header and pressing b_pay.
        const Answers told{1, 1, 1};
        type(w.dw_detail, "1");
        type(w.dw_main, "1");
        static_cast<document_header &>(w.dw_main).of_press("b_pay");
        // Typing also gets the hint to begin a new document, which the button's message leaves
        // out. The advice after it is the same.
        const QString typed = "当前单据已经完成，请先按“新单”！\r\n\r\n" + c.advice,
                      pressed = "当前单据已经完成！\r\n\r\n" + c.advice;
        EXPECT_EQ(told.texts, QStringList({typed, typed, pressed}));
    }
}

// 新单 in a payment that was started from a receipt closes the payment and returns to the receipt
// window with a fresh document. This has to work whether or not the receipt window is still open.
TEST_F(Payments, LeadBackToWhatIsPaid)
{
    // A pointer, because the second round closes the window and has to continue with the one that
    // is opened in its place.
    Document *receipt = &open("w_gys_wl_jhd");
    for (const bool isopen : {true, false}) {
        receipt->dw_main.setitem(1, "p_sprkd_khcode", 11);
        enter(*receipt, "spdm=A shtotal=10 spjj=1");
        click(receipt->uo_lock);
        press(receipt->dw_detail, f8);
        auto &payment = *static_cast<Document *>(findwindow("w_kx_jhk"));
        click(payment.uo_lock);
        // Remembered before the window may be closed, since the receipt can't be asked for its
        // number afterwards.
        const QString paid = receipt->i_s_no;
        if (!isopen)
            closewindow(receipt);
        click(payment.uo_new);
        idle();
        EXPECT_EQ(findwindow("w_kx_jhk"), nullptr);
        receipt = static_cast<Document *>(findwindow("w_gys_wl_jhd"));
        ASSERT_NE(receipt, nullptr);
        // Numbers grow, so a greater one shows that a new receipt was begun and not the paid one
        // displayed again.
        EXPECT_GT(receipt->i_s_no, paid);
        // Sent without a target, so it also proves that the focus is in the partner field of the
        // new receipt.
        type("g2\r"); // for the next receipt
        EXPECT_EQ(receipt->dw_main.getitem(1, "p_sprkd_khcode"), 12);
    }

    enter(*receipt, "spdm=A shtotal=10 spjj=1");
    click(receipt->uo_lock);
    press(receipt->dw_detail, f8);
    auto &payment = *static_cast<Document *>(findwindow("w_kx_jhk"));
    click(payment.uo_lock);
    // Opening the payment from the menu cuts its tie to the receipt. 新单 then begins another
    // payment in the same window instead of closing it.
    opensheet("w_kx_jhk"); // from the menu, for another payment
    click(payment.uo_new);
    EXPECT_EQ(findwindow("w_kx_jhk"), &payment);
    EXPECT_FALSE(payment.of_islocked());
}

// The account of the completed payment is carried over to the next one. That alone must not count
// as an edit, but an account other than 01 is named in the text of of_undone so that the user
// notices it.
TEST_F(Payments, BeginWithTheAccountOfTheOneBefore)
{
    owe("JHD", 11, "100 80");
    Document &w = pay("w_kx_jhk");
    w.dw_main.setitem(1, "zhcode", "02");
    enter(w, "bck=80");
    click(w.uo_lock);
    click(w.uo_new);
    EXPECT_EQ(w.dw_main.getitem(1, "zhcode"), "02");
    EXPECT_FALSE(w.of_need_save());
    EXPECT_TRUE(w.of_undone().contains("银行存款")); // in plain sight
    w.dw_main.setitem(1, "zhcode", "01");
    EXPECT_EQ(w.of_undone(), "");
}

// Other debts, and documents that were only saved.
TEST_F(Payments, SayWhereTheRestIs)
{
    // The caption names debts that this window does not list and says where to find them. Kinds in
    // capitals are completed documents, those in small letters were only saved. Two amounts in due
    // make two documents, hence "XOD001 等 2 张单".
    const struct {
        QString window, documents, caption, due = "100 50";
    } cases[] = {
        {"w_kx_xsk", "XSD", "明细"},
        {"w_kx_xsk", "XOD", "明细。不在这里的：期初和预付款（在“销售 → 客户其他往来收款”）"},
        {"w_kx_xsk", "xsd", "明细。不在这里的：XSD001 等 2 张单（还没有按“完成”）"},
        {"w_kx_xsk", "", "明细。不在这里的：预付款（录在“销售 → 客户其他往来”）"},
        {"w_kx_xtk", "", "明细"},
        {"w_kx_xok", "xod XTH",
         "输入正数表示向客户收款，输入负数表示付款给客户。不在这里的：XOD001 等 2 张单（还没有按“完成”），"
         "退货单（在“款项 → 客户退货付款登记”）"},
        {"w_kx_jhk", "JOD", "明细。不在这里的：期初和预付款（在“进货 → 供应商其他往来付款”）"},
        {"w_kx_jok", "JOD",
         "输入正数表示付款给供应商，输入负数表示向供应商收款。用预付款抵货款：货款照全额结算，这里填抵掉的数，前面加负"
         "号",
         "100 -50"},
    };
    for (const auto &c : cases) {
        // The debts of the previous case would change the caption, so each case starts without
        // documents.
        for (const QString table : {"p_sprkd", "p_sprkddetail", "p_spxs", "p_spxsdetail"})
            run("delete from " + table);
        for (const QString &kind : c.documents.split(' ', Qt::SkipEmptyParts)) {
            owe(kind.toUpper(), kind.startsWith('J') ? 11 : 21, c.due);
            // Small letters occur only for sales kinds in the table above, so p_spxs is the one
            // table to update.
            if (kind.front().isLower())
                run("update p_spxs set stat = 0 where saletype = ?", {kind.toUpper()});
        }
        must(sqlca.commit());
        Document &w = pay(c.window);
        idle();
        EXPECT_EQ(w.st_main_inf.text(), c.caption);
        click(w.uo_new);
        // Without a partner there is nothing to point to, so the hint has to go with the old
        // payment.
        EXPECT_FALSE(w.st_main_inf.text().contains("不在这里"));
    }
}

TEST_F(Payments, DoNotStartFromADocumentThatHasChanged)
{
    owe("JHD", 11, "7");
    Document &receipt = open("w_gys_wl_jhd");
    receipt.wf_goto_no("JHD001");
    // The receipt window still shows the old state in both rounds. The second round sets stat back
    // to 100, so that the changed supplier is the sole reason for the refusal.
    for (const QString change : {"stat = 0", "stat = 100, khcode = 12"}) {
        run("update p_sprkd set " + change);
        must(sqlca.commit());
        const Answers told{1};
        press(receipt.dw_detail, f8);
        EXPECT_EQ(told.texts.join(""), "单据状态已经改变，请重新打开本单据!");
        // The loop relies on this: a payment window left open here would hide a failure in the
        // next round.
        ASSERT_EQ(findwindow("w_kx_jhk"), nullptr);
    }
}

TEST_F(Payments, HaveTheLinesOfThePartnerJustTyped)
{
    owe("JHD", 11, "7 8");
    // Gives each supplier one document, so the lines show which of the two they were loaded for.
    run("update p_sprkd set khcode = 12 where fplsh = 'JHD002'");
    must(sqlca.commit());
    Document &w = pay("w_kx_jhk");
    enter(w, "bck=7");
    w.dw_main.setcolumn("khcode");
    type(w.dw_main, "g2"); // without Enter
    // Saving has to take over the typed supplier and load its lines first. Otherwise the payment
    // would be stored for supplier 12 with the document of supplier 11 and the 7 entered for it.
    click(w.uo_save);
    EXPECT_EQ(rows("select khcode, ywfplsh, bck from v_paymentmd"), "12 JHD002 0");
}

TEST_F(Payments, AllocateTotals)
{
    // %1 and %2 are what is left of discount and money, %3 and %4 what was typed in the dialog.
    const QString left = "您输入的折扣和款项没有全部分配完毕，其中：\r\n\r\n  折扣余额：%1\r\n  款项余额：%2\r\n\r\n"
                         "请再仔细核对是否输入错误！您所输入的数据如下：\r\n\r\n  折扣：%3\r\n\r\n  款项：%4";
    // Lines are given as discount and amount. With 20 and 150 for debts of 100, 50 and 30, the
    // first line takes 20 + 80, the second 50, and the third the last 20. With 30 for -40 and 100,
    // the credit is cleared by a discount of -40 and the second line gets 40 + 30, so the
    // discounts add up to 0.
    const struct {
        QString due, discount, money, lines, told;
    } cases[] = {
        {"100 50 30", "20", "150", "20 80, 0 50, 0 20", ""},
        {"100 50 30", "0", "500", "0 100, 0 50, 0 30",
         left.arg("0.00", "320.00", "0.00", "500.00") + surplus.arg("付", "进货 → 供应商其他往来")},
        {"100 50 30", "0", "100", "0 100, 0 0, 0 0", ""},
        {"-40 100", "0", "30", "-40 0, 40 30", ""},
        {"100 50", "0", "-30", "0 -30, 0 0", ""},
        {"12.345", "0", "12.35", "0 12.35", ""}, // sold by weight
        {"100 50", "200", "0", "100 0, 50 0", left.arg("50.00", "0.00", "200.00", "0.00")},
        {"100 50", "", "", "7 7, 7 7", ""}, // cancelled
    };
    for (const auto &c : cases) {
        SCOPED_TRACE((c.due + " / " + c.discount + " / " + c.money).toStdString());
        run("delete from p_sprkd");
        run("delete from p_sprkddetail");
        owe("JHD", 11, c.due);
        Document &w = pay("w_kx_jhk");
        // The sevens show that the allocation replaces earlier entries, and that cancelling the
        // dialog leaves them as they were.
        for (int row = 1; row <= w.dw_detail.rowcount(); row++)
            w.dw_detail.setitem(row, "bczk", 7), w.dw_detail.setitem(row, "bck", 7);
        // Has to be set up before F8 is pressed, because the dialog keeps control until it is
        // closed and the keys must come from within.
        const InDialogs user([&](Window &) {
            idle();
            // Escape cancels. Otherwise Tab leads to the discount, and Enter to the money and then
            // out of the dialog.
            type(c.money.isEmpty() ? QString("\x1b") : '\t' + c.discount + '\r' + c.money + '\r');
        });
        const Answers told = c.told.isEmpty() ? Answers{} : Answers{1};
        press(w.dw_detail, f8);
        EXPECT_EQ(rows(w.dw_detail, "bczk bck").replace('\n', ", "), c.lines);
        EXPECT_EQ(told.texts.join(""), c.told);
    }
}

// Enter moves the cursor from an amount to its discount.
TEST_F(Payments, ExpectAnAmountInTheNextLineToo)
{
    owe("JHD", 11, "100 50 30 20");
    u_dw &lines = pay("w_kx_jhk").dw_detail;
    // Aims at the middle of a row: the header, then row times the height less half a height. For
    // row 1 this is half a row below the header.
    const auto clickcell = [&](int row, const char *column) {
        const int height = lines.describe("grid.detail.height").toInt();
        click(lines, lines.describe(QString(column) + ".x").toInt() + 200,
              lines.describe("grid.header.height").toInt() + height * row - height / 2);
    };
    lines.moveto(1, lines.columnnumber("bck"));
    type(lines, "10\r");
    press(lines, DownKey);
    type("20\r1");
    press(lines, DownKey);
    type("25\r");
    // The document number can't be typed in, so the 15 has to reach the amount of that line.
    clickcell(4, "ywfplsh");
    type("15\r");
    EXPECT_EQ(rows(lines, "bck bczk"), "10 0\n20 1\n25 0\n15 0");

    clickcell(1, "bczk");
    type("2");
    press(lines, DownKey);
    press(lines, DownKey);
    type("3\t");
    EXPECT_EQ(rows(lines, "bck bczk"), "10 2\n20 1\n25 3\n15 0");

    clickcell(4, "bck");
    press(lines, LeftKey); // back to a forgotten discount
    type("4\r");
    clickcell(1, "bck");
    // Enter on an amount that was not touched also leads to the discounts, and Down then stays
    // with them. The amounts 10 and 20 remain.
    type("\r5"); // discounts only
    press(lines, DownKey);
    type("6\r");
    EXPECT_EQ(rows(lines, "bck bczk"), "10 5\n20 6\n25 4\n15 0");
}

// Many type one amount after the other. What cannot be a discount is the next one.
TEST_F(Payments, TakeAmountsOneAfterTheOther)
{
    // Lines are given as amount and discount for debts of 100, 50, 30 and 20. After 60 in the
    // first line, 30 is its discount, but 50 would make 110 and becomes the amount of the second
    // line. A small number such as 3 after 100 still counts as a discount, although the sum
    // exceeds the debt.
    const struct {
        QString typed, lines; // ! = Down
    } cases[] = {
        {"100\r50\r30\r20\r", "100 0, 50 0, 30 0, 20 0"},
        {"100\r50!30\r20!", "100 0, 50 0, 30 0, 20 0"},
        {"60\r50\r5\r", "60 0, 50 5, 0 0, 0 0"},
        {"95\r5\r45\r5\r", "95 5, 45 5, 0 0, 0 0"},
        {"60\r30\r", "60 30, 0 0, 0 0, 0 0"},
        {"100\r3\r", "100 3, 0 0, 0 0, 0 0"}, // less was paid
        {"!50\r!!\r20\r", "0 0, 50 0, 0 0, 0 20"},
    };
    // Booked once for all cases, because none of them saves or completes its payment and the debts
    // stay open.
    owe("JHD", 11, "100 50 30 20");
    for (const auto &c : cases) {
        u_dw &lines = pay("w_kx_jhk").dw_detail;
        lines.moveto(1, lines.columnnumber("bck"));
        lines.setfocus();
        // Typed one character at a time, as the cursor may move after each Enter. These keys go to
        // the focus, which is why it is set first.
        for (const QChar each : c.typed)
            each == '!' ? press(lines, DownKey) : type(QString(each));
        EXPECT_EQ(rows(lines, "bck bczk").replace('\n', ", "), c.lines) << c.typed.toStdString();
    }

    Document &w = open("w_kx_jhk");
    w.pfc_lookup({"khcode", "11", "JHD001"}); // proposes the amount
    // Enter passes over the proposed 100, so the 40 is taken as its discount. Had the 100 been
    // typed, a large number after it could have been the next amount.
    type("\r40\r");
    EXPECT_EQ(rows(w.dw_detail, "bck bczk").section('\n', 0, 1), "100 40\n0 0");
}

TEST_F(Payments, ShowWhatHasToBeCorrected)
{
    // A refusal has to leave the cursor where the mistake is, because mended is typed without
    // choosing a cell. For 19.98 paid with 20, the amount is repeated and the discount of -0.02
    // closes the difference.
    const struct {
        QString window, due, paid, refusal, mended; // mended: what is typed next
    } cases[] = {
        {"w_kx_jhk", "100", "0", "没有金额发生！不需要保存", "100\r"},
        {"w_kx_jhk", "100", "100.0001",
         "单据 JHD001 款项数目超出应付金额！" + surplus.arg("付", "进货 → 供应商其他往来"), "100\r"},
        {"w_kx_jhk", "-40", "-50", "单据 JHD001 款项数目超出应收金额！", "-40\r"},
        {"w_kx_jtk", "100", "120", "单据 JTH001 款项数目超出退货应收金额！", "100\r"},
        {"w_kx_jtk", "-10", "-9", "单据 JTH001 款项数目超出退货应收金额！", "-10\r"},
        {"w_kx_jok", "-100", "-120", "单据 JOD001 款项数目超出应收金额！", "-100\r"},
        {"w_kx_xsk", "100", "120", "单据 XSD001 款项数目超出应收金额！" + surplus.arg("收", "销售 → 客户其他往来"),
         "100\r"},
        {"w_kx_xsk", "19.98", "20", "单据 XSD001 款项数目超出应收金额！\r\n\r\n零头不用找的，“折扣”请填 -0.02。",
         "20\r-0.02\r"},
        {"w_kx_xtk", "100", "120", "单据 XTH001 款项数目超出退货应付金额！", "100\r"},
        {"w_kx_xok", "-100", "-120", "单据 XOD001 款项数目超出应付金额！", "-100\r"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE((c.window + c.refusal).toStdString());
        for (const QString table :
             {"p_sprkd", "p_sprkddetail", "p_spxs", "p_spxsdetail", "p_payment", "p_paymentdetail"})
            run("delete from " + table);
        // The kind is read from the refusal: three characters, "单据" and a space, come before the
        // number, so mid(3, 3) of "单据 JHD001" is JHD. The refusal without a document uses JHD.
        const QString kind = c.refusal.contains("单据") ? c.refusal.mid(3, 3) : QString("JHD");
        owe(kind, kind.startsWith('X') ? 21 : 11, c.due);
        Document &w = pay(c.window);
        enter(w, "bck=" + c.paid);
        {
            const Answers told{1};
            click(w.uo_lock);
            EXPECT_EQ(told.texts, QStringList(c.refusal));
        }
        type(c.mended);
        click(w.uo_lock);
        EXPECT_EQ(rows("select stat from p_payment"), "100");
        // The document may be in either table, depending on the kind. One row with 1 means that it
        // exists once and is settled.
        EXPECT_EQ(rows("select payend from p_sprkd union all select payend from p_spxs"), "1");
    }

    // Without a partner there are no lines either, and the missing partner is what gets reported.
    Document &w = open("w_kx_jhk");
    const Answers told{1};
    click(w.uo_lock);
    EXPECT_EQ(told.texts, QStringList("请指定客户!"));
}

TEST_F(Payments, AskWhetherALossIsMeant)
{
    // Discounts that look like rounding pass without a question. For 700 and 7334 the total is
    // 8034; less 2 % it is 7873.32, and down to whole yuan 7873, which is a discount of 161. The
    // discount of 100 on 5000 is below 2 % but is still questioned, because most of that line
    // stays unpaid.
    const struct {
        QString window, due, lines, question; // lines: the discount and amount of each
    } cases[] = {
        {"w_kx_xsk", "100 50", "100 0, 0 50", "第 1 行  XSD001：折扣 100.00 以后不收了，本次收款 0.00"},
        {"w_kx_jhk", "5000 900", "800 1500, 0 900", "第 1 行  JHD001：折扣 800.00 以后不付了，本次付款 1500.00"},
        {"w_kx_jhk", "5000 900", "100 1500, 0 900", "第 1 行  JHD001：折扣 100.00 以后不付了，本次付款 1500.00"},
        {"w_kx_xsk", "8", "8 0", "第 1 行  XSD001：折扣 8.00 以后不收了，本次收款 0.00"},
        {"w_kx_xsk", "47.04", "0 47", "第 1 行  XSD001：还剩 0.04 没有收款，不要了的请填到“折扣”里"},
        {"w_kx_xsk", "23 1003", "3 20, 3 1000", ""}, // rounding off
        {"w_kx_xsk", "300 4740", "40 260, 0 4740", ""},
        {"w_kx_xsk", "700 7334", "161 539, 0 7334", ""}, // 2 %, and down to whole yuan
        {"w_kx_xsk", "100 50", "0 -30, 0 50", "第 1 行  XSD001：未收款 100.00，完成后变成 130.00，收款请输入正数"},
        {"w_kx_xok", "-500", "0 200", "第 1 行  XOD001：未收款 -500.00，完成后变成 -700.00，抵扣或者退款请输入负数"},
        {"w_kx_xok", "-500", "0 -200", ""},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE((c.window + ' ' + c.lines).toStdString());
        for (const QString table :
             {"p_sprkd", "p_sprkddetail", "p_spxs", "p_spxsdetail", "p_payment", "p_paymentdetail"})
            run("delete from " + table);
        const QString kind = c.window == "w_kx_xok" ? "XOD" : c.window == "w_kx_xsk" ? "XSD" : "JHD";
        owe(kind, kind.startsWith('X') ? 21 : 11, c.due);
        Document &w = pay(c.window);
        int row = 0;
        for (const QString &line : c.lines.split(", ")) {
            w.dw_detail.setitem(++row, "bczk", line.section(' ', 0, 0).toInt());
            w.dw_detail.setitem(row, "bck", line.section(' ', 1).toInt());
        }
        if (!c.question.isEmpty()) {
            // 2 declines, so nothing may be stored, and the cursor has to be on the questionable
            // cell.
            const Answers called{2};
            click(w.uo_lock);
            EXPECT_EQ(called.texts.join(""), "请核对，可能录错了：\r\n\r\n" + c.question + "\r\n\r\n确定要完成吗？");
            EXPECT_EQ(w.dw_detail.getcolumnname(), c.question.contains("折扣") ? "bczk" : "bck"); // to be typed over
            EXPECT_EQ(rows("select stat from p_payment"), "");
        }
        // The same entries are completed with 1 this time. Having asked before does not silence
        // the question, and a case without one has to go through at once.
        const Answers sure = c.question.isEmpty() ? Answers{} : Answers{1};
        click(w.uo_lock);
        EXPECT_EQ(rows("select stat from p_payment"), "100");
    }
}

// Many press 结算 after them as after a sale, though no money moves.
TEST_F(Payments, AskAboutOtherDealingsThatWereJustEntered)
{
    // F8 on such an entry opens a payment that proposes its amount. Completing it would book money
    // that did not move, so the question tells what it would mean.
    const struct {
        QString entered, question;
    } cases[] = {
        {"spdm=预付款 price=-500", "这是把钱退给客户，刚收的预付款请录到“款项 → 其他收入登记”"},
        {"spdm=期初 price=500", "完成表示钱已经收到，还欠着的不用结算"},
        {"spdm=期初 price=0", ""}, // to undo a payment
    };
    for (const auto &c : cases) {
        Document &dealings = open("w_kh_wl_xod");
        dealings.dw_main.setitem(1, "khcode", 21);
        enter(dealings, c.entered);
        click(dealings.uo_lock);
        press(dealings.dw_detail, f8);
        auto &payment = *static_cast<Document *>(findwindow("w_kx_xok"));
        // An entry of 0 gives nothing to propose. The -100 is the correcting amount, and it has to
        // pass unquestioned.
        if (c.question.isEmpty())
            enter(payment, "bck=-100");
        // The first 2 declines the completion, the second the offer to save when the window is
        // closed.
        const Answers called = c.question.isEmpty() ? Answers{} : Answers{2, 2}; // then it is not saved
        click(payment.uo_lock);
        EXPECT_TRUE(called.texts.join("").contains(c.question)) << c.entered.toStdString();
        EXPECT_EQ(payment.of_islocked(), c.question.isEmpty());
        closewindow(&payment);
        idle();
    }
}

// The bill of 5000 was paid but for the advance, and so stays open.
TEST_F(Payments, AskWhetherAnAdvanceBelongsToARest)
{
    // The question needs a bill that was paid in part and whose rest equals the advances used.
    // Paying 3000 of 5000 leaves 2000, which matches -2000 or -1500 with -500, while 2999 leaves
    // 2001. An untouched bill of 2000 does not count, nor does an amount entered against the
    // document of 0.
    const struct {
        int paid;
        QList<int> used; // of two advances; the third amount takes back a payment
        bool asks;
    } cases[] = {
        {3000, {-2000}, true},  {3000, {-1500, -500}, true}, {2999, {-2000}, false},
        {5000, {-2000}, false}, {0, {-2000}, false},         {3000, {0, 0, -2000}, false},
    };
    for (const auto &[bill, advance, partner, what] :
         {std::tuple("XSD", "XOD", 21, "收款"), {"JHD", "JOD", 11, "付款"}})
        for (const auto &c : cases) {
            SCOPED_TRACE(bill + std::to_string(&c - cases));
            for (const QString table :
                 {"p_sprkd", "p_sprkddetail", "p_spxs", "p_spxsdetail", "p_payment", "p_paymentdetail"})
                run("delete from " + table);
            owe(bill, partner, "5000 2000");
            owe(advance, partner, "-2000 -500 0");
            // Without a payment both bills stay untouched, which is the case that must not ask.
            if (c.paid) {
                Document &payment = pay(partner == 21 ? "w_kx_xsk" : "w_kx_jhk");
                payment.dw_detail.setitem(1, "bck", c.paid);
                click(payment.uo_lock);
            }
            Document &w = pay(partner == 21 ? "w_kx_xok" : "w_kx_jok");
            for (int row = 1; row <= c.used.size(); row++)
                w.dw_detail.setitem(row, "bck", c.used[row - 1]);
            const Answers sure = c.asks ? Answers{1} : Answers{};
            // The question is a warning: answered with 1, it still lets the payment be completed,
            // so the window ends up locked in every case.
            click(w.uo_lock);
            EXPECT_TRUE(w.of_islocked());
            const QString question = QString("第 1 行  ") + advance + "001：" + bill + "001 还剩 2000.00 没有" + what +
                "，用这笔钱抵的，请先在那张单上按“结算”";
            // The parts of the message are separated by blank lines. Section 1 is the question
            // itself, between the heading and the request to confirm.
            EXPECT_EQ(sure.texts.join("").section("\r\n\r\n", 1, 1), c.asks ? question : "");
        }
}

TEST_F(Payments, PayNothingTwice)
{
    owe("JHD", 11, "100 80 50");
    // Both windows load the lines while everything is still owed, so the second works with old
    // amounts once the first is completed.
    Document &one = pay("w_kx_jhk"), &other = pay("w_kx_jhk");
    for (Document *w : {&one, &other})
        w->dw_detail.setitem(1, "bck", 100), w->dw_detail.setitem(3, "bck", 30);
    click(one.uo_save);
    click(one.uo_lock);
    EXPECT_EQ(settled(), "JHD001");
    // Saving is allowed with outdated amounts, since it books nothing. The check comes with the
    // completion.
    click(other.uo_save);
    {
        const Answers told{1};
        click(other.uo_lock);
        EXPECT_EQ(told.texts, QStringList("未结款金额已经改变，请核对后再完成!"));
    }
    idle();
    // After the refusal the lines are loaded anew: JHD001 is settled and gone, and of JHD003 20
    // are left, while the 30 typed there is kept to be corrected.
    EXPECT_EQ(lines(other), "JHD002 80 0 0, JHD003 20 0 30");
    EXPECT_EQ(rows("select stat from p_payment order by fplsh"), "100\n0");

    // JHD003 is the second line now. 15 and a discount of 5 make up the 20 that are left.
    other.dw_detail.setitem(2, "bck", 15);
    other.dw_detail.setitem(2, "bczk", 5);
    click(other.uo_lock);
    EXPECT_EQ(settled(), "JHD001\nJHD003");
    // Amounts and discounts of both payments together equal the debts: 100 for JHD001, and 30 + 15
    // + 5 for JHD003.
    EXPECT_EQ(rows("select ywfplsh, sum(bck + bczk) from p_paymentdetail group by ywfplsh"), "JHD001 100\nJHD003 50");
}

// Here the document is still open, but with a smaller rest. It must not be overpaid by a payment
// saved before the other was completed.
TEST_F(Payments, AreRefusedWhenAnotherPaymentHasPaidAPart)
{
    owe("JHD", 11, "100");
    Document &whole = pay("w_kx_jhk");
    enter(whole, "bck=100");
    click(whole.uo_save);
    Document &part = pay("w_kx_jhk");
    enter(part, "bck=30");
    click(part.uo_lock);

    const Answers told{1};
    click(whole.uo_lock);
    idle();
    EXPECT_EQ(told.texts.join(""), "未结款金额已经改变，请核对后再完成!");
    // The amount due falls to 70, the 100 typed remains, and nothing follows from settled(), as no
    // document is paid in full.
    EXPECT_EQ(lines(whole) + settled(), "JHD001 70 0 100");
}

// One of two prepayments is refunded in full, the other in part.
TEST_F(Payments, TakeEffectWhenCompletedAndSettleOnTheirOwnDay)
{
    for (const auto &[window, kind, partner] : {std::tuple("w_kx_jok", "JOD", 11), {"w_kx_xok", "XOD", 21}}) {
        SCOPED_TRACE(window);
        owe(kind, partner, "-100 -50");
        run("update p_sprkd set dhrq = '2004-02-01'; update p_spxs set shsj = '2004-02-01'; commit");
        // Compares what a new payment window offers with what the accounts say, since both have to
        // change at the same moment. The names are captured by initializers because structured
        // bindings can't be captured directly in C++17.
        const auto owed = [&, window = window, partner = partner] {
            return rows(pay(window).dw_detail, "needmoney").replace('\n', ' ') + " = " +
                (partner == 21 ? got(gnv_spec.of_getkhqk(21)) : ledger(11)).text();
        };
        Document &w = pay(window);
        w.dw_main.setitem(1, "djtime", QDate(2004, 2, 5));
        w.dw_detail.setitem(1, "bck", -40), w.dw_detail.setitem(2, "bck", -50);
        click(w.uo_save);
        // A payment that was only saved leaves both the lines and the accounts as they were.
        EXPECT_EQ(owed(), "-100 -50 = -150");
        click(w.uo_lock);
        // -100 less the refund of -40 leaves -60. The advance of -50 is used up and no longer
        // listed.
        EXPECT_EQ(owed(), "-60 = -60");
    }
    // The day of settlement is the date of the payment, not the work date on which it was
    // completed.
    EXPECT_EQ(rows("select fplsh, date(payendtime) from p_sprkd where payend = '1' union all"
                   " select fplsh, date(payendtime) from p_spxs where payend = '1'"),
              "JOD002 2004-02-05\nXOD002 2004-02-05");
}

TEST_F(Payments, ReportAnAmountLostWithItsDocument)
{
    owe("JHD", 11, "100 80 50");
    Document &w = pay("w_kx_jhk");
    // One document with an amount, one with a discount alone, and one that stays. Losing either of
    // the first two has to be reported, not just a lost amount.
    w.dw_detail.setitem(1, "bck", 100), w.dw_detail.setitem(2, "bczk", 5), w.dw_detail.setitem(3, "bck", 50);
    for (const QString reopened : {"JHD001", "JHD002"}) {
        run("update p_sprkd set stat = 0 where fplsh = ?", {reopened});
        must(sqlca.commit());
        const Answers told{1};
        w.of_activated();
        EXPECT_EQ(told.texts.join(""), "未结款金额已经改变，请核对后再完成!");
    }
    // After the two reports the payment matches the documents again and is completed without
    // another refusal.
    click(w.uo_lock);
    EXPECT_EQ(settled(), "JHD003");
}

TEST_F(Payments, ReleaseTheirDocumentsWhenReopened)
{
    owe("JHD", 11, "100 80");
    Document &w = pay("w_kx_jhk");
    w.dw_detail.setitem(1, "bck", 100), w.dw_detail.setitem(2, "bck", 30);
    click(w.uo_lock);
    auto &header = static_cast<document_header &>(w.dw_main);
    header.of_press("b_unlock"); // hidden, so it does nothing
    header.modify("b_unlock.visible=1");

    const struct {
        QString second, told, state; // second: the new number of the second document
    } cases[] = {
        {"JHD009", "结清处理出现意外错误", "100 JHD001"},
        {"JHD002", "成功取消完成状态", "0 "},
    };
    for (const auto &c : cases) {
        // Renaming makes the document that the payment refers to impossible to find. The condition
        // matches it under either number, so the second round gives it the old one back.
        run("update p_sprkd set fplsh = ? where fplsh > 'JHD001'", {c.second});
        must(sqlca.commit());
        const Answers told{1, 1};
        header.of_press("b_unlock");
        EXPECT_TRUE(told.texts.last().startsWith(c.told)) << told.texts.last().toStdString();
        // A failed attempt has to leave the payment at 100 and JHD001 settled, with no half of the
        // work done. After success both are undone, and the empty list leaves the space at the end
        // of "0 ".
        EXPECT_EQ(rows("select stat from p_payment") + ' ' + settled(), c.state);
        EXPECT_FALSE(w.of_need_save());
    }
    EXPECT_EQ(lines(pay("w_kx_jhk")), "JHD001 100 0 0, JHD002 80 0 0");
}

TEST_F(Payments, OfAnUnknownKindMarkNoDocument)
{
    // Static, because the registered function can be called after this scope and a lambda without
    // captures can reach the variable only in this way.
    static payment_kind kind;
    kind = payment_kinds[3];
    registerclass("w_kx_jxk", [] { return new w_kx(kind); });
    owe("JHD", 11, "100");
    Document &w = pay("w_kx_jxk");
    w.dw_detail.setitem(1, "bck", 100);
    const Answers told{1, 1, 1};
    kind.code = "JXK"; // not before: a payment of an unknown kind gets no number
    click(w.uo_lock);
    EXPECT_EQ(told.texts.join(' ') + settled(), "未知的单据类型！");

    // Gives the code back so that there is a completed payment to reopen. The window sees these
    // changes although it is already open.
    kind.code = "JHK";
    click(w.uo_lock);
    kind.code = "JXK";
    w.dw_main.modify("b_unlock.visible=1");
    static_cast<document_header &>(w.dw_main).of_press("b_unlock");
    // Reopening is refused as well, so JHD001 remains settled.
    EXPECT_EQ(told.texts.last() + settled(), "未知的单据类型!JHD001");
}

// Lines that change because documents were completed or settled are not an edit, but the next save stores them.
TEST_F(Payments, CanBeViewedWithoutAQuestionAboutSaving)
{
    owe("JHD", 11, "100 9 9");
    Document &w = pay("w_kx_jhk");
    click(w.uo_save);
    // Changes the debts behind the saved payment: two documents are settled, one of 8 is new, and
    // JHD001 grows by 5 to 105.
    run("update p_sprkd set payend = '1' where fplsh > 'JHD001'");
    run("insert into p_sprkd (fplsh, rkfplx, khcode, stat) values ('JHD004', 'JHD', 11, 100)");
    run("insert into p_sprkddetail (fplsh, detailid, shtotal, spjj) values ('JHD004', 1, 1, 8), ('JHD001', 2, 1, 5)");
    must(sqlca.commit());
    w.wf_goto_no(w.i_s_no);
    idle();
    EXPECT_EQ(lines(w), "JHD001 105 0 0, JHD004 8 0 0");
    EXPECT_FALSE(w.of_need_save());
    click(w.uo_save);
    EXPECT_EQ(rows("select ywfplsh, needmoney, bck from p_paymentdetail"), "JHD001 105 0\nJHD004 8 0");

    run("update p_sprkd set payend = '0' where fplsh = 'JHD002'");
    must(sqlca.commit());
    w.of_activated(); // after work in another window
    // A document that is open again is added at the end, so the lines already shown keep their
    // places.
    EXPECT_EQ(lines(w), "JHD001 105 0 0, JHD004 8 0 0, JHD002 9 0 0");

    run("update p_sprkddetail set shtotal = 2");
    must(sqlca.commit());
    static_cast<w_kx &>(w).wf_refresh_inf(2); // only this line
    EXPECT_EQ(lines(w), "JHD001 105 0 0, JHD004 16 0 0, JHD002 9 0 0");
}

TEST_F(Payments, AskToBeSavedOnceSomethingIsEntered)
{
    owe("JHD", 11, "100 80");
    const struct {
        QString column, text;
    } cases[] = {{"remark", "现金"}, {"zhcode", "1"}, {"djtime", "2004-02-09"}, {"", "5"}};
    // The debts are booked once, as nothing is saved here. Choosing the partner loads the lines
    // but must not count as an entry.
    for (const auto &c : cases) {
        Document &w = pay("w_kx_jhk");
        EXPECT_FALSE(w.of_need_save()) << "a partner alone";
        if (c.column.isEmpty())
            enter(w, "bck=" + c.text);
        else
            w.dw_main.setitem(1, c.column, c.text);
        EXPECT_TRUE(w.of_need_save()) << c.column.toStdString();
    }
    run("delete from p_sprkd");
    must(sqlca.commit());
    Document &w = pay("w_kx_jhk");
    w.dw_main.setitem(1, "djtime", "2004-02-09");
    // With no document to pay, even a changed date must not lead to a question about saving.
    EXPECT_FALSE(w.of_need_save()) << "without lines a save is refused";
}

TEST_F(Payments, KeepTheNumberThatWasPrinted)
{
    owe("JHD", 11, "100 80");
    // Both payments are open and unsaved at the same time, so the order of printing and saving
    // decides who gets the first number.
    Document &w = open("w_kx_jhk"), &other = pay("w_kx_jhk");
    w.pfc_lookup({"khcode", "11", "JHD001"}); // proposes to pay it in full
    {
        const Answers told{1}; // the name of the PDF
        click(w.uo_print);
    }
    enter(other, "bck=5");
    click(other.uo_save);
    // Printing reserves 0001 for the first payment. The other is stored before it and still has to
    // take 0002, or two papers would bear the same number.
    EXPECT_EQ(w.i_s_no + ' ' + other.i_s_no, "JHK040210001 JHK040210002");
    const Answers asked{1};
    click(w.uo_exit);
    EXPECT_TRUE(asked.texts.join("").startsWith("数据是否需要保存?\r\n\r\n保存以后，付款还没有记账。"));
}

// 结算 fills in amount and account, so a payment looks done before it is completed.
TEST_F(Payments, AreNotLeftAsProposedWithoutAQuestion)
{
    const QString undone = "单据 JHK040210001 还没有完成：付款还没有记账！";
    // The default answer depends on what the user did. For an untouched proposal it leaves the
    // payment incomplete, but after typing the amount or saving, Enter completes it. An amount of
    // 0 leaves nothing to complete, so the question is about saving.
    const struct {
        QString button, cell; // pressed or typed first
        int answer;           // 0 = Enter, unread
        QString question, settled;
    } cases[] = {
        {"", "", 0, undone, ""}, // the user may have only looked
        {"", "bck=0", 2, "数据是否需要保存?", ""},
        {"", "", 1, undone, "JHD001"},
        {"", "bck=100", 0, undone, "JHD001"},
        {"保存", "", 0, undone, "JHD001"},
        {"完成", "", 0, "", "JHD001"},
    };
    owe("JHD", 11, "100");
    for (const auto &c : cases) {
        SCOPED_TRACE(&c - cases);
        // Each case needs JHD001 unpaid and no earlier payment, which also keeps the number at
        // JHK040210001.
        run("delete from p_payment; delete from p_paymentdetail; update p_sprkd set payend = '0'");
        must(sqlca.commit());
        Document &w = open("w_kx_jhk");
        w.pfc_lookup({"khcode", "11", "JHD001"});
        enter(w, c.cell);
        if (!c.button.isEmpty())
            click(c.button == "保存" ? w.uo_save : w.uo_lock);
        QStringList asked;
        // Replaces the usual hook, because the default button of the question has to be known. The
        // first line of the text is enough to tell the questions apart.
        setmessageboxhook([&](const MessageBoxCall &call) {
            asked.append(call.text.section('\r', 0, 0));
            return c.answer ? c.answer : call.defaultbutton;
        });
        click(w.uo_exit);
        // The hook refers to variables of this round, so it has to be replaced before they go out
        // of scope.
        setmessageboxhook(unexpectedbox);
        EXPECT_EQ(asked.join('|'), c.question);
        EXPECT_EQ(settled(), c.settled);
    }
    run("delete from p_payment; update p_sprkd set payend = '0'");
    must(sqlca.commit());
    Document &looked = open("w_kx_jhk");
    looked.pfc_lookup({"khcode", "11", "JHD001"});
    // The first answer declines the question about the proposal, the second closes the notice.
    // Nothing is left for uo_exit, so leaving afterwards must not ask again.
    const Answers once{2, 1}; // 否, but there is no previous payment
    click(looked.uo_prior);
    click(looked.uo_exit);
}

// Documents with odd quantities, prices and discounts are paid in part or in full; the test calculates by itself what
// is still owed.
TEST_F(Payments, LeaveTheExactDifferenceOutstanding)
{
    // The fixed seed gives the same numbers in each run, so a failure can be repeated. Another
    // call of dice() in between changes everything after it.
    std::mt19937 dice(2004);
    // The cast widens the value before it is multiplied: with a limit of 5000 the product gets
    // close to 5e11, which does not fit in 32 bits.
    const auto amount = [&](int limit) { return Decimal::fromunits(qint64(dice() % (limit * 10000)) * 10000); };
    const struct {
        QString window, kind, documents, lines;
        int partner;
    } sides[] = {
        {"w_kx_jhk", "JHD", "p_sprkd (fplsh, rkfplx, khcode, dhrq, stat)",
         "p_sprkddetail (fplsh, detailid, spcode, shtotal, spjj, zk)", 11},
        {"w_kx_xsk", "XSD", "p_spxs (fplsh, saletype, khcode, shsj, stat)",
         "p_spxsdetail (fplsh, detailid, spcode, shtotal, price, zk)", 21},
    };
    for (const auto &side : sides) {
        QMap<QString, Decimal> owed;
        for (int number = 1; number <= 500; number++) {
            // Padding to four digits makes the order of the texts the order of the numbers. The
            // map and the expected list below are sorted by this text.
            const QString no = side.kind + QString::number(number).rightJustified(4, '0');
            run("insert into " + side.documents + " values (?, ?, ?, '2004-02-09', 100)",
                {no, side.kind, side.partner});
            Decimal due;
            for (int line = 1; line <= 3; line++) {
                const Decimal quantity = amount(200), price = amount(90), discount = amount(2);
                run("insert into " + side.lines + " values (?, ?, 1, ?, ?, ?)", {no, line, quantity, price, discount});
                // Rounded line by line, as a rounded sum can differ: three lines of 0.004 give
                // 0.00 here, but 0.01 if they are added first.
                due += (quantity * price - discount).rounded(2);
            }
            owed[no] = due;
        }
        must(sqlca.commit());

        for (int payment = 0; payment < 25; payment++) {
            Document &w = pay(side.window);
            // Begins at one of the first nine lines and skips up to 39 at a time, so a payment
            // covers scattered documents and some are paid in several steps.
            for (int row = 1 + dice() % 9; row <= w.dw_detail.rowcount(); row += 1 + dice() % 40) {
                Decimal &left = owed[w.dw_detail.getitem(row, "ywfplsh").text()];
                // The discount can't exceed the rest. From 50 with a discount of 2, 48 remain to
                // be paid in full or in part. A negative rest is taken up entirely by the
                // discount, which leaves 0 to pay.
                const Decimal discount = std::min(left, amount(3)), open = left - discount;
                const Decimal money = dice() % 2 ? open : std::min(open, amount(5000));
                w.dw_detail.setitem(row, "bczk", discount);
                w.dw_detail.setitem(row, "bck", money);
                left -= discount + money;
            }
            click(w.uo_lock);
            closewindow(&w);
            idle();
        }

        Decimal total;
        QStringList expected;
        for (auto each = owed.cbegin(); each != owed.cend(); ++each) {
            total += each.value();
            // A document without a rest is settled and must be missing from the list. A rest of
            // one cent has to be there.
            if (each.value() != Decimal(0))
                expected << each.key() + ' ' + each.value().text();
        }
        EXPECT_EQ(rows(pay(side.window).dw_detail, "ywfplsh needmoney"), expected.join('\n'));
        // The lines and the accounts are calculated separately, so the sum has to match as well.
        EXPECT_EQ(side.partner == 21 ? gnv_spec.of_getkhqk(21) : ledger(11), total);
    }
}

TEST_F(Payments, OfOtherKindsAreListedByMonth)
{
    // Of these entries the window should list the first alone: the second belongs to January, the
    // third has another djtype.
    run("insert into p_paymentother (djtype, djtime, je, handler) values"
        " ('FK', '2004-02-01', 1, 1), ('FK', '2004-01-31', 2, null), ('SK', '2004-02-02', 3, null)");
    must(sqlca.commit());
    setclock(QDateTime(QDate(2004, 3, 5), QTime(8, 0))); // the work date is still in February
    auto &w = *static_cast<w_frame_onedw_1 *>(opensheet("w_kx_other_fk"));
    EXPECT_EQ(w.st_inf.text(), "2004年2月。其他月份按“月份”。付货款请用“款项 → 进货付款登记”");
    // The second row is an empty entry, already there for typing.
    EXPECT_EQ(rows(w.dw_main, "je"), "1\nnull");
    EXPECT_EQ(w.dw_main.getrow(), 2); // in a new entry
    w.pfc_btn_new_click();
    // An entry that was not touched is used again, so pressing the button does not pile up empty
    // rows.
    EXPECT_EQ(w.dw_main.rowcount(), 2);
    EXPECT_FALSE(w.of_need_save());
    EXPECT_EQ(w.dw_main.getitem(2, "handler"), 1) << "as in the previous entry";
    w.dw_main.setcolumn("je");
    w.dw_main.edittext("500");
    w.dw_main.accepttext();
    // The new entry takes its date from the clock and not from the work date, so it falls outside
    // the month shown and the user is told.
    EXPECT_EQ(w.st_inf.text(), "日期是3月5日，这一笔不在2月里，不对请改");
    EXPECT_EQ(rows(*w.dw_main.getchild("kxxm"), "display"),
              rows("select display from t_dict where dictid = 'ZCXM' order by val"));
    EXPECT_EQ(w.pfc_full_update(), 1);
    EXPECT_EQ(rows("select djtype, djtime, je from p_paymentother where id = 4"), "FK 2004-03-05 00:00:00 500");

    const auto partner = [&] { return w.dw_main.describe("evaluate('lookupdisplay(khcode)',2)"); };
    EXPECT_EQ(partner(), "");
    w.dw_main.setcolumn("khcode");
    type(w.dw_main, "g1\r");
    EXPECT_EQ(partner(), "清源");
    w.dw_main.setcolumn("khcode");
    w.dw_main.openlist();
    w.dw_main.picklistrow(1); // <所有>
    w.dw_main.accepttext();
    EXPECT_EQ(partner() + rows(w.dw_main, "khcode"), "null\nnull");

    // The amount stays empty in the second round, so the refusal there also shows that the date is
    // checked before the amount. The cursor has to go to the cell in question.
    for (const auto &[column, refusal] : {std::pair("je", "请输入金额!"), {"djtime", "请指定单据日期!"}}) {
        w.dw_main.setitem(2, column, Value());
        const Answers told{1};
        EXPECT_EQ(w.pfc_full_update(), -1);
        EXPECT_EQ(told.texts.join("") + w.dw_main.getcolumnname(), refusal + QString(column));
    }
}

TEST_F(Payments, OfOtherKindsCanRepeatAPartner)
{
    run("insert into p_paymentother (djtype, djtime, khcode) values ('FK', '2004-02-01', 11), ('FK', '2004-02-02', "
        "12)");
    must(sqlca.commit());
    auto &w = *static_cast<w_frame_onedw_1 *>(opensheet("w_kx_other_fk"));
    w.dw_main.moveto(2, w.dw_main.columnnumber("khcode"));
    w.dw_main.openlist();
    // The partner of the first entry has to be offered near the top while the second is being
    // edited, so that it can be chosen again.
    EXPECT_TRUE(w.dw_main.getchild("khcode")->findvalue("khcode", 11, 1, 9) > 0);
}

// 银行存款 (02) is in the entry above, and 01 first in the list.
TEST_F(Payments, OfOtherKindsProposeTheAccountOfTheirItem)
{
    // For item 02 the later entry, with account 01, has to win over the earlier one. The entry of
    // type SK with item 01 must not count, or 01 would be proposed for it instead of 02.
    run("insert into p_paymentother (djtype, djtime, kxxm, zhcode, je) values ('FK', '2004-02-01', '01', '02', 1),"
        " ('FK', '2004-02-01', '02', '02', 1), ('FK', '2004-02-02', '02', '01', 1), ('SK', '2004-02-02', '01', '01', "
        "1),"
        " ('FK', '2004-02-03', '04', '02', 1)");
    must(sqlca.commit());
    auto &w = *static_cast<w_frame_onedw_1 *>(opensheet("w_kx_other_fk"));
    u_dw &entries = w.dw_main;
    const QString month = w.st_inf.text();
    const auto choose = [&](const QString &column, const QString &code) {
        entries.setcolumn(column);
        entries.openlist();
        EXPECT_EQ(entries.pickvalue(code), 1);
        // The proposal is made after the choice has been processed, so pending work has to run
        // before the account is read.
        idle();
    };
    // The cases build on each other, because their rows stay in the window. In the sixth, item 03
    // gets account 02 from the unsaved row of the fifth, while the third found no entry and stayed
    // at 01. An account chosen by hand is not replaced by a later choice of item.
    const struct {
        QString cells, account; // item or account, as chosen one after the other
        bool shown;             // that it was taken over
    } cases[] = {
        {"kxxm=02", "01", false},           {"kxxm=01", "02", true},
        {"kxxm=03", "01", false}, // no entry yet
        {"kxxm=02 kxxm=01", "02", true},    {"kxxm=03 zhcode=02", "02", false},
        {"kxxm=01 kxxm=03", "02", true},    // as in the entry above, which is not stored yet
        {"zhcode=02 kxxm=02", "02", false}, // chosen as it was
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.cells.toStdString());
        w.pfc_btn_new_click();
        const int row = entries.getrow();
        EXPECT_EQ(w.st_inf.text(), month);
        // With an amount the row counts as used, so the next click adds another, and the save at
        // the end is not refused.
        entries.setitem(row, "je", 1);
        for (const QString &cell : c.cells.split(' '))
            choose(cell.section('=', 0, 0), cell.section('=', 1));
        EXPECT_EQ(entries.getitem(row, "zhcode"), c.account);
        EXPECT_EQ(w.st_inf.text(), c.shown ? "账户还是“银行存款”，和上次一样，不对请改" : month);
    }
    EXPECT_EQ(w.pfc_full_update(), 1);
    // Row 3 is the stored entry with item 02 and account 01. In a new entry item 01 would bring
    // account 02.
    entries.scrolltorow(3);
    choose("kxxm", "01");
    EXPECT_EQ(entries.getitem(3, "zhcode"), "01") << "a stored entry keeps its own";
}
