#pragma once

#include "platform/controls/edit.h"
#include "templates/w_master.h"
#include "uipublic/controls.h"

// 数据库错误: why the database refused, and the details on request.
//
// Both are in usemessage.stringparm, separated by "@@@". The window does not wait for the user, since its caller still
// has to roll back.
class w_dberror : public w_master
{
    Q_OBJECT
public:
    w_dberror();

    int pfc_open() override;

private:
    int showdetails();

    struct details : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_dberror>().showdetails(); }
    };
    struct ok : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_dberror>().pfc_exit(); }
    };

    u_st st_message{this, {.x = 60, .y = 60, .width = 2180, .height = 216}};
    ok cb_ok{this, {.x = 1940, .y = 306, .width = 300, .taborder = 10, .text = "确定"}};
    details cb_details{this, {.x = 1560, .y = 306, .width = 340, .taborder = 20, .text = "详细信息"}};
    MultiLineEdit mle_details{this,
                              {.x = 60, .y = 436, .width = 2180, .height = 560, .taborder = 30, .readonly = true}};
};
