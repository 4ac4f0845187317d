#include "masterfile/w_khxx.h"

#include "masterfile/w_spxx_tree.h"
#include "tests/masterfile/masterdata.h"

using Customers = MasterData;

TEST_F(Customers, BuyWhatIsChosenForThem)
{
    auto &window = open<w_khxx>("w_khxx");
    u_dw &prices = window.dw_detail;
    click(window.uo_new);
    type("\r丙店"); // the code is there already
    open<w_frame>("w_spxx");
    run("insert into p_spxxb (spcode, spdm, spmc, txm, spdl, useit) values (14, '104', '餐巾', '690', '02', 1)");
    sqlca.commit();
    open<w_khxx>("w_khxx");
    const auto change = [&](const QString &category, int row) {
        const InDialogs dialogs([&](Window &dialog) {
            auto &picker = static_cast<w_spxx_tree &>(dialog);
            choose(picker, category);
            enter(picker.dw_detail, row, "sel", " ");
            click(picker.uo_new);
        });
        click(window.uo_add);
    };
    change("01001", 1);
    type("1.75\r"); // the price of what is new
    change("02", 2);
    EXPECT_EQ(rows(prices, "p_spxxb_spdm p_spxxb_spmc p_khspxx_khsptxm p_khspxx_dj"),
              "101 绿茶 null 1.75\n104 餐巾 690 0");
    change("01001", 2);
    change("02", 2); // no longer
    click(window.uo_save);
    EXPECT_EQ(rows("select k.khdm, k.pycode, k.khlx, s.spcode, s.dj from p_khspxx s join p_khxxb k"
                   " on k.khcode = s.khcode where k.khmc = '丙店' order by s.spcode"),
              "K3 bd 02 11 1.75\nK3 bd 02 12 3");
}

TEST_F(Customers, TakeOverThePricesOfOthers)
{
    run("insert into p_khspxx (khcode, spcode, dj) values (22, 11, 1.9), (22, 12, 2.9)");
    sqlca.commit();
    auto &window = open<w_khxx>("w_khxx");
    window.dw_main.scrolltorow(2);
    window.dw_detail.pfc_copy();
    window.dw_main.scrolltorow(1);
    window.dw_detail.insertrow(0);
    window.dw_detail.scrolltorow(2);
    window.dw_detail.pfc_paste(*window.dw_detail.i_ds_clipboard);
    click(window.uo_save);
    EXPECT_EQ(rows("select spcode, dj from p_khspxx where khcode = 21"), "11 1.8\n12 2.9");
}
