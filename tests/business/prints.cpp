/*
 * Checks what the documents look like on paper, in the preview and in the PDF, by comparing the
 * printed text and the page layout with expected values. Most tests fill a window with written(),
 * print through its uo_print_manager and take the result as one string per page, with line breaks
 * between rows and bars between cells. Paper size, scale and margins are read from the manager's
 * dw_output, which reflects the latest print, so a test has to print again after changing a
 * setting. Firm data, forms and prices are changed directly in the tables and committed before
 * printing.
 */
#include "business/w_thd.h"
#include "platform/system/profile.h"
#include "syskit/syskit.h"
#include "syskit/w_dw_settitle.h"
#include "templates/w_dw_pagesetup.h"
#include "templates/w_dw_preview.h"
#include "tests/business/trade.h"
#include "tests/printed.h"
#include "uibase/print/page_setup.h"

#include <QDir>

namespace
{
// Adds to the trading firm the dialogs for titles and page setup, and a firm name that the printed
// titles can begin with.
class Prints : public TradeTest
{
protected:
    Prints()
    {
        registersyskit();
        f_validate_privilege = [](const QString &, const QString &, const QString &, bool) { return true; };
        run("update p_dwxxb set dwmc = '和顺'");
        must(sqlca.commit());
        // The firm's data is held in gnv_logininf, so a changed name reaches the titles only after
        // this refresh.
        gnv_logininf.of_refresh();
    }

    // An unsaved document with 3 pieces each of A, B and C, and an empty last line.
    static Document &written(const QString &name)
    {
        Document &window = open(name);
        window.dw_main.setitem(1, 2, name.startsWith("w_kh") ? 21 : 11);
        for (const QString product : {"A", "B", "C"}) {
            enter(window, "spdm=" + product + " ckcode=一库 sjsl=3");
            // Row 0 appends. enter() writes into the last line, so each product needs a fresh one,
            // and the loop leaves an empty line at the end.
            window.dw_detail.insertrow(0);
        }
        return window;
    }
    // With 0 the forms are switched off; another number switches them on with that many lines to a
    // page.
    static void useforms(int rows)
    {
        run("update t_user_paper set useit = ?, rowsofpage = ?", {rows ? "1" : "0", rows});
        must(sqlca.commit());
    }
};
}

TEST_F(Prints, NameTheirDocumentAndShowItsColumns)
{
    // The titles must open the page, while the other two texts may stand anywhere. The period in
    // the second case stands for a money amount, of which the gift note must show none.
    const struct {
        QString window, titles, shown, hidden;
    } cases[] = {
        {"w_kh_wl_xsd", "商品销售送货单\n单号：XSD040210001|日期：2004年02月10日\n客户：李四\n",
         "金额|税率|税额\nA|可乐", "一库"},
        {"w_kh_wl_xzp", "商品销售赠品送货单\n单号：XZP040210001|", "赠品数|实送数\nA|", "."},
        {"w_kh_wl_xth", "商品退货收货单\n单号：XTH040210001|", "退货数|实退数|进仓价", "客户货号"},
        {"w_gys_wl_jhd", "和顺商品进货收货单\n单号：JHD040210001|日期：2004年02月10日\n供应商：清源\n", "|18.00",
         "\n折扣"},
    };
    for (const auto &c : cases) {
        const QString page = printed(written(c.window).uo_print_manager).join('\f');
        SCOPED_TRACE(page.toStdString());
        EXPECT_TRUE(page.startsWith(c.titles));
        EXPECT_TRUE(page.contains(c.shown));
        EXPECT_FALSE(page.contains(c.hidden));
        // Three title lines, the headings, three products and the totals make eight lines, hence
        // seven breaks. The empty last line must not be printed.
        EXPECT_EQ(page.count('\n'), 7) << "titles, headings, three lines, totals";
    }
    EXPECT_TRUE(printed(open("w_kh_wl_xod").uo_print_manager)[0].startsWith(
        "客户往来\n单号：XOD040210001|日期：2004年02月10日\n"));
}

