/*
 * Drives the product window as a user would, with keys, pasted tables and dialogs, while other
 * desks write to the database. A typical test changes the tables and commits, opens the window,
 * edits or pastes into dw_detail, and compares the grid, the boxes and the stored rows. The larger
 * part is about how pasted lines are matched with existing products, which odd figures need
 * consent, and when a new price also changes the cost. The last tests are about the tree of
 * categories.
 */
#include "masterfile/w_spxx.h"

#include "platform/ui/keyboard.h"
#include "templates/w_dict_edit.h"
#include "tests/masterfile/masterdata.h"
#include "vantor/n_cst_spec.h"

#include <QApplication>
#include <QClipboard>
#include <QMimeData>

using Products = MasterData;

TEST_F(Products, AreAddedWithoutTheMouse)
{
    auto &window = open<w_spxx>("w_spxx"); // at the first category with products
    u_dw &grid = window.dw_detail;
    enter(grid, grid.rowcount(), "spdm", "");
    // Down on the last row begins a product, Return accepts the code it is offered, and the name
    // follows. The codes run from 104, after the highest stored code 103, to 123.
    for (int i = 1; i <= 20; i++) {
        press(grid, DownKey);
        type(grid, "\r乌龙茶" + QString::number(i));
    }
    // Product 103 is not in this grid, so the duplicate can only be found by looking beyond the
    // rows shown.
    enter(grid, grid.rowcount(), "spdm", "103\r"); // of another category
    {
        const Answers told{1};
        window.pfc_full_update();
        EXPECT_EQ(told.texts.join(""), "您输入了重复的商品编码！不能保存！");
    }
    EXPECT_EQ(grid.rowcount(), 22);
    // The refusal is for the whole save: none of the other 19 new products may have been stored.
    EXPECT_EQ(rows("select count(*) from p_spxxb"), "3");
    type(grid, "A9"); // the cell at fault is current
    EXPECT_EQ(window.pfc_full_update(), 1);
    // A9 replaced 123, the code of the last tea, and sorts after the digits, so the smallest code
    // is 104 and the largest A9.
    EXPECT_EQ(rows("select min(spdm), max(spdm), count(distinct spdm) from p_spxxb where spmc like '乌龙茶%'"),
              "104 A9 20");
    EXPECT_EQ(rows("select spdm, pycode, spdl, useit from p_spxxb where spmc = '乌龙茶19'"), "122 wlc19 01001 1");
}

TEST_F(Products, GetTheNextFreeCode)
{
    // Takes the codes k98 to k1200, all in another category, and leaves a single gap at k1150.
    run("insert into p_spxxb (spcode, spdm, spmc, spdl) with recursive n(i) as"
        " (select 98 union all select i + 1 from n where i < 1200)"
        " select 1000 + i, 'k' || i, '卷纸', '02' from n where i <> 1150");
    run("update p_spxxb set spdm = 'K99-1' where spcode = 13; commit");
    auto &window = open<w_spxx>("w_spxx");
    // After K97 the search must pass 1052 taken numbers, 98 to 1149, before it reaches the gap.
    // The stored codes begin with a small k, so the comparison must not depend on case.
    enter(window.dw_detail, 2, "spdm", "K97\r");
    press(window.dw_detail, DownKey);
    EXPECT_EQ(rows(window.dw_detail, "spdm"), "101\nK97\nK1150");

    enter(window.dw_detail, 3, "spdm", "6901234567892\r"); // the next bar code belongs to other goods
    press(window.dw_detail, DownKey);
    EXPECT_EQ(rows(window.dw_detail, "spdm"), "101\nK97\n6901234567892\nK1150");
}

TEST_F(Products, AreListedInTheOrderOfTheirNumbers)
{
    // As texts the codes would sort 1, 10, 2. Sorted as numbers, 10 is last, so the third Down
    // begins a product and continues with 11.
    run("update p_spxxb set spdl = '01001', spdm = case spcode when 11 then '10' when 12 then '2' else '1' end");
    must(sqlca.commit());
    auto &window = open<w_spxx>("w_spxx");
    press(window.dw_detail, DownKey);
    press(window.dw_detail, DownKey);
    press(window.dw_detail, DownKey);
    EXPECT_EQ(rows(window.dw_detail, "spdm"), "1\n2\n10\n11");
}

TEST_F(Products, AreShownAtOnceInTheFirstCategoryThatHasAny)
{
    // The changes add up from case to case: the second moves one product out of 02, and the third
    // hides just that one, which leads back to 02.
    const struct {
        QString change, category;
    } cases[] = {
        {"update p_spxxb set spdl = '02'", "02"},
        {"update p_spxxb set spdl = '01' where spcode = 13", "01"}, // a category with others below it may have some
        {"update p_spxxb set useit = 0 where spdl = '01'", "02"},   // hidden ones are ignored
        {"delete from p_spxxb", "01001"},                           // where the first ones can be added
    };
    gnv_spec.of_setini("Local", "SP_Show_All", "0");
    for (const auto &c : cases) {
        run(c.change);
        must(sqlca.commit());
        auto &window = open<w_spxx>("w_spxx");
        EXPECT_EQ(window.tv_main.of_getdata(window.tv_main.of_currentitemhandle()).text(), c.category);
        // Closes the window, because the first category is chosen when it is opened.
        click(window.uo_exit);
    }
}

TEST_F(Products, GetTheirInitialsWhenTheyArePasted)
{
    auto &window = open<w_spxx>("w_spxx");
    click(window.uo_add);
    // Without headings the cells follow the order of the columns: code, name, initials, size. The
    // first line leaves the initials blank and gets hc from 花茶; the second keeps its own bai.
    setclipboardtext("201\t花茶\t\t1L\r\n202\t白茶\tbai\t1L\r\n");
    const Answers agreed{1};
    window.dw_detail.pfc_pastefromexcel();
    click(window.uo_save);
    EXPECT_EQ(rows("select pycode from p_spxxb where spdm like '20_' order by spdm"), "hc\nbai");
}

