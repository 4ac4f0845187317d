#pragma once

#include "querybook/report.h"
#include "templates/w_frame_onedw_query_bottom_term.h"
#include "uibase/chrome/u_notice.h"
#include "uibase/grid/u_dw_custom_ddlb.h"

// The window for one row of reports().
//
// Printed titles, and rows opened below others, follow the panel as it was at the last query, since the grid still
// shows its result.
class w_report : public w_frame_onedw_query_bottom_term
{
    Q_OBJECT
public:
    explicit w_report(const report &row);

    virtual void wf_colvisible(int /*aitype*/) { } // for descendants to hide columns; 1 = the window opens

    int pfc_open() override;
    int pfc_dw_main_retrieve() override; // the number of rows, or -1 after an error box
    int pfc_before_print() override;
    void chosen() override; // queries again, if it has before

    // The controls of the panel; null for those that the report lacks.
    u_sle *sle_b_spdm = nullptr, *sle_e_spdm = nullptr, *sle_fplsh = nullptr;
    u_ddlb_date_range *ddlb_1 = nullptr;
    u_dw_custom_ddlb *ddlb_kh = nullptr;
    u_ddlb_sql *ddlb_ck = nullptr, *ddlb_zh = nullptr;
    u_cb *cb_query = nullptr;
    u_notice uo_notice{this}; // over the totals, until the rows are those that the panel asks for

private:
    struct rows : report_rows {
        using report_rows::report_rows;
        tree_query pfc_get_child_data(int alparentrow) override;
        int doubleclicked(int x, int y, int row, const Item &dwo) override;
    };
    struct first_code : u_sle {
        using u_sle::u_sle;
        int modified() override; // makes a single code a range
    };
    struct last_code : u_sle {
        using u_sle::u_sle;
        int editchanged() override { return owner<w_report>().i_b_filled = false, 0; }
    };
    template <class List> struct choice : List {
        using List::List;
        int selectionchanged(int entry) override
        {
            List::selectionchanged(entry);
            return this->template owner<w_report>().of_panelchanged();
        }
    };
    struct partner : u_dw_custom_ddlb {
        using u_dw_custom_ddlb::u_dw_custom_ddlb;
        int pfc_after_itemchanged(const QString &column, int row) override
        {
            u_dw_custom_ddlb::pfc_after_itemchanged(column, row);
            return owner<w_report>().of_panelchanged();
        }
    };
    struct start : u_cb {
        using u_cb::u_cb;
        int clicked() override { return owner<w_report>().pfc_dw_main_retrieve(), 0; }
    };

    int of_panelchanged();
    int of_arrange() override;
    int of_rereadrows() override;
    int of_print(bool preview) override; // queries first unless the rows are those that the panel asks for
    void place(const term &term);
    const term *find(term::Kind kind) const;
    criteria readpanel() const;
    bool findproduct(criteria &asked); // looks up a single code; false after an error box
    bool iseverything(const criteria &asked) const;
    Arguments arguments(const criteria &asked) const;

    const report &i_report;
    bool i_b_filled = false;         // the last code follows the first until the user types one
    std::optional<criteria> i_asked; // at the last query
};
