#pragma once

#include "uibase/chrome/u_base.h"

// The bar between two groups of controls, by which the user shares the space between
// them. Higher than wide it stands between left and right, else between above and below.
//
// Only the bar follows the mouse; the controls get their new sizes when it is released,
// their far edges stay. A window that wants to do more then extends `mouseup`.
class u_st_splitbar : public u_base
{
    Q_OBJECT
public:
    enum { vertical = 1, horizontal = 2 };
    enum { left = 1, right = 2, above = 3, below = 4 };

    explicit u_st_splitbar(ControlOwner *owner, const Design &design = {});

    // 1, or -1 for a side that this bar does not have and for a control that is registered.
    int of_register(Control *object, int position);

    int constructor() override;
    int mousemove(int flags, int x, int y) override;
    int mouseup(int flags, int x, int y) override;

private:
    // Where the bar may stand, as its x or y. Nowhere when a side is empty or too full.
    struct Range {
        int first = 0, last = -1;
    };
    Range range() const;

    int ii_style = 0;
    QList<QPointer<Control>> i_lefttop, i_rightbottom;
    int i_i_start = 0; // its place before the drag
    bool i_b_dragging = false;
};