TEST_F(Products, ArePastedWithCtrlVAsInASpreadsheet)
{
    run("delete from p_spxxb");
    must(sqlca.commit());
    auto &window = open<w_spxx>("w_spxx"); // without any row
    setclipboardtext("品名\t规格\n花茶\t1L\n白茶\t2L\n");
    {
        const Answers agreed{1};
        // The 2 stands for Ctrl. A table with headings goes through the box, which has to be
        // agreed to.
        press(window.dw_detail, 'V', 2);
    }
    // No product is left to continue from, so the codes begin at 000001.
    EXPECT_EQ(rows(window.dw_detail, "spdm spmc spgg"), "000001 花茶 1L\n000002 白茶 2L");

    setclipboardtext("3L\n"); // a single cell
    window.dw_detail.moveto(1, window.dw_detail.columnnumber("spgg"));
    // Selecting the whole text first lets 3L replace 1L. A single cell is pasted as text into the
    // current one, without a box.
    press(window.dw_detail, 'A', 2);
    press(window.dw_detail, 'V', 2);
    type("\r");
    EXPECT_EQ(rows(window.dw_detail, "spmc spgg"), "花茶 3L\n白茶 2L");
    click(window.uo_save);
    click(window.uo_exit);

    // With no category in the tree a pasted product would belong nowhere, so the user is asked to
    // add one first.
    run("delete from t_dict where dictid = 'SPDL'");
    must(sqlca.commit());
    setclipboardtext("品名\t规格\n红茶\t1L\n");
    const Answers told{1};
    press(open<w_spxx>("w_spxx").dw_detail, 'V', 2);
    EXPECT_EQ(told.texts.join(""), "请先在左边树中右击鼠标增加商品类别!");
}

TEST_F(Products, TakeNoTextThatIsLongerThanItsColumn)
{
    auto &window = open<w_spxx>("w_spxx");
    u_dw &products = window.dw_detail;
    click(window.uo_add);
    // One line without headings, in the order of the columns. The packaging text has 11 characters
    // and is too long, so this one cell is named in the box and left out while the rest of the
    // line is pasted.
    setclipboardtext("201\t花茶\thc\t1L\t瓶\t一二三四五六七八九十多\t12\t690\t1\t2\t3\t4\t13%\t100\t5\t0\r\n");
    {
        const Answers told{1};
        products.pfc_pastefromexcel();
        EXPECT_TRUE(told.texts.join("").endsWith("201 花茶 1L：包装 一二三四五六七八九十多"));
    }
    const Answers told{1};
    // The first text has 23 characters and is refused. The next one has 20, the most that fit, and
    // replaces it.
    enter(products, products.getrow(), "txm", "12345678901234567890123\r12345678901234567890\r");
    EXPECT_EQ(told.texts.join('|'), "数据 12345678901234567890123 太长，最多 20 个字!如果要取消输入请按取消键(ESC)");
    click(window.uo_save);
    // The rate 13% is stored as 13. The cost is 1, the same as the purchase price, although the
    // pasted line has a 2 between the purchase and wholesale prices.
    EXPECT_EQ(rows("select spbz, txm, dj, cbj, pfj, lsj, slv, kcsx, kcxx, useit from p_spxxb where spdm = '201'"),
              "null 12345678901234567890 1 1 3 4 13 100 5 0");
}

TEST_F(Products, JoinTheLinesOfAPastedCellAndKeepOtherQuotes)
{
    auto &window = open<w_spxx>("w_spxx");
    click(window.uo_add);
    // The name of 201 is a quoted cell: its line break becomes a blank and its doubled quotes
    // become single ones. In 202 two cells hold one quote mark each, and reading from one to the
    // other as a quoted cell would swallow the tabs between them. The quotes of 203 begin a cell
    // but do not enclose it, so they stay.
    setclipboardtext("201\t\"花茶\n\"\"浓\"\" 5\"\"\"\t\t1L\r\n"
                     "202\t\"\t\t\"\r\n203\t\"红茶\" 5\"\t\t1L\r\n"); // not every spreadsheet quotes
    const Answers agreed{1};
    window.dw_detail.pfc_pastefromexcel();
    // Leaves out the first two lines, the stored products 101 and 102.
    EXPECT_EQ(rows(window.dw_detail, "spdm spmc spgg").section('\n', 2),
              "201 花茶 \"浓\" 5\" 1L\n202 \" \"\n203 \"红茶\" 5\" 1L");
}

