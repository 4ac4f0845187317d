#pragma once

#include <QColor>

// The look of the whole program: warm paper, ink, thin lines and one accent. Everything that paints itself, above all
// the grid, takes its colours from here.
namespace theme
{
inline constexpr QColor surface(255, 251, 240); // windows, and everything on them
inline constexpr QColor sunken(246, 240, 226);  // headings, bars, what the mouse is over
inline constexpr QColor base(255, 255, 255);    // where the user types or chooses
inline constexpr QColor ink(38, 50, 56);
inline constexpr QColor faint(142, 141, 131);  // disabled texts, hints
inline constexpr QColor rule(228, 221, 205);   // lines inside a control
inline constexpr QColor frame(200, 193, 176);  // lines around one
inline constexpr QColor accent(31, 111, 139);  // focus, ticks, the default button
inline constexpr QColor chosen(211, 231, 238); // the chosen row of a list; its text stays ink
inline constexpr QColor fixed(250, 246, 236);  // cells that take no input, between others that do
inline constexpr QColor chosenfixed(203, 221, 227); // the same in the chosen row
inline constexpr QColor closed(240, 239, 235); // what can no longer be changed
inline constexpr QColor stamp(178, 52, 40);
inline constexpr QColor warning(255, 214, 102); // behind what must not be overlooked

// Edits, lists and buttons of one line are at least this many pixels high, text at least textheight. A control
// designed with less height keeps its centre.
inline constexpr int lineheight = 24;
inline constexpr int textheight = 18;

void apply(); // to the application, before its first window
}
