#pragma once

#include "platform/grid/gridcore.h"

// The list of a drop-down column that is searched while one types.
//
// A row is found by a part of any text column that has a width, shown or not: code,
// name, initials, barcode. Letter case does not count, and no character has a
// meaning of its own.
class n_typeahead
{
public:
    n_typeahead(GridCore &grid, int column) : i_grid(&grid), i_i_column(column) { }

    int of_column() const { return i_i_column; }
    // Only the rows that contain the text. Current is the one that is meant.
    void of_narrow(const QString &typed);
    // All rows by their keys; unless they are offered again, without what other rows of the grid hold.
    void of_offer(bool again);
    void of_restore(); // as the list was before these two

    // The row of the list that was picked, or that the typed text means; 0 for none.
    int of_choose(const QString &data);

private:
    GridCore *of_list() const { return i_grid->getchild(i_i_column); }
    void of_read();

    GridCore *i_grid;
    int i_i_column;
    QStringList i_texts;        // what is searched of each row; empty = not read yet
    GridCore::FullState i_full; // while rows are taken out
    qint64 i_l_offered = 0;     // a row that was left; gone when the list was loaded anew
};
