/*
 * Turns the actions of a QScrollBar into events. A drag keeps the position Qt gives it and is
 * reported through moved, while a step is undone first and then raised through stepped, which the
 * horizontal and vertical bars translate into their own line and page events. The handler of a
 * step has to call setposition, or the thumb stays where it was.
 */
#include "platform/controls/scrollbar.h"

#include <QStyleOptionSlider>

namespace
{
// The scroll bars of lists have no arrows; a scroll bar on its own has them.
class Bar : public QScrollBar
{
public:
    using QScrollBar::QScrollBar;

private:
    void paintEvent(QPaintEvent *event) override
    {
        QScrollBar::paintEvent(event);
        QStyleOptionSlider whole;
        initStyleOption(&whole);
        QPainter painter(this);
        const auto arrow = [&](QStyle::SubControl place, QStyle::PrimitiveElement shape) {
            QStyleOption option = whole;
            option.rect = style()->subControlRect(QStyle::CC_ScrollBar, &whole, place, this);
            // The transform swaps x and y and so undoes itself: a horizontal bar's arrow at (90,
            // 0) goes in as (0, 90) and is painted at (90, 0) again.
            option.rect = painter.transform().mapRect(option.rect);
            style()->drawPrimitive(shape, &option, &painter, this);
        };
        if (orientation() == Qt::Horizontal)
            painter.setTransform({0, 1, 1, 0, 0, 0}); // up becomes left
        arrow(QStyle::SC_ScrollBarSubLine, QStyle::PE_IndicatorArrowUp);
        arrow(QStyle::SC_ScrollBarAddLine, QStyle::PE_IndicatorArrowDown);
    }
};
}

ScrollBar::ScrollBar(ControlOwner *owner, const Design &design, Qt::Orientation orientation) :
    Control(owner, design, new Bar(orientation), 72, 72)
{
    setrange(0, 100);
    bar()->setContextMenuPolicy(Qt::NoContextMenu);
    connect(bar(), &QScrollBar::actionTriggered, this, [this](int action) {
        // Home and End come here too, not only dragging. value() is still the old position at this
        // point, so the slider's own is passed on.
        if (action > QScrollBar::SliderPageStepSub)
            return void(raise([this] { return moved(bar()->sliderPosition()); }));
        // Lasts until the handler has returned, so a setposition in it sends no signals of the bar
        // either.
        const QSignalBlocker quiet(bar());
        bar()->setSliderPosition(position()); // Qt has taken its own step already
        const bool forward = action == QScrollBar::SliderSingleStepAdd || action == QScrollBar::SliderPageStepAdd;
        raise([&] { return stepped(forward, action >= QScrollBar::SliderPageStepAdd); });
    });
}

QScrollBar *ScrollBar::bar() const { return static_cast<QScrollBar *>(widget()); }

int ScrollBar::position() const { return bar()->value(); }

void ScrollBar::setposition(int position) { bar()->setValue(position); }

void ScrollBar::setrange(int min, int max) { bar()->setRange(min, max); }

int HScrollBar::stepped(bool forward, bool page)
{
    if (page)
        return forward ? pageright() : pageleft();
    return forward ? lineright() : lineleft();
}

int VScrollBar::stepped(bool forward, bool page)
{
    if (page)
        return forward ? pagedown() : pageup();
    return forward ? linedown() : lineup();
}
