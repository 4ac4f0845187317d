/*
 * Runs a header grid together with the grids of lines registered with it. When another row becomes
 * current, its linked values are used to read the lines, and a changed header value is copied into
 * them. Before a row is left, leave() accepts typed text and asks about unsaved changes. Saving
 * and deleting treat the header and its lines as one transaction: the grids' states are taken
 * first, and a failure rolls back the database and restores them. i_b_nocheck and i_b_saving keep
 * cursor moves inside these operations from asking the user again.
 */
#include "uibase/grid/u_dw_main.h"

#include "uibase/grid/m_dw_pop.h"
#include "uibase/grid/u_dw_detail.h"

#include "platform/ui/messagebox.h"
#include "platform/ui/window.h"
#include "services/messages.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

// Sets a flag for the rest of a block and then clears it, whatever it was before.
[[nodiscard]] static auto raised(bool &flag)
{
    flag = true;
    return qScopeGuard([&flag] { flag = false; });
}

u_dw_main::u_dw_main(ControlOwner *owner, const Design &design) : u_dw_custom(owner, design)
{
    i_i_sequencefilltype = 3;
}

int u_dw_main::constructor()
{
    u_dw_custom::constructor();
    if (!dataobject().isEmpty())
        modify(i_b_neededit ? "grid.readonly=no" : "grid.readonly=yes");
    return 0;
}

void u_dw_main::of_register(u_dw_detail *detail)
{
    if (detail)
        i_dw_detail.append(detail);
}

// --- lines follow ------------------------------------------------------------------

int u_dw_main::retrieve(const Arguments &args)
{
    // Reading moves the cursor, which would otherwise bring up the question about unsaved changes
    // in the middle of it.
    const auto nocheck = raised(i_b_nocheck);
    return u_dw_custom::retrieve(args);
}

int u_dw_main::rowfocuschanged(int row)
{
    // Relies on New and NewModified being the last values of RowStatus. Such a row is not stored
    // yet, so there are no lines to read for it.
    if (row < 1 || i_b_reset || getitemstatus(row, 0, Primary) >= New) {
        of_reset_detail_dw();
        return 0;
    }
    for (int index = 1; index <= i_dw_detail.size(); index++)
        of_dw_detail_retrieve(index, row);
    return 0;
}

void u_dw_main::of_dw_detail_retrieve(int index, int row)
{
    u_dw_detail &lines = *i_dw_detail.at(index - 1);
    QList<Value> v;
    for (const u_dw_detail::Pair &link : std::as_const(lines.i_links)) {
        if (!link.main) // of_register has reported the missing column
            return;
        v.append(getitem(row, link.main));
    }
    // The values stand in the order of the link names: "fplsh,khcode" calls pfc_retrieve2() with
    // fplsh first. Windows override these methods, so the order is part of their contract. Five
    // links are the limit.
    switch (v.size()) {
    case 0:
        return void(lines.retrieve());
    case 1:
        return void(lines.pfc_retrieve1(v[0]));
    case 2:
        return void(lines.pfc_retrieve2(v[0], v[1]));
    case 3:
        return void(lines.pfc_retrieve3(v[0], v[1], v[2]));
    case 4:
        return void(lines.pfc_retrieve4(v[0], v[1], v[2], v[3]));
    case 5:
        return void(lines.pfc_retrieve5(v[0], v[1], v[2], v[3], v[4]));
    }
}

void u_dw_main::of_reset_detail_dw()
{
    for (u_dw_detail *lines : std::as_const(i_dw_detail))
        lines->reset();
}

int u_dw_main::of_refresh_data_to_detail(int row, int detailrow, int index, int column, const Value &value)
{
    u_dw_detail &lines = *i_dw_detail.at(index - 1);
    const int theirs = lines.pairof(&u_dw_detail::Pair::main, column).detail;
    if (row < 1 || !theirs || detailrow < 1 || detailrow > lines.rowcount())
        return 0;
    if (u_dw_detail::canhold(lines, theirs, value))
        lines.follow(detailrow, theirs, value);
    return 1;
}

// The lines on the screen are those of the current row.
void u_dw_main::handdown(int row, int column)
{
    if (row < 1 || row != getrow())
        return;
    // Read back from the cell, so the lines get what was stored, which need not be what the caller
    // passed.
    const Value value = getitem(row, column);
    for (int index = 1; index <= i_dw_detail.size(); index++)
        for (int line = 1; of_refresh_data_to_detail(row, line, index, column, value) == 1;)
            line++;
}

int u_dw_main::setitem(int row, Col column, const Value &value)
{
    if (u_dw_custom::setitem(row, column, value) != 1)
        return -1;
    handdown(row, columnnumber(column));
    return 1;
}

