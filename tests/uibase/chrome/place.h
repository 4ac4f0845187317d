#pragma once

#include "platform/ui/opencontrol.h"
#include "tests/user.h"

// An open, empty window on which a test places the controls it tries.
class OnWindow : public testing::Test
{
protected:
    OnWindow()
    {
        openwindow(window);
        idle();
    }
    ~OnWindow() override { Lifecycle::deleteall(); }

    template <class T> T &place(const Design &design = {}) { return *opencontrol<T>(window, design); }
    static QColor colourat(const Control &control, int x, int y) // pixels
    {
        return control.widget()->grab().toImage().pixelColor(x, y);
    }

    Window &window = *new Window({.width = 4000, .height = 2000, .windowtype = WindowType::Popup});
};
