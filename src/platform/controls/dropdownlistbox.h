#pragma once

#include "platform/ui/control.h"

class QComboBox;

// A drop-down list. Entries keep the order in which they were added and are numbered from 1. The design's height
// includes the open list.
class DropDownListBox : public Control
{
    Q_OBJECT
public:
    explicit DropDownListBox(ControlOwner *owner, const Design &design = {});

    QString text() const override; // of the entry shown
    void settext(const QString &text) override;
    QString text(int entry) const;
    int totalitems() const;
    int additem(const QString &text); // returns its number
    int reset();                      // removes the entries and the text
    int selectitem(int entry);        // raises no event; 0 shows none; returns -1 if there is no such entry

    // Raised by every choice of the user, even of the entry that is already shown.
    virtual int selectionchanged(int /*entry*/) { return 0; }
    virtual int dropdown() { return 0; } // the user opens the list

    // Typing these finds the entry, too.
    virtual QString initials(const QString & /*entry*/) const { return {}; }

protected:
    int shownheight() const override { return 84; }
    bool isentry() const override { return true; }

private:
    QComboBox *box() const;
};
