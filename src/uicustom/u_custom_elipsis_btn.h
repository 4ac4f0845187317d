#pragma once

#include "platform/controls/button.h"
#include "platform/ui/application.h"
#include "services/globals.h"

// The small button inside an edit control. Keys never reach it; a click raises the `other` event of the edit with the
// message wm_elipsis_click.
class u_custom_elipsis_btn : public CommandButton
{
    Q_OBJECT
public:
    explicit u_custom_elipsis_btn(ControlOwner *owner, const Design &design = {}) :
        CommandButton(owner, design.orelse(87, 72, 0))
    {
        setleast(0, 0);
        settext("...");
        settextsize(-8);
        setpointer("Hand!");
    }

    QPointer<Control> i_edit;

    // For descendants that report where they were clicked; this class only sends the message.
    virtual int pfc_lbuttonclk(int /*flags*/, int /*xpos*/, int /*ypos*/) { return 0; }

    int clicked() override
    {
        message.number = wm_elipsis_click;
        return i_edit ? i_edit->other(0, 0) : 0;
    }
};
