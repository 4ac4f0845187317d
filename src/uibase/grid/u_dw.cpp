/*
 * Ties the events of a grid to the hooks that windows override, and to its menu, sorting and
 * column widths. The constructor event runs the hooks in a fixed order: pfc_init() creates the
 * services that pfc_after_version_control() uses, and between them the window may adapt the
 * definition. A typed value passes through itemchanged(), which calls the hooks and then refreshes
 * linked columns; a value set by code passes through setitem(), which stores it before it calls
 * pfc_itemchanged().
 */
#include "uibase/grid/u_dw.h"

#include "uibase/grid/m_dw_pop.h"
#include "uibase/grid/u_dw_srv.h"

#include "platform/grid/messageboxes.h"
#include "platform/ui/application.h"
#include "platform/ui/frame.h"
#include "platform/value/convert.h"
#include "services/colwidth.h"

#include <QScopedValueRollback>

using namespace Qt::StringLiterals;

u_dw::u_dw(ControlOwner *owner, const Design &design) : u_dw_base(owner, design) { }

// Defined here because the header only declares m_dw_pop and u_dw_srv, and a unique_ptr needs the
// complete type to delete its object.
u_dw::~u_dw() = default;

// --- beginning and end ----------------------------------------------------------

int u_dw::constructor()
{
    i_nvo_resize.of_register(this, akleft, aktop, akright, akbottom);
    // Has to be set before pfc_after_version_control(), which loads the column widths under this
    // key; destructor() saves them under the same one.
    i_s_id = parentwindow()->classname() + u'_' + classname();
    tell("pfc_init", &u_dw::pfc_init);
    of_set_modified_item_color(i_l_modified_data_color);
    if (i_b_twocolor_gridrow)
        of_twocolorrow();
    if (i_b_autodecimalformat)
        of_autodecimalformat();
    tell("pfc_version_control", &u_dw::pfc_version_control);
    tell("pfc_after_version_control", &u_dw::pfc_after_version_control);
    if (useappbkcolor && gnv_app.il_dw_bk_color != NoColour)
        modify(u"grid.color=%1"_s.arg(gnv_app.il_dw_bk_color));
    return 0;
}

int u_dw::pfc_init()
{
    i_dwsrv = std::make_unique<u_dw_srv>();
    if (describe(u"grid.processing"_s) == "1"_L1) {
        i_m_popup = std::make_unique<m_dw_pop>(*this);
        // The menu key acts like a right click on the current row. rbuttonup() ignores the
        // coordinates, so 0 and 0 will do.
        onmenukey(*this, [this] { return rbuttonup(0, 0, getrow(), {}); });
    }
    return u_dw_base::pfc_init();
}

int u_dw::pfc_after_version_control()
{
    i_dwsrv->of_registerdw(this);
    i_dwsrv->of_decode_detail_cols(*this);
    f_loadcolwidth(i_s_id, *this);
    return 0;
}

int u_dw::destructor()
{
    f_savecolwidth(i_s_id, *this);
    return 0;
}

int u_dw::of_changepopup(std::unique_ptr<Menu> popup)
{
    if (!popup)
        return -1;
    // The grid owns the menu from here on, and the one stored before is destroyed.
    om_popup = std::move(popup);
    return 1;
}

int u_dw::resize(int, int, int)
{
    i_nvo_resize.of_update_anchor_rules();
    return 0;
}

int u_dw::other(int wparam, int lparam)
{
    if (message.number == wm_parentresize)
        i_nvo_resize.pfc_parent_resize(wparam, lparam);
    return 0;
}

// --- rows -------------------------------------------------------------------------

int u_dw::setitem(int row, Col column, const Value &value)
{
    if (u_dw_base::setitem(row, column, value) != 1)
        return -1;
    // `column` may be given in another form than its name, but the hook gets the name from the
    // definition.
    const QString name = definition().column(columnnumber(column)).name;
    tell("pfc_itemchanged", &u_dw::pfc_itemchanged, row, name, totext(value));
    return 1;
}

// Anything but 0 refuses the move. Without a current row (`oldrow` 0) it is allowed, so that the
// grid can get its first one.
int u_dw::rowfocuschanging(int oldrow, int) { return i_b_dont_scrollrow && oldrow > 0; }

// --- what is typed ----------------------------------------------------------------

int u_dw::editchanged(int row, const Item &dwo, const QString &data)
{
    u_dw_base::editchanged(row, dwo, data);
    if (istypable(row, dwo.id) && getchild(dwo.id) && !definition().column(dwo.id).is(Prop::DddwShowList))
        modify(dwo.name + ".dddw.showlist=yes"_L1); // the list opens while the user types
    return 0;
}