// Nothing happens before the user has agreed.
TEST_F(Products, ArePastedAsTheBoxSays)
{
    run("update p_spxxb set txm = '690', dj = 1, spgg = '1L'");
    run("update p_spxxb set spdm = '0' || spdm where spdm <> '102'"); // spreadsheets drop that 0
    must(sqlca.commit());
    // The text in kept ends with the price of 102, so kept.chopped(1) + '7' is the same list with
    // that price changed from 1 to 7, and second is the box announcing this change.
    const QString kept = "0101 绿茶 1L 690 1\n102 红茶 1L 690 1", second = "修改单价 1 个：|102 红茶 1L：1.00 → 7",
                  below = "<tr><td align=\"left\"><br></td></tr><tr><td><b>7</b></td></tr>",
                  beside = "<tr><td align=\"left\"><br></td><td><b>7</b></td></tr>";
    // The told text is the whole box with | for line breaks, and listed is the grid after consent.
    // In the first case 101 finds 0101, ￥1,280.5 is read as 1280.5, and the blank size leaves 1L
    // alone. In the second the headings are found below two title lines, and their repetition
    // further down is not taken for a product. A second line for 102 is reported as a duplicate,
    // so its price 3 is not used.
    const struct {
        QString pointedat, text, told, listed, html = {};
    } cases[] = {
        {"spdm", "编码\t名称\t规格\t进价\n101\t绿 茶\t\t￥1,280.5\n201\t花茶\t2L\t3元\n",
         "修改单价 1 个：|0101 绿茶 1L：1.00 → 1280.5||"
         "新增 1 个：|商品编码 201，商品名称 花茶，商品规格 2L，单价 3",
         "0101 绿茶 1L 690 1280.5\n102 红茶 1L 690 1\n201 花茶 2L null 3"},
        {"spdm",
         "价目表\n电话：5501\t日期：1月\n厂家\t商品编码\t进价(元)\n1\t102\t2\n2\t103\t3\n"
         "厂家\t商品编码\t进价(元)\n3\t102\t3\n合计\t\t8\n",
         "修改单价 1 个：|102 红茶 1L：1.00 → 2||没有粘贴（不完整） 1 个：|合计 8||"
         "没有粘贴（在别的类别里，或者不再使用） 1 个：|2 103 3||没有粘贴（没有这一列） 1 个：|厂家||"
         "没有粘贴（重复） 1 个：|3 102 3",
         "0101 绿茶 1L 690 1\n102 红茶 1L 690 2"},
        {"spmc",
         "品名\t规格\t条码\n红茶\t\t6.9E+12\n卷纸\t1 l\n绿茶\t2L\n花茶\t2L\n花茶\t3L\n花茶\t2L\n绿茶类\n总计：\t8\n",
         "新增（和已有的相近） 1 个：|商品名称 绿茶，商品规格 2L（已有 0101 绿茶 1L）||"
         "新增 2 个：|商品名称 花茶，商品规格 2L|商品名称 花茶，商品规格 3L||"
         "没有粘贴（不完整） 2 个：|绿茶类|总计： 8||没有粘贴（在别的类别里，或者不再使用） 1 个：|卷纸 1 l||"
         "没有粘贴（看不懂或者太长） 1 个：|102 红茶 1L：条形码 6.9E+12||没有粘贴（重复） 1 个：|花茶 2L",
         kept + "\n103 绿茶 2L null null\n104 花茶 2L null null\n105 花茶 3L null null"},
        {"spdm", "102\t滇红\tkept\n201\t绿茶\n",
         "修改商品名称 1 个：|102 红茶 1L：红茶 → 滇红||修改拼音码 1 个：|102 红茶 1L：hc → kept||"
         "新增（和已有的相近） 1 个：|商品编码 201，商品名称 绿茶（已有 0101 绿茶 1L）",
         "0101 绿茶 1L 690 1\n102 滇红 1L 690 1\n201 绿茶 null null null"},
        {"spdm", "201\n\n202\n", "新增 2 个：|商品编码 201|商品编码 202",
         kept + "\n201 null null null null\n202 null null null null"},
        {"spdm", "品牌\t进价\n清源\t2\n", "没有粘贴（不完整） 1 个：|清源 2||没有粘贴（没有这一列） 1 个：|品牌", kept},
        {"spmc", "品名\n龙井\n", "修改商品名称 1 个：|0101 绿茶 1L：绿茶 → 龙井",
         "0101 龙井 1L 690 1\n102 红茶 1L 690 1"},
        {"dj", "一月\n2\n3\n4\n",
         "修改单价 2 个：|102 红茶 1L：1.00 → 3|0101 绿茶 1L：1.00 → 2||没有粘贴（不完整） 1 个：|4||"
         "没有粘贴（当作表头） 1 个：|一月",
         "0101 绿茶 1L 690 2\n102 红茶 1L 690 3"},
        {"dj", "进价\t商品成本\n\n7\t1\n", second + "||没有粘贴（没有这一列） 1 个：|商品成本", kept.chopped(1) + '7'},
        {"spdm", "品名\t进价\n红茶\n红茶\t7\n", second, kept.chopped(1) + '7'}, // the first is the title of a group
        {"dj", "1\n1\n", "没有要修改的。", kept},
        // LibreOffice omits the blank cells before the first filled one from its text; with a filter it may keep them.
        {"dj", "7\n", second, kept.chopped(1) + '7', below},
        {"dj", "\n7\n", second, kept.chopped(1) + '7', below},
        {"txm", "7\n", "修改单价 1 个：|0101 绿茶 1L：1.00 → 7", "0101 绿茶 1L 690 7\n102 红茶 1L 690 1", beside},
    };
    auto &window = open<w_spxx>("w_spxx");
    u_dw &products = window.dw_detail;
    // Each case runs twice. Answer 2 declines and must leave the list as it was; answer 1 agrees.
    for (const auto &c : cases)
        for (const int answer : {2, 1}) {
            window.pfc_rollback();
            // Where the pasted cells name no product, the lines are counted from the current row,
            // so the cursor has to be at the top.
            products.scrolltorow(1);
            products.setcolumn(c.pointedat);
            // The clipboard takes ownership of this object, so a new one is made for each round
            // and none is deleted here.
            auto *marked = new QMimeData;
            marked->setText(c.text);
            // The table shows where a lone 7 belongs. With a blank row above it, it is the price
            // of the second product; with a blank cell to its left, it goes one column right of
            // the current one, from bar code to price.
            marked->setHtml("<meta name=\"generator\" content=\"LibreOffice 7.4.7.2 (Linux)\"/><table>" + c.html);
            QApplication::clipboard()->setMimeData(marked);
            const Answers answered{c.listed == kept ? 1 : answer}; // where there is nothing to agree to
            products.pfc_pastefromexcel();
            EXPECT_EQ(answered.texts.join("").replace("\r\n", "|"), c.told);
            EXPECT_EQ(rows(products, "spdm spmc spgg txm dj"), answer == 1 ? c.listed : kept) << c.text.toStdString();
        }
}

// A blank size may match any other.
TEST_F(Products, WithTheSameNameAreDistinguishedByTheirSizes)
{
    const QString unclear = "没有粘贴（不知道是哪一个） ";
    // The stored sizes are separated by blanks, and a blank at the end adds a product without a
    // size. Width, case, spaces and the multiplication sign do not matter: １２ M×2 is 12m*2. A lone
    // product without a size accepts 12m, but when 12m and 15m are pasted together both could mean
    // it, so neither is taken.
    const struct {
        QString stored, pasted, told, listed;
    } cases[] = {
        {"8m 12m*2", "１２ M×2\t7", "修改单价 1 个", "8m 1\n12m*2 7"},
        {"8m 12m", "15m\t7", "新增（和已有的相近） 1 个", "8m 1\n12m 1\n15m 7"},
        {"8m 12m", "\t7", unclear + "1 个", "8m 1\n12m 1"},
        {"8m ", "12m\t7", unclear + "1 个", "8m 1\nnull 1"},
        {"8m ", "\t7", unclear + "1 个", "8m 1\nnull 1"},
        {"8m", "\t7", "修改单价 1 个", "8m 7"},
        {"", "12m\t7", "修改单价 1 个", "null 7"},
        {"", "12m\t7\n修正带\t15m\t8", unclear + "2 个", "null 1"},
    };
    auto &window = open<w_spxx>("w_spxx");
    for (const auto &c : cases) {
        run("delete from p_spxxb");
        // The same number serves as key and code, beginning at 101 for each case.
        for (int code = 101; const QString &size : c.stored.split(' '))
            run("insert into p_spxxb (spcode, spdm, spmc, spgg, spdl, dj) values (:code, :code, '修正带', "
                "nullif(:size, ''),"
                " '01001', 1)",
                {code++, size});
        must(sqlca.commit());
        // Reads the products that were just stored and drops the unsaved paste of the case before.
        window.pfc_rollback();
        setclipboardtext("品名\t规格\t进价\n修正带\t" + c.pasted + '\n');
        const Answers answered{1};
        window.dw_detail.pfc_pastefromexcel();
        EXPECT_TRUE(answered.texts.join("").startsWith(c.told + "："));
        EXPECT_EQ(rows(window.dw_detail, "spgg dj"), c.listed) << c.pasted.toStdString();
    }
}

