/*
 * Lets the user enter one code and its name. The caller's string list, passed in usemessage, is
 * both input and output: open fills the fields from its numbered items, and accept checks them and
 * writes back items 2 and 4. The verdict returns in usemessage.stringparm.
 */
#include "templates/w_dict_edit.h"

#include "platform/value/plaintext.h"
#include "platform/value/units.h"
#include "services/messages.h"
#include "uibase/data/n_custom_message.h"
#include "uibase/data/u_stringlist.h"
#include "uibase/tree/f_edit_code.h"

#include <QRegularExpression>

w_dict_edit::w_dict_edit() : w_response({.width = 1500, .height = 492})
{
    setdefaultbutton(&cb_ok);
    setcancelbutton(&cb_cancel);
}

int w_dict_edit::open()
{
    w_response::open();
    i_list = qobject_cast<u_stringlist *>(usemessage.powerobjectparm);
    Q_ASSERT(i_list);
    const QString front = i_list->of_getitem(1), code = i_list->of_getitem(2);
    i_i_digits = i_list->of_getitem(3).toInt();
    settitle(code.isEmpty() ? "增加" : "修改");

    st_front.settext(front);
    if (!front.isEmpty())
        sle_code.setx(st_front.x() + xpixtounit(st_front.widget()->sizeHint().width() + 4));
    sle_code.setlimit(i_i_digits);
    // Only the part behind the fixed front is edited: with front "01", the code "0105" shows as
    // "05". A new entry starts from the proposal in item 6.
    sle_code.settext(code.isEmpty() ? i_list->of_getitem(6) : code.mid(front.size()));
    sle_code.setenabled(i_list->of_getitem(7) != "0");
    sle_name.setlimit(i_list->of_getitem(5).toInt());
    sle_name.settext(i_list->of_getitem(4));
    // The proposed code is nearly always kept.
    return sle_code.text().isEmpty() ? sle_code.setfocus() : sle_name.setfocus();
}

int w_dict_edit::accept()
{
    const QString digits = halfwidth(sle_code.text()), code = i_list->of_getitem(1) + digits;
    const QString name = sle_name.text().trimmed();
    static const QRegularExpression number("^[0-9]*$");
    QString refusal;
    // The pattern also accepts an empty text, so the length check is what refuses a missing code,
    // unless zero digits are expected.
    if (digits.size() != i_i_digits || !number.match(digits).hasMatch())
        refusal = QString("编码必须是 %1 位数字！").arg(i_i_digits);
    else if (i_list->of_getitem(8).split(' ').contains(code))
        refusal = f_codetaken(code);
    if (!refusal.isEmpty()) {
        f_msginfo(refusal);
        return sle_code.setfocus();
    }
    if (name.isEmpty()) {
        f_msginfo("请输入名称！");
        return sle_name.setfocus();
    }
    // Written only after all checks, so a refused entry leaves the caller's list as it was.
    i_list->of_setitem(2, code);
    i_list->of_setitem(4, name);
    return answer("OK");
}

int w_dict_edit::answer(const QString &verdict)
{
    usemessage.stringparm = verdict;
    return closewindow(this);
}
