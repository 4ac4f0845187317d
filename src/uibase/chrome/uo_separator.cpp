/*
 * Fills two one-pixel strips across the control, at the places and in the direction that its
 * constructor fixed.
 */
#include "uibase/chrome/uo_separator.h"

#include "platform/ui/theme.h"

int uo_separator::paint(QPainter &painter)
{
    const auto line = [this](int place) {
        return i_way == Qt::Vertical ? QRect(place, 0, 1, widget()->height()) : QRect(0, place, widget()->width(), 1);
    };
    painter.fillRect(line(i_i_dark), theme::frame);
    painter.fillRect(line(i_i_light), theme::base);
    return 0;
}
