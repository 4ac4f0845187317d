/*
 * Shows the pages of a print and lets the user turn them, zoom and change the setup. build makes
 * the pages on opening and again after a new setup has been stored, then applies the zoom and
 * updates the page number. The caller learns the outcome from usemessage.stringaction, so open
 * clears it, setup takes the dialog's answer out of it, and print sets it just before closing.
 */
#include "templates/w_dw_preview.h"

#include "platform/value/convert.h"
#include "services/messages.h"
#include "templates/w_dw_pagesetup.h"
#include "uibase/data/n_custom_message.h"

w_dw_preview::w_dw_preview() :
    w_master(
        {.title = "打印预览", .width = 4400, .height = 2700, .windowtype = WindowType::Response, .maximized = true})
{
    setcancelbutton(&cb_exit);
}

int w_dw_preview::open()
{
    w_master::open();
    i_u_dw_pm = qobject_cast<u_dw_print_manager *>(usemessage.powerobjectparm);
    Q_ASSERT(i_u_dw_pm);
    usemessage.stringaction.clear();
    ddlb_zoom.selectitem(1);
    build();
    return 0;
}

int w_dw_preview::resize(int, int width, int height)
{
    dw_1.setsize(width, height - dw_1.y());
    return 0;
}

void w_dw_preview::build()
{
    QString reason;
    if (!i_u_dw_pm->of_makeprint(dw_1, reason)) {
        f_msgerr(reason);
        closewindow(this);
        return;
    }
    i_u_dw_pm->of_getnprintmanager().of_refreshoutgridview();
    // The argument is ignored: the zoom is read from the list's text, so rebuilt pages keep the
    // zoom chosen before.
    ddlb_zoom.selectionchanged(0);
    showpagenumber();
}

int w_dw_preview::showpagenumber()
{
    st_page.settext(QString("%1 / %2").arg(dw_1.getpage()).arg(dw_1.pagecount()));
    cb_prior.setenabled(dw_1.getpage() > 1);
    cb_next.setenabled(dw_1.getpage() < dw_1.pagecount());
    return 0;
}

void w_dw_preview::setup()
{
    openwindow(*new w_dw_pagesetup(i_u_dw_pm->i_s_dw_id, dw_1));
    if (std::exchange(usemessage.stringaction, {}) == "OK") // otherwise it would be taken for the answer of 打印
        build();
}

void w_dw_preview::print()
{
    usemessage.stringaction = "OK";
    closewindow(this);
}

w_dw_preview::button::button(w_dw_preview *window, int x, const QString &text, std::function<void()> action) :
    u_cb(window, {.x = x, .y = 24, .width = 302, .height = 96, .taborder = x, .text = text}),
    i_action(std::move(action))
{
}

int w_dw_preview::button::clicked()
{
    i_action();
    return owner<w_dw_preview>().dw_1.setfocus(); // so that keys still turn pages
}

int w_dw_preview::zooms::selectionchanged(int)
{
    // "75%" becomes 75. chopped needs at least one character, so open selects an entry before it
    // calls build.
    owner<w_dw_preview>().dw_1.setpreviewzoom(whole(text().chopped(1)));
    return 0;
}
