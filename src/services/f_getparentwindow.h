#pragma once

#include "platform/ui/control.h"

// The window that holds the control, at any depth; already known in the control's constructor event.
inline Window *f_getparentwindow(const Control *control) { return control->parentwindow(); }
