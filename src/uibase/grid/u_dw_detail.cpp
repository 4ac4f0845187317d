/*
 * Keeps the linked columns of a grid of lines equal to the current row of its header grid.
 * Registration turns the configured column names into pairs of column numbers, and both directions
 * of copying work on those pairs. Values from the header are written straight into the cells by
 * follow(). Values typed or set in a line go through handon() to the header's setitem(), which
 * passes them down to the other lines.
 */
#include "uibase/grid/u_dw_detail.h"

#include "uibase/grid/u_dw_main.h"

#include "platform/ui/messagebox.h"
#include "platform/value/convert.h"

#include <QScopedValueRollback>

int u_dw_detail::of_register(u_dw_main *main)
{
    if (!main)
        return -1;
    main->of_register(this);
    i_dw_main = main;
    // decoded() looks up the header's names through i_dw_main, so that pointer has to be set
    // first. The pairs are appended, so a second call would double them.
    i_links += decoded(i_s_main_link_col_name, i_s_detail_link_col_name);
    i_refreshes += decoded(i_s_main_refresh_col_name, i_s_detail_refresh_col_name);
    return 1;
}

int u_dw_detail::destructor()
{
    // The QPointer is null if the header was destroyed first. Otherwise this grid has to sign off,
    // because the header uses its registered grids without testing them.
    if (i_dw_main)
        i_dw_main->of_unregister(this);
    return u_dw_custom::destructor();
}

QList<u_dw_detail::Pair> u_dw_detail::decoded(const QString &maincolumns, const QString &columns) const
{
    const QList<int> theirs = of_decode_col_name_to_col_num(*i_dw_main, maincolumns);
    QList<Pair> pairs;
    // pairs.size() is the index of the pair being made, so names match by position. With two
    // header names and three here, the third pair is {0, own}; surplus header names are dropped.
    for (const int own : of_decode_col_name_to_col_num(*this, columns))
        pairs.append({theirs.value(pairs.size()), own});
    return pairs;
}

u_dw_detail::Pair u_dw_detail::pairof(int Pair::*side, int column) const
{
    // A column that is in both lists gives its link pair. Column 0 matches nothing, although
    // decoded() may have left a 0 in a pair.
    for (const QList<Pair> *pairs : {&i_links, &i_refreshes})
        if (const auto pair = std::ranges::find(*pairs, column, side); column && pair != pairs->end())
            return *pair;
    return {};
}

// Only a pair of different types can fail, such as a text and a date.
bool u_dw_detail::canhold(const GridCore &grid, int column, const Value &value)
{
    const ColType type = grid.definition().column(column).coltype;
    if (convert(value, type))
        return true;
    messagebox("提示:", "出现程序没有处理的数据类型 " + type.text() + " ，请增加处理!");
    return false;
}

// --- values from the header --------------------------------------------------------

// Raises no hooks, so that nothing is copied back. An untouched line stays New.
void u_dw_detail::follow(int row, int column, const Value &value)
{
    if (identical(getitem(row, column), value))
        return;
    // Read before setcell(), which can change the status. A line that only received header values
    // must not count as unsaved work.
    const bool untouched = getitemstatus(row, 0, Primary) == New;
    setcell(row, column, value);
    if (untouched)
        setitemstatus(row, 0, Primary, New);
}

void u_dw_detail::followheader(int mainrow, int row)
{
    // Half pairs and a missing header row copy nothing. A stored line that gets a new value stays
    // marked as changed here, which writeall() needs to save it.
    for (const QList<Pair> *pairs : {&i_links, &i_refreshes})
        for (const Pair &pair : *pairs)
            if (pair.main && pair.detail && mainrow > 0)
                follow(row, pair.detail, i_dw_main->getitem(mainrow, pair.main));
}

int u_dw_detail::of_refresh_all_data_from_main(int mainrow, int row)
{
    if (row < 1 || row > rowcount())
        return 1;
    // Only a line that was unchanged is put back to NotModified. One with edits of its own keeps
    // its status, or those edits would not be saved.
    const RowStatus status = getitemstatus(row, 0, Primary);
    followheader(mainrow, row);
    if (status == NotModified)
        setitemstatus(row, 0, Primary, NotModified);
    return 1;
}

int u_dw_detail::pfc_afterinsertrow(int row)
{
    {
        // A default taken from a list must not change the header.
        const QScopedValueRollback filling(i_b_filling, true);
        u_dw_custom::pfc_afterinsertrow(row);
    }
    // Runs after the defaults, so in linked columns the header's value wins.
    of_refresh_all_data_from_main(i_dw_main ? i_dw_main->getrow() : 0, row);
    return 0;
}

// The header has just inserted the record, so the one row here has to be saved as an update of it.
void u_dw_detail::joinrecord()
{
    setitemstatus(1, 0, Primary, DataModified);
    for (int column = 1; column <= definition().columncount(); column++)
        if (definition().column(column).is(Prop::Key))
            setitemstatus(1, column, Primary, NotModified);
}

// --- values to the header ------------------------------------------------------------

int u_dw_detail::of_refresh_data_to_main(int row, int mainrow, int column, const Value &value)
{
    if (row < 1 || mainrow < 1)
        return 1;
    const int maincolumn = pairof(&Pair::detail, column).main;
    if (!maincolumn)
        return 0;
    // An equal value stops here. If one line of three gets a new khcode, the header takes it and
    // its setitem() then brings the other two lines into step.
    if (!identical(i_dw_main->getitem(mainrow, maincolumn), value) && canhold(*i_dw_main, maincolumn, value))
        i_dw_main->setitem(mainrow, maincolumn, value);
    return 1;
}

// Finds the row by its id, since a hook may have removed rows.
void u_dw_detail::handon(qint64 record, int column)
{
    if (const int row = getrowfromrowid(record); row && i_dw_main && !i_b_filling)
        of_refresh_data_to_main(row, i_dw_main->getrow(), column, getitem(row, column));
}

int u_dw_detail::setitem(int row, Col column, const Value &value)
{
    const qint64 record = getrowidfromrow(row);
    if (u_dw_custom::setitem(row, column, value) != 1)
        return -1;
    handon(record, columnnumber(column));
    return 1;
}

int u_dw_detail::itemchanged(int row, const Item &dwo, const QString &data)
{
    const qint64 record = getrowidfromrow(row);
    const int answer = u_dw_custom::itemchanged(row, dwo, data);
    if (answer == 0)
        handon(record, dwo.id);
    return answer;
}

int u_dw_detail::pfc_paste_item(const QString &column, int clipboardrow)
{
    // The new line already has this header's value in a paired column, and the copied one may come
    // from another header.
    return pairof(&Pair::detail, columnnumber(column)).detail ? 0 : u_dw_custom::pfc_paste_item(column, clipboardrow);
}
