#pragma once

#include "uibase/chrome/u_base.h"

// The grip in the corner of a status bar, with which the user resizes the window.
class u_stb_angle : public u_base
{
    Q_OBJECT
public:
    explicit u_stb_angle(ControlOwner *owner, const Design &design = {});

    int mousedown(int flags, int x, int y) override;
    int paint(QPainter &painter) override;
};
