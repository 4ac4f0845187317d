#pragma once

#include "services/globals.h"
#include "uibase/data/anygrid.h"

#include "platform/grid/datastore.h"

// The rows of a SELECT.
//
//     n_ds ds;
//     QString error;
//     if (!ds.of_getdatafromsql("select ckcode, ckmc from p_stock where lxr = ?", error, {contact}))
//         return error;
//
// Columns have the names that the SELECT gives them. When one reads a single table
// with its key, the rows can be changed and saved by update().
class n_ds : public DataStore
{
    Q_OBJECT
public:
    // False with the database's text when the SELECT is refused, which leaves the
    // former rows, or when reading fails, which leaves none.
    [[nodiscard]] bool of_getdatafromsql(const QString &as_sql, QString &as_err, const Arguments &args = {});
    [[nodiscard]] bool of_getdatafromsql(const QString &as_sql, QString &as_err, Transaction &atr_uses,
                                         const Arguments &args = {});
    [[nodiscard]] bool of_getdatafromsqlwithnoretrieve(const QString &as_sql, QString &as_err); // the columns alone

    // As retrieve(), but answers a failure and shows none; so it may stand in a transaction.
    [[nodiscard]] SqlError of_read(const Arguments &args = {});

    // A hidden computed column: the statement that adds one, and the same done here.
    static QString of_mk_jsl(const QString &name, const QString &expression) { return f_mk_jsl(name, expression); }
    int of_c_jsl(const QString &name, const QString &expression) { return f_c_jsl(*this, name, expression); }

    // Without a transaction both tell the user so.
    int retrieve(const Arguments &args = {}) override;
    int update(bool accept = true, bool resetflag = true) override;

    int dberror(int code, const QString &text, const QString &sql, Buffer buffer, int row) override;
    int itemerror(int row, const Item &dwo, const QString &data) override;
    int error(int number, const QString &text, const QString &object, const QString &script, int line,
              int action) override;

private:
    bool isbound();
    QString explained(int code, const QString &text) const;

    bool i_b_loading = false; // whoever loads gets the error as a text
    SqlError i_failure;
};
