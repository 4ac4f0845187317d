/*
 * Connects three text controls to the Qt widgets they own and turns the user's typing into events.
 * Typing reaches edited, which refuses text too wide for the edit or records it in accepted_ and
 * raises editchanged. Enter or leaving the edit reaches leave, which raises modified if something
 * was recorded since the last time. EditMask shares this path but keeps its content in a MaskEdit
 * as a value, so its mask has to be set before its text.
 */
#include "platform/controls/edit.h"

#include "platform/controls/maskedit.h"
#include "platform/controls/pasteguard.h"
#include "platform/ui/theme.h"
#include "platform/value/format.h"
#include "platform/value/plaintext.h"

#include <QPlainTextEdit>
#include <QStyle>
#include <QStyleOptionFrame>

SingleLineEdit::SingleLineEdit(ControlOwner *owner, const Design &design) : SingleLineEdit(owner, design, new QLineEdit)
{
    setpassword(design.password);
    settext(design.text);
}

// Sets no text, as a virtual call made here would not reach EditMask::settext; each class sets its
// own once its widget is ready.
SingleLineEdit::SingleLineEdit(ControlOwner *owner, const Design &design, QLineEdit *line) :
    Control(owner, design, line, 498, 76), autohscroll_(design.autohscroll)
{
    setleast(0, theme::lineheight);
    if (design.border != Design::OfClass)
        setborder(design.border);
    setlimit(design.limit);
    setreadonly(design.readonly);
    line->setAlignment(design.alignment == 1       ? Qt::AlignRight
                           : design.alignment == 2 ? Qt::AlignHCenter
                                                   : Qt::AlignLeft);
    // textEdited comes from the user's changes and not from setText, which is why settext raises
    // no event.
    connect(line, &QLineEdit::textEdited, this, &SingleLineEdit::edited);
    connect(line, &QLineEdit::editingFinished, this, [this] { leave(); });
}

QLineEdit *SingleLineEdit::edit() const { return static_cast<QLineEdit *>(widget()); }

QString SingleLineEdit::text() const { return password() ? edit()->text() : withoutunseen(edit()->text()); }

void SingleLineEdit::settext(const QString &text)
{
    edit()->setText(text);
    accepted_ = text;
}

// start counts from 1. The result is what was really selected: in "abcde", start 4 and length 5
// select "de" and return 2.
int SingleLineEdit::selecttext(int start, int length)
{
    edit()->setSelection(start - 1, length);
    return int(edit()->selectedText().size());
}

bool SingleLineEdit::password() const { return edit()->echoMode() == QLineEdit::Password; }

void SingleLineEdit::setpassword(bool on) { edit()->setEchoMode(on ? QLineEdit::Password : QLineEdit::Normal); }

// 32767 is Qt's default length and stands for no limit here, so setlimit(0) reads back as 0.
int SingleLineEdit::limit() const { return edit()->maxLength() == 32767 ? 0 : edit()->maxLength(); }

void SingleLineEdit::setlimit(int characters) { edit()->setMaxLength(characters > 0 ? characters : 32767); }

bool SingleLineEdit::readonly() const { return edit()->isReadOnly(); }

void SingleLineEdit::setreadonly(bool on) { edit()->setReadOnly(on); }

void SingleLineEdit::setborder(int border)
{
    Control::setborder(border);
    edit()->setFrame(border > 0);
}

void SingleLineEdit::setrightmargin(int pixels) { edit()->setTextMargins(0, 0, pixels, 0); }

bool SingleLineEdit::fits() const
{
    QStyleOptionFrame option;
    option.initFrom(edit());
    option.lineWidth = edit()->hasFrame() ? 1 : 0;
    // With contents 100 pixels wide and a right margin of 16, text up to 80 pixels fits.
    const int width = edit()->style()->subElementRect(QStyle::SE_LineEditContents, &option, edit()).width() -
        edit()->textMargins().right();
    return edit()->fontMetrics().horizontalAdvance(edit()->text()) <= width - 4; // Qt's own margins left and right
}

void SingleLineEdit::edited()
{
    if (edit()->text().contains('\n')) // pasted with the text
        edit()->setText(edit()->text().trimmed().replace('\n', ' '));
    const QString typed = edit()->text();
    // Only longer text is refused, so text that settext made too wide can still be shortened.
    if (!autohscroll_ && !password() && typed.size() > accepted_.size() && !fits()) {
        // setText moves the caret to the end, so its old place is worked out first: an x typed in
        // the middle of abcd puts it at 3, and one character of growth leads back to 2.
        const int caret = edit()->cursorPosition() - int(typed.size() - accepted_.size());
        edit()->setText(accepted_);
        edit()->setCursorPosition(caret);
        return;
    }
    accepted_ = typed;
    changed_ = true;
    raise([this] { return editchanged(); });
}

void SingleLineEdit::leave()
{
    // Enter and then leaving the edit both end up here; clearing the flag first lets one change
    // raise modified once.
    if (!std::exchange(changed_, false))
        return;
    raise([this] { return modified(); });
}

EditMask::EditMask(ControlOwner *owner, const Design &design) : SingleLineEdit(owner, design, new MaskEdit)
{
    setmask(design.mask);
    setspin(design.spin);
    settext(design.text);
    // step writes with setText, which emits no textEdited; without this connection, the arrows
    // would change the value unnoticed.
    connect(edit(), &MaskEdit::stepped, this, &EditMask::edited);
}

MaskEdit *EditMask::edit() const { return static_cast<MaskEdit *>(widget()); }

QString EditMask::mask() const { return edit()->mask(); }

void EditMask::setmask(const QString &mask) { edit()->setmask(mask); }

bool EditMask::spin() const { return edit()->spin(); }

void EditMask::setspin(bool on) { edit()->setspin(on); }

QString EditMask::text() const { return string(edit()->value(), mask()).text(); }

void EditMask::settext(const QString &text) { edit()->setvalue(text); }

QDate EditMask::date() const { return edit()->value().date(); }

Decimal EditMask::number() const { return edit()->value().number(); }

void EditMask::leave()
{
    // Before the event, so that modified finds the entry in mask form.
    edit()->tidy();
    SingleLineEdit::leave();
}

MultiLineEdit::MultiLineEdit(ControlOwner *owner, const Design &design) :
    Control(owner, design, new PasteGuard<QPlainTextEdit>, 1239, 872)
{
    edit()->setTabChangesFocus(true);
    edit()->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    edit()->setLineWrapMode(design.hscrollbar ? QPlainTextEdit::NoWrap : QPlainTextEdit::WidgetWidth);
    setreadonly(design.readonly);
    settext(design.text);
}

QPlainTextEdit *MultiLineEdit::edit() const { return static_cast<QPlainTextEdit *>(widget()); }

QString MultiLineEdit::text() const { return withoutunseen(edit()->toPlainText()); }

void MultiLineEdit::settext(const QString &text) { edit()->setPlainText(text); }

int MultiLineEdit::linecount() const { return edit()->blockCount(); }

int MultiLineEdit::scrolltoend()
{
    edit()->moveCursor(QTextCursor::End);
    edit()->ensureCursorVisible();
    return 1;
}

void MultiLineEdit::setreadonly(bool on) { edit()->setReadOnly(on); }
