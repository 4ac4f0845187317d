/*
 * Shows a grip at the right end of a strip as wide as the split and reports where the mouse drags
 * it; the strip changes its width only when follow() is called.
 */
#include "platform/gridview/splithandle.h"

#include "platform/ui/theme.h"

#include <QMouseEvent>
#include <QPainter>

constexpr int gripwidth = 12;

SplitHandle::SplitHandle(std::function<void(QPoint)> dragged) : dragged_(std::move(dragged))
{
    setMouseTracking(true);
    follow(0);
}

// The grip is centred on the split: 200 gives a width of 206, with the grip from 194.
void SplitHandle::follow(int split) { setFixedWidth(std::max(gripwidth, split + gripwidth / 2)); }

QRect SplitHandle::grip() const { return {width() - gripwidth, 0, gripwidth, height()}; }

void SplitHandle::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), theme::base);
    for (const int x : {2, 6})
        painter.fillRect(grip().x() + x, 1, 2, height() - 2, theme::faint);
}

void SplitHandle::mousePressEvent(QMouseEvent *event) { held_ = grip().contains(event->position().toPoint()); }

void SplitHandle::mouseMoveEvent(QMouseEvent *event)
{
    // Releasing does not clear held_, so the button is checked too.
    if (held_ && event->buttons() & Qt::LeftButton)
        dragged_(event->globalPosition().toPoint());
    else
        setCursor(grip().contains(event->position().toPoint()) ? Qt::SplitHCursor : Qt::ArrowCursor);
}
