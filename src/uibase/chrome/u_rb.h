#pragma once

#include "platform/controls/button.h"

// Only one in each group box is on. The default caption is left of the mark; a design with a caption also sets its
// side.
class u_rb : public RadioButton
{
    Q_OBJECT
public:
    explicit u_rb(ControlOwner *owner, const Design &design = {}) : RadioButton(owner, design.orelse(256, 72, 10))
    {
        if (design.text.isNull()) {
            settext("单选钮");
            setlefttext(true);
        }
    }
};
