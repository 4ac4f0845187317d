/*
 * Checks the entries and replaces the password of the current user. change() tests the fields
 * first and reads the database only when they are complete and consistent. Each refusal leaves the
 * window open with the cursor in the field to correct, and only a successful update closes it.
 */
#include "syskit/w_change_pwd.h"

#include "services/messages.h"
#include "services/password.h"
#include "syskit/userpassword.h"

#include "platform/ui/messagebox.h"

w_change_pwd::w_change_pwd() : w_response({.title = "更改密码", .width = 2000, .height = 944})
{
    setdefaultbutton(&cb_ok);
    setcancelbutton(&cb_cancel);
}

// The list may be empty, as it is where the field at fault has no text to clear.
int w_change_pwd::refuse(const QString &text, std::initializer_list<u_sle *> emptied, u_sle &field)
{
    messagebox("提示信息", text);
    for (u_sle *each : emptied)
        each->settext("");
    return field.setfocus();
}

int w_change_pwd::change()
{
    if (sle_oldpwd.text().isEmpty())
        return refuse("请输入原来设置的密码！", {}, sle_oldpwd);
    if (sle_newpwd1.text().isEmpty())
        return refuse("请输入新的的密码！", {}, sle_newpwd1);
    if (sle_newpwd1.text() != sle_newpwd2.text())
        return refuse("您所设置的新的密码两次输入并不一致，请检查！", {&sle_newpwd1, &sle_newpwd2}, sle_newpwd1);
    const Reading<bool> known = isownpassword(sle_oldpwd.text());
    // A failed lookup says nothing about the password, so the entries stay as typed for another
    // try.
    if (known.failed())
        return f_msgerr("修改密码失败:" + known.error().text);
    if (!*known)
        return refuse("您所输入原密码不对！请重新输入", {&sle_oldpwd}, sle_oldpwd);

    // Only the hash is stored, which is what matches() later hands to checkpassword(). An empty
    // error text means success.
    const QString error = sqlca.of_finish(sqlca.exec("update p_yhxxb set yhmm = :yhmm where yhcode = :yhcode",
                                                     {hashpassword(sle_newpwd1.text()), gnv_logininf.of_getuserkey()}));
    return error.isEmpty() ? closewindow(this) : f_msgerr("修改密码失败:" + error);
}
