/*
 * Tests several desks that work on one company at once, and windows whose records change after
 * they were read. The first test starts separate busydesk processes and compares the numbers they
 * report with the books. TwoDesks stays in this process and adds a second connection, `other`, so
 * that data can change while a window is open. WhatADocumentNames and WhatWasRead run their tables
 * of cases both on the server and on the file: they open a window, change the records behind it,
 * save, and compare the messages and the stored rows.
 */
#include "tests/network/network.h"

#include "business/w_thd.h"
#include "depot/depot.h"
#include "invoicing/invoicing.h"
#include "invoicing/w_fp_sel.h"
#include "masterfile/masterfile.h"
#include "masterfile/w_spxx.h"
#include "services/n_cst_network.h"
#include "tests/business/books.h"

class FourDesks : public NetworkTest
{
};

// A fifth desk is killed in the middle of its work.
TEST_F(FourDesks, KeepOneSetOfBooks)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    QProcess desks[5], &killed = desks[4];
    // Waits for a whole line, because output can arrive in pieces. It gives up when the desk has
    // ended or has sent nothing for two minutes, and then returns whatever is there, possibly
    // nothing.
    const auto line = [](QProcess &desk) {
        while (!desk.canReadLine() && desk.waitForReadyRead(120000)) { }
        return QString::fromUtf8(desk.readLine()).trimmed();
    };
    // `number` runs from 1 to 5. It names a settings folder for each desk, so that they share no
    // settings, and it seeds the desk's random numbers.
    for (int number = 0; QProcess & desk : desks) {
        QProcessEnvironment own = QProcessEnvironment::systemEnvironment();
        own.insert("XDG_CONFIG_HOME", folder.filePath(QString::number(++number)));
        desk.setProcessEnvironment(own);
        desk.setStandardErrorFile(folder.filePath("complaints"), QIODevice::Append);
        desk.start(gnv_app.is_apppath() + "/busydesk", {server.address.text(), QString::number(number), "5"});
    }
    // Every desk has to be waiting for its password before the first one gets it. Otherwise some
    // would work alone while others still start, and they would compete less.
    for (QProcess &desk : desks)
        ASSERT_EQ(line(desk), "ready");
    for (QProcess &desk : desks) {
        desk.write(server.address.password.toUtf8() + '\n');
        desk.waitForBytesWritten();
    }

    // Waiting for the first number means that the killed desk has completed a document and still
    // has nearly all of its five rounds before it.
    QStringList reported{line(killed)};
    killed.kill();
    for (QProcess &desk : desks) {
        desk.waitForFinished(-1);
        reported += QString::fromUtf8(desk.readAllStandardOutput()).split('\n');
        QString complaints;
        readtext(folder.filePath("complaints"), complaints);
        // Only the killed desk may end badly. busydesk ends through qFatal if a message appears
        // inside a transaction, so this also checks that no user's reading held up the other
        // desks.
        ASSERT_TRUE(&desk == &killed || (desk.exitStatus() == QProcess::NormalExit && desk.exitCode() == 0))
            << complaints.right(2000).toStdString();
    }
    // Splitting at the line ends leaves empty texts. removeDuplicates() returns how many entries
    // it took out, so 0 means that no number was reported twice.
    reported.removeAll("");
    EXPECT_EQ(reported.removeDuplicates(), 0);
    ASSERT_NO_FATAL_FAILURE(giveback());

    // Starts with the completed documents of all five tables and loses each one that a desk has
    // reported. A reported number that is not found here has been lost. One may be left over,
    // because a desk completes a document before it prints the number and can be killed in
    // between.
    QStringList unreported;
    for (const QString table : {"p_sprkd", "p_spxs", "p_sppd", "p_payment", "p_fp"}) {
        const QString numbers = rows("select fplsh from " + table + " where stat = 100");
        EXPECT_NE(numbers, "") << table.toStdString();
        unreported += numbers.split('\n');
    }
    for (const QString &number : reported)
        EXPECT_TRUE(unreported.removeOne(number)) << number.toStdString();
    EXPECT_LE(unreported.size(), 1) << "only the killed desk's last one";

    const Books books;
    books.expectstock();
    books.expectcosts(20);
    books.expectdebts();
    EXPECT_EQ(rows("select fplsh from debts where due < 0"), "") << "paid twice";
    // Compares each sale line with the sum of its invoice lines: invoices of 5 and 5 against a
    // shtotal of 5 would be listed.
    EXPECT_EQ(rows("select d.fplsh from p_spxsdetail d where d.shtotal < (select sum(i.sltotal) from p_fpdetail i"
                   " where i.djfplsh = d.fplsh and i.djdetailid = d.detailid)"),
              "")
        << "invoiced twice";
}

// The parameter is true for work on the server, false for work on the file.
class WhatADocumentNames : public NetworkTest, public testing::WithParamInterface<bool>
{
};

