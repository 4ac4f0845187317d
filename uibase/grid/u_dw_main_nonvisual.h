#pragma once

#include "uibase/grid/u_dw_main.h"

// The header grid behind a tree: never shown, a row for each item.
class u_dw_main_nonvisual : public u_dw_main
{
    Q_OBJECT
public:
    explicit u_dw_main_nonvisual(ControlOwner *owner, const Design &design = {});

    int destructor() override { return 0; } // nobody has changed its columns
};
