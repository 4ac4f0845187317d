#pragma once

#include "uipublic/controls.h"

// A button, or a similar control, whose click runs the given function.
template <class T = u_cb> struct Action : T {
    Action(ControlOwner *owner, const Design &design, std::function<void()> function) :
        T(owner, design), run(std::move(function))
    {
    }
    int clicked() override { return run(), 0; }
    std::function<void()> run;
};
