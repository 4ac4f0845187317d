#pragma once

#include "platform/ui/desktop.h"
#include "platform/ui/lifecycle.h"

#include <QCloseEvent>

// The Qt widget of a window: Tab follows the controls' tab order, Enter and Esc press the window's buttons, Esc closes
// a dialog without a cancel button, and closing is a request.
template <class Base> class Surface : public Base
{
protected:
    QSize sizeHint() const override { return this->baseSize(); } // the size of the design

    Window *window_() const { return Lifecycle::windowof(this); }

    bool focusNextPrevChild(bool forward) override { return Lifecycle::movefocus(*window_(), forward); }

    bool nativeEvent(const QByteArray &, void *event, qintptr *) override { return notecall(event), false; }

    void closeEvent(QCloseEvent *event) override
    {
        event->ignore();
        Lifecycle::askclose(*window_());
    }

    void keyPressEvent(QKeyEvent *event) override
    {
        const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
        const bool escape = event->key() == Qt::Key_Escape;
        Window &window = *window_();
        if (event->isAutoRepeat()) // a key held down presses once
            Base::keyPressEvent(event);
        else if (Control *button = enter ? window.defaultbutton() : escape ? window.cancelbutton() : nullptr)
            Lifecycle::press(*button);
        else if (escape && window.windowtype() == WindowType::Response)
            Lifecycle::askclose(window);
        else
            Base::keyPressEvent(event);
    }
};
