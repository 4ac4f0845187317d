/*
 * Tests the customer window, where dw_main lists the customers and dw_detail the prices of the
 * current one. Prices are picked, typed, scanned or copied from another customer; customers are
 * typed or pasted from a spreadsheet. Suppliers such as G1 have another khlx and do not appear in
 * the list. Several tests loop over cases in one open window, so a rollback or Escape has to
 * remove what the previous case left unsaved.
 */
#include "masterfile/w_khxx.h"

#include "masterfile/w_spxx_tree.h"
#include "platform/ui/keyboard.h"
#include "tests/masterfile/masterdata.h"

using Customers = MasterData;

TEST_F(Customers, GetTheirItemsOnlyFromThePicker)
{
    auto &window = open<w_khxx>("w_khxx");
    u_dw &prices = window.dw_detail;
    click(window.uo_new);
    type("\r丙店"); // the code is there already
    press(window.dw_main, DownKey); // begins one more, who gets no name
    press(window.dw_main, UpKey);
    for (const auto &[category, before] : {std::pair("01001", ""), std::pair("02", "101")}) {
        const InDialogs dialogs([category, before](Window &dialog) {
            auto &picker = static_cast<w_spxx_tree &>(dialog);
            // The picker is told what the customer already has: nothing the first time, product
            // 101 the second time.
            EXPECT_EQ(rows(picker.dw_selected_tmp, "spdm"), before);
            choose(picker, category);
            enter(picker.dw_detail, 1, "sel", " ");
            click(picker.uo_new);
        });
        click(window.uo_add);
    }
    // Return goes through the three columns of the line, and the blanks around A-1 are gone when
    // it is saved.
    enter(prices, 1, "p_khspxx_khspcode", " A-1 \r690\r1.75\r");
    prices.moveto(2, prices.columnnumber("p_khspxx_dj"));
    press(prices, DownKey); // once too often
    type("7\r");
    click(window.uo_save);
    // K3 follows K2, and bd are the initials of 丙店; neither was typed.
    EXPECT_EQ(rows("select k.khdm, k.pycode, k.khlx, s.spcode, s.khspcode, s.khsptxm, s.dj from p_khspxx s"
                   " join p_khxxb k on k.khcode = s.khcode where k.khmc = '丙店' order by s.spcode"),
              "K3 bd 02 11 A-1 690 1.75\nK3 bd 02 13 null null 7");
}

TEST_F(Customers, HaveTheirPricesTypedInOneColumnOrLineByLine)
{
    run("insert into p_khspxx (khcode, spcode) values (21, 12), (21, 13)");
    must(sqlca.commit());
    auto &window = open<w_khxx>("w_khxx");
    // Beginning in the price column, Return goes down the prices, and on the last line it stays
    // there, so the 4 replaces the 3. Beginning in one of the other two columns, it goes across to
    // the price and then to the first column of the next line. The final C has no Return after it
    // and is therefore not yet in the grid.
    const struct {
        QString column, typed, lines;
    } cases[] = {
        {"p_khspxx_dj", "1\r2\r3\r", "null null 1\nnull null 2\nnull null 3"},
        {"p_khspxx_dj", "1\r2\r3\r4\r", "null null 1\nnull null 2\nnull null 4"}, // the customer's name stays
        {"p_khspxx_khspcode", "A\r690\r1\rB\r\r2\rC", "A 690 1\nB null 2\nnull null null"},
        {"p_khspxx_khsptxm", "690\r1\rB\r", "null 690 1\nB null null\nnull null null"},
    };
    for (const auto &c : cases) {
        window.pfc_rollback();
        window.dw_detail.moveto(1, window.dw_detail.columnnumber(c.column));
        type(window.dw_detail, c.typed);
        EXPECT_EQ(rows(window.dw_detail, "p_khspxx_khspcode p_khspxx_khsptxm p_khspxx_dj"), c.lines);
    }
}

