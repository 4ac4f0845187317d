#pragma once

#include "platform/grid/gridcore.h"

// The widths that the user has given to the columns of a grid, kept on this machine
// under the grid's id. What is hidden is neither saved nor restored.
void f_loadcolwidth(const QString &id, GridCore &grid);
void f_savecolwidth(const QString &id, const GridCore &grid);

// Forgets them all, for good: grids that have loaded theirs before will not save them.
void f_resetcolwidths();
