#pragma once

#include "platform/controls/button.h"
#include "uicustom/anchored.h"

// A button. The arrow keys move to the controls before and after it.
class u_custom_cb : public anchored<CommandButton>
{
    Q_OBJECT
public:
    explicit u_custom_cb(ControlOwner *owner, const Design &design = {});

    virtual int pfc_move(int /*x*/, int /*y*/) { return 0; } // it has moved while visible

    int keydown(int key, int flags) override;
};
