#pragma once

#include "platform/grid/gridcore.h"

// The live list behind a drop-down column, shared by all rows of its grid.
class GridChild : public GridCore
{
};
