#pragma once

#include "platform/ui/lifecycle.h"

#include <QCloseEvent>

// The Qt widget of a window: Tab goes by the order that the controls state, Enter
// and Esc press the window's buttons, and closing is a request.
template <class Base> class Surface : public Base
{
protected:
    Window *window_() const { return Lifecycle::windowof(this); }

    bool focusNextPrevChild(bool forward) override { return Lifecycle::movefocus(*window_(), forward); }

    void closeEvent(QCloseEvent *event) override
    {
        event->ignore();
        Lifecycle::askclose(*window_());
    }

    void keyPressEvent(QKeyEvent *event) override
    {
        const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
        Control *button = enter              ? window_()->defaultbutton()
            : event->key() == Qt::Key_Escape ? window_()->cancelbutton()
                                             : nullptr;
        if (button)
            Lifecycle::press(*button);
        else
            Base::keyPressEvent(event);
    }
};
