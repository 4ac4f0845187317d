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
// Columns have the names that the SELECT gives them. If it reads a single table with its key, the rows can be changed
// and saved by update().
class n_ds : public DataStore
{
    Q_OBJECT
public:
    // False with the database's text if the SELECT is refused, which keeps the previous rows, or if reading fails,
    // which leaves none.
    [[nodiscard]] bool of_getdatafromsql(const QString &as_sql, QString &as_err, const Arguments &args = {});
    [[nodiscard]] bool of_getdatafromsql(const QString &as_sql, QString &as_err, Transaction &atr_uses,
                                         const Arguments &args = {});
    [[nodiscard]] bool of_getdatafromsqlwithnoretrieve(const QString &as_sql, QString &as_err); // the columns alone

    // As retrieve(), but returns an error instead of showing it, so that it can be used inside a transaction.
    [[nodiscard]] SqlError of_read(const Arguments &args = {});

    // of_mk_jsl returns the modify() statement that adds a hidden computed column, of_c_jsl adds it.
    static QString of_mk_jsl(const QString &name, const QString &expression) { return f_mk_jsl(name, expression); }
    int of_c_jsl(const QString &name, const QString &expression) { return f_c_jsl(*this, name, expression); }

    // Without a transaction both show an error box.
    int retrieve(const Arguments &args = {}) override;
    int update(bool accept = true, bool resetflag = true) override;

    int dberror(int code, const QString &text, const QString &sql, Buffer buffer, int row) override;
    int itemerror(int row, const Item &dwo, const QString &data) override;
    int error(int number, const QString &text, const QString &object, const QString &script, int line,
              int action) override;

private:
    bool isbound();
    QString explained(int code, const QString &text) const;

    bool i_b_loading = false; // errors are returned to the caller, not shown
    SqlError i_failure;
};
