/*
 * Plays a random user for each seed and compares the program with a second, simple calculation.
 * After each step follow() finds the documents that were completed or reopened and posts them to
 * Books; expectbooks() then compares costs, and balances day by day. Opening a warehouse and
 * changing a price are not documents, so those steps tell Books themselves. follow() has to run
 * after every step: a document reopened, changed and completed again between two calls would keep
 * its number and go unnoticed.
 */
#include "business/w_wl.h"
#include "depot/w_sppd.h"
#include "masterfile/w_spxx.h"
#include "tests/depot/warehouses.h"

#include <random>

namespace
{
// Calculates stock and cost independently of the program, from each document that is completed or reopened.
class Books
{
public:
    struct line {
        QString kind; // of the document; 01 and 02 are the stock-takings
        int warehouse, product;
        QDate day;
        Decimal quantity; // that comes in, or that was counted
        Decimal other;    // the price of a receipt, the book quantity of a count
    };

    // A sign of -1 takes a reopened document back. A count turns into a difference against the
    // balance of its own day: 5 counted where the books say 7 is a change of -2.
    void post(const line &line, int sign = 1)
    {
        const std::pair place(line.warehouse, line.product);
        // A place without an opening gets an invalid QDate here, which sorts before every real
        // day, so nothing is held back. A document dated on the day of the opening still counts.
        const bool counted = line.kind.startsWith('0'), heldback = openings_[place] > line.day;
        const Decimal change = heldback ? 0 : line.quantity * sign - (counted ? balance(place, line.day) : 0);
        if (counted) {
            // The difference that the document shows must be the one that is posted. This also
            // holds for a count that is held back, which must show 0.
            EXPECT_EQ(line.quantity - line.other, change) << "gain or loss of product " << line.product;
        }
        if (heldback)
            return;
        if (line.kind == "JHD") {
            // The average needs the stock before this receipt, so it is calculated before the
            // movement is appended.
            average(line.product, change, line.other);
            purchased_[line.product] += change;
        }
        if (line.kind == "01")
            openings_[place] = line.day;
        movements_[place].append({line.day, change});
    }

    // The list price becomes the cost only while there are no net purchases to average, or no
    // stock in the two warehouses together.
    void reprice(int product, Decimal price)
    {
        prices_[product] = price;
        if (purchased_[product] == 0 || balance({1, product}) + balance({2, product}) <= 0)
            costs_[product] = price;
    }

    // Any movement counts here, even one of 0 or one that was taken back later.
    bool hasstock(int warehouse) const
    {
        return std::ranges::any_of(movements_, [&](const auto &each) { return each.first.first == warehouse; });
    }
    // Movements are summed by their day, not in the order of posting, so a late entry changes the
    // balances of the days after it. The lookup uses find() because [] would create the place, and
    // hasstock() would then see it.
    Decimal balance(std::pair<int, int> place, QDate day = QDate(9999, 1, 1)) const
    {
        Decimal sum;
        if (const auto found = movements_.find(place); found != movements_.end())
            for (const auto &[moved, quantity] : found->second)
                sum += moved <= day ? quantity : 0;
        return sum;
    }
    Decimal cost(int product) const { return costs_[product]; }

private:
    // Weighs the old stock with the receipt: 10 pieces at 10 and 5 at 16 give 180 / 15 = 12.
    // Negative stock can turn this below zero: -10 at 10 and 11 at 5 give -45, and then the price
    // of the receipt is taken. A result of 0 gives way to the list price.
    void average(int product, Decimal received, Decimal price)
    {
        const Decimal before = balance({1, product}) + balance({2, product}), after = before + received;
        // The condition excludes a remaining stock of 0, so the quotient exists whenever it is
        // read.
        const Decimal cost = after > 0 || (after < 0 && received < 0)
            ? quotient(costs_[product] * before + price * received, after)->rounded(4)
            : prices_[product];
        if (cost >= 0)
            costs_[product] = cost > 0 ? cost : prices_[product];
        else
            costs_[product] = received > 0 ? price : prices_[product];
    }

    std::map<std::pair<int, int>, QList<std::pair<QDate, Decimal>>> movements_; // by warehouse and product
    std::map<std::pair<int, int>, QDate> openings_;
    // Indexed by product number, so element 0 only fills the gap.
    Decimal costs_[4] = {0, 10, 20, 30}, prices_[4] = {0, 1, 2, 3};
    Decimal purchased_[4]; // what completed purchases have moved
};
}

// Writes, completes, reopens and changes documents of all kinds at random, in two windows and on several work dates.
// Now and then the disk is full.
class Postings : public DepotTest, public testing::WithParamInterface<int>
{
protected:
    // Gives 0 to count - 1. The plain remainder, unlike a distribution class, yields the same
    // numbers for a seed with every standard library.
    int any(int count) { return int(chance() % unsigned(count)); }
    // From the 8th to the 12th, so documents often fall before, on or after the day of a count.
    QDate anyday() { return QDate(2004, 2, 8 + any(5)); }

