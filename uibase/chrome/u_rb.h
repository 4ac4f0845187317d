#pragma once

#include "platform/controls/button.h"

// Of those in one group box only one is on.
class u_rb : public RadioButton
{
    Q_OBJECT
public:
    explicit u_rb(ControlOwner *owner, const Design &design = {}) : RadioButton(owner, design.orelse(256, 72, 10)) { }
};