int u_dw_main::itemchanged(int row, const Item &dwo, const QString &data)
{
    const int answer = u_dw_custom::itemchanged(row, dwo, data);
    if (answer == 0)
        handdown(row, dwo.id);
    return answer;
}

int u_dw_main::insertrow(int before)
{
    // leave() can remove a row, which shifts the numbers. If before is 5 and the unsaved new row 3
    // is dropped, the same record is then row 4, so it is found again by its id.
    const qint64 next = getrowidfromrow(before);
    if (!i_b_nocheck && leave(getrow()) == Leave::Stay)
        return -1;
    const int row = Grid::insertrow(getrowfromrowid(next));
    if (row > 0) {
        setitemstatus(row, 0, Primary, NewModified); // saved even if nothing is typed
        of_setmodifiedflag(true);
        // The user has already been asked. Without the flag, scrolltorow() would ask again, now
        // because of the new row itself.
        const auto nocheck = raised(i_b_nocheck);
        if (scrolltorow(row) == 1) // which has emptied the details
            beginlines(row);
    }
    // Told after the lines have begun, so that a linked value which the handler sets with
    // setitem() reaches them too.
    tell("pfc_afterinsertrow", &u_dw::pfc_afterinsertrow, row);
    return row;
}

void u_dw_main::beginlines(int row)
{
    for (int index = 1; index <= i_dw_detail.size(); index++) {
        u_dw_detail &lines = *i_dw_detail[index - 1];
        if (lines.i_b_always_need_retrieve)
            of_dw_detail_retrieve(index, row);
        else if (lines.i_b_onebyone && (lines.rowcount() || lines.insertrow(0) > 0) && i_b_needupdate)
            lines.setitemstatus(1, 0, Primary, DataModified); // the save inserts the record with the header first
    }
}

void u_dw_main::of_addrow_if_need()
{
    if (i_b_if_zerorow_then_addrow && rowcount() == 0)
        insertrow(0);
}

// --- unsaved changes ---------------------------------------------------------------

int u_dw_main::of_all_accept_text()
{
    if (accepttext() != 1)
        return -1;
    // The header's text is accepted first, and all_of() stops at the first refusal, so the grids
    // after it are not touched.
    return std::ranges::all_of(i_dw_detail, [](u_dw_detail *lines) { return lines->accepttext() == 1; }) ? 1 : -1;
}

bool u_dw_main::of_all_child_need_update() const
{
    return std::ranges::any_of(i_dw_detail, [](const u_dw_detail *lines) {
        return lines->i_b_needupdate && lines->modifiedcount() + lines->deletedcount() > 0;
    });
}

bool u_dw_main::of_all_need_update() const
{
    return (i_b_needupdate && modifiedcount() + deletedcount() > 0) || of_all_child_need_update();
}

u_dw_main::Leave u_dw_main::leave(int row)
{
    if (of_all_accept_text() != 1)
        return Leave::Stay;
    // Changed header rows stay in the grid when the cursor moves on, so they may wait if that
    // setting allows it. Lines are replaced by those of the next row, so changes in them always
    // count.
    if (!(i_b_allow_main_modified_changerow ? of_all_child_need_update() : of_all_need_update()))
        return Leave::Go;
    switch (messagebox("提示", "修改的数据没有保存，是否需要保存?", Question, YesNoCancel)) {
    case 1: {
        // The window may save by itself: 1 means it has done so, 0 leaves the work to
        // of_all_update(), and any other answer keeps the user on the row.
        const int saved = raiseevent(parentwindow(), "pfc_full_update"); // 0 in a window without that event
        return saved == 1 || (saved == 0 && of_all_update() == 1) ? Leave::Go : Leave::Stay;
    }
    case 2:
        // Without i_b_auto_restore the header row keeps its unsaved values, although the answer is
        // Dropped as well.
        if (i_b_auto_restore)
            of_restore_row_data(row);
        return Leave::Dropped;
    default:
        return Leave::Stay;
    }
}

int u_dw_main::of_all_changed_data_no_save(int row)
{
    const Leave answer = leave(row);
    // The cursor may not move after this, so the lines on the screen would still show the dropped
    // changes. Telling the event reads them again, for whichever row is current now.
    if (answer == Leave::Dropped)
        tell("rowfocuschanged", &GridCore::rowfocuschanged, getrow());
    return answer == Leave::Stay;
}

int u_dw_main::rowfocuschanging(int oldrow, int newrow)
{
    if (u_dw_custom::rowfocuschanging(oldrow, newrow) == 1)
        return 1;
    if (i_b_saving) // a refused save moves to the refused row, unless that drops unsaved lines
        return of_all_child_need_update();
    // leave() comes last because it may show a question and save. It is not reached when there is
    // no new row or when the caller has raised i_b_nocheck.
    return newrow && !i_b_nocheck && leave(oldrow) == Leave::Stay;
}

