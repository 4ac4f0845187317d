/*
 * Wraps one QTextEdit whose document can be read and replaced either as plain text or as HTML.
 */
#include "platform/controls/richtextedit.h"

#include "platform/controls/pasteguard.h"

#include <QTextEdit>

RichTextEdit::RichTextEdit(ControlOwner *owner, const Design &design) :
    Control(owner, design, new PasteGuard<QTextEdit>, 1111, 784)
{
    // The Tab key moves on to the next control instead of being typed into the text.
    edit()->setTabChangesFocus(true);
    edit()->setReadOnly(design.readonly);
    settext(design.text);
}

QTextEdit *RichTextEdit::edit() const { return static_cast<QTextEdit *>(widget()); }

QString RichTextEdit::text() const { return edit()->toPlainText(); }

void RichTextEdit::settext(const QString &text) { edit()->setPlainText(text); }

QString RichTextEdit::richtext() const { return edit()->toHtml(); }

void RichTextEdit::setrichtext(const QString &html) { edit()->setHtml(html); }