// Suppliers write names, sizes and codes in their own way.
TEST_F(Products, AreNotAddedTwiceByEnterAlone)
{
    // When a product is found although the pasted name differs from the stored one, the pasted
    // name is added in brackets.
    const QString changed = "修改单价 1 个：|101 绿茶 1L：1.00 → 7",
                  renamed = "修改单价 1 个：|101 绿茶 1L（清源绿茶）：1.00 → 7";
    // The prices are those in the grid after the default button, the one Enter presses. A doubtful
    // change is offered in the box but not made: a price going from 1 to 24 leaves 1, while 1 to 7
    // is accepted. Likewise 绿茶 12L is added beside 1L as another size, but 1L*12 is not added by
    // Enter alone.
    const struct {
        QString text, told, prices, pointedat = "dj";
    } cases[] = {
        {"201\t花茶\t550ml\n", "新增 1 个：|商品编码 201，商品名称 花茶，拼音码 550ml", "1 1", "spdm"},
        {"品名规格\t进价\n绿茶（1l）\t7\n", changed, "7 1"},
        {"条码\t品名\t规格\t进价\n69010101\t清源绿茶\t1升\t7\n", renamed, "7 1"},
        {"条码\t品名\t规格\t进价\n69010101\t白茶\t1L\t8\n69010101\t绿茶\t1L\t7\n", // several colours share a bar code
         changed + "||新增 1 个：|商品名称 白茶，商品规格 1L，条形码 69010101，单价 8", "7 1 8"},
        {"货号\t条码\t进价\nQY1\t69010101\t7\n", changed, "7 1"},
        {"编码\t品名\t进价\n69010101\t清源绿茶\t7\n", renamed, "7 1"},
        {"条码\t进价\n69010101\t7\n69010103\t7\n",
         changed + "||没有粘贴（在别的类别里，或者不再使用） 1 个：|69010103 7", "7 1"},
        {"编码\t条码\t品名\t进价\n\t69010101\t红茶\t7\n101\t\t红茶\t7\n101\t69010103\t\t7\n",
         "没有粘贴（不知道是哪一个） 3 个：|69010101 红茶 7|101 红茶 7|101 69010103 7", "1 1"},
        {"编码\t品名\t规格\t条码\n101\t绿茶\t1L\t69010103\n", // corrects the bar code
         "修改条形码 1 个：|101 绿茶 1L：69010101 → 69010103", "1 1"},
        {"品名\t规格\t条码\t进价\n花茶\t1L\t无\t7\n", "新增 1 个：|商品名称 花茶，商品规格 1L，条形码 无，单价 7",
         "1 1 7"},
        {"品名\t规格\t进价\n绿茶\t1L*12\t7\n",
         "新增（和已有的相近） 1 个：|商品名称 绿茶，商品规格 1L*12，单价 7（已有 101 绿茶 1L）", "1 1"},
        {"品名\t规格\t进价\n清源绿茶\t1L\t7\n",
         "新增（和已有的相近） 1 个：|商品名称 清源绿茶，商品规格 1L，单价 7（已有 101 绿茶 1L）", "1 1"},
        {"品名\t规格\t进价\n绿茶\t12L\t7\n",
         "新增（和已有的相近） 1 个：|商品名称 绿茶，商品规格 12L，单价 7（已有 101 绿茶 1L）", "1 1 7"},
        {"编号\t品名\t规格\n1\t绿茶\t2 L\n", // a line number that looks like a code
         "新增（和已有的相近） 1 个：|商品编码 1，商品名称 绿茶，商品规格 2 L（已有 103 绿茶 2L）", "1 1"},
        {"价目表\n品名\t供货价\n绿茶1L\t7\n", "没有粘贴（没有这一列） 1 个：|供货价", "1 1"},
        {"品名\t尺寸\t进价\n红茶\t2L\t7\n",
         "新增（和已有的相近） 1 个：|商品名称 红茶，商品规格 2L，单价 7（已有 69010102 红茶 1L）", "1 1 7"},
        {"品名\t型号\t型号规格\t进价\n绿茶\tQY1\t1L\t7\n", changed + "||没有粘贴（没有这一列） 1 个：|型号", "7 1"},
        {"品名规格\t型号\t进价\n绿茶1L\tQY1\t7\n", changed + "||没有粘贴（没有这一列） 1 个：|型号", "7 1"},
        {"条码\t品名\t进价\n69010102\t滇红\t7\n", // the bar code was once scanned into the code
         "修改条形码 1 个：|69010102 红茶 1L（滇红）：无 → 69010102||"
         "修改单价 1 个：|69010102 红茶 1L（滇红）：1.00 → 7",
         "1 1"},
        {"品名\t单位\t进价\n绿茶1L\t箱\t9\n绿茶1L\t瓶\t7\n",
         "没有粘贴（不知道是哪一个） 2 个：|绿茶1L 箱 9|绿茶1L 瓶 7", "1 1"},
        {"序号\t品名\t进价\n1\t绿茶1L\t7\n2\t绿茶1L\t7\n",
         changed + "||没有粘贴（没有这一列） 1 个：|序号||没有粘贴（重复） 1 个：|2 绿茶1L 7", "7 1"},
        {"品名\t规格\t进价\n绿茶饮料\t1L\t7\n",
         "新增（和已有的相近） 1 个：|商品名称 绿茶饮料，商品规格 1L，单价 7（已有 101 绿茶 1L）", "1 1"},
        {"编码\t规格\t进价\n101\t3L\t7\n", "修改商品规格 1 个：|101 绿茶 1L：1L → 3L||" + changed, "1 1"},
        {"编码\t进价\n101\t24\n", "修改单价 1 个：|101 绿茶 1L：1.00 → 24", "1 1"}, // the price of a box
        {"编码\t包装数\t进价\n101\t24\t7\n", "修改包装数 1 个：|101 绿茶 1L：1 → 24||" + changed, "7 1"},
        {"品名\t规格\t进价\n绿茶\t1升\t7\n", changed, "7 1"},
    };
    // The bar codes become 69010101 to 69010103. The next two statements make 103 a larger 绿茶 in
    // another category and give 102 its bar code as code, with 无 in place of the bar code.
    run("update p_spxxb set dj = 1, spgg = '1L', spbzs = 1, txm = '69010' || spdm");
    run("update p_spxxb set spmc = '绿茶', spgg = '2L' where spdm = '103'");
    run("update p_spxxb set spdm = '69010102', txm = '无' where spdm = '102'");
    must(sqlca.commit());
    auto &window = open<w_spxx>("w_spxx");
    for (const auto &c : cases) {
        window.pfc_rollback();
        window.dw_detail.setcolumn(c.pointedat);
        setclipboardtext(c.text);
        QString told;
        // Keeps the text and answers with the default button, so the result is what a user gets
        // without reading.
        setmessageboxhook([&told](const MessageBoxCall &box) { return told = box.text, box.defaultbutton; });
        window.dw_detail.pfc_pastefromexcel();
        // The hook above refers to a variable of this pass of the loop, so it has to be replaced
        // before the pass ends.
        setmessageboxhook(unexpectedbox);
        EXPECT_EQ(told.replace("\r\n", "|"), c.told);
        EXPECT_EQ(rows(window.dw_detail, "dj").replace('\n', ' '), c.prices) << c.text.toStdString();
    }
}

