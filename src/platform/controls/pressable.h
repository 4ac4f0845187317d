#pragma once

#include <QMouseEvent>

// Gives a control a clicked event where its Qt widget has none: it is raised when the left button is pressed and
// released on the widget.
template <class Widget, class Owner> class Pressable : public Widget
{
public:
    explicit Pressable(Owner *owner) : owner_(owner) { }

private:
    void mousePressEvent(QMouseEvent *event) override { event->accept(); }
    void mouseReleaseEvent(QMouseEvent *event) override
    {
        if (event->button() == Qt::LeftButton && this->rect().contains(event->position().toPoint()))
            owner_->raise([this] { return owner_->clicked(); });
    }

    Owner *owner_;
};
