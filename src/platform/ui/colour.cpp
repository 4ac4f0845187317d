/*
 * Translates colour numbers to QColor and back, with the theme's colours in place of the system
 * ones. Text and fill differ for some numbers: 0 is the theme's ink as text but plain black as a
 * fill, and -1 is ink as text but no fill at all.
 */
#include "platform/ui/colour.h"

#include "platform/ui/theme.h"

namespace
{
// Red is in the lowest byte: 255 is pure red, 65280 pure green.
QColor plain(int colour) { return QColor(colour & 255, colour >> 8 & 255, colour >> 16 & 255); }

bool isbuttonface(int colour) { return colour == ButtonFace || colour == 79741120; }
}

QColor textcolour(int colour)
{
    if (colour <= 0 || colour == WindowText) // black means the default
        return theme::ink;
    if (colour == Transparent)
        return Qt::transparent;
    return isbuttonface(colour) ? theme::surface : plain(colour);
}

QColor fillcolour(int colour)
{
    if (colour < 0 || colour == Transparent)
        return {};
    if (colour == WindowText)
        return theme::ink;
    return isbuttonface(colour) ? theme::surface : plain(colour);
}

bool ispaper(int colour)
{
    const QColor fill = fillcolour(colour);
    return !fill.isValid() || fill == theme::surface || fill == theme::base;
}

int colournumber(const QColor &colour) { return colour.red() + 256 * colour.green() + 65536 * colour.blue(); }

int getsyscolor(int index) { return colournumber(index == 15 ? theme::surface : theme::ink); }
