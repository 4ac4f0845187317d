#pragma once

#include "platform/controls/label.h"

// Shows the picture with the colour of its top left corner replaced: by `colour` if that is above 0, otherwise by the
// colour of buttons if `btnface` is set. With neither, the control keeps what it shows.
void f_showtransparent(Picture &control, const QString &file, int colour, bool btnface);

// A picture that blends into its background. The settings take effect at the next of_set_bmp; the constructor event
// calls it for the picture of the design.
class u_custom_p : public Picture
{
    Q_OBJECT
public:
    explicit u_custom_p(ControlOwner *owner, const Design &design = {}) : Picture(owner, design.orelse(434, 268, 0)) { }

    int i_l_transparentcolor = -1;
    bool i_b_transparent_btnface = false;

    void of_set_bmp(const QString &file)
    {
        f_showtransparent(*this, file, i_l_transparentcolor, i_b_transparent_btnface);
    }

    int constructor() override { return of_set_bmp(picturename()), 0; }
};

class u_ex_p : public u_custom_p
{
    Q_OBJECT
public:
    using u_custom_p::u_custom_p;

    void of_setbmp(const QString &file) { of_set_bmp(file); }
};
