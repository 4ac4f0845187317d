/*
 * Looks up what a partner owes by name, first by direct calls and then through grid expressions
 * over the same inserted partners.
 */
#include "fun/functions.h"
#include "tests/company.h"
#include "uibase/data/n_ds.h"

class Functions : public CompanyTest
{
};

TEST_F(Functions, FindByNameWhatAPartnerOwes)
{
    run("insert into p_khxxb (khcode, khmc, khlx) values (11, '李四', '02'), (12, '李''四%', '02'), (13, '张三', '02'),"
        " (14, '张三', '02')");
    // One unit at a price equal to the partner's code, so the amount found tells whose it is.
    for (const int khcode : {11, 12, 13}) {
        run("insert into p_spxs (fplsh, saletype, khcode, stat) values (?, 'XSD', ?, 100)", {khcode, khcode});
        run("insert into p_spxsdetail (fplsh, detailid, shtotal, price) values (?, 1, 1, ?)", {khcode, khcode});
    }
    EXPECT_EQ(f_khqk("李四"), Decimal(11));
    EXPECT_EQ(f_khqk("李'四%"), Decimal(12));
    // Two partners are named 张三, so the result is 0 although 13 owes 13.
    for (const QString &name : {QString("张三"), QString("李"), QString()})
        EXPECT_EQ(f_khqk(name), Decimal(0)) << name.toStdString();

    // Grids call them too, row by row, and get the name of the current user.
    registerfun();
    n_ds partners;
    QString error;
    ASSERT_TRUE(partners.of_getdatafromsql("select khmc from p_khxxb where khcode > 0 order by khcode", error));
    // 1 + 11 + 12 + 0 + 0, as both 张三 count as 0.
    EXPECT_EQ(partners.describe("evaluate('1 + sum(F_KHQK(khmc))',0)"), "24");
    EXPECT_EQ(partners.describe("evaluate('f_qymc() + f_getgvar(\"coname\") + f_yhmc()',1)"), "本公司本公司系统管理员");
    gnv_logininf.of_setuser("01", "陈");
    EXPECT_EQ(partners.describe("evaluate('f_qymc() + f_getgvar(\"coname\") + f_yhmc()',1)"), "本公司本公司陈");
}
