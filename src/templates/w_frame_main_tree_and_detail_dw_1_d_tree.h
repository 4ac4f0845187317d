#pragma once

#include "templates/w_frame_main_tree_and_detail_dw_1.h"

// A tree of all that can be granted, with a check box for each item. Windows derive their own from it.
class grant_tree : public u_tv_db
{
public:
    explicit grant_tree(ControlOwner *owner, const Design &design = {});
    int pfc_checkchanging(int handle, int oldstate, int newstate) override;
    int pfc_checkchanged(int handle, int oldstate, int newstate) override;
};

// The grants of the chosen user, one row for each ticked box. This grid is never visible.
class grant_rows : public code_rows
{
public:
    using code_rows::code_rows;
    int reset() override;
    int retrieveend(int rowcount) override;
};

struct grant_controls {
    maker<code_tree> tree = make<code_tree>;
    maker<grant_tree> grants = make<grant_tree>;
    maker<code_rows> detail = make<grant_rows>;
};

// A tree of users, and beside it a tree with check boxes for what the chosen user may do. No box can be ticked while an
// item above the users, such as a department, is chosen.
class w_frame_main_tree_and_detail_dw_1_d_tree : public w_frame_main_tree_and_detail_dw_1
{
    Q_OBJECT
public:
    explicit w_frame_main_tree_and_detail_dw_1_d_tree(const grant_controls &controls = {});

    QString i_s_tv_detail_data_col_name; // column of dw_detail with the granted item

protected:
    bool of_mayrestore() override { return true; } // one tick may have changed many rows
    int of_arrange() override;

private:
    friend class grant_tree;
    friend class grant_rows;
    bool cangrant() const;
    void grant(const Value &item, bool granted);
    void showgrants();

public:
    grant_tree &tv_detail;
};
