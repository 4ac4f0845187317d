/*
 * Moves between cells by keyboard, fills or empties whole grids, and replaces the text of
 * duplicate-key errors. A key that moved the cell returns 1; the others are passed on or left to
 * the grid.
 */
#include "uicustom/u_custom_dw.h"

#include "platform/ui/keyboard.h"
#include "platform/ui/messagebox.h"

int u_custom_dw::constructor()
{
    tell("pfc_init", &u_dw_base::pfc_init);
    return 0;
}

void u_custom_dw::of_insertrows(int before, int count)
{
    for (int i = 0; i < count; ++i)
        insertrow(before);
}

int u_custom_dw::of_delete_all_row()
{
    int deleted = 0;
    // Going down keeps the remaining numbers valid; going up would skip the row that slides into a
    // deleted one's place.
    for (int row = rowcount(); row > 0; --row)
        deleted += deleterow(row) == 1;
    return deleted;
}

int u_custom_dw::of_set_col_item(int column, const Value &value)
{
    for (int row = 1; row <= rowcount(); ++row)
        if (Grid::setitem(row, column, value) != 1) // what fits the first row fits all
            return -1;
    if (rowcount() > 0)
        of_setmodifiedflag(true);
    return 1;
}

void u_custom_dw::setenabled(bool enable)
{
    // Compared before the base call, which changes enabled(), so that pfc_enable runs only on a
    // real change.
    const bool changes = enable != enabled();
    u_dw_base::setenabled(enable);
    if (changes)
        pfc_enable(enable);
}

int u_custom_dw::pfc_enable(bool enable)
{
    messagebox("", enable ? "true" : "false");
    return 0;
}

int u_custom_dw::keydown(int key, int flags)
{
    if (!flags) {
        const int length = int(gettext().size());
        if (key == LeftKey && position() == 1) {
            previouscell();
            return 1;
        }
        if (key == EnterKey && !enter_to_tab)
            return 0;
        // In a text of 3 characters Right leaves the cell at position 4, or when all 3 are
        // selected; in an empty one, at once.
        if (key == EnterKey || (key == RightKey && (position() > length || selectedlength() == length))) {
            sendkey(TabKey);
            return 1;
        }
    }
    tell("keyup", &u_dw_base::keyup, key, flags);
    return 0;
}

QString u_custom_dw::of_explain(int code, const QString &text, int row)
{
    const bool duplicate = code == Transaction::DuplicateKey || code == Transaction::DuplicateIndex;
    return duplicate ? "不允许重复的项目，出现重复值!" : u_dw_base::of_explain(code, text, row);
}
