#pragma once

#include "platform/ui/control.h"

// The window that holds the control, however deep; valid in its constructor event.
inline Window *f_getparentwindow(const Control *control) { return control->parentwindow(); }
