/*
 * Connects the controls with the machine's settings in gnv_spec. open() loads the depots and then
 * selects the stored one, while the check boxes read their own settings in constructor().
 */
#include "syskit/w_default.h"

#include "services/messages.h"
#include "vantor/n_cst_spec.h"

w_default::w_default() : w_response({.title = "本机设置", .width = 1600, .height = 1150})
{
    // The only button can be the cancel button, since nothing is left to save or discard on
    // closing.
    setcancelbutton(&cb_ok);
    ddlb_ck.i_s_display_col_name = "ckmc";
    ddlb_ck.i_b_inititemnochangeselection = true;
}

int w_default::open()
{
    w_response::open();
    if (const SqlError failed = ddlb_ck.of_getitemfromsql("select ckcode, ckmc from p_stock order by ckcode"))
        f_msgerr(failed.text);
    // Comes after the list is filled, because it looks for the stored ckcode among the loaded
    // rows.
    ddlb_ck.of_selectitembycolnum("ckcode", gnv_spec.of_getdepot());
    return 0;
}

int w_default::depot::selectionchanged(int index)
{
    u_ddlb_sql::selectionchanged(index);
    // Stores the ckcode rather than the name shown, so the setting survives a renamed depot.
    gnv_spec.of_setdepot(of_getcurrentbycolnamenum("ckcode"));
    return 0;
}

int w_default::option::constructor()
{
    setchecked(gnv_spec.of_getini("Local", tag()) != "0");
    return 0;
}

int w_default::option::clicked()
{
    gnv_spec.of_setini("Local", tag(), checked() ? "1" : "0");
    return 0;
}
