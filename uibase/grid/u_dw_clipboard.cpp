// Rows copied and pasted, and texts from spreadsheets.

#include "uibase/grid/u_dw.h"
#include "uibase/grid/u_dw_srv.h"

#include "platform/ui/keyboard.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

bool u_dw::isreadonly() const { return describe(u"grid.readonly"_s) == "yes"_L1; }

int u_dw::pfc_copy()
{
    of_copy();
    return 0;
}

// A read-only grid ignores the paste, and the answer is 0 either way.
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
    // Refused text ends the copy before the reset below, so the clipboard keeps its earlier rows.
    if (accepttext() == -1)
        return;
    // The store takes its columns from the grid's syntax at the first copy; later copies only
    // empty and refill it.
    if (!i_ds_clipboard) {
        QString error;
        i_ds_clipboard = std::make_unique<n_ds>();
        i_ds_clipboard->create(describe(u"grid.syntax"_s), error);
    }
    i_ds_clipboard->reset();
    rowscopy(1, rowcount(), Primary, *i_ds_clipboard, 1, Primary);
}

// Overwrites from the current row down and appends once the rows run out. With 3 rows, row 2
// current and 4 rows copied, rows 2 and 3 are overwritten and two are added.
void u_dw::of_paste(const GridCore &rows)
{
    int target = getrow();
    for (int row = 1; row <= rows.rowcount(); row++, target++) {
        if ((target < 1 || target > rowcount()) && (target = insertrow(0)) < 1)
            return;
        // Columns are matched by number, and pfc_paste_item is asked for each cell. Only an answer
        // of 1 lets the value through.
        for (int column = 1; column <= rows.definition().columncount(); column++)
            if (ask("pfc_paste_item", &u_dw::pfc_paste_item, rows.definition().column(column).name, row) == 1)
                setitem(target, column, rows.getcell(row, column));
    }
}

// --- texts: lines of cells with tabs between ---------------------------------------

void u_dw::of_pastefromexcel()
{
    QStringList lines = clipboardtext().split("\r\n"_L1);
    // A closing line break leaves an empty last piece that would otherwise count as a row. An
    // empty clipboard gives just that piece, so nothing is pasted.
    if (lines.last().isEmpty())
        lines.removeLast();
    const int first = getcolumn();
    int row = getrow();
    for (const QString &line : std::as_const(lines)) {
        if ((row < 1 || row > rowcount()) && (row = insertrow(0)) < 1)
            return;
        scrolltorow(row);
        // Each line starts again in the column that was current before the paste, or, if there was
        // none, in the one current after scrolling.
        int column = first ? first : getcolumn();
        QStringList cells = line.split(u'\t');
        if (cells.last().isEmpty()) // nothing behind the last tab, or an empty line: what is there stays
            cells.removeLast();
        for (const QString &cell : std::as_const(cells)) {
            if (column < 1)
                break;
            of_setitem(row, column, cell);
            column = i_dwsrv->of_findnextvisiblecol(column);
        }
        row++;
    }
}

// Converts one cell's text by column: a listed display text becomes its key, character columns
// take the text untrimmed, and the rest get it trimmed.
int u_dw::of_setitem(int row, int column, const QString &text)
{
    const GridObject &object = definition().column(column);
    const QString trimmed = text.trimmed();
    if (const GridCore *list = getchild(column)) {
        const int listed = list->findvalue(object.text(Prop::DddwDisplayColumn), trimmed, 1, list->rowcount());
        if (listed > 0) {
            const QString name = object.name;
            const Value key = list->getcell(listed, object.text(Prop::DddwDataColumn));
            const int answer = setitem(row, column, key);
            of_refreshlink(row, name, key);
            return answer;
        }
        if (!object.is(Prop::DddwAllowEdit))
            return -1;
    }
    if (object.coltype.kind == ColType::Char)
        return setitem(row, column, text);
    // A blank cell leaves the old value of a column that holds no characters.
    if (trimmed.isEmpty())
        return -1;
    // Commas go only where they part groups of three: "1,234.5" becomes "1234.5", while "1,23" is
    // passed on as it stands.
    static const QRegularExpression grouped(u"^[-+]?\\d{1,3}(,\\d{3})+(\\.\\d*)?$"_s);
    return setitem(row, column, grouped.match(trimmed).hasMatch() ? QString(trimmed).remove(u',') : trimmed);
}
