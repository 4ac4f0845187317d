#pragma once

#include "platform/controls/userobject.h"

// A warning inside a window that takes neither focus nor keys, for moments when a message box would interrupt typing.
// Hidden while it has no text.
class u_notice : public UserObject
{
    Q_OBJECT
public:
    explicit u_notice(ControlOwner *owner) : UserObject(owner, {.visible = false}) { }

    void settext(const QString &text) override;
    int of_heightfor(int width) const; // the height that the whole text needs; at least one line

    int paint(QPainter &painter) override;
};