    // --- random steps -----------------------------------------------------------------

    Document &another()
    {
        // The kinds come in a fixed rotation rather than at random, so each gets its turn, and the
        // seed only moves the start.
        static const QString windows[] = {"kh_wl_xsd",  "gys_wl_jhd", "sppd_sy", "kh_wl_xzp",  "sppd_wsy",
                                          "gys_wl_jzp", "spdb",       "sy",      "gys_wl_jth", "kh_wl_xth",
                                          "gys_wl_jhd", "kh_wl_xod",  "sppd_sy", "gys_wl_jod"};
        gnv_logininf.of_setworkdate(anyday());
        return open("w_" + windows[turn++ % std::size(windows)]);
    }

    void setup(int warehouse)
    {
        // The products open with 0, 50 and 100 pieces. A warehouse that already has movements must
        // refuse to be opened, and Books then stays as it is.
        run("insert or replace into p_spqcb (synd, ckcode, spcode, qjxh, sltotal)"
            " select 2004, ?, spcode, 0, 50 * spcode - 50 from p_spxxb",
            {warehouse});
        must(sqlca.commit());
        const bool late = books.hasstock(warehouse);
        EXPECT_EQ(gnv_spec.of_init_depot(2004, warehouse), late ? "本仓库已经建帐" : "");
        for (int product = 1; product <= 3 && !late; product++)
            books.post({"建账", warehouse, product, QDate(2003, 12, 31), 50 * product - 50, 0});
    }

    void reprice()
    {
        const int product = 1 + any(3), price = 1 + any(30);
        auto &w = *static_cast<w_spxx *>(opensheet("w_spxx"));
        idle();
        // The row number is taken as the product number. Books hears of the price only after it
        // has been stored.
        w.dw_detail.setitem(product, "dj", price);
        EXPECT_EQ(w.pfc_full_update(), 1);
        closewindow(&w);
        idle();
        books.reprice(product, price);
    }

    void enterheader(Document &w)
    {
        if (const auto *trade = qobject_cast<w_wl *>(&w)) {
            w.dw_main.setcolumn(trade->i_s_party);
            type(w.dw_main, w.i_s_no_tablename == "p_spxs" ? "李\r" : "清\r");
            return;
        }
        // One draw decides both warehouses of a transfer, so they always differ.
        const bool second = any(2);
        w.dw_main.setcolumn(w.i_s_no_tablename == "p_spdb" ? "dcckcode" : "ckcode");
        type(w.dw_main, second ? "二\r" : "一\r");
        if (w.i_s_no_tablename == "p_spdb")
            type(w.dw_main, second ? "一\r" : "二\r");
    }

    void enterline(Document &w)
    {
        const auto *trade = qobject_cast<w_wl *>(&w);
        QString products = "ABC";
        // Depot documents refuse a product that occurs twice, so those already present are removed
        // from the choice; trade documents may repeat one.
        for (int row = 1; row <= w.dw_detail.rowcount() && !trade; row++) // each only once
            products.remove(w.dw_detail.getitem(row, "p_spxxb_spdm").text());
        if (products.isEmpty())
            return;
        const QString product = products[any(int(products.size()))];
        enterheader(w);
        // An empty last line is used before another is added.
        if (!w.dw_detail.getitem(w.dw_detail.rowcount(), w.i_s_line_key).isnull())
            w.dw_detail.insertrow(0);
        w.dw_detail.moveto(w.dw_detail.rowcount(), w.dw_detail.columnnumber("p_spxxb_spdm"));
        const QString number = QString::number(1 + any(30)), loose = QString::number(any(4));
        if (!trade) {
            // One time in five the quantity is left out, which leaves lines without one. Otherwise
            // there are -3 to 8 packages and 0 to 3 pieces, so losses occur too.
            type(w.dw_detail, product + '\r' + (any(5) ? QString::number(any(12) - 3) + '\r' + loose + '\t' : ""));
        } else if (trade->of_hasgoods()) {
            const QString warehouse = any(2) ? "二" : "";
            type(w.dw_detail, QStringList{product, warehouse, number, loose, any(3) ? number : "", ""}.join('\r'));
        } else {
            type(w.dw_detail, "期初\r" + number + '\t');
        }
    }

