/*
 * Moves a bar with the mouse and shares the space between two groups of controls when it is
 * released. The orientation is fixed on creation and selects x or y everywhere else. of_register
 * fills the groups, range derives the bar's limits from them, and mouseup applies the whole
 * distance at once. Without a control on both sides the bar does not move.
 */
#include "uibase/chrome/u_st_splitbar.h"

#include "platform/ui/application.h"

namespace
{
const int barcolour = 14608367, movecolour = 8421504; // at rest, and while it follows the mouse
const int least = 20;                                 // that each control keeps
}

u_st_splitbar::u_st_splitbar(ControlOwner *owner, const Design &design) : u_base(owner, design.orelse(535, 20, 0))
{
    // A square bar counts as vertical.
    ii_style = height() >= width() ? vertical : horizontal;
}

int u_st_splitbar::constructor()
{
    bringtotop();
    setpointer(ii_style == vertical ? "SizeWE!" : "SizeNS!");
    setbackcolor(barcolour);
    return 0;
}

int u_st_splitbar::of_register(Control *object, int position)
{
    const bool first = position == (ii_style == vertical ? left : above);
    const bool second = position == (ii_style == vertical ? right : below);
    if (isinvalid(object) || (!first && !second) || i_lefttop.contains(object) || i_rightbottom.contains(object))
        return -1;
    (first ? i_lefttop : i_rightbottom).append(object);
    return 1;
}

// With the left controls at x 0, the right ones ending at 1000 and a bar 20 wide, the bar may
// stand from 20 to 960.
u_st_splitbar::Range u_st_splitbar::range() const
{
    const bool upright = ii_style == vertical;
    int first = INT_MIN, last = INT_MAX;
    for (const Control *object : i_lefttop)
        if (!isinvalid(object))
            first = qMax(first, upright ? object->x() : object->y());
    for (const Control *object : i_rightbottom)
        if (!isinvalid(object))
            last = qMin(last, upright ? object->x() + object->width() : object->y() + object->height());
    if (first == INT_MIN || last == INT_MAX)
        return {};
    return {first + least, last - (upright ? width() : height()) - least};
}

int u_st_splitbar::mousemove(int flags, int xpos, int ypos)
{
    const auto [first, last] = range();
    // This also keeps qBound from getting a lower limit above the upper one.
    if (!(flags & 1) || first > last)
        return 0;
    const bool upright = ii_style == vertical;
    // True only for the first move of a drag, so the start is noted before the bar moves.
    if (!std::exchange(i_b_dragging, true)) {
        i_i_start = upright ? x() : y();
        bringtotop();
        setbackcolor(movecolour);
    }
    if (upright)
        setx(qBound(first, x() + xpos, last));
    else
        sety(qBound(first, y() + ypos, last));
    return 0;
}

int u_st_splitbar::mouseup(int, int, int)
{
    if (!std::exchange(i_b_dragging, false))
        return 0;
    setbackcolor(barcolour);
    // From 300 to 340 dx is 40: the left controls grow by 40, the right ones shift by 40 and
    // shrink by as much.
    const int dx = ii_style == vertical ? x() - i_i_start : 0, dy = ii_style == horizontal ? y() - i_i_start : 0;
    for (Control *object : std::as_const(i_lefttop))
        if (!isinvalid(object))
            object->setsize(object->width() + dx, object->height() + dy);
    for (Control *object : std::as_const(i_rightbottom))
        if (!isinvalid(object)) {
            object->setpos(object->x() + dx, object->y() + dy);
            object->setsize(object->width() - dx, object->height() - dy);
        }
    return 0;
}
