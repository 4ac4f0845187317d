/*
 * Shows the choices of the current cell as a popup list and passes the clicked row to the grid.
 * open() takes the rows from the column's child grid or copies its fixed values into values_, sets
 * up the scroll bar, measures the rows near the view and then places the window, whose width
 * depends on that measuring. The scroll bar counts rows, not pixels, and painting and hit testing
 * both start from its value. Scrolling measures again and may widen the window.
 */
#include "platform/gridview/celllist.h"

#include "platform/gridview/grid.h"
#include "platform/ui/application.h"
#include "platform/ui/clicks.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"

#include <QScreen>

void placebelow(QWidget &window, const QRect &cell, QSize size)
{
    const QScreen *screen = QGuiApplication::screenAt(cell.center());
    const QRect room = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
    // Keeps the upper bounds of the clamps below from falling under their lower bounds.
    size = size.boundedTo(room.size());
    const bool fits = cell.bottom() + size.height() <= room.bottom();
    const int below = cell.bottom() + 2, above = cell.top() - 1 - size.height();
    const int x = std::clamp(cell.left(), room.left(), room.right() + 1 - size.width());
    // On a screen whose bottom is 1079, a list 200 high for a cell from 1000 to 1019 does not fit
    // below and goes to 799. If there is no room above either, it goes below and is pushed up over
    // the cell.
    const int y = std::clamp(fits || above < room.top() ? below : above, room.top(), room.bottom() + 1 - size.height());
    window.setGeometry(QRect(QPoint(x, y), size));
}

CellList::CellList(Grid &grid, QWidget *parent) : QAbstractScrollArea(parent), grid_(grid)
{
    setWindowFlags(Qt::ToolTip);
    setAttribute(Qt::WA_ShowWithoutActivating);
    setFocusPolicy(Qt::NoFocus);
    setFrameShape(QFrame::StyledPanel);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // Without tracking, moves arrive only while a button is held, and no row would be marked as
    // hovered.
    viewport()->setMouseTracking(true);
    QString error;
    values_.create("grid(processing=1) table() column(name=shown coltype=char(255) width=100)", error);
}

CellList::~CellList() = default;

const GridCore &CellList::source()
{
    const int column = grid_.getcolumn();
    if (const GridCore *child = grid_.getchild(column))
        return *child;
    // Filled afresh each time, because the same values_ serves whichever column with fixed values
    // is current.
    values_.reset();
    for (const auto &[shown, stored] : grid_.definition().column(column).values)
        values_.setcell(values_.insertrow(0), 1, shown);
    return values_;
}

void CellList::open(const QRect &cell)
{
    const GridCore &rows = source();
    if (shown_ != &rows)
        sheet_ = std::make_unique<GridSheet>(rows);
    shown_ = &rows;
    cell_ = cell;
    sheet_->reset();

    const int most = std::max(1, int(grid_.definition().column(grid_.getcolumn()).number(Prop::DddwLines).whole()));
    const int lines = std::min(most, rows.rowcount());
    // The value is the number of rows above the view: 20 rows with 8 lines give 0 to 12.
    verticalScrollBar()->setRange(0, rows.rowcount() - lines);
    verticalScrollBar()->setPageStep(lines);
    measure();
    place();

    if (const int row = grid_.listrow()) {
        const int first = verticalScrollBar()->value();
        // Scrolls no further than needed to show the row: with 8 lines, row 15 allows 7 to 14, so
        // a list at 0 moves to 7 and shows rows 8 to 15.
        verticalScrollBar()->setValue(std::clamp(first, row - lines, row - 1));
    }
    show();
    viewport()->update();
}

// Measures the rows in view and the next ones. Returns true if one is wider than all before.
bool CellList::measure()
{
    constexpr int near = 50; // rows; a few typed letters leave no more than these, so the list keeps its width
    const int first = verticalScrollBar()->value() + 1, last = std::min(first + near, shown_->rowcount());
    for (int row = first; row <= last; row++)
        sheet_->prepare(GridSheet::Detail, row);
    return sheet_->widen();
}

void CellList::place()
{
    const int lines = verticalScrollBar()->pageStep(), frame = 2 * frameWidth();
    const int bar = shown_->rowcount() > lines ? verticalScrollBar()->sizeHint().width() : 0;
    const GridObject &column = grid_.definition().column(grid_.getcolumn());
    // A width of 400 at 150 percent gives 600, still in the grid's units; unittoxpix() converts it
    // below.
    const int designed = int(column.number(Prop::Width).whole() * column.number(Prop::DddwPercentWidth).whole() / 100);
    sheet_->setwidth(0);
    const int wanted = std::max({cell_.width(), unittoxpix(designed), sheet_->width() + bar + frame});
    placebelow(*this, cell_, {wanted, lines * sheet_->height(GridSheet::Detail) + frame});
    // Uses width() rather than wanted, since placebelow() may have cut the window to the screen.
    sheet_->setwidth(width() - bar - frame);
}

int CellList::rowat(QPoint at) const
{
    const int row = verticalScrollBar()->value() + at.y() / sheet_->height(GridSheet::Detail) + 1;
    // The test for the viewport is needed because division rounds towards zero, so a point just
    // above the list would otherwise give its first row.
    return viewport()->rect().contains(at) && row <= shown_->rowcount() ? row : 0;
}

void CellList::paintEvent(QPaintEvent *)
{
    QPainter painter(viewport());
    painter.fillRect(viewport()->rect(), theme::base);
    const int height = sheet_->height(GridSheet::Detail), chosen = grid_.listrow();
    int row = verticalScrollBar()->value() + 1;
    for (int y = 0; y < viewport()->height() && row <= shown_->rowcount(); y += height, row++)
        sheet_->paint(painter,
                      {.row = row,
                       .corner = {0, y},
                       .right = viewport()->width(),
                       .marked = row == chosen,
                       .hovered = row == hovered_});
}

void CellList::mouseMoveEvent(QMouseEvent *event)
{
    hovered_ = rowat(event->position().toPoint());
    viewport()->update();
}

void CellList::leaveEvent(QEvent *)
{
    hovered_ = 0;
    viewport()->update();
}

void CellList::mouseReleaseEvent(QMouseEvent *event)
{
    const int row = rowat(event->position().toPoint());
    if (!row || event->button() != Qt::LeftButton)
        return;
    const QString typed = grid_.gettext();
    // Both are read before the pick, which can change the text and the row it means.
    const bool meantanyway = grid_.istyped() && grid_.listrow() == row;
    callevent([&] { return grid_.picklistrow(row); });
    // The event may have ended the grid, so nothing of it may be touched before this test.
    if (isinvalid(&grid_))
        return;
    // Typing now replaces the choice. If the typed text already meant this row, the click may have been aimed at what
    // the list covers.
    if (grid_.gettext() != typed)
        grid_.selecttext(1, int(grid_.gettext().size()));
    if (meantanyway)
        doubtclick(*grid_.widget());
}

void CellList::scrollContentsBy(int, int)
{
    // On the first open() the scroll bar can move before the window is shown; open() then measures
    // and places by itself.
    if (isVisible() && measure())
        place();
    // Repaints everything instead of shifting pixels, since the scroll distance is in rows.
    viewport()->update();
}
