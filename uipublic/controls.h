#pragma once

// The controls that windows place. All but u_em, u_gb, u_rb and u_p stay with the edges
// of their window that they are anchored to. Those that one types in or presses are
// stops of the Tab key, from top to bottom, unless their design gives another order.

#include "platform/controls/label.h"
#include "platform/controls/shape.h"
#include "uibase/chrome/u_em.h"
#include "uibase/chrome/u_rb.h"
#include "uicustom/u_custom_cb.h"
#include "uicustom/u_custom_cbx.h"
#include "uicustom/u_custom_sle.h"
#include "uicustom/u_custom_st.h"
#include "uiextend/u_custom_ddlb_date_range.h"
#include "uiextend/u_custom_ddlb_sql.h"

using u_cb = u_custom_cb;
using u_cbx = u_custom_cbx;
using u_ddlb = u_custom_ddlb;
using u_ddlb_date_range = u_custom_ddlb_date_range; // up to 30 days back
using u_ddlb_date_range_large = u_custom_ddlb_date_range_large;
using u_ddlb_sql = u_custom_ddlb_sql;
using u_gb = GroupBox;
using u_p = Picture;
using u_sle = u_custom_sle;
using u_st = u_custom_st;
