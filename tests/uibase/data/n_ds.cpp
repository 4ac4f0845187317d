/*
 * Runs n_ds, a row store without a screen, against the company database through the global
 * connection sqlca. Rows come from SELECT text, are edited with setitem and go back with update.
 * The tests follow both the good path and the failures: a refused query, a duplicate code, a lost
 * connection and a file locked by a second Transaction. An Answers object replies to the message
 * boxes in turn and keeps their texts for comparison.
 */
#include "uibase/data/n_ds.h"

#include "platform/ui/application.h"
#include "tests/company.h"

class SqlRows : public CompanyTest
{
};

TEST_F(SqlRows, AreThoseOfTheSelect)
{
    // The quote is doubled here because it stands inside an SQL literal. The query below binds the
    // same name as a parameter, so there it is written plainly.
    run("insert into p_stock (ckcode, ckmc) values (2, '一号'), (3, 'O''Neill 100%_')");
    n_ds ds;
    QString error;
    EXPECT_TRUE(ds.of_getdatafromsql("select ckcode, ckmc from p_stock where ckmc = :name", error, {"O'Neill 100%_"}));
    EXPECT_EQ(rows(ds, "ckcode ckmc"), "3 O'Neill 100%_");

    // A refused SELECT keeps the rows.
    EXPECT_FALSE(ds.of_getdatafromsql("select nothing from p_stock", error));
    EXPECT_FALSE(error.isEmpty());
    EXPECT_EQ(ds.rowcount(), 1);

    // A failure while reading is returned without an error box.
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
    // Row 1 already holds the code 00, so the save runs into the unique code.
    ds.setitem(2, "yhdm", "00");
    const Answers answers{1, 1, 1};
    EXPECT_EQ(ds.update(), -1);
    // Only the first two lines of the box are compared, the explanation and the error number.
    EXPECT_EQ(answers.texts.first().section("\r\n", 0, 1), "不允许重复的项目，出现重复值!\r\n出错代号=-196");

    sqlca.disconnect();
    EXPECT_EQ(ds.retrieve(), -1);
    EXPECT_EQ(answers.texts.value(1).section("\r\n", 0, 0), "连接数据库失败!");
    // A fresh n_ds has no connection set at all, which gets a different text from one whose
    // connection was closed.
    EXPECT_EQ(n_ds().retrieve(), -1);
    EXPECT_EQ(answers.texts.value(2).section("\r\n", 0, 0), "连接数据库失败(事务对象配置不完整)!");
}

TEST_F(SqlRows, KeepTheirChangesWhileAnotherProgramWrites)
{
    n_ds ds;
    QString error;
    ASSERT_TRUE(ds.of_getdatafromsql("select yhcode, yhmc from p_yhxxb", error));
    ds.setitem(1, "yhmc", "林芳");
    run("pragma busy_timeout = 0"); // spares the test the seconds of waiting
    Transaction other;
    ASSERT_EQ(other.connect(file), 0);
    // The update is left uncommitted, so the second connection holds the write lock on the file
    // until its commit below.
    ASSERT_FALSE(other.exec("update p_dwxxb set tel = '1'"));

    const Answers answers{1};
    EXPECT_EQ(ds.update(), -1);
    EXPECT_EQ(answers.texts.value(0).section("\r\n", 0, 1), "数据文件正被其他程序使用，请稍后再试！\r\n出错代号=-12");
    // The failed save must not leave a transaction open on sqlca.
    EXPECT_FALSE(sqlca.ischanging());

    ASSERT_FALSE(other.commit());
    // Nothing is edited again: the row must still be marked as changed after the failure, or this
    // save would write nothing.
    EXPECT_EQ(ds.update(), 1);
    EXPECT_EQ(rows("select yhmc from p_yhxxb"), "林芳");
}

TEST_F(SqlRows, RefuseAnInvalidValueWithOneMessage)
{
    const Answers answers{1};
    EXPECT_EQ(n_ds().itemerror(1, {}, "abc"), 1);
    EXPECT_EQ(answers.texts.join('|'), "数据 abc 无效!");
}

TEST_F(SqlRows, AreReadLaterOrThroughAnotherConnection)
{
    n_ds ds;
    QString error;
    ASSERT_TRUE(ds.of_getdatafromsqlwithnoretrieve("select yhdm from p_yhxxb", error));
    // The query is only stored, and retrieve() reads its one row.
    EXPECT_EQ(ds.rowcount(), 0);
    EXPECT_EQ(ds.retrieve(), 1);

    Transaction other;
    ASSERT_EQ(other.connect(file), 0);
    // With sqlca closed, the rows can come only from the connection passed as an argument.
    sqlca.disconnect();
    EXPECT_TRUE(ds.of_getdatafromsql("select yhdm from p_yhxxb", error, other));
    EXPECT_EQ(rows(ds, "yhdm"), "00");
}

TEST_F(SqlRows, GetHiddenComputedColumns)
{
    n_ds ds;
    QString error;
    ASSERT_TRUE(ds.of_getdatafromsql("select 'x~y\"' as a", error));
    // The expression is put between single quotes, so its tildes are doubled and its single quotes
    // get a tilde, while the double quote stays as it is.
    EXPECT_TRUE(ds.of_mk_jsl("c1", R"(if(a='x~y"',1,0))").contains(R"(  expression='if(a=~'x~~y"~',1,0)'  b)"));
    // Inside an expression the tilde is an escape too. Thus 'x~~y"' means x~y", equals column a
    // and yields 7.
    EXPECT_EQ(ds.of_c_jsl("c1", R"(if(a='x~~y"',7,0))"), 1);
    EXPECT_EQ(ds.describe("evaluate('c1',1)"), "7");

    const QString before = ds.describe("grid.syntax");
    // An existing name, an incomplete expression and a name that carries a property with it. Each
    // must be refused and leave the definition as it was.
    const std::pair<QString, QString> refused[] = {{"c1", "1"}, {"c2", "nothing +"}, {"c3 visible=1", "1"}};
    for (const auto &[name, expression] : refused)
        EXPECT_EQ(ds.of_c_jsl(name, expression), -1) << name.toStdString();
    EXPECT_EQ(ds.describe("grid.syntax"), before);
}

TEST_F(SqlRows, IgnoreAFailedExpressionOnlyWhenAskedTo)
{
    n_ds ds;
    for (const QString asked : {"ExceptionIgnore!", "exceptionignore!", ""}) {
        message.stringparm = asked;
        // Only the spelling with capitals is expected to answer 1. The text of the error is
        // recorded in each case.
        EXPECT_EQ(ds.error(7, "no cell", {}, {}, 0, 0), asked.startsWith('E'));
        EXPECT_EQ(platform::error.text, "no cell");
    }
}
