/*
 * Drives the invoice windows by their buttons and compares what they show with what they store. A
 * test starts an invoice for one partner with begin, chooses delivered lines in the dialog with
 * pick, then saves, locks or undoes; summary reads the totals on screen, invoiced the stored
 * lines. Second windows and SQL run between picking and saving change the data under an open
 * invoice, which must then drop the affected lines. Row numbers given to pick count the lines
 * still on offer, so they shift as lines get invoiced.
 */
#include "invoicing/w_fp.h"
#include "invoicing/invoicing.h"
#include "invoicing/w_fp_sel.h"
#include "tests/business/trade.h"
#include "tests/printed.h"
#include "tests/sabotage.h"

// 李四 has bought 10 A at 5 and 4 B at 2 on XSD1, and 3 A at 5 and 1 A at 6 on XSD2.
class Invoices : public TradeTest
{
protected:
    // XSD3 with state 0 and the return XTH1 belong to the same partner, to show that a sales
    // invoice offers neither.
    Invoices()
    {
        registerinvoicing();
        run("update p_spxxb set spdw = '瓶'");
        run("insert into p_spxs (fplsh, saletype, khcode, shsj, stat) values ('XSD1', 'XSD', 21, :day, 100),"
            " ('XSD2', 'XSD', 21, :day, 100), ('XSD3', 'XSD', 21, :day, 0), ('XTH1', 'XTH', 21, :day, 100)",
            {today()});
        run("insert into p_spxsdetail (fplsh, detailid, spcode, ckcode, shtotal, price) values"
            " ('XSD1', 1, 1, 1, 10, 5), ('XSD1', 2, 2, 1, 4, 2), ('XSD2', 1, 1, 1, 3, 5), ('XSD2', 2, 1, 1, 1, 6),"
            " ('XSD3', 1, 3, 1, 1, 1), ('XTH1', 1, 2, 1, 2, 2)");
        must(sqlca.commit());
    }

    static w_fp &begin(const QString &window = "w_fp_xsd", const QString &party = "李")
    {
        auto &w = static_cast<w_fp &>(open(window));
        type(w.dw_main, party + '\r');
        return w;
    }
    // Ticks rows of the list or types a quantity into them: "1 2=3". Returns what the list offered before.
    static QString pick(w_fp &w, const QString &rows, bool confirm = true)
    {
        QString listed;
        // This runs while the click on uo_add is in progress, so it must be in place before the
        // click, and listed is filled when the click returns.
        const InDialogs picking([&](Window &window) {
            auto &dialog = static_cast<w_fp_sel &>(window);
            u_dw &list = dialog.dw_list;
            listed = TradeTest::rows(list, "fplsh kpsl bckp").replace('\n', ", ");
            for (const QString &row : rows.split(' ', Qt::SkipEmptyParts)) {
                // The row is a single digit. A space toggles the tick, so naming a ticked row
                // unticks it; "2=3" types 3 into bckp of row 2.
                list.moveto(row.left(1).toInt(), list.columnnumber(row.size() > 1 ? "bckp" : "sel"));
                type(list, row.size() > 1 ? row.mid(2) : " ");
            }
            click(dialog.cb_query); // what was typed stays
            confirm ? click(dialog.cb_ok) : click(dialog.cb_cancel);
        });
        click(w.uo_add);
        return listed;
    }
    static QString summary(const w_fp &w) { return rows(w.dw_show, "spcode dj sltotal").replace('\n', ", "); }
    static QString invoiced()
    {
        // Position 12 of a number such as FAP040210001 is its last digit, so results are
        // unambiguous for up to nine invoices a day.
        return rows("select substr(fplsh, 12), djfplsh, djdetailid, sltotal from p_fpdetail order by fplsh, detailid")
            .replace('\n', ", ");
    }
    static QStringList boxes(u_tbbr &button)
    {
        QStringList texts;
        // The hook refers to the local texts, so it must be replaced before this returns.
        setmessageboxhook([&](const MessageBoxCall &call) { return texts.append(call.text), 1; });
        click(button);
        setmessageboxhook(unexpectedbox);
        return texts;
    }
};