TEST_P(WhatADocumentNames, HasToBeThereWhenItIsStored)
{
    registerdepot();
    run("insert into p_yhxxb (yhcode, yhdm, yhmc) values (7, '07', '林芳'); update p_khxxb set handler = 0");
    owe("XSD", 21, "40");
    if (GetParam()) {
        ASSERT_NO_FATAL_FAILURE(lend());
    }
    const auto gone = [](const QString &name) { return name + "已经不存在，请重新选择!"; };
    const QString sale = "k1\r\r\r\r林\r", payment = "k1\r\r\r林\r", goods = "spdm=B shtotal=1";
    const struct {
        QString window, header, line; // as typed
        QString table, key, value;    // the record that is gone
        QString refusal, cell;
    } cases[] = {
        {"w_kx_xsk", payment, "bck=1", "t_dict", "val", "01", gone("该账户"), "zhcode"},
        {"w_kx_xsk", payment, "bck=1", "p_yhxxb", "yhcode", "7", gone("该职员"), "handler"},
        {"w_kh_wl_xsd", sale, goods, "p_yhxxb", "yhcode", "7", gone("该职员"), "p_spxs_handler"},
        {"w_kh_wl_xsd", sale, goods, "p_spxxb", "spcode", "2", gone("该商品"), "p_spxxb_spdm"},
        {"w_kh_wl_xod", "k1\r", "spdm=期初 price=5", "p_khxxb", "khcode", "21", "请指定客户!", "khcode"},
        {"w_gys_wl_jhd", "g1\r", goods, "p_khxxb", "khcode", "11", "请指定供货商!", "p_sprkd_khcode"},
        {"w_gys_wl_jhd", "g1\r", goods, "p_stock", "ckcode", "1", gone("该仓库"), "p_sprkddetail_ckcode"},
        {"w_spdb", "一\r二\r", goods, "p_stock", "ckcode", "1", gone("该仓库"), "dcckcode"},
        {"w_spdb", "一\r二\r", goods, "p_stock", "ckcode", "2", gone("该仓库"), "drckcode"},
    };
    // Each case fills in a document while everything that it names exists, takes one record away,
    // and tries to save and to complete. Then the record comes back, and the same document has to
    // go through, so a refusal must leave the window usable.
    for (const auto &c : cases) {
        SCOPED_TRACE((c.window + ' ' + c.cell).toStdString());
        // Changes the record's key to 99 instead of deleting it. Under the old key it is just as
        // absent, but the case can bring it back complete. %3 is the key to look for and %4 the
        // new one.
        const auto recode = [&](const QString &from, const QString &to) {
            save(QString("update %1 set %2 = '%4' where %2 = '%3'").arg(c.table, c.key, from, to));
        };
        Document &w = open(c.window);
        type(c.header);
        enter(w, c.line);
        recode(c.value, "99");
        {
            const Answers told{1, 1};
            click(w.uo_save);
            click(w.uo_lock);
            EXPECT_EQ(told.texts, QStringList(2, c.refusal));
        }
        EXPECT_EQ(rows("select fplsh from " + w.i_s_no_tablename + " where fplsh = ?", {w.i_s_no}), "");
        // After a refusal the cursor has to be in the cell that names the missing record. If the
        // focus is outside a grid, the name is empty and the comparison fails.
        const auto *focus = qobject_cast<u_dw *>(Lifecycle::controlof(QApplication::focusWidget()));
        EXPECT_EQ(focus ? focus->getcolumnname() : "", c.cell);
        if (c.cell == "zhcode") {
            EXPECT_EQ(rows(*w.dw_main.getchild(c.cell), "val"), "02\n99") << "what can be chosen instead";
        }

        recode("99", c.value);
        click(w.uo_lock);
        EXPECT_TRUE(w.of_islocked());
    }
}

INSTANTIATE_TEST_SUITE_P(, WhatADocumentNames, testing::Bool());

// `other` is a second desk, which changes the company while this one has a window open.
class TwoDesks : public NetworkTest
{
protected:
    // The file has to be lent first, because both connections need the server's address. `other`
    // has a connection of its own, so its changes can reach the windows only through the database.
    void SetUp() override
    {
        ASSERT_NO_FATAL_FAILURE(lend());
        ASSERT_EQ(n_cst_network::of_setup("client", server.address.text(), server.address.password), "");
        ASSERT_EQ(other.connect(server.address), 0);
    }
    // Commits at once, so that this desk can see the change and no lock remains. exec() converts
    // to true on a failure, so success is expected as false.
    void elsewhere(const QString &sql) { EXPECT_FALSE(other.exec(sql + "; commit")) << other.sqlerrtext.toStdString(); }

    Transaction other;
};

TEST_F(TwoDesks, SellToEachOthersCustomersWithinOneCreditLimit)
{
    Document &sale = open("w_kh_wl_xsd");
    elsewhere("insert into p_khxxb (khcode, khdm, khmc, khlx, alert_line, reject_line)"
              " values (22, 'K2', '王五', '02', 10, 100)");
    type(sale.dw_main, "k2\r");
    EXPECT_EQ(rows(sale.dw_main, "khcode"), "22");
    enter(sale, "spdm=A ckcode=一库 sjsl=20 shtotal=20 price=3");

    QStringList told;
    setmessageboxhook([&](const MessageBoxCall &box) {
        if (told.isEmpty()) // the warning is shown between the check of the limit and the write lock
            elsewhere(
                "insert into p_spxs (fplsh, saletype, khcode, stat) values ('XSD1', 'XSD', 22, 100);"
                "insert into p_spxsdetail (fplsh, detailid, spcode, shtotal, price) values ('XSD1', 1, 1, 1, 41)");
        return told.append(box.text.left(10)), 1;
    });
    click(sale.uo_lock);
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(told.join('|'), "请注意,该客户欠款已|客户欠款加上本单金额");
    EXPECT_EQ(rows("select fplsh from p_spxs"), "XSD1");

    // A list keeps its rows when there is no server to ask for new ones.
    ASSERT_EQ(server.stop(), "");
    // Typing another code makes the list ask the stopped server. That ends in a message, but the
    // rows read before have to stay, so customer 22 is still found.
    const Answers noserver{1};
    sale.dw_main.setcolumn("khcode");
    type(sale.dw_main, "k3\r");
    EXPECT_TRUE(noserver.texts.join("").startsWith("无法连接到服务器"));
    EXPECT_EQ(sale.dw_main.lookup("khcode", 22, "khmc").text(), "王五");
}

