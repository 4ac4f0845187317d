/*
 * Turns a value within a range into a bar and a percentage. setvalue does the arithmetic and
 * stores both the distance from the minimum and the filled share, from which paint works. setmin
 * and setmax store only their bound, so setvalue has to follow before the share fits the new
 * range.
 */
#include "uibase/chrome/u_progressbar.h"

#include "platform/ui/theme.h"

u_progressbar::u_progressbar(ControlOwner *owner, const Design &design) : u_base(owner, design.orelse(1655, 76, 0))
{
    if (design.textsize == Design::OfClass)
        settextsize(-12);
    setvalue(0);
}

int u_progressbar::setmin(Decimal min)
{
    idc_min = min;
    // Equal bounds give 1 here, but they are no range for hasrange, and setvalue then returns -2.
    return idc_max >= idc_min;
}

int u_progressbar::setmax(Decimal max)
{
    idc_max = max;
    return idc_max >= idc_min;
}

int u_progressbar::setvalue(Decimal value)
{
    widget()->update();
    if (!hasrange()) {
        idc_value = idc_share = 0;
        return -2;
    }
    // std::clamp needs a minimum that is not above the maximum, which hasrange has ensured. In a
    // range of 50 to 150, a value of 80 is stored as 30 with a share of 0.3.
    idc_value = std::clamp(value, idc_min, idc_max) - idc_min;
    idc_share = *quotient(idc_value, idc_max - idc_min);
    settext(QString::number((idc_share * 100).whole()) + '%'); // 100% only at the very end
    return 1;
}

// The text changes its colour exactly where the bar ends.
int u_progressbar::paint(QPainter &painter)
{
    const QRect all = widget()->rect();
    const int end = int((idc_share * all.width()).whole());
    // Draws the whole text centred in the whole control, but clipped to one part. The two calls
    // swap the colours, so a letter across the boundary is painted in both.
    const auto part = [&](const QRect &place, const QColor &ground, const QColor &ink) {
        painter.setClipRect(place);
        painter.fillRect(place, ground);
        painter.setPen(ink);
        painter.drawText(all, Qt::AlignCenter, text());
    };
    part({0, 0, end, all.height()}, theme::accent, theme::base);
    part(all.adjusted(end, 0, 0, 0), theme::base, theme::accent);
    painter.setClipping(false);
    painter.setPen(theme::frame);
    // The outline reaches one pixel beyond the rectangle it is given, hence the -1.
    painter.drawRect(all.adjusted(0, 0, -1, -1));
    return 0;
}