    // A completion that fails leaves everything as it was, and can be repeated. A stock-taking posts only the
    // differences that it has shown.
    void complete(Document &w)
    {
        if (any(5) && w.uo_autocheck.visible())
            click(w.uo_autocheck);
        click(w.uo_save); // removes the empty lines
        if (any(2)) {
            // This comes before the snapshot, since it changes what the window shows and would
            // otherwise look like a trace of the failed attempt.
            if (auto *count = qobject_cast<w_sppd *>(&w)) // otherwise it may be refused for showing old books
                count->wf_refresh_total(0);
            const QString steps[] = {"insert on p_kclog", "update on p_spkcb", "update on " + w.i_s_no_tablename,
                                     "update on " + w.i_s_no_tablename + "detail"};
            // The trigger fires only while the ledger has an odd number of rows. Depending on that
            // number the first posting fails, or a later one after others have gone through, or
            // none at all.
            run("create temp trigger full before " + steps[any(4)] +
                " when (select count(*) from p_kclog) % 2 begin select raise(abort, 'disk full'); end");
            must(sqlca.commit());
            const QString before = everything(w);
            click(w.uo_lock);
            // Either the completion went through in spite of the trigger, or tables and screen are
            // exactly as before.
            EXPECT_TRUE(w.of_islocked() || everything(w) == before);
            // The trigger has to go before the second click, which shows that the same window can
            // still complete its document.
            run("drop trigger full");
            must(sqlca.commit());
            while (Window *error = findwindow("w_dberror")) {
                closewindow(error);
                idle();
            }
        }
        // Taken right before the click. If the document completes, the differences must be the
        // ones just shown; if it is refused, the window may show new ones.
        const QString shown = gains(w);
        click(w.uo_lock);
        EXPECT_TRUE(!w.of_islocked() || gains(w) == shown) << shown.toStdString();
    }

    // 损溢数 as the user sees it. The empty line at the end shows none, and 完成 deletes it.
    static QString gains(const Document &w)
    {
        QStringList gains;
        // Documents without this column, or with it hidden, give an empty text, so the comparison
        // in complete() holds for them by itself.
        const GridObject *gain = w.dw_detail.definition().find(u"compute_1");
        for (int row = 1; gain && gain->is(Prop::Visible) && row <= w.dw_detail.rowcount(); row++)
            gains.append(w.dw_detail.displaytext(*gain, row));
        return gains.join(' ').trimmed();
    }

    // Includes the status of each cell, not just its value: a failed completion that marked cells
    // as saved would make the next save skip them.
    static QString everything(const Document &w)
    {
        QString all;
        for (const QString &table :
             QStringList{"p_spkcb", "p_kclog", "p_spxxb", w.i_s_no_tablename, w.i_s_no_tablename + "detail"})
            all += rows("select * from " + table) + '\n';
        for (const u_dw *grid : {static_cast<const u_dw *>(&w.dw_main), static_cast<const u_dw *>(&w.dw_detail)})
            for (int row = 1; row <= grid->rowcount(); row++)
                for (int column = 1; column <= grid->definition().columncount(); column++)
                    all += grid->getitem(row, column).text() + '/' +
                        QString::number(grid->getitemstatus(row, column, Primary)) + ' ';
        return all;
    }

    // --- expected results ---------------------------------------------------------------

    // Passes to `books` the documents that were completed or reopened since the last call.
    void follow()
    {
        std::map<QString, QList<Books::line>> now;
        // Brings every kind to the same columns, with the quantity signed as it moves the stock:
        // sales negative, returned sales positive. The join with 1 and -1 doubles each line of a
        // transfer, into the target and out of the source. Counts keep their quantity and bring
        // the book quantity along.
        const SqlError failed = sqlca.readrows(
            "select fplsh, saletype, ckcode, spcode, shsj, iif(saletype = 'XTH', 1, -1) * shtotal, 0, detailid"
            " from p_spxs join p_spxsdetail using (fplsh) where stat = 100 and spcode > 0 union all"
            " select fplsh, rkfplx, ckcode, spcode, dhrq, iif(rkfplx = 'JTH', -1, 1) * shtotal, spjj, detailid"
            " from p_sprkd join p_sprkddetail using (fplsh) where stat = 100 and spcode > 0 union all"
            " select fplsh, pdtype, ckcode, spcode, pdtime, pdtotal, zctotal, detailid"
            " from p_sppd join p_sppddetail using (fplsh) where stat = 100 and pdtotal is not null union all"
            " select fplsh, 'SYD', ckcode, spcode, djtime, sltotal, 0, detailid"
            " from p_profitloss join p_profitlossdetail using (fplsh) where stat = 100 union all"
            " select fplsh, 'DBD', iif(s > 0, drckcode, dcckcode), spcode, dbtime, s * shtotal, 0, detailid"
            " from p_spdb join p_spdbdetail using (fplsh), (select 1 s union select -1) where stat = 100 order by 8",
            {}, [&](const Value *v) {
                now[v[0].text()].append(
                    {v[1].text(), v[2].whole(), v[3].whole(), v[4].date(), v[5].number(), v[6].number()});
            });
        ASSERT_FALSE(failed) << failed.text.toStdString();
        // The first round posts documents that are completed now and were not before; the second,
        // with the lists swapped, takes back those that no longer are.
        for (const auto &[these, others, sign] : {std::tuple(&now, &completed, 1), {&completed, &now, -1}})
            for (const auto &[number, lines] : *these)
                for (const Books::line &line : others->contains(number) ? QList<Books::line>() : lines) {
                    books.post(line, sign);
                    seen.insert(sign > 0 ? line.kind : "reopened");
                }
        completed = now;
    }

