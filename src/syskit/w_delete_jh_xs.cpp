/*
 * Collects the kinds of documents and a period, and has gnv_spec delete the matching data. purge()
 * turns down a missing choice or an invalid date before it asks, and deletes only if the answer is
 * 1. The window stays open afterwards, whatever the result.
 */
#include "syskit/w_delete_jh_xs.h"

#include "services/messages.h"
#include "vantor/n_cst_spec.h"

w_delete_jh_xs::w_delete_jh_xs() : w_response({.title = "数据清理", .width = 1400, .height = 830})
{
    setcancelbutton(&cb_2); // and no default button, so that no stray Enter begins a purge
    cbx_jh.setlefttext(false);
    cbx_xs.setlefttext(false);
}

int w_delete_jh_xs::open()
{
    w_response::open();
    const QDate day = gnv_logininf.of_getworkdate();
    // Proposes the year so far: a work date of 17 May gives 1 January to 17 May of the same year.
    em_1.settext(Value(QDate(day.year(), 1, 1)).text());
    em_2.settext(Value(day).text());
    return 0;
}

int w_delete_jh_xs::purge()
{
    if (!cbx_jh.checked() && !cbx_xs.checked())
        return f_msginfo("您没有选择需要清理的数据！");
    // Stops at the first invalid date and puts the cursor there, so two wrong dates are reported
    // one after the other.
    for (u_em *day : {&em_1, &em_2}) {
        if (!day->date().isValid()) {
            f_msginfo("请输入正确的日期！");
            return day->setfocus();
        }
    }

    // The question shows the same texts of the date fields that are later passed to
    // of_cleardata().
    QString question = "请您确认如下操作：\r\n\r\n时间范围：" + em_1.text() + " - " + em_2.text() + "\r\n\r\n";
    if (cbx_jh.checked())
        question += "*** 您需要清理所有已经结款的进货单及其款项数据\r\n\r\n";
    if (cbx_xs.checked())
        question += "*** 您需要清理所有已经结款的销售单及其款项数据\r\n\r\n";
    if (f_msgokcancel(question) != 1)
        return 0;

    gnv_app.of_showwait("正在清理数据，可能要花费较长的时间，请耐心等候...");
    const QString error = gnv_spec.of_cleardata(cbx_jh.checked(), cbx_xs.checked(), em_1.text(), em_2.text());
    // Closes the wait text before either message box appears, after a failure as well as a
    // success.
    gnv_app.of_closewait();
    return error.isEmpty() ? f_msginfo("数据已经成功清理！") : f_msgerr("清理数据出现错误：" + error);
}
