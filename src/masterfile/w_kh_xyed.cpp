/*
 * Edits customers' credit limits and refuses a change that would put the warning line above the
 * refusal line.
 */
#include "masterfile/w_kh_xyed.h"

#include "services/messages.h"

w_kh_xyed::w_kh_xyed() : w_frame_onedw_onlysave({.main = make<main>})
{
    settitle("客户信用额度");
    i_b_onlysave = true;
    dw_main.setdataobject("d_kh_xyed");
    dw_main.i_b_excel_flag = true;
}

int w_kh_xyed::main::itemchanged(int row, const Item &dwo, const QString &data)
{
    const Value limit = data;
    // Equal lines pass: with reject_line 500, an alert_line of 500 is accepted and 501 refused.
    if (dwo.name == "alert_line" && limit > getitem(row, "reject_line"))
        return f_msgerr("警报线必须小等于拒绝线");
    if (dwo.name == "reject_line" && getitem(row, "alert_line") > limit)
        return f_msgerr("拒绝线必须大等于警报线");
    return 0;
}
