#pragma once

#include "uicustom/u_custom_elipsis_btn.h"
#include "uicustom/u_custom_sle.h"

// A line of text with a small button at its right end, before which the text stops.
class u_custom_sle_elipsis : public u_custom_sle
{
    Q_OBJECT
public:
    explicit u_custom_sle_elipsis(ControlOwner *owner, const Design &design = {});

    QPointer<u_custom_elipsis_btn> uo_elipsis_btn; // from the constructor event to the destructor

    void of_set_elipsis(); // places the button; called after each resize

    virtual int pfc_elipsis_click() { return 0; }
    virtual int pfc_enable(bool /*enable*/) { return 0; }
    virtual int pfc_bnclicked() { return 0; } // for descendants to raise from a button of their own

    void setenabled(bool enabled) override;
    int constructor() override;
    int destructor() override;
    int pfc_size(int sizetype, int width, int height) override;
    int other(int wparam, int lparam) override;
};
