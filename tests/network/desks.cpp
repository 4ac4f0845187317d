#include "tests/network/network.h"

#include "depot/depot.h"
#include "services/n_cst_network.h"
#include "tests/business/books.h"

class FourDesks : public NetworkTest
{
};

// A fifth is killed in the middle of its work.
TEST_F(FourDesks, KeepOneSetOfBooks)
{
    ASSERT_NO_FATAL_FAILURE(lend());
    QProcess desks[5], &killed = desks[4];
    const auto line = [](QProcess &desk) {
        while (!desk.canReadLine() && desk.waitForReadyRead(120000)) { }
        return QString::fromUtf8(desk.readLine()).trimmed();
    };
    for (int number = 0; QProcess & desk : desks) {
        QProcessEnvironment own = QProcessEnvironment::systemEnvironment();
        own.insert("XDG_CONFIG_HOME", folder.filePath(QString::number(++number)));
        desk.setProcessEnvironment(own);
        desk.setStandardErrorFile(folder.filePath("complaints"), QIODevice::Append);
        desk.start(gnv_app.is_apppath() + "/busydesk", {server.address.text(), QString::number(number), "5"});
    }
    for (QProcess &desk : desks)
        ASSERT_EQ(line(desk), "ready");
    for (QProcess &desk : desks) {
        desk.write(server.address.password.toUtf8() + '\n');
        desk.waitForBytesWritten();
    }

    QStringList reported{line(killed)};
    killed.kill();
    for (QProcess &desk : desks) {
        desk.waitForFinished(-1);
        reported += QString::fromUtf8(desk.readAllStandardOutput()).split('\n');
        QString complaints;
        readtext(folder.filePath("complaints"), complaints);
        ASSERT_TRUE(&desk == &killed || (desk.exitStatus() == QProcess::NormalExit && desk.exitCode() == 0))
            << complaints.right(2000).toStdString();
    }
    reported.removeAll("");
    EXPECT_EQ(reported.removeDuplicates(), 0);
    ASSERT_NO_FATAL_FAILURE(giveback());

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
    EXPECT_EQ(rows("select d.fplsh from p_spxsdetail d where d.shtotal < (select sum(i.sltotal) from p_fpdetail i"
                   " where i.djfplsh = d.fplsh and i.djdetailid = d.detailid)"),
              "")
        << "invoiced twice";
}

// On the file, and with true on the server.
class WhatADocumentNames : public NetworkTest, public testing::WithParamInterface<bool>
{
};

TEST_P(WhatADocumentNames, HasToBeThereWhenItIsStored)
{
    registerdepot();
    run("insert into p_yhxxb (yhcode, yhdm, yhmc) values (7, '07', '林芳')");
    owe("XSD", 21, "40");
    if (GetParam()) {
        ASSERT_NO_FATAL_FAILURE(lend());
    }
    const auto gone = [](const QString &name) { return name + "已经不存在，请重新选择!"; };
    const QString sale = "k1\r\r\r\r林\r", payment = "k1\r\r\r林\r", goods = "spdm=B shtotal=1";
    const struct {
        QString window, header, line; // as typed
        QString table, key, value;    // what is gone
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
    for (const auto &c : cases) {
        SCOPED_TRACE((c.window + ' ' + c.cell).toStdString());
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

// What the other desk does while this one has its window in front.
class TwoDesks : public NetworkTest
{
protected:
    void SetUp() override
    {
        ASSERT_NO_FATAL_FAILURE(lend());
        ASSERT_EQ(n_cst_network::of_setup("client", server.address.text(), server.address.password), "");
        ASSERT_EQ(other.connect(server.address), 0);
    }
    void elsewhere(const QString &sql) { EXPECT_EQ(other.exec(sql + "; commit"), 0) << other.sqlerrtext.toStdString(); }

    Transaction other;
};

TEST_F(TwoDesks, SellToEachOthersCustomersWithinOneCredit)
{
    Document &sale = open("w_kh_wl_xsd");
    elsewhere("insert into p_khxxb (khcode, khdm, khmc, khlx, alert_line, reject_line)"
              " values (22, 'K2', '王五', '02', 10, 100)");
    type(sale.dw_main, "k2\r");
    EXPECT_EQ(rows(sale.dw_main, "khcode"), "22");
    enter(sale, "spdm=A ckcode=一库 sjsl=6 shtotal=6 price=10");

    QStringList told;
    setmessageboxhook([&](const MessageBoxCall &box) {
        if (told.isEmpty()) // the warning stands between the test of the limit and the write lock
            elsewhere(
                "insert into p_spxs (fplsh, saletype, khcode, stat) values ('XSD1', 'XSD', 22, 100);"
                "insert into p_spxsdetail (fplsh, detailid, spcode, shtotal, price) values ('XSD1', 1, 1, 1, 41)");
        return told.append(box.text.left(10)), 1;
    });
    click(sale.uo_lock);
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(told.join('|'), "请注意,该客户欠款已|客户欠款加上本单金额");
    EXPECT_EQ(rows("select fplsh from p_spxs"), "XSD1");

    // Nor does a list lose its rows when there is no server to ask for new ones.
    ASSERT_EQ(server.stop(), "");
    const Answers noserver{1};
    sale.dw_main.setcolumn("khcode");
    type(sale.dw_main, "k3\r");
    EXPECT_TRUE(noserver.texts.join("").startsWith("无法连接到服务器"));
    EXPECT_EQ(sale.dw_main.lookup("khcode", 22, "khmc").text(), "王五");
}
