#pragma once

#include "platform/controls/userobject.h"

// What paints itself and follows the mouse: toolbar, status bar, splitter.
using u_base = UserObject;
