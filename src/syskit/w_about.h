#pragma once

#include "templates/w_response.h"
#include "uipublic/controls.h"

// 关于: whom to contact. The addresses are the settings Website and SupportMail of the installation,
// in the section …\Option of registry.ini in the settings folder; a missing one is not shown.
class w_about : public w_response
{
    Q_OBJECT
public:
    w_about();

private:
    static constexpr int ground = 32503799; // of the frame and everything in it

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
    StaticText st_3{this,
                    {.x = 169,
                     .y = 580,
                     .width = 1664,
                     .height = 160,
                     .text = "Vantorel",
                     .backcolor = ground,
                     .alignment = 2,
                     .textsize = -24,
                     .weight = 700}};
    // A line for each address, since either may be long.
    u_st st_1{this, {.x = 169, .y = 900, .width = 288, .text = "网址：", .backcolor = ground}};
    Hyperlink shl_1{this, {.x = 480, .y = 900, .width = 421, .backcolor = ground, .textcolor = 16711680}};
    u_st st_4{this, {.x = 169, .y = 992, .width = 288, .text = "技术支持：", .backcolor = ground}};
    u_st st_5{this, {.x = 480, .y = 992, .width = 507, .backcolor = ground}};
    closer cb_1{this, {.x = 1577, .y = 1120, .width = 293, .height = 88, .taborder = 20, .text = "确定"}};
};

using w_jxc_about = w_about;