TEST_F(TwoDesks, PrintThePickListBeforeAnybodyHasSaved)
{
    auto &list = *static_cast<w_thd *>(opensheet("w_thd"));
    int shown = 0;
    const InDialogs user([&](Window &preview) { shown++, closewindow(&preview); });
    click(list.uo_preview);
    EXPECT_EQ(shown, 1);
}

// The document is already open when the prices change. Only lists that another desk has changed are read again.
TEST_F(TwoDesks, SellAtThePricesInForceWhenTheCustomerIsChosen)
{
    Document &sale = open("w_kh_wl_xsd");
    elsewhere("update p_spxxb set pfj = 8, spbzs = 10 where spcode = 1;"
              "insert into p_khxxb (khcode, khdm, khmc, khlx) values (22, 'K2', '王五', '02')");
    type(sale.dw_main, "k1\r");
    // Price and package size have changed since the window was opened, so 3 packages have to give
    // 3 * 10 = 30 pieces at 8.
    enter(sale, "spdm=A zjsl=3");
    EXPECT_EQ(rows(sale.dw_detail, "p_spxsdetail_sltotal p_spxsdetail_price"), "30 8");

    sale.dw_main.setcolumn("khcode");
    const qint64 before = ServerLink::roundtrips;
    type(sale.dw_main, "k2\r");
    EXPECT_LE(ServerLink::roundtrips - before, 6); // for the customer's prices and terms, and the company's version

    const auto rowsof = [](const GridCore *list) { return list->getrowidfromrow(1); }; // a new id when read again
    const GridCore *customers = sale.dw_main.getchild("khcode"), *products = sale.dw_detail.getchild("p_spxxb_spdm");
    // The first row's id shows whether a list was read again. The other desk changes only a
    // product, so the customers have to keep their id while the products get a new one.
    const qint64 samecustomers = rowsof(customers), formerproducts = rowsof(products);
    elsewhere("update p_spxxb set pfj = 9 where spcode = 2");
    sale.dw_main.setcolumn("khcode");
    type(sale.dw_main, "k1\r");
    EXPECT_EQ(rowsof(customers), samecustomers);
    EXPECT_NE(rowsof(products), formerproducts);
    sale.dw_detail.insertrow(0);
    enter(sale, "spdm=B");
    EXPECT_EQ(rows(sale.dw_detail, "p_spxsdetail_price"), "8\n9");
}

TEST_F(TwoDesks, AddGoodsToAStoredOrderAtTodaysPricesAndPackages)
{
    Document &sale = open("w_kh_wl_xsd");
    type(sale.dw_main, "k1\r");
    enter(sale, "spdm=A zjsl=1");
    click(sale.uo_save);
    const QString number = sale.i_s_no;
    click(sale.uo_new);
    elsewhere("update p_spxxb set pfj = 8, spbzs = 10 where spcode = 2");
    sale.wf_goto_no(number);
    sale.dw_detail.insertrow(0);
    enter(sale, "spdm=B zjsl=3");
    // The stored line keeps its 12 pieces at 1. Only the line added now uses the new package and
    // price: 3 * 10 = 30 at 8.
    EXPECT_EQ(rows(sale.dw_detail, "p_spxsdetail_sltotal p_spxsdetail_price"), "12 1\n30 8");

    click(sale.uo_save); // the window stays open until the customer calls again
    elsewhere("update p_spxxb set spbzs = 20 where spcode = 2;"
              "insert into p_khspxx (khcode, spcode, dj) values (21, 2, 7)");
    sale.dw_detail.insertrow(0);
    enter(sale, "spdm=B zjsl=3");
    // The package now holds 20 and the customer has a price of their own, so the new line gets 3 *
    // 20 = 60 pieces, and 7 goes before the general price of 8. The two earlier lines stay as they
    // were.
    EXPECT_EQ(rows(sale.dw_detail, "p_spxsdetail_sltotal p_spxsdetail_price"), "12 1\n30 8\n60 7");
}

TEST_F(TwoDesks, EnterTheFirstGoodsAsTheyAreAtThatMoment)
{
    registerdepot();
    const struct {
        QString window, shown, expected;
    } cases[] = {
        {"w_kh_wl_xsd", "p_spxsdetail_sltotal p_spxsdetail_price", "24 8"},
        {"w_gys_wl_jhd", "p_sprkddetail_sltotal p_sprkddetail_spjj", "27 9"},
        {"w_spdb", "p_spdbdetail_sltotal", "30"},
    };
    // `changed` is both the price and the package size, and grows with each case, so a value kept
    // from an earlier case would show: 3 * 8 = 24 at 8, then 3 * 9 = 27 at 9, then 3 * 10 = 30.
    // The change falls between the opening of the window and the first goods.
    for (int changed = 8; const auto &c : cases) {
        Document &w = open(c.window);
        elsewhere(QString("update p_spxxb set pfj = %1, dj = %1, spbzs = %1 where spcode = 1").arg(changed++));
        enter(w, "spdm=A zjsl=3");
        EXPECT_EQ(rows(w.dw_detail, c.shown), c.expected);
    }
}

