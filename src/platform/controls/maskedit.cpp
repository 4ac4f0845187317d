/*
 * Turns a line edit into an entry for dates, times or numbers, as its mask demands. setmask splits
 * a date mask into parts_, whose places the editing relies on, or else sets a validator for a
 * number. Characters typed or composed into a date go through write and put, which fill it part by
 * part, while pasting by key, mouse or menu ends in pastedate. value reads the entry back,
 * setvalue and tidy write it in mask form, and step changes the number or the part at the caret.
 */
#include "platform/controls/maskedit.h"

#include "platform/ui/input.h"
#include "platform/value/clock.h"
#include "platform/value/convert.h"
#include "platform/value/format.h"
#include "platform/value/plaintext.h"

#include <QApplication>
#include <QMenu>
#include <QRegularExpressionValidator>
#include <QStyle>
#include <QStyleOption>

using namespace Qt::StringLiterals;

namespace
{
const int arrowwidth = 16;

class Arrows : public QWidget
{
public:
    explicit Arrows(MaskEdit *edit) : QWidget(edit) { setCursor(Qt::ArrowCursor); }

private:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        QStyleOption option;
        option.initFrom(this);
        const QRect whole = rect();
        option.rect = whole.adjusted(0, 1, 0, -height() / 2);
        style()->drawPrimitive(QStyle::PE_IndicatorArrowUp, &option, &painter, this);
        option.rect = whole.adjusted(0, height() / 2, 0, -1);
        style()->drawPrimitive(QStyle::PE_IndicatorArrowDown, &option, &painter, this);
    }
    void mousePressEvent(QMouseEvent *event) override
    {
        auto *edit = static_cast<MaskEdit *>(parentWidget());
        // Comes first, as focusInEvent may move the caret and step takes the part from it.
        edit->setFocus(Qt::OtherFocusReason);
        if (!edit->isReadOnly())
            edit->step(event->position().y() < height() / 2.0 ? 1 : -1);
    }
};
}

MaskEdit::MaskEdit(QWidget *parent) : QLineEdit(parent) { }

void MaskEdit::setmask(const QString &mask)
{
    clear();
    mask_ = mask;
    parts_.clear();
    setInputMask({});
    setValidator(nullptr);
    readmoment();
    if (parts_.isEmpty())
        readnumber();
}

// The letters of a date mask become digits to type; everything else stays as it is.
void MaskEdit::readmoment()
{
    static const QString letters = "ymdhs";
    QString typed, form;
    int place = 0;
    for (int i = 0; i < mask_.size();) {
        const QChar letter = mask_[i].toLower();
        int end = i + 1;
        while (end < mask_.size() && mask_[end].toLower() == letter)
            ++end;
        if (!letters.contains(letter)) {
            form += mask_[i++];
            // The backslash makes the next character literal, as some letters have a meaning in
            // Qt's input masks.
            typed += '\\' + form.back();
            ++place;
            continue;
        }
        // d/m/yyyy becomes dd/mm/yyyy, with parts at 0, 3 and 6 of lengths 2, 2 and 4.
        const int length = qMax(2, end - i);
        // An m straight after the hours means minutes, as in hh:mm; elsewhere it is the month.
        const bool minute = letter == 'm' && !parts_.isEmpty() && parts_.last().kind == 'h';
        parts_.append({minute ? QChar('n') : letter, place, length});
        typed += QString(length, '0');
        form += QString(length, letter);
        place += length;
        i = end;
    }
    if (parts_.isEmpty())
        return;
    // The widened form replaces the mask, so that text formatted with it falls on the places in
    // parts_.
    mask_ = form;
    setInputMask(typed + ";_");
}

namespace
{
struct NumberValidator : QRegularExpressionValidator {
    using QRegularExpressionValidator::QRegularExpressionValidator;
    // Qt takes over changes to input: ¥1,234.50 becomes 1234.50 with the caret at the end and is
    // then checked against the mask's own pattern. 1,23 is not grouped in threes and stays for the
    // pattern to refuse.
    State validate(QString &input, int &position) const override
    {
        // An amount as copied from a list or a web page.
        static const QRegularExpression amount(u"^\\s*[¥￥]?\\s*(-?(?:\\d+|\\d{1,3}(?:,\\d{3})+)(?:\\.\\d*)?)\\s*$"_s);
        input = halfwidth(input);
        const QString plain = amount.match(input).captured(1).remove(u',');
        if (!plain.isEmpty() && plain != input) {
            input = plain;
            position = int(input.size());
        }
        return QRegularExpressionValidator::validate(input, position);
    }
};
}

