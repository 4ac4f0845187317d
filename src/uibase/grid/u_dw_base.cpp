/*
 * Adds to the platform's grid a flag for unsaved changes, hooks around row operations and saving,
 * and a guard against storing new rows twice. Typing, setitem() and deletions raise the flag;
 * reading and resetupdate() clear it, and updateend() computes it anew. Hooks called with ask()
 * can refuse an operation, those called with tell() only hear of it. When the outcome of a save is
 * uncertain, of_notedoubt() keeps the keys of new rows, and the next update() looks for them in
 * the database before it saves.
 */
#include "uibase/grid/u_dw_base.h"

#include "platform/ui/keyboard.h"
#include "services/globals.h"
#include "services/messages.h"
#include "services/texts.h"

static Design ofclass(const Design &given)
{
    // The size given by the window takes precedence over these defaults, but both scroll bars are
    // switched on in any case.
    Design design = given.orelse(1349, 848, 10);
    design.hscrollbar = design.vscrollbar = true;
    return design;
}

u_dw_base::u_dw_base(ControlOwner *owner, const Design &design) : Grid(owner, ofclass(design)) { }

int u_dw_base::pfc_init()
{
    of_setmodifiedflag(false);
    return 0;
}

int u_dw_base::of_getparentwindow(Window *&window) const
{
    window = parentwindow();
    return window ? 1 : -1;
}

QString u_dw_base::initials(const QString &name) const { return f_getfirstletter(name); }

// --- rows -------------------------------------------------------------------------

int u_dw_base::insertrow(int before)
{
    const int row = Grid::insertrow(before);
    if (row > 0)
        tell("pfc_afterinsertrow", &u_dw_base::pfc_afterinsertrow, row);
    return row;
}

int u_dw_base::deleterow(int row)
{
    // 0 stands for the current row. It is resolved before the hook is asked, so that the hook gets
    // the real number.
    if (row == 0)
        row = getrow();
    if (ask("pfc_beforedeleterow", &u_dw_base::pfc_beforedeleterow, row) != 0)
        return -1;
    const int answer = Grid::deleterow(row);
    // The count of deleted rows decides, not the answer: a deletion that leaves nothing to be
    // deleted in the database does not raise the flag here.
    if (deletedcount() > 0)
        of_setmodifiedflag(true);
    if (rowcount() == 0)
        tell("pfc_zerorows", &u_dw_base::pfc_zerorows);
    return answer;
}

int u_dw_base::reset()
{
    const int answer = Grid::reset();
    tell("pfc_zerorows", &u_dw_base::pfc_zerorows);
    return answer;
}

int u_dw_base::filter()
{
    // Ids are compared because a row number can stay the same while another record moves there: if
    // row 3 is filtered out, the former row 4 may become row 3, and the windows have to hear of
    // it.
    const qint64 record = getrowidfromrow(getrow());
    const int answer = Grid::filter();
    if (getrowidfromrow(getrow()) != record)
        tell("rowfocuschanged", &GridCore::rowfocuschanged, getrow());
    if (rowcount() == 0)
        tell("pfc_zerorows", &u_dw_base::pfc_zerorows);
    return answer;
}

int u_dw_base::setitem(int row, Col column, const Value &value)
{
    if (Grid::setitem(row, column, value) != 1)
        return -1;
    of_setmodifiedflag(true);
    return 1;
}

void u_dw_base::of_setmodifiedflag(bool modified)
{
    // Only a real change of the flag raises a hook, so typing ten letters reports the first one.
    // The flag is set before the hook runs; a hook that sets it to the same value again returns
    // here.
    if (ib_modified == modified)
        return;
    ib_modified = modified;
    if (modified)
        tell("pfc_modified", &u_dw_base::pfc_modified);
    else
        tell("pfc_nomodified", &u_dw_base::pfc_nomodified);
}

bool u_dw_base::of_isedited(const QStringList &beside) const
{
    // Looks for changed cells in the rows of the primary buffer, leaving out the columns named in
    // `beside`. Deleted rows do not count.
    for (int column = 1; column <= definition().columncount(); column++) {
        if (beside.contains(definition().column(column).name, Qt::CaseInsensitive))
            continue;
        for (int row = 1; row <= rowcount(); row++)
            if (getitemstatus(row, column, Primary) == DataModified)
                return true;
    }
    return false;
}

// --- what is typed ----------------------------------------------------------------

int u_dw_base::editchanged(int, const Item &, const QString &)
{
    of_setmodifiedflag(true);
    return 0;
}

int u_dw_base::itemchanged(int, const Item &, const QString &)
{
    of_setmodifiedflag(true);
    return 0;
}

int u_dw_base::of_setentertotab(bool on)
{
    ib_entertotab = on;
    return 1;
}

void u_dw_base::previouscell()
{
    // Shift encloses Tab, so that the grid receives Shift+Tab, and it has to be released at the
    // end or it would affect the next keys.
    sendkey(ShiftKey, 0);
    sendkey(TabKey, 0);
    sendkey(TabKey, 2);
    sendkey(ShiftKey, 2);
}

// --- reading and saving -------------------------------------------------------------

int u_dw_base::retrievestart()
{
    // Kept for retrieveend(), which compares it with the current row after reading.
    i_l_row_of_before_retrieve = getrow();
    return 0;
}

