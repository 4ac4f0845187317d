/*
 * Follows a sales document through its whole life: typed, saved, printed, completed, reopened and
 * deleted. Completing it posts its quantities to the stock with a negative sign, and reopening
 * posts the opposite. The tests look at three places that must agree, namely the window, the
 * stored lines and the stock. Failures come from the fault member of the test window, from
 * triggers, or from run() acting as another desk, and a second open window plays a colleague who
 * competes for the same number. Answers holds one reply per expected message box, with 1 for yes
 * or OK, 2 for no and 3 for cancel.
 */
#include "tests/templates/deliveries.h"

#include "templates/of_calc_line.h"
#include "templates/w_dw_preview.h"

#include <QScopedValueRollback>

using Document = DeliveriesTest;

// Each fault strikes at a different step. Whatever the step, the stored status, the shown one and
// the stock must all stay as they were.
TEST_F(Document, IsCompletedAsAWholeOrNotAtAll)
{
    const struct {
        QString fault, text, status, stock, shown;
    } cases[] = {
        {"check", "check", "0", "", "0"},
        {"date", "请指定单据日期!", "0", "", "0"},
        {"validate", "validate", "0", "", "0"},
        {"post", "post", "0", "", "0"},
        {"save", "", "0", "", "0"},
        {"completed elsewhere", "单据状态已经改变，请重新打开本单据!", "100", "", "0"},
        {"a line more elsewhere", "单据状态已经改变，请重新打开本单据!", "0", "", "0"},
        {"", "", "100", "1 -5, 2 -1", "100"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.fault.toStdString());
        Deliveries &w = *open();
        enter(w, "1 5, 0 0, 2 1");
        // Saved first, so that the document is stored with status 0 and a failure can be told from
        // a document that was never written.
        click(w.uo_save);
        w.fault = c.fault;
        if (c.fault == "date")
            w.dw_main.setitem(1, "shsj", Value());
        // Fires when the status becomes 100, so the save above passes and the failure comes from
        // the database during completion.
        if (c.fault == "save")
            run("create temp trigger full before update of stat on p_spxs when new.stat = 100"
                " begin select raise(abort, 'disk full'); end");
        if (c.fault == "completed elsewhere")
            run("update p_spxs set stat = 100 where fplsh = ?", {w.i_s_no});
        // Nothing in the header changes here, so comparing the status alone would not notice the
        // added line.
        if (c.fault == "a line more elsewhere")
            run("insert into p_spxsdetail (fplsh, detailid, spcode, sltotal) values (?, 9, 3, 7)", {w.i_s_no});
        // Committed, or the rollback of the failed completion would take the prepared fault away
        // with it.
        must(sqlca.commit());
        {
            const Answers told = c.text.isEmpty() ? Answers{} : Answers{1};
            click(w.uo_lock);
            EXPECT_EQ(told.texts.join(""), c.text);
        }
        // closewindow returns 1 when the error window was there to be closed, which is expected
        // for the database failure alone.
        EXPECT_EQ(closewindow(findwindow("w_dberror")) == 1, c.fault == "save");
        // The trigger belongs to the connection and would also stop the next case.
        run("drop trigger if exists full");
        must(sqlca.commit());
        EXPECT_EQ(rows("select stat from p_spxs where fplsh = ?", {w.i_s_no}), c.status);
        EXPECT_EQ(stock(), c.stock);
        EXPECT_EQ(rows(w.dw_main, "stat"), c.shown);
        EXPECT_EQ(w.uo_save.enabled(), c.shown == "0");
    }
}

