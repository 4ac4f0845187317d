#pragma once

#include "platform/controls/shape.h"

// A frame with a caption; `.text = ""` makes one without.
class u_gb : public GroupBox
{
    Q_OBJECT
public:
    explicit u_gb(ControlOwner *owner, const Design &design = {}) : GroupBox(owner, design)
    {
        if (design.text.isNull())
            settext("分组框");
        if (design.textsize == Design::OfClass)
            settextsize(-10);
    }
};
