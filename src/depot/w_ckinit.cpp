/*
 * Lets the user tick warehouses and sets up the stock of each ticked one for the work year.
 * Opening the window reads the list and asks for each warehouse whether it is set up already; the
 * answer goes into the column inited, which of_init uses to pass over finished rows.
 */
#include "depot/w_ckinit.h"

#include "services/messages.h"
#include "vantor/n_cst_spec.h"

int w_ckinit::warehouses::keydown(int key, int flags)
{
    return key == EnterKey ? owner<w_ckinit>().of_init(), 1 : u_dw::keydown(key, flags);
}

w_ckinit::w_ckinit() : w_response({.title = "建账", .width = 2309, .height = 1100})
{
    setdefaultbutton(&cb_init);
    setcancelbutton(&cb_exit);
    dw_1.setdataobject("dw_cksel");
    dw_1.i_b_auto_addrow_when_downarrow = false;
    dw_1.i_l_modified_data_color = -1;
}

int w_ckinit::pfc_open()
{
    dw_1.settransobject(sqlca);
    dw_1.retrieve();
    for (int row = 1; row <= dw_1.rowcount(); row++) {
        const Reading<bool> inited =
            gnv_spec.of_already_init_depot(gnv_logininf.of_getworkyear(), dw_1.getitem(row, "ckcode"));
        if (inited.failed()) {
            f_msgerr(inited.error().text);
            return closewindow(this);
        }
        dw_1.setitem(row, "inited", int(*inited));
        dw_1.setitem(row, "sel", int(*inited));
    }
    if (const GridCore::Cell first = dw_1.nextcell({1, 0}, true); first.row)
        dw_1.moveto(first.row, first.column);
    return 0;
}

int w_ckinit::of_init()
{
    QList<int> chosen;
    for (int row = 1; row <= dw_1.rowcount(); row++)
        if (dw_1.getitem(row, "inited") == 0 && dw_1.getitem(row, "sel") == 1)
            chosen.append(row);
    if (chosen.isEmpty()) {
        dw_1.setfocus();
        return f_msginfo("请选择仓库!");
    }
    if (f_msgokcancel("确定要进行建帐吗？") != 1)
        return 0;
    // Each warehouse has its own call, so an error is shown and the loop goes on. A failed row
    // keeps inited 0 and sel 1, so the next press of the button tries it again.
    for (const int row : std::as_const(chosen)) {
        const QString error = gnv_spec.of_init_depot(gnv_logininf.of_getworkyear(), dw_1.getitem(row, "ckcode"));
        if (error.isEmpty())
            dw_1.setitem(row, "inited", 1);
        else
            f_msgerr(dw_1.getitem(row, "ckmc").text() + "建账失败!\r\n" + error);
    }
    return f_msginfo("建账操作结束!");
}
