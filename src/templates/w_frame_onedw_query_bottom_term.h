#pragma once

#include "templates/w_frame.h"
#include "uibase/tree/u_tv_db.h"

// The rows of a report, which are only read.
//
// With a flag and a level column they are a tree. The rows of the query have level 1 and
// flag 1; a click on the mark b_tree_1, or a double click, puts the rows of level 2 below
// one and gives it flag 2. The mark b_tree_2 takes them out again, and so does sorting.
class report_rows : public u_dw_custom
{
public:
    explicit report_rows(ControlOwner *owner, const Design &design = {});

    QString i_s_flag_col, i_s_level_col; // set in constructors
    QString i_s_key_col;                 // with the code by which the user knows a row of level 1, for descendants

    void of_toggle(int row); // opens or closes a row of level 1

    // The rows below one, in their order and with the columns of the grid.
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

// A report: its rows, and below them a panel of the terms by which they are chosen.
class w_frame_onedw_query_bottom_term : public w_frame
{
    Q_OBJECT
public:
    explicit w_frame_onedw_query_bottom_term(const maker<report_rows> &main = make<report_rows>);

    // One query when the window stands. Without it there is nothing to read yet, and the
    // focus begins in the panel. Set in constructors.
    bool i_b_autoquery = true;

    virtual int pfc_dw_main_retrieve() { return dw_main.retrieve(); }

    int open() override;
    int pfc_open() override;
    int closequestion() override { return 0; } // nothing to save, whatever stands in the panel
    bool haspending() override { return false; }

protected:
    // Puts a control and its label, if it has one, behind the others of the panel, where Tab
    // reaches it next. A window without any has no panel.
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
