/*
 * Drives two document windows through a seeded random walk and, after each step, compares the
 * database with figures worked out separately from the completed documents. The walk acts on the
 * windows mostly as a user would, by clicks and typed text. Then expectstock() recomputes stock
 * and ledger in SQL, while expectcosts() carries its own moving average from step to step in
 * receipts, stocked and costed. That average is right only if expectcosts() runs after every step,
 * before a further receipt changes. The C++ choices share one generator, so adding or removing a
 * call of any() alters the rest of the walk.
 */
#include "business/w_wl.h"
#include "tests/business/trade.h"

#include <random>

// Two people at two windows, who write, complete, reopen and change documents of all
// kinds on several work dates, as chance will have it. Now and then the disk is full.
class Postings : public TradeTest, public testing::WithParamInterface<int>
{
protected:
    // The result runs from 0 to count - 1. A count of 0 would divide by zero, so callers pass at
    // least 1.
    int any(int count) { return int(chance() % unsigned(count)); }

    // --- what they do -----------------------------------------------------------------

    w_wl &another()
    {
        static const QString kinds[] = {"kh_wl_xsd",  "kh_wl_xzp",  "kh_wl_xth",  "kh_wl_xod",
                                        "gys_wl_jhd", "gys_wl_jzp", "gys_wl_jth", "gys_wl_jod"};
        // One of five days, 8 to 12 February 2004. The work date is global, so it changes for the
        // other open window too.
        gnv_logininf.of_setworkdate(QDate(2004, 2, 8 + any(5)));
        return static_cast<w_wl &>(open("w_" + kinds[any(8)]));
    }

    void enterline(w_wl &w)
    {
        if (w.of_islocked())
            return;
        // The party is typed once for a document, by the first character of a name: a customer's
        // for sales, a supplier's for receipts.
        if (w.dw_main.getitem(1, w.i_s_party).isnull()) {
            w.dw_main.setcolumn(w.i_s_party);
            type(w.dw_main, w.i_s_no_tablename == "p_spxs" ? "李\r" : "清\r");
        }
        // Typing goes to the last line. If that line already has a key it is in use, and Down
        // moves on to a new one.
        if (!w.dw_detail.getitem(w.dw_detail.rowcount(), w.i_s_line_key).isnull())
            press(w.dw_detail, down);
        w.dw_detail.setcolumn("p_spxxb_spdm");
        const QString number = QString::number(1 + any(30));
        // Each \r finishes a cell, so the pieces must keep the order in which the cursor passes
        // through the line. A bare \r passes a cell without typing anything.
        if (w.of_hasgoods())
            type(w.dw_detail,
                 QString("abc"[any(3)]) + '\r' + (any(2) ? "二\r" : "\r") + number + '\r' + QString::number(any(4)) +
                     '\r' + (any(3) ? number + '\r' : "\r"));
        else
            type(w.dw_detail, "期初\r" + number + '\t');
    }

    // A completion that fails leaves everything as it was, and can be repeated.
    void complete(w_wl &w)
    {
        if (any(3))
            click(w.uo_autocheck);
        click(w.uo_save); // takes the empty lines away
        if (any(2)) {
            static const QString steps[] = {"insert on p_kclog",      "update on p_spkcb", "update on p_spxs",
                                            "update on p_spxsdetail", "update on p_sprkd", "update on p_sprkddetail"};
            // The trigger fires for each row and aborts about every second time, so a completion
            // can break off after some of its statements have already gone through.
            run("create temp trigger full before " + steps[any(6)] +
                " when abs(random()) % 2 begin select raise(abort, 'disk full'); end");
            // Committed beforehand, so that the rollback of a failed completion does not remove
            // the trigger as well.
            sqlca.commit();
            const QString before = everything(w);
            click(w.uo_lock);
            // Two outcomes are allowed: the document is locked, or neither the tables nor the
            // window differ from before. Anything half done fails here.
            EXPECT_TRUE(w.of_islocked() || everything(w) == before);
            run("drop trigger full");
            sqlca.commit();
            while (Window *error = findwindow("w_dberror")) {
                closewindow(error);
                idle();
            }
        }
        // With the trigger gone, this is the repetition after a failure, or the first attempt if
        // no trigger was made.
        click(w.uo_lock);
    }