int u_dw::itemchanged(int row, const Item &dwo, const QString &data)
{
    // Row numbers shift when a hook removes rows: if row 2 goes while row 5 is edited, the record
    // is found again as row 4. If the record itself is gone, the result is 0 and no link is
    // refreshed.
    const qint64 record = getrowidfromrow(row);
    u_dw_base::itemchanged(row, dwo, data);
    tell("pfc_itemchanged", &u_dw::pfc_itemchanged, row, dwo.name, data);
    tell("pfc_after_itemchanged", &u_dw::pfc_after_itemchanged, dwo.name, row);
    if (const int now = getrowfromrowid(record)) // a hook may have removed rows
        of_refreshlink(now, dwo.name, data);
    return 0;
}

int u_dw::pfc_after_itemchanged(const QString &, int)
{
    accepttext();
    return 0;
}

// --- searching ----------------------------------------------------------------------

QString u_dw::of_getcolnamebyfieldname(const QString &field) const
{
    for (int column = 1; column <= definition().columncount(); column++)
        if (!definition().column(column).updatecolumn.compare(field, Qt::CaseInsensitive))
            return definition().column(column).name;
    return {};
}

Item u_dw::of_getdwofromname(const QString &column) const
{
    const int number = columnnumber(column);
    const bool found = number >= 1 && number <= 48 && definition().column(number).name == column;
    return itemof(found ? &definition().column(number) : nullptr);
}

int u_dw::of_fulltextfind(const QString &text) const
{
    // Searches what the cells display, not the stored values. An empty `text` is contained in any
    // cell, so it finds row 1 if the grid shows a cell there.
    const QList<const GridObject *> cells = u_dw_srv::of_shown(*this);
    for (int row = 1; row <= rowcount(); row++)
        for (const GridObject *cell : cells)
            if (displaytext(*cell, row).contains(text, Qt::CaseInsensitive))
                return row;
    return 0;
}

// --- mouse --------------------------------------------------------------------------

int u_dw::doubleclicked(int, int, int, const Item &dwo)
{
    const GridObject *column = definition().find(dwo.name.chopped(std::min(dwo.name.size(), qsizetype(2)))); // kxxm_t
    // The hook is asked last, so it hears only of double clicks that would really sort.
    if (!i_b_doubleclicksort || dwo.type != "text"_L1 || !column || column->band != "detail"_L1 ||
        (column->type != GridObject::Column && column->type != GridObject::Compute) ||
        ask("pfc_beforte_doubleclickedsort", &u_dw::pfc_beforte_doubleclickedsort, column->name) != 0)
        return 0;
    // The first double click on a heading sorts ascending, the next descending, the third
    // ascending again; another heading starts with ascending. For the column code the first two
    // give "naturalorder(code) a" and "naturalorder(code) d".
    const bool again = i_s_old_sort_col == column->name && i_s_old_sort_order == "a"_L1;
    i_s_old_sort_col = column->name;
    i_s_old_sort_order = again ? u"d"_s : u"a"_s;
    // Only codes: other texts may hold decimals, and 1.25L comes before 1.5L.
    const bool iscode = column->name.endsWith("dm"_L1) || column->name == "code"_L1;
    setsort((iscode ? u"naturalorder(%1) %2"_s : u"%1 %2"_s).arg(i_s_old_sort_col, i_s_old_sort_order));
    sort();
    return 0;
}

int u_dw::rbuttonup(int, int, int row, const Item &dwo)
{
    if (!i_m_popup)
        return 0;
    // The menu is for the cell under the pointer, or for all selected rows if it is in one of them.
    const int boxes = messageboxes; // answering one moves the pointer away, and the menu would open there
    // A click outside the rows moves nothing. If the grid refuses to leave the current cell, or a
    // message box has appeared meanwhile, no menu opens.
    if (row > 0 && !isselected(row) && (moveto(row, dwo.id) == -1 || boxes != messageboxes))
        return 1;
    if (Frame::current()) { // otherwise the program is starting or quitting
        // The old value returns at the end of this block, so the flag holds for preparepopup() and
        // for what runs within popmenu().
        const QScopedValueRollback beside(i_b_besiderows, row < 1);
        preparepopup();
        i_m_popup->m_data.popmenu();
    }
    return 1;
}

// Called before each opening, since the clipboard and the read-only state may have changed.
// i_ds_clipboard is null until the first copy and has to be tested before its rows are counted.
void u_dw::preparepopup()
{
    i_m_popup->m_printtitleset.setenabled(i_u_dw_pm && i_u_dw_pm->i_b_use_keyword);
    i_m_popup->m_copy.setenabled(i_b_can_copy);
    i_m_popup->m_paste.setenabled(i_b_can_copy && !isreadonly() && i_ds_clipboard && i_ds_clipboard->rowcount() > 0);
    i_m_popup->m_pastefromexcel.setenabled(i_b_can_copyfromexcel && !isreadonly());
}
