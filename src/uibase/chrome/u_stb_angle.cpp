/*
 * Draws three slanted lines as a grip and hands a press on it to the window system, which then
 * resizes the window from its bottom right corner.
 */
#include "uibase/chrome/u_stb_angle.h"

#include "platform/ui/theme.h"

#include <QWindow>

u_stb_angle::u_stb_angle(ControlOwner *owner, const Design &design) : u_base(owner, design.orelse(91, 80, 0))
{
    setpointer("SizeNWSE!");
}

int u_stb_angle::mousedown(int, int, int)
{
    widget()->window()->windowHandle()->startSystemResize(Qt::RightEdge | Qt::BottomEdge);
    return 0;
}

int u_stb_angle::paint(QPainter &painter)
{
    if (widget()->window()->isMaximized())
        return 0;
    const int right = widget()->width() - 3, bottom = widget()->height() - 3;
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(theme::frame);
    // Both ends lie equally far from the corner, which makes each line run at 45 degrees.
    for (int length : {4, 8, 12})
        painter.drawLine(right - length, bottom, right, bottom - length);
    return 0;
}
