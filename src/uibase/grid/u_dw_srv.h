#pragma once

#include "platform/gridview/grid.h"

// What stands where in a grid on the screen or on paper.
class u_dw_srv
{
public:
    void of_registerdw(Grid *grid) { i_dw = grid; }

    // The columns and computed fields that a row shows, from left to right.
    static QList<const GridObject *> of_shown(const GridCore &grid);
    // The next column to the right that shows, or that the user can also fill in; 0 for none.
    int of_findnextvisiblecol(int column, bool editable) const;

    // The user ticks the columns to see. What the window hides is not offered; the
    // choice holds until the window closes.
    void of_showsetcolvisible();
    void of_showagain(const QString &column); // one that he has hidden

    // Notes what the summary band shows below a column: totals and their captions.
    void of_decode_detail_cols(const GridCore &grid);
    QStringList i_ds_suminf;

private:
    Grid *i_dw = nullptr;
    QStringList i_hidden; // columns, by the user
};
