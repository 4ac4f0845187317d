#include "platform/gridview/celleditor.h"

#include "platform/gridview/gridarea.h"
#include "platform/ui/application.h"
#include "platform/ui/colour.h"
#include "platform/value/convert.h"
#include "platform/value/plaintext.h"

#include <QInputMethod>
#include <QPainter>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

// Whether the user types entries of a list there, whatever the column stores.
static bool islisted(const GridObject &column)
{
    const QString &style = column.text(Prop::EditStyle);
    return style == "dddw"_L1 || (style == "ddlb"_L1 && !column.is(Prop::DdlbAllowEdit));
}

CellEditor::CellEditor(Grid &grid, GridArea &area) : MaskEdit(area.viewport()), grid_(grid), area_(area)
{
    setFrame(false);
    setAutoFillBackground(true);
    setBackgroundRole(QPalette::Base);
    setContextMenuPolicy(Qt::NoContextMenu);
    setFocusPolicy(Qt::ClickFocus);
    hideaway();
    connect(this, &QLineEdit::textEdited, this, &CellEditor::edited);
    connect(this, &MaskEdit::stepped, this, [this] {
        const QString stored = totext(value());
        callevent([&] { return grid_.pickvalue(stored); });
    });
}

void CellEditor::show(const GridSheet::Place &place, const GridSheet &sheet, const QRect &cell)
{
    const qint64 record = grid_.getrowidfromrow(grid_.getrow());
    const bool another = record != record_ || place.object->id != column_;
    record_ = record;
    column_ = place.object->id;
    dress(place);
    unit_ = grid_.unitof(*place.object, grid_.getrow());
    if (another) {
        known_.clear();
        composed_.clear();
        setText({});
    }
    refresh();
    setFont(sheet.font(place));
    stand(place, sheet, cell);
    if (another)
        selectAll();
}

// Never hidden, since menu bars and windows return the focus to the widget that had it.
void CellEditor::hideaway() { move(-10000, y()); }

void CellEditor::leave()
{
    record_ = 0;
    hideaway();
}

void CellEditor::refresh()
{
    const QString text = grid_.gettext();
    if (!record_ || column_ != grid_.getcolumn() || text == known_)
        return;
    known_ = text;
    if (mask().isEmpty())
        setText(text);
    else
        setvalue(text);
    if (!grid_.istyped())
        selectAll(); // stored, picked or given up: the next character replaces it
}

// After a save in the middle of a line the user types a new quantity, not one more digit.
void CellEditor::stored()
{
    if (record_ && !grid_.ispending() && grid_.definition().column(column_).coltype.isnumeric())
        selectAll();
}

// Applies the style of the column.
void CellEditor::dress(const GridSheet::Place &place)
{
    const GridObject &column = *place.object;
    const QString mask = column.text(Prop::EditStyle) == "editmask"_L1 ? column.text(Prop::EditMaskMask) : QString();
    if (mask != askedmask_) {
        setmask(askedmask_ = mask);
        known_.clear();
    }
    setspin(column.is(Prop::EditMaskSpin));
    const QColor ink = textcolour(grid_.property(column, Prop::Color, grid_.getrow()).whole());
    if (palette().color(QPalette::Text) != ink) {
        QPalette colours = palette();
        colours.setColor(QPalette::Text, ink);
        setPalette(colours);
    }
    setReadOnly(!grid_.iseditable(grid_.getrow(), column.id));
    setEchoMode(column.is(Prop::EditPassword) ? Password : Normal);
    setAlignment(place.alignment == 1 ? Qt::AlignRight : place.alignment == 2 ? Qt::AlignHCenter : Qt::AlignLeft);
    // So that input methods start with digits where only digits fit.
    setInputMethodHints(islisted(column)                 ? Qt::ImhNone
                            : column.coltype.isnumeric() ? Qt::ImhFormattedNumbersOnly
                            : column.coltype.ismoment()  ? Qt::ImhDate
                                                         : Qt::ImhNone);
}

// Margins put the text where GridSheet paints it: a line edit adds two pixels left and right, and two more after
// right-aligned text.
void CellEditor::stand(const GridSheet::Place &place, const GridSheet &sheet, const QRect &cell)
{
    const int frame = place.boxed ? 2 : 1; // drawn by the grid; around the fields of a form it has round corners
    const int behind = place.hasarrow && !isReadOnly() ? GridSheet::arrowwidth : frame; // as GridSheet paints it
    const QRect text = sheet.textrect(place).adjusted(0, 0, -fontMetrics().horizontalAdvance(unit_), 0);
    const int gap = GridSheet::paddingof(text, fontMetrics().horizontalAdvance(this->text()));
    const int cut = behind - (place.rect.right() - text.right()); // pixels of the text's place beyond the editor
    const QMargins margins = place.alignment == 1 ? QMargins(0, 0, gap - cut - 4, 0)
        : place.alignment == 2                    ? QMargins(-2, 0, -2, 0)
                                                  : QMargins(gap - frame - 2, 0, -2, 0);
    if (margins != textMargins())
        setTextMargins(margins);
    setGeometry(cell.adjusted(frame, frame, -behind, -frame));
}

