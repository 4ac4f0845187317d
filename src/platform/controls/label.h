#pragma once

#include "platform/ui/control.h"

class QLabel;

// What one looks at and may click: a text, an address, a picture.

// A design of one line never breaks its text or cuts it off; a higher one breaks it.
class StaticText : public Control
{
    Q_OBJECT
public:
    explicit StaticText(ControlOwner *owner, const Design &design = {});

    void settext(const QString &text) override;
    int alignment() const { return alignment_; }
    void setalignment(int alignment); // 0 left, 1 right, 2 centre
    void setborder(int border) override;

    virtual int clicked() { return 0; }

protected:
    void fontchanged() override;
    void colourchanged() override;

private:
    QLabel *label() const;
    void fit();

    int alignment_ = 0;
    bool fitslater_ = false;
};

// Opens its address, by default what its text says.
class Hyperlink : public StaticText
{
    Q_OBJECT
public:
    explicit Hyperlink(ControlOwner *owner, const Design &design = {});

    QString url() const { return url_; }
    void seturl(const QString &url) { url_ = url; }

    int clicked() override;

protected:
    void fontchanged() override;

private:
    QString url_;
};

// Shown from its top left corner in its own size, cut off where the control ends.
class Picture : public Control
{
    Q_OBJECT
public:
    explicit Picture(ControlOwner *owner, const Design &design = {});

    QString picturename() const { return picturename_; }
    void setpicturename(const QString &name);
    int setpicture(const QByteArray &bytes); // see picturebytes; -1 when they are none
    void setborder(int border) override;

    virtual int clicked() { return 0; }

private:
    QString picturename_;
};
