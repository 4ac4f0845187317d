#pragma once

#include "uibase/grid/u_dw_custom.h"

// A drop-down list that is searched while the user types, for example for a report's partner. It is a one-cell grid.
class u_dw_custom_ddlb : public u_dw_custom
{
    Q_OBJECT
public:
    explicit u_dw_custom_ddlb(ControlOwner *owner, const Design &design = {});

    // The definition of the list, the column whose value is returned and the one that is shown. By default it lists the
    // customers.
    QString i_s_dddw, i_s_datacolumn, i_s_displaycolumn;

    // Both first accept what the user is typing.
    Value of_getvalue();  // null = nothing chosen
    QString of_gettext(); // "" = nothing chosen

    int constructor() override;
};
