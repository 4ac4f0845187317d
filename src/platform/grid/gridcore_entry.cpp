// What becomes of a typed text, and how the current cell changes.

#include "platform/grid/gridchild.h"
#include "platform/grid/gridcore.h"
#include "platform/grid/gridtrace.h"
#include "platform/grid/messageboxes.h"
#include "platform/value/convert.h"

#include <QScopedValueRollback>

using namespace Qt::StringLiterals;

namespace
{

// A cell as it was before its edit, in case the edit is refused after a handler has already stored it.
class CellBefore
{
public:
    // Column 0 stands for the status of the row as a whole.
    CellBefore(const GridCore &grid, int row, int column) :
        column_(column), value_(grid.getcell(row, column)), cell_(grid.getitemstatus(row, column, Primary)),
        row_(grid.getitemstatus(row, 0, Primary))
    {
    }

    // The row number is passed in because handlers may have moved the row. The value goes back
    // first and the statuses after it, so that storing the value does not leave its mark on them.
    void restore(GridCore &grid, int row) const
    {
        grid.setcell(row, column_, value_);
        if (cell_ != NotModified)
            return;
        grid.setitemstatus(row, column_, Primary, NotModified);
        // If the handler has also changed column 3 while column 2 is refused, column 2 is
        // unmodified again but the row keeps its present status, or the change in column 3 would
        // be hidden.
        for (int column = 1; column <= grid.definition().columncount(); column++)
            if (grid.getitemstatus(row, column, Primary) != NotModified)
                return;
        grid.setitemstatus(row, 0, Primary, row_);
    }

private:
    int column_;
    Value value_;
    RowStatus cell_, row_;
};

} // namespace

// --- the text being typed -----------------------------------------------------

bool GridCore::isediting() const
{
    // The edit is tied to the record, not to the row number, so it stays with its row when rows
    // move. A record of 0 means there is no edit.
    return edit_.record && edit_.record == getrowidfromrow(current_) && edit_.column == column_;
}

GridCore::Edit &GridCore::editing()
{
    // Comes before isediting(), which compares with column_; that may still be 0 when no column
    // was chosen.
    column_ = getcolumn();
    if (!isediting())
        edit_ = {.record = getrowidfromrow(current_), .column = column_};
    return edit_;
}

bool GridCore::ispending() const { return edit_.pending && isediting(); }

// data is set for a picked entry, and by offer() while itemchanged runs, so in both cases the text
// does not count as typed.
bool GridCore::istyped() const { return ispending() && !edit_.data; }

bool GridCore::isrefused() const { return ispending() && edit_.refused; }

QString GridCore::gettext() const { return ispending() ? edit_.text : begintext(current_, getcolumn()); }

void GridCore::edittext(const QString &text)
{
    if (!iseditable(current_, getcolumn()) || text == gettext())
        return;
    Edit &edit = editing();
    // Typing the original text again ends the pending state, and accepttext() then raises no
    // event.
    edit.pending = text != begintext(current_, column_);
    edit.refused = false;
    edit.text = text;
    // The stored value of an entry picked earlier does not belong to the new text.
    edit.data.reset();
    if (edit.list == List::Closed && !text.isEmpty()) { // an emptied cell needs no list
        edit.list = List::Typing;
        readlist(column_);
    }
    tell("editchanged", &GridCore::editchanged, current_, itemof(&definition_->column(column_)), text);
}

void GridCore::canceledit()
{
    dropedit();
    editorchanged();
}

// Forgets the edit without a word to the editor; canceledit() is the one that also updates it.
void GridCore::dropedit() { edit_ = {}; }

void GridCore::cellset(int row, int column)
{
    if (row != current_ || column != getcolumn())
        return;
    // A value stored in the current cell replaces what is being typed there. When this happens
    // inside itemchanged, offer() finds nothing pending and stores nothing over it.
    edit_.pending = false;
    editorchanged();
}

// --- storing it ---------------------------------------------------------------

int GridCore::accepttext()
{
    if (commit_ == Commit::Changing) { // a handler wants it stored now; there is no second event
        TraceLine line(*this, "accepttext");
        return line.answer(ispending() ? storeedit() : 1);
    }
    if (!ispending())
        return 1;
    // Nested calls from an itemerror handler get -1 instead of starting a second round; a full
    // commit starts only from Commit::None.
    return commit_ == Commit::None ? commit() : -1;
}