TEST_F(Document, StoresOnlyLinesWithAProduct)
{
    // A line with neither product nor quantity is left out, and a quantity of 0 is stored as null.
    // A quantity without a product refuses the whole save, and the message counts the lines from
    // 1.
    const struct {
        QString lines, text, stored, shown;
    } cases[] = {
        {"1 5, 2 3", "", "1 5, 2 3", "1 5, 2 3"},
        {"0 0, 1 5, 0 0, 2 0, 0 0", "", "1 5, 2 null", "1 5, 2 null, null null"},
        {"1 5, 0 4", " 第 2 行没有指定商品!", "", "1 5, null 4"},
        {"0 4, 1 5", " 第 1 行没有指定商品!", "", "null 4, 1 5"},
        {"0 0", "", "", "null null"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.lines.toStdString());
        // stored() reads the lines of all documents, so those of the previous case have to go.
        run("delete from p_spxsdetail");
        must(sqlca.commit());
        Deliveries &w = *open();
        enter(w, c.lines);
        const Answers told = c.text.isEmpty() ? Answers{} : Answers{1};
        click(w.uo_save);
        EXPECT_EQ(told.texts.join(""), c.text);
        EXPECT_EQ(stored(), c.stored);
        EXPECT_EQ(entered(w), c.shown);
    }
}

TEST_F(Document, IsSavedWhenItsTableHasMoreDecimalPlaces)
{
    enter(*window, "1 5");
    click(window->uo_save);
    // Stands for a price with more places than the window expects. Saving a new quantity must
    // still find the row and must not write a rounded price over it.
    run("update p_spxsdetail set price = 1.2345");
    must(sqlca.commit());
    window->wf_goto_no(window->i_s_no);
    window->dw_detail.setitem(1, "sltotal", 6);
    click(window->uo_save);
    EXPECT_EQ(rows("select sltotal, price from p_spxsdetail"), "6 1.2345");
}

TEST_F(Document, TakesTheNextNumberWhenItsOwnIsTaken)
{
    // Both windows are open before either is saved, so both show XSD040210001. The second save
    // moves header and lines to the next number together, or the join would lose them.
    Deliveries &other = *open();
    enter(*window, "1 5");
    enter(other, "2 3");
    click(window->uo_save);
    click(other.uo_save);
    EXPECT_EQ(rows("select m.fplsh, spcode from p_spxs m join p_spxsdetail d on d.fplsh = m.fplsh order by 1"),
              "XSD040210001 1\nXSD040210002 2");
}

TEST_F(Document, TakesTheNextNumberWhileUntouched)
{
    Deliveries &typed = *open(), &other = *open();
    enter(typed, "1 5");
    enter(other, "2 3");
    click(other.uo_save);
    // The typed document keeps its number, though it is taken, until it is saved. The untouched
    // one changes at once, in the header, the line and i_s_no alike.
    for (Deliveries *each : {&typed, window})
        each->of_activated(); // after the save in another window
    EXPECT_EQ(rows(typed.dw_main, "fplsh"), "XSD040210001");
    EXPECT_EQ(rows(window->dw_main, "fplsh"), "XSD040210002");
    EXPECT_EQ(rows(window->dw_detail, "fplsh"), "XSD040210002");
    EXPECT_EQ(window->i_s_no, "XSD040210002");
    // Renumbering is not a change by the user and must not lead to a question on closing.
    EXPECT_FALSE(window->of_need_save());
    enter(*window, "3 1");
    click(window->uo_save);
    EXPECT_EQ(stored(), "2 3, 3 1");
}

// Otherwise another document could get the number that is on the paper.
TEST_F(Document, IsStoredBeforeItIsPrinted)
{
    Deliveries &other = *open();
    enter(*window, "1 5");
    enter(other, "2 3");
    {
        const InDialogs user([&](Window &dialog) {
            EXPECT_EQ(stored(), "") << "a preview stores nothing";
            static_cast<w_dw_preview &>(dialog).cb_print.clicked();
        });
        const Answers told{1, 1}; // where each print was saved
        click(other.uo_preview);
        // With this fault any save would be refused with the text "validate". That the text does
        // not appear proves that the second print saved nothing.
        other.fault = "validate";
        click(other.uo_print); // a second print stores nothing
        other.fault.clear();
        EXPECT_FALSE(told.texts.contains("validate"));
    }
    click(window->uo_save);
    EXPECT_EQ(rows("select m.fplsh, spcode from p_spxs m join p_spxsdetail d on d.fplsh = m.fplsh order by 1"),
              "XSD040210001 2\nXSD040210002 1");

    {
        // Saying no would drop the printed document, but as there is nowhere to go, it has to stay
        // in the table.
        const Answers nowhere{2, 1}; // 否, but there is no previous document
        click(other.uo_prior);
        EXPECT_EQ(rows("select count(*) from p_spxs"), "2");
    }
    // Cancel leaves both documents, and no removes the one that was stored merely for printing, so
    // the count is 3 - 1 = 2 and then 2 - 1 = 1.
    for (const int answer : {3, 2}) {
        const Answers dropped{answer}; // asked, since the user has not saved it
        click(other.uo_new);
        EXPECT_EQ(rows("select count(*) from p_spxs"), QString::number(answer - 1));
    }
    // Printing has to save first, so it is refused for the same reason as a save would be.
    other.dw_detail.setitem(1, "sltotal", 5); // without a product
    const Answers told{1};
    click(other.uo_print);
    EXPECT_EQ(told.texts.join(""), " 第 1 行没有指定商品!");
}

