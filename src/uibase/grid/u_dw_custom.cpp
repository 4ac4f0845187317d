/*
 * Gives new rows their defaults and next codes, narrows drop-down lists while the user types, and
 * moves rows. constructor() turns the column names in the settings into numbers and searchers, so
 * the settings have to be made before it runs. Typing passes through editchanged to a column's
 * searcher, and itemchanged turns the text into the key of a list entry; a change of cell or row
 * and a new retrieve first bring the whole list back. Filling in defaults is kept apart from
 * editing: the row status and the modified flag are put back afterwards. If u_pop is open, clicks,
 * typing and repaints are passed on to it.
 */
#include "uibase/grid/u_dw_custom.h"

#include "uibase/grid/u_dwinput_excelflag_pop.h"

#include "platform/ui/application.h"
#include "platform/ui/messagebox.h"
#include "platform/ui/window.h"
#include "platform/value/convert.h"
#include "platform/value/units.h"
#include "services/texts.h"

#include <QPainter>

using namespace Qt::StringLiterals;

u_dw_custom::u_dw_custom(ControlOwner *owner, const Design &design) : u_dw(owner, design.orelse(1157, 912)) { }

int u_dw_custom::constructor()
{
    u_dw::constructor();
    // The code lists come before of_show_arrow, which sets the arrow just for columns that already
    // have a list.
    if (i_b_auto_set_dict)
        of_set_dict();
    i_i_autoinccol_num = of_decode_col_name_to_col_num(*this, i_s_autoinccol);
    for (const int column : of_decode_col_name_to_col_num(*this, i_s_autouniquefiltercol))
        i_typeahead.emplace_back(*this, column);
    of_show_arrow(i_b_always_show_arrow);
    if (i_b_excel_flag)
        of_openinputpop();
    return 0;
}

int u_dw_custom::destructor()
{
    parentwindow()->closeuserobject(u_pop);
    return u_dw::destructor();
}

QList<int> u_dw_custom::of_decode_col_name_to_col_num(const GridCore &grid, const QString &columns)
{
    QList<int> numbers;
    // Splitting an empty string yields one empty name, which would bring up the message box for a
    // setting that is merely unused.
    if (columns.trimmed().isEmpty())
        return numbers;
    for (const QString &name : columns.trimmed().split(u',')) {
        numbers.append(grid.columnnumber(name.trimmed()));
        if (!numbers.last())
            messagebox(u"错误:"_s, u"指定的连接列名 %1 没有找到"_s.arg(name));
    }
    return numbers;
}

void u_dw_custom::of_show_arrow(bool always)
{
    QString changes;
    for (int column = 1; column <= definition().columncount(); column++)
        if (getchild(column))
            changes += u" #%1.dddw.useasborder=%2"_s.arg(QString::number(column), always ? u"yes"_s : u"no"_s);
    modify(changes);
}

// --- new rows ---------------------------------------------------------------------

int u_dw_custom::insertrow(int before)
{
    // The flag is read before the row is inserted, because defaults are written with setitem like
    // an edit. Afterwards a grid with unsaved changes still counts as modified, and one without
    // them does not.
    const bool modified = ib_modified;
    const int row = u_dw::insertrow(before);
    if (row > 0) {
        setitemstatus(row, 0, Primary, New);
        of_setmodifiedflag(modified);
    }
    return row;
}

int u_dw_custom::pfc_afterinsertrow(int row)
{
    for (const int column : std::as_const(i_i_autoinccol_num)) {
        // Row 1 has no row above to continue from, and column 0 stands for a name that was not
        // found.
        if (row < 2 || !column)
            continue;
        // findvalue below searches the visible rows, so codes in filtered rows are collected here;
        // otherwise a new row could repeat a code that is hidden at the moment.
        QSet<QString> hidden;
        for (int filtered = 1; filtered <= filteredcount(); filtered++)
            hidden.insert(getitem(filtered, column, Filter).text());
        QString code = f_inccode(getitem(row - 1, column).text());
        // Codes in use are skipped. If f_inccode turns 005 into 006 and then 007, and a filtered
        // row has 006, the new row gets 007. An empty result ends the search and leaves the cell
        // as it is.
        while (!code.isEmpty() && (hidden.contains(code) || findvalue(column, code, 1, rowcount()) > 0))
            code = f_inccode(code);
        if (!code.isEmpty())
            setitem(row, column, code);
    }
    for (int column = 1; i_b_dddw_defaultvalue && column <= definition().columncount(); column++) {
        const GridCore *list = getchild(column);
        if (!list || of_isautouniquefiltercol(column))
            continue;
        // From row 2 on, the value above is copied without asking the hook. In row 1 the hook
        // decides about the first entry, and an empty list leaves the cell alone. Searched columns
        // were skipped above, so the user has to choose there.
        if (row > 1) {
            setitem(row, column, getitem(row - 1, column));
        } else if (list->rowcount()) {
            const QString name = definition().column(column).name;
            const Value first = list->getcell(1, definition().column(column).text(Prop::DddwDataColumn));
            // The trace gets the value as text but the hook gets the Value itself; ask() would
            // pass the same arguments to both.
            TraceLine line(*this, "pfc_set_dddw_defaultvalue", name, totext(first));
            if (line.answer(pfc_set_dddw_defaultvalue(name, first)) == 0)
                setitem(row, column, first);
        }
    }
    return 0;
}

