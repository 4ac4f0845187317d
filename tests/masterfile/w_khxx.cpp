#include "masterfile/w_khxx.h"

#include "masterfile/w_spxx_tree.h"
#include "platform/ui/keyboard.h"
#include "tests/masterfile/masterdata.h"

using Customers = MasterData;

TEST_F(Customers, GetTheirPricesFromThePickerASpreadsheetAndTheKeyboard)
{
    auto &window = open<w_khxx>("w_khxx");
    u_dw &prices = window.dw_detail;
    click(window.uo_new);
    type("\r丙店"); // the code is there already
    prices.insertrow(0);
    enter(prices, 1, "p_spxxb_spdm", "hc\r"); // by the initials of its name
    enter(prices, 1, "p_khspxx_dj", "2.5\r");

    setclipboardtext("101\tA-1\t690\t1.75\r\n");
    enter(prices, prices.rowcount(), "p_spxxb_spdm", "");
    prices.pfc_pastefromexcel();
    {
        const InDialogs dialogs([](Window &dialog) {
            auto &picker = static_cast<w_spxx_tree &>(dialog);
            EXPECT_EQ(rows(picker.dw_selected_tmp, "spdm"), "102\n101");
            choose(picker, "02");
            enter(picker.dw_detail, 1, "sel", " ");
            click(picker.uo_new);
        });
        click(window.uo_add);
    }
    EXPECT_EQ(rows(prices, "p_spxxb_spdm p_spxxb_spmc p_khspxx_khspcode p_khspxx_dj"),
              "102 红茶 null 2.5\n101 绿茶 A-1 1.75\n103 卷纸 null 5");
    click(window.uo_save);
    EXPECT_EQ(rows("select k.khdm, k.pycode, k.khlx, s.spcode, s.khsptxm, s.dj from p_khspxx s join p_khxxb k"
                   " on k.khcode = s.khcode where k.khmc = '丙店' order by s.spcode"),
              "K3 bd 02 11 690 1.75\nK3 bd 02 12 null 2.5\nK3 bd 02 13 null 5");
}

TEST_F(Customers, HaveOnePriceForAProduct)
{
    const struct {
        QString typed, refusal;
    } cases[] = {{"101\r", "商品 101 重复，请检查!"}, {"\r\r\r3\r", " 第 2 行没有指定商品!"}, {"102\r", ""}};
    for (const auto &c : cases) {
        auto &window = open<w_khxx>("w_khxx");
        click(window.uo_rollback);
        window.dw_detail.insertrow(0);
        enter(window.dw_detail, 2, "p_spxxb_spdm", c.typed);
        const Answers told = c.refusal.isEmpty() ? Answers{} : Answers{1};
        click(window.uo_save);
        EXPECT_EQ(told.texts.join(""), c.refusal);
    }
    EXPECT_EQ(rows("select spcode, dj from p_khspxx"), "11 1.8\n12 3");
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
