#pragma once

#include "uipublic/controls.h"

// A button, or a control like it, that is given what its click does.
template <class T = u_cb> struct Action : T {
    Action(ControlOwner *owner, const Design &design, std::function<void()> function) :
        T(owner, design), run(std::move(function))
    {
    }
    int clicked() override { return run(), 0; }
    std::function<void()> run;
};
