#pragma once

#include "services/globals.h"

#include "platform/ui/application.h"

class Grid;

// What windows hand to one another, in the global usemessage.
//
// The opener writes the fields that a dialog reads, opens it, and looks at the
// verdict: stringaction, or stringparm for dialogs that say so, is "OK" or "CANCEL".
// A dialog clears stringaction as it opens. Whoever waits for another field clears that first.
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
