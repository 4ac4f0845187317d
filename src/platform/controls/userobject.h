#pragma once

#include "platform/ui/control.h"

class QPainter;

// Several controls that form one thing, such as a toolbar button with its picture
// and its caption. They are its members and are placed from its own corner.
class UserObject : public Control, public ControlOwner
{
    Q_OBJECT
public:
    explicit UserObject(ControlOwner *owner, const Design &design = {});

    QWidget *surface() const override { return widget(); }
    Window *ownerwindow() const override { return parentwindow(); }

    // Below its controls, above its background.
    virtual int paint(QPainter & /*painter*/) { return 0; }
};
