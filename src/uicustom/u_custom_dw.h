#pragma once

#include "uibase/grid/u_dw_base.h"

// A plain grid with the hooks of all grids but without their colours and menu. Enter, and Left and Right at the ends of
// a text, move to the next or previous cell; they never add a row. Enabling or disabling the grid shows a message box,
// unless pfc_enable is overridden.
class u_custom_dw : public u_dw_base
{
    Q_OBJECT
public:
    using u_dw_base::u_dw_base;

    // For the windows; the grid itself ignores these.
    enum {
        dwstyle_grid = 1,
        dwstyle_freeform,
        dwstyle_tabular,
        dwstyle_composite,
        dwstyle_crosstab,
        dwstyle_graph,
        dwstyle_group,
        dwstyle_label,
        dwstyle_n_up,
        dwstyle_ole20,
        dwstyle_richtext,
    };
    int i_i_dwstyle = dwstyle_grid;
    bool reset_before_insertrow = false;

    bool &enter_to_tab = ib_entertotab; // what of_setentertotab sets

    void of_insertrows(int before, int count); // each before that row; 0 appends
    int of_delete_all_row();                   // from the last one up; returns how many were deleted
    // Sets that column in every row. Returns -1 and writes nothing if the value does not fit.
    int of_set_col_item(int column, const Value &value);

    virtual int pfc_enable(bool enable);

    void setenabled(bool enabled) override;
    int constructor() override;
    int keydown(int key, int flags) override;

protected:
    QString of_explain(int code, const QString &text, int row) override;
};