    static QString everything(const w_wl &w)
    {
        QString all;
        for (const QString table :
             {"p_spkcb", "p_kclog", "p_spxxb", "p_spxs", "p_spxsdetail", "p_sprkd", "p_sprkddetail"})
            all += rows("select * from " + table) + '\n';
        // The status of each cell belongs to the comparison: if a failed completion marked changed
        // cells as saved, the values would look right but the repetition would miss them.
        for (const u_dw *grid : {static_cast<const u_dw *>(&w.dw_main), static_cast<const u_dw *>(&w.dw_detail)})
            for (int row = 1; row <= grid->rowcount(); row++)
                for (int column = 1; column <= grid->definition().columncount(); column++)
                    all += grid->getitem(row, column).text() + '/' +
                        QString::number(grid->getitemstatus(row, column, Primary)) + ' ';
        return all;
    }

    // --- what it has to come to ---------------------------------------------------------

    static void expectstock()
    {
        // The view turns the lines of completed documents into signed movements: a receipt of 12
        // and a sale of 5 leave 12 - 5 = 7. Returns count the other way round, and the two opening
        // balance kinds move no goods. The day is kept because a document may be completed for a
        // date before existing ledger entries, whose later balances must then include it.
        run("create temp view if not exists moved as select d.ckcode, d.spcode, date(m.shsj) day,"
            " case saletype when 'XTH' then 1 else -1 end * d.shtotal quantity from p_spxs m"
            " join p_spxsdetail d on d.fplsh = m.fplsh where m.stat = 100 and saletype <> 'XOD' union all"
            " select d.ckcode, d.spcode, date(m.dhrq), case rkfplx when 'JTH' then -1 else 1 end * d.shtotal"
            " from p_sprkd m join p_sprkddetail d on d.fplsh = m.fplsh where m.stat = 100 and rkfplx <> 'JOD'");
        sqlca.commit();
        // Zeros are dropped on both sides, since goods that came and went may leave a stock row of
        // 0.
        EXPECT_EQ(rows("select ckcode, spcode, sltotal from p_spkcb where sltotal <> 0 order by 1, 2"),
                  rows("select ckcode, spcode, sum(quantity) from moved group by 1, 2 having sum(quantity) <> 0"
                       " order by 1, 2"));
        // The ledger, at the end of each day.
        EXPECT_EQ(rows("select * from (select ckcode, spcode, date(logtime), sltotal,"
                       " (select coalesce(sum(quantity), 0) from moved m where m.ckcode = l.ckcode"
                       " and m.spcode = l.spcode and m.day <= date(l.logtime)) due"
                       " from p_kclog l where id = (select max(id) from p_kclog k where k.ckcode = l.ckcode"
                       " and k.spcode = l.spcode and date(k.logtime) = date(l.logtime))) where sltotal <> due"),
                  "");
    }

