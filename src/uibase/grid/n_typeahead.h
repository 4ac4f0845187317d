#pragma once

#include "platform/grid/gridcore.h"

// The list of a drop-down column, searched while the user types.
//
// A row is found by a part of any text column that has a width, shown or not: code, name, initials, bar code. Letter
// case is ignored, and no character is a wildcard.
class n_typeahead
{
public:
    n_typeahead(GridCore &grid, int column) : i_grid(&grid), i_i_column(column) { }

    int of_column() const { return i_i_column; }
    // Shows only the rows that contain the text, and makes the best match current.
    void of_narrow(const QString &typed);
    // Shows all rows, sorted by key; unless `again`, without those already chosen in other rows of the grid.
    void of_offer(bool again);
    void of_restore(); // undoes both

    // Whether several of the rows shown match the typed text equally well.
    bool of_isunclear() const { return i_b_unclear; }

    // The row of the list that the user has picked, otherwise the best match for the typed text; 0 for none.
    int of_choose(const QString &data);

private:
    GridCore *of_list() const { return i_grid->getchild(i_i_column); }
    void of_read();

    GridCore *i_grid;
    int i_i_column;
    QStringList i_texts;        // the searched text of each row; empty = not read yet
    bool i_b_unclear = false;
    GridCore::FullState i_full; // the whole list, saved while the shown one lacks rows
    qint64 i_l_offered = 0;     // the id of an offered row; unknown once the list has been reloaded
};
