#include "uibase/data/n_ds.h"

#include "tests/company.h"

class SqlRows : public CompanyTest
{
};

TEST_F(SqlRows, AreThoseOfTheSelect)
{
    run("insert into p_stock (ckcode, ckmc) values (2, '一号'), (3, 'O''Neill 100%_')");
    n_ds ds;
    QString error;
    EXPECT_TRUE(ds.of_getdatafromsql("select ckcode, ckmc from p_stock where ckmc = :name", error, {"O'Neill 100%_"}));
    EXPECT_EQ(rows(ds, "ckcode ckmc"), "3 O'Neill 100%_");

    // A refused text leaves them.
    EXPECT_FALSE(ds.of_getdatafromsql("select nothing from p_stock", error));
    EXPECT_FALSE(error.isEmpty());
    EXPECT_EQ(ds.rowcount(), 1);

    // A failure while reading is told to the caller alone.
    EXPECT_FALSE(ds.of_getdatafromsql("select json(ckmc) from p_stock", error));
    EXPECT_FALSE(error.isEmpty());
    EXPECT_EQ(ds.rowcount(), 0);
}

TEST_F(SqlRows, ExplainARefusedSave)
{
    run("insert into p_yhxxb (yhcode, yhdm, yhmc) values (2, '01', '林芳')");
    n_ds ds;
    QString error;
    ASSERT_TRUE(ds.of_getdatafromsql("select yhcode, yhdm from p_yhxxb order by yhcode", error));
    ds.setitem(2, "yhdm", "00");
    const Answers answers{1};
    EXPECT_EQ(ds.update(), -1);
    EXPECT_EQ(answers.texts.first().section("\r\n", 0, 1), "不允许重复的项目，出现重复值!\r\n出错代号=-196");
}
