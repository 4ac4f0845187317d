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
    constexpr int Tab = 9, Shift = 16, Left = 37, Up = 38, Right = 39, Down = 40;
    const bool held = iskeydown(Shift);
    switch (key) {
    case Left:
    case Up:
        gnv_ext_fun.of_sendkey(Shift, 0);
        gnv_ext_fun.of_sendkey(Tab);
        gnv_ext_fun.of_sendkey(Shift, 2);
        return 1;
    case Right:
    case Down:
        if (held)
            gnv_ext_fun.of_sendkey(Shift, 2);
        gnv_ext_fun.of_sendkey(Tab);
        if (held)
            gnv_ext_fun.of_sendkey(Shift, 0);
        return 1;
    default:
        return 0;
    }
}
