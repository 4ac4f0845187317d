#pragma once

// Layout units: 32/7 to a pixel across, 4 down, rounded to the nearest.
constexpr int xpixtounit(int pixels) { return (pixels * 64 + (pixels < 0 ? -7 : 7)) / 14; }
constexpr int ypixtounit(int pixels) { return pixels * 4; }
constexpr int unittoxpix(int units) { return (units * 14 + (units < 0 ? -32 : 32)) / 64; }
constexpr int unittoypix(int units) { return (units + (units < 0 ? -2 : 2)) / 4; }

static_assert(xpixtounit(1) == 5 && xpixtounit(2) == 9 && xpixtounit(16) == 73);
