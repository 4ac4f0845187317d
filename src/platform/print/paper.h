#pragma once

#include "platform/grid/definition.h"

#include <QMarginsF>
#include <QPageSize>
#include <QSizeF>

class Window;

// Prints have 96 pixels an inch, whatever the screen has.
constexpr double pixelspermm = 96 / 25.4;
constexpr double xunitspermm = pixelspermm * 32 / 7, yunitspermm = pixelspermm * 4;

// The values of print.paper.size; any other number means A4.
struct PaperKind {
    int code;
    QPageSize::PageSizeId size;
    const char *name;
};
inline constexpr PaperKind paperkinds[] = {
    {9, QPageSize::A4, "A4"},     {8, QPageSize::A3, "A3"},         {11, QPageSize::A5, "A5"},
    {13, QPageSize::JisB5, "B5"}, {1, QPageSize::Letter, "Letter"}, {5, QPageSize::Legal, "Legal"},
};
// Both mean the paper of the grid's window, or the printer's if the window has none.
constexpr int defaultpaper = 0, ownpaper = 256;

// AnyOrientation means landscape for tables wider than widestupright (mm), which are hard to read on an upright A4.
enum Orientation { AnyOrientation, Landscape, Portrait };
constexpr double widestupright = 230;

// Sets a window's own paper, in millimetres, as it runs through the printer. Without a size the window has none.
void setpaper(Window *window, QSizeF millimetres = {});
QSizeF paperof(const Window *window); // empty for none

// How a definition is laid out on its paper. Whatever its settings are, its whole width and at least one row fit
// between the margins.
struct PageLayout {
    QPageSize paper; // as it lies in the printer
    bool turned = false;
    QMarginsF margins; // millimetres
    double scale = 1;

    PageLayout(const Definition &definition, const Window *window);
    QSizeF size() const; // millimetres, as the page is read
    int height() const;  // between the margins, in the definition's units

    static bool turns(const Definition &definition, int orientation);
    // Whether these margins leave enough room on a sheet of this size.
    static bool leavesroom(QSizeF size, const QMarginsF &margins);
};
