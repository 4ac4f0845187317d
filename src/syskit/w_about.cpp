/*
 * Fills in the two addresses from the settings when the window is built; cb_1 serves as both
 * default and cancel button.
 */
#include "syskit/w_about.h"

#include "platform/system/profile.h"

w_about::w_about() : w_response({.title = "关于", .width = 2021, .height = 1340, .backcolor = 16777215})
{
    setdefaultbutton(&cb_1);
    setcancelbutton(&cb_1);
    const QString option = rootpos + "\\Option";
    shl_1.settext(registryget(option, "Website"));
    st_5.settext(registryget(option, "SupportMail"));
    // The labels have fixed texts, so without this they would stand there with no address beside
    // them.
    st_1.setvisible(!shl_1.text().isEmpty());
    st_4.setvisible(!st_5.text().isEmpty());
}
