/*
 * Checks how transaction objects open company files: which files connect() refuses, what the
 * delivered files hold, and how a data source name or a stored description leads to a file.
 * connect() returns 0 on success and -1 on failure. The tests take an open company from the
 * fixture and disconnect sqlca before they copy or replace its file.
 */
#include "tests/company.h"

#include "platform/system/profile.h"
#include "services/password.h"

class CompanyFile : public CompanyTest
{
};

TEST_F(CompanyFile, OpensOnlyCompanies)
{
    const QString foreign = folder.filePath("foreign.vtd"), damaged = folder.filePath("damaged.vtd");
    // Without this table the copy is still a sound database but no company. The drop is committed
    // and the connection closed first, so that the copied file includes it.
    run("drop table p_yhxxb");
    must(sqlca.commit());
    sqlca.disconnect();
    ASSERT_EQ(copyfile(file, foreign), 1);
    // The file begins with the 16 bytes that mark an SQLite database, so looking at the signature
    // alone would accept it.
    ASSERT_EQ(writebytes(damaged, QByteArray("SQLite format 3\0", 16) + QByteArray(5000, 'x')), 1);

    for (const QString &name : {QString(), folder.filePath("missing.vtd"), damaged, foreign}) {
        EXPECT_EQ(sqlca.connect(name), -1) << name.toStdString();
        EXPECT_FALSE(sqlca.sqlerrtext.isEmpty()) << name.toStdString();
        EXPECT_FALSE(sqlca.isconnected()) << name.toStdString();
    }
    // SQLite by default creates a file that it is asked to open and cannot find; a failed connect
    // must not leave one behind.
    EXPECT_FALSE(fileexists(folder.filePath("missing.vtd")));
}

TEST_F(CompanyFile, ComesWithAPasswordInitialsAndFreeKeys)
{
    for (const QString &delivered : {g_s_tpl_file, g_s_demo_file}) {
        sqlca.disconnect();
        ASSERT_EQ(copyfile(gnv_app.is_apppath() + "/" + delivered, file), 1);
        ASSERT_EQ(sqlca.connect(file), 0);
        QString stored;
        EXPECT_FALSE(sqlca.read("select yhmm from p_yhxxb where yhdm = '00'", {}, {&stored}));
        EXPECT_TRUE(checkpassword("brevak", stored));
        // coalesce lets a null count as missing just like an empty text.
        EXPECT_EQ(rows("select spmc from p_spxxb where coalesce(pycode, '') = ''"), "");
        EXPECT_EQ(rows("select khmc from p_khxxb where coalesce(pycode, '') = ''"), "");
        // New keys will be above all that are taken.
        EXPECT_EQ(rows("select count(*) from (select spcode k from p_spxxb union all select khcode from p_khxxb"
                       " union all select yhcode from p_yhxxb union all select ckcode from p_stock)"
                       " where k > (select max(sequence) from pubsequence)"),
                  "0");
    }
}

TEST_F(CompanyFile, IsFoundByItsDataSource)
{
    n_tr other;
    other.dbparm = "CommitOnDisconnect='No',ConnectString='DSN=vantor;UID=dba;PWD=x'";
    // The name vantor has no file yet. of_set_odbc_eas8 ties it to one, and the unchanged dbparm
    // then opens it.
    EXPECT_EQ(other.connect(), -1);
    EXPECT_EQ(other.of_set_odbc_eas8("vantor", file), 1);
    EXPECT_EQ(other.connect(), 0) << other.sqlerrtext.toStdString();

    // The same name now stands for a server: the old company must not open by mistake.
    EXPECT_EQ(other.of_set_odbc_asa8_client("vantor", "/no/server"), 1);
    EXPECT_EQ(other.connect(), -1);
    EXPECT_FALSE(other.isconnected());
}

TEST_F(CompanyFile, IsFoundByAStoredDescription)
{
    const QString ini = folder.filePath("connection.ini");
    setprofilestrings(ini, "公司",
                      {{"数据接口类型", "odbc"}, {"数据库类型", "eas5"}, {"数据源", "branch"}, {"数据库文件", file}});
    n_tr other;
    other.of_ini(ini, "公司");
    EXPECT_EQ(other.connect(), 0) << other.sqlerrtext.toStdString();
    // The object was connected a moment ago; a section that does not exist must not leave it with
    // the former file.
    other.of_ini(ini, "no such section");
    EXPECT_EQ(other.connect(), -1);
}

TEST_F(CompanyFile, IsDescribedInOneOfFourWays)
{
    // The driver type may be in any letter case, but a trailing blank makes it a different one,
    // and then the second argument "other" becomes dbms. For ODBC a dbparm that is given is taken
    // as it is; otherwise one is built from the data source, user and password. An empty logid
    // replaces the password too, not just the user.
    const struct {
        QString drivertype, logid, dbparm, result; // dbms, userid, dbpass and dbparm
    } cases[] = {
        {"odbc", "lin", "DSN=own", "ODBC|||DSN=own"},
        {"ODBC", "lin", "", "ODBC|||ConnectString='DSN=branch;UID=lin;PWD=secret',DelimitIdentifier='No'"},
        {"ODBC", "", "", "ODBC|||ConnectString='DSN=branch;UID=dba;PWD=kqz',DelimitIdentifier='No'"},
        {"ODBC ", "lin", "", "other|lin|secret|"},
    };
    for (const auto &c : cases) {
        n_tr described, copy;
        described.of_settran({c.drivertype, "other", "", "", c.logid, "secret", "branch", file, c.dbparm});
        EXPECT_EQ(described.of_copyto(&copy), 1);
        EXPECT_EQ(QStringList({copy.dbms, copy.userid, copy.dbpass, copy.dbparm}).join('|'), c.result);
    }
}

// To delete a last column, SQLite cuts the CREATE TABLE text at the comma before it, even one in a comment.
TEST_F(CompanyFile, LetsAnUpgradeDeleteALastColumn)
{
    EXPECT_FALSE(sqlca.upgrade("alter table p_spxxb delete pycode; alter table p_spxxb delete useit"))
        << sqlca.sqlerrtext.toStdString();
}