TEST_F(Customers, GetAPriceForTheProductThatIsScanned)
{
    run("update p_spxxb set spdm = '1' || spdm, txm = '690' || spdm");
    run("insert into p_khspxx (khcode, spcode, dj) values (21, 12, 2)");
    must(sqlca.commit());
    auto &window = open<w_khxx>("w_khxx");
    // The customer has 1101 at 1.8 and 1102 at 2. A scan in the price column moves to the
    // product's line, so the 9 typed next replaces the 2. Product 1103 is not in the list, so the
    // cursor stays and the 9 replaces 1.8. In the customer's own code column a scan is ordinary
    // input.
    const struct {
        QString column, scanned, lines, told = {};
    } cases[] = {
        {"p_khspxx_dj", "1102\r", "null 1.8\nnull 9"},
        {"p_khspxx_dj", "690102\t", "null 1.8\nnull 9"},
        {"p_khspxx_dj", "1103\r", "null 9\nnull 2", "本表没有商品 1103！"},
        {"p_khspxx_khspcode", "1102\r", "1102 1.8\nnull 2"}, // the customer's own code
    };
    for (const auto &c : cases) {
        click(window.uo_rollback);
        window.dw_detail.moveto(1, window.dw_detail.columnnumber(c.column));
        const Answers told = c.told.isEmpty() ? Answers{} : Answers{1};
        typeahead(window.dw_detail, c.scanned, 10);
        if (c.column == "p_khspxx_dj")
            type("9\r");
        EXPECT_EQ(rows(window.dw_detail, "p_khspxx_khspcode p_khspxx_dj"), c.lines) << c.scanned.toStdString();
        EXPECT_EQ(told.texts.join(""), c.told);
    }
}

TEST_F(Customers, HaveOnePriceForAProduct)
{
    // The first case repeats a product, the second has none, and the third is valid and is saved.
    const struct {
        Value product;
        QString refusal;
    } cases[] = {{11, "商品 101 重复，请检查!"}, {{}, " 第 2 行没有指定商品!"}, {12, ""}};
    for (const auto &c : cases) {
        auto &window = open<w_khxx>("w_khxx");
        // Removes the line that the previous case was refused for.
        click(window.uo_rollback);
        const int row = window.dw_detail.insertrow(0);
        window.dw_detail.setitem(row, "p_khspxx_spcode", c.product);
        // In the test data a product's code is its key plus 90, as in 11 + 90 = 101, and the
        // refusal names this code.
        window.dw_detail.setitem(row, "p_spxxb_spdm", c.product + 90);
        window.dw_detail.setitem(row, "p_khspxx_dj", 3);
        const Answers told = c.refusal.isEmpty() ? Answers{} : Answers{1};
        click(window.uo_save);
        EXPECT_EQ(told.texts.join(""), c.refusal);
    }
    EXPECT_EQ(rows("select spcode, dj from p_khspxx"), "11 1.8\n12 3");
}

TEST_F(Customers, HaveCodesInPlainCharactersWithoutBlanks)
{
    auto &window = open<w_khxx>("w_khxx");
    enter(window.dw_main, 1, "khdm", "K７ \u200b\r");
    window.dw_main.moveto(2, window.dw_main.columnnumber("khdm"));
    // The wide blank in front, the wide 7 and the invisible joiner are normalized, but the wide
    // brackets stay. K2 keeps its code although the cursor stood on it, because the pasted code
    // becomes a new customer.
    setclipboardtext("　７号（大）\u200d\r\n");
    const Answers agreed{1};
    window.dw_main.pfc_pastefromexcel();
    EXPECT_EQ(rows(window.dw_main, "khdm"), "K7\nK2\n7号（大）");
}

TEST_F(Customers, GetCodesWhenAPastedListHasNone)
{
    run("update p_khxxb set handler = 41 where khlx = '02'");
    must(sqlca.commit());
    auto &window = open<w_khxx>("w_khxx");
    window.dw_main.setcolumn("khdm");
    const Answers agreed{1};
    // There is no column for codes, so customers are matched by name: 乙店 is updated, and 北方茶厂 is
    // added with the next code K3. The new one gets no handler, although the rows above have 41.
    setclipboardtext("单位名称\t联系人\t联系电话\r\n北方茶厂\t王北\t5501\r\n乙店\t丁\t5502\r\n");
    window.dw_main.pfc_pastefromexcel();
    EXPECT_EQ(rows(window.dw_main, "khdm khmc khlxr khlxdh handler"),
              "K1 甲店 null null 41\nK2 乙店 丁 5502 41\nK3 北方茶厂 王北 5501 null");
}