void MaskEdit::readnumber()
{
    const qsizetype point = mask_.indexOf('.');
    const auto digits = [this](qsizetype from, qsizetype to) {
        return std::count_if(mask_.begin() + from, mask_.begin() + to, [](QChar c) { return c == '0' || c == '#'; });
    };
    const qsizetype whole = digits(0, point < 0 ? mask_.size() : point);
    const qsizetype places = point < 0 ? 0 : digits(point, mask_.size());
    if (whole + places == 0)
        return;
    // #,##0.00 has four places before the point and two after it, which gives
    // -?\d{0,4}(\.\d{0,2})?. A mask such as .00 still allows one digit in front.
    const QString fraction = places ? QString("(\\.\\d{0,%1})?").arg(places) : QString();
    setValidator(new NumberValidator(
        QRegularExpression(QString("-?\\d{0,%1}").arg(qMax<qsizetype>(1, whole)) + fraction), this));
}

Value MaskEdit::value() const
{
    if (!parts_.isEmpty())
        return moment();
    const QString typed = text().trimmed();
    return typed.isEmpty() ? Value() : string(typed, mask_);
}

Value MaskEdit::moment() const
{
    QHash<QChar, int> numbers;
    // displayText keeps the blanks, so the parts stay at their places; text() leaves them out.
    const auto digitsof = [this](const Part &part) { return displayText().mid(part.begin, part.length).remove('_'); };
    for (const Part &part : parts_) {
        const QString digits = digitsof(part);
        // In yyyy/mm/dd, 12/5 leaves 12 in the year, 5 in the month and no day, and plainentry
        // gets 12-5. With a day typed as well, the short year makes the entry null.
        if (part.kind == 'y' && digits.size() < part.length) // 12/5 does not mean the year 2012
            return parts_.size() == 3 && digitsof(parts_[2]).isEmpty()
                ? todate(plainentry(digits + '-' + digitsof(parts_[1]), {ColType::Date}))
                : Value();
        if (digits.isEmpty())
            return {};
        int number = digits.toInt();
        if (part.kind == 'y' && number < 100)
            number += 2000;
        if (part.kind == 'y' && (number < 1900 || number >= 2600)) // 1203 and 261203 mean 3 December, not a year
            return {};
        numbers[part.kind] = number;
    }
    // Parts that the mask lacks count as 1 here: yyyy/mm gives the first of the month.
    const QDate date(numbers['y'], numbers.value('m', 1), numbers.value('d', 1));
    const QTime time(numbers.value('h'), numbers.value('n'), numbers.value('s'));
    if (!numbers.contains('h'))
        return date;
    return numbers.contains('d') ? Value(QDateTime(date, time)) : Value(time);
}

void MaskEdit::setvalue(const Value &value) { setText(string(value, mask_).text()); }

void MaskEdit::tidy()
{
    const Value typed = value();
    const QString form = string(typed, mask_).text();
    if (!parts_.isEmpty() && typed.isnull())
        setCursorPosition(0); // not a date: the next digits start with the year again
    else if (form != text())
        setText(form);
}

const MaskEdit::Part &MaskEdit::partat(int place) const
{
    // In yyyy/mm/dd, places 0 to 4 belong to the year, 5 to 7 to the month and later ones to the
    // day. parts_ must not be empty.
    for (const Part &part : parts_)
        if (place <= part.begin + part.length)
            return part;
    return parts_.last();
}

void MaskEdit::step(int by)
{
    const Value old = value();
    if (parts_.isEmpty()) {
        setvalue(old.number() + by);
        selectAll();
    } else {
        // Taken before setvalue moves the caret. An empty or unreadable date then becomes the
        // present moment, without a step.
        const Part part = partat(cursorPosition());
        QDateTime moment = old.isnull() ? now() : old.datetime();
        if (!old.isnull())
            moment = part.kind == 'y' ? moment.addYears(by)
                : part.kind == 'm'    ? moment.addMonths(by)
                : part.kind == 'd'    ? moment.addDays(by)
                                      : moment.addSecs(by *
                                                       (part.kind == 'h'       ? 3600
                                                            : part.kind == 'n' ? 60
                                                                               : 1));
        setvalue(moment);
        // This leaves the caret at the end of the part, so the next step changes the same one.
        setSelection(part.begin, part.length);
    }
    emit stepped();
}

void MaskEdit::setspin(bool on)
{
    if (on == spin())
        return;
    delete arrows_;
    arrows_ = on ? new Arrows(this) : nullptr;
    setTextMargins(0, 0, on ? arrowwidth : 0, 0);
    placearrows();
}

void MaskEdit::placearrows()
{
    if (!arrows_)
        return;
    arrows_->setGeometry(width() - arrowwidth - 2, 1, arrowwidth, height() - 2);
    // A child created after its parent was shown stays hidden otherwise.
    arrows_->show();
}

void MaskEdit::resizeEvent(QResizeEvent *event)
{
    QLineEdit::resizeEvent(event);
    placearrows();
}

void MaskEdit::focusInEvent(QFocusEvent *event)
{
    QLineEdit::focusInEvent(event);
    // Nothing can be typed after the last digit of a date.
    if (!parts_.isEmpty() && !hasSelectedText() && cursorPosition() >= parts_.last().begin + parts_.last().length)
        setCursorPosition(0);
}

