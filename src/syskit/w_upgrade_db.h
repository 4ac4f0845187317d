#pragma once

#include "syskit/u_resets.h"
#include "templates/w_response.h"

// 系统设置: the older form of the settings, which no menu offers. Its resets do not ask, and
// its upgrade applies all of a file or nothing.
class w_upgrade_db : public w_response
{
    Q_OBJECT
public:
    w_upgrade_db();

private:
    struct upgrade : u_cb {
        using u_cb::u_cb;
        int clicked() override;
    };

public:
    u_resets uo_resets{this, {.x = 40, .y = 36, .taborder = 10}};
    u_gb gb_2{this, {.x = 800, .y = 36, .width = 720, .height = 480, .text = ""}};
    upgrade cb_4{this, {.x = 880, .y = 108, .width = 560, .taborder = 20, .text = "升级数据文件"}};
    closer cb_5{this, {.x = 1218, .y = 556, .width = 302, .taborder = 30, .text = "退出"}};
};
