#pragma once

#include "platform/controls/button.h"
#include "uibase/data/s_rect.h"

class u_dw_custom;

// A small button in the current cell, which opens a larger edit for its text. It also
// selects the grid's block of cells.
class u_dwinput_excelflag_pop : public CommandButton
{
    Q_OBJECT
public:
    explicit u_dwinput_excelflag_pop(ControlOwner *owner, const Design &design = {});

    void of_follow();                           // moves to the current cell, or hides if nothing can be typed there
    void of_clicked(int row, int column);       // with Shift, selects the block from the current cell to that one
    s_rect of_place(const s_rect &block) const; // in units from the grid's corner
    int clicked() override;

    u_dw_custom *i_dw_parent = nullptr;
};
