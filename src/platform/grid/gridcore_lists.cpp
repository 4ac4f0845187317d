// Drop-down lists: the live children, the list that opens under a cell, and the
// text that cells show for what they hold.

#include "platform/grid/gridchild.h"
#include "platform/grid/gridcore.h"
#include "platform/grid/gridtrace.h"
#include "platform/value/convert.h"
#include "platform/value/format.h"
#include "platform/value/plaintext.h"

using namespace Qt::StringLiterals;

// --- children -------------------------------------------------------------------

GridChild *GridCore::child(int column) const
{
    // A child is made on first use and kept for its column. When DddwName has changed, a new child
    // takes its place, so a pointer from here should not be kept across such a change. Columns
    // with another edit style have no child.
    if (column < 1 || column > definition_->columncount())
        return nullptr;
    const GridObject &object = definition_->column(column);
    if (object.text(Prop::EditStyle) != "dddw"_L1)
        return nullptr;
    std::shared_ptr<GridChild> &child = children_[column];
    const QString &name = object.text(Prop::DddwName);
    if (!child || child->name() != name)
        child = std::make_shared<GridChild>(const_cast<GridCore &>(*this), column, name);
    return child.get();
}

GridCore *GridCore::getchild(Col column) const { return child(columnnumber(column)); }

// True also when there is nothing to read: no child, no transaction, a grid that is a list itself,
// or a list that is not due. False means that retrieve() failed.
bool GridCore::readlist(int column)
{
    GridChild *list = child(column);
    if (!list || !transaction_ || islist() || !list->isdue())
        return true;
    list->settransobject(*transaction_);
    return list->retrieve() >= 0;
}

// A full success sets Supply::Read, and later calls return at once. A failure sets
// Supply::Missing, so the next call tries again, and if that one succeeds, listscame() is called.
// A success at the first try does not call it.
bool GridCore::readlists()
{
    if (lists_ == Supply::Read || !transaction_ || islist())
        return true;
    bool read = findlists();
    for (int column = 1; column <= definition_->columncount(); column++) {
        if (readlist(column))
            continue;
        read = false;
        // The child exists here, because readlist() returns true for a column without one.
        if (child(column)->failure().code == Transaction::Disconnected)
            break; // otherwise each of the others waits for the server just as long
    }
    const Supply former = std::exchange(lists_, read ? Supply::Read : Supply::Missing);
    if (read && former == Supply::Missing)
        listscame();
    return read;
}

Value GridCore::lookup(Col column, const Value &key, Col childcolumn) const
{
    const GridChild *list = child(columnnumber(column));
    return list ? list->lookup(key, list->columnnumber(childcolumn)) : Value();
}

// --- what cells show --------------------------------------------------------------

QString GridCore::setting(const GridObject &object, Prop property, int row) const
{
    // The row matters only where the property has an expression; a plain text is taken as it
    // stands.
    return object[property].expression.isEmpty() ? object.text(property) : this->property(object, property, row).text();
}

QString GridCore::formatted(const GridObject &object, const Value &value, int row) const
{
    if (value.isnull())
        return {};
    // The edit mask stands in as the display format only while no format is given.
    const bool masked = object[Prop::EditMaskMask].given && !object[Prop::Format].given;
    return string(value, setting(object, masked ? Prop::EditMaskMask : Prop::Format, row)).text();
}

// A computed field shows its evaluated expression, other objects that are no columns show their
// text, and a column shows a cell. For a column, the edit style decides first: lists turn the
// stored code into a name, and a check box shows its label. A code that no entry has falls through
// to the formatted value, so it stays visible.
QString GridCore::displaytext(const GridObject &object, int row) const
{
    if (object.type == GridObject::Compute) {
        const auto expression = compiledorreported(object.text(Prop::Expression));
        return expression ? formatted(object, expression->evaluate(*this, row), row) : QString();
    }
    if (object.type != GridObject::Column)
        return setting(object, Prop::Text, row);
    if (row < 1 || row > rowcount())
        return {};

    const Value &value = cell(row, object.id, false);
    const QString &style = object.text(Prop::EditStyle);
    if (style == "dddw"_L1) {
        // The child cannot be null, since child() tests the same edit style.
        if (const std::optional<QString> text = child(object.id)->textof(value))
            return *text;
    } else if (style == "ddlb"_L1) {
        const QString stored = totext(value);
        for (const auto &[shown, of] : object.values)
            if (of == stored)
                return shown;
    } else if (style == "checkbox"_L1) {
        return object.text(Prop::CheckBoxText);
    }
    const QString text = formatted(object, value, row);
    // There is one star for each character of the formatted text, so a null cell shows none.
    return object.is(Prop::EditPassword) ? QString(text.size(), u'*') : text;
}

