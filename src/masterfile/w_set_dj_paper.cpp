/*
 * Edits the paper settings in a dialog: open() reads them, and save() checks the sizes, updates
 * and then finishes the transaction.
 */
#include "masterfile/w_set_dj_paper.h"

#include "services/globals.h"
#include "services/messages.h"

w_set_dj_paper::w_set_dj_paper() : w_response({.title = "单据纸张设置", .width = 1742, .height = 720})
{
    dw_1.setdataobject("d_user_paper");
    dw_1.i_b_auto_addrow_when_downarrow = false;
    setcancelbutton(&cb_2);
}

int w_set_dj_paper::open()
{
    w_response::open();
    dw_1.settransobject(sqlca);
    return dw_1.retrieve();
}

int w_set_dj_paper::save()
{
    // Takes over the text still being typed, so that the checks see it.
    if (dw_1.accepttext() != 1)
        return 0;
    if (dw_1.rowcount() && dw_1.getitem(1, "useit").text() == "1") // custom paper needs all three
        for (const char *column : {"paperwidth", "paperheight", "rowsofpage"})
            if (!(dw_1.getitem(1, column).number() > 0)) {
                f_msginfo("请输入纸宽、纸高和每页行数！");
                dw_1.moveto(1, dw_1.columnnumber(column));
                return dw_1.setfocus();
            }
    // The change flags are kept until the transaction has finished. If that fails, the rows still
    // count as changed and can be saved again.
    if (dw_1.update(true, false) < 1)
        return sqlca.rollback();
    const QString refusal = sqlca.of_finish();
    return refusal.isEmpty() ? dw_1.resetupdate() : f_msgerr(refusal);
}