// The server's clock was corrected while the desks' programs were running.
TEST_F(TwoDesks, CheckTheDateOfACountByTheServersCurrentTime)
{
    registerdepot();
    setclock({});
    const QDate day = today();
    const struct {
        QString window;
        int shown, counted; // days from today: by the program's clock, and in the document
        QString refusal;
    } cases[] = {
        {"w_sppd_wsy", 2, 2, "请输入正确的日期！"},
        {"w_sppd_sy", 2, 2, "请输入正确的日期！"},
        {"w_sppd_sy", -1, 0, ""},
        {"w_sppd_wsy", -1, 0, ""},
    };
    // With 2 and 2 the document agrees with the program's clock, but is two days ahead of the
    // server's, and is refused. With -1 and 0 it seems to be of tomorrow by the program's clock,
    // but is of today by the server's, and goes through. The program's own clock would give the
    // opposite result in both.
    for (const auto &c : cases) {
        SCOPED_TRACE(testing::Message() << c.window.toStdString() << ' ' << c.shown);
        Document &w = open(c.window);
        w.dw_main.setitem(1, "ckcode", 1);
        w.dw_main.setitem(1, "pdtime", day.addDays(c.counted));
        enter(w, c.window == "w_sppd_sy" ? "spdm=A sjsl=8" : "spdm=B sjsl=8");
        followclock(now().addDays(c.shown));
        const Answers told = c.refusal.isEmpty() ? Answers{} : Answers{1};
        click(w.uo_lock);
        EXPECT_EQ(told.texts.join(""), c.refusal);
    }
    followclock(now().addYears(3));
    EXPECT_EQ(gnv_spec.of_init_depot(day.year() + 3, 2), "请输入正确的日期！");
}

TEST_F(TwoDesks, NameTheGoodsToCountAgainAfterTheOtherDesksCount)
{
    registerdepot();
    setclock({});
    // Ten pieces come in on this day, and the other desk counts 7 on the day after. The sale below
    // is dated on this day again, before the count, so it would change the stock of 10 that the
    // count was compared with. The refusal has to name the product and its warehouse.
    const QDate day = today().addDays(-2);
    EXPECT_EQ(gnv_spec.of_addkc(1, 1, 10, day, "JHD"), "");
    must(sqlca.commit());
    elsewhere(QString("insert into p_sppd (fplsh, ckcode, pdtime, pdtype, stat) values ('P', 1, '%1', '02', 100);"
                      "insert into p_sppddetail (fplsh, detailid, spcode, pdtotal, zctotal) values ('P', 1, 1, 7, 10);"
                      "insert into p_kclog (ckcode, spcode, sltotal, logtime, remark) values (1, 1, 7, '%1', 'P')")
                  .arg(day.addDays(1).toString("yyyy-MM-dd 00:00:00")));
    Document &w = open("w_kh_wl_xsd");
    w.dw_main.setitem(1, "khcode", 21);
    w.dw_main.setitem(1, "shsj", day);
    enter(w, "spdm=A sjsl=3 shtotal=3");
    const Answers anew{1};
    click(w.uo_lock);
    EXPECT_EQ(anew.texts.join("").section("\r\n\r\n", 1, 1), "A 可乐（一库）");
}

// While one desk completes a document, the others wait to write.
TEST_F(TwoDesks, CompleteLongDocumentsInAsManyTripsAsShortOnes)
{
    registerdepot();
    registerinvoicing();
    // Adds the products 101 to 110, whose codes are their numbers, so that each of ten lines can
    // name a different product.
    elsewhere("insert into p_spxxb (spcode, spdm, spmc, spbzs, dj, pfj, useit) with recursive n(i) as"
              " (select 101 union all select i + 1 from n where i < 110)"
              " select i, cast(i as varchar(3)), '茶', 1, 2, 3, 1 from n");
    owe("XSD", 21, "5 5 5 5 5 5 5 5 5 5 5 5");
    const auto goods = [](const QString &cells) {
        return [cells](Document &w, int lines) {
            for (int line = 1; line <= lines; line++) {
                if (line > 1)
                    w.dw_detail.insertrow(0);
                enter(w, QString(cells).replace("N", QString::number(100 + line)));
            }
        };
    };
    const auto pay = [](Document &w, int lines) {
        for (int line = 1; line <= lines; line++)
            w.dw_detail.setitem(line, "bck", 5);
    };
    // `picking` has to exist before the click, because the dialog opens during it and is filled in
    // and confirmed by the hook.
    const auto invoice = [](Document &w, int lines) {
        const InDialogs picking([&](Window &dialog) {
            auto &picker = static_cast<w_fp_sel &>(dialog);
            for (int line = 1; line <= lines; line++)
                picker.dw_list.setitem(line, "bckp", 1);
            click(picker.cb_ok);
        });
        click(w.uo_add);
    };
    const struct {
        QString window, header;
        std::function<void(Document &w, int lines)> fill;
    } cases[] = {
        {"w_sppd_wsy", "ckcode=1", goods("spdm=N sjsl=9")},
        {"w_sppd_sy", "ckcode=1", goods("spdm=N sjsl=9")},
        {"w_sy", "ckcode=1", goods("spdm=N sjsl=-1")},
        {"w_spdb", "dcckcode=1 drckcode=2", goods("spdm=N sjsl=1 shtotal=1")},
        {"w_gys_wl_jhd", "khcode=11", goods("spdm=N sjsl=1 shtotal=1")},
        {"w_gys_wl_jhd", "khcode=11", goods("spdm=A sjsl=1 shtotal=1")},
        {"w_kh_wl_xsd", "khcode=21", goods("spdm=N sjsl=1 shtotal=1")},
        {"w_fp_xsd", "khcode=21", invoice},
        {"w_kx_xsk", "khcode=21", pay},
    };
    for (const auto &c : cases) {
        QList<qint64> trips;
        // Window and header are the same for both lengths, so trips made for each line would show
        // as a difference. Counting starts after the lines are filled in, so only the completion
        // is measured.
        for (const int lines : {2, 10}) {
            Document &w = open(c.window);
            for (const QString &cell : c.header.split(' '))
                w.dw_main.setitem(1, w.dw_main.of_getcolnamebyfieldname(cell.section('=', 0, 0)),
                                  cell.section('=', 1).toInt());
            idle();
            c.fill(w, lines);
            const qint64 before = ServerLink::roundtrips;
            click(w.uo_lock);
            trips.append(ServerLink::roundtrips - before);
            EXPECT_TRUE(w.of_islocked());
        }
        EXPECT_EQ(trips[0], trips[1]) << c.window.toStdString();
    }
}

