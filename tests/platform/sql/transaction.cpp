#include "tests/platform/database.h"

#include "platform/value/clock.h"

class Sql : public DatabaseTest
{
};

TEST_F(Sql, KeepsEarlierWorkWhenAStatementFails)
{
    Transaction other;
    ASSERT_EQ(other.connect(file), 0);
    run("insert into stock values (1, '主仓库')");
    EXPECT_EQ(sqlca.exec("insert into stock values (2, '主仓库')"), -1);
    run("create table extra (a long)");
    EXPECT_EQ(rows(other, "select count(*) from stock"), "0") << "uncommitted work is seen elsewhere";
    EXPECT_EQ(sqlca.commit(), 0);
    EXPECT_EQ(rows(other, "select ckmc from stock"), "主仓库");

    run("update stock set ckmc = 'x'");
    run("drop table extra");
    EXPECT_EQ(sqlca.rollback(), 0);
    EXPECT_EQ(rows("select ckmc, (select count(*) from extra) from stock"), "主仓库 0");
}
