#pragma once

#include "templates/w_frame.h"
#include "uibase/tree/u_tv_db.h"

// The read-only rows of a report.
//
// With a flag and a level column they form a tree. The query returns rows of level 1 with flag 1. A click on a row's
// mark b_tree_1, or a double click, inserts its rows of level 2 below it and sets its flag to 2. A click on the mark
// b_tree_2 removes them again, and so does sorting.
class report_rows : public u_dw_custom
{
public:
    explicit report_rows(ControlOwner *owner, const Design &design = {});

    QString i_s_flag_col, i_s_level_col; // set in constructors
    QString i_s_key_col;                 // column with the code of a row of level 1; nothing reads it

    void of_toggle(int row); // opens or closes a row of level 1

    // The query for the rows below this one, in their order and with the columns of the grid.
    virtual tree_query pfc_get_child_data(int /*alparentrow*/) { return {}; }

    int clicked(int x, int y, int row, const Item &dwo) override;
    int doubleclicked(int x, int y, int row, const Item &dwo) override;
    int pfc_beforte_doubleclickedsort(const QString &column) override;

private:
    enum flag { closed = 1, opened };
    int flagof(int row) const; // 0 outside a tree
    void openrow(int row);
    void closerow(int row);
};

// A report: its rows, and below them a panel with the terms of the query.
class w_frame_onedw_query_bottom_term : public w_frame
{
    Q_OBJECT
public:
    explicit w_frame_onedw_query_bottom_term(const maker<report_rows> &main = make<report_rows>);

    // Whether the window runs its query when it opens; otherwise the focus starts in the panel. Set in constructors.
    bool i_b_autoquery = true;

    virtual int pfc_dw_main_retrieve() { return dw_main.retrieve(); }

    int open() override;
    int pfc_open() override;
    int closequestion() override { return 0; } // there is nothing to save, whatever was typed in the panel
    bool haspending() override { return false; }

protected:
    // Adds a control, with its label if any, at the end of the panel and its tab order. An empty panel is not shown.
    template <class T> T &of_addterm(const QString &label, const Design &design)
    {
        addlabel(label);
        T &control = *new T(this, design);
        addtopanel(control);
        return control;
    }
    void of_addlegend(int colour, const QString &meaning);
    int of_arrange() override;

private:
    void addlabel(const QString &text);
    void addtopanel(Control &control);

    QList<Control *> i_panel;

public:
    report_rows &dw_main;
};

using w_frame_onedw_tree_query_bottom_term = w_frame_onedw_query_bottom_term;
using w_frame_onedw_query_no_query = w_frame_onedw_query_bottom_term;
