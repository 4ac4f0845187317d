#pragma once

#include "uibase/grid/u_dw_base.h"

// A plain grid with the hooks of all grids and nothing of their dressing. Enter and the
// arrow keys leave a cell like Tab; they never add a row. Being enabled or disabled is told
// in a box, unless pfc_enable is answered.
class u_custom_dw : public u_dw_base
{
    Q_OBJECT
public:
    using u_dw_base::u_dw_base;

    // For the windows that place it; the grid itself does not look at these.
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

    void of_insertrows(int before, int count); // each at that place; 0 appends
    int of_delete_all_row();                   // from the last one up; the number of those that went
    // The value into that column of every row. -1 when it does not fit; nothing is written then.
    int of_set_col_item(int column, const Value &value);

    virtual int pfc_enable(bool enable);

    void setenabled(bool enabled) override;
    int constructor() override;
    int keydown(int key, int flags) override;

protected:
    QString of_explain(int code, const QString &text, int row) override;
};
