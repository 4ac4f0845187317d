#pragma once

#include "platform/ui/lifecycle.h"

// As Window::openuserobject, for whoever knows the class. The control is the window's, and
// closeuserobject ends it before its time.
template <class T> T *opencontrol(Window &window, const Design &design = {})
{
    T *control = new T(&window, design);
    Lifecycle::construct(*control);
    control->setvisible(control->visible());
    return control;
}
