/*
 * Shows one printed page at a time on top of the grid's widget, and turns keys and wheel steps
 * into scrolling or a change of page. The layout is made when it is first needed and kept until
 * forget() drops it, so the page count can change between calls; page() therefore limits page_
 * anew on each call. Page changes go through showpage, which clamps the number and scrolls to the
 * top.
 */
#include "platform/print/pageview.h"

#include "platform/gridview/grid.h"
#include "platform/ui/theme.h"

#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>

static constexpr int around = 16; // pixels around the sheet

PageView::PageView(Grid &grid) : QAbstractScrollArea(grid.widget()), grid_(grid)
{
    setFrameShape(NoFrame);
    setAttribute(Qt::WA_NoMousePropagation);
    verticalScrollBar()->setSingleStep(40);
    horizontalScrollBar()->setSingleStep(40);
    // No layout manages the view, so it watches its parent's resize events to keep covering it. As
    // focus proxy it also gets the focus that is given to the parent.
    parentWidget()->installEventFilter(this);
    parentWidget()->setFocusProxy(this);
    resize(parentWidget()->size());
    show();
}

bool PageView::eventFilter(QObject *object, QEvent *event)
{
    if (object == parent() && event->type() == QEvent::Resize)
        resize(parentWidget()->size());
    return QAbstractScrollArea::eventFilter(object, event);
}

void PageView::forget()
{
    printout_.reset();
    viewport()->update();
}

const Printout &PageView::printout() const { return printout_ ? *printout_ : printout_.emplace(grid_); }

void PageView::showpage(int page)
{
    page_ = std::clamp(page, 1, pagecount());
    verticalScrollBar()->setValue(0);
    viewport()->update();
    callevent([this] { return grid_.scrollvertical(page_); });
}

void PageView::setzoom(int percent)
{
    zoom_ = percent;
    setranges();
    viewport()->update();
}

double PageView::factor() const
{
    if (zoom_)
        return zoom_ / 100.;
    // Takes the size of the whole widget, not of the viewport, so that visible scroll bars do not
    // change the result. An upright A4 sheet is about 794 by 1123 pixels; in a widget of 1000 by
    // 700 the height decides, with 668 / 1123 = 0.59. The lower limit keeps the factor positive in
    // a tiny widget.
    const QSizeF sheet = printout().layout().size() * pixelspermm;
    return std::max(0.05, std::min((width() - 2 * around) / sheet.width(), (height() - 2 * around) / sheet.height()));
}

QSize PageView::sheetsize() const { return (printout().layout().size() * pixelspermm * factor()).toSize(); }

void PageView::setranges()
{
    // A sheet 794 pixels wide needs 826 with its surroundings, so a viewport of 600 can scroll by
    // 226. If there is room to spare the difference is negative, and setRange makes the range 0 to
    // 0.
    const QSize beyond = zoom_ ? sheetsize().grownBy(QMargins() + around) - viewport()->size() : QSize(0, 0);
    horizontalScrollBar()->setRange(0, beyond.width());
    horizontalScrollBar()->setPageStep(viewport()->width());
    verticalScrollBar()->setRange(0, beyond.height());
    verticalScrollBar()->setPageStep(viewport()->height());
}

void PageView::paintEvent(QPaintEvent *)
{
    const QSize size = sheetsize(), spare = viewport()->size() - size;
    const QRect sheet(
        {std::max(around, spare.width() / 2) - horizontalScrollBar()->value(), around - verticalScrollBar()->value()},
        size);
    QPainter painter(viewport());
    painter.fillRect(viewport()->rect(), theme::frame);
    painter.fillRect(sheet.translated(2, 2), theme::faint);
    painter.fillRect(sheet, Qt::white);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(sheet.topLeft());
    painter.scale(factor(), factor());
    printout().paint(painter, page());
}

// Turns the page if nothing is left to scroll in that direction. Returns false if it does not.
bool PageView::turnatend(int direction)
{
    QScrollBar &bar = *verticalScrollBar();
    const int next = page() + direction;
    if (bar.value() != (direction > 0 ? bar.maximum() : 0) || next < 1 || next > pagecount())
        return false;
    showpage(next);
    // Going back continues at the foot of the previous page; showpage has just scrolled to its
    // top.
    if (direction < 0)
        bar.setValue(bar.maximum());
    return true;
}

void PageView::keyPressEvent(QKeyEvent *event)
{
    switch (event->key()) {
    case Qt::Key_PageUp:
        return showpage(page() - 1);
    case Qt::Key_PageDown:
        return showpage(page() + 1);
    case Qt::Key_Home:
        return showpage(1);
    case Qt::Key_End:
        return showpage(pagecount());
    case Qt::Key_Up:
    case Qt::Key_Down:
        if (turnatend(event->key() == Qt::Key_Up ? -1 : 1))
            return;
    }
    QAbstractScrollArea::keyPressEvent(event);
    if (event->key() != Qt::Key_Escape)
        event->accept(); // otherwise the grid underneath gets it
}

void PageView::wheelEvent(QWheelEvent *event)
{
    const int before = verticalScrollBar()->value();
    QAbstractScrollArea::wheelEvent(event);
    // Steps add up only while the bar stands still; any scrolling clears the sum. Eight touchpad
    // steps of 15 make the 120 of one wheel notch and turn the page, and the sum starts again from
    // 0.
    wheeled_ = verticalScrollBar()->value() == before ? wheeled_ + event->angleDelta().y() : 0;
    if (std::abs(wheeled_) >= QWheelEvent::DefaultDeltasPerStep)
        turnatend(std::exchange(wheeled_, 0) > 0 ? -1 : 1);
    event->accept();
}
