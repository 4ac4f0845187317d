#include "masterfile/w_spxx_tree.h"

#include "masterfile/w_khxx.h"
#include "tests/masterfile/masterdata.h"
#include "tests/sabotage.h"
#include "uibase/data/n_custom_message.h"

using Picker = MasterData;

TEST_F(Picker, OffersWhatIsAskedFor)
{
    const struct {
        QString picker;
        int key;
        QString category, listed;
    } cases[] = {
        {"w_spxx_tree", 0, "01", "101\n102"}, // with those below it
        {"w_spxx_tree", 0, "01001", "101\n102"},     {"w_spxx_tree_spec_customer", 21, "  ", "101"}, // the item list
        {"w_spxx_tree_spec_customer", 22, "  ", ""}, {"w_spxx_tree_spec_customer", 21, "02", "103"},
        {"w_spxx_tree_spec_ck", 31, "01", "102"},    {"w_spxx_tree_spec_ck", 32, "01", ""},
    };
    run("insert into p_spkcb (ckcode, spcode, sltotal) values (31, 11, 0), (31, 12, 4), (32, 13, 2)");
    must(sqlca.commit());
    auto &caller = open<w_khxx>("w_khxx");
    for (const auto &c : cases) {
        const InDialogs dialogs([&](Window &dialog) {
            auto &picker = static_cast<w_spxx_tree &>(dialog);
            idle();
            choose(picker, c.category);
            EXPECT_EQ(rows(picker.dw_detail, "spdm"), c.listed) << (c.picker + ' ' + c.category).toStdString();
            for (const u_dw *list : std::initializer_list<u_dw *>{&picker.dw_detail, &picker.dw_selected_tmp})
                EXPECT_EQ(list->describe("dj.visible"), c.picker.endsWith("customer") ? "0" : "1") << "进价";
            type(picker.dw_detail, "\x1b");
        });
        usemessage.longparm = c.key;
        openwindow(c.picker, &caller.dw_sel);
        EXPECT_EQ(message.stringparm, "");
    }
}

TEST_F(Picker, ListsWhatIsAlreadyChosenOrDoesNotOpen)
{
    auto &caller = open<w_khxx>("w_khxx");
    caller.dw_sel.setitem(caller.dw_sel.insertrow(0), "spcode", 12);
    QString chosen;
    const InDialogs dialogs([&](Window &dialog) {
        chosen = rows(static_cast<w_spxx_tree &>(dialog).dw_selected_tmp, "spcode spmc");
        closewindow(&dialog);
    });
    const auto pick = [&] { openwindow("w_spxx_tree", &caller.dw_sel); };
    Sabotage sabotage;
    EXPECT_EQ(sabotage.without("useit = 1", pick), Sabotage::interrupted);
    EXPECT_EQ(chosen, "");
    pick();
    EXPECT_EQ(chosen, "12 红茶");
}

TEST_F(Picker, ChoosesScannedProductsOfAnyCategory)
{
    run("update p_spxxb set txm = '690' || spdm");
    must(sqlca.commit());
    auto &window = open<w_khxx>("w_khxx");
    const InDialogs dialogs([](Window &dialog) {
        auto &picker = static_cast<w_spxx_tree &>(dialog);
        choose(picker, "02");
        typeahead(picker.tv_main, "690102\r", 10);
        typeahead(picker.dw_detail, "690103\t", 40);
        typeahead(picker.dw_detail, "690103\r", 10); // scanned twice
        const Answers told{1};
        typeahead(picker.dw_detail, "690109\r", 10);
        EXPECT_EQ(told.texts.join(""), "没有找到商品 690109！");
        EXPECT_EQ(rows(picker.dw_detail, "spdm sel"), "103 1");
        type(picker.dw_detail, "\r");
    });
    click(window.uo_add);
    EXPECT_EQ(rows(window.dw_detail, "p_spxxb_spdm"), "101\n102\n103");
}
