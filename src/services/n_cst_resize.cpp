/*
 * Keeps a control at fixed distances from the edges of its parent. of_update_anchor_rules measures
 * the distances to the far edges, and pfc_parent_resize applies them to the parent's new size, one
 * axis at a time. Until of_register has supplied a control, both do nothing.
 */
#include "services/n_cst_resize.h"

#include "platform/ui/window.h"

#include <QScopedValueRollback>

void n_cst_resize::of_register(Control *control, bool left, bool top, bool right, bool bottom)
{
    i_control = control;
    i_b_left = left;
    i_b_top = top;
    i_b_right = right;
    i_b_bottom = bottom;
    of_update_anchor_rules();
}

void n_cst_resize::of_update_anchor_rules()
{
    // Resizing the control can bring its own size event back here; measuring then would replace
    // the distances that are just being applied.
    if (!i_control || i_b_resizing)
        return;
    const QObject *parent = i_control->getparent();
    const auto *around = qobject_cast<const Control *>(parent);
    const auto *window = qobject_cast<const Window *>(parent);
    // The parent has to be a Control or a Window.
    const int width = around ? around->width() : window->workspacewidth();
    const int height = around ? around->height() : window->workspaceheight();
    i_i_right = width - i_control->x() - i_control->width();
    i_i_bottom = height - i_control->y() - i_control->height();
}

// One axis: the place and size of a control between its edges.
static void fit(bool near, bool far, int distance, int length, int &place, int &size)
{
    // With length 500 and distance 20, a control at 100 with both anchors gets size 380; with the
    // far anchor alone and size 80 it moves to 400.
    if (far && near)
        size = length - distance - place;
    else if (far)
        place = length - distance - size;
}

void n_cst_resize::pfc_parent_resize(int width, int height)
{
    if (!i_control)
        return;
    const QScopedValueRollback resizing(i_b_resizing, true);
    int x = i_control->x(), y = i_control->y(), w = i_control->width(), h = i_control->height();
    fit(i_b_left, i_b_right, i_i_right, width, x, w);
    fit(i_b_top, i_b_bottom, i_i_bottom, height, y, h);
    i_control->setpos(x, y);
    i_control->setsize(w, h);
}
