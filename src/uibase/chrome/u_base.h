#pragma once

#include "platform/controls/userobject.h"

// The base of controls that paint themselves and follow the mouse: toolbar, status bar, splitter.
using u_base = UserObject;
