/*
 * Finds and opens the database behind sqlca by way of data sources, which are keys in the settings
 * holding DatabaseFile and EngineName. of_prepare or of_settran writes dbparm; connect() then
 * takes the DSN from it and goes to a server or a file. of_undo and of_finish end a transaction
 * and return the reason for a failure as text, for the caller to show afterwards.
 */
#include "services/globals.h"

#include "services/n_cst_network.h"

#include "platform/system/profile.h"

#include <QRegularExpression>

n_tr sqlca;

namespace
{
const QString datasources = "HKEY_CURRENT_USER\\Software\\ODBC\\ODBC.INI\\";

// The names under which a description is stored.
const std::pair<QString, QString str_dbconn::*> fields[] = {
    {"数据接口类型", &str_dbconn::drivertype}, {"数据库类型", &str_dbconn::dbtype},
    {"服务器名称", &str_dbconn::servername},   {"数据库名", &str_dbconn::database},
    {"数据库用户名", &str_dbconn::logid},      {"数据库口令", &str_dbconn::logpass},
    {"数据源", &str_dbconn::datasource},       {"数据库文件", &str_dbconn::dbfile},
    {"连接参数", &str_dbconn::dbparm},
};

// Writes both values even though one is empty. Otherwise a source changed from a server to a file
// would keep its EngineName, which connect() prefers.
int storesource(const QString &name, const QString &file, const QString &server)
{
    const int stored = registryset(datasources + name, "DatabaseFile", file);
    // With results of 1 and -1 the smaller one reports the failure, whichever write it was.
    return std::min(stored, registryset(datasources + name, "EngineName", server));
}
}

int n_tr::refuse(const QString &text)
{
    // Disconnects first, so that the error set below is what the caller finds.
    disconnect();
    sqldbcode = OtherError;
    sqlerrtext = text;
    return sqlcode = -1;
}

// The text is taken by value, so passing sqlerrtext is fine even if the rollback changes it.
QString n_tr::of_undo(QString refusal)
{
    rollback();
    return refusal;
}

QString n_tr::of_finish(SqlError failed)
{
    // A failed step skips the commit, and a failed commit ends in the same rollback.
    if (!failed)
        failed = commit();
    return failed ? of_undo(failed) : QString();
}

void n_tr::of_prepare(const QString &datasource)
{
    dbms = "ODBC";
    dbparm = QString("CommitOnDisconnect='No',ConnectOption='SQLDRIVER_CONNECT,SQL_DRIVER_NOPROMPT',"
                     "ConnectString='DSN=%1;UID=dba;PWD=%2'")
                 .arg(datasource, n_cst_network::of_getpassword());
}

int n_tr::connect()
{
    // The name ends at a semicolon or quote: "ConnectString='DSN=shop;UID=dba'" gives shop.
    static const QRegularExpression source("\\bDSN=([^;']*)", QRegularExpression::CaseInsensitiveOption);
    const QString key = datasources + source.match(dbparm).captured(1);
    // A stored server takes precedence over a file. Its name is only a fallback for the host, see
    // of_getaddress.
    if (const QString server = registryget(key, "EngineName"); !server.isEmpty())
        return Transaction::connect(n_cst_network::of_getaddress(server));
    return connect(registryget(key, "DatabaseFile"));
}

int n_tr::connect(const QString &file)
{
    if (Transaction::connect(file) != 0)
        return sqlcode;
    int users = 0;
    // Only the existence of the table matters; the count is not used, so a file without users
    // passes too.
    if (const SqlError failed = read("select count(*) from p_yhxxb", {}, {&users}))
        return refuse(failed.code == NoSuchTable ? "这个文件不是公司的数据文件！" : failed.text);
    return sqlcode;
}

int n_tr::of_set_odbc_eas8(const QString &datasource, const QString &file) { return storesource(datasource, file, {}); }

int n_tr::of_set_odbc_asa8_client(const QString &datasource, const QString &server)
{
    return storesource(datasource, {}, server);
}

int n_tr::of_set_odbc(const str_dbconn &description)
{
    const QString type = description.dbtype.toUpper();
    // The kinds are stored alike, so the type only decides whether anything is written.
    if (type != u"EAS5" && type != u"EAS6" && type != u"ACC97")
        return 0;
    return of_set_odbc_eas8(description.datasource, description.dbfile);
}

str_dbconn n_tr::of_getdbconnection(const QString &key) const
{
    str_dbconn description;
    for (const auto &[name, field] : fields)
        description.*field = registryget(key, name);
    return description;
}

str_dbconn n_tr::of_getdbconnection(const QString &file, const QString &section) const
{
    str_dbconn description;
    for (const auto &[name, field] : fields)
        description.*field = profilestring(file, section, name);
    return description;
}

int n_tr::of_settran(const str_dbconn &description)
{
    if (description.drivertype.toUpper() != u"ODBC") {
        dbms = description.dbtype;
        servername = description.servername;
        database = description.database;
        logid = userid = description.logid;
        logpass = dbpass = description.logpass;
        dbparm = description.dbparm;
        return 1;
    }
    // The result is not checked: an unknown dbtype stores nothing, and the data source must then
    // exist already.
    of_set_odbc(description);
    dbms = "ODBC";
    dbparm = description.dbparm;
    if (dbparm.isEmpty()) {
        // A password in the description counts only together with a logid; otherwise both come
        // from the installation.
        const bool named = !description.logid.isEmpty();
        dbparm = QString("ConnectString='DSN=%1;UID=%2;PWD=%3',DelimitIdentifier='No'")
                     .arg(description.datasource, named ? description.logid : "dba",
                          named ? description.logpass : n_cst_network::of_getpassword());
    }
    return 1;
}

int n_tr::of_copyto(n_tr *target) const
{
    if (!target)
        return -1;
    for (const auto field : {&n_tr::dbms, &n_tr::database, &n_tr::logid, &n_tr::logpass, &n_tr::servername,
                             &n_tr::userid, &n_tr::dbpass, &n_tr::lock, &n_tr::dbparm})
        target->*field = this->*field;
    return 1;
}

QString n_tr::of_geterrmsg() const { return QString("出错号=%1\r\n出错文本=%2\r\n").arg(sqldbcode).arg(sqlerrtext); }