// Web pages and phones add invisible characters.
TEST_F(Products, AreFoundDespiteInvisibleCharactersInCodesAndNames)
{
    // The invisible characters are in the stored values, not in the pasted ones. The first line
    // must be found by its code, the second by its name alone.
    run("update p_spxxb set spdm = spdm || '\u200b', spmc = spmc || '\ufeff'");
    must(sqlca.commit());
    auto &window = open<w_spxx>("w_spxx");
    setclipboardtext("编码\t名称\t单价\n101\t绿茶\t7\n\t红茶\t8\n");
    const Answers agreed{1};
    window.dw_detail.pfc_pastefromexcel();
    EXPECT_EQ(rows(window.dw_detail, "dj"), "7\n8");
}

// Nobody reads 400 lines, but everybody reads the first ones.
TEST_F(Products, ListTheMostDoubtfulChangesFirst)
{
    // All 400 products go from 10 to 11, except 1300, which goes to 110. Product 1200 also gets an
    // entirely different name.
    QString pasted = "编码\t名称\t单价\n";
    for (int code = 1000; code < 1400; code++) {
        const QString name = QString("%1号茶").arg(code);
        run("insert into p_spxxb (spcode, spdm, spmc, spdl, dj) values (:code, :code, ?, '01001', 10)", {code, name});
        pasted += QString("%1\t%2\t%3\n").arg(code).arg(code == 1200 ? "扫把" : name, code == 1300 ? "110" : "11");
    }
    must(sqlca.commit());
    auto &window = open<w_spxx>("w_spxx");
    setclipboardtext(pasted + "2000\t新品\t11\n2001\t1000号查\t11\n");
    const Answers answered{2};
    window.dw_detail.pfc_pastefromexcel();
    const QString told = answered.texts.join("").replace("\r\n", "|");
    // A long box opens with the totals. Below them the changed name comes first, and 1300, whose
    // price grows elevenfold, stands before 1000, which has the lowest code but rises by a tenth.
    EXPECT_TRUE(told.startsWith("修改商品名称 1 个，修改单价 400 个，新增（和已有的相近） 1 个，新增 1 个。||"
                                "修改商品名称 1 个：|1200 1200号茶：1200号茶 → 扫把||"
                                "修改单价 400 个：|1300 1300号茶：10.00 → 110|1000 1000号茶：10.00 → 11|"))
        << told.left(300).toStdString();
    // New products come last. The one whose name differs from 1000号茶 in a single character
    // precedes the unrelated one, although it was pasted after it.
    EXPECT_TRUE(
        told.endsWith("||新增（和已有的相近） 1 个：|商品编码 2001，商品名称 1000号查，单价 11（已有 1000 1000号茶）||"
                      "新增 1 个：|商品编码 2000，商品名称 新品，单价 11"));
}

TEST_F(Products, OutOfUseAreListedUnlessTheMachineHidesThem)
{
    // Product 102 stays in its category, so only the setting below decides whether it is listed.
    run("update p_spxxb set useit = 0 where spdm = '102'");
    must(sqlca.commit());
    auto &window = open<w_spxx>("w_spxx");
    EXPECT_EQ(rows(window.dw_detail, "spdm"), "101\n102");
    gnv_spec.of_setini("Local", "SP_Show_All", "0");
    click(window.uo_rollback); // reads again
    EXPECT_EQ(rows(window.dw_detail, "spdm"), "101");
}

TEST_F(Products, AreSavedWithOddFiguresOnlyIfTheUserAgrees)
{
    // Typed one after the other into the same product.
    const struct {
        // An empty told means that the save must go through without a question. The figures are
        // judged together with those of earlier steps: 20.4 is asked about because the wholesale
        // price is 0.98 by then. In 1\r1.2 the Return leads on to the retail price, which falls
        // from 1.3 to 1.2 while the wholesale price rises.
        QString column, typed, told;
    } steps[] = {
        {"dj", "0.85", ""},
        {"pfj", "0.98", ""},
        {"lsj", "1.3", ""},
        {"dj", "20.4", "单价 20.4 高于批发价 0.98，单价是进价"}, // the price of a box
        {"dj", "20.5", ""},                                      // the user keeps such prices
        {"dj", "0.85", ""},
        {"pfj", "1\r1.2", "批发价涨到 1，零售价却降到 1.2"}, // the price of the next product
        {"pfj", "0.85", "批发价 0.85 和单价 0.85 一样，单价是进价"},
        {"pfj", "23.5", "批发价 23.5 高于零售价 1.2，价格按单位填，不按包装填|批发价 23.5 比单价 0.85 高得多"},
        {"pfj", "\b", "批发价空着，开销售单时就没有单价；“单价”是进价"},
        {"lsj", "0.7", "零售价 0.7 不高于单价 0.85，单价是进价"},
        {"slv", "13", ""},
        {"slv", "4", "税率 4%"}, // the price of the next product
        {"slv", "0", ""},
        {"slv", "0.13", "税率 0.13%"},
        {"slv", "9", ""},
        {"slv", "12.5", "税率 12.5%"},
        {"spbzs", "0", "包装数 0"},
        {"spbzs", "24", ""},
        {"spbz", "箱", ""},
        {"spdw", "箱", "包装数 24，但是单位和包装都是箱"},
    };
    auto &window = open<w_spxx>("w_spxx");
    for (const auto &step : steps) {
        window.dw_detail.moveto(1, window.dw_detail.columnnumber(step.column));
        press(window.dw_detail, 'A', 2);
        type(window.dw_detail, step.typed + '\r');
        if (!step.told.isEmpty()) {
            // Declining stops the save and puts the cursor into the column in question.
            const Answers declined{2};
            EXPECT_EQ(window.pfc_full_update(), -1);
            EXPECT_EQ(window.dw_detail.getcolumnname(), step.column);
            // The remarks are the second paragraph of the box. The product's label is removed
            // because it is the same in all steps.
            EXPECT_EQ(declined.texts.join("").section("\r\n\r\n", 1, 1).remove("101 绿茶：").replace("\r\n", "|"),
                      step.told);
        }
        // The second attempt is agreed to and saved, so the next step starts from stored figures.
        const Answers agreed = step.told.isEmpty() ? Answers{} : Answers{1};
        EXPECT_EQ(window.pfc_full_update(), 1) << step.column.toStdString() << step.typed.toStdString();
    }

    enter(window.dw_detail, 2, "slv", "70\r");
    enter(window.dw_detail, 2, "spdm", "103\r"); // of another product
    // One answer is for the odd rate of 70, the other for the duplicate code 103, which still
    // stops the save. Once the code is corrected, the consent to the rate must hold, as no further
    // answer is provided.
    const Answers answers{1, 1};
    EXPECT_EQ(window.pfc_full_update(), -1);
    enter(window.dw_detail, 2, "spdm", "104\r");
    EXPECT_EQ(window.pfc_full_update(), 1) << "without asking again";
}