QString GridCore::lookupdisplay(int row, int column) const { return displaytext(definition_->column(column), row); }

// The comparison is made on texts, so the stored type does not matter. Any value that differs from
// CheckBoxOn counts as unchecked, not just the one for off.
bool GridCore::ischecked(int row, int column) const
{
    return totext(cell(row, column, false)) == definition_->column(column).text(Prop::CheckBoxOn);
}

// --- the cell editor ----------------------------------------------------------------

// The text with which the user starts to edit a cell. It can always be read back: where the formatted value cannot, the
// plain one is used.
QString GridCore::begintext(int row, int column) const
{
    if (row < 1 || !column)
        return {};
    const GridObject &object = definition_->column(column);
    const QString &style = object.text(Prop::EditStyle);
    const Value &value = cell(row, column, false);
    // A column with a list is edited by the name shown, and typeddata() or findentry() leads from
    // the name back to the key.
    if (object.haslist())
        return displaytext(object, row);
    // A password starts with its real text here, since displaytext() would give stars.
    if (style == "checkbox"_L1 || object.is(Prop::EditPassword) || value.isnull())
        return totext(value);
    // An edit mask style uses its mask. Other styles prefer the format meant for editing to the
    // one for display.
    const Prop mask = style == "editmask"_L1 ? Prop::EditMaskMask
        : object[Prop::EditFormat].given     ? Prop::EditFormat
                                             : Prop::Format;
    const QString text = string(value, setting(object, mask, row)).text();
    return convert(text, object.coltype) ? text : totext(value);
}

// Whether only the entries of its list can be stored.
static bool isfixed(const GridObject &column)
{
    const QString &style = column.text(Prop::EditStyle);
    return (style == "dddw"_L1 && !column.is(Prop::DddwAllowEdit)) ||
        (style == "ddlb"_L1 && !column.is(Prop::DdlbAllowEdit));
}

bool GridCore::istypable(int row, int column) const
{
    if (!iseditable(row, column))
        return false;
    const GridObject &object = definition_->column(column);
    return !isfixed(object) && object.text(Prop::EditStyle) != "checkbox"_L1;
}

// The key for a text typed into a column with a list, otherwise the text itself.
QString GridCore::typeddata(const GridObject &column) const
{
    const QString &typed = edit_.text;
    if (typed.isEmpty())
        return typed;
    if (const GridChild *list = child(column.id)) {
        // A text that matches no row of the list stands for itself.
        const int row = list->match(typed, false);
        return row ? list->key(row) : typed;
    }
    for (const auto &[shown, stored] : column.values)
        if (!typed.compare(shown, Qt::CaseInsensitive))
            return stored;
    // The unit is cut off before the number is read. With the unit "kg", " 12 kg" is trimmed to
    // "12 kg" and passed on as "12 ". Without that ending the text goes on just as typed. Texts
    // that match none of the column's values also come here.
    const QString unit = unitof(column, current_), number = typed.trimmed();
    return plainentry(!unit.isEmpty() && number.endsWith(unit) ? number.chopped(unit.size()) : typed, column.coltype);
}

QString GridCore::unitof(const GridObject &cell, int row) const
{
    // isNull() tells a unit that was not given from one that was given as an empty text.
    const bool has = !cell[Prop::Unit].text.isNull() || !cell[Prop::Unit].expression.isEmpty();
    return has ? totext(property(cell, Prop::Unit, row)) : QString();
}

// The row counts from 1 and has to be within listcount(), which the callers see to. The pair holds
// the name shown first, then the code stored, for both kinds of list.
GridCore::Entry GridCore::entry(int row) const
{
    if (const GridChild *list = child(getcolumn()))
        return {list->text(row), list->key(row)};
    return definition_->column(getcolumn()).values[row - 1];
}