// Untouched rows get the defaults that they lack because the lists were missing.
void u_dw_custom::listscame()
{
    for (int row = 1; row <= rowcount(); row++)
        if (getitemstatus(row, 0, Primary) == New)
            of_beginanew(row);
}

void u_dw_custom::of_beginanew(int row)
{
    const bool modified = ib_modified;
    tell("pfc_afterinsertrow", &u_dw_base::pfc_afterinsertrow, row);
    setitemstatus(row, 0, Primary, New);
    of_setmodifiedflag(modified);
}

int u_dw_custom::pfc_zerorows()
{
    // insertrow puts the status New and the old flag back, so the added row does not make an
    // emptied grid count as changed.
    if (i_b_if_zerorow_then_addrow && rowcount() == 0)
        insertrow(0);
    return 0;
}

// --- moving rows --------------------------------------------------------------------

int u_dw_custom::clicked(int, int, int row, const Item &dwo)
{
    // The button hears of the click before the tests for dragging, so also when no drag can start.
    if (u_pop)
        u_pop->of_clicked(row, dwo.id);
    if (!i_b_drag_move_row || row < 1 || isreadonly() ||
        (!i_s_drag_move_row_col.isEmpty() && i_s_drag_move_row_col != dwo.name))
        return 0;
    // The row is noted before the drag starts, because dragdrop is told just the row it ends on.
    i_l_dragedrow = row;
    setdragicon(i_s_dragrowpic);
    drag();
    return 0;
}

int u_dw_custom::dragdrop(Control *source, int row, const Item &)
{
    // The noted row is cleared whatever the source is, so that a later drop cannot move it again.
    // moverow ignores 0.
    const int from = std::exchange(i_l_dragedrow, 0);
    if (source == this)
        moverow(from, row);
    return 0;
}

void u_dw_custom::moverow(int from, int to)
{
    if (from < 1 || to < 1 || from == to || from > rowcount() || to > rowcount())
        return;
    // rowsmove puts the row before the given one, counted while the row is still in its old place.
    // To move row 2 to 4 it must go before row 5; to move row 4 to 2, before row 2.
    rowsmove(from, from, Primary, to > from ? to + 1 : to, Primary);
    if (i_s_fillrownumcol.isEmpty())
        return;
    // The save numbers all rows; until then these two numbers show that the order has changed.
    numberrow(*this, from, i_s_fillrownumcol, to);
    // After row 2 has moved to 4, row 2 holds the number 4 and row 4 the number 2. Neither matches
    // its position, so of_fillrownum will correct both.
    numberrow(*this, to, i_s_fillrownumcol, from);
}

int u_dw_custom::keydown(int key, int flags)
{
    if (flags != WithCtrl || (key != UpKey && key != DownKey) || !i_b_drag_move_row || isreadonly())
        return u_dw::keydown(key, flags);
    // The typed text is accepted first, and if it is refused the row stays. Up in row 1 asks for
    // row 0, which moverow ignores; the key still counts as used.
    if (accepttext() == 1)
        moverow(getrow(), getrow() + (key == UpKey ? -1 : 1));
    return 1;
}

// --- lists that are searched ----------------------------------------------------------

n_typeahead *u_dw_custom::typeahead(int column)
{
    // Whether the column has a list is tested at each call, since a code list may arrive after
    // constructor() has made the searcher. The pointer stays valid because nothing is added to the
    // vector later.
    const auto found = std::ranges::find(i_typeahead, column, &n_typeahead::of_column);
    return found == i_typeahead.end() || !getchild(column) ? nullptr : &*found;
}

bool u_dw_custom::of_isautouniquefiltercol(int column) const
{
    return std::ranges::count(i_typeahead, column, &n_typeahead::of_column) > 0;
}

void u_dw_custom::of_restorefilterdddw(int column)
{
    for (n_typeahead &list : i_typeahead)
        if ((!column || list.of_column() == column) && getchild(list.of_column()))
            list.of_restore();
}

// A list without a transaction has not been read yet, and will be with the first rows of its grid.
static bool reread(GridCore *list)
{
    // Columns without a list, lists with arguments and lists without a SELECT count as read and
    // keep their rows. A refresh below 0 is the one failure.
    return !list || !list->transaction() || !list->definition().arguments().isEmpty() ||
        list->definition().setting(u"select"_s).isEmpty() || list->refresh() >= 0;
}

bool u_dw_custom::of_refreshdddw()
{
    // Narrowed lists are made whole before they are read again. The first failure ends the loop,
    // so the lists after it keep their old rows.
    of_restorefilterdddw(0);
    for (int column = 1; column <= definition().columncount(); column++)
        if (!reread(getchild(column)))
            return false;
    return true;
}

