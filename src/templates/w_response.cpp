/*
 * Gives every dialog its window type and handles its answer text.
 */
#include "templates/w_response.h"

#include "uibase/data/n_custom_message.h"

static WindowDesign modal(WindowDesign design)
{
    design.windowtype = WindowType::Response;
    design.resizable = false;
    return design;
}

w_response::w_response(WindowDesign design) : w_master(modal(std::move(design))) { }

int w_response::open()
{
    // Only the answer is cleared; the other fields of usemessage may carry the dialog's starting
    // values.
    usemessage.stringaction.clear();
    return w_master::open();
}

int w_response::answer(const QString &verdict)
{
    usemessage.stringaction = verdict;
    return closewindow(this);
}
