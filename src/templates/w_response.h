#pragma once

#include "templates/w_master.h"
#include "uicustom/u_custom_cb.h"

// A dialog: its opener goes on when it has closed.
//
// Its constructor names the buttons that Enter and Esc press; the close box and every
// other way out press the latter. Only the buttons write an answer into usemessage,
// whose stringaction is empty before: an earlier dialog's "OK" does not count.
class w_response : public w_master
{
    Q_OBJECT
public:
    explicit w_response(WindowDesign design);

    int open() override;

protected:
    // A button that closes the dialog and answers nothing.
    struct closer : u_custom_cb {
        using u_custom_cb::u_custom_cb;
        int clicked() override { return closewindow(parentwindow()); }
    };

    int answer(const QString &verdict); // into stringaction, "OK" or "CANCEL", and closes
};