TEST_F(Document, ThatTookADroppedNumberIsNotDroppedItself)
{
    Deliveries &other = *open();
    enter(*window, "1 5");
    {
        const Answers dropped{1, 2}; // where the print was saved, and 否
        click(window->uo_print);
        click(window->uo_new);
    }
    enter(other, "2 3");
    click(other.uo_save);
    // The window once dropped a document with this very number. Now the number belongs to a
    // colleague's saved document, which leaving must not delete.
    window->wf_goto_no(other.i_s_no);
    click(window->uo_new); // asks nothing
    EXPECT_EQ(stored(), "2 3");
}

TEST_F(Document, ThatOthersHaveChangedStaysWithoutAMessage)
{
    Deliveries &other = *open();
    // After the colleague's save the stored document is no longer the printed one. Neither yes nor
    // no may then overwrite or delete it, and no refusal is shown, as nothing was typed here since
    // the print.
    for (const int answer : {1, 2}) {
        enter(*window, "1 5");
        const Answers asked{1, answer}; // where the print was saved, and whether to save
        click(window->uo_print);
        other.wf_goto_no(window->i_s_no);
        other.dw_detail.setitem(1, "sltotal", 6);
        click(other.uo_save);
        click(window->uo_new);
    }
    EXPECT_EQ(stored(), "1 6, 1 6");

    enter(*window, "1 5");
    // The replies are for the print, the question whether to save, and the refusal.
    const Answers asked{1, 1, 1}; // the document is gone, so the save is refused
    click(window->uo_print);
    run("delete from p_spxs");
    must(sqlca.commit());
    click(window->uo_new);
    EXPECT_EQ(asked.texts.last(), "单据状态已经改变，请重新打开本单据!");
}

TEST_F(Document, IsStoredAsLastPrinted)
{
    enter(*window, "1 5");
    for (const int quantity : {5, 6, 7}) {
        const Answers told{1}; // where the print was saved
        window->dw_detail.setitem(1, "sltotal", quantity);
        click(window->uo_print);
        EXPECT_EQ(stored(), QString("1 %1").arg(quantity));
        // From here on the document is the user's own and not just a trace of the print, so the
        // print of 7 updates it and leaving asks nothing.
        if (quantity == 6)
            click(window->uo_save);
    }
    click(window->uo_new); // asks nothing, since it was saved
}

