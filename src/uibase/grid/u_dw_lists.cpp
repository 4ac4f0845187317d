// The lists of drop-down columns: reading them, and looking up what they hold besides the values in the cells.

#include "uibase/grid/u_dw.h"

#include "platform/value/convert.h"

using namespace Qt::StringLiterals;

int u_dw::dwndropdown()
{
    filllist(getcolumnname());
    return 0;
}

void u_dw::filllist(const QString &column)
{
    GridCore *list = getchild(column);
    // Rows hidden by a filter count as read, so a list that is filtered empty is not read again. A
    // list whose query found nothing is read anew each time.
    if (!list || list->rowcount() || list->filteredcount() || !i_b_nulldddw_retrieve_when_dropdown)
        return;
    list->settransobject(sqlca);
    // The column's tag can hold a select that replaces the list's own. An empty answer or "?"
    // leaves the list's query as it is.
    const QString select = describe(column + ".tag"_L1);
    if (!select.isEmpty() && select != "?"_L1)
        list->setsqlselect(select);
    list->retrieve();
}

QString u_dw::of_dddwshow() const
{
    const QRect place = listplace();
    // A list at x 40 that is 120 wide gives "left:40right:160", with nothing between the two
    // parts.
    return place.isNull() ? QString() : u"left:%1right:%2"_s.arg(place.x()).arg(place.x() + place.width());
}

// --- looking up -----------------------------------------------------------------

QString u_dw::of_getdddwitemstringex(const Value &key, const QString &column, const QString &listcolumn) const
{
    return key.isnull() ? QString() : totext(lookup(column, key, listcolumn));
}

QString u_dw::of_getdddwitemstring(int row, const QString &column, const QString &listcolumn) const
{
    return of_getdddwitemstringex(getitem(row, column), column, listcolumn);
}

Decimal u_dw::of_getdddwitemdecimal(int row, const QString &column, const QString &listcolumn) const
{
    const Value key = getitem(row, column);
    return key.isnull() ? Decimal() : lookup(column, key, listcolumn).number();
}

int u_dw::of_getdddwitemnumber(int row, const QString &column, const QString &listcolumn) const
{
    return of_getdddwitemdecimal(row, column, listcolumn).whole();
}

// Gives the entry as the list itself displays it, if the list shows that row now. Otherwise the
// stored value comes back as plain text, without the list's format.
QString u_dw::of_getdddwitemany(int row, const QString &column, const QString &listcolumn) const
{
    const GridCore *list = getchild(column);
    if (row < 1 || !list || !list->columnnumber(listcolumn))
        return {};
    const int shown =
        list->findvalue(describe(column + ".dddw.datacolumn"_L1), getitem(row, column), 1, list->rowcount());
    if (shown < 1) // hidden at the moment
        return of_getdddwitemstring(row, column, listcolumn);
    return list->displaytext(list->definition().column(list->columnnumber(listcolumn)), shown);
}

QString u_dw::of_getdisplay(int row, const QString &column) const
{
    const GridObject *cell = definition().find(column);
    return cell ? displaytext(*cell, row) : QString();
}

int u_dw::of_setitemmustindddw(int row, const QString &column, const Value &value)
{
    // Looks the value up in the list's own data column, so a null answer means that it is not
    // listed. The cell then keeps its old value and the result is 0.
    const bool listed = !lookup(column, value, describe(column + ".dddw.datacolumn"_L1)).isnull();
    return listed ? setitem(row, column, value) : 0;
}

// --- links ------------------------------------------------------------------------

void u_dw::of_linktodddw(const QString &column, const QString &listcolumn, const QString &to)
{
    i_linktoddw.append({column, listcolumn, to});
}

void u_dw::of_refreshlink(int row, const QString &column, const Value &key)
{
    // An emptied key clears the linked columns, while an unknown key leaves them untouched. With a
    // link from khcode by the list column name to khname, a listed code copies its name and an
    // empty code sets khname to null.
    const bool emptied = key.text().isEmpty();
    if (!emptied && lookup(column, key, describe(column + ".dddw.datacolumn"_L1)).isnull())
        return; // the list has no such entry
    // One column may have several links, so the loop does not stop at the first match. The virtual
    // setitem() lets a grid of lines hand the new value on to its header.
    for (const Link &link : std::as_const(i_linktoddw))
        if (!link.column.compare(column, Qt::CaseInsensitive))
            setitem(row, link.to, emptied ? Value() : lookup(column, key, link.listcolumn));
}
