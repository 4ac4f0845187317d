#pragma once

#include "platform/ui/control.h"

class QScrollBar;

// A thumb on a track between two arrows. Dragging moves the thumb; a step with an arrow, the track or a key only raises
// an event, whose handler sets the position.
class ScrollBar : public Control
{
    Q_OBJECT
public:
    int position() const;
    void setposition(int position);  // limited to the range
    void setrange(int min, int max); // 0 to 100 by default

    virtual int moved(int /*position*/) { return 0; } // by dragging

protected:
    ScrollBar(ControlOwner *owner, const Design &design, Qt::Orientation orientation);
    virtual int stepped(bool forward, bool page) = 0;

private:
    QScrollBar *bar() const;
};

class HScrollBar : public ScrollBar
{
    Q_OBJECT
public:
    explicit HScrollBar(ControlOwner *owner, const Design &design = {}) : ScrollBar(owner, design, Qt::Horizontal) { }

    virtual int lineleft() { return 0; }
    virtual int lineright() { return 0; }
    virtual int pageleft() { return 0; }
    virtual int pageright() { return 0; }

private:
    int stepped(bool forward, bool page) override;
};

class VScrollBar : public ScrollBar
{
    Q_OBJECT
public:
    explicit VScrollBar(ControlOwner *owner, const Design &design = {}) : ScrollBar(owner, design, Qt::Vertical) { }

    virtual int lineup() { return 0; }
    virtual int linedown() { return 0; }
    virtual int pageup() { return 0; }
    virtual int pagedown() { return 0; }

private:
    int stepped(bool forward, bool page) override;
};
