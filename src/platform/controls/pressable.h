#pragma once

#include <QMouseEvent>

// A Qt widget that has no click of its own, for a control that has: pressed and
// released on it, the control's clicked is raised.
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
