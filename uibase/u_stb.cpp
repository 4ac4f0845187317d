/*
 * Keeps a row of cells in step with a count and with is_itemtext, their texts joined by #. A new
 * count, a resize event and a new default width all end in arrange(), which places the cells anew.
 * Cells are numbered from 1, while iu_items counts from 0. The texts outlast cells that are
 * closed, until of_settext or of_setalltext rewrites the string for those that stand.
 */
#include "uibase/u_stb.h"

#include "platform/ui/theme.h"
#include "platform/value/units.h"
#include "services/globals.h"

u_stb::u_stb(ControlOwner *owner, const Design &design) :
    u_base(owner, design.orelse(owner->ownerwindow()->width(), 96, 0))
{
}

int u_stb::constructor() { return of_setitemcount(qMax(1, ii_itemcount)); }

// A place beyond the last # gives a null text: of "a##c", cell 3 has "c" and cell 4 nothing.
QString u_stb::text(int index) const { return is_itemtext.split('#').value(index - 1); }

int u_stb::of_setitemcount(int count)
{
    if (count < 1)
        return -1;
    // Cells go from the right end, so those that stay keep their index.
    while (iu_items.size() > count)
        parentwindow()->closeuserobject(iu_items.takeLast());
    while (iu_items.size() < count) {
        auto *made = dynamic_cast<u_stb_cell *>(parentwindow()->openuserobject("u_stb_cell", 0, 0));
        Q_ASSERT(made); // registeruibase() has been called
        gnv_ext_fun.of_setparent(made, this);
        iu_items.append(made);
        made->iuo_parentbar = this;
        made->ii_index = int(iu_items.size());
        made->settext(text(made->ii_index));
    }
    arrange();
    return count;
}

void u_stb::arrange()
{
    int next = 0;
    for (u_stb_cell *each : std::as_const(iu_items)) {
        const bool last = each == iu_items.last();
        each->setpos(next, ypixtounit(1));
        // The last cell fills what is left up to the grip. Where that is below 1, of_setwidth
        // refuses it and the cell keeps its former width.
        each->of_setwidth(last ? width() - uo_angle.width() - next : ii_defaultwidth);
        next += ii_defaultwidth + xpixtounit(2);
    }
    uo_angle.setpos(width() - uo_angle.width(), height() - uo_angle.height());
}

int u_stb::of_settext(int index, const QString &text)
{
    if (!cell(index))
        return -1;
    cell(index)->settext(text);
    QStringList texts;
    for (const u_stb_cell *each : std::as_const(iu_items))
        texts.append(each->text());
    // Empty texts at the end are dropped, those between stay: "a", "", "c", "" becomes "a##c".
    while (!texts.isEmpty() && texts.last().isEmpty())
        texts.removeLast();
    is_itemtext = texts.join('#');
    return 1;
}

QString u_stb::of_gettext(int index) const { return cell(index) ? cell(index)->text() : QString(); }

int u_stb::of_setalltext(const QString &texts)
{
    is_itemtext = texts.split('#').mid(0, iu_items.size()).join('#');
    for (u_stb_cell *each : std::as_const(iu_items))
        each->settext(text(each->ii_index));
    return 1;
}

int u_stb::of_clear()
{
    of_setitemcount(1);
    // The comma drops the -1 that comes when cell 1 holds no control.
    return of_closeobject(1), 1;
}

int u_stb::of_setwidth(int width)
{
    if (width < 1)
        return -1;
    setwidth(width);
    return 1;
}

int u_stb::resize(int, int, int)
{
    arrange();
    return 0;
}

int u_stb::of_setdefaultwidth(int width)
{
    if (width < 1)
        return -1;
    ii_defaultwidth = width;
    arrange();
    return 1;
}

int u_stb::of_openobject(const QString &classname, int index)
{
    return cell(index) ? cell(index)->of_openobject(classname) : -1;
}

int u_stb::of_closeobject(int index) { return cell(index) ? cell(index)->of_closeobject() : -1; }

int u_stb::paint(QPainter &painter)
{
    painter.setPen(theme::rule);
    painter.drawLine(0, 0, widget()->width(), 0);
    return 0;
}
