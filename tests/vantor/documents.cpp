/*
 * Tests the rules for business documents: the next free number of a kind and day, whether a
 * document may still be changed, whether a master record may be deleted, and which window opens
 * for a number. The tests insert the rows that a rule looks for and ask gnv_spec. Where cases run
 * in a loop on the database, a rollback after each one keeps its rows from influencing the next.
 */
#include "platform/ui/lifecycle.h"
#include "tests/company.h"
#include "vantor/n_cst_spec.h"

namespace
{
// Collects the calls outside the sheets, since the test gets no pointer to the windows that are
// created by name.
QStringList shown;

class Sheet : public Window
{
    Q_OBJECT
public:
    // Q_INVOKABLE makes the function callable by name through Qt's meta-object system, without
    // knowing the type Sheet. The class is defined in a source file, hence the moc include at the
    // end.
    Q_INVOKABLE void wf_goto_no(const QString &number) { shown.append(classname() + ' ' + number); }
};
}

class Numbering : public CompanyTest
{
};

TEST_F(Numbering, ContinuesTheGreatestNumberOfKindAndDay)
{
    // A number is the kind, the day as yymmdd and a counter of at least three digits. After 999
    // comes 1000, and then the greatest must not be found by comparing text, where XSD0402101000
    // sorts before XSD040210999. Small letters are accepted, but the new number has capitals.
    const struct {
        QString table, stored, kind, next;
    } cases[] = {
        {"p_spxs (fplsh, saletype)", "XSD040210007", "XSD", "XSD040210008"},
        {"p_spxs (fplsh, saletype)", "xsd040210007", "xsd", "XSD040210008"},
        {"p_spxs (fplsh, saletype)", "XSD040210999", "XSD", "XSD0402101000"},
        {"p_spxs (fplsh, saletype)", "XSD040210999 XSD0402101000", "XSD", "XSD0402101001"},
        {"p_spxs (fplsh, saletype)", "XSD040209050 XSD040211050", "XSD", "XSD040210001"}, // other days
        {"p_spxs (fplsh, saletype)", "XTH040210003", "XSD", "XSD040210001"},              // another kind
        {"p_sprkd (fplsh, rkfplx)", "JHD040210001", "JHD", "JHD040210002"},
        {"p_payment (fplsh, djtype)", "XOK040210001", "XOK", "XOK040210002"},
        {"p_sppd (fplsh, pdtype)", "PDD040210001", "pdd", "PDD040210002"},
        {"p_spdb (fplsh, remark)", "DBD040210001", "dbd", "DBD040210002"},
        {"p_profitloss (fplsh, remark)", "SYD040210001", "SYD", "SYD040210002"},
        {"p_fp (fplsh, lb)", "FAP040210001", "FAP", "FAP040210002"},
    };
    for (const auto &c : cases) {
        // A case can store several numbers, separated by blanks; the x merely fills the second
        // column.
        for (const QString &number : c.stored.split(' '))
            run("insert into " + c.table + " values (?, 'x')", {number});
        EXPECT_EQ(gnv_spec.of_getnextval(c.kind), c.next) << "after " << c.stored.toStdString();
        sqlca.rollback();
    }
}

TEST_F(Numbering, SaysWhyThereIsNoNumber)
{
    // An unknown kind, an empty one, one with quotes and one with a blank inside are each refused
    // with the same box and an empty number.
    for (const QString &kind : {QString("SK"), QString(), QString("XSD' or '1"), QString("D J")}) {
        // Created anew for each kind, so that each must bring exactly one box.
        Answers answers{1};
        EXPECT_EQ(gnv_spec.of_getnextval(kind), "") << kind.toStdString();
        EXPECT_EQ(answers.texts, QStringList{"意外的单据！无法产生单据号！"});
    }
    // FAP is a known kind, so the failure now comes from the database. Its wording is left open;
    // the box just has to say something.
    run("drop table p_fp");
    Answers answers{1};
    EXPECT_EQ(gnv_spec.of_getnextval("FAP"), "");
    EXPECT_FALSE(answers.texts.value(0).isEmpty());
}

class Documents : public CompanyTest
{
};

TEST_F(Documents, CannotBeReopenedOnceTheyArePaidOrInvoiced)
{
    // The payment blocks the document it names in ywfplsh even with an amount of 0 in bck.
    run("insert into p_paymentdetail (fplsh, detailid, ywfplsh, bck) values ('XSK040210001', 1, 'XSD040210001', 0)");
    run("insert into p_fpdetail (fplsh, detailid, djfplsh) values ('FAP040210001', 1, 'XSD040210002')");
    EXPECT_EQ(gnv_spec.of_canmodify_dj("XSD", "XSD040210001"), false);
    // The invoice stores the number in capitals, and it has to be found for small letters too.
    EXPECT_EQ(gnv_spec.of_canmodify_dj("XSD", "xsd040210002"), false);
    EXPECT_EQ(gnv_spec.of_canmodify_dj("XSD", "XSD040210003"), true);
    run("drop table p_fpdetail");
    // The answer has a third state: a failed query must not pass for a yes or a no.
    EXPECT_TRUE(gnv_spec.of_canmodify_dj("XSD", "XSD040210003").failed());
}

