// Code lists, line numbers and keys.

#include "uibase/data/n_custom_message.h"
#include "uibase/grid/u_dw_custom.h"

#include "platform/value/convert.h"
#include "services/messages.h"
#include "services/sequence.h"

using namespace Qt::StringLiterals;

// --- code lists ---------------------------------------------------------------------

namespace
{
// The length of the longest text in a column, counting a Chinese character as two; 4 in an empty list.
int longest(const GridCore &list, int column)
{
    int most = list.rowcount() ? 0 : 4;
    for (int row = 1; row <= list.rowcount(); row++) {
        const QString text = list.getcell(row, column).text();
        // Characters above 0xff are counted a second time: "仓库A" has 3 characters, 2 of them wide,
        // which makes 5.
        most =
            std::max(most, int(text.size() + std::ranges::count_if(text, [](QChar c) { return c.unicode() > 0xff; })));
    }
    return most;
}
}

// Reads the rows of t_dictlist with one of these names. Without its code list a column accepts any text as a code, so a
// failure is handled like that of any other list: it is reported, and `again` is called later.
bool u_dw_custom::readdefinitions(n_ds &lists, const QStringList &names, std::function<int()> again)
{
    QString error;
    if (lists.of_getdatafromsql(
            u"select fname, dictid, allowedit from t_dictlist where fname in (:names) order by dictid"_s, error,
            {names}))
        return true;
    // The retry is kept whether or not there is a connection, but without one nothing is reported
    // here. findlists runs it later.
    i_undefined.append(std::move(again));
    if (sqlca.isconnected())
        listfailed(error);
    return false;
}

bool u_dw_custom::findlists()
{
    // The list is emptied before the loop, because a retry that fails again appends itself to
    // i_undefined. What has gathered there afterwards is what is still missing.
    for (const std::function<int()> &again : std::exchange(i_undefined, {}))
        again();
    return i_undefined.isEmpty();
}

int u_dw_custom::of_set_dict()
{
    QStringList names;
    for (int column = 1; column <= definition().columncount(); column++)
        names.append(definition().column(column).name);
    if (names.isEmpty())
        return 0;
    n_ds lists;
    if (!readdefinitions(lists, names, [this] { return of_set_dict(); }))
        return -1;
    // If several definitions have the same name, each replaces the list before it, so the one with
    // the highest dictid remains.
    for (int row = 1; row <= lists.rowcount(); row++) {
        const QString column = lists.getitem(row, 1).text();
        if (const GridCore *list = showdict(column, lists.getitem(row, 2).text(), lists.getitem(row, 3) == 1)) {
            sizedict(column);
            modify(column + ".tag="_L1 + quoted(list->describe(u"grid.select"_s)));
        }
    }
    return lists.rowcount() > 0;
}

int u_dw_custom::of_set_dict(const QString &column, const QString &dictname)
{
    n_ds lists;
    // The strings are captured by value, since the retry may run long after the caller's
    // references have ended.
    if (!readdefinitions(lists, {dictname}, [=, this] { return of_set_dict(column, dictname); }))
        return -1;
    if (lists.rowcount() != 1)
        return 0;
    const GridCore *list = showdict(column, lists.getitem(1, 2).text(), lists.getitem(1, 3) == 1);
    // An empty list keeps the width of the column that showdict gave it, and still counts as
    // success.
    if (list && list->rowcount())
        sizedict(column);
    return list ? 1 : -1;
}

// Gives the column its list, as wide as the column. Null for a column without width, which stays as it is.
GridCore *u_dw_custom::showdict(const QString &column, const QString &dictid, bool allowedit)
{
    // A column that does not exist or has no width is turned away here, which also keeps sizedict
    // from dividing by zero.
    if (!columnnumber(column) || whole(describe(column + ".width"_L1)) <= 0)
        return nullptr;
    modify(u" %1.dddw.name=d_dict_normal %1.dddw.datacolumn=val %1.dddw.displaycolumn=display"
           " %1.dddw.allowedit=%2 %1.dddw.autohscroll=yes"
           " %1.dddw.lines=5 %1.dddw.vscrollbar=no %1.dddw.percentwidth=100"_s.arg(column,
                                                                                   allowedit ? u"yes"_s : u"no"_s));
    // The list can be fetched only now, because setting dddw.name is what creates it. Its SELECT
    // has to be set before retrieve, and a quote in dictid is doubled to stay within the literal.
    GridCore *list = getchild(column);
    list->settransobject(sqlca);
    list->setsqlselect(u"select val, display from t_dict where dictid = '%1' order by val"_s.arg(
        QString(dictid).replace(u'\'', "''"_L1)));
    list->retrieve();
    return list;
}

