/*
 * Turns arrow keys into Tab keystrokes, and Qt's move events into pfc_move through an event filter
 * that the button owns as its child.
 */
#include "uicustom/u_custom_cb.h"

namespace
{
class MoveWatch : public QObject
{
public:
    explicit MoveWatch(u_custom_cb &button) : QObject(&button), i_button(button)
    {
        button.widget()->installEventFilter(this);
    }

private:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::Move && i_button.widget()->isVisible())
            i_button.raise([this] { return i_button.pfc_move(i_button.x(), i_button.y()); });
        return false;
    }

    u_custom_cb &i_button;
};
}

u_custom_cb::u_custom_cb(ControlOwner *owner, const Design &design) : anchored(owner, design.orelse(242, 84, 10))
{
    new MoveWatch(*this);
}

int u_custom_cb::keydown(int key, int)
{
    const bool held = iskeydown(ShiftKey);
    switch (key) {
    case LeftKey:
    case UpKey:
        // Shift is pressed (0) around the Tab and released (2) after it, which steps backwards.
        gnv_ext_fun.of_sendkey(ShiftKey, 0);
        gnv_ext_fun.of_sendkey(TabKey);
        gnv_ext_fun.of_sendkey(ShiftKey, 2);
        return 1;
    case RightKey:
    case DownKey:
        // A Shift held by the user would make the Tab go back, so it is lifted for the keystroke
        // and then pressed again.
        if (held)
            gnv_ext_fun.of_sendkey(ShiftKey, 2);
        gnv_ext_fun.of_sendkey(TabKey);
        if (held)
            gnv_ext_fun.of_sendkey(ShiftKey, 0);
        return 1;
    default:
        return 0;
    }
}