TEST_F(TwoDesks, KeepTheCostThatAPurchaseFormsWhileItsProductIsSaved)
{
    registermasterfile();
    elsewhere("insert into t_dict (dictid, val) values ('SPDL', '01'); update p_spxxb set spdl = '01', pfj = 10");
    auto &window = *static_cast<w_spxx *>(opensheet("w_spxx"));
    idle();
    window.dw_detail.setitem(1, "dj", 6);
    // Does not go through elsewhere(), which would commit. The transaction stays open, so that the
    // window's save meets a purchase that is still being written.
    ASSERT_FALSE(other.exec("insert into p_spkcb values (1, 1, 5); update p_spxxb set cbj = 4 where spcode = 1;"
                            "insert into p_kclog (ckcode, spcode, sltotal, logtime, cb, remark)"
                            " values (1, 1, 5, '2004-02-10', 4, 'JHD')"));
    // The save has to wait for the other transaction, and both belong to this thread, so the
    // commit can only come from the hook that is called during the wait. exchange() lets the first
    // call alone commit.
    LongWait::hook = [this, waits = true](LongWait::Length, const QString &) mutable {
        if (std::exchange(waits, false))
            must(other.commit());
    };
    EXPECT_EQ(window.pfc_full_update(), 1);
    LongWait::hook = [](LongWait::Length, const QString &) {};
    // The price of 6 comes from the window and the cost of 4 from the other desk. Writing back a
    // cost read before the purchase would undo it.
    EXPECT_EQ(rows("select dj, cbj from p_spxxb where spcode = 1"), "6 4");
}

// A window reads records, then something else changes them, and then the window saves.
class WhatWasRead : public NetworkTest, public testing::WithParamInterface<bool>
{
protected:
    void SetUp() override
    {
        registermasterfile();
        registerdepot();
        if (GetParam()) {
            ASSERT_NO_FATAL_FAILURE(lend());
        }
    }

    // Some of these values have a form that no grid writes.
    static void restock()
    {
        for (const QString table : {"p_spxxb", "p_khxxb", "p_khspxx", "p_cx_kh", "p_cx_kh_detail", "p_spkcb", "p_spqcb",
                                    "p_paymentother", "p_yhxxb", "p_user_privilege", "t_dict", "p_fpdetail"})
            run("delete from " + table);
        // The cases rely on these details: product 1 has 24 pieces to a package, 王 has code 11 and
        // grant 01, 李 has code 12 and grant 02, and the lines of promotion 51 differ only in
        // number and product.
        save("insert into t_dict (dictid, val, display) values ('SPDL', '01', '饮料'), ('YHBM', '01', '销售部'),"
             " ('SFKFS', '01', '现金'), ('ZCXM', '01', '房租');"
             "insert into p_spxxb (spcode, spdm, spmc, spbzs, dj, cbj, spdl, useit) values"
             " (1, 'A', '可乐', 24, 1.23456, 1, '01', 1), (2, 'B', '雪碧', 1, 2, 2, '01', 1),"
             " (3, 'C', '果汁', 1, 3, 3, '01', 1);"
             "insert into p_yhxxb (yhcode, yhdm, yhmc, yhbm) values (41, '11', '王', '01'), (42, '12', '李', '01');"
             "insert into p_user_privilege (yhdm, itemid) values ('11', '01'), ('12', '02');"
             "insert into p_khxxb (khcode, khdm, khmc, khlx, khdz, handler) values (21, 'K1', '李四', '02', '', 41),"
             " (22, 'K2', '王五', '02', '', 0), (11, 'G1', '茶厂', '01', '', 41);"
             "insert into p_khspxx (khcode, spcode, dj) values (21, 1, 5);"
             "insert into p_cx_kh (fplsh, khcode, beginrq) values (51, 21, '2004-02-01');"
             "insert into p_cx_kh_detail (fplsh, detailid, spcode, cxj) values (51, 1, 1, 9), (51, 2, 2, 9), (51, 3, "
             "3, 9);"
             "insert into p_paymentother (id, djtype, djtime, je, pjh) values (1, 'FK', '2004-02-03', 100.1, '')");
    }

