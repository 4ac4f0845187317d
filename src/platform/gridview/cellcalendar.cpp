/*
 * Shows a month as a popup under the current cell and turns clicks, wheel steps and keys into a
 * date that reaches the grid as text. open() starts from the cell's text, and moveto() sets the
 * date on each change. A click on a day is picked at once, whereas a day reached with the keys
 * stays in date_ until Enter, Tab or leave() hands it over. Both ways format the date with
 * stored(). The cell keeps the focus, so keys come in through keypressed().
 */
#include "platform/gridview/celllist.h"
#include "platform/gridview/grid.h"
#include "platform/ui/application.h"
#include "platform/ui/theme.h"
#include "platform/value/clock.h"
#include "platform/value/convert.h"
#include "platform/value/format.h"

#include <QStyle>
#include <QStyleOption>

namespace
{
constexpr int daywidth = 32, dayheight = 24, headheight = 30, margin = 6, weeks = 6;
}

CellCalendar::CellCalendar(Grid &grid, QWidget *parent) : QWidget(parent), grid_(grid)
{
    setWindowFlags(Qt::ToolTip);
    setAttribute(Qt::WA_ShowWithoutActivating);
    setFocusPolicy(Qt::NoFocus);
}

void CellCalendar::open(const QRect &cell)
{
    const QDate date = todate(grid_.gettext()).date();
    moveto(date.isValid() ? date : today());
    // Must follow moveto(), which sets moved_; otherwise Enter in a calendar just opened would
    // pick a date.
    moved_ = false;
    placebelow(*this, cell, {7 * daywidth + 2 * margin, headheight + (weeks + 1) * dayheight + 2 * margin});
    show();
}

void CellCalendar::moveto(QDate date)
{
    date_ = date;
    moved_ = true;
    chosen_ = false;
    update();
}

GridCore::Key CellCalendar::keypressed(int code)
{
    // chosen_ is set after moveto(), which clears it.
    const auto move = [this](QDate date) {
        moveto(date);
        chosen_ = true;
        return GridCore::Key::Used;
    };
    switch (code) {
    case LeftKey:
        return move(date_.addDays(-1));
    case RightKey:
        return move(date_.addDays(1));
    case UpKey:
        return move(date_.addDays(-7));
    case DownKey:
        return move(date_.addDays(7));
    // addMonths() shortens the day where needed: 31 January becomes 28 or 29 February, and the
    // next step goes on from that day.
    case PageUpKey:
        return move(date_.addMonths(-1));
    case PageDownKey:
        return move(date_.addMonths(1));
    // A modifier pressed alone must not reach the default case, which closes the calendar.
    case ShiftKey:
    case CtrlKey:
    case AltKey:
        return GridCore::Key::ForText;
    case EscapeKey:
        hide();
        return GridCore::Key::Used;
    case TabKey:
    case EnterKey:
        // moved_ is also set by turning months with the mouse, so Enter then picks the date shown,
        // while leave(), which asks for chosen_, drops it.
        if (moved_)
            pick(date_);
        hide();
        return GridCore::Key::ForGrid;
    default:
        hide(); // the user types after all
        return GridCore::Key::ForText;
    }
}

void CellCalendar::leave()
{
    // Escape and pick() have already hidden the window, so a chosen_ left over from the keys
    // writes nothing here.
    if (isVisible() && chosen_)
        callevent([this] { return grid_.edittext(stored(date_)), 0; });
    hide();
}

// Keeps the time if the cell's value has one.
QString CellCalendar::stored(QDate date) const
{
    const Value before = grid_.getcell(grid_.getrow(), grid_.getcolumn());
    // Midnight counts as no time: picking the 7th turns 3 May 14:30 into 7 May 14:30, but 3 May
    // 00:00 into a plain 7 May.
    const bool hastime = before.datetime().isValid() && before.datetime().time() != QTime(0, 0);
    return totext(hastime ? Value(QDateTime(date, before.datetime().time())) : Value(date));
}

void CellCalendar::pick(QDate date)
{
    hide();
    callevent([&] { return grid_.pickvalue(stored(date)); });
}

// --- how it looks ---------------------------------------------------------------

QDate CellCalendar::firstday() const
{
    const QDate first(date_.year(), date_.month(), 1);
    // dayOfWeek() is 1 for Monday, so a month that starts on a Thursday goes back 3 days. At most
    // 6 days precede the 1st, and 6 + 31 fit into the 42 places.
    return first.addDays(1 - first.dayOfWeek());
}

QRect CellCalendar::placeof(int week, int weekday) const
{
    return {margin + weekday * daywidth, margin + headheight + (week + 1) * dayheight, daywidth, dayheight};
}

void CellCalendar::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), theme::base);
    painter.setPen(theme::frame);
    painter.drawRect(rect().adjusted(0, 0, -1, -1));

    const QRect head(margin, margin, 7 * daywidth, headheight);
    painter.setPen(theme::ink);
    painter.drawText(head, Qt::AlignCenter, string(date_, "yyyy年m月").text());
    painter.drawText(head.adjusted(0, 0, daywidth - head.width(), 0), Qt::AlignCenter, "‹");
    painter.drawText(head.adjusted(head.width() - daywidth, 0, 0, 0), Qt::AlignCenter, "›");

    static const QString weekdays = "一二三四五六日";
    painter.setPen(theme::faint);
    for (int weekday = 0; weekday < 7; weekday++)
        painter.drawText(placeof(-1, weekday), Qt::AlignCenter, weekdays[weekday]);
    QDate day = firstday();
    for (int week = 0; week < weeks; week++)
        for (int weekday = 0; weekday < 7; weekday++, day = day.addDays(1)) {
            const QRect place = placeof(week, weekday);
            if (day == date_)
                painter.fillRect(place, theme::accent);
            painter.setPen(day == date_                       ? theme::base
                               : day == today()               ? theme::accent
                               : day.month() == date_.month() ? theme::ink
                                                              : theme::faint);
            painter.drawText(place, Qt::AlignCenter, QString::number(day.day()));
        }
}

void CellCalendar::mousePressEvent(QMouseEvent *event)
{
    const QPoint at = event->position().toPoint() - QPoint(margin, margin);
    const int weekday = std::clamp(at.x() / daywidth, 0, 6), line = (at.y() - headheight) / dayheight;
    if (at.y() < headheight)
        moveto(date_.addMonths(weekday < 3 ? -1 : weekday > 3 ? 1 : 0));
    else if (line >= 1 && line <= weeks)
        pick(firstday().addDays(7 * (line - 1) + weekday));
}

void CellCalendar::wheelEvent(QWheelEvent *event) { moveto(date_.addMonths(event->angleDelta().y() > 0 ? -1 : 1)); }
