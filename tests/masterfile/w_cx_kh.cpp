/*
 * Tests promotions for customers, each a head in p_cx_kh with product lines in p_cx_kh_detail. A
 * customer is chosen in the tree, a head is begun, and products come from the picker, typed
 * initials, a scan or the clipboard. Saved results are read back by joining both tables.
 */
#include "masterfile/w_cx_kh.h"

#include "masterfile/w_spxx_tree.h"
#include "tests/masterfile/masterdata.h"

using Promotions = MasterData;

TEST_F(Promotions, BelongToACustomer)
{
    // No customer has the key 0, so both buttons ask for one. Customer 22 exists but has no
    // promotion yet, so a product cannot be added.
    const struct {
        QString customer;
        bool isnew;
        QString refusal;
    } cases[] = {
        {"0", true, "增加促销单必须指定客户！"},
        {"0", false, "增加促销单必须指定客户！"},
        {"22", false, "请先新建促销单！"},
    };
    auto &window = open<w_cx_kh>("w_cx_kh");
    for (const auto &c : cases) {
        choose(window, c.customer);
        const Answers told{1};
        click(c.isnew ? window.uo_new : window.uo_add);
        EXPECT_EQ(told.texts.join(""), c.refusal);
        EXPECT_EQ(window.dw_main.rowcount() + window.dw_detail.rowcount(), 0);
    }
}

TEST_F(Promotions, OfferProductsAddedWhileTheirWindowIsOpen)
{
    auto &window = open<w_cx_kh>("w_cx_kh");
    choose(window, "21");
    EXPECT_EQ(rows(window.dw_detail, "p_spxxb_spmc"), "绿茶");
    // Another window has to come forward first, because the new product is to be noticed when this
    // one returns.
    open<w_frame>("w_spxx");
    run("insert into p_spxxb (spcode, spdm, spmc, pycode) values (14, '104', '餐巾', 'cj')");
    must(sqlca.commit());
    open<w_cx_kh>("w_cx_kh");
    enter(window.dw_detail, 1, "p_spxxb_spdm", "cj\r");
    EXPECT_EQ(rows(window.dw_detail, "p_spxxb_spmc"), "餐巾");
}

TEST_F(Promotions, ListWhatTheUserChooses)
{
    run("insert into p_khspxx (khcode, spcode, dj) values (22, 12, 2.8)");
    must(sqlca.commit());
    auto &window = open<w_cx_kh>("w_cx_kh");
    choose(window, "22");
    click(window.uo_new);
    type("20040301\r20040331\r");
    {
        const InDialogs dialogs([](Window &dialog) {
            auto &picker = static_cast<w_spxx_tree &>(dialog);
            idle();
            EXPECT_EQ(rows(picker.dw_detail, "spdm"), "102"); // what the customer buys comes first
            // This tick must outlast the change of category, as both products are expected after
            // uo_new.
            enter(picker.dw_detail, 1, "sel", " ");
            choose(picker, "02");
            enter(picker.dw_detail, 1, "sel", " ");
            click(picker.uo_new);
        });
        click(window.uo_add);
    }
    // 红茶 brings the customer's own price 2.8, while 卷纸 has none and shows 0.
    EXPECT_EQ(rows(window.dw_detail, "p_spxxb_spmc p_spxxb_pfj p_khspxx_dj"), "红茶 3 2.8\n卷纸 5 0");
    enter(window.dw_detail, 1, "p_cx_kh_detail_cxj", "2.5\r4\r");
    click(window.uo_save);
    EXPECT_EQ(rows("select khcode, date(beginrq), date(endrq), stat, detailid, spcode, cxj from p_cx_kh h"
                   " join p_cx_kh_detail d on d.fplsh = h.fplsh where khcode = 22 order by detailid"),
              "22 2004-03-01 2004-03-31 0 1 12 2.5\n22 2004-03-01 2004-03-31 0 2 13 4");
}

TEST_F(Promotions, TakeAScanAsTheNextProduct)
{
    // Both right sides read the old spdm, so 102 becomes code 1102 with bar code 690102.
    run("update p_spxxb set spdm = '1' || spdm, txm = '690' || spdm");
    must(sqlca.commit());
    auto &window = open<w_cx_kh>("w_cx_kh");
    choose(window, "22");
    click(window.uo_new);
    typeahead(window.dw_main, "1102\r", 10); // the promotion's first product
    EXPECT_EQ(rows(window.dw_detail, "p_spxxb_spdm"), "1102");
    window.pfc_rollback();
    choose(window, "21");
    window.dw_detail.setcolumn("p_cx_kh_detail_cxj");
    // The third scan is the bar code of 1102, which is already listed. It goes back to that line
    // instead of adding one, so the 2 typed next becomes its price.
    for (const char *scan : {"1102\r", "690103\r", "690102\r"})
        typeahead(window.dw_detail, scan, 10);
    type("2\r");
    EXPECT_EQ(rows(window.dw_detail, "p_spxxb_spdm p_cx_kh_detail_cxj"), "1101 1.5\n1102 2\n1103 null");
}

TEST_F(Promotions, AreCopiedWithTheirPrices)
{
    auto &window = open<w_cx_kh>("w_cx_kh");
    choose(window, "21");
    window.dw_main.pfc_copy();
    choose(window, "22");
    // The new head belongs to customer 22, and pasting must not bring 21 along with the lines.
    click(window.uo_new);
    window.dw_main.pfc_pastewithdetail();
    click(window.uo_save);
    EXPECT_EQ(rows("select khcode, spcode, cxj from p_cx_kh h join p_cx_kh_detail d on d.fplsh = h.fplsh order by 1"),
              "21 11 1.5\n22 11 1.5");
}
