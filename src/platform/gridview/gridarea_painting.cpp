/*
 * Draws the grid from back to front: paper, rows, bands, the mark of the current cell, then
 * whatever wm_paint() adds. All of it relies on prepare(), which has the texts measured and may
 * widen columns, so that runs before anything is drawn. With a split, the same pane code runs
 * twice, once for the scrolled part and once for the columns that stay put on the left. The cells
 * themselves are drawn by the sheet, which works in unscrolled coordinates.
 */
#include "platform/gridview/celleditor.h"
#include "platform/gridview/gridarea.h"
#include "platform/ui/colour.h"
#include "platform/ui/theme.h"
#include "platform/value/convert.h"

using namespace Qt::StringLiterals;

void GridArea::prepare()
{
    if (std::exchange(stale_, false))
        sheet_.forgettexts();
    const qint64 record = grid_.getrowidfromrow(1);
    // The rows count as a new set if the first is newer than any seen so far and the old first one
    // is gone. With 1 as the old first record and 50 as the newest, rows from 51 on are a new set,
    // but a row 51 inserted above record 1 is not.
    const bool others = record > newestrecord_ && !grid_.getrowfromrowid(firstrecord_);
    firstrecord_ = record;
    newestrecord_ = std::max({newestrecord_, record, grid_.getrowidfromrow(grid_.rowcount())});
    if (others && sheet_.forgetwidths())
        changed();
    // New rows are measured well beyond the view, so that few columns move while the user scrolls.
    const int beyond = others ? 200 : 0, first = firstrow(), last = std::min(grid_.rowcount(), lastrow() + 1 + beyond);
    for (int row = std::max(1, first - beyond); row <= last; row++)
        sheet_.prepare(GridSheet::Detail, row);
    for (const GridSheet::Band band : {GridSheet::Header, GridSheet::Summary, GridSheet::Footer})
        sheet_.prepare(band, first);
    if (!sheet_.widen(others))
        return;
    changed(); // scroll bar and editor follow
    // This cannot measure the 200 extra rows again: newestrecord_ now covers the first row, so
    // others is false in the second pass.
    prepare();
}

void GridArea::paintEvent(QPaintEvent *event)
{
    if (!begun_)
        return;
    prepare(); // usually done already, unless Qt paints out of turn
    QPainter painter(viewport());
    const int colour = whole(grid_.definition().setting(u"color"_s));
    const QColor paper = !sheet_.isgridstyle() ? theme::surface : grid_.closed() ? theme::closed : theme::base;
    painter.fillRect(event->rect(), ispaper(colour) ? paper : fillcolour(colour));
    const int split = sheet_.split();
    paintpane(painter, {split, viewport()->width(), scrolledx()}, event->rect());
    if (split) {
        paintpane(painter, {0, split, 0}, event->rect());
        painter.fillRect(split - 1, 0, 1, viewport()->height(), theme::faint);
    }
    paintcurrent(painter);
    callevent([&] { return grid_.wm_paint(painter); });
}

void GridArea::paintpane(QPainter &painter, const Pane &pane, const QRect &part)
{
    painter.setClipRect(pane.left, 0, pane.right - pane.left, viewport()->height());
    // If the part to paint starts within the header, the first row painted may lie there too, so
    // the bands must come after the rows.
    paintrows(painter, pane, part);
    paintband(painter, pane, GridSheet::Header, 0);
    paintband(painter, pane, GridSheet::Summary, bodybottom());
    paintband(painter, pane, GridSheet::Footer, bodybottom() + sheet_.height(GridSheet::Summary));
    painter.setClipping(false);
}

void GridArea::paintband(QPainter &painter, const Pane &pane, GridSheet::Band band, int y)
{
    const int height = sheet_.height(band), x = pane.scrolled;
    if (!height)
        return;
    // The corner is in viewport coordinates, left and right are in those of the sheet. Scrolled by
    // 100, a pane from 80 to 500 shows the sheet from 180 to 600.
    sheet_.paint(painter,
                 {.band = band, .row = firstrow(), .corner = {-x, y}, .left = x + pane.left, .right = x + pane.right});
    if (!sheet_.isgridstyle())
        return;
    sheet_.paintrules(painter, -x, y, y + height - 1);
    const int edge = band == GridSheet::Header ? y + height - 1 : y; // towards the rows
    painter.setPen(QPen(theme::frame, 0));
    painter.drawLine(pane.left, edge, pane.right, edge);
}

void GridArea::paintrows(QPainter &painter, const Pane &pane, const QRect &part)
{
    const int current = grid_.getrow(), height = rowheight(), x = pane.scrolled;
    const int last = std::min(rowsbottom(), part.bottom() + 1);
    // Skips the rows above the part to paint. If row 5 is the first in view at y 24 and rows have
    // 24 pixels, a part from y 72 starts with row 7.
    int row = std::max(1, firstrow() + (part.top() - rowtop(firstrow())) / height);
    QList<QLine> lines;
    const bool typing = editor_->isshown() && editor_->geometry().intersects(viewport()->rect());
    const GridSheet::Place *place = typing ? sheet_.placeof(grid_.getcolumn()) : focusedplace();
    // Found by its record, so that the pressed look stays with the row if a sort moves it.
    const int held = grid_.getrowfromrowid(pressedrecord_);
    for (int y = rowtop(row); row <= grid_.rowcount() && y < last; y += height, row++) {
        const bool here = row == current;
        sheet_.paint(painter,
                     {.row = row,
                      .corner = {-x, y},
                      .left = x + pane.left,
                      .right = x + pane.right,
                      .marked = here || grid_.isselected(row),
                      .closed = grid_.closed(),
                      .current = here ? place : nullptr,
                      .edited = typing,
                      .pressed = row == held ? pressedname_ : QString()});
        lines.append({pane.left, y + height - 1, pane.right, y + height - 1});
    }
    if (!sheet_.isgridstyle())
        return;
    // Drawn after all the rows, so that no cell paints over the lines.
    painter.setPen(QPen(theme::rule, 0));
    painter.drawLines(lines);
    sheet_.paintrules(painter, -x, bodytop(), bodybottom());
}

// A bar before the current row, and a frame around the cell that has the focus.
void GridArea::paintcurrent(QPainter &painter)
{
    const int row = grid_.getrow();
    if (!row || row > lastrow() || !sheet_.isgridstyle())
        return;
    // wm_paint() gets the same painter next and must not inherit this clip or pen.
    painter.save();
    // Cuts off the bar and frame of a current row scrolled out above. The extra pixel at the top
    // leaves room for the frame, whose pen is 2 pixels wide.
    painter.setClipRect(0, bodytop() - 1, viewport()->width(), rowsbottom() - bodytop() + 1);
    painter.fillRect(0, rowtop(row), 2, rowheight() - 1, theme::accent);
    const GridSheet::Place *place = focusedplace();
    if (const QRect cell = place ? shownrect(row, *place) : QRect(); !cell.isEmpty()) {
        painter.setPen(QPen(theme::accent, 2));
        painter.drawRect(cell);
    }
    painter.restore();
}
