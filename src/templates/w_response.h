#pragma once

#include "templates/w_master.h"
#include "uicustom/u_custom_cb.h"

// A dialog: its caller goes on when it has closed.
//
// Its constructor sets the buttons that Enter and Esc press; closing the dialog in any other way presses the Esc
// button. Only the buttons write an answer into usemessage. Its stringaction is cleared first, so that no "OK" of an
// earlier dialog is left there.
class w_response : public w_master
{
    Q_OBJECT
public:
    explicit w_response(WindowDesign design);

    int open() override;

protected:
    // A button that closes the dialog without an answer.
    struct closer : u_custom_cb {
        using u_custom_cb::u_custom_cb;
        int clicked() override { return closewindow(parentwindow()); }
    };

    int answer(const QString &verdict); // sets stringaction, "OK" or "CANCEL", and closes the dialog
};
