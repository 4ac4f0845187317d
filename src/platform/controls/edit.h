#pragma once

#include "platform/ui/control.h"
#include "platform/value/value.h"

class MaskEdit;
class QLineEdit;
class QPlainTextEdit;

// One line of text.
class SingleLineEdit : public Control
{
    Q_OBJECT
public:
    explicit SingleLineEdit(ControlOwner *owner, const Design &design = {});

    QString text() const override;
    void settext(const QString &text) override; // raises no event
    int selecttext(int start, int length);      // returns the number of characters selected
    bool password() const;
    void setpassword(bool on);
    int limit() const; // characters, 0 = any number
    void setlimit(int characters);
    bool autohscroll() const { return autohscroll_; }
    // Without it, typing beyond the visible width is refused. Passwords always scroll.
    void setautohscroll(bool on) { autohscroll_ = on; }
    bool readonly() const;
    void setreadonly(bool on);
    void setborder(int border) override;
    void setrightmargin(int pixels); // kept free of text

    virtual int editchanged() { return 0; } // after each change by the user
    virtual int modified() { return 0; }    // the user has changed the text and left the edit or pressed Enter

protected:
    SingleLineEdit(ControlOwner *owner, const Design &design, QLineEdit *edit);

    void edited();        // by the user
    virtual void leave(); // the edit is left, or Enter pressed in it
    bool isentry() const override { return true; }

private:
    QLineEdit *edit() const;
    bool fits() const;

    QString accepted_; // the last text that the width allowed
    bool autohscroll_ = true, changed_ = false;
};

// A number or a date, typed in the form of its mask, see maskedit.h.
class EditMask : public SingleLineEdit
{
    Q_OBJECT
public:
    explicit EditMask(ControlOwner *owner, const Design &design = {});

    QString mask() const;
    void setmask(const QString &mask);
    bool spin() const;
    void setspin(bool on);

    QString text() const override;              // in mask form, "" when blank
    void settext(const QString &text) override; // a number or date in any form
    QDate date() const;                         // invalid when blank or not a date
    Decimal number() const;                     // 0 when blank

protected:
    void leave() override;

private:
    MaskEdit *edit() const;
};

class MultiLineEdit : public Control
{
    Q_OBJECT
public:
    explicit MultiLineEdit(ControlOwner *owner, const Design &design = {});

    QString text() const override;
    void settext(const QString &text) override;
    int linecount() const; // as typed; a wrapped line counts once
    int scrolltoend();
    void setreadonly(bool on);

protected:
    bool isentry() const override { return true; }

private:
    QPlainTextEdit *edit() const;
};