void GridCore::leaveeditor()
{
    if (commit_ == Commit::None)
        GridCore::accepttext();
}

int GridCore::commit()
{
    const int answer = offer();
    // offer() has set commit_ back by now, so textrefused() runs outside the commit. If the edit
    // has gone, for instance because a handler moved the cursor, there is nothing to mark.
    if (answer == -1 && ispending()) {
        edit_.refused = true;
        textrefused();
    }
    return answer;
}

int GridCore::offer()
{
    // Takes commit_ back to its earlier state on each way out, also after refuse() has set it to
    // Refusing.
    const QScopedValueRollback committing(commit_, Commit::Changing);
    if (!readlist(edit_.column))
        return -1; // what the text means is not known
    const GridObject &column = definition_->column(edit_.column);
    const Item dwo = itemof(&column);
    closelist();
    if (!findentry())
        return refuse(dwo, edit_.text);
    if (!ispending())
        return 1;
    // Handlers can drop or replace edit_, so a copy is kept. It is taken before data is filled in
    // below, so a typed text put back from it still counts as typed.
    const Edit typed = edit_;
    const QString data = typed.data ? *typed.data : typeddata(column);

    // The value of a drop-down column is known only after the handlers have seen the text.
    if (column.text(Prop::EditStyle) != "dddw"_L1 && !entered(data, column.coltype))
        return refuse(dwo, data);

    const CellBefore before(*this, current_, typed.column);
    // If the count has grown after itemchanged, the handler has already shown its own message, and
    // refuse() with a second one is skipped.
    const int boxes = messageboxes;
    // Set before the event so that accepttext() called by the handler stores the same value that
    // the handler was given.
    edit_.data = data;
    const int answer = ask("itemchanged", &GridCore::itemchanged, current_, dwo, data);

    const int row = getrowfromrowid(typed.record);
    if (!row)
        return 1; // the text was removed with its row
    // Answer 1 refuses the text: the cell goes back to its former value and the text returns to
    // the editor to be corrected. Answer 2 drops the text and keeps the cell. Other answers store
    // it, unless the handler has settled the edit itself.
    if (answer == 1) {
        before.restore(*this, row);
        if (row != current_ || typed.column != column_)
            return -1; // the handler has moved the cursor
        edit_ = typed;
        editorchanged();
        return messageboxes > boxes ? -1 : refuse(dwo, data);
    }
    if (answer == 2)
        canceledit();
    return !ispending() || storeedit() == 1 ? 1 : refuse(dwo, data);
}

int GridCore::refuse(const Item &dwo, const QString &data)
{
    // Stays so until offer() returns. The answers of itemerror: 0 shows the message and keeps the
    // text, 2 stores the value all the same, 3 goes back to the old value, and others keep the
    // text in silence.
    commit_ = Commit::Refusing;
    const int answer = ask("itemerror", &GridCore::itemerror, current_, dwo, data);
    if (!ispending())
        return 1;
    if (answer == 2) {
        // Read before dropedit(), which empties edit_. Data that does not fit the column type is
        // stored as an empty value.
        const int column = edit_.column;
        const Value value = entered(data, definition_->column(column).coltype).value_or(Value());
        dropedit();
        setcell(current_, column, value);
        return 1;
    }
    if (answer == 3) {
        canceledit();
        return 1;
    }
    if (answer == 0)
        showtext("输入的内容不正确：" + edit_.text);
    return -1;
}

int GridCore::storeedit()
{
    const int column = edit_.column;
    const std::optional<Value> value = entered(edit_.data.value_or(edit_.text), definition_->column(column).coltype);
    if (!value)
        return -1;
    // Column and value have been taken out by now, and the edit ends before the cell is set. A
    // text that does not fit the type returns above and leaves the edit open.
    dropedit();
    return setcell(current_, column, *value);
}

// --- what is picked instead of typed --------------------------------------------

int GridCore::pick(const Entry &entry)
{
    if (commit_ != Commit::None || !iseditable(current_, getcolumn()))
        return -1;
    // Sets column_, which hold() needs to find the cell.
    editing();
    closelist();
    hold(entry);
    return ispending() ? commit() : 1;
}

