#pragma once

#include "templates/w_master.h"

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
    int answer(const QString &verdict); // into stringaction, "OK" or "CANCEL", and closes
};
