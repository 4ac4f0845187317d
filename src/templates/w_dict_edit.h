#pragma once

#include "templates/w_response.h"
#include "uipublic/controls.h"

class u_stringlist;

// 增加, 修改: code and name of an entry in a list of codes.
//
// usemessage.powerobjectparm is a u_stringlist: 1 fixed prefix of the code, 2 code, 3 number of digits after the
// prefix, 4 name, 5 maximum length of the name, 6 proposed digits, 7 "0" if the code must not change, 8 the codes
// taken, separated by blanks. Afterwards usemessage.stringparm is "OK", with the result in 2 and 4, or "CANCEL".
class w_dict_edit : public w_response
{
    Q_OBJECT
public:
    w_dict_edit();

    int open() override;

private:
    int accept();
    int answer(const QString &verdict);

    struct ok : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_dict_edit>().accept(); }
    };
    struct cancel : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_dict_edit>().answer("CANCEL"); }
    };

    struct name : u_sle {
        using u_sle::u_sle;
        int keydown(int key, int flags) override
        {
            return key == EnterKey ? owner<w_dict_edit>().accept(), 1 : u_sle::keydown(key, flags);
        }
    };

public:
    u_st st_code{this, {.x = 91, .y = 92, .width = 210, .text = "编码："}};
    u_st st_front{this, {.x = 311, .y = 92, .width = 5}};
    u_sle sle_code{this, {.x = 311, .y = 80, .width = 320, .taborder = 10}};
    u_st st_name{this, {.x = 91, .y = 204, .width = 210, .text = "名称："}};
    name sle_name{this, {.x = 311, .y = 192, .width = 1100, .taborder = 20}};
    ok cb_ok{this, {.x = 850, .y = 328, .width = 270, .taborder = 30, .text = "确定"}};
    cancel cb_cancel{this, {.x = 1141, .y = 328, .width = 270, .taborder = 40, .text = "取消"}};

private:
    u_stringlist *i_list = nullptr;
    int i_i_digits = 0;
};
