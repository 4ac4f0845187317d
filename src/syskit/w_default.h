#pragma once

#include "syskit/u_resets.h"
#include "templates/w_response.h"

#include "platform/controls/tab.h"

// 本机设置: settings of this machine, not of a company. Each change is stored at once.
class w_default : public w_response
{
    Q_OBJECT
public:
    w_default();

    int open() override;

private:
    struct depot : u_ddlb_sql {
        using u_ddlb_sql::u_ddlb_sql;
        int selectionchanged(int index) override;
    };
    // Its tag is the key of its setting, which is on unless it is "0".
    struct option : CheckBox {
        using CheckBox::CheckBox;
        int constructor() override;
        int clicked() override;
    };

public:
    Tab tab_1{this, {.x = 40, .y = 36, .width = 1520, .height = 940, .taborder = 10}};
    TabPage tp_default{&tab_1, {.text = "常用"}};
    u_st st_1{&tp_default, {.x = 60, .y = 92, .width = 320, .text = "默认仓库："}};
    depot ddlb_ck{&tp_default, {.x = 380, .y = 80, .width = 1040}};
    TabPage tp_set{&tab_1, {.text = "设置"}};
    u_resets uo_resets{&tp_set, {.x = 60, .y = 40, .taborder = 10}};
    option cbx_fasttoexcel{
        &tp_set,
        {.x = 60, .y = 568, .width = 1200, .taborder = 20, .text = "导出到Excel时使用快速方式", .tag = "FastToExcel"}};
    option cbx_show_all_sp{
        &tp_set,
        {.x = 60, .y = 672, .width = 1200, .taborder = 30, .text = "商品基本信息显示停用商品", .tag = "SP_Show_All"}};
    closer cb_ok{this, {.x = 1258, .y = 1016, .width = 302, .taborder = 20, .text = "返回"}};
};
