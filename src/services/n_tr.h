#pragma once

#include "platform/sql/transaction.h"

// A connection as the settings or an ini file describe it.
struct str_dbconn {
    QString drivertype; // "ODBC", in any letter case, means through a data source
    QString dbtype;     // which kind of data source: EAS5, EAS6 or ACC97
    QString servername, database, logid, logpass;
    QString datasource, dbfile;
    QString dbparm; // complete parameters; if empty, ODBC gets them from the fields above
};

// The connection to the company file, with the names under which it is found.
//
// A data source is a name in the settings that stands for a company file or a server.
// dbparm names the one to connect to. A company file needs no password, so no data
// source stores one.
class n_tr : public Transaction
{
public:
    QString dbms, database, userid, dbpass, logid, logpass, servername, lock, dbparm;
    static constexpr bool autocommit = false; // work ends with commit() or rollback() only

    // Selects the data source of the next connect(), with the installation's user and password.
    void of_prepare(const QString &datasource);

    // Rolls all work back and returns the reason, since no message box may open inside a transaction:
    //     if (const SqlError failed = sqlca.exec(…))
    //         return f_msgerr(sqlca.of_undo(failed));
    QString of_undo(const SqlError &failed) { return of_undo(failed.text); }
    QString of_undo(QString refusal);
    // The last step of some work: COMMIT, or ROLLBACK if a step has failed. Returns "" or why it was rolled back.
    QString of_finish(SqlError failed = {});

    int connect();                    // to the data source in dbparm
    int connect(const QString &file); // also refuses a database that is not a company file

    // Store a data source: 1, or -1 when the settings cannot be written. Other mistakes
    // only show when connecting. The kinds differ only in name.
    int of_set_odbc_eas8(const QString &datasource, const QString &file);
    int of_set_odbc_eas6(const QString &datasource, const QString &file) { return of_set_odbc_eas8(datasource, file); }
    int of_set_odbc_eas5(const QString &datasource, const QString &file) { return of_set_odbc_eas8(datasource, file); }
    int of_set_odbc_acc97(const QString &datasource, const QString &file) { return of_set_odbc_eas8(datasource, file); }
    int of_set_odbc_asa8_client(const QString &datasource, const QString &server);
    int of_set_odbc_asa7(const QString &datasource, const QString &server)
    {
        return of_set_odbc_asa8_client(datasource, server);
    }
    int of_set_odbc(const str_dbconn &description); // by its dbtype; 0 for an unknown one

    // Read a description from a key of the settings, or from a section of an ini file.
    str_dbconn of_getdbconnection(const QString &key) const;
    str_dbconn of_getdbconnection(const QString &file, const QString &section) const;
    int of_settran(const str_dbconn &description); // takes it over, without connecting
    int of_ini(const QString &key) { return of_settran(of_getdbconnection(key)); }
    int of_ini(const QString &file, const QString &section) { return of_settran(of_getdbconnection(file, section)); }

    int of_copyto(n_tr *target) const; // the description, not the connection; -1 without a target
    QString of_geterrmsg() const;      // code and text of the last error, a line each

private:
    int refuse(const QString &text);
};
