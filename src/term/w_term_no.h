/*
 * Asks for one text and hands it over in usemessage. Both buttons end in the class's own answer,
 * which stores the text and closes the dialog, so the caller has to look at stringparm and not at
 * stringaction.
 */
#pragma once

#include "templates/w_response.h"
#include "uibase/data/n_custom_message.h"
#include "uipublic/controls.h"

// 单据号码查找: asks for a document number.
// The answer is in usemessage.stringparm, empty after 取消.
class w_term_no : public w_response
{
    Q_OBJECT
public:
    w_term_no() : w_response({.title = "单据号码查找", .width = 1595, .height = 660, .controlmenu = false})
    {
        setdefaultbutton(&cb_ok);
        setcancelbutton(&cb_cancel);
    }

private:
    // Hides w_response::answer: the argument is the number and not a verdict, and stringaction
    // stays as open left it, empty.
    int answer(const QString &number)
    {
        usemessage.stringparm = number;
        return closewindow(this);
    }

    struct number : u_sle {
        using u_sle::u_sle;
        int keydown(int, int) override { return 0; } // Enter is for the default button
    };
    struct cancel : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_term_no>().answer(""); }
    };
    struct ok : u_cb {
        using u_cb::u_cb;
        // The text is passed on as typed, without a check; an empty field therefore gives the same
        // result as 取消.
        int clicked() override { return owner<w_term_no>().answer(owner<w_term_no>().sle_no.text()); }
    };

    u_p p_1{this, {.width = 4681, .height = 320, .picturename = "pic\\vanlogo.bmp"}};
    u_st st_1{this, {.x = 101, .y = 340, .width = 453, .text = "请输入单据号码："}};
    number sle_no{this, {.x = 105, .y = 416, .width = 704, .taborder = 10}};
    ok cb_ok{this, {.x = 887, .y = 412, .width = 274, .taborder = 20, .text = "确定"}};
    cancel cb_cancel{this, {.x = 1211, .y = 412, .width = 274, .taborder = 20, .text = "取消"}};
};
