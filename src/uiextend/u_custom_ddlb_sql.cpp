/*
 * Keeps the SELECT's rows in i_ds_item beside the visible entries, with i_l_currentrow as the
 * number of the chosen one. The values of the choice are read from those rows, not from the list.
 */
#include "uiextend/u_custom_ddlb_sql.h"

#include "services/messages.h"

SqlError u_custom_ddlb_sql::of_getitemfromsql(const QString &assql)
{
    reset();
    QString error;
    // Stored even if the SELECT fails, since dropdown and of_refresh run it again.
    i_s_sql = assql;
    i_b_refused = !i_ds_item.of_getdatafromsql(assql, error);
    if (i_b_refused) {
        i_ds_item.reset();
        return refusal(error);
    }
    filllist();
    return {};
}

void u_custom_ddlb_sql::filllist()
{
    // Sort before adding entries, or entry n would no longer show row n.
    i_ds_item.setsort("naturalorder(#1)");
    i_ds_item.sort();
    for (int row = 1; row <= i_ds_item.rowcount(); ++row)
        additem(i_ds_item.getitemstring(row, i_s_display_col_name).text());
    if (i_ds_item.rowcount() == 0)
        return;
    selectitem(1);
    if (!i_b_inititemnochangeselection)
        selectionchanged(1);
}

bool u_custom_ddlb_sql::of_refresh()
{
    if (i_s_sql.isEmpty())
        return true;
    // Taken before the read replaces the rows; the saved state brings them back if it fails.
    const Value chosen = hascurrent() ? i_ds_item.getitem(i_l_currentrow, 1) : Value();
    const GridCore::FullState former = i_ds_item.getfullstate();
    QString error;
    if (!i_ds_item.of_getdatafromsql(i_s_sql, error)) {
        i_ds_item.setfullstate(former);
        f_msgerr(error);
        return false;
    }
    reset();
    i_b_refused = false;
    filllist();
    // filllist has chosen the first row; this returns to the former one, and if it is gone the
    // first stays.
    of_selectitembycolstring(i_ds_item.definition().column(1).name, chosen);
    return true;
}

Value u_custom_ddlb_sql::of_getcurrentbycolnamestring(const QString &ascolname) const
{
    return hascurrent() ? i_ds_item.getitemstring(i_l_currentrow, ascolname) : Value("");
}

Value u_custom_ddlb_sql::of_getcurrentbycolnamenum(const QString &ascolname) const
{
    if (!hascurrent())
        return 0;
    const Value number = i_ds_item.getitemnumber(i_l_currentrow, ascolname);
    return number.isnull() ? number : Value(number.whole64());
}

void u_custom_ddlb_sql::of_selectitembycolstring(const QString &ascolname, const Value &asval)
{
    const int row = i_ds_item.findvalue(ascolname, asval, 1, i_ds_item.rowcount());
    if (row < 1)
        return;
    selectitem(row);
    // selectitem raises no selectionchanged, so the row is noted here.
    i_l_currentrow = row;
}

int u_custom_ddlb_sql::dropdown()
{
    // Only a failed fill is repeated; success clears the flag, so later openings do not query
    // again.
    if (!i_b_refused)
        return 0;
    const SqlError failed = of_getitemfromsql(i_s_sql);
    return failed ? f_msgerr(failed.text) : 0;
}

int u_custom_ddlb_sql::selectionchanged(int index)
{
    i_l_currentrow = index;
    return 0;
}
