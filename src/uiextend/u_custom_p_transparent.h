#pragma once

#include "uibase/chrome/u_custom_p.h"
#include "uicustom/u_custom_pic.h"

// A picture that blends into its background, see f_showtransparent. The settings take effect at the next of_set_bmp;
// the constructor event calls it for the picture of the design.
class u_custom_p_transparent : public u_custom_pic
{
    Q_OBJECT
public:
    explicit u_custom_p_transparent(ControlOwner *owner, const Design &design = {}) :
        u_custom_pic(owner, design.orelse(434, 268, 0))
    {
    }

    int transparent_color = -1;
    bool transparent_btnface = false;

    void of_set_bmp(const QString &file) { f_showtransparent(*this, file, transparent_color, transparent_btnface); }

    int constructor() override { return of_set_bmp(picturename()), 0; }
};