    void expectbooks()
    {
        for (int product = 1; product <= 3; product++) {
            EXPECT_EQ(got(gnv_spec.of_getspprice(product)), books.cost(product)) << "product " << product;
            for (const int warehouse : {1, 2}) {
                SCOPED_TRACE(testing::Message() << "product " << product << " in " << warehouse);
                EXPECT_EQ(got(gnv_spec.of_getckkc(warehouse, product)), books.balance({warehouse, product}));
                // Begins one day before the earliest random date, so a posting that reaches back
                // too far shows up as well.
                for (QDate day(2004, 2, 7); day.day() <= 12; day = day.addDays(1))
                    EXPECT_EQ(got(gnv_spec.of_getckkc_rq(warehouse, product, day)),
                              books.balance({warehouse, product}, day));
            }
        }
    }

    std::mt19937 chance{unsigned(GetParam())};
    int turn = GetParam() * 5; // index of the next kind of document
    Books books;
    std::map<QString, QList<Books::line>> completed;
    QSet<QString> seen; // kinds posted so far
};

TEST_P(Postings, AgreeWithTheCompletedDocuments)
{
    QStringList boxes;
    // Questions with a third button are answered yes or no at random, but not cancelled; other
    // boxes get the first button. The texts are kept for the trace of a failure.
    setmessageboxhook([&](const MessageBoxCall &call) {
        boxes.append(call.text);
        return call.buttons == YesNoCancel ? 1 + any(2) : 1;
    });
    Document *windows[] = {&another(), &another()};
    setup(1 + any(2));
    const QSet<QString> kinds{"XSD", "JHD", "01", "02", "SYD", "DBD", "reopened"};
    // Runs at least 120 steps, then goes on to 500 if a kind has not been completed yet, and stops
    // at the first failure, since later steps would only repeat it.
    for (int step = 0; (step < 120 || (step < 500 && !seen.contains(kinds))) && !HasFailure(); step++) {
        Document *&w = windows[any(2)];
        const int action = any(25);
        w->bringtotop();
        if (action == 0) {
            setup(1 + any(2));
        } else if (action == 24) {
            reprice();
        } else if (action == 1) {
            click(w->uo_new);
        } else if (action == 2) {
            click(w->uo_delete_detail);
        } else if (action == 3 && !w->of_islocked() && w->dw_main.setcolumn(w->i_s_main_date_fieldname) == 1) {
            // Selects the old date, so that typing replaces it.
            press(w->dw_main, 'A', 2); // the cursor may have been there already
            type(w->dw_main, anyday().toString(Qt::ISODate) + '\r');
        } else if (action < 6) {
            // With no documents saved, split() still returns one empty text, so the list has an
            // element to draw.
            const QStringList numbers = rows("select fplsh from " + w->i_s_no_tablename).split('\n');
            w->wf_goto_no(numbers[any(int(numbers.size()))]);
        } else if (const auto *trade = qobject_cast<w_wl *>(w); trade && action < 13 && w->of_islocked()) {
            // Only trade documents are reopened here; a completed depot document is closed further
            // down and another kind takes its window.
            w->of_reopen(trade->of_linecol("shtotal"));
        } else if (action == 6 || w->of_islocked()) {
            closewindow(w);
            idle();
            w = &another();
        } else {
            enterline(*w);
            // Actions from 13 up complete the document after adding the line; those below leave it
            // open, so documents grow over several steps.
            if (action > 12)
                complete(*w);
        }
        SCOPED_TRACE(QString("step %1, action %2, %3: ")
                         .arg(step)
                         .arg(action)
                         .arg(w->i_s_no)
                         .append(boxes.join('|'))
                         .toStdString());
        boxes.clear();
        follow();
        expectbooks();
    }
    // The hook refers to local variables, so it has to be replaced before they go out of scope.
    setmessageboxhook(unexpectedbox);
    // Names the kinds that were not reached, as agreement without them would prove less than it
    // seems.
    EXPECT_EQ((kinds - seen).values(), QStringList()) << "never completed";
}

// The end of the range is excluded, so the seeds are 1 and 2.
INSTANTIATE_TEST_SUITE_P(, Postings, testing::Range(1, 3));
