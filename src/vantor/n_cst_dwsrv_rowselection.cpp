/*
 * Turns a grid's mouse and focus events into selected rows. A left click or a right press goes
 * through of_rowselect to the function for the current style; a move of the current row without a
 * click goes through of_keybrowselect. In the extended style, a press that may begin a drag is
 * stored by wait(), and of_buttonup carries it out at the release.
 */
#include "vantor/n_cst_dwsrv_rowselection.h"

#include "platform/ui/application.h"
#include "platform/ui/keyboard.h"

int n_cst_dwsrv_rowselection::of_setrequestor(Grid *adw_requestor)
{
    if (isinvalid(adw_requestor))
        return -1;
    idw_requestor = adw_requestor;
    return 1;
}

int n_cst_dwsrv_rowselection::of_setstyle(int ai_style)
{
    if (ai_style < single || ai_style > extended)
        return -1;
    ii_style = ai_style;
    return 1;
}

int n_cst_dwsrv_rowselection::of_setkeyboard(bool ab_switch)
{
    ib_keyboard = ab_switch;
    return 1;
}

int n_cst_dwsrv_rowselection::pfc_clicked(int, int, int al_row, const Item &adwo_obj)
{
    if (isinvalid(idw_requestor) || adwo_obj.type.isEmpty() || al_row < 1)
        return -1;
    // Set before selecting, since that may move the current row, and pfc_rowfocuschanged must then
    // recognise the click and not select a second time.
    il_currclickedrow = al_row;
    return of_rowselect(al_row);
}

void n_cst_dwsrv_rowselection::pfc_lbuttondown(int, int, int)
{
    ib_lbuttonpressed = true;
    ib_rbuttonpressed = false;
}

void n_cst_dwsrv_rowselection::pfc_rbuttondown(int, int, int al_row, const Item &)
{
    ib_rbuttonpressed = true;
    ib_lbuttonpressed = false;
    if (isinvalid(idw_requestor) || al_row < 1)
        return;
    il_currclickedrow = al_row; // even to the right of the last column, where a left click does nothing
    of_rowselect(al_row);
}

void n_cst_dwsrv_rowselection::pfc_lbuttonup(int, int, int)
{
    // The flags must be cleared first, or of_rowselectext would take the stored click for a new
    // press and put it off again.
    ib_lbuttonpressed = ib_rbuttonpressed = false;
    of_buttonup();
}

void n_cst_dwsrv_rowselection::pfc_rbuttonup(int ai_xpos, int ai_ypos, int, const Item &)
{
    pfc_lbuttonup(0, ai_xpos, ai_ypos);
}

int n_cst_dwsrv_rowselection::pfc_rowfocuschanged(int al_row)
{
    if (isinvalid(idw_requestor))
        return -1;
    // When a row is deleted, another one gets the focus, but is not selected.
    const int rowcount = idw_requestor->rowcount();
    // With 10 rows before and row 5 current, a change to row 4 or row 1 with 9 rows left counts as
    // a deletion; a change to row 6 does not.
    const bool deleted = rowcount == il_prevrowcount - 1 && (al_row == il_prevrow - 1 || al_row == 1);
    const bool clicked = il_currclickedrow == al_row;
    const int result = ib_keyboard && !deleted && !clicked ? of_keybrowselect(al_row) : 1;
    // A click excuses one change of row, so coming back to the same row by keyboard selects it
    // again.
    il_currclickedrow = 0;
    il_prevrow = al_row;
    il_prevrowcount = rowcount;
    return result;
}

int n_cst_dwsrv_rowselection::of_invertselection()
{
    if (isinvalid(idw_requestor))
        return -1;
    idw_requestor->setredraw(false);
    for (int row = 1; row <= idw_requestor->rowcount(); ++row)
        idw_requestor->selectrow(row, !idw_requestor->isselected(row));
    idw_requestor->setredraw(true);
    return 1;
}

int n_cst_dwsrv_rowselection::of_selectedcount(QList<int> &al_selectedrows)
{
    if (isinvalid(idw_requestor))
        return -1;
    int count = 0;
    // Entries past the count keep their old values, so callers must go by the result: a list of 5
    // with 3 rows selected still has its last two.
    for (int row = 0; (row = idw_requestor->getselectedrow(row)) > 0; ++count)
        if (count < al_selectedrows.size())
            al_selectedrows[count] = row;
        else
            al_selectedrows.append(row);
    return count;
}

int n_cst_dwsrv_rowselection::of_rowselect(int al_row)
{
    switch (ii_style) {
    case single:
        return of_rowselectsingle(al_row);
    case multiple:
        return of_rowselectmulti(al_row);
    default:
        return of_rowselectext(al_row, iskeydown(CtrlKey), iskeydown(ShiftKey));
    }
}

