#pragma once

#include "platform/ui/control.h"

class QAbstractButton;

// Pressed by a click, by Enter and by the space bar.
class CommandButton : public Control
{
    Q_OBJECT
public:
    explicit CommandButton(ControlOwner *owner, const Design &design = {});

    void settext(const QString &text) override;

    virtual int clicked() { return 0; }
};

// What check boxes and radio buttons have in common: a mark beside a caption.
class TickButton : public Control
{
    Q_OBJECT
public:
    void settext(const QString &text) override;
    bool checked() const;
    void setchecked(bool on); // raises no event
    bool lefttext() const;    // the caption is left of the mark
    void setlefttext(bool left);

    virtual int clicked() { return 0; } // checked() has changed already

protected:
    TickButton(ControlOwner *owner, const Design &design, QAbstractButton *button);

    QAbstractButton *button() const;
};

class CheckBox : public TickButton
{
    Q_OBJECT
public:
    explicit CheckBox(ControlOwner *owner, const Design &design = {});
};

// Only one of those in the same group box is on at a time.
class RadioButton : public TickButton
{
    Q_OBJECT
public:
    explicit RadioButton(ControlOwner *owner, const Design &design = {});

private:
    const Control *box() const; // the innermost group box around it
};
