#pragma once

#include "platform/controls/edit.h"
#include "services/globals.h"

// A number or a date in the form of its mask. Enter leads to the next control.
class u_em : public EditMask
{
    Q_OBJECT
public:
    explicit u_em(ControlOwner *owner, const Design &design = {}) : EditMask(owner, design.orelse(498, 80, 10)) { }

    int keydown(int key, int) override
    {
        if (key != 13)
            return 0;
        gnv_ext_fun.of_sendkey(9);
        return 1;
    }
};
