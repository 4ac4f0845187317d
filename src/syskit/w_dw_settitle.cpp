/*
 * Copies the texts of a print manager into the controls and, on confirmation, back again. open()
 * takes the manager, adds the rows and only then fills them. The table print_places ties each text
 * of the manager to a grid, line and column, and drives both directions, so that showing and
 * storing cannot drift apart.
 */
#include "syskit/w_dw_settitle.h"

#include "uibase/data/n_custom_message.h"

w_dw_settitle::w_dw_settitle() : w_response({.title = "打印标题设置", .width = 3292, .height = 1398})
{
    for (u_dw *grid : {&dw_title, &dw_footer}) {
        grid->setdataobject("d_dw_settitle");
        grid->i_l_modified_data_color = 0;
        grid->i_b_auto_addrow_when_downarrow = false;
        grid->setvscrollbar(false);
    }
    setdefaultbutton(&cb_ok);
    setcancelbutton(&cb_cancel);
}

int w_dw_settitle::open()
{
    w_response::open();
    // The caller has to put the manager there before opening the window; an object of another type
    // makes the cast yield null.
    i_u_dw_pm = qobject_cast<u_dw_print_manager *>(usemessage.powerobjectparm);
    Q_ASSERT(i_u_dw_pm);
    // The rows have to exist before wf_showtitle() sets their cells.
    for (int line = 1; line <= 3; line++) {
        dw_title.insertrow(0);
        dw_footer.insertrow(0);
    }
    wf_showtitle();
    wf_fillkeyword();
    return 0;
}

void w_dw_settitle::wf_showtitle()
{
    sle_maintitle.settext(i_u_dw_pm->maintitle);
    // The main title has no cell in a grid; it is handled separately through sle_maintitle.
    for (const print_place &place : print_places)
        if (place.in != print_place::main)
            gridof(place).setitem(place.line, place.column, i_u_dw_pm->*place.text);
    em_detailheight.settext(QString::number(i_u_dw_pm->detailheight));
}

void w_dw_settitle::wf_fillkeyword()
{
    QList<std::pair<QString, QString>> entries;
    // Each keyword is both the text shown and the value stored, so the order within the pair does
    // not matter.
    for (const QString &keyword : std::as_const(i_u_dw_pm->i_s_keyworddisplay))
        entries.append({keyword, keyword});
    for (u_dw *grid : {&dw_title, &dw_footer})
        for (int column = 1; column <= 3; column++)
            grid->setvalues(column, entries);
}

int w_dw_settitle::wf_settitle()
{
    // Takes over the cell that is still being edited. If either grid rejects its entry, the
    // manager stays unchanged and the window open.
    if (dw_title.accepttext() != 1 || dw_footer.accepttext() != 1)
        return 0;
    i_u_dw_pm->maintitle = sle_maintitle.text();
    for (const print_place &place : print_places)
        if (place.in != print_place::main)
            i_u_dw_pm->*place.text = gridof(place).getitem(place.line, place.column).text();
    // Raises small heights to 4: an entry of 2 becomes 4, while 12 stays 12.
    i_u_dw_pm->detailheight = std::max(4, int(em_detailheight.number().whole()));
    return closewindow(this);
}
