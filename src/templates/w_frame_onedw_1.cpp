/*
 * Edits a small table in one grid, with a search field or a choice of month to limit the rows.
 * Reading goes through pfc_dw_main_retrieve, whether on opening, on undoing or after a new month
 * is chosen. of_write saves in one transaction and puts the grid back as it was if that fails. The
 * search only sets a filter on rows already read, whereas a new month reads from the database and
 * therefore asks about unsaved changes first.
 */
#include "templates/w_frame_onedw_1.h"

#include "platform/value/convert.h"
#include "platform/value/plaintext.h"
#include "services/messages.h"
#include "uibase/data/n_custom_message.h"

w_frame_onedw_1::w_frame_onedw_1(const onedw_controls &controls) : dw_main(controls.main(this, {.name = "dw_main"})) { }

int w_frame_onedw_1::open()
{
    if (i_b_month)
        uo_filter.of_settext("月份");
    if (i_b_onlysave) {
        for (button *each : {&uo_new, &uo_delete, &uo_filter})
            each->setvisible(false);
        // Hiding the buttons is not enough, since the down arrow could still add a row.
        dw_main.i_b_auto_addrow_when_downarrow = false;
    }
    dw_main.settransobject(sqlca);
    uo_print_manager.of_setinputdw(&dw_main);
    return w_frame::open();
}

int w_frame_onedw_1::of_arrange()
{
    const int top = uo_toolbar.height();
    dw_main.setpos(0, top);
    dw_main.setsize(width(), height() - top);
    return 0;
}

int w_frame_onedw_1::of_write()
{
    const GridCore::FullState before = dw_main.getfullstate();
    SqlError failed; // not yet shown to the user
    // The false keeps the change marks of the rows until the COMMIT has succeeded; only then does
    // resetupdate clear them. Had update cleared them itself, a failed COMMIT would leave rows
    // that look saved.
    if (dw_main.update(true, false) == 1) {
        failed = sqlca.commit();
        if (!failed) {
            dw_main.resetupdate();
            return 1;
        }
        if (failed.code == Transaction::InDoubt)
            dw_main.of_notedoubt();
    }
    // Runs before the error box, so that no transaction stays open while the box waits for the
    // user. If update itself failed, failed is still empty and no box is shown from here.
    sqlca.rollback();
    dw_main.setfullstate(before, false); // without the keys of new rows, which the ROLLBACK has freed
    if (failed)
        f_msgerr(failed.text);
    return -1;
}

int w_frame_onedw_1::pfc_rollback()
{
    int answer = 0;
    dw_main.of_reread([&] { answer = pfc_dw_main_retrieve(); });
    w_frame::of_activated(); // the save may have been refused because a record is gone
    return answer;
}

// --- rows ---------------------------------------------------------------------------------

int w_frame_onedw_1::pfc_btn_new_click()
{
    if (!of_accept())
        return -1;
    showfilter(false);
    return of_enter(dw_main, dw_main.insertrow(0));
}

// --- which rows ---------------------------------------------------------------------------

int w_frame_onedw_1::pfc_btn_query_click()
{
    if (i_b_month)
        return choosemonth();
    if (!of_accept())
        return 0;
    showfilter(true);
    return 0;
}

int w_frame_onedw_1::choosemonth()
{
    // Reading another month replaces the rows, so unsaved changes must be settled before the month
    // is chosen.
    if (!of_ask_save())
        return 0;
    usemessage.longparm = i_i_year;
    usemessage.longparmex = i_i_month;
    openwindow("w_term_yyyymm");
    // Year and month are copied back only after OK; otherwise the window keeps its month and its
    // rows.
    if (usemessage.stringaction != "OK")
        return 0;
    i_i_year = int(usemessage.longparm);
    i_i_month = int(usemessage.longparmex);
    return pfc_dw_main_retrieve();
}

// Shows or hides the search field. Either way all rows are shown again.
void w_frame_onedw_1::showfilter(bool on)
{
    // pfc_btn_new_click calls this each time, so with no search field open it returns without
    // filtering again or moving the focus.
    if (!on && !sle_filter.visible())
        return;
    sle_filter.settext({});
    filterby({});
    st_inf.setvisible(!on);
    sle_filter.setx(st_inf.x());
    sle_filter.setvisible(on);
    on ? sle_filter.setfocus() : dw_main.setfocus();
}

int w_frame_onedw_1::filterby(const QString &text)
{
    // As typed, as codes are stored, and with half-width characters.
    QStringList texts{text.toLower(), plaincode(text).toLower(), halfwidth(text).toLower()};
    texts.removeDuplicates();
    QStringList shown{"isrownew()"}; // new rows stay visible until they are saved: hidden ones get no keys
    // Takes visible columns that hold text or have a drop-down list; lookupdisplay searches what
    // the user sees, not the stored code. Each column adds one condition for each spelling. With
    // two such columns, three different spellings give 1 + 2 * 3 = 7 conditions joined by "or",
    // and a text whose spellings are all the same gives 3.
    for (int column = 1; column <= dw_main.definition().columncount(); column++) {
        const GridObject &each = dw_main.definition().column(column);
        if (each.is(Prop::Visible) && (each.coltype.kind == ColType::Char || dw_main.getchild(column)))
            for (const QString &typed : std::as_const(texts))
                shown.append("pos(lower(lookupdisplay(" + each.name + ")), " + quoted(typed) + ") > 0");
    }
    dw_main.setfilter(text.isEmpty() ? QString() : shown.join(" or "));
    return dw_main.filter();
}

int w_frame_onedw_1::search::keydown(int key, int flags)
{
    if (key != EscapeKey)
        return u_sle::keydown(key, flags);
    owner<w_frame_onedw_1>().showfilter(false);
    return 1;
}
