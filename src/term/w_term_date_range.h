#pragma once

#include "templates/w_response.h"
#include "uipublic/controls.h"

// 日期范围选择: asks for the first and the last day of a period.
//
// It begins with the days in usemessage.dateparm and dateparmex, and after stringaction
// "OK" the new ones are there. Their order is not checked.
class w_term_date_range : public w_response
{
    Q_OBJECT
public:
    w_term_date_range();

    int pfc_open() override;

private:
    int confirm();

    struct cancel : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_term_date_range>().answer("CANCEL"); }
    };
    struct ok : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_term_date_range>().confirm(); }
    };

    u_p p_1{this, {.width = 4681, .height = 320, .picturename = "pic\\vanlogo.bmp"}};
    u_st st_1{this, {.x = 91, .y = 360, .width = 96, .text = "从"}};
    u_em em_b{this,
              {.x = 192, .y = 344, .width = 640, .height = 88, .taborder = 10, .mask = "yyyy年mm月dd日", .spin = true}};
    u_st st_2{this, {.x = 91, .y = 472, .width = 96, .text = "到"}};
    u_em em_e{this,
              {.x = 192, .y = 456, .width = 640, .height = 88, .taborder = 20, .mask = "yyyy年mm月dd日", .spin = true}};
    ok cb_ok{this, {.x = 1074, .y = 344, .width = 279, .height = 88, .taborder = 30, .text = "确定"}};
    cancel cb_cancel{this, {.x = 1074, .y = 456, .width = 279, .height = 88, .taborder = 40, .text = "取消"}};
};