// Somebody may hold the paper.
TEST_F(Document, StaysAsPrintedWhenItsCorrectionIsRefused)
{
    // The buttons are references into the fixture's window, so that stays open through all cases.
    // When validation or a missing product refuses the correction, the printed "1 5" must survive
    // the final no. It may be dropped if the correction could have been saved, was printed after
    // all, or was removed.
    const struct {
        u_tbbr &button;
        QString fault;
        int product; // on the added line
        QString then, stored;
    } cases[] = {
        {window->uo_print, "validate", 2, "", "1 5"},
        {window->uo_lock, "validate", 2, "", "1 5"}, // such as a credit limit
        {window->uo_save, "", 0, "", "1 5"},         // no product
        {window->uo_lock, "check", 2, "", ""},       // the correction could have been saved
        {window->uo_save, "validate", 2, "print", ""},
        {window->uo_save, "validate", 2, "remove", ""}, // the refused correction is gone
    };
    for (const auto &c : cases) {
        SCOPED_TRACE((c.button.text() + c.fault + c.then).toStdString());
        enter(*window, "1 5");
        // Where the print was saved, the refusal, where the next one was saved, and whether to save.
        const Answers asked = c.then == "print" ? Answers{1, 1, 1, 2} : Answers{1, 1, 2};
        click(window->uo_print);
        u_dw &lines = window->dw_detail;
        lines.setitem(lines.insertrow(0), "spcode", c.product);
        lines.setitem(2, "sltotal", 1);
        window->fault = c.fault;
        click(c.button);
        // The fault is lifted so that the second print and the way to a new document are not
        // refused as well.
        window->fault.clear();
        if (c.then == "print")
            click(window->uo_print);
        if (c.then == "remove")
            lines.deleterow(2);
        // The last reply is no, so what is stored afterwards shows whether the document was
        // dropped or kept.
        click(window->uo_new);
        EXPECT_EQ(stored(), c.stored);
        run("delete from p_spxsdetail");
        must(sqlca.commit());
    }
}

TEST_F(Document, IsReopenedWithTheOppositePosting)
{
    enter(*window, "1 5");
    click(window->uo_lock);
    EXPECT_EQ(stock(), "1 -5");

    // The failing cases come first, since each leaves the document completed for the next one. The
    // last adds 5 to the -5, so the stock row stays with 0.
    const struct {
        QString fault;
        int answer;
        QString last, stock, status;
    } cases[] = {
        {"", 2, "您确定要修改这张已经完成的单据的状态到未完成吗？", "1 -5", "100"},
        {"post", 1, "post", "1 -5", "100"},
        {"validate", 1, "validate", "1 -5", "100"},
        {"", 1, "成功取消完成状态，您可以开始修改这张单据了！", "1 0", "0"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.last.toStdString());
        window->fault = c.fault;
        // After a yes there is a second box with the outcome, either the refusal or the success.
        const Answers told = c.answer == 2 ? Answers{2} : Answers{1, 1};
        window->of_reopen("sltotal");
        EXPECT_EQ(told.texts.last(), c.last);
        EXPECT_EQ(stock(), c.stock);
        EXPECT_EQ(rows("select stat from p_spxs"), c.status);
        EXPECT_EQ(rows(window->dw_main, "stat"), c.status);
        EXPECT_EQ(entered(*window), "1 5");
        // Saving is possible again just when the status is back to 0.
        EXPECT_EQ(window->uo_save.enabled(), c.status == "0");
    }
}

// Otherwise goods that were booked yesterday would silently be missing from the stock.
TEST_F(Document, IsCompletedAgainBeforeTheUserLeavesItReopened)
{
    constexpr int yes = 1, no = 2, cancel = 3;
    const struct {
        QString button;
        int answer;
        QString edit, fault, stock; // edit: the quantity typed after the reopening, and whether it was saved
        bool leaves;
    } cases[] = {
        {"退出", yes, "", "", "1 -5", true},        {"退出", cancel, "", "", "1 0", false},
        {"新单", yes, "6 saved", "", "1 -6", true}, {"新单", yes, "6", "", "1 -6", true},
        {"新单", no, "6", "", "1 0", true},         {"上一张", yes, "", "check", "1 0", false},
    };
    enter(*window, "2 0");
    // Without it the button for the previous document would have nowhere to go.
    click(window->uo_save); // a previous document
    for (const auto &c : cases) {
        SCOPED_TRACE(&c - cases);
        // The stock adds up over all documents, so each case starts from none.
        run("delete from p_spkcb; delete from p_kclog");
        must(sqlca.commit());
        // Leaving may delete the window. The pointer then turns null, and the reference w must not
        // be used before it has been checked.
        const QPointer<Deliveries> opened = open();
        Deliveries &w = *opened;
        enter(w, "1 5");
        click(w.uo_lock);
        {
            const Answers told{1, 1};
            w.of_reopen("sltotal");
        }
        const QString number = w.i_s_no;
        if (!c.edit.isEmpty())
            w.dw_detail.setitem(1, "sltotal", c.edit.section(' ', 0, 0).toInt());
        if (c.edit.endsWith("saved"))
            click(w.uo_save);
        w.fault = c.fault;
        // When completing fails there is another box for the refusal, and the document stays on
        // display.
        const Answers asked = c.fault.isEmpty() ? Answers{c.answer} : Answers{c.answer, 1};
        const QHash<QString, u_tbb *> buttons{{"退出", &w.uo_exit}, {"新单", &w.uo_new}, {"上一张", &w.uo_prior}};
        click(*buttons[c.button]);
        EXPECT_TRUE(asked.texts.value(0).startsWith("单据 " + number + " 取消完成以后还没有重新完成"));
        EXPECT_EQ(!opened || w.i_s_no != number, c.leaves);
        // Yes books the quantity as last typed, saved or not: -5 + 5 - 6 = -6. After no or cancel
        // the reopened document leaves 0.
        EXPECT_EQ(stock(), c.stock);
        if (opened && c.leaves)
            click(w.uo_exit); // asks nothing more
    }
}

