/*
 * Makes this module's windows and its link class available under their names as text, and puts
 * validateprivilege behind the f_validate_privilege that other code calls.
 */
#include "syskit/syskit.h"

#include "platform/ui/application.h"
#include "syskit/f_validate_privilege.h"
#include "syskit/u_dw_link.h"
#include "syskit/w_about.h"
#include "syskit/w_change_pwd.h"
#include "syskit/w_default.h"
#include "syskit/w_delete_jh_xs.h"
#include "syskit/w_dw_settitle.h"
#include "syskit/w_login.h"
#include "syskit/w_pub_password_affirm.h"
#include "syskit/w_sys_set.h"
#include "syskit/w_upgrade_db.h"

void registersyskit()
{
    // Until this has run, f_validate_privilege does not lead to validateprivilege, so
    // registersyskit has to come before the first check of a privilege.
    f_validate_privilege = validateprivilege;
    registerclass<u_dw_link>("u_dw_link");
    registerclass<w_about>("w_about");
    registerclass<w_change_pwd>("w_change_pwd");
    registerclass<w_default>("w_default");
    registerclass<w_delete_jh_xs>("w_delete_jh_xs");
    registerclass<w_dw_settitle>("w_dw_settitle");
    registerclass<w_jxc_about>("w_jxc_about");
    registerclass<w_login>("w_login");
    registerclass<w_pub_password_affirm>("w_pub_password_affirm");
    registerclass<w_sys_set>("w_sys_set");
    registerclass<w_upgrade_db>("w_upgrade_db");
}
