#pragma once

#include "platform/gridview/grid.h"

// Which columns a grid shows, and where, on the screen or on paper.
class u_dw_srv
{
public:
    void of_registerdw(Grid *grid) { i_dw = grid; }

    // The columns and computed fields that a row shows, from left to right.
    static QList<const GridObject *> of_shown(const GridCore &grid);
    // The next visible column to the right, if `editable` one that the user can fill in; 0 for none.
    int of_findnextvisiblecol(int column, bool editable) const;

    // The user ticks the columns to show. Columns that the window hides are not offered. The choice holds until the
    // window closes.
    void of_showsetcolvisible();
    void of_showagain(const QString &column); // one that the user has hidden

    // Notes what the summary band shows below a column: totals and their captions.
    void of_decode_detail_cols(const GridCore &grid);
    QStringList i_ds_suminf;

private:
    Grid *i_dw = nullptr;
    QStringList i_hidden; // columns that the user has hidden
};
