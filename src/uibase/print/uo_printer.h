#pragma once

#include "platform/print/paper.h"
#include "platform/print/printers.h"

// The printer, as a window sees it. A custom paper size applies to all print jobs of the window until it closes; the
// printer's settings are never touched.
class uo_printer
{
public:
    explicit uo_printer(Window *window) : i_window(window) { }

    static QString uf_getdefaultprinter() { return defaultprinter(); }

    // For grids whose paper size is ownpaper.
    void of_setuserdefinepaper(QSizeF millimetres) { setpaper(i_window, millimetres); }
    void of_restoredefaultpaper() { setpaper(i_window); }

private:
    Window *i_window;
};
