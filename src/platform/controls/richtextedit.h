#pragma once

#include "platform/ui/control.h"

class QTextEdit;

// Lines of text with fonts and colours, which pasted text keeps.
class RichTextEdit : public Control
{
    Q_OBJECT
public:
    explicit RichTextEdit(ControlOwner *owner, const Design &design = {});

    QString text() const override; // without fonts and colours
    void settext(const QString &text) override;
    QString richtext() const; // as HTML
    void setrichtext(const QString &html);

protected:
    bool isentry() const override { return true; }

private:
    QTextEdit *edit() const;
};
