#pragma once

#include "templates/w_response.h"
#include "uibase/grid/u_dw.h"
#include "uibase/print/page_setup.h"
#include "uipublic/controls.h"

// 打印设置: printer, paper, orientation, zoom and margins of one print. The dialog answers "OK" once they are stored.
class w_dw_pagesetup : public w_response
{
    Q_OBJECT
public:
    w_dw_pagesetup(const QString &id, const u_dw &copy); // `copy` is what the preview shows

    int open() override;

private:
    QString presentmargin(size_t side) const; // of the copy, in millimetres
    int save();

    struct ok : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_dw_pagesetup>().save(); }
    };
    struct field : u_em { // with its label on the left and its unit on the right
        field(w_dw_pagesetup *window, int x, int y, const QString &label, const QString &mask, const QString &unit);
    };

    const QString i_s_id;
    const u_dw &i_dw_copy;
    page_setup i_setup;
    QSizeF i_ownpaper; // the paper of documents, which is set elsewhere

public:
    u_st st_1{this, {.x = 50, .y = 60, .width = 250, .text = "打印机："}};
    u_ddlb ddlb_printer{this, {.x = 310, .y = 48, .width = 1130, .height = 700, .taborder = 10}};
    u_st st_2{this, {.x = 50, .y = 180, .width = 250, .text = "纸张："}};
    u_ddlb ddlb_paper{this, {.x = 310, .y = 168, .width = 1130, .height = 700, .taborder = 20}};
    u_st st_3{this, {.x = 50, .y = 300, .width = 250, .text = "方向："}};
    u_ddlb ddlb_orientation{
        this, {.x = 310, .y = 288, .width = 400, .height = 400, .taborder = 30, .items = {"自动", "横向", "纵向"}}};
    field em_zoom{this, 780, 288, "缩放：", "##0", "%"};
    field em_top{this, 50, 408, "上边距：", "##0.0", "毫米"};
    field em_bottom{this, 780, 408, "下边距：", "##0.0", "毫米"};
    field em_left{this, 50, 528, "左边距：", "##0.0", "毫米"};
    field em_right{this, 780, 528, "右边距：", "##0.0", "毫米"};
    u_st st_4{this, {.x = 50, .y = 660, .width = 1390, .text = "表格比纸张宽时会自动缩小。"}};
    ok cb_ok{this, {.x = 1520, .y = 44, .width = 302, .height = 96, .taborder = 9000, .text = "确定"}};
    closer cb_cancel{this, {.x = 1520, .y = 164, .width = 302, .height = 96, .taborder = 9010, .text = "取消"}};

private:
    const std::array<std::pair<field *, double>, 4> i_margins{
        // in the order of page_setup::sides, with their units per millimetre
        {{&em_top, yunitspermm}, {&em_bottom, yunitspermm}, {&em_left, xunitspermm}, {&em_right, xunitspermm}}};
};