TEST_F(Invoices, OfferWhatIsNotYetInvoiced)
{
    w_fp &w = begin();
    EXPECT_EQ(pick(w, "1 2 1=4"), "XSD1 0 0, XSD1 0 0, XSD2 0 0, XSD2 0 0");
    click(w.uo_save);
    EXPECT_EQ(pick(w, ""), "XSD1 0 4, XSD1 0 4, XSD2 0 0, XSD2 0 0") << "its own lines are ticked";

    w_fp &next = begin();
    EXPECT_EQ(pick(next, "1 2 2 3=9"), "XSD1 4 0, XSD2 0 0, XSD2 0 0");
    click(next.uo_lock);
    EXPECT_EQ(invoiced(), "1 XSD1 1 4, 1 XSD1 2 4, 2 XSD1 1 6, 2 XSD2 2 9") << "what has a quantity needs no tick";
    EXPECT_EQ(rows("select lb, lx, yhmc, stat from p_fp order by fplsh"),
              "XSD PTFP 系统管理员 0\nXSD PTFP 系统管理员 100");
    EXPECT_EQ(stock(), "");

    Document &sale = open("w_kh_wl_xsd");
    sale.wf_goto_no("XSD1");
    Answers answers{1};
    sale.of_reopen("p_spxsdetail_shtotal");
    EXPECT_EQ(answers.texts.join(""),
              "本单据已经发生款项数据，所以不能再修改了！\r\n\r\n"
              "单据开错了：多开的用退货单退回，少开的再开一张。");
}

TEST_F(Invoices, KeepToTheirKindAndPartner)
{
    run("insert into p_sprkd (fplsh, rkfplx, khcode, dhrq, stat) values ('JHD1', 'JHD', 11, :day, 100),"
        " ('JHD2', 'JHD', 12, :day, 100), ('JTH1', 'JTH', 11, :day, 100)",
        {today()});
    run("insert into p_sprkddetail (fplsh, detailid, spcode, shtotal, spjj) select fplsh, 1, 3, 7, 3 from p_sprkd");
    must(sqlca.commit());
    // The purchase list leaves out JHD2, which is from another supplier. The three kinds share one
    // sequence of numbers, 1 to 3.
    for (const QString kind : {"XTH", "JHD", "JTH"}) {
        w_fp &w = begin("w_fp_" + kind.toLower(), kind == "XTH" ? "李" : "清");
        EXPECT_EQ(pick(w, "1"), kind + "1 0 0");
        click(w.uo_save);
    }
    EXPECT_EQ(invoiced(), "1 XTH1 1 2, 2 JHD1 1 7, 3 JTH1 1 7");

    w_fp &w = begin("w_fp_jhd", "茗");
    pick(w, "1");
    w.dw_main.setcolumn("khcode");
    {
        Answers answers{1};
        type(w.dw_main, "清\r");
        EXPECT_TRUE(answers.texts.value(0).startsWith("已经有指定单位的发票明细数据"));
    }
    EXPECT_EQ(rows(w.dw_main, "khcode"), "12");
    // The row is still ticked, so this removes it, and without lines the partner may change.
    pick(w, "1");
    w.dw_main.setcolumn("khcode");
    type(w.dw_main, "清\r");
    EXPECT_EQ(rows(w.dw_main, "khcode"), "11");
}

TEST_F(Invoices, ShowTheSumOfTheirLinesAtAllTimes)
{
    w_fp &w = begin();
    pick(w, "1 2 3 4");
    // Lines of the same product and price are added up: 10 and 3 of A at 5 give 13, while the one
    // at 6 stays apart.
    const QString all = "1 5 13, 2 2 4, 1 6 1";
    EXPECT_EQ(summary(w), all);
    click(w.uo_save);
    pick(w, "2 1=1", false);
    EXPECT_EQ(summary(w), all);
    EXPECT_FALSE(w.of_need_save());

    pick(w, "1 2=0");
    EXPECT_EQ(boxes(w.uo_save), QStringList{" 第 1 行必须输入数量!"});
    // Without row 1, A at 5 falls from 13 to 3 and comes after B, whose line is now the first. A
    // line with quantity 0 stays visible but prevents saving.
    EXPECT_EQ(summary(w), "2 2 0, 1 5 3, 1 6 1");
    click(w.uo_rollback);
    EXPECT_EQ(summary(w), all);
    click(w.uo_new);
    EXPECT_EQ(summary(w), "");
    EXPECT_EQ(boxes(w.uo_add), QStringList{"请先指定客户!"});
    EXPECT_EQ(boxes(w.uo_save), QStringList{"没有输入明细数据!不能保存!"});
    click(w.uo_prior);
    EXPECT_EQ(summary(w), all);
    EXPECT_FALSE(w.dw_show.iseditable(1, w.dw_show.columnnumber("sltotal")));
}

TEST_F(Invoices, HaveNoEmptyLineAfterAnUndo)
{
    w_fp &w = begin();
    pick(w, "1");
    click(w.uo_save);
    pick(w, "1 2"); // the second instead
    click(w.uo_rollback);
    // Confirming the unchanged list must keep just the restored line, with no trace of the
    // replacement that was undone.
    pick(w, "");
    EXPECT_EQ(summary(w), "1 5 10");
}

