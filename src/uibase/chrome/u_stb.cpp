/*
 * Builds the cells of a status bar from left to right and keeps their texts. The cells exist only
 * from the constructor event on, so most operations pass through wheninited, which posts those
 * that come earlier. iu_items holds the cells themselves, while ii_itemcount and is_itemtext hold
 * the wanted count and texts and are usable before that. Whenever the count or the size changes,
 * resize stretches the last cell to the grip.
 */
#include "uibase/chrome/u_stb.h"

#include "platform/ui/application.h"
#include "platform/ui/opencontrol.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"
#include "services/globals.h"

namespace
{
const QChar ics_listseparator = '#';

// Converts to pixels and back, so that the width stands for a whole number of pixels.
constexpr int wholepixels(int width) { return xpixtounit(unittoxpix(width)); }
int ii_defaultwidth = wholepixels(780);
}

u_stb::u_stb(ControlOwner *owner, const Design &design) : u_base(owner, design.orelse(2638, 96, 0)) { }

int u_stb::constructor()
{
    // Must come before of_setitemcount, which otherwise only stores the count and makes no cells.
    ib_inited = true;
    of_setitemcount(qMax(1, ii_itemcount));
    bringtotop();
    return 0;
}

int u_stb::destructor()
{
    keepcells(0); // otherwise the window keeps cells without widgets
    return 0;
}

int u_stb::wheninited(const std::function<int()> &operation)
{
    if (ib_inited)
        return operation();
    // The posted operation does not check ib_inited again; it relies on the constructor event
    // having run by then.
    post(this, operation);
    return 2;
}

int u_stb::oncell(int index, const std::function<int(u_stb_cell &)> &operation)
{
    // The cell is looked up when the operation runs, not when it is posted, as the cells may
    // differ by then. Index and operation are captured by copy because a posted call outlives this
    // one.
    return wheninited([=, this] { return of_getcell(index) ? operation(*of_getcell(index)) : -1; });
}

// --- cells ----------------------------------------------------------------------------

u_stb_cell *u_stb::of_getcell(int index) const { return iu_items.value(index - 1); }

int u_stb::of_setdefaultwidth(int width)
{
    if (width < 1)
        return -1;
    ii_defaultwidth = wholepixels(width);
    return 1;
}

int u_stb::of_setwidth(int width)
{
    return wheninited([=, this] { return width < 1 ? -1 : (setwidth(width), 1); });
}

void u_stb::keepcells(int count)
{
    // Cells go from the end, so the ii_index of those that remain stays right.
    while (iu_items.size() > count)
        parentwindow()->closeuserobject(iu_items.takeLast());
}

int u_stb::of_setitemcount(int count)
{
    if (count < 1)
        return -1;
    ii_itemcount = count;
    if (!ib_inited)
        return count;
    keepcells(count);
    while (iu_items.size() < count) {
        int x = 0;
        // In an empty bar the index is -1 and value() gives null, so the first cell starts at 0.
        if (u_stb_cell *last = iu_items.value(iu_items.size() - 1)) {
            // Until now this cell was stretched to the grip. It gets the default width first,
            // because the place of the new cell is measured from it.
            last->of_setwidth(ii_defaultwidth);
            x = last->x() + last->width() + xpixtounit(2);
        }
        auto *cell = opencontrol<u_stb_cell>(*parentwindow());
        gnv_ext_fun.of_setparent(cell, this);
        cell->setpos(x, (height() - cell->height()) / 2);
        // The size before the append is the index of the new cell from 0: with "a#b#c" and one
        // cell present, the new one gets "b".
        cell->st_caption.settext(is_itemtext.split(ics_listseparator).value(iu_items.size()));
        iu_items.append(cell);
        cell->iuo_parentbar = this;
        // Read after the append, so that the index counts from 1.
        cell->ii_index = int(iu_items.size());
    }
    resize(0, width(), height());
    return count;
}

int u_stb::of_clear()
{
    return wheninited([this] {
        // of_setitemcount alone would keep the first cell with whatever it holds. is_itemtext is
        // left as it is, so the new cell gets the first text from it.
        keepcells(0);
        return of_setitemcount(1);
    });
}

int u_stb::resize(int, int, int)
{
    uo_angle.setpos(width() - uo_angle.width(), height() - uo_angle.height());
    uo_angle.bringtotop();
    // If the cells already reach past the grip, the width is not positive; of_setwidth refuses it
    // and the cell keeps its size.
    if (u_stb_cell *last = of_getcell(ii_itemcount))
        last->of_setwidth(uo_angle.x() - last->x());
    return 0;
}

int u_stb::paint(QPainter &painter)
{
    painter.setPen(theme::rule);
    painter.drawLine(0, 0, widget()->width(), 0);
    return 0;
}

// --- what the cells hold --------------------------------------------------------------

int u_stb::of_settext(int index, const QString &text)
{
    return oncell(index, [=, this](u_stb_cell &cell) {
        cell.st_caption.settext(text);
        QStringList texts;
        for (const u_stb_cell *each : std::as_const(iu_items))
            texts.append(each->st_caption.text());
        // Empty texts at the end are dropped, but those in between hold their place: "a", "", "b",
        // "" becomes "a##b".
        while (!texts.isEmpty() && texts.last().isEmpty())
            texts.removeLast();
        is_itemtext = texts.join(ics_listseparator);
        return 1;
    });
}

QString u_stb::of_gettext(int index) const
{
    return of_getcell(index) ? of_getcell(index)->st_caption.text() : QString();
}

int u_stb::of_setalltext(const QString &texts)
{
    return wheninited([=, this] {
        // Pieces beyond the number of cells are cut off. Where there are too few, value() gives an
        // empty text, so "a#b" empties the third cell.
        const QStringList pieces = texts.split(ics_listseparator).mid(0, ii_itemcount);
        for (u_stb_cell *cell : std::as_const(iu_items))
            cell->st_caption.settext(pieces.value(cell->ii_index - 1));
        is_itemtext = pieces.join(ics_listseparator);
        return 1;
    });
}

int u_stb::of_openobject(const QString &classname, int index)
{
    return oncell(index, [classname](u_stb_cell &cell) { return cell.of_openobject(classname); });
}

int u_stb::of_closeobject(int index) { return oncell(index, &u_stb_cell::of_closeobject); }
