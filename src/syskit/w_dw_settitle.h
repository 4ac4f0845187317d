/*
 * Holds a print manager's settings in controls while the user edits them. The manager itself is
 * written only in wf_settitle(), so cancelling needs no undo. Both grids are built alike, and
 * gridof() picks the one that a place belongs to.
 */
#pragma once

#include "templates/w_response.h"
#include "uibase/print/u_dw_print_manager.h"
#include "uipublic/controls.h"

// 打印标题设置: titles, footnotes and row height of the print manager in
// usemessage.powerobjectparm, which 确定 changes.
class w_dw_settitle : public w_response
{
    Q_OBJECT
public:
    w_dw_settitle();

    int open() override;

private:
    void wf_showtitle();
    // Offers the manager's keywords in columns 1 to 3 of both grids.
    void wf_fillkeyword();
    int wf_settitle();
    // Whatever is not a title lands in the footer, so callers have to skip print_place::main
    // first.
    u_dw &gridof(const print_place &place) { return place.in == print_place::title ? dw_title : dw_footer; }

    struct ok : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_dw_settitle>().wf_settitle(); }
    };

    // Set in open() and used without a further check by the wf_ methods. The window does not
    // delete it, so the manager has to outlive the window.
    u_dw_print_manager *i_u_dw_pm = nullptr;

public:
    u_st st_1{this, {.x = 50, .y = 60, .width = 250, .text = "主标题："}};
    u_sle sle_maintitle{this, {.x = 310, .y = 48, .width = 2570, .taborder = 10}};
    u_gb gb_1{this, {.x = 50, .y = 170, .width = 2830, .height = 504, .text = "页头"}};
    u_dw dw_title{this, // as high as headings and three rows
                  {.name = "dw_title", .x = 90, .y = 260, .width = 2750, .height = 384, .taborder = 20, .border = 0}};
    u_gb gb_2{this, {.x = 50, .y = 704, .width = 2830, .height = 504, .text = "页尾"}};
    // Has the size of dw_title because it gets three rows too, and sits equally deep in its box:
    // 794 - 704 = 260 - 170 = 90. Change both together.
    u_dw dw_footer{this,
                   {.name = "dw_footer", .x = 90, .y = 794, .width = 2750, .height = 384, .taborder = 30, .border = 0}};
    u_st st_2{this, {.x = 50, .y = 1270, .width = 250, .text = "行高："}};
    // The mask sets no lower limit; wf_settitle() applies it when the value is stored.
    u_em em_detailheight{this, {.x = 310, .y = 1258, .width = 220, .taborder = 40, .alignment = 2, .mask = "##0"}};
    u_st st_3{this, {.x = 550, .y = 1270, .width = 160, .text = "毫米"}};
    ok cb_ok{this, {.x = 2940, .y = 44, .width = 302, .height = 96, .taborder = 50, .text = "确定"}};
    closer cb_cancel{this, {.x = 2940, .y = 164, .width = 302, .height = 96, .taborder = 60, .text = "取消"}};
};