TEST_F(Invoices, ApplyTheirRateToTheSummary)
{
    w_fp &w = begin();
    pick(w, "1");
    w.dw_main.setcolumn("lx");
    w.dw_main.pickvalue("ZZSFP");
    EXPECT_EQ(rows(w.dw_show, "spdw slv"), "瓶 17");
    w.dw_main.setcolumn("slv");
    type(w.dw_main, "13.5\r");
    // The price includes the tax: 50 * 13.5 / 113.5 = 5.947, rounded to 5.95.
    EXPECT_EQ(w.dw_show.describe("evaluate('se',1)"), "5.95");
    click(w.uo_save);
    click(w.uo_rollback);
    EXPECT_EQ(printed(w.uo_print_manager),
              QStringList{"发票-销售\n发票号：FAP040210001|开票日期：2004年02月10日\n单位：李四|发票类型：增值税发票\n"
                          "商品|商品规格|单位|数量|单价|税率|金额|税额\n可乐|瓶|10|5.00|13.5|50.00|5.95\n"
                          "合计：|10|50.00|5.95\n开票人：系统管理员"});
}

TEST_F(Invoices, InTwoWindowsNeverInvoiceALineTwice)
{
    w_fp &first = begin(), &second = begin(), &third = begin(); // all with the same number
    pick(first, "1");
    pick(second, "1 2");
    click(first.uo_save);
    EXPECT_EQ(pick(third, ""), "XSD1 0 0, XSD2 0 0, XSD2 0 0");

    EXPECT_TRUE(boxes(second.uo_lock).contains("单据 XSD1 已经改变，请重新选择!"));
    EXPECT_EQ(summary(second), "2 2 4");
    EXPECT_EQ(invoiced(), "1 XSD1 1 10");
    boxes(second.uo_lock);
    EXPECT_EQ(invoiced(), "1 XSD1 1 10, 2 XSD1 2 4");
}

TEST_F(Invoices, GrowOnlyByWhatNobodyElseHasInvoiced)
{
    w_fp &first = begin(), &second = begin();
    pick(first, "1 1=4");
    click(first.uo_save);
    pick(first, "1=9");
    pick(second, "1"); // the other 6
    boxes(second.uo_save);
    // 9 of 10 was possible when picked, but with the 6 stored since it would make 15. The refused
    // save leaves the stored 4 as they were.
    EXPECT_TRUE(boxes(first.uo_save).contains("单据 XSD1 已经改变，请重新选择!"));
    EXPECT_EQ(invoiced(), "1 XSD1 1 4, 2 XSD1 1 6");
}

TEST_F(Invoices, DropLinesWhoseDocumentHasChanged)
{
    for (const QString change : {"p_spxs set stat = 0", "p_spxs set khcode = 22", "p_spxsdetail set spcode = 3",
                                 "p_spxsdetail set shtotal = 1", "p_spxsdetail set price = 9"}) {
        // Only state and partner are set back; changes to the detail lines add up over the rounds.
        // Rows 1 and 3 still mean the same lines each time because no round stores an invoice.
        run("update p_spxs set stat = 100, khcode = 21 where fplsh = 'XSD1'");
        must(sqlca.commit());
        w_fp &w = begin();
        pick(w, "1 3");
        run("update " + change + " where fplsh = 'XSD1'");
        must(sqlca.commit());
        EXPECT_EQ(boxes(w.uo_save), QStringList{"单据 XSD1 已经改变，请重新选择!"}) << change.toStdString();
        EXPECT_EQ(summary(w), "1 5 3");
    }
    EXPECT_EQ(invoiced(), "");
}

TEST_F(Invoices, KeepTheirLinesWhenAStatementFails)
{
    Sabotage sabotage;
    w_fp &w = begin();
    pick(w, "1 3");
    EXPECT_GT(sabotage.persist([&] { click(w.uo_save); }), 2);
    // Each line is stored once, so failed attempts leave neither gaps nor duplicates.
    EXPECT_EQ(invoiced(), "1 XSD1 1 10, 1 XSD2 1 3");
    EXPECT_EQ(summary(w), "1 5 13");

    pick(w, "1 2 3=2"); // removes a line, adds one and changes one
    EXPECT_GT(sabotage.persist([&] { click(w.uo_lock); }), 5);
    EXPECT_EQ(invoiced(), "1 XSD2 1 2, 1 XSD1 2 4");
    EXPECT_EQ(summary(w), "1 5 2, 2 2 4");

    w_fp &next = begin();
    // The line removed above is on offer again with all its 10, as row 1.
    pick(next, "1");
    EXPECT_GT(sabotage.persist([&] { click(next.uo_lock); }), 2);
    w_fp &last = begin();
    pick(last, "1");
    click(last.uo_save);
    EXPECT_GT(sabotage.persist([&] { click(last.uo_delete_main); }), 2);
    EXPECT_EQ(invoiced(), "1 XSD2 1 2, 1 XSD1 2 4, 2 XSD1 1 10");
    EXPECT_EQ(summary(last), "");
}
