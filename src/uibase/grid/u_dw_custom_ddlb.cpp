/*
 * Sets up a grid of one row whose column f_a is a searched list. constructor() applies the
 * settings that are not empty, fits the cell to the control and adds the row that of_getvalue and
 * of_gettext read, so the settings must come first.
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
    for (const auto &[property, value] :
         {std::pair(u"name"_s, i_s_dddw), {u"datacolumn"_s, i_s_datacolumn}, {u"displaycolumn"_s, i_s_displaycolumn}})
        if (!value.isEmpty())
            modify(u"f_a.dddw.%1=%2"_s.arg(property, value));
    modify(u"f_a.width=%1 f_a.height=%2 grid.detail.height=%2"_s.arg(width()).arg(height()));
    u_dw_custom::constructor();
    // f_a is a searched column, so pfc_afterinsertrow gives it no default and nothing is chosen at
    // first.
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
    return of_getdddwitemstring(1, u"f_a"_s, describe(u"f_a.dddw.displaycolumn"_s));
}