int n_cst_dwsrv_rowselection::of_rowselectsingle(int al_row)
{
    if (isinvalid(idw_requestor) || al_row < 0)
        return -1;
    idw_requestor->selectrow(0, false);
    idw_requestor->selectrow(al_row, true);
    makecurrent(al_row);
    return 1;
}

int n_cst_dwsrv_rowselection::of_rowselectmulti(int al_row)
{
    if (isinvalid(idw_requestor) || al_row < 0)
        return -1;
    idw_requestor->selectrow(al_row, !idw_requestor->isselected(al_row));
    makecurrent(al_row);
    return 1;
}

// Runs twice for a click that is put off: at the press it stores the row and keys, and at the
// release of_buttonup calls it again with the button flags cleared. Ctrl and a click on row 3 thus
// toggle row 3 at the release, while a plain click on an unselected row selects it at the press.
int n_cst_dwsrv_rowselection::of_rowselectext(int al_row, bool ab_cntrlpressed, bool ab_shiftpressed)
{
    if (isinvalid(idw_requestor) || al_row < 0)
        return -1;
    const bool selected = idw_requestor->isselected(al_row);
    const bool plain = !ab_cntrlpressed && !ab_shiftpressed;

    // The press may begin a drag of the selected rows, so they stay selected until the release.
    const bool toggles = ab_cntrlpressed && !ab_shiftpressed;
    if ((toggles && (ib_lbuttonpressed || ib_rbuttonpressed)) || (plain && selected && ib_lbuttonpressed)) {
        wait(al_row, ab_cntrlpressed, ab_shiftpressed);
        return 1;
    }
    // Drops a click that was still waiting, so that the release does not select again.
    wait(0, false, false);
    if (plain && selected && ib_rbuttonpressed) // it opens a menu for all selected rows
        return 1;

    if (ab_shiftpressed) {
        // Shift alone replaces the selection with the range; with Ctrl the range is added to it.
        if (!ab_cntrlpressed)
            idw_requestor->selectrow(0, false);
        selectfromanchor(al_row);
        makecurrent(al_row);
        return 1;
    }
    // Shift leaves the anchor where it is: after a click on row 3, Shift with row 7 selects 3 to
    // 7, and Shift with row 1 then selects 1 to 3.
    il_anchorrow = al_row;
    return toggles ? of_rowselectmulti(al_row) : of_rowselectsingle(al_row);
}

int n_cst_dwsrv_rowselection::of_keybrowselect(int al_row)
{
    switch (ii_style) {
    case single:
        return of_rowselectsingle(al_row);
    case multiple:
        // In this style the keyboard moves the current row without selecting.
        return -1;
    default:
        return of_keybrowselectext(al_row, iskeydown(CtrlKey), iskeydown(ShiftKey));
    }
}

// Shift selects the range from the anchor, with or without Ctrl. Ctrl alone leaves both selection
// and anchor as they are. Without either key, the row becomes the anchor and the one selected row.
int n_cst_dwsrv_rowselection::of_keybrowselectext(int al_row, bool ab_cntrlpressed, bool ab_shiftpressed)
{
    if (isinvalid(idw_requestor) || al_row < 1)
        return -1;
    wait(0, false, false);
    if (ab_shiftpressed) {
        idw_requestor->selectrow(0, false);
        selectfromanchor(al_row);
    } else if (!ab_cntrlpressed) {
        il_anchorrow = al_row;
        return of_rowselectsingle(al_row);
    }
    makecurrent(al_row);
    return 1;
}

int n_cst_dwsrv_rowselection::of_buttonup()
{
    if (isinvalid(idw_requestor))
        return -1;
    const int result = ii_style == extended && il_prevclickedrow > 0
        ? of_rowselectext(il_prevclickedrow, ib_prevcntrl, ib_prevshift)
        : 1;
    wait(0, false, false);
    return result;
}

void n_cst_dwsrv_rowselection::selectfromanchor(int row)
{
    const int anchor = il_anchorrow > 0 ? il_anchorrow : row;
    idw_requestor->setredraw(false);
    for (int i = std::min(anchor, row); i <= std::max(anchor, row); ++i)
        idw_requestor->selectrow(i, true);
    idw_requestor->setredraw(true);
}

void n_cst_dwsrv_rowselection::makecurrent(int row)
{
    // During a change of the row, the new row is normally current already, and this avoids moving
    // to it again.
    if (idw_requestor->getrow() != row)
        idw_requestor->scrolltorow(row);
}

void n_cst_dwsrv_rowselection::wait(int row, bool cntrl, bool shift)
{
    il_prevclickedrow = row;
    ib_prevcntrl = cntrl;
    ib_prevshift = shift;
}
