/*
 * Shows a calendar below a grid cell and puts the chosen day into that cell. open() starts from
 * the text being edited, keypressed() moves the selection and tells the grid who handles the key
 * next, and a click or a confirmed move ends in pick(). The calendar takes no focus, so the keys
 * have to be passed to it.
 */
#include "platform/ui/application.h"
#include "platform/ui/celllist.h"
#include "platform/ui/grid.h"
#include "platform/ui/theme.h"
#include "platform/value/clock.h"
#include "platform/value/convert.h"

enum KeyCode {
    Tab = 9,
    Enter = 13,
    Escape = 27,
    PageUp = 33,
    PageDown = 34,
    Left = 37,
    Up = 38,
    Right = 39,
    Down = 40
};

CellCalendar::CellCalendar(Grid &grid, QWidget *parent) : QCalendarWidget(parent), grid_(grid)
{
    setWindowFlags(Qt::ToolTip);
    setAttribute(Qt::WA_ShowWithoutActivating);
    setLocale(QLocale(QLocale::Chinese, QLocale::China));
    setFirstDayOfWeek(Qt::Monday);
    setVerticalHeaderFormat(NoVerticalHeader);
    // The calendar is made of several child widgets, and a click on one of them would otherwise
    // take the focus from the cell.
    for (QWidget *part : findChildren<QWidget *>())
        part->setFocusPolicy(Qt::NoFocus);
    connect(this, &QCalendarWidget::clicked, this, &CellCalendar::pick);
}

void CellCalendar::open(const QRect &cell)
{
    // Opening again must not throw away a selection the user has already moved.
    if (isVisible())
        return;
    const QDate date = todate(grid_.gettext()).date();
    setSelectedDate(date.isValid() ? date : today());
    // Until an arrow or page key is used, Tab and Enter leave the cell as it is.
    moved_ = false;
    placebelow(*this, cell, sizeHint());
    show();
}

GridCore::Key CellCalendar::keypressed(int code)
{
    const auto move = [this](QDate date) {
        setSelectedDate(date);
        moved_ = true;
        return GridCore::Key::Used;
    };
    const QDate date = selectedDate();
    switch (code) {
    case Left:
        return move(date.addDays(-1));
    case Right:
        return move(date.addDays(1));
    case Up:
        return move(date.addDays(-7));
    case Down:
        return move(date.addDays(7));
    case PageUp:
        // Qt takes the last day of a shorter month when the day does not exist there.
        return move(date.addMonths(-1));
    case PageDown:
        return move(date.addMonths(1));
    case Escape:
        hide();
        return GridCore::Key::Used;
    case Tab:
    case Enter:
        // The key itself still goes on to the grid after the date is picked.
        if (moved_)
            pick(date);
        hide();
        return GridCore::Key::ForGrid;
    default:
        hide(); // the user types after all
        return GridCore::Key::ForText;
    }
}

void CellCalendar::pick(QDate date)
{
    hide();
    // A time in the cell survives the choice: 8:30 on the 1st becomes 8:30 on the 5th. Midnight
    // counts as no time and gives a plain date.
    const QTime time = grid_.getcell(grid_.getrow(), grid_.getcolumn()).datetime().time();
    const bool hastime = time.isValid() && time != QTime(0, 0);
    const Value picked = hastime ? Value(QDateTime(date, time)) : Value(date);
    callevent([&] { return grid_.pickvalue(totext(picked)); });
}

void CellCalendar::paintCell(QPainter *painter, const QRect &rect, QDate date) const
{
    const bool chosen = date == selectedDate();
    painter->fillRect(rect, chosen ? theme::accent : theme::base);
    const bool inside = date.month() == monthShown();
    // The first match wins: the selected day, then today, then the days of the month shown; days
    // of other months are faint.
    painter->setPen(chosen ? theme::base : date == today() ? theme::accent : inside ? theme::ink : theme::faint);
    painter->drawText(rect, Qt::AlignCenter, QString::number(date.day()));
}