TEST_F(Prints, OfAStoredDocumentShowItsDiscountsAndTheIncludedTax)
{
    // Product A gets a tax rate of 17 while B has none, so both cases appear in one document.
    run("update p_spxxb set slv = 17, dj = 10, pfj = 10 where spdm = 'A'");
    must(sqlca.commit());
    for (const QString name : {"w_kh_wl_xsd", "w_gys_wl_jhd"}) {
        const bool sale = name.startsWith("w_kh");
        const QString price = sale ? " price=" : " spjj=";
        Document &window = open(name);
        window.dw_main.setitem(1, 2, sale ? 21 : 11);
        // The amount follows shtotal, not sjsl: 10 * 12 - 3 = 117. The tax is contained in it: 117
        // * 17 / 117 = 17. For B it is 4 * 2.5 - 0.25 = 9.75, without tax.
        enter(window, "spdm=A ckcode=一库 sjsl=12 shtotal=10" + price + "12 zk=3");
        window.dw_detail.insertrow(0);
        enter(window, "spdm=B ckcode=一库 sjsl=4 shtotal=4" + price + "2.5 zk=0.25");
        click(window.uo_lock);

        // A second window reads the document by its number, so the page shows what was stored and
        // not what was typed.
        Document &again = open(name);
        again.wf_goto_no(window.i_s_no);
        const QStringList lines = printed(again.uo_print_manager).join('\n').split('\n');
        SCOPED_TRACE(lines.join('\n').toStdString());
        ASSERT_EQ(lines.size(), 7);
        EXPECT_TRUE(lines[4].endsWith("|12|10|12.00|3.00|117.00|17|17.00"));
        EXPECT_TRUE(lines[5].endsWith("|4|4|2.50|0.25|9.75|0.00"));
        EXPECT_EQ(lines[6], "合计：|16|14|3.25|126.75|17.00");
    }
}

TEST_F(Prints, UseTheFirmsOwnFormsIfItHasAny)
{
    auto &manager = written("w_kh_wl_xsd").uo_print_manager;
    manager.rightfootnote1 = "签收：";
    // Reads the output of the latest print, so it has to be called after printed().
    const auto paper = [&] { return Printout(manager.dw_output).layout().size(); };
    // Three products at two to a form: A and B on the first, C with the totals and the footnote on
    // the second.
    useforms(2);
    const QStringList forms = printed(manager);
    ASSERT_EQ(forms.size(), 2);
    EXPECT_EQ(paper(), QSizeF(241, 140));
    // The first four lines, titles and headings, are repeated on both forms.
    EXPECT_EQ(forms[0].section('\n', 0, 3), forms[1].section('\n', 0, 3));
    EXPECT_TRUE(forms[0].section('\n', -1).startsWith("B|"));
    EXPECT_TRUE(forms[1].section('\n', -2).startsWith("合计："));
    EXPECT_TRUE(forms[1].endsWith("\n签收："));

    // Three products fill the form exactly, so counting the empty fourth line would start a second
    // one.
    useforms(3);
    EXPECT_EQ(printed(manager).size(), 1) << "the empty line needs no form";
    useforms(0);
    printed(manager);
    EXPECT_EQ(paper(), QSizeF(297, 210));
}

TEST_F(Prints, ShowLongSizesInFull)
{
    // The sizes differ only in their last word, so a text cut off at the end would lose what tells
    // A from B and C.
    run("update p_spxxb set spmc = '304不锈钢法兰球阀 Q41F-16P 加厚重型带锁', spgg = 'DN50 PN16 304不锈钢 法兰式 ' || "
        "iif(spdm = 'A', '手动', '电动')");
    must(sqlca.commit());
    Document &window = written("w_kh_wl_xsd");
    // Tried on plain paper and on forms, with two line heights. Each time the three products have
    // to fit on the first page.
    for (const int rows : {0, 8})
        for (const int height : {5, 8}) {
            useforms(rows);
            window.uo_print_manager.detailheight = height;
            const QString page = printed(window.uo_print_manager)[0];
            EXPECT_FALSE(page.contains(u'…')) << page.toStdString();
            // Only A has this word. Found once and directly before the bar, it shows that the text
            // reaches its end in one piece.
            EXPECT_EQ(page.count("手动|"), 1);
        }
}

