// Rows copied and pasted.

#include "uibase/grid/u_dw.h"

using namespace Qt::StringLiterals;

bool u_dw::isreadonly() const { return describe(u"grid.readonly"_s) == "yes"_L1; }

// Row 0 lies outside the rows, so of_paste then begins by inserting a row instead of overwriting
// the current one.
int u_dw::of_pasterow() const { return i_b_besiderows ? 0 : getrow(); }

int u_dw::pfc_copy()
{
    of_copy();
    return 0;
}

int u_dw::pfc_paste(GridCore &rows)
{
    if (!isreadonly())
        of_paste(rows);
    return 0;
}

int u_dw::pfc_pastefromexcel()
{
    if (!isreadonly())
        of_pastefromexcel();
    return 1;
}

// --- rows -------------------------------------------------------------------------

void u_dw::of_copy()
{
    if (accepttext() != -1)
        copyrows(1, rowcount());
}

void u_dw::copyrows(int first, int last)
{
    // The store is created once, from this grid's own syntax, so that its columns match those of
    // the copied rows. Later copies reuse it after a reset.
    if (!i_ds_clipboard) {
        QString error;
        i_ds_clipboard = std::make_unique<n_ds>();
        i_ds_clipboard->create(describe(u"grid.syntax"_s), error);
    }
    i_ds_clipboard->reset();
    rowscopy(first, last, Primary, *i_ds_clipboard, 1, Primary);
}

void u_dw::of_paste(const GridCore &rows)
{
    int target = of_pasterow();
    for (int row = 1; row <= rows.rowcount(); row++, target++) {
        // A target outside the rows is replaced by the row that insertrow returns. With 3 rows and
        // a target of 3, the first pasted row overwrites row 3 and the second is inserted.
        if ((target < 1 || target > rowcount()) && (target = insertrow(0)) < 1)
            return;
        for (int column = 1; column <= rows.definition().columncount(); column++)
            if (ask("pfc_paste_item", &u_dw::pfc_paste_item, rows.definition().column(column).name, row) == 1)
                setitem(target, column, rows.getcell(row, column));
    }
}