void CellEditor::paintEvent(QPaintEvent *event)
{
    MaskEdit::paintEvent(event);
    if (!unit_.isEmpty())
        QPainter(this).drawText(width() - textMargins().right() - 4,
                                (height() - fontMetrics().height() + 1) / 2 + fontMetrics().ascent(), unit_);
}

void CellEditor::edited()
{
    QString text = typed();
    if (!composed_.isEmpty() || text == known_)
        return;
    known_ = text = withoutunseen(text);
    callevent([&] { return grid_.edittext(text), 0; });
    area_.changed(); // updates an open list
}

// Text being composed is not an edit yet, though Qt deletes the selected text at once.
void CellEditor::inputMethodEvent(QInputMethodEvent *event)
{
    if (composed_.isEmpty() && !(event->preeditString() + event->commitString()).isEmpty())
        grid_.returntotyped(); // its keys do not reach the grid
    composed_ = event->preeditString();
    if (!composed_.isEmpty())
        area_.showcurrent();
    MaskEdit::inputMethodEvent(event);
    edited();
}

// A closed grid reacts to the first letter, not to the word composed from it.
QVariant CellEditor::inputMethodQuery(Qt::InputMethodQuery query) const
{
    return query == Qt::ImEnabled && grid_.closed() ? false : MaskEdit::inputMethodQuery(query);
}

// The ibus plug-in writes the text on a commit, the fcitx plug-in only on a reset, and others never do. A plug-in that
// has written it must not be asked again.
void CellEditor::finishcomposing()
{
    QInputMethod &method = *QGuiApplication::inputMethod();
    if (!composed_.isEmpty())
        method.commit();
    if (!composed_.isEmpty())
        method.reset();
    if (composed_.isEmpty())
        return;
    QInputMethodEvent event;
    event.setCommitString(composed_);
    QCoreApplication::sendEvent(this, &event);
}

// After a click, typing replaces a number, a date without a mask, an entry of a list, and a code such as 010001 or
// KH-001. To correct one digit, the user drags over it or moves there with the keys.
void CellEditor::clicked()
{
    grid_.forgettyped();
    static const QRegularExpression code(u"^[A-Za-z\\d._/-]*\\d$"_s, QRegularExpression::UseUnicodePropertiesOption);
    const GridObject &column = grid_.definition().column(column_);
    if (column.coltype.isnumeric() || islisted(column) ||
        (mask().isEmpty() && (column.coltype.ismoment() || text().contains(code))))
        selectAll();
}

// Returns the text as the user has typed it. Pasted lines become one.
QString CellEditor::typed()
{
    static const QRegularExpression breaks("[\\r\\n\\t]"), digits("\\d");
    if (text().contains(breaks))
        setText(text().simplified());
    const bool isblankdate = !inputMask().isEmpty() && !text().contains(digits);
    return isblankdate ? QString() : text();
}

bool CellEditor::event(QEvent *event)
{
    if (event->type() == QEvent::FocusAboutToChange)
        finishcomposing();
    if (event->type() == QEvent::KeyPress) {
        auto *key = static_cast<QKeyEvent *>(event);
        if (key->key() == Qt::Key_F2 && !key->modifiers() && isshown()) {
            end(false); // as in spreadsheets: to correct the text, not to replace it
            return true;
        }
        // Users wake a dark screen with the space bar, which must not replace a selected number. Elsewhere in a number
        // a space is typed and the text then refused: a label such as 12 345 is not a quantity.
        const bool wakes =
            key->key() == Qt::Key_Space && hasSelectedText() && inputMethodHints() & Qt::ImhFormattedNumbersOnly;
        if (area_.keypressed(key) || wakes)
            return true;
    }
    return MaskEdit::event(event);
}

void CellEditor::mousePressEvent(QMouseEvent *event)
{
    const int column = column_;
    const qint64 record = record_;
    if (!area_.mousepressed(event, mapToParent(event->position().toPoint())) && isshown() && record == record_ &&
        column == column_ && event->button() == Qt::LeftButton)
        MaskEdit::mousePressEvent(event);
}

void CellEditor::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (!area_.mousepressed(event, mapToParent(event->position().toPoint())) && isshown())
        MaskEdit::mouseDoubleClickEvent(event);
}

void CellEditor::mouseMoveEvent(QMouseEvent *event)
{
    if (!area_.mousemoved(mapToParent(event->position().toPoint())))
        MaskEdit::mouseMoveEvent(event);
}

void CellEditor::mouseReleaseEvent(QMouseEvent *event)
{
    if (!area_.mousereleased(event, mapToParent(event->position().toPoint())))
        MaskEdit::mouseReleaseEvent(event);
}

// Qt forgets the selection when the focus is lost, and opening a window moves the focus several times.
void CellEditor::focusInEvent(QFocusEvent *event)
{
    MaskEdit::focusInEvent(event);
    if (!isshown())
        area_.focuscame();
    if (event->reason() == Qt::OtherFocusReason && (!grid_.ispending() || grid_.isrefused()))
        selectAll();
}

void CellEditor::focusOutEvent(QFocusEvent *event)
{
    MaskEdit::focusOutEvent(event);
    area_.focusleft(event->reason());
}
