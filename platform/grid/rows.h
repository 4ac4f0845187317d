/*
 * Declares RowStore and GridState, both without members, for the grid.
 */
#pragma once

#include "platform/grid/gridtypes.h"

class RowStore
{
};

struct GridState {
};
