#pragma once

#include "platform/grid/gridcore.h"

// One band on a page.
struct PagePart {
    QString band;
    int row; // that its expressions see
    int y;   // layout units from the upper margin
};

struct Page {
    QList<PagePart> parts;
    int firstrow = 0, lastrow = 0; // 0 on a page without rows
};

// Lays the bands of a grid onto pages of that height; there is at least one.
//
// The header stands on top of every page, the footer at its bottom. A group begins where
// its value differs from the row before, and its header is repeated on each page that it
// goes on to. The summary follows the last row and its trailers; only the trailer of an
// outermost group that begins pages comes behind it, since that is the foot of the form.
// A page takes at least one row, however high.
QList<Page> paginate(const GridCore &grid, int height);

// The last row to print. A new one at the end of a table, into which nobody has typed,
// is only a place to type. A grid whose window fills such rows says print.newrow=yes.
int lastprintedrow(const GridCore &grid);

// What a page needs for so many rows and one of every other band.
int pageheightfor(const Definition &definition, int rows);

bool isprinted(const GridObject &object); // on some row at least
