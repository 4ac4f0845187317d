#pragma once

// A block of cells or an area, by its four edges.
struct s_rect {
    int left = 0, top = 0, right = 0, bottom = 0;
};