// Makes the list as wide as its entries, but no narrower than the column.
void u_dw_custom::sizedict(const QString &column)
{
    GridCore *list = getchild(column);
    const int width = whole(describe(column + ".width"_L1));
    const bool scrolls = list->rowcount() > 5;
    const int margin = scrolls ? 80 : 8, code = longest(*list, 1) * 35 + 20;
    // With 6 entries, a longest code of 3, a longest text of 8 and a column width of 400, code is
    // 125 and margin 80. display is the larger of 330 and 195, so the list gets 535 * 100 / 400 =
    // 133 percent. In a column 800 wide with 5 entries, display fills up to 667 and the result is
    // 100 percent.
    const int display = std::max(longest(*list, 2) * 35 + 50, width - code - margin);
    list->modify(u"val.width=%1 display.width=%2"_s.arg(code).arg(display));
    modify(u" %1.dddw.lines=%2 %1.dddw.vscrollbar=%3 %1.dddw.percentwidth=%4"_s.arg(
        column, list->rowcount() > 7 ? u"8"_s : u"5"_s, scrolls ? u"yes"_s : u"no"_s,
        QString::number((code + display + margin) * 100 / width)));
}

// --- line numbers ----------------------------------------------------------------------

void u_dw_custom::numberrow(u_dw &grid, int row, const QString &column, int number)
{
    // setitem changes the status of a row, so New is noted before and put back after it. Otherwise
    // numbering alone would cause an untouched row to be saved. Rows with another status keep what
    // setitem made of it.
    const RowStatus status = grid.getitemstatus(row, 0, Primary);
    grid.setitem(row, column, number);
    if (status == New)
        grid.setitemstatus(row, 0, Primary, New);
}

void u_dw_custom::of_fillrownum(u_dw &grid, const QString &name)
{
    const QString column = name.trimmed();
    // Rows that already have their number are left alone and so are not marked as changed. If the
    // rows hold 1, 3 and 4 after a deletion, just the last two are written. A blank column name
    // ends the loop at once.
    for (int row = 1; !column.isEmpty() && row <= grid.rowcount(); row++)
        if (!(grid.getitem(row, column) == row))
            numberrow(grid, row, column, row);
}

// --- keys ---------------------------------------------------------------------------------

// `draw` returns the next key of a sequence.
static int fillkeys(u_dw &grid, const QString &column, const QString &sequence, int filltype, int currentrow,
                    Reading<qint64> (*draw)(const QString &sequence))
{
    // This test comes before the one for filltype, so a grid without a sequence may keep the
    // default filltype 0 and still be saved.
    if (grid.rowcount() == 0 || column.isEmpty() || sequence.isEmpty())
        return 0;
    if (filltype < 1 || filltype > 3) {
        usemessage.stringparm = u"没有指定序列的填充方式!"_s;
        return -1;
    }
    Value first; // the first key that is there
    // With filltype 2, a key that is already there is shared with the rows that lack one. For
    // null, 70, null, rows 1 and 3 get 70 and nothing is drawn.
    for (int row = 1; filltype == 2 && first.isnull() && row <= grid.rowcount(); row++)
        first = grid.getitem(row, column);
    qint64 shared = first.whole64();
    for (int row = 1; row <= grid.rowcount(); row++) {
        // Rows that have a key keep it, and an untouched New row gets none, since it will not be
        // written and would use up a key.
        if (!grid.getitem(row, column).isnull() || grid.getitemstatus(row, 0, Primary) == New ||
            (filltype == 1 && row != currentrow))
            continue;
        const Reading<qint64> key = shared > 0 ? shared : draw(sequence);
        if (key.failed()) {
            usemessage.stringparm = key.error().text;
            return -1;
        }
        // If no row had a key, the first one drawn serves the remaining rows as well. With
        // filltype 3 shared stays 0, because first was not looked up, and each row draws its own.
        if (filltype == 2)
            shared = *key;
        grid.setitem(row, column, *key);
    }
    return 1;
}

int u_dw_custom::of_fillautoinc(u_dw &grid, const QString &column, const QString &sequence, int filltype,
                                int currentrow)
{
    return fillkeys(grid, column.trimmed(), sequence.trimmed(), filltype, currentrow, f_drawkey);
}

int u_dw_custom::of_fillsequence(u_dw &grid, const QString &column, const QString &sequence, int filltype,
                                 int currentrow)
{
    // The lambda captures nothing, so it converts to the plain function pointer that fillkeys
    // expects.
    return fillkeys(grid, column.trimmed(), sequence.trimmed(), filltype, currentrow,
                    [](const QString &table) { return sqlca.newkey(table); });
}

int u_dw_custom::pfc_beforeupdate(bool, bool)
{
    if (!i_s_fillrownumcol.isEmpty())
        of_fillrownum(*this, i_s_fillrownumcol);
    // The current row is passed as 0, which no row matches, so filltype 1 fills nothing during a
    // save; such keys have to be requested with a row number beforehand.
    const int answer = of_fillselfautoinc(i_s_fillsequencecol, i_s_sequence, i_i_sequencefilltype, 0);
    if (answer == -1) {
        // The rollback comes before the message, so that the transaction holds no locks while the
        // user reads it. The -1 returned then cancels the save.
        sqlca.rollback();
        f_msgerr(usemessage.stringparm);
    }
    return answer;
}
