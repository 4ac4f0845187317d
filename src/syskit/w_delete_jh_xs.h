#pragma once

#include "templates/w_response.h"
#include "uipublic/controls.h"

// 数据清理: deletes the settled purchases or sales of a period with their payments, after a
// question. The caller has to check the user's right first.
class w_delete_jh_xs : public w_response
{
    Q_OBJECT
public:
    w_delete_jh_xs();

    int open() override;

private:
    int purge();

    struct clear : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_delete_jh_xs>().purge(); }
    };

public:
    u_gb gb_1{this, {.x = 50, .y = 36, .width = 1300, .height = 340, .text = "需要清理的数据"}};
    u_cbx cbx_jh{this, {.x = 110, .y = 136, .width = 1180, .taborder = 10, .text = "已经结款的进货单及其款项数据"}};
    u_cbx cbx_xs{this, {.x = 110, .y = 244, .width = 1180, .taborder = 20, .text = "已经结款的销售单及其款项数据"}};
    u_st st_1{this, {.x = 110, .y = 436, .width = 320, .text = "开始时间："}};
    u_em em_1{this, {.x = 430, .y = 424, .width = 600, .taborder = 30, .mask = "YYYY年MM月DD日"}};
    u_st st_2{this, {.x = 110, .y = 556, .width = 320, .text = "结束时间："}};
    u_em em_2{this, {.x = 430, .y = 544, .width = 600, .taborder = 40, .mask = "YYYY年MM月DD日"}};
    clear cb_1{this, {.x = 696, .y = 696, .width = 302, .taborder = 50, .text = "清理"}};
    closer cb_2{this, {.x = 1048, .y = 696, .width = 302, .taborder = 60, .text = "退出"}};
};
