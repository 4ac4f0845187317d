#pragma once

#include "platform/grid/gridcore.h"

// The widths that the user has given to the columns of a grid, kept on this machine
// under the grid's id. Hidden columns are neither saved nor restored.
void f_loadcolwidth(const QString &id, GridCore &grid);
void f_savecolwidth(const QString &id, const GridCore &grid);

// Deletes all saved widths. Grids that have already loaded theirs will not save them again.
void f_resetcolwidths();
