/*
 * Fills a small company with documents whose sums can be checked by hand, then retrieves report
 * definitions directly, without their windows. The first test compares the columns that the
 * selects return, the second the values that definitions compute from them. The constructor runs
 * for each test, so both start with the same rows, and a change to one of these can touch many
 * expected texts. Most documents are there to be counted once or to be left out for one reason:
 * their state, their kind or their date.
 */
#include "business/business.h"
#include "depot/depot.h"
#include "invoicing/invoicing.h"
#include "querybook/querybook.h"
#include "tests/company.h"

namespace
{
// Two customers and a supplier in February: a sale, a return, a gift, a balance, purchases, payments and invoices for
// these, and documents that must not count. The products are out of use, which must not matter.
class Reports : public CompanyTest
{
protected:
    Reports()
    {
        for (const auto &load : {registerbusiness, registerdepot, registerinvoicing, registerquerybook})
            load();
        run("insert into p_khxxb (khcode, khdm, khmc, khlx) values"
            " (1, 'K1', '李四', '02'), (2, 'K2', '张记', '02'), (3, 'G1', '清源', '01')");
        run("insert into p_spxxb (spcode, spdm, spmc, spdw, spbz, spbzs, cbj, kcsx, kcxx, useit) values"
            " (11, '01', '水', '瓶', '箱', 12, 1.5, 20, 5, 0), (12, '02', '茶', '盒', '', 1, 2, 100, 10, 0)");
        run("insert into p_stock (ckcode, ckmc) values (1, '总仓')");
        // 29.5 is above the upper limit of 20 and -5 below the lower limit of 10, so each of the
        // two warnings shows once.
        run("insert into p_spkcb (ckcode, spcode, sltotal) values (1, 11, 29.5), (1, 12, -5)");

        // Only XSD1 and XTH1 count as sales in February. XZP1 is the gift and XOD1 the balance,
        // XSD2 has stat 0, and XSD3 falls on the day after the period, which tests its end.
        run("insert into p_spxs (fplsh, saletype, khcode, shsj, handler, fktj, stat, payend) values"
            " ('XSD1', 'XSD', 1, '2004-02-01', 1, 5, 100, null), ('XTH1', 'XTH', 1, '2004-02-02', 1, 5, 100, '0'),"
            " ('XZP1', 'XZP', 1, '2004-02-02', 1, 5, 100, null), ('XOD1', 'XOD', 2, '2004-02-03', 1, null, 100, null),"
            " ('XSD2', 'XSD', 2, '2004-02-03', 1, 5, 0, null), ('XSD3', 'XSD', 2, '2004-03-01', 1, 5, 100, '1')");
        // XSD1 comes to 10 * 2 - 1 + 5 * 3 = 34 at a cost of 25, XTH1 to 4 at a cost of 3. The
        // null discount must count as 0. The large quantities of XSD2 and XSD3 stand out if they
        // slip into a sum.
        run("insert into p_spxsdetail (fplsh, detailid, spcode, ckcode, shtotal, price, zk, costprice) values"
            " ('XSD1', 1, 11, 1, 10, 2, 1, 1.5), ('XSD1', 2, 12, 1, 5, 3, null, 2), ('XTH1', 1, 11, 1, 2, 2, 0, 1.5),"
            " ('XZP1', 1, 11, 1, 1, null, null, 1.5), ('XOD1', 1, -1, null, 1, 100, null, null),"
            " ('XSD2', 1, 11, 1, 70, 2, 0, 1.5), ('XSD3', 1, 11, 1, 80, 2, 0, 1.5)");
        // Only sltotal is left, from which the list for choosing documents still shows 70 * 2 =
        // 140.
        run("update p_spxsdetail set sltotal = shtotal, shtotal = null where fplsh = 'XSD2'"); // not yet delivered
        run("insert into p_sprkd (fplsh, rkfplx, khcode, dhrq, fktj, stat) values"
            " ('JHD1', 'JHD', 3, '2004-02-01', 30, 100), ('JTH1', 'JTH', 3, '2004-02-04', 30, 100),"
            " ('JZP1', 'JZP', 3, '2004-02-04', 30, 100), ('JOD1', 'JOD', 3, '2004-02-04', null, 100)");
        // JHD1 is 20 * 1.5 = 30 and JTH1 is 3, so purchases come to 27 for 18 pieces. The gift
        // JZP1 must not raise the quantity to 21.
        run("insert into p_sprkddetail (fplsh, detailid, spcode, ckcode, shtotal, spjj) values"
            " ('JHD1', 1, 11, 1, 20, 1.5), ('JTH1', 1, 11, 1, 2, 1.5), ('JZP1', 1, 11, 1, 3, 1.5),"
            " ('JOD1', 1, -1, null, 1, 50)");

        run("insert into p_payment (fplsh, djtype, khcode, djtime, zhcode, stat) values"
            " ('XSK1', 'XSK', 1, '2004-02-05', '01', 100), ('XSK2', 'XSK', 1, '2004-02-05', '01', 0),"
            " ('JHK1', 'JHK', 3, '2004-02-06', '02', 100)");
        // XSK1 leaves 34 - 10 - 0.5 = 23.5 open on XSD1, while XSK2 has stat 0 and pays nothing.
        // JHK1 settles JHD1 exactly, 28 + 2 = 30.
        run("insert into p_paymentdetail (fplsh, detailid, ywfplsh, bck, bczk) values"
            " ('XSK1', 1, 'XSD1', 10, 0.5), ('XSK2', 1, 'XSD1', 20, null), ('JHK1', 1, 'JHD1', 28, 2)");
        // The payment of 50 has no partner, so it shows among the accounts but in no partner's
        // journal. The receipt from the supplier appears in his journal as -2.
        run("insert into p_paymentother (djtype, kxxm, je, khcode, djtime, zhcode) values"
            " ('SK', '03', 8, 1, '2004-02-07', '01'), ('FK', '04', 9, 3, '2004-02-07', '01'),"
            " ('FK', '01', 50, null, '2004-02-08', '02'), ('SK', '05', 2, 3, '2004-02-09', '02')");
        run("insert into p_fp (fplsh, lb, khcode, kprq) values ('FAP1', 'XSD', 1, '2004-02-09')");
        run("insert into p_fpdetail (fplsh, detailid, djfplsh, djdetailid, spcode, sltotal, dj) values"
            " ('FAP1', 1, 'XSD1', 1, 11, 4, 2), ('FAP3', 1, 'XTH1', 1, 11, 1, 2), ('FAP4', 1, 'JHD1', 2, 11, 5, 2)");

        run("insert into p_sppd (fplsh, ckcode, pdtime, stat) values ('PDD1', 1, '2004-02-08', 100)");
        // The water was counted as 7 instead of 9, a difference of -2 worth -3 at 1.5.
        run("insert into p_sppddetail (fplsh, detailid, spcode, pdtotal, zctotal, cbj) values"
            " ('PDD1', 1, 11, 7, 9, 1.5), ('PDD1', 2, 12, null, 5, 2)"); // nobody counted the tea
        // A count with pdtype 01 must not show as a difference: the query for February still gives
        // -2, not 7.
        run("insert into p_sppd (fplsh, ckcode, pdtime, pdtype, stat) values ('PDD0', 1, '2004-02-01', '01', 100)");
        run("insert into p_sppddetail (fplsh, detailid, spcode, pdtotal, cbj) values ('PDD0', 1, 11, 9, 1.5)");
        run("insert into p_profitloss (fplsh, ckcode, djtime, stat) values ('SYD1', 1, '2004-02-08', 100)");
        run("insert into p_profitlossdetail (fplsh, spcode, detailid, sltotal, price) values ('SYD1', 11, 1, 3, 2)");
    }
};
}

