#include "uibase/data/f_validate_password.h"

#include "platform/ui/window.h"
#include "uibase/data/n_custom_message.h"

bool f_validate_password()
{
    usemessage.stringparm.clear(); // it may hold an earlier dialog's "OK"
    openwindow("w_pub_password_affirm");
    return usemessage.stringparm == "OK";
}