TEST_F(Products, AreSavedAfterOneLineAboutEachKindOfMistake)
{
    auto &window = open<w_spxx>("w_spxx");
    QString pasted = "编码\t名称\t单价\t零售价\n";
    // Five products with the same two mistakes: no wholesale price, and a retail price equal to
    // the purchase price.
    for (int code = 201; code <= 205; code++)
        pasted += QString("%1\t花茶%1号\t3\t3\n").arg(code);
    setclipboardtext(pasted);
    // The first answer is for the pasting, the second for the save.
    const Answers agreed{1, 1};
    window.dw_detail.pfc_pastefromexcel();
    EXPECT_EQ(window.pfc_full_update(), 1);
    // Each kind of mistake names the first product and counts the other four, so the box has two
    // lines instead of ten.
    EXPECT_EQ(agreed.texts.last().section("\r\n\r\n", 1, 1).replace("\r\n", "|"),
              "201 花茶201号：批发价空着，开销售单时就没有单价；“单价”是进价（另有 4 个）|"
              "201 花茶201号：零售价 3 不高于单价 3，单价是进价（另有 4 个）");
}

TEST_F(Products, KeepTheirUpperLimitAboveTheLower)
{
    // The text is typed into the column while the limits in upper and lower are already set. Equal
    // limits are refused, as 0 and 0 or 5 and 5 show, and a blank limit is not compared.
    const struct {
        QString column, text, upper, lower;
        bool refused;
    } cases[] = {
        {"kcsx", "1", "", "", false},     {"kcsx", "0", "", "0", true},  {"kcsx", "1", "", "0", false},
        {"kcxx", "5", "5", "", true},     {"kcxx", "", "5", "2", false}, {"kcxx", "4.99", "5", "", false},
        {"kcsx", "10", "20", "9", false}, // as numbers, not as texts
    };
    auto &window = open<w_spxx>("w_spxx");
    u_dw &grid = window.dw_detail;
    for (const auto &c : cases) {
        grid.setcell(1, "kcsx", c.upper);
        grid.setcell(1, "kcxx", c.lower);
        const Answers told = c.refused ? Answers{1} : Answers{};
        enter(grid, 1, c.column, (c.text.isEmpty() ? "\b" : c.text) + '\r');
        // A refused text holds the cursor in its column; an accepted one lets Return move on.
        EXPECT_EQ(grid.getcolumnname() == c.column, c.refused) << c.column.toStdString() << c.text.toStdString();
        type(grid, "\x1b");
    }
}

TEST_F(Products, TakeANewPriceAfterTheirFirstPurchaseOnlyWithoutStock)
{
    run("insert into p_kclog (ckcode, spcode, sltotal, logtime, cb, remark)"
        " values (31, 11, 1, '2004-02-01', 7, 'JHD')");
    // Without a stock record, or with a stock of 0 or less, the cost follows the new price to 9.
    // With 0.4 in stock it stays at 7.
    const struct {
        QString stock, cost;
    } cases[] = {{"", "9"}, {"0", "9"}, {"-1", "9"}, {"0.4", "7"}};
    for (const auto &c : cases) {
        // The previous case changed the price and perhaps the cost, so both are set back to 7.
        run("update p_spxxb set dj = 7, cbj = 7 where spcode = 11");
        run("delete from p_spkcb");
        if (!c.stock.isEmpty())
            run("insert into p_spkcb (ckcode, spcode, sltotal) values (31, 11, ?)", {c.stock});
        must(sqlca.commit());
        auto &window = open<w_spxx>("w_spxx");
        enter(window.dw_detail, 1, "dj", "9\r");
        window.pfc_full_update();
        EXPECT_EQ(rows("select dj, cbj from p_spxxb where spcode = 11"), "9 " + c.cost) << c.stock.toStdString();
        click(window.uo_exit);
    }
}

