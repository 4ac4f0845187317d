#pragma once

#include "platform/controls/edit.h"
#include "uicustom/anchored.h"

// A line of text. Enter moves to the next control; getting the focus selects the whole text. It takes no more text than
// it can show.
class u_custom_sle : public anchored<SingleLineEdit>
{
    Q_OBJECT
public:
    explicit u_custom_sle(ControlOwner *owner, const Design &design = {});

    // Only stored: the text is selected in any case.
    bool of_getautoselection() const { return i_b_autoselection; }
    int of_setautoselection(bool on) { return i_b_autoselection = on, 1; }

    virtual int pfc_size(int sizetype, int width, int height) { return anchored::resize(sizetype, width, height); }

    int resize(int sizetype, int width, int height) override { return pfc_size(sizetype, width, height); }
    int getfocus() override;
    int keydown(int key, int flags) override;

private:
    bool i_b_autoselection = true;
};