    // Selects an item in the window's tree by the codes on the way to it, such as "01/11".
    static void choose(const Window &window, const QString &path)
    {
        // Goes down one level for each code, and expands the selected item before it looks for the
        // next code below it. An empty path selects nothing, and trees with checkboxes are left
        // alone.
        for (Control *control : window.controls())
            if (auto *tree = qobject_cast<u_tv_db *>(control); tree && !tree->checkboxes())
                for (const QString &code : path.split('/', Qt::SkipEmptyParts)) {
                    tree->selectitem(tree->of_getitem_by_data(code));
                    tree->expanditem(tree->of_currentitemhandle());
                }
    }

    // Takes steps in the window's grids: "main" or "detail" chooses a grid, a number a row, "+" adds
    // a row, "-" deletes it, "je=5" types 5 into the column whose name ends in "je", "spcode:2" sets
    // a value without typing.
    static void edit(const Window &window, const QString &steps)
    {
        // The steps have to begin with "main" or "detail", because the others work on the grid
        // chosen last.
        u_dw *grid = nullptr;
        for (const QString &step : steps.split(' ')) {
            const qsizetype sign = std::max(step.indexOf('='), step.indexOf(':'));
            if (step == "main" || step == "detail") {
                for (Control *control : window.controls())
                    if (control->classname() == "dw_" + step)
                        grid = static_cast<u_dw *>(control);
            } else if (step == "+") {
                grid->scrolltorow(grid->insertrow(0));
            } else if (step == "-") {
                grid->deleterow(grid->getrow());
            } else if (sign < 0) {
                grid->scrolltorow(step.toInt());
            } else {
                // Searches from the last column back, and compares only what follows the last
                // underscore in the name, so "je" would match both je and p_paymentother_je. The
                // grid has to have such a column, because only a match ends the search.
                int column = grid->definition().columncount();
                while (grid->definition().column(column).name.section('_', -1) != step.left(sign))
                    column--;
                // A colon stores the value directly, as handler:42 does with a code. An equals
                // sign goes through the edit field as a user's typing does, and the grid has to
                // accept the text.
                if (step[sign] == ':') {
                    grid->setitem(grid->getrow(), column, step.mid(sign + 1));
                } else {
                    grid->setcolumn(column);
                    grid->edittext(step.mid(sign + 1));
                    EXPECT_EQ(grid->accepttext(), 1);
                }
            }
        }
    }
};

