#pragma once

#include "templates/w_response.h"
#include "uibase/data/n_custom_message.h"
#include "uipublic/controls.h"

// 款项: asks for an amount and a discount.
//
// The cursor begins in the amount. The first Enter moves it to the other field, the second confirms.
//
// After stringaction "OK" the discount and the amount are in usemessage.doubleparm and doubleparmex; a blank one is 0.
// If both are blank, nothing is confirmed.
class w_input_money : public w_response
{
    Q_OBJECT
public:
    w_input_money() : w_response({.title = "款项", .width = 1595, .height = 660, .controlmenu = false})
    {
        setdefaultbutton(&cb_ok);
        setcancelbutton(&cb_cancel);
    }

private:
    int confirm()
    {
        if (em_zk.text().isEmpty() && em_money.text().isEmpty())
            return answer("CANCEL");
        usemessage.doubleparm = em_zk.number();
        usemessage.doubleparmex = em_money.number();
        return answer("OK");
    }

    int enter(const u_em &from)
    {
        if (std::exchange(i_b_entered, true))
            return confirm();
        return (&from == &em_money ? em_zk : em_money).setfocus();
    }

    struct cancel : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_input_money>().answer("CANCEL"); }
    };
    struct ok : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_input_money>().confirm(); }
    };
    struct field : u_em {
        using u_em::u_em;
        int keydown(int key, int flags) override
        {
            return key == EnterKey ? owner<w_input_money>().enter(*this), 1 : u_em::keydown(key, flags);
        }
    };

    u_p p_1{this, {.width = 4681, .height = 320, .picturename = "pic\\vanlogo.bmp"}};
    u_st st_2{this, {.x = 46, .y = 360, .width = 183, .text = "金额："}};
    field em_money{this, {.x = 343, .y = 348, .width = 613, .taborder = 10, .alignment = 1, .mask = "########0.00##"}};
    u_st st_1{this, {.x = 46, .y = 472, .width = 183, .text = "折扣："}};
    field em_zk{this, {.x = 343, .y = 460, .width = 613, .taborder = 20, .alignment = 1, .mask = "########0.00##"}};
    ok cb_ok{this, {.x = 1211, .y = 348, .width = 274, .taborder = 30, .text = "确定"}};
    cancel cb_cancel{this, {.x = 1211, .y = 460, .width = 274, .taborder = 40, .text = "取消"}};

    bool i_b_entered = false; // Enter has led from one field to the other
};
