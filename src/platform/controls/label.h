#pragma once

#include "platform/ui/control.h"

class QLabel;

// Controls that show a text, a link or a picture and can be clicked.

// A control one line high never wraps its text or cuts it off; a higher one wraps it.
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

// Opens its address, by default its text.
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
    int setpicture(const QByteArray &bytes); // see picturebytes; returns -1 if they are not a picture
    void setborder(int border) override;

    virtual int clicked() { return 0; }

private:
    QString picturename_;
};
