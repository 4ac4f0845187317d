#pragma once

#include "uibase/data/n_ds.h"
#include "uicustom/u_custom_ddlb.h"

// A drop-down list of the rows of a SELECT, in the order of their first column.
//
//     ddlb_ck.i_s_display_col_name = "ckmc";
//     ddlb_ck.of_getitemfromsql("select ckcode, ckmc from p_stock");
//     … ddlb_ck.of_getcurrentbycolnamenum("ckcode")
class u_custom_ddlb_sql : public u_custom_ddlb
{
    Q_OBJECT
public:
    using u_custom_ddlb::u_custom_ddlb;

    QString i_s_display_col_name;               // the column that the list shows
    bool i_b_inititemnochangeselection = false; // a new list shows its first entry without choosing it

    // Fills the list and chooses the first row, with selectionchanged. A SELECT that fails leaves no rows, and is tried
    // again when the user opens the list.
    [[nodiscard]] SqlError of_getitemfromsql(const QString &assql);
    // Reads the rows again and keeps the choice, by the first column. False after an error box; nothing changes then.
    bool of_refresh();

    // Values of the chosen row; "" or 0 while there is none.
    Value of_getcurrentbycolnamestring(const QString &ascolname) const;
    Value of_getcurrentbycolnamenum(const QString &ascolname) const; // a whole number

    // Choose the first row with that value, without events. If there is none, the choice stays.
    void of_selectitembycolstring(const QString &ascolname, const Value &asval);
    void of_selectitembycolnum(const QString &ascolname, const Value &asval)
    {
        of_selectitembycolstring(ascolname, asval); // also finds a number given as text
    }

    int selectionchanged(int index) override;
    int dropdown() override;

private:
    bool hascurrent() const { return i_l_currentrow > 0 && i_l_currentrow <= i_ds_item.rowcount(); }
    void filllist();

    n_ds i_ds_item; // entry n shows row n
    QString i_s_sql;
    bool i_b_refused = false;
    int i_l_currentrow = 0;
};
