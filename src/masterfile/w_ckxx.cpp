/*
 * Sets up the list of warehouses and has the shared rules check a deletion twice, when the row is
 * removed and again at the save.
 */
#include "masterfile/w_ckxx.h"

#include "masterfile/records.h"

w_ckxx::w_ckxx() : w_frame_onedw_1({.main = make<main>})
{
    settitle("仓库信息");
    dw_main.setdataobject("d_ckxx");
    dw_main.i_s_fillsequencecol = "ckcode";
    dw_main.i_s_sequence = "pubsequence";
    dw_main.i_i_sequencefilltype = 3;
    uo_filter.setvisible(false); // there are only a few warehouses
    uo_print_manager.titlebandheight = 200;
    uo_print_manager.rowsofpage = 40;
}

int w_ckxx::main::pfc_beforedeleterow(int row) { return f_askdelete("CK", getitem(row, "ckcode")); }

int w_ckxx::main::pfc_beforeupdate(bool accept, bool resetflag)
{
    // Must precede the base class: on a failure everything is rolled back already, and -1 is
    // returned without calling it.
    if (f_deletebelongings("CK", f_deletedkeys(*this, "ckcode")) < 0)
        return -1;
    return u_dw_custom::pfc_beforeupdate(accept, resetflag);
}
