/*
 * Turns a grid into a single drop-down field whose value sits in row 1. The C++ constructor strips
 * border and scrollbars, and constructor() later binds f_a to its list and inserts the row. The
 * i_s_ names of list and columns must therefore be set between the two. Both getters call
 * accepttext first, so that typed text counts.
 */
#include "uibase/grid/u_dw_custom_ddlb.h"

using namespace Qt::StringLiterals;

u_dw_custom_ddlb::u_dw_custom_ddlb(ControlOwner *owner, const Design &design) :
    u_dw_custom(owner, design.orelse(983, 180))
{
    setdataobject(u"d_dddw_ddlb"_s);
    setborder(0); // its cell has one
    sethscrollbar(false);
    setvscrollbar(false);
    i_b_auto_addrow_when_downarrow = false;
    i_b_always_show_arrow = true;
    i_l_modified_data_color = -1;
    i_s_autouniquefiltercol = u"f_a"_s;
    i_b_if_zerorow_then_addrow = true;
}

int u_dw_custom_ddlb::constructor()
{
    settransobject(sqlca);
    modify(u"f_a.dddw.name=%1 f_a.dddw.datacolumn=%2 f_a.dddw.displaycolumn=%3"
           " f_a.width=%4 f_a.height=%5 grid.detail.height=%6"_s.arg(
               i_s_dddw, i_s_datacolumn, i_s_displaycolumn, QString::number(width()), QString::number(height()),
               QString::number(height())));
    u_dw_custom::constructor();
    insertrow(0);
    return 0;
}

Value u_dw_custom_ddlb::of_getvalue()
{
    accepttext();
    return getitem(1, 1);
}

QString u_dw_custom_ddlb::of_gettext()
{
    accepttext();
    return of_getdddwitemstring(1, u"f_a"_s, i_s_displaycolumn);
}
