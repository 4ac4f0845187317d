/*
 * Fills the list from the filters below it and hands one document number back to the caller. The
 * filters lead to wf_refresh(), which retrieves the list again, and a move in the list leads to
 * of_take(), which copies the row's number to sle_dh. The answer is read from sle_dh alone,
 * whether typed or chosen, and only by cb_1, to which Enter and a double click in the list are
 * passed on.
 */
#include "business/w_xsd_sel.h"

#include "platform/value/format.h"
#include "services/messages.h"
#include "uibase/data/n_custom_message.h"

w_xsd_sel::w_xsd_sel(const QString &documents) :
    w_response({.title = "未完成清单", .width = 2487, .height = 1688, .controlmenu = false})
{
    setdefaultbutton(&cb_1);
    setcancelbutton(&cb_2);
    dw_1.setdataobject(documents);
    dw_1.i_b_auto_addrow_when_downarrow = false;
    dw_1.i_b_doubleclicksort = true;
    dw_1.i_b_nulldddw_retrieve_when_dropdown = false;
    dw_1.i_l_modified_data_color = -1;
    rb_nocheck.setchecked(true);
    ddlb_kh.i_s_display_col_name = "khmc";
}

int w_xsd_sel::open()
{
    w_response::open();
    // Kept in a member, since cb_1 later overwrites stringparm with the chosen number.
    i_s_type = usemessage.stringparm;
    if (i_s_type == "XOD" || i_s_type == "JOD") // they have no delivery date
        dw_1.modify(i_s_type == "XOD" ? "shsj.visible=0" : "dhrq.visible=0");
    // Comes before the query for partners, whose first entry already starts a retrieval through
    // selectionchanged().
    dw_1.settransobject(sqlca);
    if (const SqlError failed = ddlb_kh.of_getitemfromsql( // chooses the first entry, which fills the list
            QString("select khcode, khmc from p_khxxb where khlx = '%1' union select null, '<所有>'"
                    " order by 1 nulls first")
                .arg(i_s_type.startsWith('X') ? "02" : "01"))) {
        f_msgerr(failed.text);
        wf_refresh(); // lists the documents of all partners instead
    }
    return 0;
}

void w_xsd_sel::wf_refresh()
{
    const bool open = rb_nocheck.checked();
    const auto day = [open](QDate date) { return open ? Value("") : string(date, "yyyy年mm月dd日"); };
    const Value party = ddlb_kh.of_getcurrentbycolnamenum("khcode");
    const bool all = party.isnull() || party == 0; // 0: there are none to choose from
    dw_1.retrieve({i_s_type, day(i_d_bdate), day(i_d_edate), int(open), party, int(all)});
    if (!dw_1.rowcount())
        sle_dh.settext(""); // it still has a number from the previous list
}

// --- number -----------------------------------------------------------------------------

int w_xsd_sel::number::keydown(int key, int)
{
    u_dw &list = owner<w_xsd_sel>().dw_1;
    if (key != UpKey && key != DownKey)
        return 0;
    list.scrolltorow(list.getrow() + (key == UpKey ? -1 : 1));
    // The move has put another number here through rowfocuschanged(). With all of it selected, the
    // next typed character replaces it.
    selecttext(1, int(text().size()));
    return 1;
}

int w_xsd_sel::confirm::clicked()
{
    auto &window = owner<w_xsd_sel>();
    if (window.sle_dh.text().isEmpty())
        return 0;
    // A typed number is passed on as it is, so it may be one that the list does not show.
    usemessage.stringparm = window.sle_dh.text();
    return window.answer("OK");
}

// --- list -------------------------------------------------------------------------------

int w_xsd_sel::documents::of_take(int row)
{
    // Row 0, as in a click outside the rows, leaves the number alone.
    if (row > 0)
        owner<w_xsd_sel>().sle_dh.settext(getitem(row, "fplsh").text());
    return 0;
}

int w_xsd_sel::documents::clicked(int x, int y, int row, const Item &dwo)
{
    u_dw::clicked(x, y, row, dwo);
    // Needed besides rowfocuschanged(): a click on the current row moves no focus, but has to
    // replace a number typed meanwhile.
    return of_take(row);
}

int w_xsd_sel::documents::rowfocuschanged(int row)
{
    u_dw::rowfocuschanged(row);
    return of_take(row);
}

int w_xsd_sel::documents::doubleclicked(int x, int y, int row, const Item &dwo)
{
    u_dw::doubleclicked(x, y, row, dwo);
    // Row 0 does not confirm, because a double click on a heading sorts the list.
    return row > 0 ? owner<w_xsd_sel>().cb_1.clicked() : 0;
}

int w_xsd_sel::documents::keydown(int key, int flags)
{
    return key == EnterKey ? owner<w_xsd_sel>().cb_1.clicked(), 1 : u_dw::keydown(key, flags);
}

// --- what is listed -----------------------------------------------------------------------

int w_xsd_sel::mode::clicked()
{
    auto &window = owner<w_xsd_sel>();
    window.ddlb_1.setenabled(window.rb_daterange.checked());
    window.wf_refresh();
    return window.sle_dh.setfocus(); // where Up and Down move in the list
}

int w_xsd_sel::period::pfc_date_range_changed(QDate adbegindate, QDate adenddate)
{
    auto &window = owner<w_xsd_sel>();
    window.i_d_bdate = adbegindate;
    window.i_d_edate = adenddate;
    // The dates are kept in either mode, so that rb_daterange finds them when it is chosen later.
    if (window.rb_daterange.checked())
        window.wf_refresh();
    return 0;
}

int w_xsd_sel::party::selectionchanged(int index)
{
    u_ddlb_sql::selectionchanged(index);
    owner<w_xsd_sel>().wf_refresh();
    return 0;
}
