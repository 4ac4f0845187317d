#pragma once

#include "services/globals.h"

#include "platform/ui/application.h"

class Grid;

// The values that windows pass to one another, in the global usemessage.
//
// The opener sets the fields that a dialog reads, opens it, and checks the result: stringaction, or stringparm for
// dialogs that say so, is "OK" or "CANCEL". A dialog clears stringaction as it opens; if the result is in another
// field, the opener clears that one first.
class n_custom_message : public Message
{
public:
    QDate dateparm, dateparmex;
    QString stringparmex;
    qint64 longparmex = 0;
    Decimal doubleparmex;
    QString stringaction;
    qint64 longprivilege = 0;
    Grid *dwparam = nullptr;
};
