#pragma once

#include "templates/w_response.h"
#include "uibase/data/n_custom_message.h"
#include "uipublic/controls.h"

// 款项: asks for an amount and a discount.
//
// The cursor begins in the amount. The first Enter moves it to the other field, the second confirms. Many type the
// discount before the amount, so if Enter has led from the amount to the discount, the larger number is the amount.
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

    int open() override
    {
        em_money.setfocus();
        return w_response::open();
    }

private:
    int confirm()
    {
        if (em_zk.text().isEmpty() && em_money.text().isEmpty())
            return answer("CANCEL");
        Decimal discount = em_zk.number(), money = em_money.number();
        if (i_first == &em_money && discount.abs() > money.abs())
            std::swap(discount, money);
        usemessage.doubleparm = discount;
        usemessage.doubleparmex = money;
        return answer("OK");
    }

    int enter(const u_em &from)
    {
        if (i_first)
            return confirm();
        i_first = &from;
        return (i_first == &em_money ? em_zk : em_money).setfocus();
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
    u_st st_1{this, {.x = 46, .y = 360, .width = 183, .text = "折扣："}};
    field em_zk{this, {.x = 343, .y = 348, .width = 613, .taborder = 10, .alignment = 1, .mask = "########0.00##"}};
    ok cb_ok{this, {.x = 1211, .y = 348, .width = 274, .taborder = 20, .text = "确定"}};
    u_st st_2{this, {.x = 46, .y = 472, .width = 183, .text = "金额："}};
    field em_money{this, {.x = 343, .y = 460, .width = 613, .taborder = 30, .alignment = 1, .mask = "########0.00##"}};
    cancel cb_cancel{this, {.x = 1211, .y = 460, .width = 274, .taborder = 20, .text = "取消"}};

    const u_em *i_first = nullptr; // the field that Enter has left
};
