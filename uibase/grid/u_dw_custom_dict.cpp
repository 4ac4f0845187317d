// Code lists, line numbers and keys.

#include "uibase/data/n_custom_message.h"
#include "uibase/grid/u_dw_custom.h"

#include "services/messages.h"
#include "services/sequence.h"

using namespace Qt::StringLiterals;

// --- code lists ---------------------------------------------------------------------

// Without its list a column would take any text for a code, so the user has to know.
static int unlisted(const QString &error)
{
    // Without a connection no message appears, but the caller still gets -1.
    if (sqlca.isconnected())
        f_msgerr(error);
    return -1;
}

// Looks up the names of all columns in t_dictlist with one query and gives each match its list.
// Answers 1 if there was a match, 0 if none and -1 if the query failed.
int u_dw_custom::of_set_dict()
{
    QStringList names;
    for (int column = 1; column <= definition().columncount(); column++)
        names.append(definition().column(column).name);
    n_ds lists;
    QString error;
    if (!lists.of_getdatafromsql(u"select fname, dictid, allowedit from t_dictlist where fname in (:names)"_s, error,
                                 {names}))
        return unlisted(error);
    for (int row = 1; row <= lists.rowcount(); row++)
        showdict(lists.getitem(row, 1).text(), lists.getitem(row, 2).text(), lists.getitem(row, 3).whole());
    return lists.rowcount() > 0;
}

// Here dictname is what is looked up, so a column can use a list registered under another name. An
// unknown column gives -1, a missing list 0.
int u_dw_custom::of_set_dict(const QString &column, const QString &dictname)
{
    QString dictid;
    int allowedit = 0;
    bool found = false;
    if (const SqlError failed = sqlca.read(u"select dictid, allowedit from t_dictlist where fname = ?"_s, {dictname},
                                           {&dictid, &allowedit}, &found))
        return unlisted(failed.text);
    if (!columnnumber(column))
        return -1;
    if (found)
        showdict(column, dictid, allowedit);
    return found;
}

void u_dw_custom::showdict(const QString &column, const QString &dictid, bool allowedit)
{
    modify(
        u" %1.dddw.name=d_dict_normal %1.dddw.datacolumn=val %1.dddw.displaycolumn=display %1.dddw.allowedit=%2"_s.arg(
            column, allowedit ? u"yes"_s : u"no"_s));
    // The child list is fetched only after modify has named it, and its select must be replaced
    // before retrieve runs.
    GridCore *list = getchild(column);
    list->settransobject(sqlca);
    // Quotes are doubled because the id is placed inside an SQL literal: a'b becomes a''b.
    list->setsqlselect(u"select val, display from t_dict where dictid = '%1' order by val"_s.arg(
        QString(dictid).replace(u'\'', "''"_L1)));
    list->retrieve();
}

// --- line numbers ----------------------------------------------------------------------

void u_dw_custom::numberrow(u_dw &grid, int row, const QString &column, int number)
{
    // The status is read before setitem changes it and is put back afterwards, so numbering alone
    // does not make a New row count as entered.
    const RowStatus status = grid.getitemstatus(row, 0, Primary);
    grid.setitem(row, column, number);
    if (status == New)
        grid.setitemstatus(row, 0, Primary, New);
}

void u_dw_custom::of_fillrownum(u_dw &grid, const QString &column)
{
    // Rows that already have the right number are not written, which leaves their status alone.
    for (int row = 1; row <= grid.rowcount(); row++)
        if (!(grid.getitem(row, column) == row))
            numberrow(grid, row, column, row);
}

// --- keys ---------------------------------------------------------------------------------

int u_dw_custom::of_fillselfautoinc(const QString &column, const QString &sequence, int filltype, int currentrow)
{
    // 0 means there was nothing to fill, 1 that the rows were gone through, and -1 a failure whose
    // text waits in usemessage for the caller.
    if (rowcount() == 0 || column.trimmed().isEmpty() || sequence.trimmed().isEmpty())
        return 0;
    if (filltype < 1 || filltype > 3) {
        usemessage.stringparm = u"没有指定序列的填充方式!"_s;
        return -1;
    }
    // Type 2 gives the rows one common key. The first positive key already in the column is taken:
    // with null, 57, null, rows 1 and 3 get 57 and none is drawn.
    qint64 shared = 0;
    for (int row = 1; filltype == 2 && shared <= 0 && row <= rowcount(); row++)
        shared = getitem(row, column).whole64();
    for (int row = 1; row <= rowcount(); row++) {
        // Existing keys are kept and New rows get none. Type 1 fills only currentrow, so the 0
        // passed by pfc_beforeupdate selects no row for it.
        if (!getitem(row, column).isnull() || getitemstatus(row, 0, Primary) == New ||
            (filltype == 1 && row != currentrow))
            continue;
        const qint64 key = shared > 0 ? shared : f_drawkey(sequence);
        // A drawn key of 0 means failure. Rows filled earlier in this loop keep their keys.
        if (key == 0) {
            usemessage.stringparm = sqlca.sqlerrtext;
            return -1;
        }
        // The first key drawn serves all the following rows.
        if (filltype == 2)
            shared = key;
        setitem(row, column, key);
    }
    return 1;
}

// Line numbers come before keys. On -1 the transaction is rolled back before the message is shown,
// so it does not stay open while the user reads.
int u_dw_custom::pfc_beforeupdate(bool, bool)
{
    if (!i_s_fillrownumcol.isEmpty())
        of_fillrownum(*this, i_s_fillrownumcol);
    const int answer = of_fillselfautoinc(i_s_fillsequencecol, i_s_sequence, i_i_sequencefilltype, 0);
    if (answer == -1) {
        sqlca.rollback();
        f_msgerr(usemessage.stringparm);
    }
    return answer;
}
