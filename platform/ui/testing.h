#pragma once

#include "platform/ui/filedialog.h"
#include "platform/ui/messagebox.h"
#include "platform/ui/window.h"

#include <functional>

// For tests, which act as the user does. Posted calls run after each stroke, and
// closed windows end then.
void type(Control &control, const QString &text);
void press(Control &control, int code, int flags = 0); // Shift 1, Ctrl 2

// Runs for every dialog once it stands, in the place of the user.
void setdialoghook(std::function<void(Window &)> hook);
