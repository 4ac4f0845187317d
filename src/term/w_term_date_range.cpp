/*
 * Fills the two date fields from usemessage when the dialog opens and writes them back on
 * confirming.
 */
#include "term/w_term_date_range.h"

#include "services/messages.h"
#include "uibase/data/n_custom_message.h"

w_term_date_range::w_term_date_range() :
    w_response({.title = "日期范围选择", .width = 1472, .height = 704, .controlmenu = false})
{
    setdefaultbutton(&cb_ok);
    setcancelbutton(&cb_cancel);
}

int w_term_date_range::pfc_open()
{
    w_response::pfc_open();
    em_b.settext(Value(usemessage.dateparm).text());
    em_e.settext(Value(usemessage.dateparmex).text());
    return 0;
}

int w_term_date_range::confirm()
{
    for (u_em *edit : {&em_b, &em_e})
        if (!edit->date().isValid()) {
            // The first invalid field gets the focus and the dialog stays open. usemessage is
            // untouched until both dates are valid, so no half-changed period gets out.
            edit->setfocus();
            return f_msginfo("请输入正确的日期！");
        }
    usemessage.dateparm = em_b.date();
    usemessage.dateparmex = em_e.date();
    return answer("OK");
}
