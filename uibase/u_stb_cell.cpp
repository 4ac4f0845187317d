/*
 * Draws a cell and lets its text run to the left on a timer. The run lives in i_i_moved: timer()
 * counts it up by a pixel, textplace() takes it off the text's left edge, and paint() draws from
 * there. A picture that is set shows, and takes up room, only once the style is csbmp.
 */
#include "uibase/u_stb_cell.h"

#include "platform/ui/application.h"
#include "platform/ui/colour.h"
#include "platform/ui/picture.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"
#include "services/globals.h"
#include "uibase/u_stb.h"

namespace
{
const int margin = 8;
const int interval = 30; // milliseconds for a pixel
}

u_stb_cell::u_stb_cell(ControlOwner *owner, const Design &design) : u_base(owner, design.orelse(780, 92, 0)) { }

void u_stb_cell::settext(const QString &text)
{
    u_base::settext(text);
    widget()->update();
}

int u_stb_cell::of_setwidth(int width)
{
    if (width < 1)
        return -1;
    setwidth(width);
    return 1;
}

void u_stb_cell::of_set_cell_style(int style)
{
    if (style == csnormal || style == csbmp)
        ii_cell_style = style;
    widget()->update();
}

void u_stb_cell::of_set_bmp(const QString &picture)
{
    i_picture = loadpicture(picture);
    widget()->update();
}

void u_stb_cell::of_beginmove()
{
    // A paused run counts as begun too, so a second call does not wake it; of_pausemove does.
    if (std::exchange(ib_timing, true))
        return;
    settimer(interval);
    setpointer("HyperLink!");
}

void u_stb_cell::of_pausemove()
{
    if (!ib_timing)
        return;
    ib_pausing = !ib_pausing;
    settimer(ib_pausing ? 0 : interval);
}

void u_stb_cell::of_stopmove()
{
    settimer(0);
    ib_timing = ib_pausing = false;
    i_i_moved = 0;
    setpointer("Arrow!");
    widget()->update();
}

int u_stb_cell::timer()
{
    ++i_i_moved;
    // Once the text's right end has passed the left edge, the offset is set so that textplace()
    // equals the width. With a width of 200, a text of 50 and no picture, that happens at 59: 59 -
    // (200 + 51) = -192, and 8 + 192 = 200.
    if (textplace() + widget()->fontMetrics().horizontalAdvance(text()) < 0)
        i_i_moved -= widget()->width() - textplace(); // comes in again at the right edge
    widget()->update();
    return 0;
}

int u_stb_cell::of_openobject(const QString &classname)
{
    of_closeobject();
    iuo_obj = parentwindow()->openuserobject(classname, xpixtounit(textplace()), 0);
    return iuo_obj ? gnv_ext_fun.of_setparent(iuo_obj, this) : -1;
}

int u_stb_cell::of_closeobject()
{
    if (isinvalid(iuo_obj))
        return -1;
    return parentwindow()->closeuserobject(iuo_obj);
}

int u_stb_cell::textplace() const
{
    const int picture = ii_cell_style == csbmp ? int(i_picture.deviceIndependentSize().width()) + margin : 0;
    return margin + picture - i_i_moved;
}

int u_stb_cell::mouseup(int, int x, int)
{
    // Adding i_i_moved back keeps the picture's range still while the text runs: a picture 16 wide
    // answers from 8 up to, but not including, 24.
    const int begin = margin, end = textplace() + i_i_moved - margin;
    if (ii_cell_style == csbmp && iuo_parentbar && unittoxpix(x) >= begin && unittoxpix(x) < end)
        iuo_parentbar->pfc_cell_click(ii_index, csbmp);
    return 0;
}

int u_stb_cell::paint(QPainter &painter)
{
    const QRect all = widget()->rect();
    if (ii_index > 1) {
        painter.setPen(theme::rule);
        painter.drawLine(0, 4, 0, all.height() - 5);
    }
    painter.setPen(textcolour(textcolor()));
    painter.drawText(all.adjusted(textplace(), 0, 0, 0), Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine, text());
    // Drawn after the text, so that a running text passes beneath the picture.
    if (ii_cell_style == csbmp)
        painter.drawPixmap(QPointF(margin, int(all.height() - i_picture.deviceIndependentSize().height()) / 2),
                           i_picture);
    return 0;
}
