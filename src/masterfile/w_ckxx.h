#pragma once

#include "templates/w_frame_onedw_1.h"

// 仓库信息: the warehouses. One that still holds stock, or that documents name, cannot be deleted.
class w_ckxx : public w_frame_onedw_1
{
    Q_OBJECT
public:
    w_ckxx();

private:
    struct main : u_dw_custom {
        using u_dw_custom::u_dw_custom;
        int pfc_beforedeleterow(int row) override;
        int pfc_beforeupdate(bool accept, bool resetflag) override;
    };
};
