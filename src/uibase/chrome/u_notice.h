#pragma once

#include "platform/controls/userobject.h"

// A warning that stands in a window and takes neither focus nor keys, for moments at
// which a box would come between two strokes. Without a text it is not there.
class u_notice : public UserObject
{
    Q_OBJECT
public:
    explicit u_notice(ControlOwner *owner) : UserObject(owner, {.visible = false}) { }

    void settext(const QString &text) override;
    int of_heightfor(int width) const; // that the whole text needs, without one a line

    int paint(QPainter &painter) override;
};