TEST_F(Document, SaysWhatHasNotHappenedYet)
{
    const QString undone = "单据还没有完成\n核对好了请按“自动核对”，再按“完成”";
    enter(*window, "1 5");
    // A document that was never saved is not reported as undone, since the question about saving
    // already mentions it, as the next box shows.
    EXPECT_EQ(window->of_undone(), "");
    {
        const Answers asked{3};
        click(window->uo_new);
        EXPECT_TRUE(asked.texts.value(0).startsWith("数据是否需要保存?\r\n\r\n保存以后，单据还没有完成。"));
    }
    click(window->uo_save);
    EXPECT_EQ(window->of_undone(), undone);
    click(window->uo_lock);
    EXPECT_EQ(window->of_undone(), "");
    const Answers told{1, 1};
    window->of_reopen("sltotal");
    EXPECT_EQ(window->of_undone(), undone);
}

TEST_F(Document, AsksOnceBeforeAnotherOneIsShown)
{
    enter(*window, "1 5");
    click(window->uo_save);
    click(window->uo_new);
    EXPECT_EQ(window->i_s_no, "XSD040210002");
    click(window->uo_prior); // nothing was typed
    EXPECT_EQ(entered(*window), "1 5");
    {
        const Answers told{1};
        click(window->uo_prior);
        EXPECT_EQ(told.texts.last(), "已经是第一张单据！");
    }

    window->dw_detail.setitem(1, "sltotal", 6);
    {
        // The replies are no to saving, OK to the message that this is the first document, and
        // cancel. The question comes back with the same text, so the first no has not thrown the
        // change away.
        const Answers asked{2, 1, 3};
        click(window->uo_prior); // there is no previous one, so the change is still there
        click(window->uo_new);
        EXPECT_EQ(asked.texts.first(), asked.texts.last());
        EXPECT_EQ(entered(*window), "1 6");
    }
    const Answers asked{2, 1};
    // True means that the document may be left. The unknown number that follows leaves the window
    // as it was, with the unsaved 6.
    EXPECT_TRUE(window->of_ask_save());
    window->wf_goto_no("XTH040210001");
    EXPECT_EQ(asked.texts.last(), "没有找到指定的单据!");
    EXPECT_EQ(entered(*window), "1 6");
    // Spaces, small letters and the full-width １ are all accepted in a typed number. The stored
    // quantity 5 appears, as the 6 was given up.
    window->wf_goto_no(" xsd04021000１ ");
    EXPECT_EQ(entered(*window), "1 5");
}

