#include "syskit/w_upgrade_db.h"

#include "syskit/f_validate_privilege.h"
#include "vantor/n_cst_spec.h"

w_upgrade_db::w_upgrade_db() : w_response({.title = "系统设置", .width = 1560, .height = 690, .backcolor = 15793151})
{
    setcancelbutton(&cb_5);
    uo_resets.i_b_ask = false;
}

int w_upgrade_db::upgrade::clicked()
{
    if (validateadmin())
        gnv_spec.of_upgrade_db();
    return 0;
}
