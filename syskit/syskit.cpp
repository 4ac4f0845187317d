/*
 * Installs the privilege check and registers this module's windows by name; it must run before
 * either is asked for.
 */
#include "syskit/syskit.h"

#include "platform/ui/application.h"
#include "syskit/f_validate_privilege.h"
#include "syskit/w_about.h"
#include "syskit/w_change_pwd.h"
#include "syskit/w_login.h"
#include "syskit/w_pub_password_affirm.h"

void registersyskit()
{
    f_validate_privilege = validateprivilege;
    registerclass<w_change_pwd>("w_change_pwd");
    registerclass<w_jxc_about>("w_jxc_about");
    registerclass<w_login>("w_login");
    registerclass<w_pub_password_affirm>("w_pub_password_affirm");
}
