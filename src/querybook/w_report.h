#pragma once

#include "querybook/report.h"
#include "templates/w_frame_onedw_query_bottom_term.h"
#include "uibase/grid/u_dw_custom_ddlb.h"

// The window of a row of reports().
//
// Titles of the print, and rows that are opened later, go by what the panel said at the
// last query, since that is what the rows show.
class w_report : public w_frame_onedw_query_bottom_term
{
    Q_OBJECT
public:
    explicit w_report(const report &row);

    virtual void wf_colvisible(int /*aitype*/) { } // for a descendant to hide columns; 1 = the window opens

    int pfc_open() override;
    int pfc_dw_main_retrieve() override; // the number of rows, or -1 when the user has read why not
    int pfc_before_print() override;

    // The controls of the panel; null for those that the report lacks.
    u_sle *sle_b_spdm = nullptr, *sle_e_spdm = nullptr, *sle_fplsh = nullptr;
    u_ddlb_date_range *ddlb_1 = nullptr;
    u_dw_custom_ddlb *ddlb_kh = nullptr;
    u_ddlb_sql *ddlb_ck = nullptr, *ddlb_zh = nullptr;
    u_cb *cb_query = nullptr;

private:
    struct rows : report_rows {
        using report_rows::report_rows;
        tree_query pfc_get_child_data(int alparentrow) override;
        int doubleclicked(int x, int y, int row, const Item &dwo) override;
    };
    struct first_code : u_sle {
        using u_sle::u_sle;
        int modified() override; // one code is a range too
    };
    struct last_code : u_sle {
        using u_sle::u_sle;
        int editchanged() override { return owner<w_report>().i_b_filled = false, 0; }
    };
    struct instant_period : u_ddlb_date_range_large {
        using u_ddlb_date_range_large::u_ddlb_date_range_large;
        int selectionchanged(int index) override;
    };
    struct start : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_report>().pfc_dw_main_retrieve(), 0; }
    };

    int of_rereadrows() override;
    void place(const term &term);
    const term *find(term::Kind kind) const;
    criteria readpanel() const;
    bool findproduct(criteria &asked); // when it is a single one; false after a message
    bool iseverything(const criteria &asked) const;
    Arguments arguments(const criteria &asked) const;

    const report &i_report;
    bool i_b_filled = false;         // the last code goes with the first one until somebody types it
    std::optional<criteria> i_asked; // by the last query
};
