#include "fun/functions.h"
#include "tests/company.h"

class Functions : public CompanyTest
{
};

TEST_F(Functions, FindWhatAPartnerOwesByName)
{
    run("insert into p_khxxb (khcode, khmc, khlx) values (11, '李四', '02'), (12, '李''四%', '02'), (13, '张三', '02'),"
        " (14, '张三', '02')");
    for (const int khcode : {11, 12, 13}) {
        run("insert into p_spxs (fplsh, saletype, khcode, stat) values (?, 'XSD', ?, 100)", {khcode, khcode});
        run("insert into p_spxsdetail (fplsh, detailid, shtotal, price) values (?, 1, 1, ?)", {khcode, khcode});
    }
    EXPECT_EQ(f_khqk("李四"), Decimal(11));
    EXPECT_EQ(f_khqk("李'四%"), Decimal(12));
    for (const QString &name : {QString("张三"), QString("李"), QString()})
        EXPECT_EQ(f_khqk(name), Decimal(0)) << name.toStdString();
}
