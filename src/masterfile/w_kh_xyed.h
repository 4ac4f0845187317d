#pragma once

#include "templates/w_frame_onedw_1.h"

// 客户信用额度: what customers may owe before the program warns, and before it refuses.
class w_kh_xyed : public w_frame_onedw_onlysave
{
    Q_OBJECT
public:
    w_kh_xyed();

private:
    struct main : u_dw_custom {
        using u_dw_custom::u_dw_custom;
        int itemchanged(int row, const Item &dwo, const QString &data) override; // keeps 警报线 at or below 拒绝线
    };
};