// Adding a customer raises the question about unsaved prices, which must not interrupt the pasting.
TEST_F(Customers, ArePastedAfterTheQuestionAboutUnsavedPrices)
{
    auto &window = open<w_khxx>("w_khxx");
    setclipboardtext("名称\t电话\r\n乙店\t5502\r\n丁店\t5503\r\n");
    for (const bool dropped : {false, true}) {
        enter(window.dw_detail, 1, "p_khspxx_dj", "7\r");
        // Answer 3 to the first question stops the pasting before its own box appears. Answer 2
        // drops the typed price, and the 1 then agrees to the pasting.
        const Answers answered = dropped ? Answers{2, 1} : Answers{3};
        window.dw_main.pfc_pastefromexcel();
        EXPECT_TRUE(answered.texts[0].contains("没有保存"));
        EXPECT_EQ(answered.texts.value(1).replace("\r\n", "|"),
                  dropped ? "修改电话 1 个：|K2 乙店：5502||新增 1 个：|名称 丁店，电话 5503" : "");
        EXPECT_EQ(rows(window.dw_main, "khmc khlxdh"),
                  dropped ? "甲店 null\n乙店 5502\n丁店 5503" : "甲店 null\n乙店 null");
    }
}

TEST_F(Customers, FindTheirStaffByNameInitialsAndCode)
{
    run("update p_khxxb set handler = 42 where khlx = '02'");
    must(sqlca.commit());
    auto &window = open<w_khxx>("w_khxx");
    // The two refused texts expect 42 because the case before them stored it, so the order of the
    // cases matters.
    const struct {
        QString typed;
        int handler;
        bool refused = false;
    } cases[] = {{"王", 41}, {"李", 42},       {"W", 41},
                 {"12", 42}, {"01", 42, true}, {"41", 42, true}}; // keys are not codes
    for (const auto &c : cases) {
        const Answers told = c.refused ? Answers{1} : Answers{};
        enter(window.dw_main, 1, "handler", c.typed);
        if (!c.refused)
            press(window.dw_main, DownKey); // nobody else is listed
        type("\r");
        window.dw_main.canceledit();
        window.dw_main.moveto(2, window.dw_main.columnnumber("khdm"));
        EXPECT_EQ(window.dw_main.getitem(1, "handler"), Value(c.handler)) << c.typed.toStdString();
    }
    click(window.uo_new);
    EXPECT_EQ(window.dw_main.getitem(window.dw_main.getrow(), "handler"), 42) << "as in the row above";
    // With no customer left there is no row above from which a handler could be taken.
    run("delete from p_khxxb");
    must(sqlca.commit());
    window.pfc_rollback();
    click(window.uo_new);
    EXPECT_EQ(window.dw_main.getitem(1, "handler"), 1) << "whoever begins a new company";
}

TEST_F(Customers, TakeOverThePricesOfOthers)
{
    run("insert into p_khspxx (khcode, spcode, dj) values (22, 11, 1.9), (22, 12, 2.9)");
    must(sqlca.commit());
    auto &window = open<w_khxx>("w_khxx");
    // Customer 21 keeps 1.8 for product 11, which both have, and gains only product 12 at 2.9. An
    // empty line that is already there must be used up, not left between the prices.
    for (const bool begun : {true, false}) { // whether an empty line is there for them
        window.pfc_rollback();
        window.dw_main.scrolltorow(2);
        window.dw_detail.pfc_copy();
        window.dw_main.scrolltorow(1);
        if (begun)
            window.dw_detail.insertrow(0);
        window.dw_detail.pfc_paste(*window.dw_detail.i_ds_clipboard);
        EXPECT_EQ(rows(window.dw_detail, "p_khspxx_spcode p_khspxx_dj"), "11 1.8\n12 2.9");
    }
    click(window.uo_save);
    EXPECT_EQ(rows("select spcode, dj from p_khspxx where khcode = 21"), "11 1.8\n12 2.9");
}
