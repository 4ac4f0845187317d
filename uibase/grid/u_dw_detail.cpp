/*
 * Keeps the linked columns of a detail grid equal to those in the current row of its main grid, in
 * both directions. of_register must come first, since it pairs the columns in i_links, which
 * retrieving, refreshing and pasting all consult. Values come down through setcell and go up
 * through the main grid's setitem. Both ways skip values that are already identical, which ends
 * the exchange once the two sides agree.
 */
#include "uibase/grid/u_dw_detail.h"

#include "uibase/grid/u_dw_main.h"

#include <QScopedValueRollback>

int u_dw_detail::of_register(u_dw_main *main)
{
    if (!main)
        return -1;
    i_dw_main = main;
    const QList<int> columns = of_decode_col_name_to_col_num(*main, i_s_main_link_col_name);
    const QList<int> own = of_decode_col_name_to_col_num(*this, i_s_detail_link_col_name);
    // The pairs go by position. If the main list is shorter, value(i) yields 0 for the missing
    // column number.
    for (int i = 0; i < own.size(); i++)
        i_links.append({columns.value(i), own[i]});
    main->of_register(this);
    return 1;
}

int u_dw_detail::of_retrieve()
{
    QList<Value> values;
    for (const Link &link : std::as_const(i_links))
        values.append(i_dw_main->getitem(i_dw_main->getrow(), link.main));
    // A single link goes through the virtual pfc_retrieve1, so that windows can override it;
    // several are passed to retrieve in link order.
    return values.size() == 1 ? pfc_retrieve1(values.first()) : retrieve(Arguments(values.begin(), values.end()));
}

// --- values that both have ---------------------------------------------------------

const u_dw_detail::Link *u_dw_detail::linkof(int column) const
{
    const auto link = std::ranges::find(i_links, column, &Link::detail);
    return link == i_links.end() ? nullptr : &*link;
}

void u_dw_detail::of_refresh_data_from_main(int first, int last, int maincolumn)
{
    // Without a main grid or a current row in it, header is 0 and nothing is copied.
    const int header = i_dw_main ? i_dw_main->getrow() : 0;
    for (const Link &link : std::as_const(i_links)) {
        if (!header || (maincolumn && link.main != maincolumn))
            continue;
        const Value value = i_dw_main->getitem(header, link.main);
        for (int row = first; row <= last; row++) {
            // Writing an equal value could still change the row's status, so such cells are left
            // out.
            if (identical(getitem(row, link.detail), value))
                continue;
            const bool untouched = getitemstatus(row, 0, Primary) == New;
            setcell(row, link.detail, value);
            if (untouched) // and so it stays; nobody has entered anything
                setitemstatus(row, 0, Primary, New);
        }
    }
}

void u_dw_detail::of_refresh_data_to_main(int row, int column)
{
    const Link *link = linkof(column);
    const int header = i_dw_main ? i_dw_main->getrow() : 0;
    // While a new line gets its defaults, i_b_filling keeps them from reaching the header.
    if (!link || !header || row < 1 || i_b_filling)
        return;
    const Value value = getitem(row, column);
    if (!identical(i_dw_main->getitem(header, link->main), value))
        i_dw_main->setitem(header, link->main, value);
}

int u_dw_detail::setitem(int row, Col column, const Value &value)
{
    // The row id is noted first, because after the base call the same number may belong to another
    // record.
    const qint64 record = getrowidfromrow(row);
    if (u_dw_custom::setitem(row, column, value) != 1)
        return -1;
    of_refresh_data_to_main(getrowfromrowid(record), columnnumber(column)); // a hook may have removed rows
    return 1;
}

int u_dw_detail::itemchanged(int row, const Item &dwo, const QString &data)
{
    const qint64 record = getrowidfromrow(row);
    const int answer = u_dw_custom::itemchanged(row, dwo, data);
    // Any other answer leaves the header as it is.
    if (answer == 0)
        of_refresh_data_to_main(getrowfromrowid(record), dwo.id);
    return answer;
}

int u_dw_detail::pfc_afterinsertrow(int row)
{
    {
        // The first entry of a list is no wish to change the header.
        const QScopedValueRollback filling(i_b_filling, true);
        u_dw_custom::pfc_afterinsertrow(row);
    }
    // This has to follow the defaults, so that the header's values win in the linked columns.
    of_refresh_data_from_main(row, row);
    return 0;
}

int u_dw_detail::pfc_paste_item(const QString &column, int clipboardrow)
{
    // The answer 0 makes of_paste skip a linked column, which keeps the header's value.
    return linkof(columnnumber(column)) ? 0 : u_dw_custom::pfc_paste_item(column, clipboardrow);
}
