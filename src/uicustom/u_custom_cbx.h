/*
 * An anchored check box with default measurements for a design that gives none.
 */
#pragma once

#include "platform/controls/button.h"
#include "uicustom/anchored.h"

class u_custom_cbx : public anchored<CheckBox>
{
    Q_OBJECT
public:
    explicit u_custom_cbx(ControlOwner *owner, const Design &design = {}) : anchored(owner, design.orelse(251, 72, 10))
    {
    }
};
