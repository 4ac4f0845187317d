#pragma once

// The controls that windows use. All but u_em, u_gb, u_rb and pictures keep their distance to the window edges that
// they are anchored to. Those that the user types in or clicks are tab stops, from top to bottom, unless their design
// sets a different order.

#include "uibase/chrome/u_em.h"
#include "uibase/chrome/u_gb.h"
#include "uibase/chrome/u_rb.h"
#include "uicustom/u_custom_cb.h"
#include "uicustom/u_custom_cbx.h"
#include "uicustom/u_custom_pic.h"
#include "uicustom/u_custom_sle.h"
#include "uicustom/u_custom_st.h"
#include "uiextend/u_custom_ddlb_date_range.h"
#include "uiextend/u_custom_ddlb_sql.h"
#include "uiextend/u_custom_p_transparent.h"
#include "uiextend/u_custom_sle_elipsis.h"
#include "uiextend/u_m_custom.h"

using u_cb = u_custom_cb;
using u_cb_link_menu = u_custom_cb_link_menu;
using u_ddlb = u_custom_ddlb;
using u_ddlb_date_range = u_custom_ddlb_date_range; // up to 30 days back
using u_ddlb_date_range_large = u_custom_ddlb_date_range_large;
using u_ddlb_sql = u_custom_ddlb_sql;
using u_m = u_m_custom;
using u_p = u_custom_pic;
using u_p_transparent = u_custom_p_transparent;
using u_sle_elipsis = u_custom_sle_elipsis;
using u_st = u_custom_st;

// The default caption is left of the box; a design with a caption also sets its side.
class u_cbx : public u_custom_cbx
{
    Q_OBJECT
public:
    explicit u_cbx(ControlOwner *owner, const Design &design = {}) : u_custom_cbx(owner, design)
    {
        if (design.text.isNull()) {
            settext("复选钮");
            setlefttext(true);
        }
    }
};

// Scrolls, as a code or a title may be longer than the control.
class u_sle : public u_custom_sle
{
    Q_OBJECT
public:
    explicit u_sle(ControlOwner *owner, const Design &design = {}) : u_custom_sle(owner, design.orelse(498, 76, 10))
    {
        setautohscroll(true);
    }
};
