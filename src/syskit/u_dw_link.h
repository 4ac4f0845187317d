#pragma once

#include "uibase/grid/u_dw_custom.h"

// A grid class for this folder's windows. It adds nothing, and none of them uses it yet.
class u_dw_link : public u_dw_custom
{
    Q_OBJECT
public:
    using u_dw_custom::u_dw_custom;
};