TEST_F(Products, CostTheirPriceUntilTheirFirstPurchase)
{
    // The costs are moving averages. For -3 10@6, 7 pieces at 7 and 10 at 6 make 109 / 17 =
    // 6.4118; with 10@0 it is 49 / 17 = 2.8824. Where follows is true, the opening entry and the
    // documents take the last price 5 as well; otherwise they keep 7.
    const struct {
        QString movements, cost; // after an opening stock of 10 at 7; a purchase has a price, below 0 it is reopened
        bool follows, ispurged = false;
    } cases[] = {
        {"-3", "5", true},
        {"-10", "5", true},
        {"-3 10@6", "6.4118", false},
        {"-3 10@6", "6.4118", false, true},
        {"-3 10@6 -10@6", "5", true}, // at an average of 7.0001
        {"-3 10@0", "2.8824", false},
        {"-10 10@0", "5", true},           // the cost is still 单价
        {"-10 10@6 -10 10@0", "6", false}, // only the first new price meets no cost
    };
    run("update p_spxxb set pfj = 10");
    for (const auto &c : cases) {
        // The movements of each case are committed, so they have to be removed before the next
        // one.
        for (const QString table : {"p_spkcb", "p_kclog", "p_spqcb", "p_spxsdetail", "p_sprkddetail", "p_sppddetail",
                                    "p_profitlossdetail", "p_profitloss"})
            run("delete from " + table);
        run("update p_spxxb set dj = 7, cbj = 7 where spcode = 11");
        run("insert into p_spqcb (synd, spcode, ckcode, qjxh, sltotal) values (2004, 11, 31, 0, 10)");
        // Turns the opening quantity of 10 in p_spqcb into stock of warehouse 31. The function
        // returns an error text, and an empty one means success.
        EXPECT_EQ(gnv_spec.of_init_depot(2004, 31), "");
        // The documents also hold product 12, which must keep its 7 when the price of 11 changes.
        run("insert into p_spxsdetail (fplsh, detailid, spcode, costprice)"
            " values ('XSD', 1, 11, 7), ('XSD', 2, 12, 7)");
        run("insert into p_sppddetail (fplsh, detailid, spcode, cbj) values ('PDD', 1, 11, 7), ('PDD', 2, 12, 7)");
        run("insert into p_profitloss (fplsh) values ('SYD')");
        run("insert into p_profitlossdetail (fplsh, spcode, price) values ('SYD', 11, 7), ('SYD', 12, 7)");
        for (int number = 0; const QString &movement : c.movements.split(' ')) {
            const Decimal quantity = *Decimal::fromtext(movement.section('@', 0, 0));
            n_cst_spec::movement goods{31, 11, quantity};
            if (movement.contains('@'))
                goods.price = *Decimal::fromtext(movement.section('@', 1));
            // The number rises with each positive quantity only. A purchase that is reopened
            // therefore keeps its name: 10@6 and the following -10@6 are both JHD1.
            const QString document = (goods.price ? "JHD" : "XSD") + QString::number(number += quantity > 0);
            EXPECT_EQ(gnv_spec.of_addkc({goods}, false, today(), document), "");
            // For a purged purchase the line is left out, so its price can be known only from the
            // stock log. The cost must come out the same, 6.4118.
            if (goods.price && quantity > 0 && !c.ispurged)
                run("insert into p_sprkddetail (fplsh, detailid, spcode, spjj) values (?, 1, 11, ?)",
                    {document, *goods.price});
        }
        must(sqlca.commit());
        auto &window = open<w_spxx>("w_spxx");
        // Two changes, each saved, because the second one has to find its way from what the first
        // one wrote.
        for (const char *price : {"6\r", "5\r"}) {
            enter(window.dw_detail, 1, "dj", price);
            click(window.uo_save);
        }
        EXPECT_EQ(rows(window.dw_detail, "dj cbj").section('\n', 0, 0), "5 " + c.cost) << c.movements.toStdString();
        // The entry marked 建账 is the opening stock in the log.
        EXPECT_EQ(rows("select p.cbj, l.cb, s.costprice, c.cbj, d.price from p_spxxb p, p_kclog l, p_spxsdetail s,"
                       " p_sppddetail c, p_profitlossdetail d where p.spcode = 11 and l.remark = '建账'"
                       " and s.spcode = 11 and c.spcode = 11 and d.spcode = 11"),
                  c.cost + (c.follows ? " 5 5 5 5" : " 7 7 7 7"))
            << c.movements.toStdString();
        EXPECT_EQ(rows("select s.costprice, c.cbj, d.price from p_spxsdetail s, p_sppddetail c, p_profitlossdetail d"
                       " where s.spcode = 12 and c.spcode = 12 and d.spcode = 12"),
                  "7 7 7");
        click(window.uo_exit);
    }
}

TEST_F(Products, ThatWereSetUpWithoutAPriceTakeALaterOne)
{
    run("update p_spxxb set pfj = 10");
    // The products have no price yet, so their opening stock and sales stand at a cost of 0.
    run("insert into p_spqcb (synd, spcode, ckcode, qjxh, sltotal) values (2004, 11, 31, 0, 5), (2004, 12, 31, 0, 5)");
    EXPECT_EQ(gnv_spec.of_init_depot(2004, 31), "");
    run("insert into p_spxsdetail (fplsh, detailid, spcode, costprice) values ('XSD', 1, 11, 0), ('XSD', 2, 12, 0)");
    must(sqlca.commit());
    auto &window = open<w_spxx>("w_spxx");
    for (const char *price : {"9\r", "8\r"}) { // the second one finds a cost
        enter(window.dw_detail, 1, "dj", price);
        click(window.uo_save);
    }
    // The sale and the log entry of product 11 end at 8 like its price and cost. Product 12 got no
    // price and keeps its zeros.
    EXPECT_EQ(rows("select dj, cbj, cb, costprice from p_spxxb p join p_kclog l on l.spcode = p.spcode"
                   " join p_spxsdetail d on d.spcode = p.spcode order by spdm"),
              "8 8 8 8\nnull null 0 0");
}

TEST_F(Products, KeepTheirCostWhenTheStockCannotBeRead)
{
    const QString before = rows("select dj, cbj from p_spxxb where spcode = 11");
    auto &window = open<w_spxx>("w_spxx");
    enter(window.dw_detail, 1, "dj", "1\r");
    // The table disappears after the price was typed, so it is the save that fails to read the
    // stock. Neither the price nor the cost may be stored then.
    run("alter table p_spkcb rename to elsewhere");
    must(sqlca.commit());
    const Answers told{1};
    EXPECT_EQ(window.pfc_full_update(), -1);
    EXPECT_EQ(told.texts.size(), 1);
    EXPECT_EQ(rows("select dj, cbj from p_spxxb where spcode = 11"), before);
    window.pfc_rollback();
}

