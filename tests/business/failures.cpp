#include "business/w_kh_wl.h"
#include "tests/business/trade.h"
#include "tests/sabotage.h"

// 李四 owes 40 of the 1000 that he may, has his own price of 4 for A, and B at 2 in a promotion.
class Failures : public TradeTest
{
protected:
    Failures()
    {
        run("update p_spxxb set pfj = 9, cbj = 1");
        run("update p_khxxb set reject_line = 1000 where khcode = 21");
        run("insert into p_khspxx (khcode, spcode, dj) values (21, 1, 4)");
        run("insert into p_cx_kh (fplsh, khcode, beginrq, endrq) values (1, 21, '2004-02-01', '2004-02-29')");
        run("insert into p_cx_kh_detail (fplsh, detailid, spcode, cxj) values (1, 1, 2, 2)");
        owe("XSD", 21, "40");
    }
};

TEST_F(Failures, RefuseEachStepOfASaleAndLeaveTheFileAlone)
{
    Sabotage sabotage;
    Document &sale = open("w_kh_wl_xsd");
    type("k1\r");
    enter(sale, "spdm=A sjsl=10 shtotal=10");
    run("insert into p_spxs (fplsh, saletype, khcode, stat) values (?, 'XSD', 21, 0)", {sale.i_s_no}); // another desk
    must(sqlca.commit());
    EXPECT_GT(sabotage.persist([&] { click(sale.uo_save); }), 5);
    EXPECT_EQ(rows("select fplsh, price from p_spxsdetail where shtotal = 10"), "XSD040210002 4");
    EXPECT_GT(sabotage.persist([&] { click(sale.uo_lock); }), 10);
    EXPECT_EQ(stock() + ", " + rows("select costprice from p_spxsdetail where shtotal = 10"), "1 1 -10, 1");
    EXPECT_GT(sabotage.persist([&] { sale.of_reopen("p_spxsdetail_shtotal"); }), 10);
    EXPECT_EQ(stock(), "1 1 0");
}

TEST_F(Failures, RefuseEachStepOfAPurchaseAndItsPayment)
{
    Sabotage sabotage;
    run("insert into p_spkcb (ckcode, spcode, sltotal) values (1, 1, 10)");
    must(sqlca.commit());
    Document &receipt = open("w_gys_wl_jhd");
    type("g1\r");
    enter(receipt, "spdm=A shtotal=10 spjj=5");
    EXPECT_GT(sabotage.persist([&] { click(receipt.uo_lock); }), 10);
    EXPECT_EQ(stock() + ", " + costs(), "1 1 20, 3 1 1");

    Document &payment = open("w_kx_jhk");
    type("g1\r");
    enter(payment, "bck=50");
    EXPECT_GT(sabotage.persist([&] { click(payment.uo_lock); }), 5);
    EXPECT_EQ(rows("select payend, bck from p_sprkd m join p_paymentdetail on ywfplsh = m.fplsh"), "1 50");
}

TEST_F(Failures, GiveNoPriceAndNoNumberThatWasNotRead)
{
    Sabotage sabotage;
    Document *sale = nullptr;
    EXPECT_EQ(sabotage.without("substr(fplsh, 10)", [&] { sale = &open("w_kh_wl_xsd"); }), Sabotage::interrupted);
    const auto lines = [&] { return rows(sale->dw_detail, "p_spxxb_spdm p_spxsdetail_price"); };
    const QString unread = "取得该客户的信息出现错误\r\n" + Sabotage::interrupted;

    EXPECT_EQ(sabotage.without("from p_khspxx", [&] { type(sale->dw_main, "k1\r"); }), unread);
    enter(*sale, "spdm=A");
    EXPECT_EQ(lines(), "A 4") << "the list is read when it is needed";
    EXPECT_EQ(sabotage.without("max(cxj)", [&] { enter(*sale, "spdm=B"); }), unread);
    EXPECT_EQ(lines(), "null null");
    enter(*sale, "spdm=B");
    EXPECT_EQ(lines(), "B 2");

    sabotage.without("price from", [&] { static_cast<w_kh_wl *>(sale)->wf_showkcinf(1); });
    EXPECT_EQ(sale->st_main_inf.text(), "<雪碧> " + Sabotage::interrupted);
    click(sale->uo_save);
    EXPECT_EQ(rows("select fplsh from p_spxs where stat = 0"), "XSD040210001");
    EXPECT_EQ(sabotage.without("min(fplsh)", [&] { click(sale->uo_next); }), Sabotage::interrupted);
}

TEST_F(Failures, ComeOfWhatWasDeletedMeanwhile)
{
    const struct {
        QString deleted, refusal;
    } cases[] = {
        {"p_spxxb where spcode = 1", "该商品已经不存在，请重新选择!"},
        {"p_khxxb where khcode = 11", "请指定供货商!"},
    };
    Document &receipt = open("w_gys_wl_jhd");
    type("g1\r");
    enter(receipt, "spdm=A shtotal=10");
    for (const auto &c : cases) {
        run("delete from " + c.deleted);
        must(sqlca.commit());
        const Answers told{1};
        click(receipt.uo_lock);
        EXPECT_EQ(told.texts.join(""), c.refusal);
        EXPECT_EQ(stock() + rows("select fplsh from p_sprkd"), "");
    }
}

TEST_F(Failures, DoNotComeOfANumberTakenAtTheLastMoment)
{
    run("update p_khxxb set alert_line = 1");
    must(sqlca.commit());
    Document &sale = open("w_kh_wl_xsd");
    type("k1\r");
    enter(sale, "spdm=A shtotal=10");
    QString last;
    setmessageboxhook([&](const MessageBoxCall &call) {
        if (std::exchange(last, call.text).isEmpty()) // the warning of the credit line
            run("insert into p_spxs (fplsh, saletype) values (?, 'XSD')", {sale.i_s_no}), sqlca.commit();
        return 1;
    });
    click(sale.uo_lock);
    setmessageboxhook(unexpectedbox);
    EXPECT_EQ(last, "单据号已经被使用，新的单据号为 XSD040210002");
    EXPECT_EQ(rows("select remark from p_kclog"), "XSD040210002");
}

TEST_F(Failures, KeepABarCodeOutOfTheQuantity)
{
    Document &sale = open("w_kh_wl_xsd");
    enter(sale, "spdm=A");
    const Answers told{1};
    sale.dw_detail.setcolumn("p_spxsdetail_sjsl");
    type(sale.dw_detail, "4000000000351\r");
    EXPECT_EQ(rows(sale.dw_detail, "p_spxsdetail_sjsl"), "0");
}