void GridCore::hold(const Entry &entry)
{
    // An entry is the shown text and the stored value. Picking the value the cell already has
    // leaves nothing pending, so pick() answers 1 without an event.
    edit_.pending = entry.second != totext(getcell(current_, column_));
    edit_.refused = false;
    edit_.text = entry.first;
    edit_.data = entry.second;
    editorchanged();
}

int GridCore::pickvalue(const QString &stored)
{
    const int column = getcolumn();
    if (!column)
        return -1;
    // The column's own values come first, then the rows of its list. With the entry "Yes", "1", a
    // stored "1" gives the text "Yes" and the data "1"; a value found in neither serves as its own
    // text.
    for (const Entry &entry : definition_->column(column).values)
        if (entry.second == stored)
            return pick(entry);
    const GridChild *list = child(column);
    const int row = list ? list->rowof(stored) : 0;
    return row ? picklistrow(row) : pick({stored, stored});
}

int GridCore::tick()
{
    const int column = getcolumn();
    if (!iseditable(current_, column) || definition_->column(column).text(Prop::EditStyle) != "checkbox"_L1)
        return -1;
    // Taken through pickvalue(), so a tick raises the same events and can be refused like a typed
    // text.
    return pickvalue(
        definition_->column(column).text(ischecked(current_, column) ? Prop::CheckBoxOff : Prop::CheckBoxOn));
}

// --- the current cell -----------------------------------------------------------

int GridCore::getcolumn() const
{
    // 0 in column_ means that none was chosen; the first column that can be entered in the current
    // row then stands in. nextcell() may go on to a later row, so its row is checked below.
    if (column_ || !current_)
        return column_;
    const Cell first = nextcell({current_, 0}, true);
    return first.row == current_ ? first.column : 0;
}

QString GridCore::getcolumnname() const
{
    const int column = getcolumn();
    return column ? definition_->column(column).name : QString();
}

int GridCore::setcolumn(Col column)
{
    const int number = columnnumber(column);
    return canenter(current_, number) ? moveto(current_, number) : -1;
}

// Column 0 can never be entered, so moveto() keeps the present column.
int GridCore::scrolltorow(int row) { return moveto(row, 0); }

int GridCore::moveto(int row, int column)
{
    const qint64 record = getrowidfromrow(row);
    upanddown_ = 0;
    if (!record)
        return -1;
    const int here = getcolumn();
    if (!canenter(row, column))
        column = here;
    if (row == current_ && column == here)
        return 1;
    // The pending text is settled before the cursor leaves; if it is refused, the cursor stays.
    // The handlers may move the current row, so otherrow is worked out after this.
    if (GridCore::accepttext() == -1)
        return -1;

    // Handlers may remove rows, so the target is known by its record, not by its number.
    const bool otherrow = record != getrowidfromrow(current_);
    row = getrowfromrowid(record);
    if (!row || (otherrow && ask("rowfocuschanging", &GridCore::rowfocuschanging, current_, row) == 1))
        return -1;
    row = getrowfromrowid(record);
    if (!row)
        return -1;
    dropedit();
    current_ = row;
    column_ = column;
    currentchanged();
    if (otherrow)
        tell("rowfocuschanged", &GridCore::rowfocuschanged, row);
    // The rowfocuschanged handler may have moved on or removed the row; the event for the cell is
    // told only while the cursor is still on the intended record.
    if (getrowidfromrow(current_) == record && getcolumn())
        tell("itemfocuschanged", &GridCore::itemfocuschanged, current_, itemof(&definition_->column(getcolumn())));
    return 1;
}

int GridCore::gotorow(int row)
{
    const int column = upanddown_ ? upanddown_ : getcolumn();
    const int answer = moveto(row, column);
    // moveto() clears upanddown_, so it is set again afterwards. Successive row moves thus aim at
    // the same column even if a handler changed it in between, while a direct moveto() forgets it.
    upanddown_ = column;
    return answer;
}

