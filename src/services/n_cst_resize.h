#pragma once

#include "platform/ui/control.h"

// Anchors a control to the edges of its parent. Each anchored control has one: it calls
// of_register in its constructor event, of_update_anchor_rules when its own size changes,
// and pfc_parent_resize on the message wm_parentresize.
//
// Anchored to two opposite edges it stretches, anchored to the far edge alone it moves along.
class n_cst_resize
{
public:
    void of_register(Control *control, bool left, bool top, bool right, bool bottom);
    void of_update_anchor_rules(); // keeps the present distances from now on
    void pfc_parent_resize(int width, int height);

private:
    Control *i_control = nullptr;
    bool i_b_left = true, i_b_top = true, i_b_right = false, i_b_bottom = false;
    int i_i_right = 0, i_i_bottom = 0; // distances to the far edges
    bool i_b_resizing = false;         // true while this service resizes the control; the distances then stay
};
