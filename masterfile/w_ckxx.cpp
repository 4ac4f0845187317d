/*
 * Shows the warehouses in a single grid, d_ckxx, and guards their deletion in two steps. Before a
 * row is deleted, gnv_spec is asked whether its code may go, and a refusal is shown to the user.
 * Before the update, the stock rows of the deleted warehouses are removed from two tables.
 */
#include "masterfile/w_ckxx.h"

#include "services/messages.h"
#include "vantor/n_cst_spec.h"

w_ckxx::w_ckxx() : w_frame_onedw_1({.main = make<main>})
{
    settitle("仓库信息");
    dw_main.setdataobject("d_ckxx");
    dw_main.i_s_fillsequencecol = "ckcode";
    dw_main.i_s_sequence = "pubsequence";
    dw_main.i_i_sequencefilltype = 3;
    uo_filter.setvisible(false); // they are few
}

int w_ckxx::main::pfc_beforedeleterow(int row)
{
    u_dw_custom::pfc_beforedeleterow(row);
    const QString refusal = gnv_spec.of_candelete("CK", getitem(row, "ckcode"));
    return refusal.isEmpty() ? 0 : f_msginfo(refusal);
}

int w_ckxx::main::pfc_beforeupdate(bool accept, bool resetflag)
{
    const int answer = u_dw_custom::pfc_beforeupdate(accept, resetflag);
    // Walks the Delete buffer, counted from 1, unless the base class has already answered below 0.
    // The first statement that fails answers -1 and ends the loop.
    for (int row = 1; answer >= 0 && row <= deletedcount(); row++)
        for (const QString table : {"p_spkcb", "p_spqcb"})
            if (sqlca.exec("delete from " + table + " where ckcode = ?", {getitem(row, "ckcode", Delete)}) != 0)
                return -1;
    return answer;
}
