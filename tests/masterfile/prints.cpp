/*
 * Checks the printouts of the master data windows as plain text. The fixture gives the company a
 * name in quotation marks, an address and a telephone number, which must reach titles and footers
 * unchanged. Two more tests cover a missing company table and a missing customer.
 */
#include "templates/w_frame.h"
#include "tests/masterfile/masterdata.h"
#include "tests/printed.h"

class Lists : public MasterData
{
protected:
    Lists()
    {
        run("update p_dwxxb set dwmc = '\"和顺\"', addr = '青石路', tel = '0571-5550100'");
        must(sqlca.commit());
        gnv_logininf.of_refresh();
    }
};

TEST_F(Lists, PrintTheirRowsBelowTheirTitles)
{
    const struct {
        QString window, item, beginning, row;
    } cases[] = {
        {"w_spxx", "01001", "商品信息列表\n商品编码|", "\n102|红茶|"},
        {"w_gysxx", {}, "\"和顺\"供应商基础信息\n编码|", "\nG1|茶厂"},
        {"w_yhxx", "01", "\"和顺\"职员基本信息\n编码|姓名\n", "\n11|王"},
        {"w_khxx",
         {},
         "\"和顺\"客户报价单\n客户：甲店\n",
         "|1.80\n地址：青石路|邮政编码：\n联系人：|电话：0571-5550100|传真："},
        {"w_ckxx", {}, "仓库信息\n仓库名称|", "\n二号"},
        {"w_cx_kh", "21", "促销-客户\n客户：甲店\n促销期间：2004年02月01日 到 2004年02月29日\n", "\n101|绿茶|"},
        {"w_dwxx", {}, "公司名称：|\"和顺\"\n", "|0571-5550100"},
    };
    for (const auto &c : cases) {
        auto &window = open<w_frame>(c.window);
        choose(window, c.item);
        // Pages are joined by form feeds, so the beginning is tested on the first page while the
        // row may stand on a later one.
        const QString page = printed(window.uo_print_manager).join('\f');
        EXPECT_TRUE(page.startsWith(c.beginning) && page.contains(c.row)) << page.toStdString();
    }
}

TEST_F(Lists, PrintNoPriceListWithoutTheCompanysAddress)
{
    auto &window = open<w_frame>("w_khxx");
    run("drop table p_dwxxb");
    must(sqlca.commit());
    // One box is expected here, and the absent print folder shows that nothing was printed.
    const Answers told{1};
    window.uo_print.clicked();
    EXPECT_FALSE(fileexists(printfolder()));
}

TEST_F(Lists, KeepTheTitleOfAPriceListWithoutACustomer)
{
    run("delete from p_khxxb");
    must(sqlca.commit());
    auto &window = open<w_frame>("w_khxx");
    window.uo_print_manager.lefttitle1 = R"("草稿")";
    EXPECT_EQ(window.pfc_before_print(), 0);
    EXPECT_EQ(window.uo_print_manager.lefttitle1, R"("草稿")");
}
