#pragma once

#include "platform/controls/button.h"

// Of those in one group box only one is on. A design that gives it a caption says on
// which side of the mark that stands, too.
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