TEST_F(Prints, KeepTheirOrientationWithLongNames)
{
    // Paper 11 is expected to lie across, 210 by 148, and paper 9 to stand upright, 210 by 297.
    const struct {
        QString window;
        int paper;
        QSizeF sheet;
    } cases[] = {{"w_kh_wl_xsd", 11, {210, 148}}, {"w_gys_wl_jzp", 9, {210, 297}}};
    // Names of 60 characters ask for much wider columns than names of 2, yet the sheet must stay
    // the same.
    for (const int length : {2, 60}) {
        run("update p_spxxb set spmc = ?", {QString(length, u'茶')});
        must(sqlca.commit());
        for (const auto &c : cases) {
            auto &manager = written(c.window).uo_print_manager;
            page_setup setup;
            setup.paper = c.paper;
            setup.margins[2] = setup.margins[3] = int(5 * xunitspermm);
            // Stored under the id of this document's grid before printing, because printing picks
            // the setup up from there.
            ASSERT_TRUE(setup.save(manager.i_s_dw_id));
            printed(manager);
            EXPECT_EQ(Printout(manager.dw_output).layout().size(), c.sheet) << c.window.toStdString() << length;
        }
    }
}

TEST_F(Prints, OfAPaymentShowItsHeaderAroundTheLines)
{
    owe("XSD", 21, "100 30");
    Document &payment = open("w_kx_xsk");
    // Choosing one document of the customer brings in both: the second is listed with nothing
    // paid.
    payment.pfc_lookup({"khcode", "21", "XSD001"});
    idle();
    // The quotation marks must come out as typed, although they also delimit texts in the title
    // expressions.
    payment.dw_main.setitem(1, "remark", "\"尾款\"");
    payment.dw_detail.setitem(1, "bck", 60);
    EXPECT_EQ(printed(payment.uo_print_manager).join('\f'), R"(销售收款单
单    号：XSK040210001
单    位：李四|日期：2004年02月10日
单据号|单据金额|已收款|未收款|本次收款|折扣
XSD001|100.00|0.00|100.00|60.00|0.00
XSD002|30.00|0.00|30.00|0.00|0.00
合计：|60.00|0.00
备注："尾款"|制单：系统管理员)");
}

TEST_F(Prints, OfAPaymentShowAllDocumentsOfThePartnerJustTyped)
{
    owe("JHD", 11, "6 7 8 9");
    // Leaves one document with the first supplier and moves three to the second, so the page count
    // tells whose documents were printed.
    run("update p_sprkd set khcode = 12 where fplsh <> 'JHD001'");
    must(sqlca.commit());
    Document &payment = open("w_kx_jhk");
    type("g1\r");
    payment.dw_main.setcolumn("khcode");
    // The text is still in the edit field. Printing has to accept it first, or the page of the
    // former supplier would come out.
    type(payment.dw_main, "g2"); // without Enter
    payment.uo_print_manager.rowsofpage = 1;
    const Answers saved{1};
    click(payment.uo_print);
    // The last line of the message is the path of the PDF. If no message came, the path is empty
    // and opening fails.
    QFile pdf(saved.texts.value(0).section('\n', -1));
    ASSERT_TRUE(pdf.open(QIODevice::ReadOnly));
    // The line break keeps the page tree entry "/Type /Pages" from being counted.
    EXPECT_EQ(pdf.readAll().count("/Type /Page\n"), 3) << "a page for each document";
}

TEST_F(Prints, ShowNoDocumentThatAnotherDeskHasCorrected)
{
    const struct {
        QString change;
        bool shown, saved; // whether it is still shown, and still saved with the edits made here
    } cases[] = {
        {"update p_khxxb set khmc = '李四方'", true, true},
        {"update p_spxsdetail set costprice = 7", true, true}, // the first cost of its goods
        {"update p_spxs set stat = 100, payend = '1'", true, false},
        {"update p_spxsdetail set sjsl = 1, sltotal = 1 where detailid = 2", false, false},
        {"update p_spxs set khcode = 11", false, false},
        {"delete from p_spxsdetail", false, false},
        {"delete from p_spxs", false, false},
    };
    // Each change is tried on a saved document with further edits and on a completed one.
    for (const bool completed : {false, true})
        for (const auto &c : cases) {
            Document &window = written("w_kh_wl_xsd");
            click(window.uo_autocheck);
            click(completed ? window.uo_lock : window.uo_save);
            if (!completed)
                enter(window, "spdm=C ckcode=一库 sjsl=1"); // not saved yet
            // The changes name no document, so the tables may hold only this one; they are emptied
            // at the end of each round.
            run(c.change);
            must(sqlca.commit());
            for (u_tbbr *button : {&window.uo_print, &window.uo_preview}) {
                bool shown = false;
                // A preview opens a dialog, whereas printing reports a PDF in a message. Either
                // one counts as shown.
                const InDialogs user([&](Window &preview) { shown = true, closewindow(&preview); });
                QStringList told;
                setmessageboxhook([&](const MessageBoxCall &call) { return told.append(call.text), 1; });
                click(*button);
                setmessageboxhook(unexpectedbox);
                const bool refused = told.join("") == "单据状态已经改变，请重新打开本单据!";
                // Printing an uncompleted document saves it first and so meets the stricter
                // condition. The preview, and a completed document, are held to whether the stored
                // lines can still be shown.
                const bool saves = button == &window.uo_print && !completed;
                EXPECT_EQ(!refused && (shown || told.join("").contains(".pdf")), saves ? c.saved : c.shown)
                    << c.change.toStdString();
            }
            run("delete from p_spxs");
            run("delete from p_spxsdetail");
            must(sqlca.commit());
        }
}

