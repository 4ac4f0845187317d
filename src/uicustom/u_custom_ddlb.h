#pragma once

#include "platform/controls/dropdownlistbox.h"
#include "services/texts.h"
#include "uicustom/anchored.h"

// A drop-down list. The height in its design includes the open list.
class u_custom_ddlb : public anchored<DropDownListBox>
{
    Q_OBJECT
public:
    explicit u_custom_ddlb(ControlOwner *owner, const Design &design = {}) :
        anchored(owner, design.orelse(677, 516, 10))
    {
    }

    QString initials(const QString &entry) const override { return f_getfirstletter(entry); }
};
