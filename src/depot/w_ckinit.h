#pragma once

#include "templates/w_response.h"
#include "uibase/grid/u_dw.h"
#include "uipublic/controls.h"

// 建账: the opening stock of the work year becomes the stock of the warehouses that the user ticks. If one fails, the
// others are still set up. Warehouses that already have a stock are ticked and locked.
class w_ckinit : public w_response
{
    Q_OBJECT
public:
    w_ckinit();

    int pfc_open() override;

private:
    int of_init();

    struct warehouses : u_dw {
        using u_dw::u_dw;
        int keydown(int key, int flags) override; // Enter is 建账
    };
    struct init : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_ckinit>().of_init(); }
    };

public:
    warehouses dw_1{this, {.name = "dw_1", .x = 32, .y = 32, .width = 2217, .height = 912, .taborder = 10}};
    init cb_init{this, {.x = 1536, .y = 976, .width = 270, .height = 88, .taborder = 20, .text = "建账"}};
    closer cb_exit{this, {.x = 1861, .y = 976, .width = 270, .height = 88, .taborder = 30, .text = "退出"}};
};