TEST_F(Products, FollowTheirCategory)
{
    const QString categories = "select val, display, theend from t_dict where dictid = 'SPDL' order by val";
    auto &window = open<w_spxx>("w_spxx");
    const auto current = [&] { return window.tv_main.of_currentitemhandle(); };
    QString code, name;
    // The dialog opens inside the call on the tree and takes code and name by reference, so they
    // have to be set before each call.
    const InDialogs dialogs([&](Window &dialog) {
        auto &edit = static_cast<w_dict_edit &>(dialog);
        edit.sle_code.settext(code);
        edit.sle_name.settext(name);
        click(edit.cb_ok);
    });

    // The dialog holds just the last three digits. Below 01 the code 007 makes 01007, and the
    // products of 01001 move along with their category.
    code = "007", name = "热饮";
    window.tv_main.of_modify(current());
    EXPECT_EQ(rows(categories), "01 饮料 0\n01007 热饮 1\n02 纸品 1");
    EXPECT_EQ(rows("select spdm from p_spxxb where spdl = '01007'"), "101\n102");
    EXPECT_EQ(rows(window.dw_detail, "spdm"), "101\n102");

    // Products out of use must still prevent the deletion of their category.
    run("update p_spxxb set useit = 0");
    must(sqlca.commit());
    {
        // The first answer confirms the deletion, the second closes the box that refuses it.
        const Answers answers{1, 1};
        window.tv_main.of_deleteitem(current());
        EXPECT_EQ(answers.texts.last(), "删除数据出现错误!\r\n\r\n已经有属于本类别的商品，不能删除！");
    }
    choose(window, "02");
    // With its first child 02 is no longer an end of the tree, so its theend goes from 1 to 0.
    // Deleting the child sets it back to 1.
    code = "001", name = "抽纸";
    window.tv_main.of_addchild(current());
    EXPECT_EQ(rows(categories), "01 饮料 0\n01007 热饮 1\n02 纸品 0\n02001 抽纸 1");
    choose(window, "02001");
    const Answers sure{1};
    window.tv_main.of_deleteitem(current());
    EXPECT_EQ(rows(categories), "01 饮料 0\n01007 热饮 1\n02 纸品 1");
}

TEST_F(Products, KeepTheirInputWhileTheCategoriesChange)
{
    auto &window = open<w_spxx>("w_spxx");
    enter(window.dw_detail, 1, "spmc", "青茶"); // still being typed
    // Another desk gives the open category a new code and moves its products, renames 02 and adds
    // two categories.
    run("update t_dict set val = '01002' where val = '01001'; update p_spxxb set spdl = '01002' where spdl = '01001';"
        "update t_dict set display = '纸' where dictid = 'SPDL' and val = '02';"
        "insert into t_dict (dictid, val, display) values ('SPDL', '02001', '抽纸'), ('SPDL', '03', '酒')");
    must(sqlca.commit());
    window.of_activated();
    // The old 01001 stays beside the new 01002 because its rows hold unsaved input. It disappears
    // after the save, when the rollback reads the tree again.
    EXPECT_EQ(outline(window.tv_main), "01 饮料(01001 茶 01002 茶) 02 纸(02001 抽纸) 03 酒");
    EXPECT_EQ(window.pfc_full_update(), 1);
    click(window.uo_rollback);
    EXPECT_EQ(outline(window.tv_main), "01 饮料(01002 茶) 02 纸(02001 抽纸) 03 酒");
    EXPECT_EQ(rows(window.dw_detail, "spmc"), "青茶\n红茶");
}

TEST_F(Products, GetCategoriesFromTwoDesksAtOnce)
{
    // Stands for the other desk, which stores a category without this window knowing.
    const auto elsewhere = [](const QString &code) {
        run("insert into t_dict (dictid, val, display) values ('SPDL', ?, '茶具'); commit", {code});
    };
    auto &window = open<w_spxx>("w_spxx"); // at 01001
    elsewhere("01002");
    QStringList offered;
    const InDialogs dialogs([&](Window &dialog) {
        auto &edit = static_cast<w_dict_edit &>(dialog);
        offered.append(edit.sle_code.text());
        // The first dialog has already offered 003 when the other desk takes that code, so saving
        // it must be refused. The second dialog finds it taken and offers 004.
        if (offered.size() == 1)
            elsewhere("01003");
        type(edit.sle_name, "花茶\r");
    });
    {
        const Answers told{1};
        window.tv_main.of_addbrother(window.tv_main.of_currentitemhandle());
        EXPECT_EQ(told.texts.join(""), "增加数据出现错误!\r\n\r\n编码 01003 已经存在！");
    }
    window.tv_main.of_addbrother(window.tv_main.of_currentitemhandle());
    EXPECT_EQ(offered.join(' '), "003 004");
    EXPECT_EQ(outline(window.tv_main), "01 饮料(01001 茶 01002 茶具 01003 茶具 01004 花茶) 02 纸品");
}

TEST_F(Products, LoseNoCategoryThatChangedWhileADialogWasOpen)
{
    const QString categories = "select val, display from t_dict where dictid = 'SPDL' order by val";
    const QString gone = "delete from t_dict where dictid = 'SPDL' and val = '03'",
                  renamed = "update t_dict set display = '白酒' where dictid = 'SPDL' and val = '03'",
                  parent = "insert into t_dict (dictid, val, display) values ('SPDL', '03009', '啤酒')";
    // The action is what the user does with category 03, and meanwhile is what another desk does
    // to it after the tree was read.
    const struct {
        void (u_tv_db_ex::*action)(int);
        QString meanwhile;
    } cases[] = {{&u_tv_db_ex::of_addchild, gone},
                 {&u_tv_db_ex::of_modify, renamed},
                 {&u_tv_db_ex::of_modify, parent},
                 {&u_tv_db_ex::of_deleteitem, parent}};
    auto &window = open<w_spxx>("w_spxx");
    u_tv_db_ex &tree = window.tv_main;
    const InDialogs dialogs([](Window &dialog) {
        auto &edit = static_cast<w_dict_edit &>(dialog);
        // A code of two digits belongs to a category at the top, one of three digits to a child,
        // and the new code must have the same length.
        edit.sle_code.settext(edit.sle_code.text().size() == 2 ? "07" : "007");
        type(edit.sle_name, "新\r");
    });
    for (const auto &c : cases) {
        run("delete from t_dict where dictid = 'SPDL' and val >= '03';"
            "insert into t_dict (dictid, val, display) values ('SPDL', '03', '酒'); commit");
        // The tree reads 03 before the change below, so the action works on an outdated item.
        click(window.uo_rollback);
        run(c.meanwhile + "; commit");
        // Read after the other desk's change, so equality at the end shows that the refused action
        // wrote nothing and undid nothing.
        const QString before = rows(categories);
        // A deletion asks for confirmation first and therefore needs one more answer than the
        // other actions.
        const Answers told = c.action == &u_tv_db_ex::of_deleteitem ? Answers{1, 1} : Answers{1};
        (tree.*c.action)(tree.of_getitem_by_data("03"));
        EXPECT_EQ(rows(categories), before) << c.meanwhile.toStdString();
    }
}