int u_dw_base::retrieveend(int rowcount)
{
    of_setmodifiedflag(false);
    // retrieve() has raised this event only if the number of the current row changed, but all rows are new.
    if (!i_l_row_of_before_retrieve || i_l_row_of_before_retrieve == getrow())
        tell("rowfocuschanged", &GridCore::rowfocuschanged, getrow());
    if (rowcount == 0)
        tell("pfc_zerorows", &u_dw_base::pfc_zerorows);
    return 0;
}

// Reads the rows again with `read` and returns to the same record and scroll position. Records are
// recognized by their keys, as row numbers mean nothing after reading, so the definition needs key
// columns.
void u_dw_base::of_reread(const std::function<void()> &read)
{
    const auto keyof = [this](int row) {
        QStringList key;
        for (const GridObject *column : keys())
            key.append(getitem(row, column->name).text());
        return key;
    };
    const auto rowof = [&](const QStringList &key) {
        int row = rowcount();
        while (row > 0 && keyof(row) != key)
            row--;
        return row;
    };
    // All of this has to be noted before read() replaces the rows.
    const int row = getrow(), column = getcolumn(), first = describe("grid.firstrowonpage").toInt();
    const int across = describe("grid.horizontalscrollposition").toInt();
    const bool left = iscellleft();
    const QStringList record = row ? keyof(row) : QStringList(), top = row ? keyof(first) : QStringList();
    read();
    sort();
    const int same = row ? rowof(record) : 0;
    // If the record is gone, the old row number is used as far as it exists: row 8 becomes row 5
    // when only 5 rows are left.
    moveto(same > 0 ? same : std::min(row, rowcount()), column);
    const int there = first > 1 ? rowof(top) : 1;
    if (row) // so that nothing moves on the screen
        showagain(there ? there : first + getrow() - row, across);
    // The cell is also left if the record has disappeared, because the current row is then another
    // record.
    if (left || (row && !same))
        leavecell();
}

int u_dw_base::update(bool accept, bool resetflag)
{
    // Typed text is accepted first, so that the hook and the save see it.
    if ((accept && accepttext() == -1) || of_wouldsavetwice())
        return -1;
    // Only a negative answer refuses here, and the caller receives it, whereas pfc_beforedeleterow
    // refuses with anything but 0.
    const int refused = ask("pfc_beforeupdate", &u_dw_base::pfc_beforeupdate, accept, resetflag);
    if (refused < 0)
        return refused;
    const int answer = Grid::update(accept, resetflag);
    if (answer == 1)
        tell("pfc_afterupdate", &u_dw_base::pfc_afterupdate);
    return answer;
}

int u_dw_base::updateend(int, int, int)
{
    // Changes may remain unsaved after an update, so the counts decide instead of a plain false.
    of_setmodifiedflag(modifiedcount() + deletedcount() > 0);
    return 0;
}

int u_dw_base::resetupdate()
{
    const int answer = Grid::resetupdate();
    of_setmodifiedflag(false);
    return answer;
}

QList<const GridObject *> u_dw_base::keys() const
{
    QList<const GridObject *> keys;
    for (int column = 1; column <= definition().columncount(); column++)
        if (definition().column(column).is(Prop::Key))
            keys.append(&definition().column(column));
    return keys;
}

// Null for a key of several columns. Such keys are not allocated, so storing a row twice fails by itself.
const GridObject *u_dw_base::onlykey() const
{
    const QList<const GridObject *> all = keys();
    return all.size() == 1 ? all.first() : nullptr;
}

// Notes the key of each row that still counts as new, under its row id, for of_wouldsavetwice().
// Without a single key column it notes nothing.
void u_dw_base::of_notedoubt()
{
    const GridObject *const key = onlykey();
    for (int row = 1; key && row <= rowcount(); row++)
        if (getitemstatus(row, 0, Primary) == NewModified)
            i_doubted.insert(getrowidfromrow(row), getitem(row, key->name));
}

bool u_dw_base::of_wouldsavetwice()
{
    QList<Value> keys; // of the rows that are still there
    // A noted row that has been removed since will not be inserted again, so its key is not looked
    // up: of three noted rows with one deleted, two keys are counted.
    for (auto each = i_doubted.cbegin(); each != i_doubted.cend(); ++each)
        if (getrowfromrowid(each.key()))
            keys.append(each.value());
    if (keys.isEmpty())
        return false;
    // onlykey() is not null here, since of_notedoubt() notes rows only if there is a single key
    // column.
    const QString count =
        "select count(*) from " + describe("grid.updatetable") + " where " + onlykey()->updatecolumn + " in (:keys)";
    int stored = 0;
    SqlError failed = sqlca.exec("begin");
    if (!failed)
        failed = sqlca.read(count, {keys}, {&stored});
    if (!failed && !stored) {
        // None of the keys is stored, so the doubt is settled and later updates need not ask the
        // database.
        i_doubted.clear();
        return false;
    }
    // A failed check stops the save just like a key that was found, because the rows might be
    // stored already. The noted keys stay, so the next update() checks again.
    f_msginfo(sqlca.of_undo(failed ? failed.text : "单据状态已经改变，请重新打开本单据!"));
    return true;
}

bool u_dw_base::of_getdatafromsql(const QString &as_sql, QString &as_err)
{
    if (!f_gridfromsql(*this, as_sql, as_err, sqlca))
        return false;
    // Reads only after the grid could be built from the statement. The result true refers to that,
    // not to the answer of retrieve().
    retrieve();
    return true;
}