TEST_F(Documents, ProtectTheRecordsThatTheyName)
{
    // The type in khlx decides the word in the refusal: 供应商 for 01 and 客户 for 02.
    run("insert into p_khxxb (khcode, khmc, khlx) values (11, '供应商', '01'), (12, '客户', '02')");
    // Item 31 has 5 in one warehouse and -5 in the other, which adds up to 0 and counts as no
    // stock, while warehouse 21 by itself still holds 5. As little as 0.0001 of item 32 is enough
    // to refuse.
    run("insert into p_spkcb values (21, 31, 5), (22, 31, -5), (22, 32, 0.0001)");
    // Item 33 and warehouse 23 appear just in this stock count, which does not protect them from
    // deletion.
    run("insert into p_sppddetail (fplsh, detailid, spcode) values ('PDD040210001', 1, 33)");
    run("insert into p_sppd (fplsh, ckcode) values ('PDD040210001', 23)");
    // An empty answer allows the deletion. Where document is empty, the rows inserted above
    // decide; the key may be in small letters, and an unknown one such as XX refuses nothing.
    const struct {
        QString document, key;
        int code;
        QString answer;
    } cases[] = {
        {"", "CK", 21, "该仓库还有库存，如果要删除，请先将该仓库的库存盘为0！"},
        {"", "ck", 23, ""}, // only counted
        {"", "SP", 32, "该商品还有库存，如果要删除，请先将该商品的库存盘为0！"},
        {"", "SP", 31, ""}, // 5 and -5
        {"", "SP", 33, ""}, // only counted
        {"", "KH", 12, ""},
        {"", "XX", 12, ""},
        {"p_spxs (fplsh, saletype, khcode) values ('1', 'XSD', 12)", "KH", 12, "该客户已经有单据，不能删除！"},
        {"p_sprkd (fplsh, rkfplx, khcode) values ('1', 'JHD', 11)", "kh", 11, "该供应商已经有单据，不能删除！"},
        {"p_payment (fplsh, djtype, khcode) values ('1', 'XSK', 12)", "KH", 12, "该客户已经有单据，不能删除！"},
        {"p_paymentother (djtype, khcode) values ('SK', 12)", "KH", 12, "该客户已经有单据，不能删除！"},
        {"p_fp (fplsh, khcode) values ('1', 12)", "KH", 12, "该客户已经有单据，不能删除！"},
        {"p_spxsdetail (fplsh, detailid, spcode) values ('1', 1, 31)", "SP", 31, "该商品已经有单据，不能删除！"},
        {"p_sprkddetail (fplsh, detailid, spcode) values ('1', 1, 31)", "SP", 31, "该商品已经有单据，不能删除！"},
        {"p_spdbdetail (fplsh, spcode) values ('1', 31)", "SP", 31, "该商品已经有单据，不能删除！"},
        {"p_profitlossdetail (fplsh, spcode) values ('1', 31)", "SP", 31, "该商品已经有单据，不能删除！"},
        {"p_fpdetail (fplsh, detailid, spcode) values ('1', 1, 31)", "SP", 31, "该商品已经有单据，不能删除！"},
        {"p_spxsdetail (fplsh, detailid, ckcode) values ('1', 1, 23)", "CK", 23, "该仓库已经有单据，不能删除！"},
        {"p_sprkddetail (fplsh, detailid, ckcode) values ('1', 1, 23)", "CK", 23, "该仓库已经有单据，不能删除！"},
        {"p_spdb (fplsh, dcckcode) values ('1', 23)", "CK", 23, "该仓库已经有单据，不能删除！"},
        {"p_spdb (fplsh, drckcode) values ('1', 23)", "CK", 23, "该仓库已经有单据，不能删除！"},
        {"p_profitloss (fplsh, ckcode) values ('1', 23)", "CK", 23, "该仓库已经有单据，不能删除！"},
        {"p_spxs (fplsh, saletype, handler) values ('1', 'XSD', 41)", "ZY", 41, "该职员已经有单据，不能删除！"},
        {"p_payment (fplsh, djtype, handler) values ('1', 'XSK', 41)", "ZY", 41, "该职员已经有单据，不能删除！"},
        {"p_paymentother (djtype, handler) values ('SK', 41)", "ZY", 41, "该职员已经有单据，不能删除！"},
    };
    // Keeps the common rows through the rollback after each case, which then removes just the
    // document of that case.
    must(sqlca.commit());
    for (const auto &c : cases) {
        if (!c.document.isEmpty())
            run("insert into " + c.document);
        EXPECT_EQ(gnv_spec.of_candelete(c.key, c.code), c.answer) << c.document.toStdString() << c.code;
        sqlca.rollback();
    }
}

TEST_F(Documents, OpenInTheirOwnWindows)
{
    QStringList asked;
    // Stands in for the check of rights: it notes what was asked and refuses items that contain
    // 进货单, which is why no window opens for the JHD number.
    f_validate_privilege = [&](const QString &root, const QString &item, const QString &user, bool) {
        asked.append(root + ' ' + item + ' ' + user);
        return !item.contains("进货单");
    };
    for (const char *name : {"w_kh_wl_xsd", "w_gys_wl_jhd"})
        registerclass(name, [] { return new Sheet; });
    // Two sales numbers and one purchase number lead to a question about rights. XOD, the bare XS
    // and the empty text open nothing and ask nothing, so three questions remain.
    for (const char *number : {"xsd040210001", "XSD040210002", "JHD040210001", "XOD040210001", "XS", ""})
        gnv_spec.of_showno(number);
    // The number reaches the window as it was typed, small letters included.
    EXPECT_EQ(shown, QStringList({"w_kh_wl_xsd xsd040210001", "w_kh_wl_xsd XSD040210002"}));
    EXPECT_EQ(asked.size(), 3);
    EXPECT_EQ(asked.value(0), "01 m_jxc_main.m_客户.m_销售清单 00");
    // The function holds a reference to the local asked and must not outlive this test.
    f_validate_privilege = {};
    Lifecycle::deleteall();
}

#include "documents.moc"
