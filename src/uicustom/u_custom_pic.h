#pragma once

#include "platform/controls/label.h"

using u_custom_pic = Picture; // not anchored
