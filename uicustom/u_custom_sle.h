#pragma once

#include "platform/controls/edit.h"
#include "uicustom/anchored.h"

// A line of text. Enter leads to the next control; whoever comes in finds the whole
// text selected. It takes no more than it can show.
class u_custom_sle : public anchored<SingleLineEdit>
{
    Q_OBJECT
public:
    explicit u_custom_sle(ControlOwner *owner, const Design &design = {});

    int getfocus() override;
    int keydown(int key, int flags) override;
};
