#pragma once

#include "services/messages.h"
#include "syskit/userpassword.h"
#include "templates/w_response.h"
#include "uibase/data/n_custom_message.h"
#include "uipublic/controls.h"

// 确认密码: asks for the password of the user who is logged in.
// usemessage.stringparm is "OK" if it was right, otherwise empty.
class w_pub_password_affirm : public w_response
{
    Q_OBJECT
public:
    w_pub_password_affirm() : w_response({.title = "确认密码", .width = 1595, .height = 660})
    {
        setdefaultbutton(&cb_ok);
        setcancelbutton(&cb_cancel);
    }

private:
    int answer(const QString &verdict)
    {
        usemessage.stringparm = verdict;
        return closewindow(this);
    }

    int confirm()
    {
        const Reading<bool> known = isownpassword(sle_password.text());
        if (known.failed())
            return f_msgerr(known.error().text);
        if (*known)
            return answer("OK");
        f_msginfo("您所输入的密码不对！请重新输入");
        sle_password.settext("");
        return sle_password.setfocus();
    }

    struct ok : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_pub_password_affirm>().confirm(); }
    };
    struct cancel : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_pub_password_affirm>().answer(""); }
    };
    struct entry : u_sle {
        using u_sle::u_sle;
        int keydown(int key, int flags) override
        {
            return key == EnterKey ? owner<w_pub_password_affirm>().confirm(), 1 : u_sle::keydown(key, flags);
        }
    };

public:
    u_p p_1{this, {.width = 4681, .height = 320, .picturename = "pic\\vanlogo.bmp"}};
    u_st st_1{this, {.x = 101, .y = 340, .width = 453, .text = "请输入您的密码："}};
    entry sle_password{this, {.x = 105, .y = 416, .width = 704, .taborder = 10, .password = true}};
    ok cb_ok{this, {.x = 887, .y = 412, .width = 274, .taborder = 20, .text = "确定"}};
    cancel cb_cancel{this, {.x = 1211, .y = 412, .width = 274, .taborder = 30, .text = "取消"}};
};
