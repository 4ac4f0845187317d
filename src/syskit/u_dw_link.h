#pragma once

#include "uibase/grid/u_dw_custom.h"

// The grid of this folder's windows, should one need it; it adds nothing.
class u_dw_link : public u_dw_custom
{
    Q_OBJECT
public:
    using u_dw_custom::u_dw_custom;
};