void MaskEdit::mousePressEvent(QMouseEvent *event)
{
    pressedat_ = event->position().toPoint();
    QLineEdit::mousePressEvent(event);
}

// A click selects a number or a part of a date, and the next digits replace it: 1 typed over 28 gives 1, not 18.
void MaskEdit::mouseReleaseEvent(QMouseEvent *event)
{
    // Before the base class, which would paste the digits one after the other.
    if (takesdate() && event->button() == Qt::MiddleButton)
        return pastedate(QClipboard::Selection);
    QLineEdit::mouseReleaseEvent(event);
    if (mask_.isEmpty() || event->button() != Qt::LeftButton || !isclick(pressedat_, event->position().toPoint()))
        return;
    if (parts_.isEmpty())
        return selectAll();
    const Part &part = partat(cursorPositionAt(pressedat_));
    setSelection(part.begin, part.length);
}

// The first digit of a part replaces all of it, and any other character ends it: 2026-1-15 must not become 2026-11-5.
// Returns false for a digit after the last place.
bool MaskEdit::put(QChar written)
{
    const int place = hasSelectedText() ? selectionStart() : cursorPosition();
    // One further on, so that the place before a separator counts to the next part: at 4 in
    // yyyy/mm/dd, the month is meant.
    const Part &part = partat(place + 1);
    const int end = part.begin + part.length;
    if (written.isDigit()) {
        if (!hasSelectedText() && place <= part.begin)
            setSelection(part.begin, part.length);
        insert(written);
        return place < end;
    }
    if (place > part.begin && place < end) {
        // 12- typed into the year clears everything after 12 and moves on; 31 then lands in the
        // month, and moment reads 12-31.
        const Part &last = part.kind == 'y' ? parts_.last() : part; // 12-31 replaces a whole date
        setSelection(place, last.begin + last.length - place);
        del();
        // After 2026-1 in yyyy/mm/dd, the next - puts the caret at 7, so that 15 goes to the day.
        setCursorPosition(end);
    }
    return true;
}

void MaskEdit::write(const QString &text)
{
    emptied_ = 0;
    for (const QChar c : halfwidth(text)) {
        if (hasSelectedText() || cursorPosition() == 0)
            written_.clear();
        written_ += c;
        // With the day selected, 2026 fills it with 20, and the next 2 finds no place; 202 is then
        // written again from the year on, and 6 follows.
        if (put(c))
            continue;
        selectAll(); // it is a whole date, though a click had selected only the month or the day
        for (const QChar each : std::as_const(written_))
            put(each);
    }
}

// Pastes a whole date or nothing. By default Qt writes the digits of 2026-1-15 one after the other.
void MaskEdit::pastedate(QClipboard::Mode from)
{
    const Value date = todate(plainentry(QApplication::clipboard()->text(from), {ColType::Date}));
    if (date.isnull())
        return;
    selectAll();
    // insert, unlike setText, emits textEdited, so a paste counts as a change by the user.
    insert(string(date, mask_).text());
}

void MaskEdit::keyPressEvent(QKeyEvent *event)
{
    const QString typed = event->text();
    if (takesdate() && event->matches(QKeySequence::Paste))
        return pastedate(QClipboard::Clipboard);
    if (takesdate() && !typed.isEmpty() && typed[0].isPrint() && !(event->modifiers() & Qt::ControlModifier))
        return write(typed);
    written_.clear();
    const bool vertical = event->key() == Qt::Key_Up || event->key() == Qt::Key_Down;
    if (spin() && vertical && !isReadOnly())
        return step(event->key() == Qt::Key_Up ? 1 : -1);
    // One Backspace deletes the whole selected day. Further ones, one for each digit, must not reach the month.
    const bool back = takesdate() && event->key() == Qt::Key_Backspace;
    if (back && !hasSelectedText() && emptied_ > 0) {
        --emptied_;
        return;
    }
    // With 28 selected this gives 1, and the second Backspace is swallowed. Without a selection it
    // gives -1, and the next Backspace deletes as usual.
    emptied_ = back ? selectionLength() - 1 : 0;
    QLineEdit::keyPressEvent(event);
}

void MaskEdit::inputMethodEvent(QInputMethodEvent *event)
{
    const QString written = takesdate() ? event->commitString() : QString();
    // Taken out of the event, so the base class ends the composition without inserting the text a
    // second time.
    if (!written.isEmpty())
        event->setCommitString({});
    QLineEdit::inputMethodEvent(event);
    write(written);
}

void MaskEdit::contextMenuEvent(QContextMenuEvent *event)
{
    QMenu *menu = createStandardContextMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    for (QAction *action : menu->actions())
        if (takesdate() && action->text().startsWith(QLineEdit::tr("&Paste"))) {
            // Removes Qt's own paste, which would run along with pastedate.
            action->disconnect(this);
            connect(action, &QAction::triggered, this, [this] { pastedate(QClipboard::Clipboard); });
        }
    menu->popup(event->globalPos());
}
