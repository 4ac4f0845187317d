/*
 * Lays out a dialog with a settings grid, a save button, a close button and a note. Keyboard focus
 * runs through the first three by their taborder: 10, 20, 30.
 */
#pragma once

#include "templates/w_response.h"
#include "uibase/grid/u_dw.h"
#include "uipublic/controls.h"

// 单据纸张设置: the paper that documents are printed on.
class w_set_dj_paper : public w_response
{
    Q_OBJECT
public:
    w_set_dj_paper();

    int open() override;

private:
    int save();

    struct save_button : u_cb {
        using u_cb::u_cb;
        // Being nested, the button may call the window's private save().
        int clicked() override { return owner<w_set_dj_paper>().save(); }
    };

public:
    u_dw dw_1{this, {.name = "dw_1", .x = 40, .y = 40, .width = 1300, .height = 440, .taborder = 10, .border = 0}};
    save_button cb_1{this, {.x = 1400, .y = 40, .width = 302, .height = 96, .taborder = 20, .text = "保存"}};
    closer cb_2{this, {.x = 1400, .y = 168, .width = 302, .height = 96, .taborder = 30, .text = "退出"}};
    // This text takes no taborder, since there is nothing to enter in it.
    u_st st_1{this,
              {.x = 40,
               .y = 520,
               .width = 1662,
               .height = 160,
               .text = "说明：大多数销售单、送货单等都是非标准的纸张，所以请测量好您所使用的单据的大小。",
               .weight = 700}};
};