// Looks for the text as a name, then as a code, then as the start of a name, then of its initials.
int GridCore::entrymeant(const QString &typed) const
{
    const QString text = halfwidth(typed.trimmed());
    if (text.isEmpty())
        return 0;
    const bool coded = !definition_->column(getcolumn()).coltype.isnumeric(); // users do not know stored numbers
    const QString letters = QString(text).remove(u' ');                       // input methods insert blanks
    const std::function<bool(const QString &, const QString &)> ways[] = {
        [&](const QString &name, const QString &) { return !name.compare(text, Qt::CaseInsensitive); },
        [&](const QString &, const QString &code) { return coded && code == text; },
        [&](const QString &name, const QString &) { return name.startsWith(text, Qt::CaseInsensitive); },
        [&](const QString &name, const QString &) { return initials(name).startsWith(letters, Qt::CaseInsensitive); },
    };
    // The ways are the outer loop, so a better match in a late row beats a weaker one in an early
    // row. With the entries "Abcd" and "Abc", typing "abc" finds row 2 by its whole name, although
    // row 1 starts with it too.
    for (const auto &means : ways)
        for (int row = 1; row <= listcount(); row++)
            if (const auto [name, code] = entry(row); means(halfwidth(name), code))
                return row;
    return 0;
}

// False if the text means no entry. A blank text cancels the edit.
bool GridCore::findentry()
{
    // A choice that is already held needs no search, and a column that allows free text accepts
    // what was typed.
    if (edit_.data || !isfixed(definition_->column(edit_.column)))
        return true;
    if (edit_.text.trimmed().isEmpty())
        return canceledit(), true;
    const int row = entrymeant(edit_.text);
    if (row)
        holdrow(row);
    return row;
}

// The child is scrolled along with the choice, because listrow() later asks it for its current
// row.
void GridCore::holdrow(int row)
{
    if (GridChild *list = child(column_))
        list->scrolltorow(row);
    hold(entry(row));
}

// --- the open list --------------------------------------------------------------------

int GridCore::openlist()
{
    const int column = getcolumn();
    if (!iseditable(current_, column) || (!child(column) && definition_->column(column).values.isEmpty()))
        return -1;
    // The list is read before the event, so that a handler of dwndropdown finds the entries in
    // place. If reading fails, the list stays closed and no event is sent.
    if (!readlist(column))
        return -1;
    tell("dwndropdown", &GridCore::dwndropdown);
    editing().list = List::Opened;
    // Otherwise listkey() would store the old choice on Enter, and listrow() would start from it
    // instead of from the value of the cell.
    if (!edit_.pending)
        edit_.data.reset(); // left from last time
    return 1;
}

void GridCore::closelist()
{
    // The editor is told just when the state really changes, so closing a closed list costs
    // nothing.
    if (std::exchange(edit_.list, List::Closed) != List::Closed)
        editorchanged();
}

// Undoes a choice made with the keys and brings back the text typed before it. It does nothing
// without a choice, a kept text and an open list. The kept text is taken out of edit_.typed, so a
// second Escape does not find it again. The text becomes pending, as it still has to be stored.
void GridCore::returntotyped()
{
    if (!edit_.data || edit_.typed.isEmpty() || !islistopen())
        return;
    edit_.text = std::exchange(edit_.typed, {});
    edit_.data.reset();
    edit_.pending = true;
    editorchanged();
}

bool GridCore::islistopen() const
{
    if (edit_.list == List::Closed || !isediting() || !listcount())
        return false;
    // A list that was opened is shown for either kind. In the remaining state, which is neither
    // closed nor opened, it shows for a child whose column has DddwShowList.
    return edit_.list == List::Opened || (child(column_) && definition_->column(column_).is(Prop::DddwShowList));
}

// 0 without a current column, and for a column that has neither a child nor values.
int GridCore::listcount() const
{
    const int column = getcolumn();
    if (const GridChild *list = child(column))
        return list->rowcount();
    return column ? int(definition_->column(column).values.size()) : 0;
}

// The row is looked up in the typed text, in the child or in the column's own values, depending on
// the state of the edit. 0 means that no entry fits.
int GridCore::listrow() const
{
    const int column = getcolumn();
    // An empty text gives 0 here, so no entry is marked once the user has cleared the cell.
    if (istyped() && (edit_.text.isEmpty() || isfixed(definition_->column(column))))
        return entrymeant(edit_.text);
    if (const GridChild *list = child(column)) // keys may have moved to the value that the cell has anyway
        return ispending() || (isediting() && edit_.data) ? list->getrow() : list->rowof(getcell(current_, column));
    if (column) {
        const auto &values = definition_->column(column).values;
        for (qsizetype row = 0; row < values.size(); row++)
            if (values[row].first == gettext())
                return int(row) + 1;
    }
    return 0;
}

// Rows outside the list give -1 and change nothing. The child is scrolled first, so its current
// row already fits the entry when pick() takes it.
int GridCore::picklistrow(int row)
{
    if (row < 1 || row > listcount())
        return -1;
    if (GridChild *list = child(getcolumn()))
        list->scrolltorow(row);
    return pick(entry(row));
}
