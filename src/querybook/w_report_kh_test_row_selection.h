#pragma once

#include "templates/w_frame_onedw_query_bottom_term.h"
#include "vantor/n_cst_dwsrv_rowselection.h"

// 客户资料, to try out the selection of rows: its button attaches the service, and holding the left mouse button also
// holds Shift. No menu opens it.
class w_report_kh_test_row_selection : public w_frame_onedw_query_no_query
{
    Q_OBJECT
public:
    w_report_kh_test_row_selection();

    int pfc_dw_main_retrieve() override { return dw_main.retrieve({gci_client}); }

private:
    struct rows : report_rows {
        using report_rows::report_rows;
        n_cst_dwsrv_rowselection *service() const; // null until it is attached
        int mousedown(int flags, int x, int y) override;
        int mouseup(int flags, int x, int y) override;
        int wm_dwnmousemove(int x, int y, int row, const Item &dwo) override;
        int clicked(int x, int y, int row, const Item &dwo) override;
        int rowfocuschanged(int row) override;
        int rbuttondown(int x, int y, int row, const Item &dwo) override;
        int rbuttonup(int x, int y, int row, const Item &dwo) override;
    };
    struct attach : u_cb {
        using u_cb::u_cb;
        int clicked() override;
    };

    std::unique_ptr<n_cst_dwsrv_rowselection> inv_rowselect;

public:
    attach cb_1{this, {.x = 677, .y = 632, .width = 402, .height = 84, .taborder = 50, .text = "none"}};
};
