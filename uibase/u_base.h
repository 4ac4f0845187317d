#pragma once

#include "platform/ui/userobject.h"

// What paints itself and follows the mouse: toolbar, status bar, splitter.
using u_base = UserObject;