TEST_F(Document, IsLeftWithEnterWhenItCanNoLongerBeSaved)
{
    enter(*window, "1 5");
    click(window->uo_save);
    run("update p_spxsdetail set sltotal = 6");
    must(sqlca.commit());
    QStringList told;
    // Takes the default button of every box, like a user who keeps pressing Enter, and notes the
    // texts.
    setmessageboxhook([&told](const MessageBoxCall &enter) { return told.append(enter.text), enter.defaultbutton; });
    window->dw_detail.setitem(1, "sltotal", 7);
    click(window->uo_new);
    EXPECT_EQ(told.last(), "单据状态已经改变，请重新打开本单据!");
    EXPECT_EQ(entered(*window), "1 7");
    // The first attempt saved by default and was refused. The default must be different now, or
    // Enter would never get the user out.
    click(window->uo_new);
    EXPECT_EQ(window->i_s_no, "XSD040210002");

    click(window->uo_prior);
    // For a document that can be saved, Enter saves again, so the changed default does not outlast
    // the document it was meant for.
    window->dw_detail.setitem(1, "sltotal", 8);
    click(window->uo_new);
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(stored(), "1 8");
}

TEST_F(Document, IsNotReopenedOncePaidElsewhere)
{
    enter(*window, "1 5");
    click(window->uo_lock);
    run("insert into p_payment (fplsh, djtype, stat) values ('XSK', 'XSK', 0)");
    must(sqlca.commit());
    QStringList told;
    // The payment is entered after the first check has passed, so a check made before the question
    // is not enough. The hook refers to local variables and is therefore replaced before the test
    // ends.
    setmessageboxhook([&](const MessageBoxCall &call) {
        told.append(call.text);
        if (call.buttons == OKCancel) // while the question is open
            run("insert into p_paymentdetail (fplsh, detailid, ywfplsh) values ('XSK', 1, ?)", {window->i_s_no}),
                must(sqlca.commit());
        return 1;
    });
    window->of_reopen("sltotal");
    const QString paid = "本单据已经发生款项数据，所以不能再修改了！\r\n\r\n请先删除未完成的款项单或发票：";
    EXPECT_EQ(told.last(), paid + "XSK");
    // An invoice blocks the reopening just as a payment does, and the message names it.
    run("delete from p_paymentdetail");
    run("insert into p_fp (fplsh, stat) values ('FAP', 0)");
    run("insert into p_fpdetail (fplsh, detailid, djfplsh) values ('FAP', 1, ?)", {window->i_s_no});
    must(sqlca.commit());
    window->of_reopen("sltotal");
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(told.last(), paid + "FAP");
    EXPECT_EQ(stock(), "1 -5");
    EXPECT_EQ(rows("select stat from p_spxs"), "100");
}

TEST_F(Document, IsNotDeletedOnceCompletedElsewhere)
{
    enter(*window, "1 5");
    click(window->uo_save);
    // The status changes between the question and the deletion, so it has to be looked at again
    // after the user agrees.
    setmessageboxhook([](const MessageBoxCall &call) {
        if (call.buttons == OKCancel) // while the question is open
            run("update p_spxs set stat = 100"), sqlca.commit();
        return 1;
    });
    click(window->uo_delete_main);
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(stored(), "1 5");
    EXPECT_EQ(entered(*window), "1 5");

    run("update p_spxs set stat = 0");
    must(sqlca.commit());
    const Answers sure{1};
    click(window->uo_delete_main);
    EXPECT_TRUE(
        sure.texts.join("").endsWith("“XSD040210001”和它的 1 行明细都会删除。\r\n只删除一行，请按“删除商品”。"));
    EXPECT_EQ(rows("select fplsh from p_spxs") + stored(), "");
    // With the only document deleted, its number is free and is given to the new one.
    EXPECT_EQ(window->i_s_no, "XSD040210001"); // a new one
}

// No message box opens any more, and a missing answer does not mean yes.
TEST_F(Document, IsNeitherPostedTwiceNorDeletedWhileTheProgramEnds)
{
    enter(*window, "1 5");
    click(window->uo_save);
    // Sets the flag for this test and restores it on the way out, so that later tests get their
    // message boxes again.
    const QScopedValueRollback ending(Lifecycle::ending, true);
    click(window->uo_delete_main);
    EXPECT_EQ(stored(), "1 5");
    run("update p_spxs set stat = 100"); // by another desk
    must(sqlca.commit());
    // Another desk has completed the document, which is left without a message here. An empty
    // stock shows that it was not posted a second time.
    click(window->uo_lock);
    EXPECT_EQ(stock(), "");
}

