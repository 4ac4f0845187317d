#pragma once

#include "uibase/grid/u_dw_custom.h"

// A drop-down list in which one finds an entry by typing a part of it: the partner of
// a report. It is a grid of one cell.
class u_dw_custom_ddlb : public u_dw_custom
{
    Q_OBJECT
public:
    explicit u_dw_custom_ddlb(ControlOwner *owner, const Design &design = {});

    // The definition of the list, the column that is the answer and the one that shows. By
    // default it lists the customers.
    QString i_s_dddw, i_s_datacolumn, i_s_displaycolumn;

    // Both take what is being typed into account.
    Value of_getvalue();  // null = nothing chosen
    QString of_gettext(); // "" then

    int constructor() override;
};