TEST_F(Reports, CountWhatWasCompletedInThePeriod)
{
    // The definitions take dates as texts in this form. 2004 is a leap year, so the 29th is the
    // last day.
    const QString b = "2004年02月01日", e = "2004年02月29日";
    const Value null;
    // columns names what is read from each row and rows is the expected text, one line per row
    // with blanks between the values and the word null for an empty one. The order of the lines is
    // checked with it.
    const struct {
        QString definition;
        Arguments arguments;
        QString columns, rows;
    } cases[] = {
        // Returns are negative; gifts and balances are left out.
        {"d_report_kh_spxs_ml_total", {null, null, b, e, 1}, "khmc spdm sl je cb", "李四 01 8 15 12\n李四 02 5 15 10"},
        {"d_report_kh_spxs_ml_total", {"02", "09", b, e, 0}, "khmc spdm sl je cb", "李四 02 5 15 10"},
        {"d_report_xs_dj_ml_total", {b, e}, "fplsh je cb", "XSD1 34 25\nXTH1 -4 -3"},
        {"d_report_sp_spxs_detail", {b, e}, "fplsh spmc sl je", "XSD1 水 10 19\nXSD1 茶 5 15\nXTH1 水 -2 -4"},
        {"d_report_kh_spxs_detail", {b, "2004年03月31日", 2}, "fplsh sl je", "XSD3 80 160"},
        {"d_zy_xs_total", {b, e}, "yhmc djs je cb", "系统管理员 2 30 22"},
        {"d_zp_total", {null, null, b, e, 1}, "spdm sl cb", "01 1 1.5"},
        {"d_report_spjh_total", {null, null, b, e, 1}, "spdm sl je", "01 18 27"},
        {"d_report_spjh_detail", {null, null, b, e, 1}, "v_spjhmd_fplsh sl je", "JHD1 20 30\nJTH1 -2 -3"},
        {"d_report_gysgh_total", {b, e}, "khdm je", "G1 27"},
        {"d_spxs_daily_report",
         {b, e, null, null, 1},
         "p_spxxb_spdm xssl xsje xscb thsl thje thcb p_spxxb_flag",
         "01 10 19 15 2 4 3 1\n02 5 15 10 0 0 0 1"},
        {"d_kh_spxs_total",
         {null, null, b, e, 1},
         "p_khxxb_khdm khmc spgg xssl xsje thsl thje v_spxsmd_level",
         "K1 李四 null 15 34 2 4 1"},

        // What is still to be paid.
        {"d_xsk_ws", {null}, "fplsh yg yj", "XOD1 100 null\nXSD1 34 10.5\nXTH1 4 null"},
        {"d_jhk_ws", {3}, "p_sprkd_fplsh yg yj", "JHD1 30 30\nJOD1 50 null\nJTH1 3 null"},
        {"d_kx_xsk", {1, "XSD"}, "fplsh yj yg needmoney", "XSD1 10.5 34 23.5"},
        {"d_kx_xsk", {2, "XSD"}, "fplsh", ""},
        {"d_kx_jhk", {3, "JHD"}, "fplsh yj yg needmoney", "JHD1 30 30 0"},
        {"d_kx_jhk", {3, "JTH"}, "fplsh yj yg needmoney", "JTH1 null 3 3"},

        // Documents with their payments, and other receipts and payments of such partners.
        {"d_kh_sp_detail",
         {null, b, e, 1},
         "v_spxsmd_fplsh je kx zk",
         "SK03 8 8 0\nXOD1 100 null null\nXSD1 34 10 0.5\nXTH1 4 null null"},
        {"d_gys_sp_detail",
         {3, b, e, 0},
         "v_spjhmd_fplsh je kx zk",
         "FK04 9 9 0\nJHD1 30 28 2\nJOD1 50 null null\nJTH1 3 null null\nSK05 -2 -2 0"},
        {"d_kh_payment_detail", {null, b, e, "XSD1"}, "fplsh v_paymentmd_ywfplsh bck bczk", "XSK1 XSD1 10 0.5"},
        {"d_zh_detail",
         {b, e, null, 1, null},
         "zhmc fplsh sr zc",
         "现金 XSK1 10 null\n现金 FK04 null 9\n现金 SK03 8 null\n银行存款 JHK1 null 28\n银行存款 FK01 null 50\n"
         "银行存款 SK05 2 null"},

        {"d_sy_query", {1, b, e, 0}, "spdm pdsl pdje sysl syje", "01 -2 -3 3 6"},
        {"d_kc", {null, null, 1}, "p_spxxb_spdm slsum", "01 29.5\n02 -5"},
        {"d_report_fp_total", {b, e, "XSD"}, "fplsh je stat", "FAP1 8 0"},
        {"d_report_fp_kptj", {1, b, e, 0}, "spdm sl kpsl", "01 8 3\n02 5 null"},

        // Lists to choose documents and their lines from.
        {"d_xsd_sel", {"XSD", b, e, 0, null, 1}, "fplsh yg stat", "XSD2 140 0\nXSD1 34 100"},
        {"d_xsd_sel", {"XSD", null, null, 1, 2, 0}, "fplsh", "XSD2"},
        {"d_jhd_sel", {"JZP", b, e, 0, null, 1}, "fplsh", "JZP1"},
        {"d_kx_sel", {"JHK", b, e, 0, null, 1}, "fplsh", "JHK1"},
        {"ddw_kh", {}, "khdm", "K1\nK2"},
        {"ddw_gys", {}, "khdm", "G1"},
        {"d_fp_spjh_list", {3, "JHD", b, e, QStringList(), "FAP2"}, "fplsh kpsl", "JHD1 0"},
        {"d_fp_spxs_list",
         {1, "XSD", b, e, QStringList(), "FAP2"},
         "fplsh spdm shtotal kpsl",
         "XSD1 01 10 4\nXSD1 02 5 0"},
    };
    for (const auto &c : cases) {
        DataStore grid;
        // An unknown name is reported here; otherwise only the rows would differ.
        EXPECT_EQ(grid.setdataobject(c.definition), 1);
        grid.settransobject(sqlca);
        grid.retrieve(c.arguments);
        EXPECT_EQ(rows(grid, c.columns), c.rows) << c.definition.toStdString();
    }
}

