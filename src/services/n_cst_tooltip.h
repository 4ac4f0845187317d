#pragma once

#include "platform/ui/control.h"

// The tooltip of a control, shown at the pointer.
class n_cst_tooltip
{
public:
    void of_opentooltip(Control *control, const QString &text, int /*x*/, int /*y*/) const { control->showtip(text); }
    void of_closetooltip(Control *control) const { control->hidetip(); }
};
