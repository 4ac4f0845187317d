/*
 * Splits one message into a visible reason and hidden details, and switches between two window
 * heights as the details are shown or hidden.
 */
#include "templates/w_dberror.h"

#include "uibase/data/n_custom_message.h"

static constexpr int lowheight = 426, fullheight = 1036;

w_dberror::w_dberror() :
    w_master({.title = "数据库错误",
              .width = 2300,
              .height = lowheight,
              .windowtype = WindowType::Popup,
              .resizable = false})
{
    setdefaultbutton(&cb_ok);
    setcancelbutton(&cb_ok);
}

int w_dberror::pfc_open()
{
    const QString text = usemessage.stringparm;
    st_message.settext(text.section("@@@", 0, 0));
    // Takes everything after the first separator; without one the details stay empty.
    mle_details.settext(text.section("@@@", 1));
    mle_details.setvisible(false);
    return 0;
}

int w_dberror::showdetails()
{
    mle_details.setvisible(!mle_details.visible());
    setsize(width(), mle_details.visible() ? fullheight : lowheight);
    return 0;
}
