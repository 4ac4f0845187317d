/*
 * Lays out three hidden entries and two buttons. A click on cb_ok goes to change(), which reads
 * the entries and sends each objection to them through refuse(); cb_cancel leaves without calling
 * change().
 */
#pragma once

#include "templates/w_response.h"
#include "uipublic/controls.h"

// 更改密码: changes the password of the user who is logged in.
class w_change_pwd : public w_response
{
    Q_OBJECT
public:
    w_change_pwd();

private:
    // Checks in the order of the fields, then compares the old password with the stored one, and
    // only then updates.
    int change();
    int refuse(const QString &text, std::initializer_list<u_sle *> emptied, u_sle &field); // and moves the cursor there

    // As a nested type it may call the private change(), which it reaches through the window that
    // owns the button.
    struct ok : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_change_pwd>().change(); }
    };

public:
    u_p p_1{this, {.width = 4681, .height = 320, .picturename = "pic\\vanlogo.bmp"}};
    // The rows are 120 units apart, and the frame ends at 364 + 392 = 756, just above the buttons
    // at 800. A further row needs a higher frame and window, and lower buttons.
    Rectangle r_1{this,
                  {.x = 50,
                   .y = 364,
                   .width = 1900,
                   .height = 392,
                   .linecolor = 12632256,
                   .linethickness = 4,
                   .fillcolor = 16777215}};
    u_st st_2{this, {.x = 110, .y = 408, .width = 1100, .text = "原来设置的密码："}};
    u_sle sle_oldpwd{this, {.x = 1230, .y = 396, .width = 660, .taborder = 10, .password = true}};
    u_st st_1{this, {.x = 110, .y = 528, .width = 1100, .text = "新的密码："}};
    u_sle sle_newpwd1{this, {.x = 1230, .y = 516, .width = 660, .taborder = 20, .password = true}};
    u_st st_3{this, {.x = 110, .y = 648, .width = 1100, .text = "再输入一遍新的密码以避免误输入："}};
    // Has to equal sle_newpwd1 exactly; if not, change() empties both, since neither shows which
    // one has the typing error.
    u_sle sle_newpwd2{this, {.x = 1230, .y = 636, .width = 660, .taborder = 30, .password = true}};
    ok cb_ok{this, {.x = 1296, .y = 800, .width = 302, .height = 96, .taborder = 40, .text = "确定"}};
    closer cb_cancel{this, {.x = 1648, .y = 800, .width = 302, .height = 96, .taborder = 50, .text = "取消"}};
};