TEST_F(Reports, ComputeWhatTheyShow)
{
    // Evaluates fields through describe, so computed objects and display attributes can be read
    // like columns. Names are separated by blanks and an empty result leaves its place empty,
    // which explains lines that begin with blanks.
    const auto shown = [](const QString &definition, const Arguments &arguments, const QString &fields) {
        DataStore grid;
        grid.setdataobject(definition);
        grid.settransobject(sqlca);
        grid.retrieve(arguments);
        QStringList lines;
        for (int row = 1; row <= grid.rowcount(); row++) {
            QStringList texts;
            for (const QString &field : fields.split(' '))
                texts << grid.describe("evaluate('" + field + "'," + QString::number(row) + ")");
            lines << texts.join(' ');
        }
        return lines.join('\n');
    };
    // Only the payment itself is totalled; the discount of 2 is not part of it.
    EXPECT_EQ(shown("d_kx_detail_gys", {"JHK1"}, "total_bck"), "28");
    // A product without a name for its package is counted in units.
    EXPECT_EQ(shown("d_kc", {Value(), Value(), 1}, "compute_1 compute_4"), "2箱5.5瓶 库存超过上限\n-5盒 库存低于下限");
    // Without a count there is no difference.
    EXPECT_EQ(shown("d_sppd_detail", {"PDD1"}, "compute_1 compute_2 compute_3"), "-2 -3 -3\n  -3");
    // Due since the 6th; today is the 10th. A balance without a term is never due.
    EXPECT_EQ(shown("d_xsk_ws", {Value()}, "yk ink"), "100 0\n23.5 255\n4 169721");
    // JHD1 is settled by payment and discount, so nothing is open. The returns get ink 169721, on
    // the purchase side as for sales.
    EXPECT_EQ(shown("d_jhk_ws", {Value()}, "yk ink"), "0 0\n50 0\n3 169721");
    const QString b = "2004年02月01日", e = "2004年02月29日";
    // The same inks apply in the journal: the receipt has 0, the sale that is due 255 and the
    // return 169721.
    EXPECT_EQ(shown("d_kh_sp_detail", {1, b, e, 0}, "ink"), "0\n255\n169721");
    // Refunds reduce the receipts.
    run("insert into p_payment (fplsh, djtype, khcode, djtime, stat) values ('XTK1', 'XTK', 1, '2004-02-05', 100)");
    // Added only now, since the checks above expect the whole 4 of XTH1 to be open.
    run("insert into p_paymentdetail (fplsh, detailid, ywfplsh, bck, bczk) values ('XTK1', 1, 'XTH1', 3, 0.25)");
    // The refund appears as -3, and both totals repeat on each row: 10 - 3 = 7 paid and 0.5 - 0.25
    // = 0.25 discount.
    EXPECT_EQ(shown("d_kh_payment_detail", {1, b, e, Value()}, "bck total_bck total_bczk"), "10 7 0.25\n-3 7 0.25");
}
