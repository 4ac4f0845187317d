#pragma once

#include "templates/w_frame_onedw_1.h"

// 单位信息: the user's company, whose name appears at the top of prints.
class w_dwxx : public w_frame_onedw_onlysave
{
    Q_OBJECT
public:
    w_dwxx();

protected:
    int of_write() override;
};
