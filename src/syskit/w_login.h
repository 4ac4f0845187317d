#pragma once

#include "templates/w_response.h"
#include "uibase/chrome/u_notice.h"
#include "uipublic/controls.h"

// Lets a user log in, and shows the user's name in the frame. Returns false if the program quits instead.
bool f_login();

// The login: user, password and work date, and which company file to work on.
//
// It opens the program's only connection. "OK" in usemessage.stringparm means that a user
// has logged in; every other way out quits the program.
class w_login : public w_response
{
    Q_OBJECT
public:
    w_login();

    int open() override;

    // Connects to the file instead of the previous one. After a failure, an error box is shown
    // and there are no users to choose from.
    void wf_connect(const QString &asfile, bool abshowwait);
    // On the server machine: returns false if no server runs; the user has then been told.
    bool wf_runserver(const QString &asfile);
    void wf_initlogin(); // offers the users of the file
    void wf_reset();

private:
    int confirm();
    int connectagain();
    int check(); // the file for damage; if that takes long, what is typed meanwhile is dropped
    int newfile();
    int tellpassword(); // of a new company
    int openfile();
    void choose(const QString &file, bool showwait);
    void proposeday();                               // unless the user has chosen one
    int refuse(const QString &text, Control &field); // and moves the cursor there
    int refusefile();                                // with the connection's reason
    void showfile();
    QString warning() const; // on a client: about a wrong date, or a company other than the chosen file

    QString i_s_file;        // requested last, whether it opened or not
    bool i_b_chosen = false; // by 新建 or 打开
    QDate i_d_proposed;

    struct ok : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_login>().confirm(); }
    };
    struct cancel : u_cb {
        using u_cb::u_cb;
        int clicked() override { return quit(true), 0; }
    };
    struct maker : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_login>().newfile(); }
    };
    struct opener : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_login>().openfile(); }
    };
    struct entry : u_sle {
        using u_sle::u_sle;
        int keydown(int key, int flags) override
        {
            return key == EnterKey ? owner<w_login>().confirm(), 1 : u_sle::keydown(key, flags);
        }
    };

public:
    u_p p_1{this, {.width = 4681, .height = 320, .picturename = "pic\\vanlogo.bmp"}};
    Rectangle r_1{this, {.y = 320, .width = 2200, .height = 228, .linecolor = 16777215, .linethickness = 4}};
    StaticText st_3{this,
                    {.x = 110,
                     .y = 344,
                     .width = 1980,
                     .height = 104,
                     .text = "欢迎您使用Quendra软件",
                     .facename = "楷体_GB2312",
                     .textsize = -16,
                     .weight = 700}};
    StaticText st_4{this, {.x = 110, .y = 460, .width = 1980, .text = "请输入您的密码进行登录以保证数据文件的安全"}};
    StaticText st_file{this,
                       {.y = 548,
                        .width = 2200,
                        .height = 96,
                        .backcolor = 9137951,
                        .textcolor = 16777215,
                        .alignment = 2,
                        .weight = 700}};
    u_notice uo_notice{this}; // takes the place of st_file on a client

    // The password comes first, since date and user mostly stay as they are.
    u_st st_7{this, {.x = 110, .y = 716, .width = 260, .text = "日期：", .textcolor = 255}};
    u_em em_login_date{
        this,
        {.x = 380, .y = 704, .width = 1180, .taborder = 60, .textcolor = 255, .mask = "yyyy年mm月dd日", .spin = true}};
    u_st st_1{this, {.x = 110, .y = 832, .width = 260, .text = "用户："}};
    u_ddlb_sql ddlb_user{this, {.x = 380, .y = 816, .width = 1180, .height = 600, .taborder = 70}};
    u_st st_2{this, {.x = 110, .y = 944, .width = 260, .text = "密码："}};
    entry sle_password{this, {.x = 380, .y = 932, .width = 1180, .taborder = 10, .password = true}};
    ok cb_ok{this, {.x = 1690, .y = 816, .width = 400, .height = 88, .taborder = 20, .text = "确定"}};
    cancel cb_cancel{this, {.x = 1690, .y = 928, .width = 400, .height = 88, .taborder = 30, .text = "退出"}};

    u_st st_new{this, {.x = 110, .y = 1108, .width = 1400, .text = "创建一个新的数据文件："}};
    maker cb_new{this, {.x = 1690, .y = 1096, .width = 400, .height = 88, .taborder = 40, .text = "新建"}};
    u_st st_open{this, {.x = 110, .y = 1220, .width = 1400, .text = "打开一个数据文件："}};
    opener cb_open{this, {.x = 1690, .y = 1208, .width = 400, .height = 88, .taborder = 50, .text = "打开"}};
};
