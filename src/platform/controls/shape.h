#pragma once

#include "platform/ui/control.h"

// A titled frame around other controls. It is below them and does not own them.
class GroupBox : public Control
{
    Q_OBJECT
public:
    explicit GroupBox(ControlOwner *owner, const Design &design = {});

    void settext(const QString &text) override;

    virtual int clicked() { return 0; }
};

// From beginx, beginy to endx, endy.
class Line : public Control
{
    Q_OBJECT
public:
    explicit Line(ControlOwner *owner, const Design &design = {});
};

class Rectangle : public Control
{
    Q_OBJECT
public:
    explicit Rectangle(ControlOwner *owner, const Design &design = {});
};
