#pragma once

#include "templates/w_master.h"
#include "uibase/print/u_dw_print_manager.h"
#include "uipublic/controls.h"

// 打印预览: the pages that the print manager in usemessage.powerobjectparm would print. 打印 only closes the preview,
// with "OK" in usemessage.stringaction: the window behind prints, and may have to store something first.
class w_dw_preview : public w_master
{
    Q_OBJECT
public:
    w_dw_preview();

    int open() override;
    int resize(int sizetype, int width, int height) override;

private:
    void build(); // on failure shows the reason and closes the window
    int showpagenumber();
    void setup();
    void print();

    struct button : u_cb {
        button(w_dw_preview *window, int x, const QString &text, std::function<void()> action);
        int clicked() override;
        std::function<void()> i_action;
    };
    struct zooms : u_ddlb {
        using u_ddlb::u_ddlb;
        int selectionchanged(int entry) override;
    };
    struct pages : u_dw_printcopy {
        using u_dw_printcopy::u_dw_printcopy;
        int scrollvertical(int) override { return owner<w_dw_preview>().showpagenumber(); }
    };

    u_dw_print_manager *i_u_dw_pm = nullptr;

public:
    pages dw_1{this, {.name = "dw_1", .y = 144, .taborder = 10, .border = 0}};
    button cb_print{this, 32, "打印(&P)", [this] { print(); }};
    button cb_setup{this, 360, "设置(&S)", [this] { setup(); }};
    button cb_prior{this, 800, "上一页", [this] { dw_1.scrolltopage(dw_1.getpage() - 1); }};
    u_st st_page{this, {.x = 1110, .y = 40, .width = 340, .alignment = 2}};
    button cb_next{this, 1458, "下一页", [this] { dw_1.scrolltopage(dw_1.getpage() + 1); }};
    zooms ddlb_zoom{this,
                    {.x = 1900,
                     .y = 30,
                     .width = 380,
                     .height = 700,
                     .taborder = 1900,
                     .items = {"整页", "75%", "100%", "150%", "200%"}}};
    button cb_exit{this, 2420, "退出", [this] { closewindow(this); }};
};
