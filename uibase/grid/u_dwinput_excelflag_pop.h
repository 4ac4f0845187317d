#pragma once

#include "platform/controls/button.h"
#include "uibase/data/s_rect.h"

class QPainter;
class u_dw;

// A small button below the current cell, which opens a larger edit for its text. It
// also draws the frame around the block of cells that is chosen with Shift.
class u_dwinput_excelflag_pop : public CommandButton
{
    Q_OBJECT
public:
    explicit u_dwinput_excelflag_pop(ControlOwner *owner, const Design &design = {});

    void of_resetpoppos();                // goes to the current cell, or hides where nothing can be typed
    void of_clicked(int row, int column); // with Shift: the block from the current cell to that one
    void of_drawexcelflag(QPainter &painter) const;
    int clicked() override;

    u_dw *i_dw_parent = nullptr;

private:
    s_rect of_place(const s_rect &block) const; // in units from the grid's corner

    s_rect i_r_selection; // column and row numbers; left 0 = none
};
