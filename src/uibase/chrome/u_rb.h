#pragma once

#include "platform/controls/button.h"

// Only one in each group box is on. Without a caption in the design it shows a default one left of the mark.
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