void GridCore::enterfirstcell()
{
    // With the old column still set, getcolumn() would return it instead of searching for the
    // first.
    column_ = upanddown_ = 0;
    column_ = getcolumn();
    currentchanged();
    if (column_)
        tell("itemfocuschanged", &GridCore::itemfocuschanged, current_, itemof(&definition_->column(column_)));
}

// The columns that Tab can reach in some row, in tab order.
const QList<int> &GridCore::taborder() const
{
    if (taborderof_ == definition_->revision())
        return taborder_;
    taborderof_ = definition_->revision();
    taborder_.clear();
    for (int column = 1; column <= definition_->columncount(); column++) {
        const GridObject &object = definition_->column(column);
        // A column whose visibility or protection is an expression stays in the list, because the
        // answer can differ by row; canenter() decides it there.
        const bool never = object[Prop::Visible].expression.isEmpty() && !object.is(Prop::Visible);
        const bool locked = object[Prop::Protect].expression.isEmpty() && object.is(Prop::Protect);
        if (object.is(Prop::TabSequence) && object.is(Prop::Width) && !never && !locked)
            taborder_ << column;
    }
    // Equal tab numbers go by position, top to bottom and then left to right. Columns 1, 2, 3 with
    // tab numbers 20, 10, 10 and Y 0, 50, 0 come out as 3, 2, 1.
    std::ranges::stable_sort(taborder_, {}, [this](int column) {
        const GridObject &object = definition_->column(column);
        return std::tuple(object.number(Prop::TabSequence), object.number(Prop::Y), object.number(Prop::X));
    });
    return taborder_;
}

bool GridCore::canenter(int row, int column) const
{
    // Checked before the properties are read, so neither an unknown row nor column 0 reaches them.
    if (row < 1 || row > rowcount() || !taborder().contains(column))
        return false;
    const GridObject &object = definition_->column(column);
    return property(object, Prop::Visible, row).whole() && !property(object, Prop::Protect, row).whole();
}

bool GridCore::iseditable(int row, int column) const
{
    return canenter(row, column) && definition_->setting(u"readonly"_s) != "yes"_L1;
}

GridCore::Cell GridCore::nextcell(Cell from, bool forward) const
{
    const QList<int> &order = taborder();
    if (order.isEmpty())
        return {};
    const int step = forward ? 1 : -1;
    // The starting cell itself is not tried. With the order 2, 5, 3, going forward from column 5
    // tries 3 in this row and then 2 in the next. A column outside the order, such as 0, starts
    // before the first one, or after the last one when going back.
    qsizetype at = order.indexOf(from.column);
    if (at < 0)
        at = forward ? -1 : order.size();
    for (int row = from.row; row >= 1 && row <= rowcount(); row += step) {
        for (at += step; at >= 0 && at < order.size(); at += step)
            if (canenter(row, order[at]))
                return {row, order[at]};
        at = forward ? -1 : order.size();
    }
    return {};
}

// --- the events, empty unless a derived class handles them -----------------------

int GridCore::editchanged(int, const Item &, const QString &) { return 0; }
// The answer 0 asks for the usual course: offer() stores the text, refuse() shows its message,
// moveto() and retrieve() go on, and errors are reported.
int GridCore::itemchanged(int, const Item &, const QString &) { return 0; }
int GridCore::itemerror(int, const Item &, const QString &) { return 0; }
int GridCore::rowfocuschanging(int, int) { return 0; }
int GridCore::rowfocuschanged(int) { return 0; }
int GridCore::itemfocuschanged(int, const Item &) { return 0; }
int GridCore::dwndropdown() { return 0; }
int GridCore::retrievestart() { return 0; }
int GridCore::retrieveend(int) { return 0; }
int GridCore::updateend(int, int, int) { return 0; }
int GridCore::dberror(int, const QString &, const QString &, Buffer, int) { return 0; }
int GridCore::error(int, const QString &, const QString &, const QString &, int, int) { return 0; }

void GridCore::showtext(const QString &text) { qWarning().noquote() << text; }

int GridCore::callevent(const std::function<int()> &event)
{
    try {
        return event();
    } catch (const std::exception &failure) {
        // A handler that throws a standard exception counts as one that answered 0, like the empty
        // events above. Exceptions of other types pass through.
        showtext(QString::fromUtf8(failure.what()));
        return 0;
    }
}
