#pragma once

#include "uibase/chrome/u_base.h"

// Dividers: a dark and a light line side by side, as long as the control.

// A vertical groove.
class uo_separator : public u_base
{
    Q_OBJECT
public:
    explicit uo_separator(ControlOwner *owner, const Design &design = {}) :
        uo_separator(owner, design.orelse(14, 164, 0), Qt::Vertical, 0, 1)
    {
    }

    int paint(QPainter &painter) override;

protected:
    // The places of the two lines, in pixels from the edge.
    uo_separator(ControlOwner *owner, const Design &design, Qt::Orientation way, int dark, int light) :
        u_base(owner, design), i_way(way), i_i_dark(dark), i_i_light(light)
    {
    }

private:
    const Qt::Orientation i_way;
    const int i_i_dark, i_i_light;
};

// A vertical ridge.
class uo_separatorex : public uo_separator
{
    Q_OBJECT
public:
    explicit uo_separatorex(ControlOwner *owner, const Design &design = {}) :
        uo_separator(owner, design.orelse(14, 248, 0), Qt::Vertical, 2, 0)
    {
    }
};

// A horizontal groove.
class uo_separatorh : public uo_separator
{
    Q_OBJECT
public:
    explicit uo_separatorh(ControlOwner *owner, const Design &design = {}) :
        uo_separator(owner, design.orelse(4000, 16, 0), Qt::Horizontal, 0, 1)
    {
    }
};
