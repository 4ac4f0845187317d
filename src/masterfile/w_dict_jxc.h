#pragma once

#include "templates/w_dict_manage.h"

// 字典信息: the code lists that users keep themselves.
class w_dict_jxc : public w_dict_manage
{
    Q_OBJECT
public:
    w_dict_jxc()
    {
        settitle("字典信息");
        i_s_wherelist = "'cksyyy','yhzw','yhbm','SFKFS','SRXM','ZCXM'";
        dw_dict_manage.i_b_auto_addrow_when_downarrow = false;
        dw_dict_manage.i_l_modified_data_color = -1;
    }
};
