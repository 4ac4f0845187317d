/*
 * Offers three resets in one group box. A click asks the enclosing u_resets through confirmed()
 * and, on consent, runs the function that the button's type was instantiated with.
 */
#pragma once

#include "uipublic/controls.h"

#include "platform/controls/userobject.h"

// Three buttons, each of which throws away something that this machine remembers.
class u_resets : public UserObject
{
    Q_OBJECT
public:
    explicit u_resets(ControlOwner *owner, const Design &design) : UserObject(owner, design.orelse(720, 480, 0)) { }

    bool i_b_ask = true; // before each

private:
    static void forgetprinting();
    static void forgetwidths();
    static void forgetlayout();

    // Taking the function as a template argument spares each button a class of its own. The
    // function has to be static, because it is called without an object.
    template <void (*forget)()> struct reset : u_cb {
        using u_cb::u_cb;
        int clicked() override
        {
            if (owner<u_resets>().confirmed())
                forget();
            return 0;
        }
    };
    bool confirmed() const;

public:
    u_gb gb_1{this, {.width = 720, .height = 480, .text = ""}};
    reset<forgetprinting> cb_1{this, {.x = 80, .y = 72, .width = 560, .text = "恢复打印设置"}};
    reset<forgetwidths> cb_2{this, {.x = 80, .y = 200, .width = 560, .text = "恢复网格列宽"}};
    reset<forgetlayout> cb_3{this, {.x = 80, .y = 328, .width = 560, .text = "恢复窗口布局"}};
};