int u_dw_custom::editchanged(int row, const Item &dwo, const QString &data)
{
    u_dw::editchanged(row, dwo, data);
    if (n_typeahead *list = typeahead(dwo.id))
        list->of_narrow(data);
    of_resetpoppos();
    return 0;
}

bool u_dw_custom::isunclear()
{
    const n_typeahead *list = islistopen() && istyped() ? typeahead(getcolumn()) : nullptr;
    return list && list->of_isunclear();
}

int u_dw_custom::dwndropdown()
{
    u_dw::dwndropdown();
    if (n_typeahead *list = typeahead(getcolumn()))
        list->of_offer(i_b_offer_again);
    return 0;
}

// Whether the user typed a number that no entry shows. It must not be taken for a key: staff code 01 is not the user
// with key 1.
bool u_dw_custom::isunlisted(int column, const QString &data) const
{
    const GridObject &object = definition().column(column);
    const GridCore *list = getchild(column);
    return list && object.coltype.isnumeric() && data == gettext() &&
        !list->findvalue(object.text(Prop::DddwDisplayColumn), data, 1, list->rowcount());
}

int u_dw_custom::itemchanged(int row, const Item &dwo, const QString &data)
{
    if (data.trimmed().isEmpty()) { // blanks alone empty the cell
        if (!data.isEmpty())
            setitem(row, dwo.id, Value());
        return u_dw::itemchanged(row, dwo, {});
    }
    n_typeahead *list = typeahead(dwo.id);
    if (!list)
        return isunlisted(dwo.id, data) ? 1 : u_dw::itemchanged(row, dwo, data);
    int chosen = list->of_choose(data);
    // On a network the list is read once more and searched a second time before the text is
    // refused.
    if (!chosen && !gnv_app.of_getnetwork().isEmpty()) { // another desk may have just added it
        list->of_restore();
        if (!reread(getchild(dwo.id)))
            return 1;
        chosen = list->of_choose(data);
    }
    if (!chosen)
        return 1;
    // The key is fetched before of_restore, because chosen is a row number in the list as it
    // stands now and may mean another entry once the whole list is back.
    const Value key = getchild(dwo.id)->getcell(chosen, definition().column(dwo.id).text(Prop::DddwDataColumn));
    list->of_restore();
    if (identical(key, getcell(row, dwo.id)))
        return 2; // the same entry as before
    setitem(row, dwo.id, key);
    u_dw::itemchanged(row, dwo, totext(key));
    // 0 lets the grid store data, which is right if the key itself was entered. If a name was
    // typed for key 17, 2 keeps the 17 set above and still lets the user leave the cell; 1, as
    // returned earlier, holds the user there.
    return totext(key) == data ? 0 : 2;
}

int u_dw_custom::itemfocuschanged(int, const Item &dwo)
{
    if (n_typeahead *list = typeahead(dwo.id))
        list->of_restore();
    return 0;
}

int u_dw_custom::rowfocuschanging(int oldrow, int newrow)
{
    // If the base class refuses the change of row, the user stays in the cell and its list stays
    // narrowed.
    if (u_dw::rowfocuschanging(oldrow, newrow) == 1)
        return 1;
    of_restorefilterdddw(0);
    return 0;
}

int u_dw_custom::retrievestart()
{
    of_restorefilterdddw(0);
    return u_dw::retrievestart();
}

// --- the button in the cell, and the frame around a block ---------------------------------

void u_dw_custom::of_openinputpop()
{
    if (u_pop)
        return;
    i_r_selection.left = -1;
    u_pop = qobject_cast<u_dwinput_excelflag_pop *>(parentwindow()->openuserobject(u"u_dwinput_excelflag_pop"_s, 0, 0));
    if (!u_pop)
        return;
    gnv_ext_fun.of_setparent(u_pop, this);
    u_pop->i_dw_parent = this;
    of_resetpoppos();
}

void u_dw_custom::of_resetpoppos()
{
    if (u_pop)
        u_pop->of_follow();
}

void u_dw_custom::of_setselection(const s_rect &block)
{
    i_r_selection = block;
    setredraw(true); // which wipes the previous frame
}

void u_dw_custom::of_drawexcelflag(QPainter &painter) const
{
    // The -1 of an empty selection is no column, so no frame is drawn; the same goes for a block
    // whose columns the grid does not have.
    if (!u_pop || !columnnumber(i_r_selection.left) || !columnnumber(i_r_selection.right))
        return;
    const s_rect frame = u_pop->of_place(i_r_selection);
    painter.setPen(QPen(Qt::black, 2));
    painter.drawRect(QRect(QPoint(unittoxpix(frame.left), unittoypix(frame.top)),
                           QPoint(unittoxpix(frame.right), unittoypix(frame.bottom))));
}

int u_dw_custom::wm_paint(QPainter &painter)
{
    if (!u_pop)
        return 0;
    of_drawexcelflag(painter);
    // The call is posted so that the button moves after this paint has ended. of_resetpoppos tests
    // u_pop again, in case it has been closed by then.
    post(u_pop, [this] { of_resetpoppos(); }); // whatever moves the cell also repaints the grid
    return 0;
}
