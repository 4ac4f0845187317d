#pragma once

#include "platform/grid/gridcore.h"

// One band on a page.
struct PagePart {
    QString band;
    int row; // the row that its expressions see
    int y;   // layout units from the upper margin
};

struct Page {
    QList<PagePart> parts;
    int firstrow = 0, lastrow = 0; // 0 on a page without rows
};

// Lays out the bands of a grid on pages of this height. Returns at least one page.
//
// The header is at the top of every page, the footer at the bottom. A group begins where its value differs from the row
// before, and its header is repeated on each page on which it continues. The summary follows the last row and its
// trailers; only the trailer of an outermost group that begins new pages comes after it, since that is the foot of the
// form. A page takes at least one row, however high.
QList<Page> paginate(const GridCore &grid, int height);

// The last row to print. A new row at the end of a table, into which nothing was typed, is not printed, unless
// print.newrow=yes says that the window fills in such rows.
int lastprintedrow(const GridCore &grid);

// The height of a page with this many rows and one of every other band.
int pageheightfor(const Definition &definition, int rows);

bool isprinted(const GridObject &object); // on at least one row
