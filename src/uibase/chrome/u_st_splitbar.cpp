/*
 * Moves a bar between two groups of controls and resizes the groups to match. limit derives the
 * bar's range from the registered controls. During a drag of_mousemove moves only the bar, and
 * of_lbuttonup then hands the whole distance to share. When the parent is resized, other moves the
 * bar and calls share at once. The work runs along one axis, which ii_style selects.
 */
#include "uibase/chrome/u_st_splitbar.h"

#include "platform/ui/application.h"
#include "services/globals.h"

u_st_splitbar::u_st_splitbar(ControlOwner *owner, const Design &design) : u_base(owner, design.orelse(535, 20, 0))
{
    // A square design counts as vertical. The smaller side is the thickness of the bar.
    ii_style = height() >= width() ? vertical : horizontal;
    ii_barwidth = qMin(width(), height());
}

int u_st_splitbar::constructor()
{
    if (!of_issupported()) {
        // With a style of -1 of_register refuses every control, so limit stays empty and neither
        // the mouse nor a resize moves the bar.
        ii_style = ii_barwidth = -1;
        setenabled(false);
        setvisible(false);
        setsize(0, 0);
        return 0;
    }
    bringtotop();
    setpointer(ii_style == vertical ? is_verticalpointer : is_horizontalpointer);
    setbackcolor(il_barcolor);
    return 0;
}

int u_st_splitbar::of_setbarcolor(int colour)
{
    if (colour < 0)
        return -1;
    setbackcolor(il_barcolor = colour);
    return 1;
}

int u_st_splitbar::of_setbarmovecolor(int colour) { return colour < 0 ? -1 : (il_barmovecolor = colour, 1); }

int u_st_splitbar::of_setminobjectsize(int size) { return size < 0 ? -1 : (ii_minobjectsize = size, 1); }

int u_st_splitbar::setpointerof(int style, const QString &name)
{
    if (name.trimmed().isEmpty())
        return -1;
    (style == vertical ? is_verticalpointer : is_horizontalpointer) = name;
    // A pointer for the other style is only stored.
    if (style == ii_style)
        setpointer(name);
    return 1;
}

int u_st_splitbar::of_register(Control *object, int position)
{
    const bool first = position == (ii_style == vertical ? left : above);
    const bool second = position == (ii_style == vertical ? right : below);
    // ii_style needs its own test: at -1 the comparisons above would treat the bar as horizontal
    // and accept `above` and `below`.
    if (ii_style < 0 || isinvalid(object) || (!first && !second) || i_lefttop.contains(object) ||
        i_rightbottom.contains(object))
        return -1;
    (first ? i_lefttop : i_rightbottom).append(object);
    return 1;
}

std::optional<int> u_st_splitbar::limit(int kind) const
{
    if (kind < leftmost || kind > bottommost)
        return {};
    const bool across = kind <= rightmost, near = kind == leftmost || kind == topmost;
    // Collects the edges that face away from the bar. share leaves them in place, so the limits do
    // not shift when the controls are resized.
    QList<int> edges;
    for (const Control *object : near ? i_lefttop : i_rightbottom)
        if (!isinvalid(object))
            edges.append(across ? object->x() + (near ? 0 : object->width())
                                : object->y() + (near ? 0 : object->height()));
    if (edges.isEmpty())
        return {};
    // The tightest control decides. With a minimum of 20, left controls that start at 0 and 100
    // give 120. Right controls that end at 900 and 1000 give 900 - 20 - 20 = 860 for a bar 20
    // wide.
    return near ? std::ranges::max(edges) + ii_minobjectsize : std::ranges::min(edges) - ii_barwidth - ii_minobjectsize;
}

int u_st_splitbar::of_getextremepoint(int kind) const { return limit(kind).value_or(-1); }

int u_st_splitbar::of_mousemove(int, int xpos, int ypos)
{
    const bool upright = ii_style == vertical;
    const auto first = limit(upright ? leftmost : topmost), last = limit(upright ? rightmost : bottommost);
    // If the first limit lies beyond the last, there is no room for both minimums, and qBound
    // would have no valid range.
    if (!first || !last || *first > *last)
        return -1;
    // Only the first move of a drag notes the starting place and changes the look.
    if (!std::exchange(i_b_dragging, true)) {
        i_i_start = upright ? x() : y();
        bringtotop();
        setbackcolor(il_barmovecolor);
        upright ? setwidth(ii_barwidth) : setheight(ii_barwidth);
    }
    // The mouse position counts from the bar's own corner, so it is added to the bar's place.
    if (upright)
        setx(qBound(*first, x() + xpos, *last));
    else
        sety(qBound(*first, y() + ypos, *last));
    return 1;
}

int u_st_splitbar::of_lbuttonup(int, int, int)
{
    if (i_lefttop.isEmpty() || i_rightbottom.isEmpty())
        return -1;
    // A press without a move has started no drag, and the controls stay as they are.
    if (!std::exchange(i_b_dragging, false))
        return 0;
    setbackcolor(il_barcolor);
    // The place the user has just chosen replaces the one from before the window shrank, so the
    // bar no longer returns there.
    i_i_yielded = 0;
    share((ii_style == vertical ? x() : y()) - i_i_start);
    return 1;
}

int u_st_splitbar::other(int width, int height)
{
    const bool upright = ii_style == vertical;
    const auto first = limit(upright ? leftmost : topmost);
    if (message.number != wm_parentresize || !first)
        return 0;
    const int from = upright ? x() : y(), wanted = from + i_i_yielded;
    // With a bar of 20 at 500, a minimum of 20 and a window shrunk to 400, the bar goes to 360 and
    // 140 is noted as yielded. At 450 it goes to 410 and 90 remains; at 600 it is back at 500. The
    // first limit wins if the window gets smaller still.
    const int to = qMin(wanted, qMax(*first, (upright ? width : height) - ii_barwidth - ii_minobjectsize));
    i_i_yielded = wanted - to;
    upright ? setx(to) : sety(to);
    share(to - from);
    return 0;
}

// The controls follow the bar.
void u_st_splitbar::share(int moved)
{
    // One of the two is always 0, so the same code serves both styles.
    const int dx = ii_style == vertical ? moved : 0, dy = moved - dx;
    for (Control *object : std::as_const(i_lefttop))
        if (!isinvalid(object))
            object->setsize(object->width() + dx, object->height() + dy);
    for (Control *object : std::as_const(i_rightbottom))
        if (!isinvalid(object)) {
            // Moving by the distance and shrinking by the same amount keeps the far edge in place.
            object->setpos(object->x() + dx, object->y() + dy);
            object->setsize(object->width() - dx, object->height() - dy);
        }
}