TEST_P(WhatWasRead, IsSavedOnlyIfItStillHolds)
{
    const QString changed = "这条记录已经在别处被修改或删除", gone = "已经不存在";
    const QString money = "select je, pjh from p_paymentother order by id",
                  prices = "select detailid, spcode, cxj from p_cx_kh_detail order by 1",
                  opening = "select zjsl, sjsl, sltotal, qcjg from p_spqcb where ckcode = 1 and spcode = 1",
                  cost = "select dj, cbj from p_spxxb where spcode = 1",
                  codes = "select spdm from p_spxxb order by spcode",
                  grants = "select yhdm, itemid from p_user_privilege order by 1, 2",
                  customers = "select khmc, handler from p_khxxb where khcode = 21";
    const QString renumbered = "delete from p_cx_kh_detail where detailid = 1;"
                               "update p_cx_kh_detail set detailid = 1 where detailid = 2;"
                               "update p_cx_kh_detail set detailid = 2 where detailid = 3",
                  counted = "update p_spqcb set zjsl = 10, sltotal = 240",
                  stocked = "insert into p_spkcb (ckcode, spcode, sltotal) values (1, 1, 5);"
                            "insert into p_kclog (ckcode, spcode, sltotal, logtime, cb, remark)"
                            " values (1, 1, 5, '2004-02-10', 4, 'JHD')",
                  recoded = "update p_yhxxb set yhdm = '14' where yhcode = 41;"
                            "update p_user_privilege set yhdm = '14' where yhdm = '11'",
                  replaced = recoded +
        ";update p_yhxxb set yhdm = '11' where yhcode = 42; update p_user_privilege set yhdm = '11' where yhdm = '12'";
    // In the first cases je=7 is refused once je has become 8, but a change of pjh does not matter
    // and is kept, which leaves "7 x". Deleting a record that has already gone succeeds. In
    // w_ckspqc, sjsl=240 is refused although it makes the same total as `counted`, because the
    // packages have changed. In w_spxx a new dj also becomes the cost, "6 6", unless there is
    // stock with a cost and a log entry, whose cost then stays: "6 4".
    const struct {
        QString window, item, steps, meanwhile, refusal, select, stored;
        bool forward = false; // the window comes to the front before the save
    } cases[] = {
        {"w_kx_other_fk", "", "main 1 je=7", "update p_paymentother set je = 8", changed, money, "8 "},
        {"w_kx_other_fk", "", "main 1 -", "update p_paymentother set je = 8", changed, money, "8 "},
        {"w_kx_other_fk", "", "main 1 je=7", "delete from p_paymentother", changed, money, ""},
        {"w_kx_other_fk", "", "main 1 -", "delete from p_paymentother", "", money, ""},
        {"w_kx_other_fk", "", "main 1 je=7", "update p_paymentother set pjh = 'x'", "", money, "7 x"},
        {"w_kx_other_fk", "", "main 1 je=7 pjh=y djtime=2004-02-04", "", "", money, "7 y"},
        {"w_kx_other_fk", "", "main 1 -", "", "", money, ""},
        {"w_kx_other_fk", "", "main 1 zhcode:01", "delete from t_dict", "该账户" + gone, money, "100.1 "},
        {"w_kx_other_fk", "", "main 1 kxxm:01", "delete from t_dict", "该支出项目" + gone, money, "100.1 "},
        {"w_kx_other_fk", "", "main 1 handler=李", "delete from p_yhxxb", "该职员" + gone, money, "100.1 "},
        {"w_kx_other_fk", "", "main + khcode=K1 je=5", "delete from p_khxxb", "该往来单位" + gone, money, "100.1 "},

        {"w_cx_kh", "21", "detail 2 cxj=25", renumbered, changed, prices, "1 2 9, 2 3 9"},
        {"w_cx_kh", "21", "detail 3 -", renumbered, changed, prices, "1 2 9, 2 3 9"},
        {"w_cx_kh", "21", "detail 3 -", "delete from p_cx_kh_detail where spcode = 3", "", prices, "1 1 9, 2 2 9"},
        {"w_cx_kh", "21", "detail 1 - 1 spdm=A 2 cxj=4", "", "", prices, "1 1 9, 2 3 4"},
        {"w_cx_kh", "21", "detail + spdm=A", "delete from p_cx_kh; delete from p_cx_kh_detail", "该促销单" + gone,
         prices, ""},
        {"w_cx_kh", "21", "detail 1 spdm=B", "delete from p_spxxb where spcode = 2", "该商品" + gone, prices,
         "1 1 9, 2 2 9, 3 3 9"},
        {"w_cx_kh", "21", "main +", "delete from p_khxxb", "该客户" + gone, "select fplsh from p_cx_kh", "51", true},
        {"w_cx_kh", "21", "main -", renumbered, "", prices, ""},

        {"w_ckspqc", "1/01", "detail sjsl=5", counted, changed, opening, "10 0 240 1.2346"},
        {"w_ckspqc", "1/01", "detail sjsl=240", counted, changed, opening, "10 0 240 1.2346"},
        {"w_ckspqc", "1/01", "detail qcjg=2", counted, "", opening, "10 0 240 2"},
        {"w_ckspqc", "1/01", "detail sjsl=5", stocked, "本仓库已经建帐", opening, "0 0 0 1.2346"},

        {"w_spxx", "01", "detail dj=6", stocked + ";update p_spxxb set cbj = 4", "", cost, "6 4"},
        {"w_spxx", "01", "detail dj=6", "update p_spxxb set cbj = 4", "", cost, "6 6"}, // with none in stock
        {"w_spxx", "01", "detail dj=6", stocked + ";update p_spxxb set cbj = null", "", cost, "6 6"},
        {"w_spxx", "01", "detail dj=6", stocked + ";update p_spxxb set cbj = 4; delete from p_kclog", "", cost, "6 6"},
        {"w_spxx", "01", "detail spmc=茶", "update p_spxxb set pycode = 'kl'", "",
         "select pycode from p_spxxb where spcode = 1", "c"},
        {"w_spxx", "01", "detail + spdm=D spmc=茶", "delete from t_dict", "该类别" + gone,
         "select count(*) from p_spxxb", "3", true},
        {"w_spxx", "01", "detail 1 -", "insert into p_fpdetail (fplsh, detailid, spcode) values ('1', 1, 1)",
         "该商品已经有单据", "select count(*) from p_spxxb", "3"},

        {"w_spxx", "01", "detail 1 spdm=b 2 spdm=C 3 spdm=D", "", "", codes, "b, C, D"},
        {"w_spxx", "01", "detail 1 spdm=B 2 spdm=A", "update p_spxxb set spdm = 'X' where spcode = 2", changed, codes,
         "A, X, C"},
        {"w_spxx", "01", "detail 1 spdm=B dj=6 2 spdm=A", "update p_spxxb set dj = 6 where spcode = 1", "", codes,
         "B, A, C"},

        {"w_khxx", "", "main 1 khdm=K2 2 khdm=K1", "", "", "select khdm from p_khxxb where khcode > 20 order by khcode",
         "K2, K1"},
        {"w_khxx", "", "detail + spcode:2", "delete from p_khxxb", "该客户" + gone, "select spcode from p_khspxx", "1"},
        {"w_khxx", "", "detail + spcode:2", "delete from p_spxxb", "该商品" + gone, "select spcode from p_khspxx", "1"},
        {"w_khxx", "", "main handler:42", "delete from p_yhxxb where yhcode = 42", "该职员" + gone, customers,
         "李四 41"},
        {"w_khxx", "", "main handler:42", "delete from p_yhxxb where yhcode = 41; update p_khxxb set handler = null",
         "", customers, "李四 42", true},

        {"w_khxx", "", "main 2 handler:42", "", "", "select handler from p_khxxb where khcode = 22", "42", true},
        {"w_gysxx", "", "main -", "update p_khxxb set handler = null", "", "select khmc from p_khxxb where khlx = '01'",
         ""},

        {"w_yhxx", "01", "detail + yhmc=赵", "delete from t_dict", "该部门" + gone, "select count(*) from p_yhxxb",
         "2"},
        {"w_yhxx", "01", "detail yhdm=14", replaced, "", grants, "11 02, 14 01"},
        {"w_privilege", "01/11", "detail -", recoded, "该职员" + gone, grants, "12 02, 14 01", true},
        {"w_privilege", "01/11", "detail + itemid:0101", replaced, "该职员" + gone, grants, "11 02, 14 01", true},
    };
    QString told;
    // A box inside a transaction would make the other desks wait until somebody answers it, so
    // this is checked for each one.
    setmessageboxhook([&](const MessageBoxCall &box) {
        EXPECT_FALSE(sqlca.ischanging()) << box.text.toStdString();
        return told += box.text, 1;
    });
    for (const auto &c : cases) {
        SCOPED_TRACE((c.window + ": " + c.steps + " after " + c.meanwhile).toStdString());
        restock();
        auto &window = *static_cast<w_frame *>(opensheet(c.window));
        idle();
        choose(window, c.item);
        const bool atonce = c.window == "w_cx_kh" && c.steps == "main -"; // deleting a header needs no save
        if (!atonce)
            edit(window, c.steps);
        // The change has to fall between the window's edit and its save. A deleted header is
        // stored during the edit itself, so there the change comes first.
        save(c.meanwhile);
        if (atonce)
            edit(window, c.steps);
        if (c.forward)
            window.of_activated();

        told.clear();
        EXPECT_EQ(window.pfc_full_update(), c.refusal.isEmpty() ? 1 : -1);
        idle();
        // A database error appears in a window of its own and not through the message box hook.
        // Its texts are added to `told`, and it is closed before the next case.
        if (Window *box = findwindow("w_dberror")) {
            for (Control *control : box->controls())
                if (const auto *text = dynamic_cast<u_st *>(control))
                    told += text->text();
            closewindow(box);
        }
        // A refusal is compared only as far as the case spells it out. If none is expected, the
        // whole of `told` has to be empty, so that no message goes unnoticed.
        EXPECT_EQ(c.refusal.isEmpty() ? told : told.left(c.refusal.size()), c.refusal);
        // A refused save has to keep the user's input, so that it can be corrected and saved
        // again. The rollback below discards it before the window is closed.
        EXPECT_EQ(window.of_need_save(), !c.refusal.isEmpty());
        EXPECT_FALSE(sqlca.ischanging());
        EXPECT_EQ(rows(c.select).replace('\n', ", "), c.stored);
        window.pfc_rollback();
        EXPECT_FALSE(window.of_need_save());
        closewindow(&window);
        idle();
    }
    setmessageboxhook(unexpectedbox);
}