void u_dw_main::of_restore_row_data(int row)
{
    if (row < 1 || row > rowcount())
        return;
    // A new row has no stored values to go back to, so restoring it means removing it.
    if (getitemstatus(row, 0, Primary) >= New)
        takeout(row);
    else
        restorerow(row);
}

void u_dw_main::of_rollback()
{
    // The changes still count as unsaved while reset() and the reading move the cursor, and
    // dropping them is the purpose here.
    const auto nocheck = raised(i_b_nocheck);
    reset();
    pfc_retrieve();
}

// --- saving --------------------------------------------------------------------------

u_dw_main::States u_dw_main::states() const
{
    // Element 0 is the header and element i + 1 belongs to i_dw_detail[i]. The loops that restore
    // the states depend on this order.
    States states{getfullstate()};
    for (const u_dw_detail *lines : i_dw_detail)
        states.push_back(lines->getfullstate());
    return states;
}

int u_dw_main::of_all_update()
{
    if (of_all_accept_text() != 1)
        return -1;
    const bool lines = of_all_child_need_update();
    if (lines && !getrow()) {
        sqlca.rollback(); // the window may have taken the write lock
        f_msginfo("没有单据可以保存!");
        return -1;
    }

    // A refused save may move the cursor to another header and so read other lines. The old lines
    // are put back only if this record is still the current one.
    const qint64 record = getrowidfromrow(getrow());
    // Taken before New becomes NewModified below, so a failed save undoes that as well.
    const States before = states();
    if (lines && getitemstatus(getrow(), 0, Primary) == New)
        setitemstatus(getrow(), 0, Primary, NewModified); // no lines without their header
    if (!writeall() || !committed()) {
        sqlca.rollback();
        // Removes the numbers and keys that were filled in: they are free again, for other desks too.
        setfullstate(before[0], false);
        for (int i = 0; i < i_dw_detail.size() && getrowidfromrow(getrow()) == record; i++)
            i_dw_detail[i]->setfullstate(before[i + 1], false);
        return -1;
    }
    // update(true, false) leaves the statuses as they are. They are cleared only after the commit,
    // so that after a failure the same changes can be saved again.
    resetupdate();
    for (u_dw_detail *detail : std::as_const(i_dw_detail))
        detail->resetupdate();
    return 1;
}

bool u_dw_main::writeall()
{
    const QScopedValueRollback saving(i_b_saving, true);
    if (i_b_needupdate && update(true, false) != 1)
        return false;
    // The header has been written by now, because its lines may need the key it got in doing so.
    for (u_dw_detail *lines : std::as_const(i_dw_detail)) {
        if (!lines->issaved())
            continue;
        for (int row = 1; i_b_needupdate && row <= lines->rowcount(); row++)
            lines->followheader(getrow(), row); // the header may have just got its key
        // The header's status is not reset until the commit, so New or NewModified here still
        // tells that its record was inserted a moment ago.
        if (i_b_needupdate && lines->i_b_onebyone && getitemstatus(getrow(), 0, Primary) >= New)
            lines->joinrecord();
        if (lines->update(true, false) != 1)
            return false;
    }
    return true;
}

bool u_dw_main::committed()
{
    const SqlError failed = sqlca.commit();
    if (!failed)
        return true;
    // One commit covers the header and its lines, so each of the grids has to note the doubt.
    if (failed.code == Transaction::InDoubt) {
        of_notedoubt();
        for (u_dw_detail *lines : std::as_const(i_dw_detail))
            lines->of_notedoubt();
    }
    return !f_msgerr(sqlca.of_undo(failed));
}

// --- deleting ------------------------------------------------------------------------

// The user may mean only the line that the cursor is in.
QString u_dw_main::linesdeletedwith(int row) const
{
    int count = 0;
    // Each line whose status is not New adds 1: of four lines with one still untouched, 3 are
    // counted. Grids whose lines stay add nothing.
    for (const u_dw_detail *lines : i_dw_detail)
        for (int line = 1; line <= lines->rowcount() && !lines->i_b_dont_del_when_main_del; line++)
            count += lines->getitemstatus(line, 0, Primary) != New;
    if (!count)
        return {};
    const QString name = i_s_name_col.isEmpty() ? "这笔数据" : "“" + getitem(row, i_s_name_col).text() + "”";
    return "\r\n\r\n" + name + "和它的 " + QString::number(count) + " 行明细都会删除。" +
        (i_s_line_button.isEmpty() ? "" : "\r\n只删除一行，请按“" + i_s_line_button + "”。");
}

