#pragma once

#include "uicustom/u_custom_st.h"

// A text that changes its colour while it is enabled and the mouse is over it.
class u_custom_st_mouseinout : public u_custom_st
{
    Q_OBJECT
public:
    using u_custom_st::u_custom_st;

    int i_l_mousein_textcolor = 16777215;

    virtual int mousein() { return settextcolor(i_l_mousein_textcolor), 0; }
    virtual int mouseout() { return settextcolor(i_l_textcolor), 0; } // the original colour

    void setenabled(bool enabled) override;
    int constructor() override;
    int mouseenter() override { return hover(enabled()); }
    int mouseleave() override { return hover(false); }
    int mousemove(int flags, int x, int y) override;

private:
    int hover(bool over);

    int i_l_textcolor = 0;
    bool i_b_mousein = false;
};
