/*
 * Draws a status bar as cells of equal width, of which the last takes the rest. of_settext stores
 * a text and asks for a repaint, for which paint fetches it through of_gettext. resize keeps the
 * grip in the lower right corner.
 */
#include "uibase/chrome/u_stb.h"

#include "platform/ui/theme.h"
#include "platform/ui/window.h"
#include "platform/value/units.h"

u_stb::u_stb(ControlOwner *owner, const Design &design) :
    u_base(owner, design.orelse(owner->ownerwindow()->width(), 96, 0))
{
}

int u_stb::of_settext(int index, const QString &text)
{
    if (index < 1 || index > ii_itemcount)
        return -1;
    // Done on each call, as ii_itemcount may be assigned after construction; new cells begin
    // empty.
    i_s_texts.resize(ii_itemcount);
    i_s_texts[index - 1] = text;
    widget()->update();
    return 1;
}

int u_stb::resize(int, int, int)
{
    uo_angle.setpos(width() - uo_angle.width(), height() - uo_angle.height());
    return 0;
}

int u_stb::paint(QPainter &painter)
{
    constexpr int margin = 8;
    const int height = widget()->height(), cellwidth = unittoxpix(790);
    const int end = widget()->width() - unittoxpix(uo_angle.width());
    painter.setPen(theme::rule);
    painter.drawLine(0, 0, widget()->width(), 0);
    for (int index = 1; index <= ii_itemcount; index++) {
        // With three cells, two are 790 units wide and the third runs on to the grip.
        const int left = (index - 1) * cellwidth, right = index < ii_itemcount ? left + cellwidth : end;
        if (index > 1) {
            painter.setPen(theme::rule);
            painter.drawLine(left, 5, left, height - 4);
        }
        painter.setPen(theme::ink);
        painter.drawText(QRect(left + margin, 1, right - left - margin, height - 1),
                         Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine, of_gettext(index));
    }
    return 0;
}
