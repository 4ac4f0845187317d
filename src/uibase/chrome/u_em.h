#pragma once

#include "platform/controls/edit.h"
#include "services/globals.h"

// A number or a date in the form of its mask. Enter moves to the next control.
class u_em : public EditMask
{
    Q_OBJECT
public:
    explicit u_em(ControlOwner *owner, const Design &design = {}) : EditMask(owner, design.orelse(498, 80, 10)) { }

    int keydown(int key, int) override
    {
        if (key != EnterKey)
            return 0;
        QList<int> held{ShiftKey, CtrlKey}; // released first, as they would change what Tab does
        held.removeIf([](int each) { return !iskeydown(each); });
        for (const int each : std::as_const(held))
            gnv_ext_fun.of_sendkey(each, 2);
        gnv_ext_fun.of_sendkey(TabKey);
        for (const int each : std::as_const(held))
            gnv_ext_fun.of_sendkey(each, 0);
        return 1;
    }
};
