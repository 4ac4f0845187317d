#pragma once

#include "platform/gridview/grid.h"

// Lets the user select rows of a grid: a single one, several by clicking each, or as lists
// do with Ctrl, Shift and the keyboard.
//
// The grid's window creates this object, sets the grid and the style, and passes on the grid's
// events: first the button's press, then clicked, then the change of the row. Without a
// grid, operations on rows return -1. Rows count from 1; row 0 stands for all.
class n_cst_dwsrv_rowselection
{
public:
    enum Style { single, multiple, extended };

    int of_setrequestor(Grid *adw_requestor);
    int of_setstyle(int ai_style);
    int of_getstyle() const { return ii_style; }
    // Whether rows are also selected when the current row moves without a click.
    int of_setkeyboard(bool ab_switch);
    bool of_iskeyboard() const { return ib_keyboard; }

    int pfc_clicked(int ai_xpos, int ai_ypos, int al_row, const Item &adwo_obj);
    void pfc_lbuttondown(int aul_flags, int ai_xpos, int ai_ypos);
    void pfc_lbuttonup(int aul_flags, int ai_xpos, int ai_ypos);
    void pfc_rbuttondown(int ai_xpos, int ai_ypos, int al_row, const Item &dwo_obj);
    void pfc_rbuttonup(int ai_xpos, int ai_ypos, int al_row, const Item &adwo_obj);
    int pfc_rowfocuschanged(int al_row);

    int of_invertselection();
    int of_selectedcount(QList<int> &al_selectedrows); // overwrites the list from its start; returns how many

    // Called by the events.
    int of_rowselect(int al_row);
    int of_rowselectsingle(int al_row);
    int of_rowselectmulti(int al_row);
    int of_rowselectext(int al_row, bool ab_cntrlpressed, bool ab_shiftpressed);
    int of_keybrowselect(int al_row);
    int of_keybrowselectext(int al_row, bool ab_cntrlpressed, bool ab_shiftpressed);
    int of_buttonup();

private:
    void selectfromanchor(int row);
    void makecurrent(int row);
    void wait(int row, bool cntrl, bool shift);

    QPointer<Grid> idw_requestor;
    int ii_style = single;
    int il_prevclickedrow = 0; // the clicked row that waits for the button's release, and its keys
    bool ib_prevcntrl = false, ib_prevshift = false;
    int il_currclickedrow = 0;               // the last click, until the row changes
    int il_prevrow = 0, il_prevrowcount = 0; // after the last change of the row
    bool ib_keyboard = true;
    int il_anchorrow = 0; // where Shift selects from
    bool ib_lbuttonpressed = false, ib_rbuttonpressed = false;
};
