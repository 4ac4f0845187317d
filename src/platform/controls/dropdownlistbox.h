#pragma once

#include "platform/ui/control.h"

class QComboBox;

// A line with a list below it. The entries stay in the order of their adding and
// count from 1. The design's height is that of the line with its open list.
class DropDownListBox : public Control
{
    Q_OBJECT
public:
    explicit DropDownListBox(ControlOwner *owner, const Design &design = {});

    QString text() const override; // of the entry shown
    void settext(const QString &text) override;
    QString text(int entry) const;
    int totalitems() const;
    int additem(const QString &text); // its number
    int reset();                      // no entries, no text
    int selectitem(int entry);        // raises nothing; 0 shows none; -1 when there is no such entry

    // For every choice by the user, also of the entry that is shown already.
    virtual int selectionchanged(int /*entry*/) { return 0; }
    virtual int dropdown() { return 0; } // the user opens the list

    // By which an entry is found as well, while one types.
    virtual QString initials(const QString & /*entry*/) const { return {}; }

protected:
    int shownheight() const override { return 84; }
    bool isentry() const override { return true; }

private:
    QComboBox *box() const;
};