TEST_F(Prints, OfThePickListHaveAPageForEachWarehouse)
{
    owe("XSD", 21, "1 1 1 1 1 1 1 1");
    run("update p_spxs set stat = 0, shsj = '2004-02-10'");
    // The second order draws on warehouse 2 and the other seven on warehouse 1, which makes two
    // pages.
    run("update p_spxsdetail set sltotal = 1, ckcode = case when fplsh = 'XSD002' then 2 else 1 end");
    must(sqlca.commit());
    auto &list = *static_cast<w_thd *>(opensheet("w_thd"));
    list.dw_main.setsort("fplsh a");
    list.dw_main.sort();
    for (int row = 1; row <= list.dw_main.rowcount(); row++)
        list.dw_main.setitem(row, "sel", 1);
    list.wf_makethd();
    const QStringList pages = printed(list.uo_print_manager);
    ASSERT_EQ(pages.size(), 2);
    // The heading names the eight selected orders on both warehouses' pages alike, although only
    // XSD002 has goods here. The eighth number wraps to an indented second line.
    EXPECT_EQ(pages[1].section('\n', 0, 3),
              "和顺提货单\n出货仓库：二库\n"
              "销售单号：XSD001,XSD002,XSD003,XSD004,XSD005,XSD006,XSD007\n          XSD008");
    EXPECT_EQ(pages[0].count("可乐"), 7);

    // Changed after the list was made, so the 9 can reach the page only if the quantities are read
    // again.
    run("update p_spxsdetail set sltotal = 9 where fplsh = 'XSD002'"); // another desk
    must(sqlca.commit());
    const InDialogs user([](Window &preview) { closewindow(&preview); });
    click(list.uo_preview);
    EXPECT_TRUE(printed(list.uo_print_manager)[1].contains("|9"));
}

TEST_F(Prints, KeepOnlyTheTitlesThatTheUserHasChanged)
{
    Document &window = written("w_gys_wl_jhd");
    // The first round cancels and must leave no file; the second confirms the same entries.
    for (const bool confirmed : {false, true}) {
        const InDialogs user([&](Window &dialog) {
            auto &titles = static_cast<w_dw_settitle &>(dialog);
            titles.dw_title.setitem(1, "f_right", Value());
            titles.dw_footer.moveto(3, 3);
            // No accepttext() follows, so the confirmation itself has to take in the text still
            // being edited.
            titles.dw_footer.edittext(R"("地址："+[地址])");
            titles.em_detailheight.settext("2");
            confirmed ? titles.cb_ok.clicked() : titles.cb_cancel.clicked();
        });
        window.dw_detail.of_settitle();
        EXPECT_EQ(fileexists("dwTitle.ini"), confirmed);
    }
    QString stored;
    readtext("dwTitle.ini", stored);
    // Just the three changed entries are stored. The quotation marks are written as $%, and the
    // height typed as 2 arrives as 4.
    EXPECT_EQ(stored.simplified(),
              "[w_gys_wl_jhdd_jhd_detail] RightTitle1= RightFootNote3=$%地址：$%+[地址] DetailHeight=4");

    // The main title was not changed and therefore not stored, so it must follow the new firm
    // name. The emptied right title takes the date away, and [地址] becomes the supplier's address.
    run("update p_dwxxb set dwmc = '别家'");
    gnv_logininf.of_refresh();
    const QString page = printed(written("w_gys_wl_jhd").uo_print_manager)[0];
    EXPECT_TRUE(page.startsWith("别家商品进货收货单\n单号：JHD040210001\n")) << page.toStdString();
    EXPECT_TRUE(page.endsWith("\n地址：河边1号"));
    // The stored titles belong to one kind of document; another kind keeps its date.
    EXPECT_TRUE(printed(written("w_gys_wl_jth").uo_print_manager)[0].contains("日期："));

    deletefile("dwTitle.ini");
    const Answers notsaved{2};
    // Closing the window must not write the deleted titles back.
    closewindow(&window);
    idle();
    EXPECT_FALSE(fileexists("dwTitle.ini")) << "after a reset";
}

