/*
 * Lays out a dialog with a logo, a framed panel of texts and a link, and one button that closes
 * it. Constructing the window builds the whole screen, since each control is a member that is
 * given `this` and its place. shl_1 and st_5 are declared without a text.
 */
#pragma once

#include "templates/w_response.h"
#include "uipublic/controls.h"

// 关于: where to turn to. The addresses are settings of the installation.
class w_about : public w_response
{
    Q_OBJECT
public:
    w_about();

private:
    struct ok : u_cb {
        using u_cb::u_cb;
        int clicked() override { return closewindow(parentwindow()); }
    };

    // The texts share it with the frame, so that no box shows around them.
    static constexpr int ground = 32503799; // of the frame and all that lies in it

    u_p p_1{this, {.width = 4681, .height = 320, .picturename = "pic\\vanlogo.bmp"}};
    Rectangle r_1{this,
                  {.x = 50,
                   .y = 364,
                   .width = 1902,
                   .height = 732,
                   .linecolor = 12632256,
                   .linethickness = 4,
                   .fillcolor = ground}};
    u_st st_2{this, {.x = 169, .y = 392, .width = 507, .text = "感谢您使用Quendra软件", .backcolor = ground}};
    // Has the x and the width of r_1, so its text is aligned within the whole frame.
    StaticText st_3{this,
                    {.x = 50,
                     .y = 620,
                     .width = 1902,
                     .height = 160,
                     .text = "Vantorel",
                     .backcolor = ground,
                     .alignment = 2,
                     .textsize = -24,
                     .weight = 700}};
    u_st st_1{this, {.x = 169, .y = 1004, .width = 165, .text = "网址：", .backcolor = ground}};
    Hyperlink shl_1{this,
                    {.x = 343, .y = 1008, .width = 421, .height = 52, .backcolor = ground, .textcolor = 16711680}};
    u_st st_4{this, {.x = 777, .y = 1004, .width = 288, .text = "技术支持：", .backcolor = ground}};
    u_st st_5{this, {.x = 1079, .y = 1004, .width = 507, .backcolor = ground}};
    // Stands below the frame, which ends at 364 + 732 = 1096.
    ok cb_1{this, {.x = 1577, .y = 1120, .width = 293, .height = 88, .taborder = 20, .text = "确定"}};
};

using w_jxc_about = w_about;