int u_dw_main::deleterow(int row)
{
    // The lines on the screen are deleted along with the row, so it has to be the current one
    // first. If the cursor cannot move there, nothing is deleted.
    if (row < 1 || row > rowcount() || (row != getrow() && scrolltorow(row) == -1))
        return -1;
    row = getrow(); // leaving a new row may have removed it, which changes this number
    if (ask("pfc_beforedeleterow", &u_dw::pfc_beforedeleterow, row) != 0)
        return -1;
    if (!i_b_nocheck && i_b_prompt_before_delete &&
        messagebox("提示:",
                   "确定要删除这笔数据吗?\r\n\r\n--如果你选择了确定，该数据将被删除，并且不可以恢复!" +
                       linesdeletedwith(row),
                   Question, OKCancel, 2) != 1)
        return -1;

    const auto nocheck = raised(i_b_nocheck);
    const States before = states();
    // The order matters: the handler may refuse first, then the lines go while their header is
    // still current, then the header, then the commit. The first failure skips the rest.
    if (ask("pfc_deleting", &u_dw_main::pfc_deleting, row) != 0 || !deletelines() || takeout(row) != 1 ||
        !committed()) {
        sqlca.rollback();
        setfullstate(before[0]);
        for (int i = 0; i < i_dw_detail.size(); i++)
            i_dw_detail[i]->setfullstate(before[i + 1]);
        return -1;
    }
    // Other header rows may still hold changes of their own.
    of_setmodifiedflag(modifiedcount() > 0);
    // takeout() raises no event, so the lines of the row that is now current are read here, or
    // emptied if no row is left.
    tell("rowfocuschanged", &GridCore::rowfocuschanged, getrow());
    if (rowcount() == 0)
        tell("pfc_zerorows", &u_dw::pfc_zerorows);
    return row;
}

// Removes a row, also from the table if it is stored there. Raises no event, since another row becomes current next.
int u_dw_main::takeout(int row)
{
    rowsmove(row, row, Primary, 1, Delete);
    // Without i_b_needupdate nothing is written to the table. resetupdate() then clears the record
    // of the deletion, so that it does not count as an unsaved change.
    return i_b_needupdate ? updatedeleted() : GridCore::resetupdate();
}

// Deletes the lines of the current header, including those that a filter hides.
bool u_dw_main::deletelines()
{
    if (getitemstatus(getrow(), 0, Primary) >= New) // what was read for a new header belongs to others
        return true;
    for (u_dw_detail *lines : std::as_const(i_dw_detail)) {
        if (lines->i_b_dont_del_when_main_del) { // they are read again in a moment, so changes are saved now
            if (lines->issaved() && lines->update(true, false) != 1)
                return false;
            continue;
        }
        lines->rowsmove(1, lines->rowcount(), Primary, 1, Delete);
        lines->rowsmove(1, lines->filteredcount(), Filter, 1, Delete);
        // Such a grid holds part of the header's own record, which takeout() deletes. A second
        // delete would find nothing.
        const bool samerecord = lines->i_b_onebyone && i_b_needupdate;
        if (lines->issaved() && !samerecord && lines->updatedeleted() != 1)
            return false;
    }
    return true;
}

// --- copies --------------------------------------------------------------------------

void u_dw_main::of_copy()
{
    if (i_dw_detail.isEmpty())
        return u_dw_custom::of_copy();
    if (of_all_accept_text() != 1)
        return;
    // With no current row the range runs from 1 to 0 and is empty.
    copyrows(std::max(1, getrow()), getrow());
    for (u_dw_detail *lines : std::as_const(i_dw_detail))
        if (lines->i_b_can_copy)
            lines->of_copy();
}

// Asks about unsaved lines first: otherwise the first new row would ask in the middle of pasting.
int u_dw_main::pfc_pastefromexcel()
{
    if (of_all_changed_data_no_save(getrow()))
        return 1;
    const QScopedValueRollback nodefaults(i_b_dddw_defaultvalue, false); // a new row gets only what the box has shown
    return u_dw_custom::pfc_pastefromexcel();
}

int u_dw_main::pfc_pastewithdetail()
{
    if (i_ds_clipboard && !isreadonly())
        of_pastewithdetail(*i_ds_clipboard);
    return 0;
}

void u_dw_main::of_pastewithdetail(const GridCore &rows)
{
    // The header goes first, so that the lines are pasted under it. They keep its linked values,
    // since pfc_paste_item() of the lines skips those columns.
    of_paste(rows);
    for (u_dw_detail *lines : std::as_const(i_dw_detail))
        if (lines->i_ds_clipboard)
            lines->pfc_paste(*lines->i_ds_clipboard);
}

void u_dw_main::preparepopup()
{
    u_dw_custom::preparepopup();
    // Copies the state of the plain paste entry, so the base class has to prepare the menu first.
    i_m_popup->m_pastewithdetail.setenabled(i_m_popup->m_paste.enabled());
}