    // Works receipts that were completed or taken back since the last call into the average.
    void expectcosts()
    {
        const QStringList now = rows("select fplsh from p_sprkd where stat = 100 and rkfplx = 'JHD'").split('\n');
        // A moving average: 10 pieces at 2 and a receipt of 5 at 5 give (20 + 25) / 15 = 3. Taking
        // the receipt back with sign -1 gives (45 - 25) / 10 = 2 again. If no stock remains, the
        // cost falls back to the product's number, which equals its price in the test data.
        const auto average = [&](const QString &number, int sign) {
            const QString lines = rows("select spcode, spjj, shtotal from p_sprkddetail where fplsh = ?", {number});
            for (const QString &line : lines.split('\n', Qt::SkipEmptyParts)) {
                const int product = line.section(' ', 0, 0).toInt();
                const Value price = line.section(' ', 1, 1), quantity = Value(line.section(' ', 2)) * sign;
                const Value total = stocked[product] + quantity;
                const Value cost =
                    total > 0 ? (costed[product] * stocked[product] + price * quantity) / total : product;
                // A result of zero or less is not taken over and the former cost stays, but the
                // quantity below still changes.
                if (cost > 0)
                    costed[product] = cost.number().rounded(4);
                stocked[product] = total;
            }
        };
        // Without completed receipts the list holds one empty number, for which no lines are
        // found.
        for (const QString &number : now)
            if (!receipts.contains(number))
                average(number, 1);
        for (const QString &number : std::as_const(receipts))
            if (!now.contains(number))
                average(number, -1);
        receipts = now;
        for (int product = 1; product <= 3; product++) {
            EXPECT_EQ(gnv_spec.of_getspprice(product), costed[product].number()) << "product " << product;
            Decimal stock;
            EXPECT_FALSE(sqlca.read("select sum(sltotal) from p_spkcb where spcode = ?", {product}, {&stock}));
            // Sales, returns and other documents move stock without passing through the average
            // above, so the real quantity over both warehouses is fetched for weighing the next
            // receipt.
            stocked[product] = stock;
        }
    }

    std::mt19937 chance{unsigned(GetParam())};
    QStringList receipts;
    // Index 0 is unused. The costs start at the prices of the three products.
    Value stocked[4] = {0, 0, 0, 0}, costed[4] = {0, 1, 2, 3}; // by product
};

TEST_P(Postings, AgreeWithTheCompletedDocuments)
{
    QStringList boxes;
    // Questions with three buttons get answer 1 or 2 at random and are never cancelled; other
    // boxes get 1. The texts are kept for the failure message.
    setmessageboxhook([&](const MessageBoxCall &call) {
        boxes.append(call.text);
        return call.buttons == YesNoCancel ? 1 + any(2) : 1;
    });
    w_wl *windows[] = {&another(), &another()};
    for (int step = 0; step < 80 && !HasFailure(); step++) {
        // A reference to the array element, so that a window opened in place of a closed one is
        // used in later steps.
        w_wl *&w = windows[any(2)];
        const int action = any(20);
        w->bringtotop();
        if (action == 0) {
            closewindow(w);
            idle();
            w = &another();
        } else if (action == 1) {
            click(w->uo_new);
        } else if (action == 2) {
            // A locked window that draws action 3 falls through to the next branch and goes to
            // another document instead.
            click(w->uo_delete_detail);
        } else if (action == 3 && !w->of_islocked()) {
            w->dw_main.setitem(1, w->i_s_main_date_fieldname, QDate(2004, 2, 8 + any(5)));
        } else if (action < 7) {
            const QStringList numbers =
                rows("select fplsh from " + w->i_s_no_tablename + " where " + w->i_s_where).split('\n');
            // An empty result still splits into one empty text, so any() gets at least 1 here.
            w->wf_goto_no(numbers[any(int(numbers.size()))]);
        } else if (action < 11) {
            w->of_reopen(w->of_linecol("shtotal"));
        } else {
            enterline(*w);
            if (action > 14)
                complete(*w);
        }
        SCOPED_TRACE(QString("step %1, action %2, %3: ")
                         .arg(step)
                         .arg(action)
                         .arg(w->i_s_no)
                         .append(boxes.join('|'))
                         .toStdString());
        boxes.clear();
        expectstock();
        expectcosts();
    }
    setmessageboxhook(unexpectedbox);
    // Guards against a walk that completes next to nothing and therefore agrees trivially.
    EXPECT_GT(rows("select id from p_kclog").count('\n'), 5);
}

// The end of the range is excluded: the seeds are 1, 2 and 3.
INSTANTIATE_TEST_SUITE_P(, Postings, testing::Range(1, 4));
