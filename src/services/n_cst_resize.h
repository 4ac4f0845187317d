#pragma once

#include "platform/ui/control.h"

// Keeps a control at the edges of what it is placed on. Each anchored control has one:
// it registers in its constructor event, tells of each new size of its own, and hands
// on the message wm_parentresize.
//
// Held by both opposite edges it stretches, held by the far edge alone it moves along.
class n_cst_resize
{
public:
    void of_register(Control *control, bool left, bool top, bool right, bool bottom);
    void of_update_anchor_rules(); // the present place and size count from now on
    void pfc_parent_resize(int width, int height);

private:
    Control *i_control = nullptr;
    bool i_b_left = true, i_b_top = true, i_b_right = false, i_b_bottom = false;
    int i_i_right = 0, i_i_bottom = 0; // distances to the far edges
    bool i_b_resizing = false;         // by this service, which is no new rule
};
