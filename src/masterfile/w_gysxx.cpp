/*
 * Keeps suppliers in the grid definition that customers use too, with khlx telling the two apart.
 * New rows are marked gci_provider, the key by which the window reads its rows. Edited codes are
 * trimmed and initials follow the name.
 */
#include "masterfile/w_gysxx.h"

#include "masterfile/records.h"
#include "platform/value/convert.h"

w_gysxx::w_gysxx() : w_frame_onedw_1({.main = make<main>})
{
    settitle("供应商信息");
    dw_main.setdataobject("d_khxx");
    // Only customers have a salesperson.
    dw_main.modify("handler.visible=0 handler_t.visible=0 handler.compare=no");
    dw_main.i_b_dddw_defaultvalue = false;
    dw_main.i_s_fillsequencecol = "khcode";
    dw_main.i_s_sequence = "pubsequence";
    dw_main.i_i_sequencefilltype = 3;
    dw_main.i_s_autoinccol = "khdm";
    dw_main.i_b_can_copyfromexcel = true;

    uo_print_manager.titlebandheight = 150;
    uo_print_manager.i_i_title_level_count = uo_print_manager.i_i_footer_level_count = 0;
}

int w_gysxx::pfc_before_print()
{
    uo_print_manager.maintitle = quoted(gnv_logininf.of_getconame() + "供应商基础信息");
    return 0;
}

int w_gysxx::main::pfc_afterinsertrow(int row)
{
    u_dw_custom::pfc_afterinsertrow(row);
    // Without this mark the row would not count as a supplier when the list is read again.
    return setitem(row, "khlx", gci_provider);
}

int w_gysxx::main::pfc_itemchanged(int row, const QString &column, const QString &data)
{
    f_trimcode(*this, row, {"khdm"}, column, data);
    return f_setinitials(*this, row, "khmc", column, data);
}

int w_gysxx::main::pfc_beforedeleterow(int row) { return f_askdelete("KH", getitem(row, "khcode")); }

int w_gysxx::main::pfc_beforeupdate(bool accept, bool resetflag)
{
    // Covers the suppliers deleted since the last save. If this fails, -1 is returned before the
    // base class does its part.
    if (f_deletebelongings("KH", f_deletedkeys(*this, "khcode")) < 0)
        return -1;
    return u_dw_custom::pfc_beforeupdate(accept, resetflag);
}
