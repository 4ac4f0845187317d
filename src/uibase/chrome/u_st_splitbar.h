#pragma once

#include "uibase/chrome/u_base.h"

#include <optional>

// The bar between two groups of controls, with which the user divides the space between them. The bar is vertical if
// its design is higher than wide, otherwise horizontal.
//
// Only the bar follows the mouse; the controls are resized on release, and their far edges stay. A window with more to
// do at that moment extends `mouseup`. The edge of a shrinking window pushes the bar back; the bar returns when there
// is room again.
class u_st_splitbar : public u_base
{
    Q_OBJECT
public:
    enum { vertical = 1, horizontal = 2 };
    enum { left = 1, right = 2, above = 3, below = 4 };
    enum { leftmost = 1, rightmost = 2, topmost = 3, bottommost = 4 };

    explicit u_st_splitbar(ControlOwner *owner, const Design &design = {});

    // 1, or -1 for a side that this bar does not have or a control that is already registered.
    int of_register(Control *object, int position);

    int of_getextremepoint(int kind) const; // the limit of its x or y; -1 without a control on that side

    // Setters return 1, or -1 for a negative number or a blank name.
    int of_setbarcolor(int colour); // at rest
    int of_getbarcolor() const { return il_barcolor; }
    int of_setbarmovecolor(int colour); // while it follows the mouse
    int of_getbarmovecolor() const { return il_barmovecolor; }
    int of_setminobjectsize(int size); // the minimum for each control
    int of_getminobjectsize() const { return ii_minobjectsize; }
    int of_sethorizontalpointer(const QString &name) { return setpointerof(horizontal, name); }
    QString of_gethorizontalpointer() const { return is_horizontalpointer; }
    int of_setverticalpointer(const QString &name) { return setpointerof(vertical, name); }
    QString of_getverticalpointer() const { return is_verticalpointer; }

    int constructor() override;
    int mousemove(int flags, int x, int y) override { return flags & 1 ? of_mousemove(flags, x, y), 0 : 0; }
    int mouseup(int flags, int x, int y) override { return of_lbuttonup(flags, x, y), 0; }
    int other(int width, int height) override;

protected:
    // Descendants return false where their bar is of no use: it then hides and registers nothing.
    virtual bool of_issupported() const { return true; }
    // What the events do, for descendants with other events: 1, -1 if the bar cannot move, or 0 without a drag.
    int of_mousemove(int flags, int xpos, int ypos);
    int of_lbuttonup(int flags, int xpos, int ypos);

private:
    std::optional<int> limit(int kind) const;
    void share(int moved);
    int setpointerof(int style, const QString &name);

    QString is_verticalpointer = "SizeWE!", is_horizontalpointer = "SizeNS!";
    int il_barcolor = 14608367, il_barmovecolor = 8421504, ii_minobjectsize = 20;
    int ii_style = 0, ii_barwidth = 0; // from the shape of its design; -1 when not supported
    QList<QPointer<Control>> i_lefttop, i_rightbottom;
    int i_i_start = 0;   // its place before the drag
    int i_i_yielded = 0; // how far a smaller window has pushed it back
    bool i_b_dragging = false;
};
