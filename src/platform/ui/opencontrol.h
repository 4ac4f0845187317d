#pragma once

#include "platform/ui/lifecycle.h"

// Like Window::openuserobject, for callers that know the class. The window owns the control; closeuserobject closes it
// earlier.
template <class T> T *opencontrol(Window &window, const Design &design = {})
{
    T *control = new T(&window, design);
    Lifecycle::construct(*control);
    control->setvisible(control->visible());
    return control;
}