TEST_F(Prints, LookTheSameInThePreviewAndOnPaper)
{
    Document &window = written("w_kh_wl_xsd");
    useforms(2);
    const QStringList forms = printed(window.uo_print_manager);
    const InDialogs user([&](Window &dialog) {
        auto &preview = static_cast<w_dw_preview &>(dialog);
        EXPECT_EQ(printed(preview.dw_1), forms);
        EXPECT_EQ(Printout(preview.dw_1).layout().size(), QSizeF(241, 140));
        EXPECT_EQ(preview.st_page.text(), "1 / 2");
        // More strokes than there are lines. Neither these nor the typed 9 may change a cell; the
        // 9 with Enter merely leads to the last page.
        for (int stroke = 0; stroke < 6; stroke++)
            press(preview.dw_1, down);
        type(preview.dw_1, "9\r");
        EXPECT_EQ(preview.st_page.text(), "2 / 2");
        EXPECT_EQ(printed(preview.dw_1), forms) << "keys reach no row";

        preview.cb_print.clicked();
    });
    const Answers told{1}; // the name of the PDF
    window.uo_preview.clicked();
    EXPECT_EQ(QDir(printfolder()).entryList(QDir::Files), QStringList{"销售开单-20040210-083000.pdf"});
}

TEST_F(Prints, KeepTheirPageSetup)
{
    // Serves two nested dialogs: cb_setup in the preview opens the page setup, which enters this
    // function again and ends in the part below. After that the preview must already show the new
    // sheet.
    const InDialogs user([&](Window &dialog) {
        if (auto *preview = qobject_cast<w_dw_preview *>(&dialog)) {
            preview->cb_setup.clicked();
            EXPECT_EQ(Printout(preview->dw_1).layout().size(), QSizeF(297, 420));
            preview->cb_exit.clicked();
            return;
        }
        auto &setup = static_cast<w_dw_pagesetup &>(dialog);
        setup.ddlb_paper.settext("A3");
        setup.ddlb_orientation.settext("纵向");
        setup.em_zoom.settext("80");
        // Of the 297 mm width a left margin of 290 leaves no room beside the right one of 10. The
        // dialog refuses it with a message and stays open for the second attempt.
        setup.em_left.settext("290");
        const Answers refused{1};
        setup.cb_ok.clicked();
        setup.em_left.settext("25");
        setup.cb_ok.clicked();
    });
    open("w_kh_wl_xsd").uo_preview.clicked();

    const auto layoutof = [](const QString &window) {
        auto &manager = open(window).uo_print_manager;
        printed(manager);
        const PageLayout layout = Printout(manager.dw_output).layout();
        return QString("%1 %2 %3 %4")
            .arg(layout.size().height())
            .arg(layout.scale, 0, 'f', 1)
            .arg(qRound(layout.margins.left()))
            .arg(qRound(layout.margins.right()));
    };
    // The setup applies to the sales note alone; the return note keeps its defaults.
    EXPECT_EQ(layoutof("w_kh_wl_xsd"), "420 0.8 25 10");
    EXPECT_EQ(layoutof("w_kh_wl_xth"), "210 1.0 10 10");
    useforms(8);
    // The form dictates its height of 140 in place of A3. Scale and left margin remain the user's,
    // and the right margin changes from 10 to the form's 14.
    EXPECT_EQ(layoutof("w_kh_wl_xsd"), "140 0.8 25 14") << "the margin that the user has not set";
}
