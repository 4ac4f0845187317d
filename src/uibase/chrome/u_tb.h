#pragma once

#include "uibase/chrome/u_tbb.h"

// The toolbar along the upper edge of a window. The buttons are the window's own; the bar lays them side by side and
// draws a line between groups.
//
//     uo_toolbar.of_register(uo_save, 2);
//
// It is as wide as its window. When that is too narrow, the buttons drop their captions and show them in their
// tooltips.
class u_tb : public u_base
{
    Q_OBJECT
public:
    explicit u_tb(ControlOwner *owner, const Design &design = {});

    int separatorwidth = 5; // of the dividers that a descendant places; the bar's own are lines

    void of_register(u_tbb &button, int group);                    // after the others of its group
    void of_registerbefore(u_tbb &button, const u_tbb &neighbour); // in the neighbour's group

    // Call after each change of a caption or of what is visible; returns where the last button ends. Resizing the
    // window does it automatically.
    int of_arrange();

    const QList<u_tbb *> of_getbuttons() const; // from left to right, hidden ones too

    int ue_resize(int sizetype, int newwidth, int newheight); // takes that width, and arranges
    int other(int width, int height) override;
    int paint(QPainter &painter) override;

private:
    struct Entry {
        u_tbb *button;
        int group;
    };
    int place();

    QList<Entry> i_buttons;
    QList<int> i_separators; // x of each, in the bar
};