// Users keep their grants, however two desks change the users' codes.
TEST_P(WhatWasRead, LeavesEverybodyTheirOwnGrants)
{
    const auto recode = [](const QString &person, const QString &from, const QString &to) {
        return QString("update p_yhxxb set yhdm = '%3' where yhcode = %1;"
                       "update p_user_privilege set yhdm = '%3' where yhdm = '%2';")
            .arg(person, from, to);
    };
    // 李 has to leave 12 before 王 takes it. The other way round, the grants of both would stand
    // under 12, and the next update would move them all to 13.
    const QString movedup = recode("42", "12", "13") + recode("41", "11", "12"),
                  left = "delete from p_yhxxb where yhcode = 42; delete from p_user_privilege where yhdm = '12';";
    // In the fourth case the window still shows 王 with 11 and 李 with 12, while 12 and 13 are
    // stored. The first save enters the 12 that 王 already has. The second takes 王 back to 11 and
    // enters the 13 that 李 already has. Neither may move the other's grants.
    const struct {
        QString meanwhile;
        QStringList saves; // 王 is in row 1, 李 in row 2
        QString stored;
    } cases[] = {
        {"", {"1 yhdm=12 2 yhdm=11"}, "李 11 02, 王 12 01"},
        {"", {"1 yhdm=12 2 yhdm=13"}, "王 12 01, 李 13 02"},
        {"", {"2 - 1 yhdm=12"}, "王 12 01"},
        {movedup, {"1 yhdm=12", "2 yhdm=13 1 yhdm=11"}, "王 11 01, 李 13 02"},
        {movedup, {"1 yhdm=12 2 yhdm=13"}, "王 12 01, 李 13 02"},
        {left + recode("41", "11", "12"), {"2 - 1 yhdm=12"}, "王 12 01"},
        {left, {"1 yhdm=12"}, "王 12 01"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE((c.meanwhile + c.saves.join(" | ")).toStdString());
        restock();
        auto &window = *static_cast<w_frame *>(opensheet("w_yhxx"));
        idle();
        save(c.meanwhile);
        for (const QString &steps : c.saves) {
            edit(window, "detail " + steps);
            EXPECT_EQ(window.pfc_full_update(), 1);
        }
        // The left join keeps users without grants in the result, so lost grants show as a missing
        // item. The item tells whose grants they were: 01 belongs to 王 and 02 to 李.
        EXPECT_EQ(rows("select yhmc, u.yhdm, itemid from p_yhxxb u left join p_user_privilege g on g.yhdm = u.yhdm"
                       " order by u.yhdm")
                      .replace('\n', ", "),
                  c.stored);
        window.pfc_rollback();
        closewindow(&window);
        idle();
    }
}

INSTANTIATE_TEST_SUITE_P(, WhatWasRead, testing::Bool(),
                         [](const auto &served) { return served.param ? "Server" : "File"; });
