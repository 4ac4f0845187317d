/*
 * Keeps the buttons in one list sorted by group and turns it into positions. Layout goes from
 * roomy to tight: of_arrange tries captions and then none, and for each style place tries two
 * spacings, stopping at the first that fits. Each run of place also refills i_separators, which
 * paint draws later. A resize of the parent comes in through other and ends in a new arrangement.
 */
#include "uibase/chrome/u_tb.h"

#include "platform/ui/application.h"
#include "platform/ui/theme.h"
#include "platform/value/units.h"
#include "services/globals.h"

namespace
{
const int edge = xpixtounit(4);

// Gaps between buttons, and extra ones between groups. With the second pair the buttons of a document keep their
// captions on a screen of 1024 pixels.
const std::pair<int, int> spacings[] = {{xpixtounit(2), xpixtounit(9)}, {0, xpixtounit(5)}};
}

u_tb::u_tb(ControlOwner *owner, const Design &design) :
    u_base(owner, design.orelse(owner->ownerwindow()->width(), 168, 0))
{
}

// Inserting before the first higher group keeps the list sorted: with groups 1, 1, 3, a new button
// of group 2 goes third.
void u_tb::of_register(u_tbb &button, int group)
{
    const auto behind =
        std::find_if(i_buttons.begin(), i_buttons.end(), [group](const Entry &entry) { return entry.group > group; });
    i_buttons.insert(behind, {&button, group});
}

// The neighbour must be registered already, as its entry supplies both the place and the group.
void u_tb::of_registerbefore(u_tbb &button, const u_tbb &neighbour)
{
    const auto place = std::find_if(i_buttons.begin(), i_buttons.end(),
                                    [&neighbour](const Entry &entry) { return entry.button == &neighbour; });
    Q_ASSERT(place != i_buttons.end());
    i_buttons.insert(place, {&button, place->group});
}

const QList<u_tbb *> u_tb::of_getbuttons() const
{
    QList<u_tbb *> buttons;
    for (const Entry &entry : i_buttons)
        buttons.append(entry.button);
    return buttons;
}

int u_tb::of_arrange()
{
    int end = 0;
    for (int style : {u_tbb::ici_righttext, u_tbb::ici_nonetext}) {
        // Only a button whose style really changes is measured again. Starting with captions on
        // each call brings them back once there is room.
        for (const Entry &entry : std::as_const(i_buttons))
            if (std::exchange(entry.button->ii_style, style) != style)
                entry.button->of_refresh();
        end = place();
        if (end <= x() + width())
            break;
    }
    widget()->update();
    return end;
}

// Button positions count from the bar's x, separators from its left edge: at x 10, with next 200
// and a group gap of 40, the line is at 200 + 20 - 10 = 210. If neither spacing fits, the tighter
// one stays.
int u_tb::place()
{
    int next = 0;
    for (const auto &[gap, groupgap] : spacings) {
        i_separators.clear();
        next = x() + edge;
        const Entry *before = nullptr;
        for (const Entry &entry : std::as_const(i_buttons)) {
            if (!entry.button->visible())
                continue;
            // Hidden buttons never become the previous one, so a group that is wholly hidden
            // leaves no line.
            if (before && before->group != entry.group) {
                i_separators.append(next + groupgap / 2 - x());
                next += groupgap;
            }
            entry.button->setpos(next, y() + (height() - entry.button->height()) / 2);
            next += entry.button->width() + gap;
            before = &entry;
        }
        if (next <= x() + width())
            break;
    }
    return next;
}

int u_tb::ue_resize(int, int newwidth, int)
{
    setwidth(newwidth);
    of_arrange();
    return 0;
}

int u_tb::other(int newwidth, int newheight)
{
    return message.number == wm_parentresize ? ue_resize(0, newwidth - x(), newheight) : 0;
}

int u_tb::paint(QPainter &painter)
{
    // At a height of 40 the indent is 8, and the separators run from 8 to 31.
    const int width = widget()->width(), height = widget()->height(), indent = height / 5;
    painter.setPen(theme::rule);
    painter.drawLine(0, height - 1, width, height - 1);
    painter.setPen(theme::frame);
    for (int place : std::as_const(i_separators)) {
        const int x = unittoxpix(place);
        painter.drawLine(x, indent, x, height - indent - 1);
    }
    return 0;
}