// Checks the arithmetic of one line without any window. The quantity is packages times package
// size plus loose pieces, 2 * 12 + 3 = 27, and the amount is the charged quantity times the price
// less the discount. Which number gives way depends on the column that was edited last.
TEST(LineNumbers, DependOnOneAnother)
{
    const struct {
        // Line holds the values after the edit. Numbers given as text are decimals: 2.75 * 12.345
        // is rounded to 33.95, so an amount of 33.9 leaves a discount of 0.05. For packages "1.9"
        // counts as 1, hence 12 pieces.
        line_numbers line;
        // A new quantity clears the discount. The charged quantity follows the delivered one while
        // both are equal, 10 and 10 becoming 12 and 12. If they already differ, as 10 and 9, it
        // stays, and the amount remains 9 * 5 = 45.
        QString edited, expected; // quantity, discount, amount
    } cases[] = {
        {{.zjsl = 2, .sjsl = 3, .spbzs = 12, .price = 5}, "p_spxsdetail_zjsl", "27 0 135"},
        {{.zjsl = 1, .spbzs = 10}, "p_spxsdetail_zjsl", "10  "},
        {{.zjsl = 3, .price = 5}, "p_spxsdetail_zjsl", "3 0 15"}, // without a package size
        {{.zjsl = "1.9", .spbzs = 12, .price = 5}, "p_spxsdetail_zjsl", "12 0 60"},
        {{.sjsl = 10, .shtotal = 10, .price = 5, .zk = 8, .zhje = 50}, "p_spxsdetail_zk", "10 8 42"},
        {{.sjsl = 10, .shtotal = 10, .price = 5, .zk = 8, .zhje = 45}, "zhje", "10 5 45"},
        {{.sjsl = "2.75", .price = "12.345", .zhje = "33.9"}, "zhje", "2.75 0.05 33.9"},
        {{.sjsl = 10, .shtotal = 12, .price = 5, .zk = 5, .zhje = 45}, "p_spxsdetail_shtotal", "10 0 60"},
        {{.sjsl = 12, .sltotal = 10, .shtotal = 10, .price = 5, .zhje = 50}, "p_spxsdetail_sjsl", "12 0 60"},
        {{.sjsl = 12, .sltotal = 10, .shtotal = 9, .price = 5, .zhje = 45}, "p_spxsdetail_sjsl", "12  45"},
        {{.sjsl = 10, .price = 5, .zk = 5, .zhje = 45}, "p_spxsdetail_ckcode", "10 5 45"},
        {{.sjsl = 10, .zk = 5, .zhje = 45}, "p_spxsdetail_price", "10 0 0"}, // the price was deleted
        // Sold in packages of 24; today's packages hold 20.
        {{.zjsl = 3, .spbzs = 20, .sltotal = 72, .price = 5}, "p_spxsdetail_price", "72 0 360"},
        {{.zjsl = 3, .spbzs = 20, .sltotal = 72, .shtotal = 70, .price = 5}, "p_spxsdetail_shtotal", "72 0 350"},
        {{.zjsl = 2, .spbzs = 20, .sltotal = 72, .price = 5}, "p_spxsdetail_zjsl", "40 0 200"},
        {{.zjsl = 3, .spbzs = 20, .sltotal = 72, .price = 5}, "p_spxxb_spdm", "60 0 300"},
    };
    // In the last cases 72 pieces in 3 packages were sold at 24 each. Editing the price keeps 72,
    // as the size of 20 is today's and not that of the sale. Editing the packages or the product
    // counts anew, 2 * 20 = 40 and 3 * 20 = 60.
    for (const auto &c : cases) {
        const line_numbers line = of_calc_line(c.line, c.edited);
        // A missing number gives an empty text, so "12  45" with two spaces means that there is no
        // discount, which differs from a discount of 0.
        EXPECT_EQ(line.sltotal.text() + ' ' + line.zk.text() + ' ' + line.zhje.text(), c.expected);
    }
}
