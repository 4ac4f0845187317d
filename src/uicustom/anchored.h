#pragma once

#include "platform/ui/application.h"
#include "services/globals.h"
#include "services/n_cst_resize.h"

// The edges of its window to which a control keeps its distance when the window is resized. Set in the window's
// constructor:
//
//     ddlb_1.aktop = false; // follows the lower edge
//     ddlb_1.akbottom = true;
struct anchor_edges {
    bool akleft = true, aktop = true, akright = false, akbottom = false;
};

template <class T> class anchored : public T, public anchor_edges
{
public:
    using T::T;

    int constructor() override
    {
        T::constructor();
        i_nvo_resize.of_register(this, akleft, aktop, akright, akbottom);
        return 0;
    }
    int resize(int, int, int) override
    {
        i_nvo_resize.of_update_anchor_rules();
        return 0;
    }
    int other(int wparam, int lparam) override
    {
        if (message.number == wm_parentresize)
            i_nvo_resize.pfc_parent_resize(wparam, lparam);
        return 0;
    }

private:
    n_cst_resize i_nvo_resize;
};
